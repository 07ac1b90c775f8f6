// The "Filter" menu of the dialogs about links, and the filter procedure on which all theirs stand.
#include "corebase/error.h"
#include "modelstore/part_file.h"
#include "qdutilsint/links/ui_plexa_utils.h"
#include "src/links/copy_state.h"
#include "src/links/prototype.h"
#include "src/links/sketch_picks.h"

static const char source[] = "ui_plexa";

// Built on the first call and kept for the rest of the session. Callers get a reference, so what
// reset_selection assigns through it is what later calls read.
UI_PLEXA_filter_choices_s& ui_plexa_remembered_filters() {
    static UI_PLEXA_filter_choices_s choices;
    return choices;
}

// ---- Kinds ----
static void enable_row(SEL_filter_s* filter, int choice) {
    // The kinds that a choice switches on, and for edges, faces and bodies also the name of the
    // filter that adds their faceted counterparts. A null name means there is none.
    struct Row {
        std::vector<SEL_triple_s> kinds;
        const char* faceted = nullptr;
    };
    static const std::vector<SEL_triple_s> curves{{RM_line}, {RM_arc}, {RM_conic}, {RM_spline}};
    static const std::map<int, Row> rows{
        {UI_PLEXA_filter_curve, {curves}},
        {UI_PLEXA_filter_sketch, {curves}},
        {UI_PLEXA_filter_edge, {{{RM_solid, RM_any_subtype, SEL_any_edge}}, "ORVANE_FE_FACET_EDGE"}},
        {UI_PLEXA_filter_face, {{{RM_solid, RM_any_subtype, SEL_any_face}}, "ORVANE_FE_FACET_FACE"}},
        {UI_PLEXA_filter_solid_body, {{{RM_solid, RM_body, SEL_solid_body}}, "ORVANE_FE_FACET_SOLID_BODY"}},
        {UI_PLEXA_filter_sheet_body, {{{RM_solid, RM_body, SEL_sheet_body}}, "ORVANE_FE_FACET_SHEET_BODY"}},
        {UI_PLEXA_filter_datum, {{{RM_datum_axis}, {RM_datum_plane}}}},
        {UI_PLEXA_filter_point, {{{RM_point}}}},
        {UI_PLEXA_filter_csys, {{{RM_csys, RM_cartesian}}}}};
    const auto row = rows.find(choice);
    // A choice without a row leaves the filter exactly as it came.
    if (row == rows.end()) return;
    SEL_enable_filter_triples(filter, row->second.kinds);
    if (row->second.faceted) SEL_enable_named_filter(filter, row->second.faceted);
    if (choice == UI_PLEXA_filter_sketch) enable_sketches_and_strings(filter);
}

void ui_plexa_set_geometry_filter(QDUI_selection_s* selection, int choice) {
    static const std::vector<int> annotations{RM_drafting_symbol, RM_dimension, 151, 155, 158, 248, 254};
    SEL_filter_s* filter = &selection->filter;
    SEL_disable_all_types(filter);
    // The test goes by order: each choice numbered from filter_browsed_with_components upwards
    // counts as browsing, so a plain menu row must be numbered below it.
    const bool browses = choice >= UI_PLEXA_filter_browsed_with_components;
    if (choice != UI_PLEXA_filter_any && !browses) return enable_row(filter, choice);

    // Runs through the choices by number, so those from curve to csys must stay contiguous. Edges
    // are left out for "any" and let in for browsing.
    for (int row = UI_PLEXA_filter_curve; row <= UI_PLEXA_filter_csys; ++row)
        if (row != UI_PLEXA_filter_edge || browses) enable_row(filter, row);
    SEL_enable_rm_types(filter, {RM_facet_body});
    if (!browses) return;
    // Annotations pass only where they are linked.
    filter->enable([](SEL_selected_object_s object) {
        // The type is tested first, so the link lookup is made for annotations only.
        return std::ranges::count(annotations, object.type) && ui_plexa_pmi_link_filter(&object.tag);
    });
    if (choice == UI_PLEXA_filter_browsed_with_components) SEL_enable_rm_types(filter, {RM_component});
}

