/*
 * Shows the palettes of thumbnails as text, names their entries and carries out the verbs on them.
 * The same words may mean a row of a tree, so UI_match_thumbnail lets the other names compete and
 * gives an entry only if it wins; callers go on with rows when it gives none. What is done to an
 * entry goes through MT_use_thumbnail, with the callback that the palette's owner has for it. The
 * last part is about the tabs, by which a palette is brought to the front.
 */
#include "userwords/thumbnails.h"

#include <algorithm>
#include <cctype>
#include <exception>
#include <limits>

#include "corebase/quote.h"
#include "userwords/rows.h"

using List = TNL_thumbnail_list_s;

// ---- What the user sees ----
static std::string describe(const List* list, const UICOM_thumbnail_item_s& item) {
    std::string text = item.label;
    if (MT_thumbnail_ask_view_type(list) == UICOM_tiles && !item.type.empty()) text += " (" + item.type + ")";
    if (item.describes && !item.description.empty()) text += ": " + item.description;
    if (MT_has_thumbnail_pins(list) && item.pin_state == UICOM_pinned) text += "  (pinned)";
    return text;
}

std::vector<UI_line> UI_describe_thumbnails(List* list) {
    const int count = MT_count_thumbnail_rows(list), top = MT_ask_top_thumbnail_row(list);
    const int end = std::min(count, top + TNL_most_rows_in_sight);
    std::vector<UI_line> lines;
    for (int row = top; row < end; ++row) {
        // A row is either a title or an entry, so without a title there is an item to describe.
        // Entries have depth 1 and belong to the title above them.
        const auto [title, item, place, is_selected] = MT_ask_thumbnail_row(list, row);
        if (title)
            lines.push_back({"  " + title->name, title->name});
        else
            lines.push_back({"    " + describe(list, *item) + (is_selected ? " *" : ""), item->label, 1});
    }
    if (!count) lines.push_back({"    (empty)"});
    // Told only when some rows are out of sight. With top 20 and end 40 of 100 it reads "rows 21
    // to 40 of 100".
    if (end - top < count)
        lines.push_back({"    (rows " + std::to_string(top + 1) + " to " + std::to_string(end) + " of " +
                         std::to_string(count) + ")"});
    return lines;
}

// ---- Names ----
namespace {
struct Shown {
    std::string name;
    List* list;
};
}  // namespace
static std::vector<Shown> find_lists(const UI_dialogs& dialogs) {  // the front one first
    std::vector<Shown> lists;
    for (const UI_spot& spot : UI_find_spots(dialogs)) {
        if (spot.item().kind != MT_THUMBNAIL_LIST) continue;
        // A list without a name of its own goes by the title of the whole dialog. One that can't
        // be asked for is left out.
        const std::string name = UI_name_of(spot.item());
        if (List* list = MT_ask_thumbnail_list(spot.dialog, spot.index))
            lists.push_back({name.empty() ? MT_ask_whole_dialog(spot.dialog)->title : name, list});
    }
    return lists;
}

template <class Suits> static UI_names<UI_thumbnail> name_thumbnails(const UI_dialogs& dialogs, const Suits& suits) {
    UI_names<UI_thumbnail> names("entry", UI_advise(dialogs, "Entries that a filter hides don't count."));
    int rank = 0;
    for (const auto& [name, list] : find_lists(dialogs)) {
        // All rows are gone through, not just those in sight. Titles have no item and are passed
        // over.
        for (int row = 0; row < MT_count_thumbnail_rows(list); ++row)
            if (const auto [title, item, place, is_selected] = MT_ask_thumbnail_row(list, row); item) {
                const std::string whole = name + " > " + item->label;
                // The filter spares the work of adding names that can't match. An entry goes by
                // its label and by the palette and label, both with the same rank.
                if (suits(item->label)) names.add(item->label, {list, place}, rank, whole);
                if (suits(whole)) names.add(whole, {list, place}, rank);
            }
        // The palette itself, with the place left at its default, comes behind its own entries but
        // before those of the next palette; hence the step of two.
        names.add(name, {list}, rank + 1);
        rank += 2;
    }
    return names;
}

UI_names<UI_thumbnail> UI_name_thumbnails(const UI_dialogs& dialogs) {
    return name_thumbnails(dialogs, [](const std::string&) { return true; });
}

// A quick look, since lists are long, and the words are mostly meant for something else.
static bool may_begin_with(const UI_words& words, const std::string& name) {
    if (words.empty()) return false;
    const std::string& word = words.words().front();
    // Only what stands before "#" is compared: four letters of "Bolt#2".
    const std::size_t length = std::min(word.find('#'), word.size());  // "Bolt#2"
    const auto is_same = [](unsigned char a, unsigned char b) {
        // Bytes beyond ASCII count as equal, since tolower looks at single bytes and not at
        // letters. The look may thus let too much through, which the real match sorts out. The
        // unsigned type keeps such bytes from reaching tolower as negative numbers.
        return a >= 0x80 || b >= 0x80 || std::tolower(a) == std::tolower(b);
    };
    // The length is tested first, or equal would read beyond a shorter name.
    return length <= name.size() && std::equal(word.begin(), word.begin() + length, name.begin(), is_same);
}

