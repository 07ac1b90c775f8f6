#include "application/console.h"

#include <algorithm>

#include "application/delete_command.h"
#include "corebase/error.h"
#include "featurecore/frec.h"
#include "modelstore/exp.h"
#include "scriptrec/jam.h"
#include "undoledger/undo.h"
#include "widgetry/mb.h"
#include "widgetry/pscm.h"
#include "widgetry/user.h"

using QDS::EXP_generic;

// ---- Objects and their names ----
std::vector<tag_t> ask_named_objects() {
    std::vector<tag_t> objects;
    const tag_t part = CONTEXT_ask_work_part();
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part)) objects.push_back(feature->tag());
    for (const EXP_generic* expression : EXP_ask_sorted_exps(part)) objects.push_back(expression->tag());
    return objects;
}

static tag_t find_object(const std::string& name) {
    for (const tag_t object : ask_named_objects())
        if (OM_ask_user_name(object) == name) return object;
    return NULL_TAG;
}

// Names may have blanks, so each takes as many words as make an object's name.
static std::vector<tag_t> find_objects(const UI_words& words) {
    const auto& all = words.words();
    std::vector<tag_t> objects;
    for (std::size_t from = 0; from < all.size();) {
        std::string name;
        tag_t found = NULL_TAG;
        std::size_t end = from;
        for (std::size_t to = from; to < all.size(); ++to) {
            name += (to > from ? " " : "") + all[to];
            if (const tag_t object = find_object(name)) found = object, end = to + 1;
        }
        if (!found) throw UI_refused("The part has no \"" + all[from] + "\".");
        objects.push_back(found);
        from = end;
    }
    return objects;
}

static void list_objects(const UI_dialogs&, const UI_words&) {
    const tag_t part = CONTEXT_ask_work_part();
    UI_print(PART_name_for_display(part));
    for (const tag_t object : ask_named_objects()) {
        const auto* expression = TAG_ask<EXP_generic>(object);
        const std::string text = expression ? expression->GetVarName() + " = " + expression->GetFormula() + "  (" +
                                                  QDS::Formula::to_text(expression->GetValue()) + ")"
                                            : OM_ask_user_name(object);
        UI_print("  " + text + (PSCM_is_on_list(object) ? " *" : ""));
    }
}

// ---- The graphics window ----
static SEL_selected_object_s as_picked(tag_t object) {
    enum { expression_type = 17, feature_type = 205 };
    return {.tag = object, .type = TAG_ask<EXP_generic>(object) ? expression_type : feature_type};
}

// A dialog that asks for objects gets the picks, otherwise they are the session's selection.
static auto pick(int gesture, void (*in_session)(tag_t)) {
    return [=](const UI_dialogs& dialogs, const UI_words& words) {
        const std::vector<tag_t> objects = find_objects(words);
        const auto taker =
            std::ranges::find_if(dialogs, [](const auto& dialog) { return SEL_takes_picks(dialog.get()); });
        if (taker == dialogs.end() && !dialogs.empty() && dialogs[0]->modal)
            throw UI_refused("\"" + dialogs[0]->title + "\" asks for something else.");
        for (const tag_t object : objects) {
            if (taker == dialogs.end()) {
                in_session(object);
                continue;
            }
            const std::string refusal = SEL_user_picks(taker->get(), as_picked(object), gesture);
            if (!refusal.empty()) throw UI_refused(OM_ask_user_name(object) + ": " + refusal + ".");
        }
    };
}

static void unpick(const UI_dialogs& dialogs, const UI_words& words) {
    if (words.empty()) return PSCM_remove_all_objects(-1);
    pick(SEL_DESELECTED, PSCM_tag_deselected)(dialogs, words);
}

// ---- Commands ----
static void need_no_dialog(const UI_dialogs& dialogs) {
    if (!dialogs.empty() && dialogs[0]->modal) throw UI_refused("\"" + dialogs[0]->title + "\" waits for an answer.");
}

static void press_menu(const UI_dialogs& dialogs, const UI_words& words) {
    need_no_dialog(dialogs);
    const int button = MB_ask_button_id_by_name(words.all());
    if (!button) throw UI_refused("The menu bar has no \"" + words.all() + "\".");
    MB_activate_button(MB_ask_main_menubar(), button);
}

static void delete_named(const UI_dialogs& dialogs, const UI_words& words) {
    need_no_dialog(dialogs);
    const std::vector<tag_t> objects = find_objects(words);
    if (objects.empty()) throw UI_refused("What is to be deleted?");
    if (const int error = delete_objects(objects)) throw UI_refused("Nothing was deleted: " + ERROR_decode(error));
}

static void undo(const UI_dialogs& dialogs, const UI_words&) {
    need_no_dialog(dialogs);
    const std::string name = UNDO_undo_latest();
    if (name.empty()) throw UI_refused("There is nothing to undo.");
    UI_print("Undone: " + name);
}

static auto print_lines(std::vector<std::string>& (*ask)()) {
    return [ask](const UI_dialogs&, const UI_words&) {
        for (const std::string& line : ask()) UI_print("  " + line);
    };
}

void register_console_commands() {
    auto& commands = UI_commands();
    commands["objects"] = {"", list_objects};
    commands["pick"] = {"NAME...", pick(SEL_SELECTED, PSCM_tag_selected)};
    commands["unpick"] = {"[NAME...]", unpick};
    commands["menu"] = {"NAME", press_menu};
    commands["delete"] = {"NAME...", delete_named};
    commands["undo"] = {"", undo};
    commands["journal"] = {"", print_lines(JAM_ask_journal)};
    commands["log"] = {"", print_lines(ERROR_ask_log)};
}
