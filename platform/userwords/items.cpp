/*
 * Turns words into actions on the items of open dialogs, for the verbs defined at the end.
 * UI_name_items gathers the names of suitable items, ranked so that the front dialog comes first,
 * and a verb matches its words against them. take_field does this for fields and checks that the
 * field can be used and changed; name_buttons adds a dialog's own buttons for press. The words
 * after the name become a value, which enter converts to what the kind of item takes. Whatever
 * doesn't fit is thrown as UI_refused, with advice on what to say instead.
 */
#include "userwords/items.h"

#include <algorithm>
#include <climits>
#include <functional>

#include "corebase/quote.h"
#include "corebase/trim.h"
#include "modelstore/color.h"
#include "userwords/macro.h"
#include "userwords/menus.h"
#include "userwords/secret.h"
#include "widgetry/dialogs/mt_color.h"
#include "widgetry/dialogs/mt_combo.h"
#include "widgetry/dialogs/mt_pages.h"
#include "widgetry/dialogs/mt_quotes.h"
#include "widgetry/dialogs/mt_scroll.h"
#include "widgetry/dialogs/mt_secret.h"
#include "widgetry/dialogs/mt_text_limit.h"
#include "widgetry/palettes/thumbnail_user.h"

// "Select Face (2)" and "Depth (mm)" also go by "Select Face" and "Depth", unless something else does.
static std::string without_remark(const std::string& name) {
    // In "Depth (mm)" the bracket is at 6, the last character before it that isn't a blank at 4,
    // and five characters remain: "Depth". For a name that starts with its only bracket, such as
    // "(2)", the subtraction wraps around to the end of the text, and the name stays whole.
    return name.substr(0, name.find_last_not_of(' ', name.rfind('(') - 1) + 1);
}

// The usual advice is replaced only when the dialog in front is modal and holds nothing but plain
// items, as a question with buttons does. Then the user is told which dialog waits.
std::string UI_advise(const UI_dialogs& dialogs, const std::string& usual) {
    if (dialogs.empty() || !dialogs[0]->modal) return usual;
    // A nonzero index means that the variant holds something other than its first alternative.
    // Such an item, a tree or a list is enough for the usual advice.
    const bool has_more_than_buttons = std::ranges::any_of(UI_find_spots({dialogs[0]}), [](const UI_spot& spot) {
        return spot.item().data.index() || spot.item().tree || MT_is_list(spot.item());
    });
    return has_more_than_buttons ? usual : UI_say_who_waits(dialogs[0]->title);
}

UI_names<UI_spot> UI_name_items(const UI_dialogs& dialogs, bool (*suits)(const MT_item_s&), const std::string& kind) {
    UI_names<UI_spot> names(
        kind, dialogs.empty() ? "No dialog is open." : UI_advise(dialogs, "\"show\" prints what there is."));
    // Lower ranks come first. Within a dialog an item gets 0, plus 1 if it yields and 2 if it is
    // insensitive, so 3 at most. The next dialog starts at 4, and thus even its best item comes
    // after the worst of the one before.
    int rank = 0;
    for (const auto& dialog : dialogs) {
        for (const UI_spot& spot : UI_find_spots({dialog})) {
            const MT_item_s& item = spot.item();
            const bool yields = item.kind == MT_LABEL || item.kind == MT_SCALE;  // to a button or a field of its name
            if (!suits(item)) continue;
            const std::string name = UI_name_of(item);
            names.add(name, spot, rank + 2 * !spot.sensitive + yields);
            // The short name ranks behind every full name of an item, in whatever dialog, so a
            // field really called "Depth" wins over "Depth (mm)".
            if (name.ends_with(')')) names.add(without_remark(name), spot, INT_MAX - 1, name);
        }
        rank += 4;
    }
    return names;
}

