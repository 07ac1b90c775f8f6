// The History palette: it groups its entries by age, pins them, and does what they stand for.
#include <algorithm>
#include <functional>
#include <iterator>

#include "corebase/error.h"
#include "corebase/localize.h"
#include "corebase/sm.h"
#include "qdutilsint/palettes/customize_action.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/history.h"
#include "qdutilsint/palettes/palette_file.h"
#include "qdutilsint/palettes/palette_menu.h"
#include "src/palettes/entry_class.h"
#include "src/palettes/entry_copy.h"
#include "src/palettes/history.h"
#include "src/palettes/loading.h"
#include "widgetry/dialogs/mt_codes.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/session/interlocks.h"

using namespace pvtbl_qdxml;
using Menu = UICOM_thumbnail_popup_menu_s;
using Window = PAL__window_info_s;
constexpr char source[] = "hist_pal";
constexpr QDS::System::L10N::Localizer localize{source, "Resource Bar -> History Palette -> Entry popup menu"};

// True while the interface is in none of the three listed places. The address of this function
// also serves as the mark of the History tab: the palette and the notes shown in its place carry
// it as their visibility callback, and HIST_PAL_activate_history_palette finds them by it. Another
// tab must therefore not reuse it.
static bool is_visible() {
    static constexpr int hidden_in[] = {135, 272, 247};
    return std::ranges::none_of(hidden_in, smUI_is_in);
}

// ---- Groups ----
constexpr std::int64_t day = 24 * 60 * 60;
// The limits have to descend, because group_by_age takes the first one that the age exceeds. With
// an ascending order an old entry would already stop at the smallest limit.
constexpr std::int64_t older_than[] = {21 * day, 7 * day, day, 0};  // the groups after the pinned; the last is today

// The position in names is the group number that group_by_age hands out, so the order is tied to
// older_than: 0 is for pinned entries, 1 to 4 belong to its four limits, and 5 is for an age that
// exceeds none of them. Adding a group means changing both arrays.
static UICOM_thumbnail_group_s** make_groups(const Window* window, int* count) {
    const std::string names[] = {localize("HistPalPinnedCategoryLabel", "Pinned",
                                          "Resource Bar -> History Palette -> Category In History Palette"),
                                 nat110("Older Entries"),
                                 nat110("3 Weeks Ago"),
                                 nat110("Past Week"),
                                 nat110("Yesterday"),
                                 nat110("Today")};
    *count = std::size(names);
    auto** groups = SM_alloc_array<UICOM_thumbnail_group_s*>(std::size(names));
    std::ranges::transform(names, groups, [&](const std::string& name) {
        UICOM_thumbnail_group_s* group = PAL_allocate_group(window, name.c_str());
        group->closed_icon = "folder_closed";
        group->open_icon = "folder";
        group->has_title = true;
        return group;
    });
    return groups;
}

// Only year, month and day are passed on, so all times of one day give the same value. An entry
// used at 23:50 is thus one day old at 00:10, not twenty minutes.
static std::int64_t ask_midnight(const date_s& date) { return CLOCK_date_to_time({date.year, date.month, date.day}); }

