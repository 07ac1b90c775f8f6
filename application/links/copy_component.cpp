// "Copy Component As", and the assembly library's side of it.
#include <optional>

#include "application/command.h"
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/internals.h"
#include "modelaid/looks.h"
#include "modelstore/duc.h"
#include "modelstore/layer_states.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "qdutilsint/links/ui_plexa_copy.h"
#include "scriptrec/file_new.h"
#include "scriptrec/importer.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;

namespace {

constexpr const char* title = "Copy Component As";

void check(int error) {
    if (error) ERROR_raise(error, "copy_component", __LINE__);
}

tag_t create_part_like(tag_t original) {  // none when the user gives up
    char name[UI_PLEXA_part_name_size] = "";
    int units = PART_ask_units(original) == PART_metric ? JA_millimetres : JA_inches;
    int response = 0, error = 0;
    if (UI_PLEXA_CreatePart("Enter a name for the copy", name, true, &units, &response, &error)) return NULL_TAG;
    return PART_ask_part_of_filename(name);
}

struct Assemblies final : System::Groupworkint {
    void CopyComponentAs(tag_t component) override {
        const tag_t original = OCC_ask_part_of_part_occ_tol(component);
        const auto* instance = TAG_ask<OCC_instance>(OCC_ask_instance_of_part_occ(component));
        UNDO_change change(title);
        const tag_t copy = create_part_like(original);
        if (!copy) return;
        const JA_owned<JA_importer_s> importer(new JA_importer_s);
        importer->part = copy;
        importer->file = TAG_ask<PART_part>(original)->GetFile();
        importer->source_layers = true;
        Attr::CopyUserAttributes(original, copy);
        PART_set_layer_states(copy, PART_ask_layer_states(original));
        if (DUC_ask_part_status(original)) DUC_freeze_part(copy);  // or it would be of another size
        // First, since links of the copy follow their sources from there.
        tag_t added = NULL_TAG;
        check(OCC_add_instance(PART_ask_part_of_object(instance->tag()), copy, instance->GetPlace(), "", &added));
        auto* like_it = TAG_ask<OCC_instance>(added);
        LOOK_copy(*instance, like_it);
        like_it->SetLayer(instance->GetLayer());
        LOOK_copy_overrides(component,
                            OCC_find_child_part_occ_for_instance(OCC_ask_parent_of_part_occ(component), added));
        check(importer->commit());
        check(UPDATE_do_update());
        change.keep();
        if (!importer->left_behind.empty()) UI_print(importer->left_behind);
        if (DUC_ask_part_status(copy))
            UI_print("Frozen, as " + PART_name_for_display(original) + " is: " + PART_name_for_display(copy) + ".");
    }
} assemblies;
const System::LibraryCallbackRegistrant registrant(std::string(Assemblies::library) + "#" +
                                                       typeid(System::Groupworkint).name(),
                                                   &assemblies);

tag_t ask_picked_component() {
    const std::vector<tag_t> picked = SEL_PSCM_ask_tags_in_persistent_list();
    const tag_t object = picked.size() == 1 ? picked.front() : NULL_TAG;
    return OCC_ask_part_of_part_occ_tol(object) && OCC_ask_instance_of_part_occ(object) ? object : NULL_TAG;
}

void copy_component() {
    const tag_t component = ask_picked_component();
    PSCM_remove_all_objects(-1);
    std::optional<DUC_hold> hold;  // the copy waits for other parts as the original does
    if (DUC_is_interpart_update_delayed()) hold.emplace();
    UI_PLEXA_copy_component_as(component);
}

const Command command{{.name = title,
                       .menu = "Assemblies",
                       .help = "Copies the selected component's part under a new name, and adds it in the same place.",
                       .obstacle = [] { return ask_picked_component() ? "" : "Pick one loaded component first."; },
                       .run = copy_component}};

}  // namespace
