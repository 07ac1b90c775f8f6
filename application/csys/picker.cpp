/*
 * Runs one selection at a time for the dialog and passes its outcome to the functions in Client.
 * begin() ends the former step, then activates the point constructor, the vector constructor or a
 * pushed object selection, according to the kind of step; end() undoes whichever is active. Object
 * picks are screened by filter() before take_gesture() reports them, and points pass through
 * take_point(). add_point_menu() must have run before a point step begins, since it creates
 * m_points, whereas the vector frame is set up at construction.
 */
#include "application/csys/picker.h"

#include "application/links/dialog_links.h"
#include "modelaid/px.h"
#include "occtree/as_shown.h"
#include "qdutilsint/csys/run.h"
#include "qdutilsint/vector/ui_dirr_frame.h"
#include "spacework/so.h"
#include "widgetry/selection/sel_refusal.h"

CsysPicker::CsysPicker(UI_XFORM_frame_s& frame, int scope, Client client)
    : m_frame(frame), m_scope(scope ? scope : SEL_ask_default_scope()), m_client(std::move(client)) {
    UI_XFORM__get_point_options(&frame, &frame.options, &frame.point_options);
    frame.point_options.map_cursor_to_dwg = false;  // nothing of a part lies on its sheets
    UI_XFORM__get_dirr_options(&frame, &frame.options, &frame.vector_options);

    // A copy, so that the client data and the method set below do not reach the frame's options,
    // which ask_vector() copies again.
    UI_DIRR_options_s vectors = *frame.options.vector_options;
    vectors.client_data = this;
    vectors.method = UI_DIRR_INFERRED;
    UI_DIRR_init_inferred_selection(&vectors, &m_vectors);
}

CsysPicker::~CsysPicker() {
    // The selections use the frames freed below, so they are ended first.
    end();
    UI_DIRR_free(m_vectors);
    if (m_points) UI_POINT_free(m_points);
}

void CsysPicker::add_point_menu(MT_items& items) {
    static UI_POINT_base_method_t methods[] = {UI_POINT_INFERRED_PT, UI_POINT_CURSOR_PT,  UI_POINT_EXISTING_PT,
                                               UI_POINT_END_PT,      UI_POINT_CONTROL_PT, UI_POINT_INTERSECT_PT,
                                               UI_POINT_CENTER_PT,   UI_POINT_QUADRANT_PT};
    UI_POINT_options_s options = *m_frame.options.point_options;
    options.client_data = this;
    options.show_snap_toolbar = true;
    options.allow_nested_constructor = true;  // else the toolbar's button would end the dialog
    // The row must exist before the call below, which fills it by its index: after three rows the
    // new one has index 3. Taking data() earlier would also risk a stale pointer, as emplace_back
    // can move the rows.
    items.emplace_back();
    UI_POINT_add_menu(static_cast<int>(items.size()) - 1, items.data(), nullptr, std::ssize(methods), methods,
                      "Point Method", &options, &m_points);
    items.back().callbacks.emplace_back(MT_CHANGED, UI_POINT_set_base_mode_cb, m_points);
}

void CsysPicker::begin(DLG_cb_data_s* dialog, const CsysStep& step, const std::string& prompt,
                       const std::vector<tag_t>& picked) {
    end();
    // Noted for end(), which goes by it to deactivate the matching constructor; plane, object and
    // csys steps are ended through m_objects instead.
    m_active = step.kind;
    if (step.kind == CsysStep::point)
        UI_POINT_activate_selection(dialog, m_points, prompt.c_str(),
                                    [](void* self, tag_t point) { static_cast<CsysPicker*>(self)->take_point(point); });
    else if (step.kind == CsysStep::vector)
        UI_DIRR_activate_selection(dialog, m_vectors, prompt.c_str(), [](void* self, tag_t vector) {
            static_cast<CsysPicker*>(self)->m_client.vector(vector);
        });
    else
        begin_objects(dialog, step, picked);
    // Points and objects of a neighbour are followed as they are, but its directions only through a link.
    const auto mode = m_frame.options.interpart_selection;
    if (step.kind == CsysStep::vector && (mode == UI_XFORM_interpart_as_toggled || mode == UI_XFORM_interpart_linked))
        DialogLinks::link_gestures(*m_vectors->selection, mode == UI_XFORM_interpart_linked);
}

void CsysPicker::end() {
    // Cleared as it is read, like m_objects below, so that calling end() twice, as begin() and
    // then the destructor may, deactivates nothing a second time.
    const auto active = std::exchange(m_active, std::nullopt);
    if (active == CsysStep::point) UI_POINT_deactivate_selection(m_points);
    if (active == CsysStep::vector) UI_DIRR_deactivate_selection(m_vectors);
    if (m_objects) SEL_pop_current_selection(std::exchange(m_objects, nullptr));
}

