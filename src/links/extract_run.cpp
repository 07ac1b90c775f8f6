// A copy run: a dialog's selection is sorted by kind, and linked into one target after the other.
#include <array>

#include "corebase/scope.h"
#include "featurecore/parent_frec.h"
#include "shapeops/link_facts.h"
#include "spacework/so.h"
#include "src/links/extract_cycle.h"
#include "src/links/part_data.h"
#include "src/links/prototype.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/selection/sel.h"

using namespace QDS;

static const char source[] = "ui_extract";

namespace {

// The order counts twice: the values index both the lists and the table of builders, and the
// builders run in this order. A new kind needs its builder at the same position, and list_count
// must stay last.
enum List { faces, bodies, datums, sketches_and_strings, curves, points, routing_objects, list_count };
using Lists = std::array<SEL_list_s, list_count>;

constexpr UI_EXTRACT_builder_t* builders[list_count] = {
    UI_EXTRACT__extract_faces,          UI_EXTRACT__extract_bodies,
    UI_EXTRACT__extract_datums,         UI_EXTRACT__extract_sketches_and_strings,
    UI_EXTRACT__extract_curves,         UI_EXTRACT__extract_points,
    UI_EXTRACT__extract_routing_objects};

}  // namespace

// ---- Sorting ----
static std::vector<List> lists_for_curve(tag_t curve, const OM::Set& strings) {
    const bool is_loaded = !PART_is_partially_loaded(PART_ask_part_of_object(curve));
    const FEATURE_RECORD* feature = is_loaded ? MODL_ask_parent_frec(curve) : nullptr;
    // In a partially loaded part the feature is not asked for. A curve without a known feature
    // goes to the curves, unless it is in the string set; then it goes to no list.
    if (!feature) return strings.contains(curve) ? std::vector<List>() : std::vector{curves};
    if (SO_is_so(curve) || RM_ask_entity_type(curve) == RM_solid) return {curves};
    const std::vector<tag_t> all = SC_CURVE_ask_feature_curves(feature->tag());
    // For a feature of 4 curves: none in the string set gives curves, all 4 give sketches and
    // strings, and 2 give both lists.
    const auto in_strings = std::ranges::count_if(all, [&](tag_t member) { return strings.contains(member); });
    if (in_strings == 0) return {curves};
    return in_strings == std::ssize(all) ? std::vector{sketches_and_strings}
                                         : std::vector{sketches_and_strings, curves};
}

static std::vector<List> lists_for(tag_t prototype, const OM::Set& strings) {
    const int type = RM_ask_entity_type(prototype), subtype = RM_ask_entity_subtype(prototype);
    if (type == RM_datum_axis || type == RM_datum_plane || type == RM_csys) return {datums};
    if (type == RM_solid && subtype == RM_face) return {faces};
    if (type == RM_solid && subtype == RM_body) return {bodies};
    // Edges share the type of faces and bodies, so the subtype has to tell them apart.
    if (RM_is_curve_type(type) || (type == RM_solid && subtype == RM_edge)) return lists_for_curve(prototype, strings);
    if (type == RM_point) return {points};
    if (type == RM_sketch ? subtype != 0 : EXTRACT_is_sketch(prototype)) return {sketches_and_strings};
    if (type == RM_routing_port || IP_ask_facts(prototype).segment_curve) return {routing_objects};
    // Logged without raising an error: the object ends up in no list, and the rest of the
    // selection is still linked.
    ERROR_lprintf("Unsupported object %u selected for extract\n", static_cast<unsigned>(prototype));
    return {};
}

// Prefers the object as picked, then its occurrence under the component, then the first occurrence
// of its original in the root part. Null if there is none.
static tag_t as_shown_by(tag_t component, tag_t object) {
    if (OCC_is_descendant_of_part_occ(object, component)) return object;
    if (const tag_t occurrence = OCC_find_occurrence(component, object)) return occurrence;
    const std::vector<tag_t> others = OCC_ask_occs_of_entity_in_part(OCC_ask_original(object), CONTEXT_ask_root_part());
    return others.empty() ? NULL_TAG : others.front();
}