// Called in two ways: with UICOM_filter_start it delivers the groups and their count, and
// otherwise it sorts a single entry into one of them. An entry without a last access gives false
// and leaves group unset, even if it is pinned.
static bool group_by_age(UICOM_thumbnail_filter_action_t action, Window* window, UICOM_thumbnail_group_s*** groups,
                         int* count, int* index, XERCES_DOM_node* entry, int* group) {
    if (action == UICOM_filter_start) {
        *groups = make_groups(window, count);
        *index = 3;
        return true;
    }
    const auto date = HIST_PAL__ask_last_access(entry);
    if (!date) return false;
    // Both sides are midnights, so the age counts calendar days. A last access in the future gives
    // a negative age, which exceeds no limit and ends up in Today.
    const std::int64_t age = ask_midnight(CLOCK_qd_comp_to_date(CLOCK_ask_qd_comp_time())) - ask_midnight(*date);
    // An age of 8 days fails 21 and exceeds 7, which is index 1 and so group 2, "3 Weeks Ago". An
    // age of exactly one day doesn't exceed the limit of a day but does exceed 0: index 3, group
    // 4, "Yesterday". For an age of 0 the search runs to the end: index 4, group 5, "Today".
    const auto* limit = std::ranges::find_if(older_than, [&](std::int64_t limit) { return age > limit; });
    // A pin outweighs the age, but the date is still needed to get this far.
    const bool is_pinned = PAL_ask_entry_pin_state(entry) == UICOM_pinned;
    *group = is_pinned ? 0 : 1 + static_cast<int>(limit - older_than);
    return true;
}

// ---- Copies: the entry as it was before it was recorded ----
static bool restore_copy(PAL_edit_action_e action, int phase, XERCES_DOM_node* entry) {
    // The history wraps the object data of an entry into data of its own. Copying unwraps it: the
    // inner data takes the place of the outer one, and the pin state goes, since it belongs to the
    // history and not to the copied entry. Any other action or phase, and an entry with nothing
    // wrapped inside, is left as it is.
    XERCES_DOM_node* data = PAL_ask_entry_object_data(entry);
    XERCES_DOM_node* recorded = PAL_ask_entry_object_data(data);
    if (action != PAL_copy_entry || phase != 1 || !recorded) return true;
    // The inner node has to be moved out before the outer one is deleted, or it would go with it.
    insert_before(data, recorded);
    delete_node(data);
    if (XERCES_DOM_node* presentation = PAL_ask_entry_presentation(entry)) remove_attribute(presentation, "pinState");
    return true;
}

// For what the user changes himself. It is shown also where it can't be written, and is when that works again.
static void tell_of_failure(const std::function<void()>& change) {
    // An error raised by the change ends here as a code and becomes a notice with the file and the
    // reason. Callers therefore go on as if the change had worked, and set_pin_state returns true
    // either way.
    const int error = ERROR_catch(source, [&] {
        change();
        return 0;
    });
    if (error)
        MT_notice(MT_error_notice, nat110("History"),
                  {nat110("The history can't be saved, so the next session may find the former one."),
                   HIST_PAL__ask_file() + ": " + ERROR_decode(error)});
}

// ---- Pinning ----
static bool set_pin_state(XERCES_DOM_node* entry, int pin_state) {
    if (PAL__class_of(entry) != "QDHistory") return true;
    // The entry at hand is matched to its original in the history document that HIST_PAL__change
    // passes in, and the pin is set on that one. False reports that nothing was changed: the
    // original is gone, or it already has this state.
    const auto change = [&](XERCES_DOM_ctx* history) {
        XERCES_DOM_node* found = HIST_PAL__find_original(history, entry);
        if (!found || PAL_ask_entry_pin_state(found) == pin_state) return false;
        PAL_set_entry_pin_state(found, pin_state);
        return true;
    };
    tell_of_failure([&] { HIST_PAL__change(change); });
    return true;
}

// ---- Clearing ----
static void clear_file() try {
    HIST_PAL__change([](XERCES_DOM_ctx* history) {
        // Pinned entries survive clearing.
        for (XERCES_DOM_node* entry : HIST_PAL__ask_entries(history))
            if (PAL_ask_entry_pin_state(entry) != UICOM_pinned) delete_node(entry);
        return true;
    });
} catch (...) {
    ERROR_lprintf("HIST_PAL::CLEAR - Cannot clear Orvane History Palette %s\n", HIST_PAL__ask_file().c_str());
    ERROR_rethrow_severe(source);
}

static void clear() {
    // Both ways to clear, the menu command and the button in the customize dialog, come through
    // this question. Any answer but MT_OK leaves the history alone.
    const int answer = mtWarningDialog(nat110("Clear History"),
                                       {nat110("Are you sure you want to clear the history palette?")}, MT_yes_or_no());
    if (answer == MT_OK) tell_of_failure(clear_file);
}