std::optional<UI_names<UI_thumbnail>::Found> UI_match_thumbnail(const UI_dialogs& dialogs, const UI_words& words,
                                                                const UI_name_index& others) {
    if (find_lists(dialogs).empty()) return {};
    auto names = name_thumbnails(dialogs, [&](const std::string& name) { return may_begin_with(words, name); });
    // The other names get the lowest ranks there are, before any entry: if a row and an entry are
    // both called Bolt, the word means the row. They carry no list, which is how the last line
    // knows that one of them has won.
    int rank = std::numeric_limits<int>::min();
    for (const std::string& name : others.all()) names.add(name, {}, rank++);
    const auto found = names.match(words);
    return found && found->thing.list ? found : std::nullopt;
}

void UI_need_sensitive(const UI_thumbnail& thumbnail) {
    if (!MT_is_thumbnail_list_sensitive(thumbnail.list)) throw UI_refused("The palette can't be used now.");
}

// For verbs that otherwise take rows, and nothing behind their names.
static std::optional<UI_thumbnail> find_thumbnail(const UI_dialogs& dialogs, const UI_words& words) {
    const UI_names<UI_row> rows = UI_name_rows(dialogs);
    if (const auto found = UI_match_thumbnail(dialogs, words, rows)) {
        // Nothing may follow the name for these verbs, so words left over are refused and not
        // passed to the rows.
        if (found->length == words.words().size()) return found->thing;
        throw UI_refused("There is nothing called " + STR_quote(words.all()) + ".");
    }
    // Without any rows but with a palette, the refusal comes from the names of the entries, which
    // suit the words better than an empty set of rows.
    if (rows.all().empty() && !find_lists(dialogs).empty()) UI_name_thumbnails(dialogs).refuse(words);
    return {};
}

// ---- What the user does ----
bool UI_open_thumbnail(const UI_dialogs& dialogs, const UI_words& words) {
    const auto found = find_thumbnail(dialogs, words);
    if (!found) return false;
    UI_need_sensitive(*found);
    const auto [list, place] = *found;
    // The default place is the palette itself, which can't be opened; the test stands first, so
    // that the callback isn't called for it.
    if (place == TNL_place_s{} || !MT_use_thumbnail(list, place, &TNL_callbacks_s::activate))
        throw UI_refused("Nothing happens.");
    return true;
}

bool UI_tip_thumbnail(const UI_dialogs& dialogs, const UI_words& words) {
    const auto found = find_thumbnail(dialogs, words);
    if (!found) return false;
    // Unlike opening, this doesn't ask whether the palette can be used now.
    UI_print(MT_ask_thumbnail_tooltip(found->list, found->place));
    return true;
}

// The entries refer to the items of the menu and to the string, so they may be used only while
// both exist. Choosing one carries nothing out: it writes the command to the string, also from a
// cascade at any depth.
static UI_menu read_menu(const UICOM_thumbnail_popup_menu_s& menu, std::string* chosen) {
    UI_menu entries;
    for (const auto& item : menu.item_list) {
        entries.push_back({item->type == UICOM_menu_separator ? "" : UI_plain(item->label),
                           !!(item->flags & UICOM_menu_checked), !(item->flags & UICOM_menu_insensitive)});
        if (item->subitems) entries.back().cascade = read_menu(*item->subitems, chosen);
        // Other kinds, such as separators, get nothing to choose.
        if (item->type == UICOM_menu_command || item->type == UICOM_menu_toggle)
            entries.back().choose = [chosen, &item] { *chosen = item->command; };
    }
    return entries;
}

// Opens the menu for as long as it is used. False: it has none.
static bool use_menu(const UI_thumbnail& thumbnail, const std::function<void(const UI_menu&)>& use) {
    bool has_menu = false;
    std::exception_ptr refusal;  // it must not pass through the list's owner, who would take it for a fault
    // The reader must exist before the menu is asked for and until that call returns. It is handed
    // the menu, lets "use" choose in it, and gives back the command.
    const TNL_menu_reader reader([&](const UICOM_thumbnail_popup_menu_s& menu) {
        std::string chosen;
        has_menu = true;
        try {
            use(read_menu(menu, &chosen));
        } catch (const UI_refused&) { refusal = std::current_exception(); }
        return chosen;
    });
    // Whether there is a menu is seen by the reader having been called, not by what this returns.
    // A refusal is thrown again only after the palette's code has been left.
    MT_use_thumbnail(thumbnail.list, thumbnail.place, &TNL_callbacks_s::popup_menu);
    if (refusal) std::rethrow_exception(refusal);
    return has_menu;
}

