// What becomes of a new direction: it is brought into the work part, described, shown and handed over.
#include "corebase/l10n.h"
#include "modelaid/px.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "qdutilsint/links/interpart_selection.h"
#include "qdutilsint/links/ui_extract.h"
#include "scriptrec/direction.h"
#include "scriptrec/point.h"
#include "scriptrec/scalar.h"
#include "scriptrec/smart_object.h"
#include "src/vector/ui_dirr_private.h"
#include "widgetry/dialogs/cue.h"
#include "widgetry/dialogs/status.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using Frame = UI_DIRR_frame_s;
using UI::Comp::InterpartSOUtilities;

tag_t UI_DIRR__make_scalar(const Frame* frame, double value) {
    return UI_DIRR__make(frame, OrvaneOpen::ScalarCollection.CreateScalarFromValue, value, SCALAR_no_dimension);
}

// ---- Spaces ----
// A direction is computed in that of its first constraint: a prototype's, or an occurrence's assembly's.
static bool is_in_work_part(tag_t object) { return PART_ask_part_of_object(object) == CONTEXT_ask_work_part(); }

static Math::Transform ask_way_into_work_part(tag_t picked, tag_t constraint) {
    const Math::Transform into_work_part = CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space);
    if (picked != constraint) return into_work_part(PX_ask_seen_transform(picked));
    return is_in_work_part(picked) ? Math::Transform() : into_work_part;
}

static tag_t make_fixed_point(const Frame* frame, const Math::Point3& place) {
    tag_t point = NULL_TAG;
    ERROR_raise_if(OrvaneOpen::PointCollection.CreateFixedPoint.journalled(frame->options.part, place, &point));
    return point;
}

// The picks themselves where the work part has them, else the places where they are now.
void UI_DIRR__bring_points_into_one_space(Frame* frame) {
    const auto space = [frame](int slot) {
        const tag_t picked = frame->occ_constraint_tag[slot];
        if (picked && picked != frame->constraint_tag[slot]) return OCC_ask_part_occurrence(picked);
        return PART_ask_part_of_object(frame->constraint_tag[slot]);
    };
    if (space(0) == space(1)) return;
    for (const int slot : {0, 1}) {
        tag_t& point = frame->occ_constraint_tag[slot];
        if (!point) point = frame->constraint_tag[slot];
        if (!is_in_work_part(point))
            point = make_fixed_point(frame, ask_way_into_work_part(point, point)(ES_ask_coordinates_of_point(point)));
        frame->constraint_tag[slot] = point;
    }
}

void UI_DIRR__take_second(Frame* frame, tag_t point) {
    if (is_in_work_part(frame->occ_constraint_tag[0])) frame->constraint_tag[0] = frame->occ_constraint_tag[0];
    const Math::Transform way = ask_way_into_work_part(frame->occ_constraint_tag[0], frame->constraint_tag[0]);
    frame->occ_constraint_tag[1] = point;
    frame->constraint_tag[1] =
        way == Math::Transform() ? point : make_fixed_point(frame, way.inverse()(ES_ask_coordinates_of_point(point)));
    frame->num_constraints = 2;
}

static void remove_parameters(tag_t vector) {
    if (SO_is_so(vector)) ERROR_raise_if(OrvaneOpen::SmartObject.RemoveParameters.journalled(vector));
}

static void fix_at(tag_t vector, const Math::Transform& way) {
    const UI_DIRR_type_t type = UI_DIRR__type_of(vector);
    const auto& operations = type == UI_DIRR_TYPE_AXIS ? OrvaneOpen::Axis : OrvaneOpen::Direction;
    remove_parameters(vector);
    ERROR_raise_if(operations.SetVector.journalled(vector, way(UI_DIRR__ask_direction(type, vector))));
    ERROR_raise_if(operations.SetOrigin.journalled(vector, way(UI_DIRR__ask_point(type, vector))));
}

static void extract(Frame* frame, tag_t picked, tag_t xform) {
    frame->vector = UI_DIRR__make(frame, UI_DIRR__transformer_for(frame->vector), frame->vector, xform);
    const int scope = frame->selection && frame->selection->scope ? frame->selection->scope : SEL_ask_default_scope();
    if (!InterpartSOUtilities::IsWorkpartOccScope(scope) ||
        InterpartSOUtilities::IsInterpartTag(frame->selection, picked))
        remove_parameters(frame->vector);
}

static void bring_into_work_part(Frame* frame) {
    const tag_t picked = frame->occ_constraint_tag[0], constraint = frame->constraint_tag[0];
    if (!picked) return;
    const bool external = RM_ask_entity_type(constraint) != RM_cae_geometry &&
                          (picked != constraint || (frame->options.use_component_part && !OCC_is_occurrence(picked) &&
                                                    !is_in_work_part(picked)));
    tag_t prototype = NULL_TAG;
    if (const tag_t xform =
            external ? UI_EXTRACT_create_xform(picked, frame->options.update_option, &prototype, false) : NULL_TAG)
        return extract(frame, picked, xform);

    // Without a transform, nothing can follow what stands in another space.
    const Math::Transform way = ask_way_into_work_part(picked, constraint);
    const bool foreign = !is_in_work_part(OCC_ask_original(picked));
    if (way != Math::Transform() || (foreign && frame->options.associativity == UI_DIRR_NON_ASSOCIATIVE))
        fix_at(frame->vector, way);
}

// ---- Telling ----
static void show_status(const Frame* frame) {
    if (frame->text_entry) return mtClearStatusArea();
    const UI_DIRR_base_method_t method = UI_DIRR_ask_method(frame);
    const bool of_csys = method >= UI_DIRR_XC && method <= UI_DIRR_NEG_ZC && frame->options.existing_csys;
    MT_show_state(
        qdUIbuildCue(nat110(of_csys ? "Existing CSYS" : UI_DIRR_ask_method_name(method)), nat110(frame->status_text)));
}

void UI_DIRR__update_after_create_external(Frame* frame) {
    if (!frame->vector) return;
    UI_DIRR__trace("UI_DIRR__update_after_create\n");
    bring_into_work_part(frame);
    frame->options.origin = UI_DIRR__ask_point(UI_DIRR__type_of(frame->vector), frame->vector);
    if (frame->dialog_data)
        UI_DIRR__assign_values(frame, UI_DIRR__ask_work_values(UI_DIRR__type_of(frame->vector), frame->vector));
    show_status(frame);
    if (frame->toolkit_mode != UI_DIRR_TOOLKIT_DIALOG) UI_DIRR__temp_display(frame);
    if (frame->options.extract_view && SO_is_so(frame->vector))
        frame->vector = VECTOR_extract_view(frame->selection_view, frame->options.update_option, frame->vector);
}

void UI_DIRR__invoke_vector_callback(Frame* frame) {
    if (!frame->vector_cb) return;
    const UI_DIRR_inside inside(frame);
    const UI_DIRR_toolkit_mode_t mode = frame->toolkit_mode;
    frame->vector_cb(mode == UI_DIRR_TOOLKIT_DIALOG ? frame : frame->options.client_data, frame->vector);
    if (mode == UI_DIRR_TOOLKIT_MENU) frame->vector = NULL_TAG;
}

void UI_DIRR__finish(Frame* frame, tag_t vector, const char* description) {
    frame->vector = vector;
    frame->status_text = description;
    frame->condition = UI_DIRR_SPECIFIED;
    UI_DIRR__update_after_create_external(frame);
    UI_DIRR__invoke_vector_callback(frame);
}