// ---- Menus ----
static void add_command(Menu* menu, const char* command, const std::string& label, const char* bitmap,
                        unsigned flags = 0) {
    PAL_insert_menu_item(menu, PAL_create_menu_item(command, label.c_str(), bitmap, UICOM_menu_command, flags), -1);
}

static bool add_menu_items(int kind, Menu** menu, XERCES_DOM_node* entry) {
    if (kind == 1) add_command(*menu, "HIST_PAL_CLEAR", nat110("Clear History"), "clear");
    // The entry is only looked at for kind 0. For other kinds the state is UICOM_no_pin, which
    // adds neither Pin nor Unpin.
    const int pin_state = kind == 0 ? PAL_ask_entry_pin_state(entry) : UICOM_no_pin;
    // Pin and Unpin send the same command; run_menu_command decides from the state of the entry
    // which of the two is meant.
    if (pin_state == UICOM_unpinned)
        add_command(*menu, "HIST_PIN", localize("HistPalPinPopupMenuLabel", "Pin"), nullptr);
    if (pin_state == UICOM_pinned)
        add_command(*menu, "HIST_PIN", localize("HistPalUnpinPopupMenuLabel", "Unpin"), nullptr);
    return true;
}

static void run_menu_command(const char* command, XERCES_DOM_node* entry, const char*) {
    const std::string_view name = command;
    // Clearing counts only without an entry and pinning only with one, so a command that arrives
    // in the wrong setting does nothing.
    if (name == "HIST_PAL_CLEAR" && !entry) clear();
    // The state is read anew when the command runs. Whatever isn't pinned becomes pinned, and what
    // is pinned becomes unpinned.
    if (name == "HIST_PIN" && entry)
        set_pin_state(entry, PAL_ask_entry_pin_state(entry) == UICOM_pinned ? UICOM_unpinned : UICOM_pinned);
}

// ---- Its entries ----
static bool use_recorded_entry(XERCES_DOM_node* data, tag_t target, double* point, tag_t part) {
    XERCES_DOM_node* recorded = nullptr;
    // The history has no drop behaviour of its own. The class recorded inside the data is looked
    // up, and its handler gets the recorded node with the same target, point and part. A known
    // class without a handler and an unknown class each give their own notice and false.
    const char* name = PAL_ask_entry_inner_class_and_node(data, &recorded);
    const PAL__entry_class_s* entry_class = PAL__ask_entry_class(name ? name : "");
    if (entry_class && entry_class->handler) return entry_class->handler->Callback2(recorded, target, point, part);
    if (entry_class)
        MT_notice(MT_information_notice, nat110("##03Palette"), {nat110("This object cannot be dragged and dropped.")});
    else
        MT_notice(MT_information_notice, nat110("##04Palette"),
                  {nat110("The class of the object dropped is not recognised\nby this version of Orvane.")});
    return false;
}

// It does the same as in its own palette, which may be something else than a drop does.
static bool apply_recorded_entry(XERCES_DOM_node* entry) {
    if (const auto* entry_class = PAL__ask_entry_class(PAL__recorded_class_of(entry));
        entry_class && entry_class->apply) {
        // The entry is copied and unwrapped first, so that apply gets it in the form its own class
        // knows, while the one in the history stays wrapped. restore_copy is called with just the
        // action and phase to which it responds.
        const PAL__entry_copy_s copy = PAL__put_into_new_palette("PAL Temp", entry);
        restore_copy(PAL_copy_entry, 1, copy.entry);
        return entry_class->apply(copy.entry);
    }
    // A class without apply is used as if dropped: with no target, no part, and the origin as the
    // point.
    double point[3]{};
    return use_recorded_entry(PAL_ask_entry_object_data(entry), NULL_TAG, point, NULL_TAG);
}

