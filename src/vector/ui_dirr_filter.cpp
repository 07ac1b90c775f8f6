// What can be picked for a direction.
#include "modelaid/pick_queries.h"
#include "modelstore/part_facts.h"
#include "qdutilsint/links/interpart_selection.h"
#include "src/vector/ui_dirr_private.h"
#include "tracer/em.h"
#include "widgetry/selection/sel_refusal.h"

using Frame = UI_DIRR_frame_s;

// ---- Kinds ----
static SEL_filter_s* filter_of(Frame* frame) { return &frame->selection->filter; }
// With wanted false the filter is left as it is: nothing that was enabled earlier gets switched
// off.
static void enable(Frame* frame, std::initializer_list<const char*> names, bool wanted = true) {
    if (wanted)
        for (const char* name : names) SEL_enable_named_filter(filter_of(frame), name);
}
static void enable_facet_faces_and_edges(Frame* frame) {
    if (frame->options.facet_selection) SEL_set_facet_face_edge_selection(filter_of(frame), true);
}

// UI_DIRR__enable_edge_curve_axis passes true for only, UI_DIRR__enable_inferred_selections false.
// Both call this before adding the other kinds.
void UI_DIRR__enable_all_wires_and_edges(Frame* frame, bool only) {
    SEL_enable_all_wires_and_edges(filter_of(frame), only);
    enable_facet_faces_and_edges(frame);
}
// With kept vectors, which are followed like a datum axis.
void UI_DIRR__enable_datum_axis(Frame* frame) {
    // While an axis is being made, neither datum axes nor kept vectors are added to the filter.
    if (UI_DIRR__makes_axis(frame)) return;
    enable(frame, {"Orvane_FE_DATUM_AXIS"});
    SEL_enable_rm_types(filter_of(frame), {RM_direction, RM_axis});
}
void UI_DIRR__enable_faces(Frame* frame) {
    if (UI_DIRR__makes_axis(frame)) return;
    const tag_t part = CONTEXT_ask_work_part();
    enable(frame, {"Orvane_FE_FACE_ALL", "Orvane_FE_FACET_FACE"});
    // These faces are added only if the work part is a FEM, simulation or assembly FEM part.
    enable(frame, {"Orvane_FE_CAEGEOM_FACE"},
           PART_is_fem_part(part) || PART_is_simulation_part(part) || PART_is_afem_part(part));
    enable_facet_faces_and_edges(frame);
}
void UI_DIRR__enable_planes(Frame* frame) {
    enable(frame, {"Orvane_FE_PLANE", "Orvane_FE_DATUM_PLANE"}, !UI_DIRR__makes_axis(frame));
}
void UI_DIRR__enable_facets(Frame* frame) { enable(frame, {"Orvane_FE_DMV_FACETED_REPRESENTATION"}); }
void UI_DIRR__enable_section_edges(Frame* frame) {
    // Section edges and section segments hang on separate options, so either can be on without the
    // other.
    enable(frame, {"Orvane_FE_SECTION_EDGE"}, frame->options.section_edges);
    enable(frame, {"Orvane_FE_SECTION_SEGMENT", "Orvane_FE_SOLID_SILHOUETTE"}, frame->options.section_segments);
}
static void UI_DIRR__enable_facet_edges(Frame* frame) {
    // Goes by facet_modeling, whereas enable_facet_faces_and_edges goes by facet_selection; the
    // two options are independent here.
    enable(frame, {"Orvane_FE_FACET_EDGE"}, frame->options.facet_modeling);
}

void UI_DIRR__enable_edge_curve_axis(Frame* frame) {
    UI_DIRR__enable_all_wires_and_edges(frame, true);
    UI_DIRR__enable_facets(frame);
    UI_DIRR__enable_section_edges(frame);
    UI_DIRR__enable_datum_axis(frame);
    UI_DIRR__enable_facet_edges(frame);
}

// Nothing is enabled here while an axis is being made, since each of the three steps tests for
// that.
void UI_DIRR__enable_faces_planes(Frame* frame) {
    UI_DIRR__enable_faces(frame);
    UI_DIRR__enable_planes(frame);
    enable(frame, {"Orvane_FE_SKETCH"}, !UI_DIRR__makes_axis(frame));
}