bool UI_popup_thumbnail(const UI_dialogs& dialogs, const UI_words& words, const UI_name_index& others) {
    const auto found = UI_match_thumbnail(dialogs, words, others);
    if (!found) return false;
    UI_need_sensitive(found->thing);
    // The words behind the entry's name say what to choose in its menu.
    if (!use_menu(found->thing, [&](const UI_menu& menu) { UI_choose_in(menu, words.rest(found->length)); }))
        throw UI_refused("It has no menu.");
    return true;
}

void UI_look_into_menu(const UI_dialogs& dialogs, const UI_words& words,
                       const std::function<void(std::size_t, const UI_menu&)>& look) {
    // Where the words mean no entry, or its palette can't be used now, nothing happens and nothing
    // is refused, unlike in UI_popup_thumbnail.
    if (const auto found = UI_match_thumbnail(dialogs, words, UI_name_rows_and_headers(dialogs));
        found && MT_is_thumbnail_list_sensitive(found->thing.list))
        use_menu(found->thing, [&](const UI_menu& menu) { look(found->length, menu); });
}

static UI_names<List*> name_lists(const UI_dialogs& dialogs) {
    UI_names<List*> names("palette");
    int rank = 0;
    // Of palettes with the same name, the one in front comes first.
    for (const auto& [name, list] : find_lists(dialogs)) names.add(name, list, rank++);
    return names;
}
std::vector<std::string> UI_offer_thumbnail_lists(const UI_dialogs& dialogs) { return name_lists(dialogs).all(); }

bool UI_scroll_thumbnails(const UI_dialogs& dialogs, const UI_words& words) {
    const auto found = name_lists(dialogs).match(words);
    // False leaves it to the caller to try or refuse the words; once a palette is named, a bad row
    // number is refused here.
    if (!found) return false;
    int row = 0;
    if (!MT_write(&row, words.after(found->length)) || row < 1) throw UI_refused("To which row? The first is 1.");
    MT_scroll_thumbnails(found->thing, row - 1);
    return true;
}

static void toggle_pin(const UI_dialogs& dialogs, const UI_words& words) {
    const UI_thumbnail entry = UI_name_thumbnails(dialogs).find(words);
    UI_need_sensitive(entry);
    const UICOM_thumbnail_item_s* item = MT_ask_item_by_index(entry.list, entry.place);
    // The order matters: the item may be null, as when no entry is meant, and the callback comes
    // last, since it already changes the pin.
    if (!item || !MT_has_thumbnail_pins(entry.list) || item->pin_state == UICOM_no_pin ||
        !MT_use_thumbnail(entry.list, entry.place, &TNL_callbacks_s::toggle_pin))
        throw UI_refused(STR_quote(words.all()) + " can't be pinned.");
}
static const UI_verb pin_verb{{.name = "pin",
                               .usage = "ENTRY",
                               .help = "Pins an entry of a palette, so that it stays, or unpins it.",
                               .run = toggle_pin,
                               .offers = [](const UI_dialogs& dialogs) { return UI_name_thumbnails(dialogs).all(); }}};

// ---- Tabs ----
static UI_names<const TNL_tab_s*> name_tabs() {
    UI_names<const TNL_tab_s*> names("palette", "\"palette\" lists them.");
    // Pointers to the tabs are kept in the names, so the tabs must stay where they are for as long
    // as the names are used.
    for (const TNL_tab_s& tab : MT_ask_thumbnail_tabs()) {
        if (tab.is_available && !tab.is_available(tab.client)) continue;
        // A title comes before an equal url of another tab. The url is given along as the whole
        // name, which can tell tabs with the same title apart.
        names.add(tab.title, &tab, 0, tab.url);
        if (tab.url != tab.title) names.add(tab.url, &tab, 1);
    }
    return names;
}

static void list_tabs() {
    bool is_any = false;
    for (const TNL_tab_s& tab : MT_ask_thumbnail_tabs()) {
        // The same test as in name_tabs, so that what is listed is what can be named.
        if (tab.is_available && !tab.is_available(tab.client)) continue;
        UI_print("  " + tab.title + (&tab == MT_ask_active_thumbnail_tab() ? "  (in front)" : ""));
        is_any = true;
    }
    if (!is_any) UI_print("There are no palettes.");
}

static void use_palette(const UI_dialogs& dialogs, const UI_words& words) {
    if (words.empty()) return list_tabs();
    const TNL_tab_s* tab = name_tabs().find(words);
    // Asked only after the name was found, so a wrong name is refused first. Listing the palettes
    // is possible with a dialog open.
    UI_need_no_dialog(dialogs);
    MT_activate_thumbnail_list(tab);
}
static const UI_verb palette_verb{{.name = "palette",
                                   .usage = "[PALETTE]",
                                   .help = "Lists the palettes, or brings one to the front.",
                                   .more =
                                       "Then \"open\", \"popup\", \"pin\" and \"tip\" take its entries by name, and "
                                       "\"scroll\" takes the palette.\npalette Bolts\nopen \"M8 bolt\"",
                                   .run = use_palette,
                                   .offers = [](const UI_dialogs&) { return name_tabs().all(); }}};
