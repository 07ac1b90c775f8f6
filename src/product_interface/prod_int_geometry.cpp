/*
 * Decides whether geometry may be used or picked under the product interface rules, and highlights
 * the entries of an interface. For the checks, occurrences and extracted points are first traced
 * back to their source, since the rules are put to that object. The resulting response then
 * becomes a silent yes, a question or a refusal with a dialog. Picking gives a plain yes or no,
 * with a notice when a real pick is discarded. Highlighting goes from an interface entry to its
 * object, in the graphics and in the part navigator.
 */
#include "qdutilsint/product_interface/prod_int_geometry.h"

#include <span>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelaid/prod_int.h"
#include "modelstore/solid.h"
#include "modelstore/solid_kinds.h"
#include "occtree/original.h"
#include "spacework/point_methods.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/prod_int_ui.h"
#include "widgetry/selection/sel.h"

using QDS::ProdInt::InterfaceObject;

static const char source[] = "prod_int_geometry";

// ---- Using ----
static bool goes_on(PROD_INT_response_t response) {
    const char* title = nat110("Geometry Product Interface Validation");
    const char* message = nat110("The geometry that you have chosen is not in the part's product interface.");
    // A warning leaves the decision to the user, and a result of 0 means to go on. Responses other
    // than a warning or a refusal pass without a dialog.
    if (response == PROD_INT_warn) return PROD_INT_give_warning(title, message) == 0;
    if (response != PROD_INT_not_allowed) return true;
    mtErrorDialog(title,
                  {message, nat110("Only geometry that are in the product interface may be referenced in this part."),
                   nat110("The link will not be created.")});
    return false;
}

bool PROD_INT_check_geometry_selection(tag_t object) { return goes_on(PROD_INT_check_tag_rule_violation(object)); }

// The whole list gets a single response, so the user sees at most one dialog however many objects
// there are.
bool PROD_INT_check_geometry_selections(int count, const tag_t* objects) {
    return goes_on(PROD_INT_check_for_geometry_rule_violation(count, objects));
}

bool PROD_INT_check_product_interface_rules_for_PLK(int count, const tag_t* objects, tag_t part, bool snap_points) {
    std::vector<tag_t> foreign;
    // A negative count becomes an empty span; converted to an unsigned size, -1 would be an
    // enormous length.
    for (const tag_t object : std::span(objects, std::max(count, 0))) {
        if (!object) continue;
        const tag_t prototype = OCC_ask_original(object);
        const tag_t judged = snap_points ? PROD_INT_get_source_tag_during_snap_point(prototype, part) : prototype;
        // An object whose source lies in the given part isn't foreign, so NULL_TAG takes its
        // place. Null inputs are dropped instead: {own edge, null, foreign face} becomes
        // {NULL_TAG, face} with a count of 2.
        foreign.push_back(PART_ask_part_of_object(judged) == part ? NULL_TAG : judged);
    }
    return PROD_INT_check_geometry_selections(static_cast<int>(foreign.size()), foreign.data());
}

tag_t PROD_INT_get_source_tag_during_snap_point(tag_t object, tag_t) {
    // An extracted point leads to the original of the point it was taken from. For other objects,
    // or if no original is found, the object itself comes back, so the result is null just for
    // null input.
    const auto extract = SO_is_an_ip_so(object) ? SO_ask_parms<POINT_extract_parms>(object) : std::nullopt;
    const tag_t original = extract ? OCC_ask_original(extract->point) : NULL_TAG;
    return original ? original : object;
}

// ---- Picking ----
bool PROD_INT_is_geom_selectable_for_PLK_snapping(tag_t object, tag_t part) {
    return PROD_INT_is_geom_selectable_for_PLK_snapping_with_option(object, part, nullptr);
}

