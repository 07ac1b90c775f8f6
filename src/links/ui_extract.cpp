#include "qdutilsint/links/ui_extract.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "featurecore/parent_frec.h"
#include "featureops/history.h"
#include "modelaid/neighbours.h"
#include "modelaid/prod_int.h"
#include "qdutilsint/links/ui_extract_engine.h"
#include "qdutilsint/product_interface/prod_int_geometry.h"
#include "spacework/ip_context.h"
#include "src/links/prototype.h"
#include "src/links/sketch_picks.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/gestures/git.h"
#include "widgetry/menus/mb.h"
#include "widgetry/selection/face_select.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"
#include "widgetry/windows/frame.h"

using namespace QDS;

static const char source[] = "ui_extract";

// ---- Linking the session's selection ----
bool UI_EXTRACT_check_selection(tag_t object, bool interpart, QDUI_selection_s* selection) {
    tag_t prototype = NULL_TAG;
    if (!IP_is_object_not_in_work_context(object, &prototype)) return !interpart;
    if (!interpart || !PROD_INT_is_prod_int_enabled()) return interpart;
    return PROD_INT_is_prod_int_selectable_with_option(PART_ask_part_of_object(prototype), prototype, selection);
}

static int UI_EXTRACT__link_filter(SEL_selected_object_s* object, QDUI_selection_s* selection) {
    if (part_of_prototype(object->tag) == CONTEXT_ask_work_part()) return false;  // also where it stands elsewhere
    if (!UI_EXTRACT_check_selection(object->tag, true, selection)) return false;
    if (object->type == RM_solid) return object->subtype == RM_body || object->subtype == RM_face;
    if (object->type == RM_datum_axis || object->type == RM_datum_plane) return true;
    return is_whole_string(object->tag) || replace_by_sketch(object) == SketchPick::replaced;
}

static bool UI_EXTRACT__check_product_interfaces(const SEL_list_s& list) {
    if (!PROD_INT_is_prod_int_enabled()) return true;
    std::vector<tag_t> objects = SEL_ask_tags_in_list(&list);
    for (tag_t& object : objects)
        if (!IP_is_object_not_in_work_context(object)) object = NULL_TAG;
    return PROD_INT_check_geometry_selections(static_cast<int>(objects.size()), objects.data());
}

static SEL_list_s ask_linkable_selection(const SEL_filter_procedure_t& filter) {
    QDUI_selection_s selection;
    GIT_init_context(&selection, nullptr);
    SEL_enable_filter_triples(
        &selection.filter,
        {{RM_solid, RM_any_subtype, SEL_any_face}, {RM_solid, RM_body}, {RM_datum_plane}, {RM_datum_axis}, {RM_csys}});
    enable_sketches_and_strings(&selection.filter);
    selection.filter_procedure = filter;
    const SEL_pushed_scope scope(SEL_SCOPE_ANY_PART);
    SEL_inherit_persistent_list(&selection);
    return selection.selected;
}

bool UI_EXTRACT_has_linkable_selection() {
    const auto quietly = [](SEL_selected_object_s* object, auto*) { return UI_EXTRACT__link_filter(object, nullptr); };
    const SEL_list_s list = ask_linkable_selection(quietly);
    SEL_unhighlight_list(&list);
    return !list.empty();
}

static UI_EXTRACT_builder_t* builder_for(const SEL_selected_object_s& object) {
    if (object.type == RM_solid)
        return object.subtype == RM_face ? UI_EXTRACT__extract_faces : UI_EXTRACT__extract_bodies;
    return object.type == RM_sketch || RM_is_curve_type(object.type) ? UI_EXTRACT__extract_sketches_and_strings
                                                                     : UI_EXTRACT__extract_datums;
}

tag_t UI_EXTRACT_link_to_work_part(bool body_option, SEL_selected_object_s* last_selected) try {
    const SEL_list_s list = ask_linkable_selection(UI_EXTRACT__link_filter);
    if (list.empty()) return NULL_TAG;
    const bool allowed = UI_EXTRACT__check_product_interfaces(list);
    SEL_unhighlight_list(&list);
    if (!allowed) return NULL_TAG;

    UNDO_change change("Extract Objects");
    if (last_selected) *last_selected = list.back();
    const UI_EXTRACT_options_s options{
        .hide_source = true,
        .update_option = list.back().type == RM_solid ? SO_within_modeling : SO_after_modeling,
        .show_progress = true,
        .body_option = body_option};
    UI_EXTRACT_run_s run;
    tag_t first = NULL_TAG;
    builder_for(list.back())(&list, options, IP_distinct_extracts(CONTEXT_ask_work_part()), &run, &first);
    change.keep();
    return first;
} catch (...) { ERROR_rethrow_severe(source); }

static void link_and_press(int button) {
    SEL_selected_object_s entry;
    const tag_t created = UI_EXTRACT_link_to_work_part(false, &entry);
    if (!created) return;
    entry.tag = created;
    SEL_ask_entity_type_and_subtype(created, &entry.type, &entry.subtype);
    PSCM_object_selected(&entry);
    DSS_HILT_highlight_object(created);
    EVT_add_workproc([button] {
        MB_activate_button(MB_ask_main_menubar(), button);
        EVT_finish_event();  // nobody else tells of what this command has done
    });
}

void UI_EXTRACT_link_and_extrude() { link_and_press(UI_EXTRACT_extrude_button); }
void UI_EXTRACT_link_and_sketch() { link_and_press(UI_EXTRACT_sketch_button); }