void UI_DIRR__enable_inferred_selections(Frame* frame) {
    // This changes the frame's options and not just the filter, and nothing here sets it back.
    if (frame->options.inferred_mode) frame->options.allow_display_objects = true;
    UI_DIRR__enable_all_wires_and_edges(frame, false);
    enable(frame, {"Orvane_FE_POINT", "Orvane_FE_ROUTE_PORT", "Orvane_FE_COORDINATE_SYSTEM"});
    // A flag of the selection itself, beside the named filter for whole coordinate systems enabled
    // above.
    frame->selection->csys_axes = true;
    UI_DIRR__enable_faces(frame);
    UI_DIRR__enable_planes(frame);
    UI_DIRR__enable_datum_axis(frame);
    UI_DIRR__enable_facets(frame);
    UI_DIRR__enable_section_edges(frame);
    // Mesh faces and edges can be picked only while subdividing or morphing is going on.
    if (PICKING_facts().subdividing || PICKING_facts().morphing)
        SEL_enable_rm_subtypes(filter_of(frame), {SEL_mesh_faces, SEL_mesh_edges});
    UI_DIRR__enable_facet_edges(frame);
}

// ---- Single objects ----
// Why the method can make nothing of it, or null.
static const char* ask_objection(const Frame* frame, tag_t object, int type, int subtype) {
    constexpr int line_without_parameters = 2;
    const UI_DIRR_base_method_t method = UI_DIRR_ask_method(frame);
    // Inferred and face normal take faces of any form; the other methods are limited to flat and
    // cylindrical ones.
    if (UI_DIRR__is_face(object) && method != UI_DIRR_INFERRED && method != UI_DIRR_FACE_NORMAL) {
        const int form = UI_DIRR_get_face_type(object);
        if (!UI_DIRR__is_flat(form) && !UI_DIRR__is_cylindrical(form)) return "it is neither flat nor cylindrical";
    }
    // A spline is judged by method: for a curve axis it must be a linear polyline, for inferred it
    // must be open. For a direction on a curve neither test applies, so a closed spline passes.
    if (type == RM_spline && method == UI_DIRR_CURVE_AXIS && !IsLinearPolylineVDCurve(object))
        return "a spline has no one direction";
    if (type == RM_spline && method == UI_DIRR_INFERRED && em05(object) != EM_open) return "it is a closed spline";
    if (type == RM_facet_body && !frame->options.facet_selection) return "it belongs to a facet body";
    if (type == RM_line && subtype == line_without_parameters && method == UI_DIRR_ON_CURVE)
        return "nothing can be placed along it";
    return nullptr;
}

// Returns 1 to accept the object. The tests run in order and the first refusal ends them, so the
// caller's own callback sees only objects that passed the general tests.
int UI_DIRR__filter_cb(tag_t* object, int kind[], Frame* frame, QDUI_selection_s* selection) {
    const UI_DIRR_options_s& options = frame->options;
    // Compares by the order of the enumeration, so this mode and those after it are included. A
    // refusal here returns 0 directly, without a reason given through SEL_refuse.
    if (options.allowAssociativeInterpart >= UI_DIRR_INTERPART_ASSOCIATIVE_AND_NON_ASSOCIATIVE) {
        bool accept = true;
        QDS::UI::Comp::InterpartSOUtilities::SelectionFilter(selection, *object, &accept);
        if (!accept) return 0;
    }
    if (SO_is_out_of_date(*object)) return SEL_refuse("it is out of date");
    // The order of updating matters only if the direction will depend on the object, so a
    // non-associative direction skips this test, and so does an object that SO_is_so denies.
    if (options.associativity != UI_DIRR_NON_ASSOCIATIVE && SO_is_so(*object) &&
        !SO_check_update_option(options.update_option, *object))
        return SEL_refuse("it is updated later than the direction would be");
    if (const char* objection = ask_objection(frame, *object, kind[0], kind[1])) return SEL_refuse(objection);
    if (options.filter_cb) {
        UI_DIRR__trace("   invoking filter callback on %u...\n", *object);
        // Any answer but 1 is returned as it stands. After a 1 the last test below still applies,
        // and it reads the object again, since the callback gets a pointer and can put another in
        // its place.
        if (const int answer = options.filter_cb(object, kind, options.filter_data, selection); answer != 1)
            return answer;
    }
    return PM_is_downstream_in_part_module(*object) ? SEL_refuse("it comes after the place where features are inserted")
                                                    : 1;
}
