// What can be picked.
#include "featurecore/datum_csys.h"
#include "modelstore/part_facts.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "qdutilsint/links/interpart_selection.h"
#include "spacework/geom_functions.h"
#include "spacework/so.h"
#include "src/csys/internal.h"
#include "widgetry/selection/sel_scope.h"

using namespace csys;
using namespace QDS::Geometry;

// ---- Kinds ----
static void enable(SEL_filter_s* filter, std::initializer_list<const char*> names) {
    // Adds to what the filter already has, so the callers below build their sets up from several
    // calls.
    for (const char* name : names) SEL_enable_named_filter(filter, name);
}
// Looks at the work part, not at the part of the object under the cursor.
static bool works_on_analysis() {
    const tag_t part = CONTEXT_ask_work_part();
    return PART_is_fem_part(part) || PART_is_simulation_part(part) || PART_is_afem_part(part);
}
static void enable_planes_and_faces(SEL_filter_s* filter) {
    enable(filter, {"Orvane_FE_DATUM_PLANE", "Orvane_FE_PLANE", "Orvane_FE_FACE_ALL"});
    // The faces of analysis geometry are a kind of their own, offered only while the work part is
    // a FEM, simulation or assembly FEM part.
    if (works_on_analysis()) enable(filter, {"Orvane_FE_CAEGEOM_FACE"});
}
static void enable_curves(SEL_filter_s* filter, bool with_lines) {
    // The edge filter lets straight edges through even without with_lines. Where they do not fit,
    // is_fitting_solid refuses them object by object.
    enable(filter, {"Orvane_FE_CIRCLE", "Orvane_FE_SPLINE", "Orvane_FE_CONIC_CURVE_ALL", "Orvane_FE_SECTION_EDGE",
                    "Orvane_FE_SECTION_SEGMENT", "Orvane_FE_SOLID_SILHOUETTE", "Orvane_FE_EDGE_ALL"});
    if (works_on_analysis()) enable(filter, {"Orvane_FE_CAEGEOM_EDGE"});
    if (with_lines) enable(filter, {"Orvane_FE_LINE"});
}
static void enable_annotations_and_joints(SEL_filter_s* filter, const Frame* frame) {
    // The option removes the drafting kinds alone; joints and markers stay selectable either way.
    if (!frame->options.no_drafting_selection)
        enable(filter, {"Orvane_FE_DRAFTING_ALL", "Orvane_FE_DIMENSION_ALL", "Orvane_FE_TABULAR_NOTE",
                        "Orvane_FE_TOL_FEATURE_INSTANCE", "Orvane_FE_SURFACE_FINISH", "Orvane_FE_PRODUCT_DEFINITION"});
    enable(filter, {"Orvane_FE_MDM_JOINT", "Orvane_FE_MDM_MARKER"});
}

void UI_XFORM__sel_csys_of_obj(SEL_filter_s* filter, UI_XFORM_frame_s* frame) {
    if (frame->options.csys_selectable) enable(filter, {"Orvane_FE_COORDINATE_SYSTEM"});
    enable_planes_and_faces(filter);
    enable_annotations_and_joints(filter, frame);
    // A straight line does not fix a plane, so lines are left out here, while the inferred and
    // perpendicular-curve filters include them.
    enable_curves(filter, false);
}
void UI_XFORM__sel_inferred(SEL_filter_s* filter, UI_XFORM_frame_s* frame) {
    enable(filter, {"Orvane_FE_POINT", "Orvane_FE_COORDINATE_SYSTEM", "Orvane_FE_CYLINDRICAL_FACE"});
    SEL_enable_all_wires_and_edges(filter, false);
    enable_annotations_and_joints(filter, frame);
    enable_curves(filter, true);
    enable_planes_and_faces(filter);
}
void UI_XFORM__sel_offset_csys(SEL_filter_s* filter, UI_XFORM_frame_s*) {
    enable(filter, {"Orvane_FE_COORDINATE_SYSTEM", "Orvane_FE_DATUM_PLANE", "Orvane_FE_DATUM_AXIS"});
}
// Lines are welcome, since a plane perpendicular to a line at a point is well defined.
void UI_XFORM__sel_perp_curve(SEL_filter_s* filter, UI_XFORM_frame_s*) { enable_curves(filter, true); }
void UI_XFORM__sel_plane_dir(SEL_filter_s* filter) { enable_planes_and_faces(filter); }
void UI_XFORM__sel_three_planes(SEL_filter_s* filter, UI_XFORM_frame_s*) { enable_planes_and_faces(filter); }

// ---- Single objects ----
static bool may_be_parent(const Frame* frame, tag_t object, QDUI_selection_s* selection) {
    const UI_XFORM_options_s& options = frame->options;
    // Stays true when the interpart option is neither of the two below, because then nothing
    // writes to it.
    bool accepted = true;
    if (is_any_of(options.interpart_selection, UI_XFORM_interpart_as_toggled, UI_XFORM_interpart_linked))
        QDS::UI::Comp::InterpartSOUtilities::SelectionFilter(frame->link_selection ? frame->link_selection : selection,
                                                             object, &accepted);
    // A transform made of coordinates only keeps no link to its parents, so the update option is
    // not checked. Otherwise a smart object must pass that check, and an object that is not one
    // passes freely.
    return accepted && (options.associativity == UI_XFORM_coordinates_only || !SO_is_so(object) ||
                        SO_check_update_option(options.update_option, object) == 1);
}

