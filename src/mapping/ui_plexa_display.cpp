#include "qdutilsint/mapping/ui_plexa_display.h"

#include "corebase/cfi.h"
#include "corebase/scope.h"
#include "featurecore/frec.h"
#include "groupwork/design_parts.h"
#include "groupwork/load_options.h"
#include "modelaid/pem.h"
#include "modelaid/prod_int.h"
#include "modelstore/layer_states.h"
#include "modelstore/part_creation.h"
#include "modelstore/part_names.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "planecurve/sket.h"
#include "qdutilsint/windows/pvt_objects.h"
#include "scriptrec/layout.h"
#include "undoledger/undo.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/layout.h"
#include "viewkit/vde.h"
#include "viewkit/view.h"
#include "viewkit/view_copy.h"
#include "viewkit/view_layers.h"
#include "viewkit/view_names.h"
#include "views.h"
#include "widgetry/menus/mb.h"

using namespace QDS;
using SplitScreen = UI_split_screen_layout_data_s;

static const char source[] = "ui_plexa_display";

// ---- What is shown ----
static bool add_displayed(tag_t object, tag_t occurrence, OM::Set* displayed) {
    const tag_t found = PEM__find_displayed_object(object, occurrence);
    if (found) displayed->insert(found);
    return found;
}

bool UI_PLEXA__ask_displayed_objects(tag_t object, tag_t occurrence, OM::Set* displayed) {
    if (TAG_ask<FEATURE_RECORD>(object)) return PEM__find_display_objects_for_frec(object, occurrence, displayed);
    const int type = RM_ask_entity_type(object);
    if (const auto* face = PART_ask_shown<RM_entity>(object); face && type == RM_solid && face->GetSubtype() == RM_face)
        return !face->IsAsleep() && add_displayed(OM_ask_object_tag(face->GetWhole()), occurrence, displayed);
    if (type != RM_sketch) return add_displayed(object, occurrence, displayed);

    bool all = true;
    for (const RM_entity* member : RM_ask_entities_of_part(PART_ask_part_of_object(object)))
        if (SKET_ask_sketch_of_member(member->tag()) == object)
            all &= add_displayed(member->tag(), occurrence, displayed);
    return all;
}

static void show_only(tag_t view, const std::vector<tag_t>& objects) {
    PVT_show_objects_in_view(view, static_cast<int>(objects.size()), objects.data(), nullptr);
}

bool UI_PLEXA__isolate_objects_in_view(tag_t view, int count, const tag_t* objects, const tag_t* occurrences,
                                       std::vector<tag_t>* shown) {
    OM::Set displayed;
    for (int i = 0; i < count; ++i) UI_PLEXA__ask_displayed_objects(objects[i], occurrences[i], &displayed);
    if (displayed.empty()) return false;
    show_only(view, {displayed.begin(), displayed.end()});
    if (shown) shown->insert(shown->end(), displayed.begin(), displayed.end());
    return true;
}

static std::vector<tag_t> with_all_below(tag_t component) {
    std::vector<tag_t> all;
    OCC_apply_to_part_occ_tree(component, [&](tag_t one) {
        all.push_back(one);
        return true;
    });
    return all.empty() ? std::vector{component} : all;
}

static void append_side(tag_t object, tag_t occurrence, std::vector<tag_t>& side) {
    if (TAG_ask<PART_part>(object))
        std::ranges::copy(with_all_below(occurrence), back_inserter(side));
    else if (OM::Set displayed; UI_PLEXA__ask_displayed_objects(object, occurrence, &displayed))
        std::ranges::copy(displayed, back_inserter(side));
    else
        side.push_back(occurrence);
}

void UI_PLEXA__GetObjectsForTwoViews(SplitScreen* layout, std::vector<tag_t>& left, std::vector<tag_t>& right) {
    append_side(layout->left_object, layout->left_occurrence, left);
    append_side(layout->right_object, layout->right_occurrence, right);
}

// ---- The layout ----
static tag_t make_side(const char* name, tag_t object, tag_t occurrence) {
    const tag_t view = VIEW_copy_view(DSS_VIEW_ask_work_view());
    UI_PLEXA__rename_view(view, name);
    if (TAG_ask<PART_part>(object))
        show_only(view, with_all_below(occurrence));
    else if (!UI_PLEXA__isolate_objects_in_view(view, 1, &object, &occurrence, nullptr))
        show_only(view, {occurrence});
    VIEW_set_visible_layers(view, ~LAYER_set());
    return view;
}