SEL_filter_s ui_plexa_filter_of_flags(int flags) {
    // A flag may stand in several rows. For example, points and bodies together enable three rows:
    // point, solid body and sheet body. With no flag set, all types stay disabled.
    static constexpr std::pair<int, int> rows[] = {
        {UI_PLEXA_copy_points, UI_PLEXA_filter_point},     {UI_PLEXA_copy_curves, UI_PLEXA_filter_curve},
        {UI_PLEXA_copy_curves, UI_PLEXA_filter_edge},      {UI_PLEXA_copy_datums, UI_PLEXA_filter_datum},
        {UI_PLEXA_copy_faces, UI_PLEXA_filter_face},       {UI_PLEXA_copy_bodies, UI_PLEXA_filter_solid_body},
        {UI_PLEXA_copy_bodies, UI_PLEXA_filter_sheet_body}};
    SEL_filter_s filter;
    SEL_disable_all_types(&filter);
    for (const auto& [flag, row] : rows)
        if (flags & flag) enable_row(&filter, row);
    return filter;
}

// For "any" the wanted filter replaces the other outright, because it may hold edges, which "any"
// leaves out. Otherwise the two are intersected by disabling what is not wanted. The lambda holds
// its own copy of the wanted filter, so it does not depend on the caller's.
static void keep_to_wanted(SEL_filter_s* filter, const SEL_filter_s& wanted, int choice) {
    if (choice == UI_PLEXA_filter_any)
        *filter = wanted;
    else
        filter->disable([wanted](const SEL_selected_object_s& object) { return !wanted.admits(object); });
}

void reset_selection(DLG_cb_data_s*, LinkBrowserState* state, QDUI_value_cb_s* changed) {
    using enum LinkDialog;
    if (state->kind == create_linked_part) ERROR_internal(source, __LINE__, "reset_selection called from link dialog");
    // A reference, so the assignment below changes the state itself.
    int& choice = state->filters.of(state->kind);
    // Without an event the filter is just rebuilt from the current choice. In the features view an
    // event changes neither the state nor the remembered choice.
    if (changed && state->kind != features_view)
        ui_plexa_remembered_filters().of(state->kind) = choice = changed->integer;
    if (state->kind == objects_view)
        ui_plexa_set_geometry_filter(&state->geometry, UI_PLEXA_filter_browsed);
    else if (state->kind == features_view || state->kind == parts_view)
        ui_plexa_set_geometry_filter(&state->geometry, UI_PLEXA_filter_browsed_with_components);
    else
        ui_plexa_set_geometry_filter(&state->geometry, choice);
    // Must come last, since setting the geometry filter starts by disabling all types.
    if (state->wanted) keep_to_wanted(&state->geometry.filter, *state->wanted, choice);
}

// ---- The base filter ----
bool ui_plexa_takes_wholes(LinkBrowserState* state) {
    const int choice = state->filters.of(state->kind);
    return choice == UI_PLEXA_filter_any || choice == UI_PLEXA_filter_sketch;
}

// True or false is final. An empty result hands the object back to the type tests of the base
// filter.
static std::optional<bool> judge_as_a_whole(SEL_selected_object_s* object, LinkBrowserState* state) {
    const tag_t prototype = OCC_ask_original(object->tag), part = PART_ask_part_of_object(prototype);
    const bool takes_any = state->filters.of(state->kind) == UI_PLEXA_filter_any;
    if (!part) return false;
    if (is_whole_string(prototype)) return !state->excludes_thread_curves || !EXTRACT_is_thread_curve(prototype);
    // The pick goes in by pointer and may come back as its sketch, which is then accepted. An
    // outcome other than none or replaced passes only under "any".
    if (state->converts_to_sketches)
        if (const SketchPick pick = replace_by_sketch(object); pick != SketchPick::none)
            return pick == SketchPick::replaced || takes_any;
    if (!takes_any && !EXTRACT_is_sketch(prototype)) return false;
    return {};
}

int ui_plexa_base_selection_filter(SEL_selected_object_s* object, LinkBrowserState* state, QDUI_selection_s*) {
    const int choice = state->filters.of(state->kind);
    // With these two choices the thread curve test further down is not reached.
    if (choice == UI_PLEXA_filter_curve || choice == UI_PLEXA_filter_edge) return true;
    if (ui_plexa_takes_wholes(state))
        if (const std::optional<bool> verdict = judge_as_a_whole(object, state)) return *verdict;
    if (object->type == RM_arc) return !EXTRACT_is_thread_curve(object->tag);
    // A sketch entity with subtype 0 is refused, and other types pass.
    return object->type != RM_sketch || object->subtype;
}
