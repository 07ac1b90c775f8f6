/*
 * Writes dialogs as lines of text, one for an item with its name and value, and remarks below it.
 * UI_describe goes through the items of a dialog, leaves trees and palettes to their own
 * describers, and holds back items that stand beside another until that one comes. Which text an
 * item gets depends on its kind and on the order of the tests in describe. Nothing is remembered
 * between calls; "show" and UI_show differ only in the writer that they pass to write_dialogs.
 */
#include "userwords/screen.h"

#include <ranges>
#include <sstream>
#include <utility>

#include "corebase/numbers.h"
#include "userwords/items.h"
#include "userwords/rows.h"
#include "userwords/thumbnails.h"
#include "widgetry/dialogs/mt_color.h"
#include "widgetry/dialogs/mt_combo.h"
#include "widgetry/dialogs/mt_scroll.h"
#include "widgetry/dialogs/mt_secret.h"

// ---- Items ----
static std::set<int> ask_chosen_rows(const MT_item_s& item) {
    if (item.kind == MT_MULTIPLE_LIST) return item.selected_rows;
    // Other lists hold the number of the chosen row as text, from 0 on. In a list of three, "2" is
    // the last row, while "3", "-1" or no number at all mean that nothing is chosen.
    const int row = STR_read_number<int>(item.shown).value_or(-1);
    return row < 0 || row >= std::ssize(item.rows) ? std::set<int>() : std::set{row};
}

// Those in sight, and what is chosen beyond them.
static std::string describe_choices(const MT_item_s& item) {
    std::string text;
    const std::set<int> chosen = ask_chosen_rows(item);
    const auto [first, end] = MT_ask_rows_in_sight(item);
    for (const auto& [row, choice, sensitive] : UI_choices_in_sight(item)) {
        const bool is_chosen = chosen.contains(row);
        // Choices that aren't taken are listed only where the user could take them, and not for a
        // list beside another item, which would make that line too long to read.
        if (is_chosen || (item.editable && !item.beside))
            text += (text.empty() ? "" : " | ") + (is_chosen ? "[" + choice + "]" : choice) +
                    (sensitive ? "" : " (not now)");
    }
    if (end - first == std::ssize(item.rows)) return text;
    std::vector<std::string> beyond;
    for (const int row : chosen)
        if (row < first || row >= end) beyond.push_back("[" + UI_name_of_row(item, row) + "]");
    // Rows are counted from 0 and the end is the row behind the last, so first 10 and end 20 read
    // "rows 11 to 20". Chosen rows out of sight are named here, since the loop above didn't meet
    // them.
    return text + "  (rows " + std::to_string(first + 1) + " to " + std::to_string(end) + " of " +
           std::to_string(item.rows.size()) + (beyond.empty() ? "" : ", and " + UI_list(beyond)) + ")";
}

static std::string describe_offers(const MT_item_s& combo) {
    std::string text;
    for (const std::string& row : combo.rows) text += (text.empty() ? "" : " | ") + row;
    return text.empty() ? "nothing" : text;
}

static std::string describe_step(const std::string& label, const QDUI_selection_s* step) {
    constexpr int objects = GIT_GCB_SINGLE_SELECTION | GIT_GCB_RECTANGLE_SELECTION | GIT_GCB_CLASS_LIKE_SELECTION;
    // Applies only if the step takes a position and none of the kinds of objects.
    if (label.empty() && step->mask & GIT_GCB_SINGLE_POSITION && !(step->mask & objects)) return "waits for a place";
    // Of its own handles, which are no input, the dialog tells by itself.
    const auto chosen = std::ranges::count_if(
        step->selected, [](const SEL_selected_object_s& object) { return object.type != RM_display_object; });
    // With no text the item gets no line, which spares the user a step that has no label and
    // nothing to tell.
    if (label.empty() && !chosen && step->objects == SEL_SELECT_DISPLAY_OBJECTS_ONLY) return "";
    const std::string count = std::to_string(chosen) + " selected";
    if (label.empty()) return count;
    return label + ": " + count + (step == SEL_ask_current_selection_context() ? " (takes the picks)" : "");
}