// Does two things: it answers the sorted lists, and it replaces the caller's selection by
// prototypes. The lists keep the tags as seen from the source component, which the builders need
// for placing; null entries are dropped from both.
static Lists sort(SEL_list_s* selected, const OM::Set& strings, tag_t source_component) {
    Lists lists;
    SEL_list_s prototypes;
    for (SEL_selected_object_s entry : *selected) {
        if (!ERROR_check(entry.tag, source, "object != NULL_TAG")) continue;
        const tag_t picked = entry.tag, prototype = OCC_ask_original(picked);
        if (source_component) entry.tag = as_shown_by(source_component, picked);
        // Must happen before the tag is replaced by the prototype below. The kind is judged by the
        // prototype, but the entry stored is the occurrence.
        for (const List list : lists_for(prototype, strings)) lists[list].push_back(entry);
        entry.tag = prototype;
        prototypes.push_back(entry);
        if (!DSS_HILT_is_highlighted(picked)) continue;
        DSS_HILT_unhighlight_object(picked);  // whoever empties the list no longer knows the occurrence
        DSS_HILT_highlight_object(prototype);
    }
    *selected = std::move(prototypes);
    return lists;
}

// ---- Linking ----
static void work_on(tag_t part, tag_t component) {
    UI_EXTRACT__load_part_data(OCC_ask_part_of_part_occ_tol(component));
    CONTEXT_set_root_part_quiet(component ? PART_ask_part_of_object(component) : part);
    CONTEXT_set_work_occ_quiet(component);
}

static void link_into_work_part(const Lists& lists, const UI_EXTRACT_options_s& options, UI_EXTRACT_run_s* run) {
    const tag_t part = CONTEXT_ask_work_part();
    UNDO_change change("SkippAllDuplicates", UNDO_hidden);
    // Gathered after the context has been switched to the target, since it describes that part;
    // the builders for this target share it.
    const IP_distinct_extracts existing(part);
    for (int list = 0; list < list_count; ++list) {
        UI_EXTRACT_options_s own = options;
        // Datums ignore a wish for the timestamp; the other kinds keep the caller's choice.
        if (list == datums) own.update_option = SO_after_modeling;
        if (!lists[list].empty()) builders[list](&lists[list], own, existing, run, nullptr);
    }
    if (!run->skip_all) change.keep();
}

// Sorts the selection once and then links the same lists into each target. The caller's selection
// holds prototypes afterwards.
void UI_EXTRACT__extract_selected_objects(const tag_t* target_parts, const tag_t* target_occurrences, int target_count,
                                          QDUI_selection_s* selection, const OM::Set* string_set,
                                          bool position_independent, bool at_timestamp, bool target_is_work_part,
                                          bool body_option) try {
    UI_EXTRACT__state().has_warned_of_interface = false;
    const Meanwhile independence(UI_EXTRACT__state().position_independent, position_independent);
    // Asked before the loop, because work_on() changes the work occurrence. Null makes sort()
    // leave the tags as they were picked.
    const tag_t source_component = position_independent || target_is_work_part ? NULL_TAG : CONTEXT_ask_work_occ();
    const Lists lists = sort(&selection->selected, string_set ? *string_set : OM::Set(), source_component);
    const UI_EXTRACT_options_s options{.update_option = at_timestamp ? SO_within_modeling : SO_after_modeling,
                                       .position_independent = position_independent,
                                       .record_outputs = target_is_work_part,
                                       .body_option = body_option};
    // Shared by the targets, so an error code already shown is not shown again for the next one,
    // and a No to All carries over to it.
    UI_EXTRACT_run_s run;
    UNDO_change whole_run("Extract", UNDO_hidden);
    // A position-independent run makes one pass in the present context and does not read the
    // target arrays.
    for (int target = 0; target < (position_independent ? 1 : target_count); ++target) {
        const CONTEXT_quiet_scope context;
        if (!position_independent) work_on(target_parts[target], target_occurrences[target]);
        link_into_work_part(lists, options, &run);
    }
    // Not reached if an error escapes from a target.
    whole_run.keep();
} catch (...) { ERROR_rethrow_severe(source); }