static bool show_last_access(unsigned kind, void* menu, XERCES_DOM_node* entry) {
    const auto date = HIST_PAL__ask_last_access(entry);
    // The time is shown as an insensitive item, for information only, which is why
    // run_menu_command has no case for HIST_TIME.
    if (kind == 0 && date)
        add_command(static_cast<Menu*>(menu), "HIST_TIME",
                    CLOCK_format_date_time(*date, CLOCK_date_in_digits, CLOCK_time_in_digits), nullptr,
                    UICOM_menu_insensitive);
    return true;
}

// ---- The window ----
static void create_note(PAL_window_data_s data, const char* note) {
    // The data came by value, so these changes stay here. With window_type 0 the note has none of
    // the abilities of the real palette, such as pins or class menus.
    HIST_PAL__give_up();
    data.url = "Orvane History Note";
    data.window_type = 0;
    PAL__create_note_window(nat110(note), "https://support.orvane.example/", &data);
}

static void create_window(PAL_window_data_s data) {
    const std::string file = HIST_PAL__ask_file();
    if (file.empty())
        return create_note(
            data,
            "The History palette is unavailable due to access restrictions to the directory specified by "
            "$USERPROFILE\\Local Settings\\Application Data\\Keldane\\Orvane");
    // Must come before the window is created, because PAL_create_window reads the file and gives
    // null if it can't.
    HIST_PAL__prepare_file();
    // The url points into file, which therefore has to live until the window is created.
    data.url = file.c_str();
    // Raised so that HIST_PAL_register_palette catches it and shows a note instead.
    if (!PAL_create_window(&data)) ERROR_raise(PAL_not_opened, source, __LINE__);
    PAL_customize_dialog_action_data_s action;
    PAL_init_customize_dialog_action_data(&action, "HIST_PAL_CLEAR", [](const char*) { clear(); });
    action.label = "Clear History";
    action.bitmap = "clear";
    PAL_register_customize_dialog_action(&action);
}

// The entry class is registered before the window and independently of it, so it remains known
// even if only a note can be shown.
void HIST_PAL_register_palette() {
    PAL_entry_class_data_s entry_class;
    PAL_init_entry_class_data(&entry_class, "QDHistory", use_recorded_entry);
    entry_class.display_name = "History";
    entry_class.apply = apply_recorded_entry;
    entry_class.popup_menu = show_last_access;
    PAL_register_entry_class(&entry_class);

    constexpr unsigned reserved = 0x20;
    PAL_window_data_s data;
    PAL_init_window_data(&data, "");
    data.icon_name = "clock";
    data.tooltip = nat110("History");
    data.tab_visibility_cb = is_visible;
    // Taken before the window type and the other callbacks are set. The note thus keeps the icon
    // and tooltip, which PAL__create_note_window insists on, and the visibility callback by which
    // it is found.
    PAL_window_data_s note = data;
    data.window_type = PAL_may_copy | PAL_keeps_history | reserved | PAL_has_class_menu | PAL_has_standard_menus |
                       PAL_has_pins | PAL_describes_entries;
    data.list_filter_cb = group_by_age;
    data.entry_edit_cb = restore_copy;
    data.popup_menu_cb = add_menu_items;
    data.command_cb = run_menu_command;
    data.pin_cb = set_pin_state;
    const int failed = ERROR_catch(source, [&] {
        create_window(data);
        return 0;
    });
    if (failed) create_note(note, "The History palette is unavailable due to internal error");
}

bool HIST_PAL_activate_history_palette() {
    const auto& windows = PAL__ask_windows();
    // Compares the callback and not the address, so a note in place of the palette is found as
    // well.
    const auto is_history = [](const auto& window) { return window->tab_visibility_cb == is_visible; };
    const auto found = std::ranges::find_if(windows, is_history);
    if (found == windows.end()) return false;
    PAL_activate_window(found->get());
    return true;
}