// The dialog's own line says what it lacks, as a rule.
[[noreturn]] static void refuse_insensitive(const std::string& name, DLG_cb_data_s* dialog) {
    while (dialog->cue.empty() && dialog->owner) dialog = dialog->owner;
    // The loop has climbed to the nearest dialog with a cue, or to the outermost owner if none has
    // one. In that last case only the general hint is left to give.
    const std::string usual =
        dialog->cue.empty() ? "\"show\" prints what can." : "The dialog says " + STR_quote(dialog->cue) + ".";
    throw UI_refused(STR_quote(name) + " can't be used now. " + UI_advise({dialog->shared_from_this()}, usual));
}
// This needs a spot with an item. A dialog's own button has none, so press calls
// refuse_insensitive with the button's label instead.
void UI_need_sensitive(const UI_spot& spot) {
    if (!spot.sensitive) refuse_insensitive(UI_name_of(spot.item()), spot.dialog);
}

// ---- Rows ----
std::vector<UI_choice> UI_choices_in_sight(const MT_item_s& item) {
    std::vector<UI_choice> choices;
    // The range excludes its end. Hidden rows are left out, but the others keep their number in
    // the whole list, not their place on the screen. Insensitive rows stay in, marked as such.
    const auto [first, end] = MT_ask_rows_in_sight(item);
    for (int row = first; row < end; ++row)
        if (!item.hidden_rows.contains(row))
            choices.push_back({row, UI_name_of_row(item, row), !item.insensitive_rows.contains(row)});
    return choices;
}

// "row 3" is the third one. Who means a text like that puts it into quotes.
static constexpr std::size_t row_number_length = 2;
// Turns "row 3" into 2, as rows count from 0 inside. An empty result means that the words aren't
// of this form, and the caller goes on to read them as text; only a number outside the list is
// refused.
static std::optional<int> read_row_number(const MT_item_s& list, const UI_words& words, std::size_t at = 0) {
    // The length has to be tested before the words at this place and the next are looked at.
    if (!MT_is_list(list) || at + row_number_length > words.words().size() || words.is_quoted(at)) return {};
    int number = 0;
    if (UI_fold(words.words()[at]) != "row" || !MT_write(&number, words.words()[at + 1])) return {};
    if (number < 1 || number > std::ssize(list.rows))
        throw UI_refused(STR_quote(UI_name_of(list)) + " has " + std::to_string(list.rows.size()) + " rows.");
    return number - 1;
}

// Tries a row number, then the exact text, then the text with both sides folded, so that rows
// which differ only in case can still be told apart. Of several equal rows the first is taken.
// Finding no row gives an empty result, not a refusal.
std::optional<int> UI_match_row(const MT_item_s& list, const UI_words& words) {
    if (words.words().size() == row_number_length)
        if (const auto row = read_row_number(list, words)) return row;
    const std::string text = words.all(), folded = UI_fold(text);
    auto found = std::ranges::find(list.rows, text);
    if (found == list.rows.end()) found = std::ranges::find(list.rows, folded, UI_fold);
    if (found == list.rows.end()) return {};
    return static_cast<int>(found - list.rows.begin());
}

// ---- Values ----
static bool is_value(const MT_item_s& item) {
    return item.kind != MT_BUTTON && item.kind != MT_LABEL && item.kind != MT_PULLDOWN && item.kind != MT_GROUP &&
           item.kind != MT_TAB_PAGE;
}

static bool is_button(const MT_item_s& item) { return item.kind == MT_BUTTON; }

// Who says "set" of a button, or "press" of a list, has the right thing and the wrong word.
static void refuse_other(const UI_dialogs& dialogs, const UI_words& words, bool (*suits)(const MT_item_s&),
                         const std::string& advice) {
    // Returns if nothing of the other sort matches either, so the caller still has to deal with
    // the unknown name.
    if (const auto other = UI_name_items(dialogs, suits, "").match(words))
        throw UI_refused(STR_quote(UI_name_of(other->thing.item())) + advice);
}

