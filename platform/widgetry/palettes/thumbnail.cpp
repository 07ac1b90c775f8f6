/*
 * Keeps the groups and entries of thumbnail lists and derives from them the rows that the user
 * sees. Changes to the content or the filter just clear `is_arranged`; the next question about
 * rows goes through arrange(), which asks the filter about entries it hasn't classified yet and
 * builds `rows` anew. Entries are addressed by a TNL_place_s, their position in the groups as
 * inserted, whatever the filter shows. The last part finds the list behind a dialog item, which
 * for the palettes' panel is that of the tab in front.
 */
#include <algorithm>
#include <map>
#include <ranges>
#include <utility>

#include "corebase/error.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/palettes/thumbnail_internal.h"
#include "widgetry/palettes/thumbnail_user.h"

using List = TNL_thumbnail_list_s;
using Item = UICOM_thumbnail_item_s;
constexpr char source[] = "thumbnail";

// ---- What a list holds ----
void MT_set_thumbnail_list_callbacks(List* list, TNL_callbacks_s callbacks) {
    list->callbacks = std::move(callbacks);
    // The entries still carry the answers of the former owner's filter, which mean nothing to a
    // new one.
    list->forget_filter();
}

void MT_delete_thumbnail_list(List* list) {
    // The tab outlives its list and must not keep a pointer to it.
    if (list && list->tab) list->tab->list = nullptr;
    delete list;
}

void MT_thumbnail_list_reset_content(List* list) {
    list->groups.clear();
    list->selected = {};
    // `rows` still names the erased places; this makes arrange() rebuild it before it is read
    // again.
    list->forget_filter();
}

int MT_insert_group(List* list, UICOM_thumbnail_group_s group) {
    list->groups.push_back({std::move(group)});
    list->is_arranged = false;
    return static_cast<int>(list->groups.size()) - 1;
}

void MT_insert_item(List* list, Item item, int group, int index) {
    if (!ERROR_check(group >= 0 && group < std::ssize(list->groups), source, "group_index >= 0")) return;
    // Such a filter was asked just once, so a new entry would stay `unknown` and out of sight. All
    // entries return to the owner's filter or their own groups instead.
    if (list->has_passing_filter) list->forget_filter();
    auto& entries = list->groups[group].entries;
    // With three entries, index 1 inserts before the second, while -1, 3 or more append.
    const bool is_inside = index >= 0 && index < std::ssize(entries);
    entries.insert(is_inside ? entries.begin() + index : entries.end(), {std::move(item)});
    list->is_arranged = false;
}

void MT_update_item(List* list, Item item, TNL_place_s place) {
    List::Entry* entry = list->find(place);
    if (!ERROR_check(entry, source, "group_index >= 0 && item_index >= 0")) return;
    entry->item = std::move(item);
    if (list->has_passing_filter) return;  // which is gone: the item stays where it was
    // Has the next arrange() ask the filter about this entry alone; the others keep their answers.
    entry->shown_in = List::unknown;
    list->is_arranged = false;
}

int MT_thumbnail_ask_group_count(const List* list) { return static_cast<int>(list->groups.size()); }
int MT_thumbnail_ask_item_count(const List* list, int group) {
    return group >= 0 && group < std::ssize(list->groups) ? static_cast<int>(list->groups[group].entries.size()) : 0;
}
const Item* MT_ask_item_by_index(const List* list, TNL_place_s place) {
    // The cast is harmless to the list: find() changes nothing and merely returns a pointer that
    // allows it.
    const List::Entry* entry = const_cast<List*>(list)->find(place);
    return entry ? &entry->item : nullptr;
}

// The place of a title, whose item is -1, also gives null.
List::Entry* List::find(TNL_place_s place) {
    if (place.group < 0 || place.group >= std::ssize(groups)) return nullptr;
    auto& entries = groups[place.group].entries;
    return place.item >= 0 && place.item < std::ssize(entries) ? &entries[place.item] : nullptr;
}

// ---- How it is arranged ----
void List::forget_filter() {
    for (Group& group : groups)
        for (Entry& entry : group.entries) entry.shown_in = unknown;
    filter_groups.reset();
    has_passing_filter = is_arranged = false;
}