// Of a component's point, the constructor gives a copy that stands still. The library can follow the point itself.
void CsysPicker::take_point(tag_t point) {
    // Taken out of the frame, so that the next point is not credited with this one's object.
    const tag_t picked = std::exchange(m_points->picked_object, NULL_TAG);
    const bool follows = OCC_is_occurrence(picked) && RM_ask_entity_type(picked) == RM_point && !SO_is_so(point) &&
                         m_frame.options.associativity != UI_XFORM_coordinates_only;
    // The picked point is passed on in place of the constructed one, which is then needed no more
    // unless something refers to it.
    if (follows) SO_delete_if_unused(point);
    m_client.point(follows ? picked : point);
}

// ---- Objects ----
void CsysPicker::begin_objects(DLG_cb_data_s* dialog, const CsysStep& step, const std::vector<tag_t>& picked) {
    m_objects = SEL_push_current_selection(dialog);
    // The filter keeps its own copy of the step, because it is called after begin() has returned
    // and the caller's step may be gone.
    SEL_set_defaults(
        m_objects, GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION, 0,
        [this, step](SEL_selected_object_s* object, auto*) { return filter(step, object); },
        [this](auto*, auto*) { take_gesture(); });
    enable_kinds(step, &m_objects->filter);
    for (const tag_t object : picked) SEL_add_tag_to_list(&m_objects->selected, object);
    SEL_highlight_list(&m_objects->selected);
}

void CsysPicker::enable_kinds(const CsysStep& step, SEL_filter_s* filter) const {
    // Comes before the method, since the reference step of Dynamic, OffsetCSYS and
    // EulerTaitBryanAngles is filtered alike in the three.
    if (step.kind == CsysStep::csys) return UI_XFORM__sel_offset_csys(filter, &m_frame);
    switch (m_frame.options.method) {
        case UI_XFORM_METHOD_Inferred:
            return UI_XFORM__sel_inferred(filter, &m_frame);
        case UI_XFORM_METHOD_CSYS:
            return UI_XFORM__sel_csys_of_obj(filter, &m_frame);
        case UI_XFORM_METHOD_PointCurve:
            return UI_XFORM__sel_perp_curve(filter, &m_frame);
        case UI_XFORM_METHOD_ThreePlanes:
            return UI_XFORM__sel_three_planes(filter, &m_frame);
        // What is left here are the plane steps of PlaneVector, PlaneXPoint and PlaneYaxisPoint.
        default:
            return UI_XFORM__sel_plane_dir(filter);
    }
}

int CsysPicker::filter(const CsysStep& step, SEL_selected_object_s* object) const {
    if (object->tag == m_frame.hidden_csys) return 0;
    if (OCC_is_same_object(object->tag, m_frame.options.csys)) return SEL_refuse("it would follow itself");
    if (step.kind != CsysStep::csys || object->type == RM_csys)
        return UI_XFORM__block_sel_filter_cb(&object->tag, &m_frame, m_objects);
    // In a step for a coordinate system, another kind of object may be promoted to one. The
    // callback can change the tag and the types, so both types are copied back to keep the record
    // consistent.
    int types[] = {object->type, object->subtype};
    const int answer = UI_XFORM__promote_csys_cb(&object->tag, types, &m_frame, m_objects);
    object->type = types[0];
    object->subtype = types[1];
    return answer;
}

void CsysPicker::take_gesture() {
    const SEL_gesture_s gesture = m_objects->gesture;  // the client begins anew, with another selection
    if (SEL_is_deselect_gesture(gesture.code)) return m_client.unpicked(gesture.object.tag);
    if (!SEL_is_select_gesture(gesture.code)) return;
    // One that was only named comes with the place where one would point at it, which may be a circle's end.
    SEL_selected_object_s picked = m_objects->selected.back();
    if (PX_ask_seen_shape(picked.tag) && picked.point == PX_ask_point_on(picked.tag)) picked.from_list = true;
    m_client.picked(picked);
}

// ---- The constructors' own dialogs ----
tag_t CsysPicker::ask_point(const std::string& prompt) const {
    // A copy, so that this prompt does not stay behind for the next point.
    UI_POINT_options_s options = *m_frame.options.point_options;
    options.prompt = prompt;
    bool reset = true;
    int response = 0;
    const tag_t point = UI_POINT_construct(&reset, &options, &response);
    return response == MT_OK ? point : NULL_TAG;
}

tag_t CsysPicker::ask_vector(const std::string& prompt) const {
    UI_DIRR_options_s options = *m_frame.options.vector_options;
    options.prompt = prompt;
    int response = 0;
    const tag_t vector = UI_DIRR_construct(&options, &response);
    return response == MT_OK ? vector : NULL_TAG;
}