bool PROD_INT_is_geom_selectable_for_PLK_snapping_with_option(tag_t object, tag_t part, QDUI_selection_s* selection) {
    const tag_t judged = PROD_INT_get_source_tag_during_snap_point(OCC_ask_original(object), part);
    // The part asked about is the one that owns the source, which may differ from the part passed
    // in.
    return PROD_INT_is_prod_int_selectable_with_option(PART_ask_part_of_object(judged), judged, selection);
}

static void tell_of_discard(tag_t object, const QDUI_selection_s& selection) {
    const int gesture = selection.gesture.code;
    // Other gestures stay silent; otherwise the notice could appear without anything having been
    // picked.
    const bool is_pick = gesture == SEL_SELECTED || gesture == SEL_SELECTED_SEVERAL || gesture == SEL_SNAPPED_POSITION;
    if (!is_pick || !RM_is_entity(OCC_ask_original(object)) || !PART_ask_part_of_object(OCC_ask_original(object)))
        return;
    UIFW_show_message(QDS::System::L10N::Localize(
                          source, "ProductInterfaceViolation",
                          "The geometry you selected was discarded because it was not part of a product interface. The "
                          "component is now fully loaded, so only Product Interface geometry in this component will "
                          "highlight.",
                          "Modeling->Tool->Product Interface")
                          .to_locale());
}

bool PROD_INT_is_prod_int_selectable_with_option(tag_t part, tag_t object, QDUI_selection_s* selection) {
    if (!part || !object) return false;
    // The tests run from general to specific: a bypass or disabled interfaces let everything
    // through, then objects that can't be in an interface are exempt, and last comes the object's
    // own standing.
    if (PROD_INT_get_prod_int_rule_bypass_flag() || !PROD_INT_is_prod_int_enabled() ||
        !PROD_INT_can_be_product_interface(object) || PROD_INT_is_prod_int_selectable(part, object))
        return true;
    // Callers that pass no selection get the refusal without a notice.
    if (selection) tell_of_discard(object, *selection);
    return false;
}

// ---- Highlighting ----
static void highlight(tag_t object, bool on) {
    const SEL_list_s list{SEL_make_selected_object(object)};
    (on ? SEL_highlight_list : SEL_unhighlight_list)(&list);
}

void PROD_INT_highlight_management(tag_t interface_object, bool on) {
    const auto* entry = TAG_ask<InterfaceObject>(interface_object);
    // An entry can outlast the loading of its object, so the tag is tested before it is used.
    if (!entry || !TAG_ask_tag_loaded(entry->GetObject())) return;
    const tag_t object = entry->GetObject();
    if (entry->IsGeometry()) {
        const bool is_face = RM_is_solid(object, RM_face);
        // A face on a sleeping body is left alone entirely: this return skips the part navigator
        // as well. Other geometry isn't tested for sleep.
        if (is_face && RM_ask_sleep_state(ES_solid_ask_body(object))) return;
        highlight(object, on);
    }
    PROD_INT_highlight_in_part_nav(object, on);
}

void PROD_INT_occurrence_highlight_management(tag_t interface_object, tag_t component, bool on) {
    const auto* entry = TAG_ask<InterfaceObject>(interface_object);
    if (!entry) return;
    // The component must be a part occurrence. The assertion text tells a null tag from a tag of
    // the wrong kind.
    if (!OCC_is_part_occurrence(component))
        return ERROR_assertion_failed(
            source, __LINE__, "Never condition true: %s",
            component ? "!OCC_is_part_occurrence(partOccurrenceTag)" : "partOccurrenceTag == NULL_TAG");
    if (entry->IsGeometry()) {
        // The graphics highlight the object's occurrence within this component, while the part
        // navigator below is given the object itself. Geometry without an occurrence there ends
        // the call before either.
        const tag_t occurrence = OCC_find_occurrence(component, entry->GetObject());
        if (!occurrence) return;
        highlight(occurrence, on);
    }
    // Entries that aren't geometry arrive here with their object untested, hence the check for
    // null.
    if (entry->GetObject()) PROD_INT_highlight_in_part_nav(entry->GetObject(), on);
}
