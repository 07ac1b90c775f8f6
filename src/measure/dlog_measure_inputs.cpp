/*
 * Decides whether a measurement can be kept with the objects that were picked, by what they are
 * and where they live. For objects, curves and angle arms, unsuitable kinds are ruled out first,
 * and shared checks then ask about shadow components and the work part. Points are judged by what
 * they stand on, with their parents searched recursively. Answers come from the model at the time
 * of the call. The only state that is written is the record's mark that the assembly warning was
 * shown.
 */
#include "dlog_measure_inputs.h"

#include <algorithm>

#include "modelstore/object_facts.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "spacework/so.h"
#include "widgetry/session/ui_app.h"

// ---- Where an object is ----
static bool is_shadow(tag_t object) {
    const auto* component = TAG_ask<QDS::OCC_part_occurrence>(OCC_ask_part_occurrence(object));
    return component && component->facts.shadow;
}

bool DLOG__belongs_to_work_part(tag_t object) {
    if (!OCC_is_occurrence(object)) return PART_ask_part_of_object(object) == CONTEXT_ask_work_part();
    const tag_t component = CONTEXT_ask_work_occ();
    // An occurrence is accepted anywhere if interpart references are allowed or no component is
    // the work part. Otherwise it must lie below the work component.
    return cdUIaskInterpart() || !component || OCC_is_descendant_of_part_occ(object, component);
}

// Whether the work part may refer to it, and it will still be there tomorrow.
static bool is_within_reach(tag_t object) {
    return !RM_is_transient(object) && !is_shadow(object) && DLOG__belongs_to_work_part(object);
}

// ---- What it is ----
static bool is_facet(tag_t object, RM_facet_subtype_e subtype) {
    return RM_ask_entity_type(object) == RM_facet_body && RM_ask_entity_subtype(object) == subtype;
}
static bool is_piece_of_facets(tag_t object) {
    return is_facet(object, RM_facet_face) || is_facet(object, RM_facet_edge);
}

static bool has_unsuitable_parent(tag_t object);
static bool is_unsuitable_parent(tag_t parent) {
    // A parent that is not loaded can't be examined, and is not held against the point.
    if (!TAG_ask_tag_loaded(parent)) return false;
    if (is_piece_of_facets(parent) || RM_is_transient(parent)) return true;
    const std::vector<tag_t>& sketches = SKET_ask_sketch_of_anything(parent);
    // The test for an empty list is needed, since none_of is true for no sketches at all. One
    // extracted sketch among them is enough to pass this test.
    if (SO_is_so(parent) && !sketches.empty() && std::ranges::none_of(sketches, SKET_is_extracted_sketch)) return true;
    return has_unsuitable_parent(parent);
}
static bool has_unsuitable_parent(tag_t object) {
    return SO_is_so(object) && std::ranges::any_of(SO_ask_parents(object), is_unsuitable_parent);
}

bool DLOG__is_unsuitable_point(tag_t point) { return !TAG_ask_pointer_of_tag(point) || has_unsuitable_parent(point); }

// ---- Whether it can be kept ----
bool DLOG__input_can_be_kept(int input_kind, tag_t object) {
    if (input_kind == JA_POINT_INPUT && DLOG__is_unsuitable_point(object)) return false;
    if (input_kind != JA_OBJECT_INPUT) return !RM_is_transient(object);
    if (is_piece_of_facets(object) || FACET_is_subbody(LINE_ask_face_axis(object)) || RM_ask_facts(object).extracted)
        return false;
    if (MEASURE_is_component_or_set(object) && MEASURE__find_solids_in_component(object).empty()) {
        // With parts still unloaded, the missing bodies may just not be there yet, so the message
        // is left out. The answer is no in both cases.
        if (MEASURE_is_all_loaded(object)) mtStatusAreaImmediate("The component does not contain any bodies");
        return false;
    }
    return is_within_reach(object);
}

bool DLOG__curve_can_be_kept(tag_t curve) {
    if (is_facet(curve, RM_facet_edge) || (SO_is_so(curve) && SO_ask_update_option(curve) == SO_after_modeling))
        return false;
    return is_within_reach(curve);
}

bool DLOG__arm_can_be_kept(tag_t object) {
    return !is_piece_of_facets(object) && !FACET_is_subbody(LINE_ask_face_axis(object)) && !is_shadow(object) &&
           DLOG__belongs_to_work_part(object);
}

bool DLOG__is_followed_by_expression(tag_t object) {
    return OCC_ask_own_of_work_part(object) != object || (!CONTEXT_ask_in_context() && is_within_reach(object));
}

void DLOG__validate_associative_measure(DLOG__measurement_data_s* record, tag_t object) {
    if (!record->associative || record->display_only || !OCC_is_occurrence(object)) return;
    // The exchange sets the mark and returns its old value, so the message comes once for a
    // record.
    if (std::exchange(record->assembly_warning_shown, 1)) return;
    mtMessage("Measurement", {"This measurement will not be an associative measure",
                              "because an object was selected in the context of an assembly."});
}