static bool is_fitting_solid(Method method, tag_t object) {
    // A face is settled here whatever the method: only a planar one fits.
    if (const auto face = Factory::GetFace(object)) return face->kind == Factory::Face::plane;
    const auto edge = Factory::GetEdge(object);
    // What is neither face nor edge passes, as does an edge under a method other than these two.
    if (!edge || !is_any_of(method, UI_XFORM_METHOD_CSYS, UI_XFORM_METHOD_Inferred)) return true;
    // A circular edge fits both methods. A straight edge fits Inferred, where it can be combined
    // with other input, but not CSYS, which has to get everything from this one object. Kind other
    // fits neither.
    return edge->kind != Factory::Edge::other &&
           (method == UI_XFORM_METHOD_Inferred || edge->kind != Factory::Edge::line);
}

static bool is_fitting_analysis_object(Method method, tag_t object, int subtype) {
    // The handlers are given the prototype, so an occurrence is resolved first.
    if (OCC_is_occurrence(object)) object = OCC_ask_prototype_of_occ(object);
    if (const IEdgeHandler* edges = GeomFunctionsFactory::GetEdgeHandlerForTypeAndSubtype(RM_cae_geometry, subtype)) {
        const int kind = edges->GetKind(object);
        // Here, unlike for solid edges, kind other counts as bent and is accepted under both
        // methods.
        const bool is_bent = is_any_of(kind, IEdgeHandler::circle, IEdgeHandler::other);
        if (method == UI_XFORM_METHOD_CSYS) return is_bent;
        return method != UI_XFORM_METHOD_Inferred || is_bent || kind == IEdgeHandler::line;
    }
    const IFaceHandler* faces = GeomFunctionsFactory::GetFaceHandlerForTypeAndSubtype(RM_cae_geometry, subtype);
    // Reached when the subtype has no edge handler. Without a face handler either, there is
    // nothing to judge by and the object passes; a face has to be planar.
    return !faces || faces->GetKind(object) == IFaceHandler::plane;
}

static bool stands_for_a_place(tag_t feature) {
    return DATUM_CSYS_is_csys_frec(feature) ||
           (ABC_is_abc_frec(feature) && RM_ask_entity_type(DATUM_ask_facts(feature).abc_object) == RM_point);
}

// Refuses just the combinations it knows to be unusable. A type without a rule for the current
// method falls through to the last line and passes.
static bool is_fitting(const Frame* frame, tag_t object, int type, int subtype) {
    const Method method = frame->options.method;
    const bool inferred = method == UI_XFORM_METHOD_Inferred;
    if (type == RM_solid) return method == UI_XFORM_METHOD_Dynamic || is_fitting_solid(method, object);
    // The three known subtypes need their bit in csys_types: with only UI_XFORM_cartesian set, an
    // RM_cylindrical one is refused. Other subtypes pass, because ask_csys_type would take them
    // for cartesian.
    if (type == RM_csys && (inferred || method == UI_XFORM_METHOD_CSYS))
        return !is_any_of(subtype, RM_cartesian, RM_cylindrical, RM_spherical) ||
               frame->options.csys_types & ask_csys_type(subtype);
    // Under other methods and in block mode features are not examined here and pass below.
    if (type == RM_feature && inferred && !frame->block_mode) return stands_for_a_place(object);
    return type != RM_cae_geometry || is_fitting_analysis_object(method, object, subtype);
}

int UI_XFORM__sel_filter_cb(tag_t* object, int types[2], void* data, QDUI_selection_s* selection) {
    const auto* frame = static_cast<const Frame*>(data);
    if (!may_be_parent(frame, *object, selection) || !is_fitting(frame, *object, types[0], types[1])) return 0;
    const UI_XFORM_options_s& options = frame->options;
    // The caller's own filter runs last, on objects that already passed, so it can narrow the
    // choice but not widen it.
    return options.filter_cb ? options.filter_cb(object, types, options.filter_data, selection) : 1;
}

int UI_XFORM__block_sel_filter_cb(tag_t* object, void* frame, QDUI_selection_s* selection) {
    int types[2];
    SEL_ask_entity_type_and_subtype(*object, &types[0], &types[1]);
    // Blocks supply no types, so they are looked up here. An object that is not in the database is
    // accepted at once, without the parent checks or the caller's filter.
    return types[0] == RM_non_database ? 1 : UI_XFORM__sel_filter_cb(object, types, frame, selection);
}

int UI_XFORM__promote_csys_cb(tag_t* object, int types[2], void* frame, QDUI_selection_s* selection) {
    *object = SEL_adjust_for_context_scope(*object);
    // Judges the object that was picked, before it is replaced by the whole coordinate system.
    if (!UI_XFORM__sel_filter_cb(object, types, frame, selection)) return 0;
    const tag_t component = OCC_ask_part_occurrence(*object);
    // The owning feature is looked up on the prototype, so an occurrence is resolved first and its
    // component kept for the way back.
    const tag_t member = component ? OCC_ask_prototype_of_occ(*object) : *object;
    const tag_t whole = DATUM_CSYS_ask_csys_tag_of_datum_csys(DATUM_CSYS_ask_feature_of_component(member));
    // Refuses what does not belong to a datum coordinate system. One reached without a component
    // must also be in the work part.
    if (!whole || (!component && PART_ask_part_of_object(whole) != CONTEXT_ask_work_part())) return 0;
    *object = OCC_ask_as_shown(component, whole);
    // The object is now the whole coordinate system, so the caller's types have to be replaced
    // along with it.
    RM_ask_entity_type_and_subtype(*object, &types[0], &types[1]);
    return 1;
}