// Besides the spot, the result holds the number of words that the name took up. The value starts
// at that word, which is why callers pass the length on to rest, after or find.
static UI_names<UI_spot>::Found take_field(const UI_dialogs& dialogs, const UI_words& words,
                                           bool (*suits)(const MT_item_s&) = is_value, const char* kind = "field") {
    const UI_names<UI_spot> fields = UI_name_items(dialogs, suits, kind);
    // Buttons are looked at only when no field fits the words, so a field is preferred to a button
    // of the same name.
    if (!fields.ask_length(words)) refuse_other(dialogs, words, is_button, " is a button: say \"press\" for it.");
    const auto found = fields.take(words);
    const MT_item_s& item = found.thing.item();
    UI_need_sensitive(found.thing);
    if (!item.editable)
        throw UI_refused(STR_quote(UI_name_of(item)) + " can't be changed here." + UI_advise_on_locked(found.thing));
    return found;
}

// What a toggle or a list may be set to.
static std::vector<UI_choice> ask_settings(const MT_item_s& item) {
    // The states of a toggle are given as choices with the state in place of the row, so that
    // find_setting can treat toggles and lists alike.
    if (item.kind != MT_TOGGLE) return UI_choices_of(item);
    if (item.on_off_only) return {{MT_ON, "on"}, {MT_OFF, "off"}};
    return {{MT_ON, "on"}, {MT_OFF, "off"}, {MT_MIXED, "mixed"}};
}

// "  7 Selectable" is also called 7, the expression "width=80" width, and the table "Size 6: width=40" Size 6.
static std::string find_short_name(const std::string& text) {
    // Without a sign, only leading digits count: "7 Selectable" ends at 1, and "Maximum" at 0,
    // which gives an empty name that name_settings skips. A text of digits alone is returned
    // whole.
    const std::string_view whole = STR_trim(text);
    const std::size_t sign = whole.find_first_of("=:"),
                      end = sign != whole.npos ? sign : whole.find_first_not_of("0123456789");
    return std::string(STR_trim_end(whole.substr(0, end)));
}

static UI_names<int> name_settings(const MT_item_s& item, const std::vector<UI_choice>& choices) {
    std::vector<std::string> texts;
    for (const UI_choice& choice : choices) texts.push_back(choice.text);
    const std::string told = texts.empty() ? "empty" : UI_list(texts, " or ");
    UI_names<int> rows("choice", STR_quote(UI_name_of(item)) + " is " + told + ".");
    for (const UI_choice& choice : choices) {
        rows.add(choice.text, choice.row);
        // The short name has rank 1 and full texts come first, so a row that reads just "7" is
        // found before "7 Selectable".
        if (const std::string name = find_short_name(choice.text); !name.empty())
            rows.add(name, choice.row, 1, choice.text);
    }
    return rows;
}

// Returns the row it was given, so that a look-up can be wrapped in the check.
static int need_sensitive(const MT_item_s& item, int row) {
    if (item.insensitive_rows.contains(row))
        throw UI_refused(STR_quote(UI_name_of_row(item, row)) + " can't be chosen now.");
    return row;
}

// Three readings are tried in turn: a row number, the exact text, and then names, which include
// the short ones.
static int find_setting(const MT_item_s& item, const UI_words& words) {
    if (words.words().size() == row_number_length)
        if (const auto row = read_row_number(item, words)) return need_sensitive(item, *row);
    const std::vector<UI_choice> choices = ask_settings(item);
    const std::string text = words.all();
    // Where several choices have the same text, the exact match decides nothing, and the words go
    // on to name_settings.
    if (std::ranges::count(choices, text, &UI_choice::text) == 1)  // be it empty, or quoted
        return need_sensitive(item, std::ranges::find(choices, text, &UI_choice::text)->row);
    return need_sensitive(item, name_settings(item, choices).find(words));
}