// Asks only about the items that it doesn't know yet.
void List::classify(const TNL_filter_s& filter) {
    // Needs `filter_groups` to be set, since the answers are indices into it.
    for (Group& group : groups)
        for (Entry& entry : group.entries) {
            if (entry.shown_in != unknown) continue;
            const std::optional<int> shown_in = filter.classify(this, entry.item);
            // With three groups, 0 to 2 show the item; no answer, -1 or 3 hide it. `hidden`
            // differs from `unknown`, so it isn't asked about again.
            const bool exists = shown_in && *shown_in >= 0 && *shown_in < std::ssize(*filter_groups);
            entry.shown_in = exists ? *shown_in : hidden;
        }
}

void MT_thumbnail_apply_filter(List* list, const TNL_filter_s& filter) {
    // Asked before anything changes: if it declines or throws, the list keeps the filter it had.
    auto groups = filter.start(list);
    if (!groups) return;
    list->forget_filter();
    list->filter_groups = std::move(groups);
    list->has_passing_filter = true;
    list->top_row = 0;
    try {
        list->classify(filter);
    } catch (...) {
        // Entries not reached yet would stay out of sight under a filter that is never asked
        // again.
        list->forget_filter();
        throw;
    }
}

void List::arrange() {
    // Set before the filter is called, so a filter that asks for the rows meanwhile gets none
    // instead of starting this over.
    if (std::exchange(is_arranged, true)) return;
    rows.clear();  // should the filter fail, nothing is shown until the list changes
    if (!has_passing_filter && callbacks.filter.start) {
        // The groups are kept until forget_filter(), so inserting an item doesn't call `start`
        // again.
        if (!filter_groups) filter_groups = callbacks.filter.start(this);
        if (filter_groups) classify(callbacks.filter);
    }
    // One bucket for each group as shown. Say group 0 holds A and B, group 1 holds C, and the
    // filter answers 1 for A, none for B and 0 for C: the rows are {1, 0} for C, then {0, 0} for
    // A, each below its group's title if that has one.
    std::vector<std::vector<TNL_place_s>> places(filter_groups ? filter_groups->size() : groups.size());
    for (int group = 0; group < std::ssize(groups); ++group)
        for (int item = 0; item < std::ssize(groups[group].entries); ++item) {
            const int shown_in = filter_groups ? groups[group].entries[item].shown_in : group;
            if (shown_in >= 0) places[shown_in].push_back({group, item});
        }
    for (int group = 0; group < std::ssize(places); ++group) {
        if (places[group].empty()) continue;
        // In a title's row `group` counts the groups as shown, but in an item's row the groups as
        // inserted. Only the former may go to title_of().
        if (title_of(group).has_title) rows.push_back({group});
        rows.insert(rows.end(), places[group].begin(), places[group].end());
    }
}
const UICOM_thumbnail_group_s& List::title_of(int group) const {
    return filter_groups ? (*filter_groups)[group] : groups[group].title;
}

void MT_thumbnail_list_reset(List* list, bool has_pins) {
    list->has_pins = has_pins;
    if (list->has_passing_filter) list->forget_filter();
    list->top_row = 0;
}
void MT_thumbnail_list_reset_window_state(List* list) { list->top_row = 0; }

void MT_thumbnail_select_item(List* list, TNL_place_s place) {
    list->arrange();
    const auto row = std::ranges::find(list->rows, place);
    if (row == list->rows.end()) return;  // a filter hides it
    list->selected = place;
    // Scrolls only if needed: with the top at 5 and N rows in sight, rows 5 to N + 4 leave it
    // alone, and any other becomes the top.
    const int number = static_cast<int>(row - list->rows.begin()), top = MT_ask_top_thumbnail_row(list);
    if (number < top || number >= top + TNL_most_rows_in_sight) list->top_row = number;
}