static std::string describe_range(const auto& options) {
    return "from " + UI_write_number(options.minimum) + " to " + UI_write_number(options.maximum);
}

static std::string describe(const MT_item_s& item) {
    std::string name = UI_name_of(item);
    // So "Depth:" becomes "Depth: 5" and not "Depth:: 5".
    if (item.data.index() && name.ends_with(':')) name.pop_back();  // each field is shown with one
    if (item.kind == MT_BUTTON) return "<" + name + ">";
    if (item.kind == MT_PULLDOWN) return "<" + name + (item.tooltip.empty() ? ">" : ": " + item.tooltip + ">");
    if (item.kind == MT_TOGGLE) return (item.shown == "1" ? "[x] " : item.shown == "2" ? "[-] " : "[ ] ") + name;
    // The item must hold its color as a number, since stoi throws on anything else.
    if (item.kind == MT_COLOR_BUTTON) return name + ": " + MT_describe_color(std::stoi(item.shown));
    if (item.kind == MT_GROUP || item.kind == MT_TAB_PAGE)
        return (item.shown.empty() ? "" : item.shown == "0" ? "+ " : "- ") + name;
    const std::string value = UI_value_of(item);
    // Scales and spins come before the plain value at the end, which would leave out their range.
    if (item.scale) return name + ": " + value + "  (slides " + describe_range(*item.scale) + ")";
    if (item.spin) return name + ": " + value + "  (spins " + describe_range(*item.spin) + ")";
    if (MT_shows_combo_list(item)) return name + ": " + item.shown + "  (offers " + describe_offers(item) + ")";
    // Leading blanks go. A text of nothing but blanks has no first other character, and the
    // smaller of the two places keeps substr within the text, which gives an empty value.
    if (item.kind == MT_COMBO_BOX)
        return name + ": " + item.shown.substr(std::min(item.shown.find_first_not_of(' '), item.shown.size()));
    if (item.kind == MT_SELECTION) return describe_step(name, std::get<QDUI_selection_s*>(item.data));
    if (!item.rows.empty()) return name + (name.empty() ? "" : ": ") + describe_choices(item);
    if (item.kind == MT_LIST || item.kind == MT_MULTIPLE_LIST) return name + ": (empty)";
    // Tells only whether something was typed. It must stay before the last line, which would print
    // the value.
    if (MT_is_secret(item)) return name + ": " + (item.shown.empty() ? "" : "(not shown)");
    return item.data.index() ? name + ": " + value : name;
}

static std::string describe_state(const UI_spot& spot) {
    // The first that applies is told: what can't be used now isn't called read only as well.
    if (!spot.sensitive) return "  (not now)";
    if (!spot.item().editable) return "  (read only)";
    // Whether it is active is seen on the item of the owner that holds this dialog, not on the
    // item itself.
    DLG_cb_data_s* owner = spot.dialog->owner;
    return owner && owner->item(spot.dialog->owner_item).visual_style == MT_EMPHASISED_STYLE ? "  (active)" : "";
}

// With the items that stand beside it. A list that is named after the item, "height Unit", shows just its choice.
static std::string describe(const UI_spot& spot, const std::vector<UI_spot>& beside) {
    const std::string own = describe(spot.item());
    std::string choices, others;
    // The items were gathered in the dialog's order and are told from the last to the first.
    for (const UI_spot& other : beside | std::views::reverse) {
        const MT_item_s& item = other.item();
        // For "height" with the list "height Unit" beside it, the line is "  height: 5 [mm]": the
        // name of the list is left out.
        if (!item.rows.empty() && UI_name_of(item).starts_with(UI_name_of(spot.item())))
            choices += " " + describe_choices(item);
        else if (const std::string text = describe(item); !text.empty())
            others += "  " + text + describe_state(other);
    }
    return own.empty() ? choices + others : "  " + own + choices + describe_state(spot) + others;
}