// Rows joined by "and" or by commas; or none.
static std::vector<int> find_rows(const MT_item_s& list, const UI_words& words) {
    std::optional<UI_names<int>> names;  // which a long list gives only when it is asked for
    // Reads one row from the given word on, and tells how many words it took: always two for "row
    // 3". The names are built at the first need and used again for the rows that follow.
    const auto take = [&](std::size_t at) -> UI_names<int>::Found {
        if (const auto row = read_row_number(list, words, at)) return {*row, row_number_length};
        if (!names) names = name_settings(list, UI_choices_of(list));
        return names->take(words, at);
    };
    const std::vector<std::string>& all = words.words();
    std::vector<int> rows;
    // Nothing after the name of the list, or an empty first word as in "", stands for no rows at
    // all, which clears the selection.
    if (all.empty() || all.front().empty()) return rows;
    // Each round takes one row, then moves past what joins it to the next. The list is complete
    // only when a row ends exactly at the last word.
    for (std::size_t at = 0;;) {
        const auto [row, length] = take(at);
        rows.push_back(need_sensitive(list, row));
        at += length;
        if (at == all.size()) return rows;
        const auto next = words.find_next_name(at);
        // Words are left over that nothing joins to the row before, so the refusal starts from
        // that row's own words. The call must not return, as next is empty here and is read below.
        if (!next) name_settings(list, UI_choices_of(list)).refuse(words, at - length);
        at = *next;
    }
}

static void enter(const UI_names<UI_spot>::Found& field, const UI_words& words) {
    const auto [spot, length] = field;
    const MT_item_s& item = spot.item();
    // A list with several choices gets its rows as numbers, and has no part in the text value that
    // is built below.
    if (item.kind == MT_MULTIPLE_LIST)
        return MT_select_rows(spot.dialog, spot.index, find_rows(item, words.rest(length)));
    // For these kinds the value is the number of the choice, written as text: if Maximum is row 2,
    // "set Type Maximum" enters "2". Combo boxes and plain fields take the words themselves.
    const bool chosen =
        item.kind == MT_TOGGLE || item.kind == MT_LIST || (!item.rows.empty() && item.kind != MT_COMBO_BOX);
    std::string value = chosen ? std::to_string(find_setting(item, words.rest(length))) : words.after(length);
    // A combo box that takes nothing but its list is still given text, so the row that was found
    // is turned back into what it reads.
    if (MT_takes_only_combo_list(item)) value = item.rows.at(find_setting(item, words.rest(length)));
    if (item.kind == MT_COLOR_BUTTON) value = std::to_string(MT_need_color(words.after(length)));
    // Where quotes are part of a value, one that was said as a single quoted word gets them back.
    // An empty value stays empty.
    if (MT_takes_quotes(item) && words.is_one_quoted(length) && !value.empty()) value = '"' + value + '"';
    // Comes after the conversions, so that what is measured is the value as it will be entered,
    // added quotes included.
    const std::string excess = MT_describe_excess(item, value);
    if (!excess.empty()) throw UI_refused(STR_quote(UI_name_of(item)) + ": " + excess);
    if (!MT_enter(spot.dialog, spot.index, value))
        throw UI_refused(STR_quote(value) + " is no value for " + STR_quote(UI_name_of(item)) +
                         (item.kind == MT_REAL ? ", which takes a number." : "."));
}

// ---- Secrets ----
std::function<std::optional<std::string>(const std::string& field)> UI_ask_secret;

// Does nothing for other items. The refusal names the field but doesn't repeat what was typed
// after it.
static void refuse_secret(const MT_item_s& item) {
    if (MT_is_secret(item))
        throw UI_refused("Say just " + STR_quote("set " + UI_name_of(item)) + ", and then type what nobody is to see.");
}

static std::optional<std::string> ask_secret(const MT_item_s& item, const UI_words& words, std::size_t name_length) {
    if (!words.after(name_length).empty()) refuse_secret(item);
    // The text after the name is empty in two cases: nothing was said, or "" was. Only the second
    // leaves an empty last word. There is at least one word, since the name of the field was
    // found.
    if (words.words().back().empty()) return "";  // said as "", to empty the field
    return UI_ask_secret ? UI_ask_secret(UI_name_of(item)) : std::nullopt;
}

static void set(const UI_dialogs& dialogs, const UI_words& words) {
    const auto field = take_field(dialogs, words);
    const UI_spot& spot = field.thing;
    // Secrets don't go through enter, because its refusals quote the value.
    if (!MT_is_secret(spot.item())) return enter(field, words);
    const std::optional<std::string> secret = ask_secret(spot.item(), words, field.length);
    if (secret && !MT_enter(spot.dialog, spot.index, *secret)) throw UI_refused("That is no value for this field.");
}

