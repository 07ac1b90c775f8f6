#include "application/assembly/add_component.h"

#include "application/command.h"
#include "application/wcs/describe_wcs.h"
#include "corebase/raise_if.h"
#include "corebase/scope.h"
#include "corebase/sm.h"
#include "modelstore/part_container.h"
#include "modelstore/update.h"
#include "numerix/rounded_place.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "occtree/size.h"
#include "qdutilsint/menus/menu_select_part.h"
#include "qdutilsint/part_files/bui_part_open.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/session/answer.h"

using namespace QDS;

tag_t load_component(const std::string& file) {
    if (file.empty()) ERROR_raise(PART_not_found);
    tag_t part = PART_ask_part_opened_from(file);
    const bool is_in_sight = part == CONTEXT_ask_root_part() || part == CONTEXT_ask_work_part();
    if (part && (is_in_sight || !PART_is_behind_file(part))) return part;
    const std::string own_file = part ? PART_ask_filename_of_part(part) : file;  // a foreign file is read once
    KQ_PART_load_status_s status;
    ERROR_raise_if(BASE_open_part_quietly(own_file, &part, &status));
    bui_Part_OpenError(file.c_str(), 0, &status);
    return part;
}

static Math::Transform ask_place() {
    Math::Transform place{wcs.origin, wcs.axes};
    CONTEXT_adjust_point(CONTEXT_displayed_space, wcs.origin, CONTEXT_work_space, place.origin);
    CONTEXT_adjust_matrix(CONTEXT_displayed_space, wcs.axes, CONTEXT_work_space, place.axes);
    return place;
}

// Whoever forgets to move the work coordinate system sees one component, and has two.
static std::string tell_of_twin() {
    const std::vector<tag_t> all = OCC_ask_instances_of_part(CONTEXT_ask_work_part());
    const tag_t added = all.back(), part = OCC_ask_child_of_instance(added);
    const auto place_of = [](tag_t one) { return Math::round_place(TAG_ask<OCC_instance>(one)->GetPlace()); };
    const auto place = place_of(added);
    for (const tag_t other : all)
        if (other != added && OCC_ask_child_of_instance(other) == part && place_of(other) == place &&
            !TAG_ask<OCC_instance>(other)->IsSuppressed())
            return " " + OM_ask_user_name(other) + " lies in the same place.";
    return "";
}

void add_component(const char* command, const std::string& name, const std::string& file) {
    UNDO_change change(command);
    const int error = ERROR_catch("add_component", [&] {
        int refusal = OCC_add_instance(CONTEXT_ask_work_part(), load_component(file), ask_place());
        if (!refusal) refusal = OCC_check_size(CONTEXT_ask_root_part());
        return refusal ? refusal : UPDATE_do_update();
    });
    if (error) {
        const std::string& shown = error == PART_not_found && !file.empty() ? file : name;  // where it was looked for
        return void(mtErrorDialog(command, {shown + " can't be placed: " + ERROR_decode(error)}));
    }
    change.keep();
    UI_print("The new component has its origin at " + describe_system({wcs.origin, wcs.axes}) + ", and stays there." +
             tell_of_twin());
}

std::string ask_cue_for_component() { return "Add a part with its origin at " + describe_wcs(); }

static void choose_component() {
    std::string cue = ask_cue_for_component();
    const auto is_other = [](bool, tag_t part, void*) { return part != CONTEXT_ask_work_part(); };
    char* file = nullptr;
    const AtEnd freed([&] { SM_free(file); });
    // The chosen file is opened by the step that undo takes back.
    if (MENU_select_part_filename(cue.data(), is_other, nullptr, false, false, false, false, &file, nullptr) != MENU_OK)
        return;
    if (!file) throw UI_refused("No part was chosen.");
    add_component("Add Component", PART_get_leaf(file), file);
}

static const Command command{{.name = "Add Component",
                              .menu = "Assemblies",
                              .help = "Puts another part into the work part, where the work coordinate system stands.",
                              .obstacle = needs_work_part,
                              .run = choose_component}};