// Remarks have no subject and depth 1, so they belong to the line of the item above them. The
// tooltip of a pulldown is left out, since it stands in its line already.
static void add_remarks(const MT_item_s& item, std::vector<UI_line>& lines) {
    if (!item.complaint.empty()) lines.push_back({"      ! " + item.complaint, "", 1});
    std::istringstream tooltip(item.kind == MT_PULLDOWN ? "" : item.tooltip);
    for (std::string line; std::getline(tooltip, line);) lines.push_back({"      (" + line + ")", "", 1});
    if (item.editing.options.empty()) return;
    std::string offers;  // as one, since they are read as one
    for (const std::string& option : item.editing.options) offers += (offers.empty() ? "      " : "\n      ") + option;
    lines.push_back({offers, "", 1});
}

// ---- Dialogs ----
static std::string indent_further_lines(std::string text) {
    // Goes to the character behind each line break and indents it, unless the line is empty or
    // indented already. A break at the very end stops the loop.
    for (std::size_t at = 0; (at = text.find('\n', at)) != text.npos && ++at < text.size();)
        if (text[at] != ' ' && text[at] != '\n') text.insert(at, "  ");
    return text;
}

std::vector<UI_line> UI_describe(DLG_cb_data_s& dialog) {
    std::vector<UI_line> lines;
    if (!dialog.cue.empty()) lines.push_back({"  " + dialog.cue});
    std::vector<UI_spot> beside;
    // The dialog must be owned by a shared_ptr, or shared_from_this throws.
    for (const UI_spot& spot : UI_find_spots({dialog.shared_from_this()})) {
        const MT_item_s& item = spot.item();
        if (item.kind == MT_SELECTION && item.label.empty() && spot.dialog->component) continue;  // that shows it
        if (item.tree) {
            std::ranges::copy(UI_describe_tree(*item.tree), std::back_inserter(lines));
        } else if (item.kind == MT_THUMBNAIL_LIST) {
            if (TNL_thumbnail_list_s* list = MT_ask_thumbnail_list(spot.dialog, spot.index))
                std::ranges::copy(UI_describe_thumbnails(list), std::back_inserter(lines));
        } else if (item.beside) {
            // Kept for the next item that stands by itself, whose line takes it in. The exchange
            // below empties the list even when that line turns out blank, so nothing slips into a
            // later one.
            beside.push_back(spot);
        } else if (const std::string text = describe(spot, std::exchange(beside, {}));
                   text.find_first_not_of(' ') != text.npos) {
            // A label gets no subject and so counts as a remark.
            lines.push_back({indent_further_lines(text), item.kind == MT_LABEL ? "" : UI_name_of(item)});
            add_remarks(item, lines);
        }
    }
    std::string buttons;
    // A button and its label share their index, so both arrays must keep the same order.
    for (std::size_t b = 0; b < std::size(UI_nav_labels); ++b)
        if (dialog.buttons[b]) buttons += std::string("  <") + UI_nav_labels[b] + ">";
    if (!buttons.empty()) lines.push_back({buttons});
    return lines;
}

// ---- Writing ----
static std::vector<std::string> write_dialogs(std::string (*write)(const std::vector<UI_line>&)) {
    std::vector<std::string> texts;
    // The dialogs are written in the reverse of the order in which they are given.
    for (const auto& dialog : MT_dialogs_in_reach() | std::views::reverse)
        texts.push_back("== " + dialog->title + " ==\n" + write(UI_describe(*dialog)));
    return texts;
}
std::vector<std::string> UI_show() { return write_dialogs(UI_write_plain); }

static void show(const UI_dialogs& dialogs, const UI_words&) {
    if (dialogs.empty()) UI_print("No dialog is open.");
    for (const std::string& text : write_dialogs(UI_write)) UI_print(text);
}
static const UI_verb show_verb{{.name = "show",
                                .help = "Prints the open dialogs and panels whole.",
                                .more = "After any other step, only the lines that it changed are printed.",
                                .run = show}};