static bool is_scale(const MT_item_s& item) { return item.kind == MT_SCALE; }
static void slide(const UI_dialogs& dialogs, const UI_words& words) {
    // Sets the scale as "set" would, but only scales are looked at, so another field of the same
    // name isn't in the way.
    enter(take_field(dialogs, words, is_scale, "scale"), words);
}

static bool has_arrows(const MT_item_s& item) { return item.spin.has_value(); }
static void spin(const UI_dialogs& dialogs, const UI_words& words) {
    const auto [spot, length] = take_field(dialogs, words, has_arrows, "field with arrows");
    // The two words stand for the step that is passed to MT_spin, 1 or -1.
    UI_names<int> ways("way", "It is up or down.");
    ways.add("up", 1);
    ways.add("down", -1);
    if (!MT_spin(spot.dialog, spot.index, ways.find(words, length))) throw UI_refused("It goes no further.");
}

static void type(const UI_dialogs& dialogs, const UI_words& words) {
    const auto [spot, length] = take_field(dialogs, words);
    refuse_secret(spot.item());
    // A combo box that takes only its own rows is refused before a key is sent, since typed text
    // could be none of them.
    if (MT_takes_only_combo_list(spot.item()) || !MT_type(spot.dialog, spot.index, words.after(length)))
        throw UI_refused(STR_quote(UI_name_of(spot.item())) + " takes no typing; use \"set\".");
}

// Secrets are left out because mark tells whether a text occurs in the field.
static bool is_text(const MT_item_s& item) {
    return (item.kind == MT_TEXT || item.kind == MT_WIDE_TEXT) && !MT_is_secret(item);
}
static void mark(const UI_dialogs& dialogs, const UI_words& words) {
    const auto [spot, length] = take_field(dialogs, words, is_text, "text field");
    const std::string text = words.after(length);
    // Marks the first place where the text occurs. The end is the offset after the last character:
    // "width" in "2*width" is marked from 2 to 7.
    const std::size_t start = spot.item().shown.find(text);
    if (start == text.npos) throw UI_refused(STR_quote(UI_name_of(spot.item())) + " holds no " + STR_quote(text) + ".");
    MT_text_set_selection(spot.dialog, spot.index, start, start + text.size());
}

static void choose(const UI_dialogs&, const UI_words& words) {
    if (words.empty()) throw UI_refused("Which word? \"type\" brings up the offers of a field.");
    if (!MT_choose_completion(words.all()))
        throw UI_refused("No " + STR_quote(words.all()) + " is offered; \"type\" brings up the offers.");
}

static std::vector<std::string> offer_fields(const UI_dialogs& dialogs) {
    return UI_name_items(dialogs, is_value, "").all();
}

static std::vector<std::string> offer_settings(const UI_dialogs& dialogs) {
    // Bare names come first, then each name with a value after it, which is the form that "set"
    // reads.
    std::vector<std::string> offers = offer_fields(dialogs);
    for (const UI_spot& spot : UI_find_spots(dialogs)) {
        const std::string name = UI_name_of(spot.item()) + " ";
        // Of a list only the rows in sight are offered, which keeps a long one short; find_setting
        // still accepts the others. Choices that can't be made now are left out.
        for (const UI_choice& choice :
             MT_is_list(spot.item()) ? UI_choices_in_sight(spot.item()) : ask_settings(spot.item()))
            if (choice.sensitive) offers.push_back(name + choice.text);
        if (spot.item().kind == MT_COLOR_BUTTON)
            for (const auto& [color, number] : COLOR_named) offers.push_back(name + color);
    }
    return offers;
}

// Only the part of an option before its first blank is offered; an option without a blank is
// offered whole.
static std::vector<std::string> offer_completions(const UI_dialogs& dialogs) {
    std::vector<std::string> offers;
    for (const UI_spot& spot : UI_find_spots(dialogs))
        for (const std::string& option : spot.item().editing.options)
            offers.push_back(option.substr(0, option.find(' ')));
    return offers;
}

