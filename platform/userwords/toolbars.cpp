
#include "corebase/quote.h"
#include "userwords/names.h"
#include "userwords/user.h"
#include "widgetry/menus/toolbar_control.h"

using Control = MT_toolbar_control_s;

static UI_names<Control*> name_controls() {
    UI_names<Control*> names("control", "Type \"toolbar\" for the list.");
    for (Control& control : MT_ask_toolbar_controls()) {
        if (control.toolbar) continue;  // the palettes' panel has it as an item
        MT_send_toolbar_event(&control, {MT_TOOLBAR_SHOW});
        MT_send_toolbar_event(&control, {MT_TOOLBAR_ASK_SENSITIVITY});
        names.add(control.label, &control);
    }
    return names;
}

static void print(const Control& control) {
    UI_print(control.label + ": " + (control.rows.empty() ? control.text : control.rows[control.chosen].label) +
             (control.sensitive ? "" : " (switched off)"));
}

static void use_toolbar(const UI_dialogs&, const UI_words& words) {
    const UI_names<Control*> names = name_controls();
    if (words.empty()) {
        for (const Control& control : MT_ask_toolbar_controls())
            if (!control.toolbar) print(control);
        return;
    }
    const auto [control, length] = names.take(words);
    if (length == words.words().size()) return print(*control);
    if (!control->sensitive) throw UI_refused(STR_quote(control->label) + " is switched off.");
    if (control->rows.empty()) {
        control->text = words.after(length);
    } else {
        std::vector<std::string> labels;
        for (const auto& row : control->rows) labels.push_back(row.label);
        UI_names<int> rows("choice", STR_quote(control->label) + " is " + UI_list(labels, " or ") + ".");
        for (int row = 0; row < std::ssize(labels); ++row) rows.add(labels[row], row);
        control->chosen = rows.find(words, length);
    }
    MT_send_toolbar_event(control, {MT_TOOLBAR_CHANGED, control->chosen, control->text});
}

static const UI_verb toolbar_verb{{.name = "toolbar",
                                   .usage = "[CONTROL VALUE]",
                                   .help = "Lists the controls of the toolbars, or sets one.",
                                   .run = use_toolbar,
                                   .offers = [](const UI_dialogs&) { return name_controls().all(); }}};