void UI_PLEXA__create_layout(SplitScreen* layout) try {
    const tag_t part = CONTEXT_ask_root_part();
    layout->old_layout = DISPLAY_ask_current_layout();
    layout->left_view = make_side("CURRENT-EDIT-OBJECT", layout->left_object, layout->left_occurrence);
    layout->right_view = make_side("REPLACEMENT-PARENT-OBJECT", layout->right_object, layout->right_occurrence);
    layout->new_layout = LAYOUT_create_layout({layout->left_view, layout->right_view}, "Split Screen", false);
    DSS_LYT_change_layout(layout->new_layout);
    layout->names_were_shown = VIEW_names_borders(part).names;
    ERROR_raise_if(OrvaneOpen::PartVisualizationNamesBorders.SetShowViewNames(part, true));
    fit_all_views();
    DSS_VIEW_change_work_view(layout->right_view);
    smUIenterState(MB_ask_main_menubar(), smUI_second_view);
} catch (...) {
    UI_PLEXA__restore_layout(layout);
    ERROR_rethrow_severe(source);
}

void UI_PLEXA__restore_layout(SplitScreen* layout) {
    DSS_LYT_change_layout(layout->old_layout);
    if (const auto before = std::exchange(layout->names_were_shown, {}))
        VIEW_names_borders(PART_ask_part_of_object(layout->old_layout)).names = *before;
    if (layout->new_layout) UPDATE_log_entity_to_delete(layout->new_layout);
    for (const tag_t view : {layout->left_view, layout->right_view}) OM_delete_object(TAG_ask_pointer_of_tag(view));
    layout->left_view = layout->right_view = layout->new_layout = NULL_TAG;
    smUIexitState(MB_ask_main_menubar(), smUI_second_view);
}

void UI_PLEXA__rename_view(tag_t view, const QDS::UString& wanted) {
    const std::string name = wanted.to_locale();
    const int error = ERROR_catch(source, [&] {
        UNDO_change change("Rename View", UNDO_hidden);
        VIEW_set_name(view, name);
        change.keep();
        return 0;
    });
    if (error == VIEW_name_in_use) VIEW_set_name(view, DSS_increment_name(view, name, '#'));
}

// ---- The temporary assembly ----
static tag_t create_assembly(const char* prefix, PART_units_t units) {
    constexpr int cannot_create = 670056;
    constexpr std::size_t longest_name = 133;
    const std::string unique = CFI_create_unique_filename();
    const std::string name =
        unique.empty() ? "assy_reparent_temp" : std::string(STR_cut(prefix + unique, longest_name));
    std::string file;
    const bool is_free = !ERROR_catch(source, [&] {
        const int error = PART_place_new(name, &file);
        return error ? error : PART_validate_part_for_creation(file);
    });
    const tag_t assembly = is_free ? PART_create(name.c_str(), file.c_str(), units) : NULL_TAG;
    if (!assembly) ERROR_raise(cannot_create, source, __LINE__, "Error creating temporary assembly");
    CONTEXT_set_root_part(assembly);
    return assembly;
}

// The assembly takes over how the part was looked at.
static int add_component(tag_t assembly, tag_t part, tag_t* instance) {
    const auto work_view = [](tag_t of) { return LAYOUT_ask_current_work_view(LAYOUT_ask_model_layout(of)); };
    if (TAG_ask<PART_part>(part)) {
        PART_set_layer_states(assembly, LAYER_states_t(PART_ask_layer_states(part)));
        DSS_VIEW_copy_cache(work_view(part), work_view(assembly));
    }
    return OCC_add_instance(assembly, part, {}, "", instance);
}

int UI_PLEXA__create_temp_display_assy(const char* prefix, PART_units_t units, int count, const tag_t* parts,
                                       bool setWorkOccurrence, tag_t* displayPart, bool* created) {
    *displayPart = NULL_TAG;
    *created = false;
    if (std::any_of(parts, parts + count, ASSY_is_design_part)) return 0;
    UNDO_QD_enable_redo_for_command(0);
    *displayPart = create_assembly(prefix, units);
    *created = true;

    const Meanwhile exact(ASSY_loading().lightweight, false);
    std::vector<tag_t> instances(count);
    for (int i = 0; i < count; ++i)
        if (const int error = add_component(*displayPart, parts[i], &instances[i]))
            ERROR_raise(error, source, __LINE__, "Unexpected error while adding component to temporary assembly");
    ERROR_raise_if(UPDATE_do_update());
    if (setWorkOccurrence && count)
        CONTEXT_set_work_occ(
            OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(*displayPart), instances[0]));
    return 0;
}

bool UI_PLEXA__modify_reparenttemp_assy(tag_t assembly, tag_t part, SplitScreen* layout) {
    if (!layout) return true;
    const CONTEXT_s before = CONTEXT_ask_user_root_part_context();
    OM_delete_object(TAG_ask_pointer_of_tag(OCC_ask_instance_of_part_occ(layout->right_occurrence)));
    tag_t instance = NULL_TAG;
    const int error = add_component(assembly, part, &instance);
    CONTEXT_restore(before);
    if (error || !instance) return false;
    const std::vector<tag_t> occurrences = OCC_ask_part_occs_of_instance_in_part(instance, assembly);
    if (occurrences.empty()) return true;

    layout->right_object = part;
    layout->right_occurrence = occurrences.front();
    show_only(layout->right_view, with_all_below(layout->right_occurrence));
    fit_all_views();
    PROD_INT_do_display_emphasis_on();
    return true;
}