// ---- Buttons ----
static bool is_pressable(const MT_item_s& item) {
    return item.kind == MT_BUTTON || item.kind == MT_LABEL || item.kind == MT_TOGGLE || item.kind == MT_SELECTION ||
           item.kind == MT_GROUP || item.kind == MT_TAB_PAGE;
}

// Items have indexes from 0 up, so negative ones are free for a dialog's own buttons: button 2
// gets -1 - 2 = -3, and press gets it back as -1 - (-3) = 2. Item 0 gives -1 there, and so is no
// button.
static constexpr int no_item = -1;  // with the number of a dialog's own button below it

// A panel in front has none of its own, and leaves the word to the dialog behind it.
static DLG_cb_data_s* find_dialog_with_buttons(const UI_dialogs& dialogs) {
    const auto has_any = [](const auto& dialog) { return std::ranges::count(dialog->buttons, true) > 0; };
    const auto found = std::ranges::find_if(dialogs, has_any);
    return (found == dialogs.end() ? dialogs.front() : *found).get();
}

// The front dialog's own buttons come before all items while they can be pressed, and after them otherwise.
static UI_names<UI_spot> name_buttons(const UI_dialogs& dialogs) {
    UI_names<UI_spot> names = UI_name_items(dialogs, is_pressable, "button");
    if (dialogs.empty()) return names;
    DLG_cb_data_s* front = find_dialog_with_buttons(dialogs);
    // Buttons that can't be pressed are named as well, so that press can say so instead of not
    // knowing the word. INT_MAX puts them even behind the short names of items.
    for (int b = 0; b < static_cast<int>(std::size(UI_nav_labels)); ++b)
        names.add(UI_nav_labels[b], {front, no_item - b, front->buttons[b]}, front->buttons[b] ? INT_MIN : INT_MAX);
    return names;
}

// Whoever closes means what is in front, where it can be left so.
static bool closes_panel_behind(const UI_dialogs& dialogs, const UI_spot& spot) {
    // True only for a "Close" item in a thumbnail panel behind a front dialog that can be
    // cancelled; press then cancels the front dialog instead.
    const bool is_behind = spot.dialog != dialogs.front().get() && dialogs.front()->buttons[MT_CANCEL_BUTTON];
    // The index has to be tested before the item is asked for its name, as a dialog's own button
    // has no item.
    return is_behind && spot.index >= 0 && MT_is_thumbnail_panel(spot.dialog) && UI_name_of(spot.item()) == "Close";
}

// The name by which "set" finds it; empty where another field has that, too.
static std::string name_field(const UI_dialogs& dialogs, const UI_spot& spot) {
    const UI_names<UI_spot> fields = UI_name_items(dialogs, is_value, "");
    const auto is_this = [&](const UI_spot& one) { return one.dialog == spot.dialog && one.index == spot.index; };
    // An item can have several names, such as "Depth (mm)" and "Depth". The first that no other
    // field shares is returned, so if two fields are called "Depth", the longer name can still
    // serve.
    const std::vector<std::string> names = fields.names_of(is_this), others = fields.names_of(std::not_fn(is_this));
    const auto found = std::ranges::find_if(names, [&](auto& name) { return !std::ranges::count(others, name); });
    return found == names.end() ? "" : *found;
}

// Pressed once more when a macro is played, it might go back: so that says what came of it.
static void press_toggle(const UI_dialogs& dialogs, const UI_spot& spot) {
    // The name is looked up before the press and the state read after it. Pressing Associative
    // when it is off thus records "set Associative on". Without a name of its own, no such line is
    // recorded.
    const std::string name = name_field(dialogs, spot);
    if (!MT_press(spot.dialog, spot.index)) throw UI_refused("Nothing happens.");
    for (const UI_choice& choice : ask_settings(spot.item()))
        if (!name.empty() && spot.item().shown == std::to_string(choice.row))
            MACRO_record_as("set " + name + " " + choice.text);
}