// ---- Looks ----
void MT_thumbnail_set_view_type(List* list, int type) { list->view_type = type; }
int MT_thumbnail_ask_view_type(const List* list) { return list->view_type; }
void MT_thumbnail_set_visual_style(List* list, int style) { list->visual_style = style; }
void MT_thumbnail_set_sensitivity(List* list, bool on) { list->is_sensitive = on; }
void MT_thumbnail_enable_pin_support(List* list, bool on) { list->has_pins = on; }
void MT_thumbnail_show_description_in_tooltip(List* list, bool on) { list->tooltip_describes = on; }

// ---- The user ----
int MT_count_thumbnail_rows(List* list) {
    list->arrange();
    return static_cast<int>(list->rows.size());
}
TNL_row_s MT_ask_thumbnail_row(List* list, int row) {
    list->arrange();
    // Throws std::out_of_range for a row that doesn't exist. The pointers in the answer lead into
    // the list and hold only until its content or filter changes.
    const TNL_place_s place = list->rows.at(row);
    if (place.item < 0) return {.title = &list->title_of(place.group)};
    return {.item = &list->find(place)->item, .place = place, .is_selected = place == list->selected};
}
int MT_ask_top_thumbnail_row(List* list) {
    // `top_row` may hold any number, as the list can shrink after scrolling; it is bounded here,
    // on reading. If 20 rows were in sight, 50 rows would allow tops from 0 to 30, and 8 rows only
    // 0.
    return std::clamp(list->top_row, 0, std::max(0, MT_count_thumbnail_rows(list) - TNL_most_rows_in_sight));
}
void MT_scroll_thumbnails(List* list, int top_row) { list->top_row = top_row; }

bool MT_is_thumbnail_list_sensitive(const List* list) { return list->is_sensitive; }
bool MT_has_thumbnail_pins(const List* list) { return list->has_pins; }

std::string MT_ask_thumbnail_tooltip(const List* list, TNL_place_s place) {
    const Item* item = MT_ask_item_by_index(list, place);
    if (!item) return "";
    // Gives "M8 bolt (Part)", or just the label if there is no type.
    std::string text = item->type.empty() ? item->label : item->label + " (" + item->type + ")";
    if (list->tooltip_describes && !item->description.empty()) text += "\n" + item->description;
    return text;
}

// `callback` picks one of the owner's functions, such as &TNL_callbacks_s::activate. False means
// that the owner has none. The list isn't touched after the call, as it may be gone.
bool MT_use_thumbnail(List* list, TNL_place_s place,
                      std::function<void(List*, TNL_place_s)> TNL_callbacks_s::*callback) {
    const auto call = list->callbacks.*callback;  // a copy, since the owner may delete the list
    if (call) call(list, place);
    return call != nullptr;
}

static auto& chooser() {
    // Not taken down at exit, so a menu reader that is destroyed late still finds it.
    static auto& chooser = *new TNL_choose_t;
    return chooser;
}
// Readers nest: each puts back the function before it, so they have to go in the reverse order of
// their making.
TNL_menu_reader::TNL_menu_reader(TNL_choose_t choose) : m_before(std::exchange(chooser(), std::move(choose))) {}
TNL_menu_reader::~TNL_menu_reader() { chooser() = std::move(m_before); }

std::string MT_thumbnail_show_item_popup_menu(List*, const UICOM_thumbnail_popup_menu_s& menu) {
    return chooser() ? chooser()(menu) : "";
}

// ---- Lists in dialogs ----
List* MT_ask_thumbnail_list(DLG_cb_data_s* dialog, int number) {
    // Ordering by owner keeps a key in its place even after its dialog is gone, and the maps keep
    // the address of a list while others are added. The dialog has to be held by a shared_ptr, or
    // its key counts as expired.
    static auto& lists = *new std::map<std::weak_ptr<DLG_cb_data_s>, std::map<int, List>, std::owner_less<>>;
    // The keys don't keep dialogs alive, so the lists of deleted ones are dropped here, at the
    // next question.
    std::erase_if(lists, [](const auto& entry) { return entry.first.expired(); });
    if (dialog->item(number).kind != MT_THUMBNAIL_LIST) return nullptr;
    if (MT_is_thumbnail_panel(dialog))
        return MT_ask_active_thumbnail_tab() ? MT_ask_active_thumbnail_tab()->list : nullptr;
    return &lists[dialog->weak_from_this()][number];
}
