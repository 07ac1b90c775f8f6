#include "application/console.h"

#include <algorithm>
#include <map>

#include "application/edit/delete_command.h"
#include "corebase/error.h"
#include "featurecore/frec.h"
#include "modelaid/px.h"
#include "modelstore/exp.h"
#include "modelstore/solid.h"
#include "scriptrec/jam.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_prim.h"
#include "widgetry/mb.h"
#include "widgetry/pscm.h"
#include "widgetry/user.h"

using QDS::EXP_generic;
using QDS::RM_entity;

// ---- Objects and their names ----
static std::map<std::string, tag_t> ask_names(tag_t part) {
    std::map<std::string, tag_t> names;
    const auto add = [&](const auto& objects) {
        for (const PART_member* object : objects) names.emplace(object->GetUserObjectName(), object->tag());
    };
    add(FREC_ask_features_of_part(part));
    add(EXP_ask_sorted_exps(part));
    add(RM_ask_entities_of_part(part));
    return names;
}

// Names may have blanks, so each takes as many words as make an object's name.
static std::vector<tag_t> find_objects(const UI_words& words) {
    const auto names = ask_names(CONTEXT_ask_work_part());
    const auto& all = words.words();
    std::vector<tag_t> objects;
    for (std::size_t from = 0; from < all.size();) {
        std::string name;
        tag_t found = NULL_TAG;
        std::size_t end = from;
        for (std::size_t to = from; to < all.size(); ++to) {
            name += (to > from ? " " : "") + all[to];
            if (const auto object = names.find(name); object != names.end()) found = object->second, end = to + 1;
        }
        if (!found) throw UI_refused("The part has no \"" + all[from] + "\".");
        objects.push_back(found);
        from = end;
    }
    return objects;
}

static void print_object(const PART_member* object, const std::string& text) {
    UI_print("  " + text + (PSCM_is_on_list(object->tag()) ? " *" : ""));
}

// Features and expressions, or what can be seen of the given features.
static void list_objects(const UI_dialogs&, const UI_words& words) {
    const tag_t part = CONTEXT_ask_work_part();
    if (words.empty()) {
        UI_print(PART_name_for_display(part));
        for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
            print_object(feature, feature->GetUserObjectName());
        for (const EXP_generic* expression : EXP_ask_sorted_exps(part))
            print_object(expression, expression->GetVarName() + " = " + expression->GetFormula() + "  (" +
                                         QDS::Formula::to_text(expression->GetValue()) + ")");
    }
    for (const tag_t feature : find_objects(words)) {
        std::vector<RM_entity*> entities = RM_ask_entities_of_feature(feature);
        std::ranges::sort(entities, QDS::UStringAlphanumericCollation(), &RM_entity::GetUserObjectName);
        std::ranges::stable_sort(entities, {}, &RM_entity::GetSubtype);
        for (const RM_entity* entity : entities) print_object(entity, entity->GetUserObjectName());
    }
}

// ---- The graphics window ----
static SEL_selected_object_s as_picked(tag_t object) {
    enum { expression_type = 17, feature_type = 205 };
    SEL_selected_object_s picked{.tag = object, .type = TAG_ask<EXP_generic>(object) ? expression_type : feature_type};
    if (RM_is_entity(object)) {
        RM_ask_entity_type_and_subtype(object, &picked.type, &picked.subtype);
        picked.point = PX_ask_point_on(object);
    }
    return picked;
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

// What dialogs show of the model and have drawn beside it. The finest lines would only hide the others.
static void list_graphics(const UI_dialogs&, const UI_words&) {
    for (const tag_t object : DSS_HILT_ask_highlighted()) UI_print("  highlighted " + OM_ask_user_name(object));
    static const char* const kinds[] = {"line", "arrow", "marker", "text", "area"};
    constexpr int fine = 2;
    for (const DSS_primitive_s& one : DSS_ask_picture()) {
        if (one.kind == DSS_primitive_s::line && one.style.width == fine) continue;
        std::string text = kinds[one.kind];
        if (!one.label.empty()) text += " \"" + one.label + "\"";
        for (const QDS::Math::Point3& point : one.points) text += " " + UI_write_point(point);
        UI_print("  " + text);
    }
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
    for (const tag_t object : objects)
        if (RM_is_entity(object)) throw UI_refused(OM_ask_user_name(object) + " goes with its feature only.");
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
    commands["objects"] = {"[FEATURE...]", list_objects};
    commands["pick"] = {"NAME...", pick(SEL_SELECTED, PSCM_tag_selected)};
    commands["unpick"] = {"[NAME...]", unpick};
    commands["view"] = {"", list_graphics};
    commands["menu"] = {"NAME", press_menu};
    commands["delete"] = {"NAME...", delete_named};
    commands["undo"] = {"", undo};
    commands["journal"] = {"", print_lines(JAM_ask_journal)};
    commands["log"] = {"", print_lines(ERROR_ask_log)};
}