static void press(const UI_dialogs& dialogs, const UI_words& words) {
    // The keys come before any button of that name. If the call reports that the key did nothing,
    // the word is looked up among the buttons after all.
    if (UI_fold(words.all()) == "enter" && MT_press_enter()) return;
    if (UI_fold(words.all()) == "tab" && MT_press_tab()) return;
    const UI_names<UI_spot> buttons = name_buttons(dialogs);
    if (!buttons.ask_length(words))
        refuse_other(dialogs, words, is_value, " is a field: say \"set\" for it, with a value.");
    const UI_spot spot = buttons.find(words);
    // Has to come before the press itself, or the panel behind would be closed and the dialog in
    // front would stay.
    if (closes_panel_behind(dialogs, spot)) return MT_press_button(dialogs.front().get(), MT_CANCEL_BUTTON);
    // Own buttons must be dealt with here, since everything below asks the spot for its item.
    if (const int button = no_item - spot.index; button >= 0) {
        if (!spot.sensitive) refuse_insensitive(UI_nav_labels[button], spot.dialog);
        return MT_press_button(spot.dialog, button);
    }
    UI_need_sensitive(spot);
    // These kinds have a call of their own; the rest go through MT_press, where a false result
    // means that nothing came of it.
    if (spot.item().kind == MT_SELECTION) return SEL_activate(std::get<QDUI_selection_s*>(spot.item().data));
    if (spot.item().kind == MT_TAB_PAGE) return MT_set_active_property_page(spot.dialog, spot.index);
    if (spot.item().kind == MT_TOGGLE) return press_toggle(dialogs, spot);
    if (!MT_press(spot.dialog, spot.index)) throw UI_refused("Nothing happens.");
}

static std::vector<std::string> offer_buttons(const UI_dialogs& dialogs) {
    // Offers less than press accepts: labels, selections, groups and tab pages can be pressed by
    // name but aren't suggested.
    const auto suits = [](const MT_item_s& item) { return is_button(item) || item.kind == MT_TOGGLE; };
    std::vector<std::string> offers = UI_name_items(dialogs, suits, "").all();
    for (std::size_t b = 0; b < std::size(UI_nav_labels); ++b)
        if (!dialogs.empty() && dialogs[0]->buttons[b]) offers.push_back(UI_nav_labels[b]);
    return offers;
}

static const UI_verb set_verb{{.name = "set",
                               .usage = "FIELD VALUE",
                               .help = "Gives a field a new value, and leaves it.",
                               .more = "set List row 3\n"
                                       "set Expressions width, height    in a list that takes several\n"
                                       "set height width / 4\n"
                                       "set height Unit in    for the [mm] beside it\n"
                                       "set Type Maximum\nset Associative on\nset Name \"\"",
                               .run = set,
                               .offers = offer_settings}};
// The offers use the same test as slide itself, so that each suggested name is one it can find.
static const UI_verb slide_verb{
    {.name = "slide",
     .usage = "SCALE VALUE",
     .help = "Moves a scale to a value.",
     .run = slide,
     .offers = [](const UI_dialogs& dialogs) { return UI_name_items(dialogs, is_scale, "").all(); }}};
static const UI_verb spin_verb{
    {.name = "spin",
     .usage = "FIELD up|down",
     .help = "Presses one of the arrows beside a number.",
     .run = spin,
     .offers = [](const UI_dialogs& dialogs) { return UI_name_items(dialogs, has_arrows, "").all(); }}};
static const UI_verb type_verb{
    {.name = "type",
     .usage = "FIELD TEXT",
     .help = "Types into a field key by key, and stays in it.",
     .more = "What the field offers then is taken by \"choose\"; \"press Enter\" ends the typing.",
     .run = type,
     .offers = offer_fields}};
static const UI_verb mark_verb{{.name = "mark",
                                .usage = "FIELD TEXT",
                                .help = "Marks a piece of a field's text, so that what comes next replaces it.",
                                .run = mark,
                                .offers = offer_fields}};
static const UI_verb choose_verb{{.name = "choose",
                                  .usage = "WORD",
                                  .help = "Takes one of the words that a field offers while you type.",
                                  .run = choose,
                                  .offers = offer_completions}};
static const UI_verb press_verb{{.name = "press",
                                 .usage = "BUTTON",
                                 .help = "Presses a <button>, a toggle, or Enter.",
                                 .run = press,
                                 .offers = offer_buttons}};