// ---- The status area ----
static std::string kind_name_of(tag_t object) {
    constexpr std::size_t longest = 256;
    if (ES_solid_is_a_solid_body(object)) return nat110("Solid Body");
    if (ES_solid_is_a_sheet_body(object)) return nat110("Sheet Body");
    if (const auto* feature = TAG_ask<FEATURE_RECORD>(object))
        return nat110(std::string(STR_cut(feature->GetType(), std::string::npos, longest)).c_str());
    const auto* entity = TAG_ask<RM_entity>(object);
    return entity ? entity->GetKindName() : nat110("Object");
}

static void display(tag_t object, int total, const char* with_name, const char* without) {
    const std::string kind = kind_name_of(OCC_ask_original(object)), name = OM_ask_user_name(OCC_ask_original(object));
    const bool names_kind = name.starts_with(kind);  // as "Linked Sketch(3)" does
    const UString text = name.empty() || names_kind ? UString::format(nat110(without), names_kind ? name : kind, total)
                                                    : UString::format(nat110(with_name), kind, name, total);
    mtStatusAreaImmediate(text.to_locale());
}

void UI_EXTRACT__display_selected(tag_t object, int total) {
    display(object, total, "%s %U selected - total %d", "%s selected - total %d");
}
void UI_EXTRACT__display_deselected(tag_t object, int total) {
    display(object, total, "%s %U deselected - total %d", "%s deselected - total %d");
}

static int count_of(const SEL_list_s* list) { return static_cast<int>(list->size()); }

void UI_EXTRACT__update_selection_status(const SEL_list_s* list) {
    if (list->empty())
        mtClearStatusArea();
    else
        UI_EXTRACT__display_selected(list->back().tag, count_of(list));
}

// ---- Siblings ----
namespace {
struct Siblings {
    tag_t shown;  // in the status area
    std::vector<tag_t> prototypes;
};
}  // namespace

static Siblings siblings_of(tag_t object) {
    const tag_t prototype = OCC_ask_original(object), feature = OM_ask_object_tag(MODL_ask_parent_frec(prototype));
    if (RM_ask_entity_type(prototype) == RM_solid) {
        if (RM_ask_entity_subtype(prototype) == RM_face) return {prototype, pxgted({prototype})};
        if (RM_ask_entity_subtype(prototype) == RM_body) return {prototype, EXTRACT_ask_bodies_of_feature(feature)};
    }
    return {feature ? feature : prototype, SC_CURVE_ask_feature_curves(feature)};
}

int UI_EXTRACT_add_sibling_objects(SEL_list_s* list, tag_t object, OM::Set* prototypes) {
    const Siblings siblings = siblings_of(object);
    if (prototypes) prototypes->add(siblings.prototypes);
    for (const tag_t prototype : siblings.prototypes) {
        const tag_t sibling = PX_ask_beside(object, prototype);
        if (SEL_add_tag_to_list(list, sibling)) DSS_HILT_highlight_object(sibling);
    }
    UI_EXTRACT__display_selected(siblings.shown, count_of(list));
    return count_of(list);
}

int UI_EXTRACT_remove_sibling_objects(SEL_list_s* list, tag_t object, OM::Set* prototypes) {
    const Siblings siblings = siblings_of(object);
    for (const tag_t prototype : siblings.prototypes) {
        const tag_t sibling = PX_ask_beside(object, prototype);
        if (list->remove(sibling)) DSS_HILT_unhighlight_object(sibling);
        if (prototypes) prototypes->erase(prototype);
    }
    UI_EXTRACT__display_deselected(siblings.shown, count_of(list));
    return count_of(list);
}

bool AreEntitiesFromSamePart(const UICOMP_face_select* block) {
    const auto& [selected, faces, first_rule] = *block;
    if (selected.empty() || faces.empty()) return true;
    const auto all_lie_with = [block](tag_t object) {
        return std::ranges::all_of(
            block->faces, [&](tag_t face) { return OCC_ask_part_occurrence(face) == OCC_ask_part_occurrence(object); });
    };
    if (selected.size() == faces.size()) return first_rule != block->spreading_rule || all_lie_with(faces.front());
    const auto other =
        std::ranges::find_if(selected, [block](tag_t tag) { return !std::ranges::count(block->faces, tag); });
    return other == selected.end() || all_lie_with(*other);
}

// ---- Links ----
bool UI_EXTRACT_prompt_if_break_link() {
    return MT_user_controlled_question("Assemblies_BreakLink_Confirmation", nat110("Break Link"),
                                       {nat110("Are you sure you want to break the link?")}) == MT_OK;
}

FEATURE_RECORD* UI_EXTRACT_ask_parent_frec(tag_t entity, tag_t body) {
    const int type = RM_ask_entity_type(entity), subtype = RM_ask_entity_subtype(entity);
    if (!ERROR_check(type == RM_solid, source, "type == RM_solid")) return nullptr;
    if (subtype != RM_body && subtype != RM_face) {
        if (ERROR_ask_checking_level() == 0) return nullptr;
        ERROR_internal(source, __LINE__,
                       "Unexpected entity %u (type %d, subtype %d) passed to UI_EXTRBDY_ask_parent_frec",
                       static_cast<unsigned>(entity), type, subtype);
    }
    const auto* whole = TAG_ask<RM_entity>(body ? body : ES_solid_ask_body(entity));
    auto* start = dynamic_cast<MODL_feature*>(MODL_ask_parent_frec(entity));
    if (!whole || !start) return nullptr;
    const MODL_features history = MODL_ask_features_of_body(whole);
    if (!history.contains(start)) return nullptr;
    if (start == whole->GetFeature() || MODL_changes_a_body(start)) return start;
    for (FEATURE_RECORD* child : start->GetChildren())  // it made a tool, which one of these has used up
        if (auto* user = dynamic_cast<MODL_feature*>(child);
            user && history.contains(user) && MODL_changes_a_body(user))
            return user;
    return nullptr;
}
