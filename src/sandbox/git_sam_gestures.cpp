// What the sandbox does with each gesture.
#include "corebase/rdebug.h"
#include "corebase/rdebug_trace.h"
#include "corebase/scope.h"
#include "modelstore/part.h"
#include "src/sandbox/git_sam.h"
#include "viewkit/disp_obj_pipes.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_temp.h"
#include "viewkit/dss_view.h"
#include "widgetry/gestures/git.h"
#include "widgetry/gestures/git_debug.h"
#include "widgetry/gestures/git_handles.h"
#include "widgetry/gestures/git_path.h"
#include "widgetry/gestures/text_tip.h"
#include "widgetry/windows/uipos.h"

namespace QDS::git_sam {

// ---- The box around what was picked ----
void PickedObjects::add(const SEL_selected_object_s& object) {
    if (m_objects.empty()) m_box.reset();
    if (SEL_add_to_list(&m_objects, &object)) m_unmeasured.push_back(object.tag);
}
void PickedObjects::remove(tag_t object) {
    if (!m_objects.remove(object)) return;
    m_box.reset();  // it has to be measured anew
    m_unmeasured = SEL_ask_tags_in_list(&m_objects);
}
void PickedObjects::clear() {
    m_objects.clear();
    m_unmeasured.clear();
}
void PickedObjects::erase() const {
    if (m_label) DSS_TEMP_delete_by_label(m_label);
}
void PickedObjects::show_box() {
    erase();
    if (!state().draws_box || m_objects.empty()) {
        m_box.reset();
        m_unmeasured = SEL_ask_tags_in_list(&m_objects);
        return;
    }
    for (const tag_t object : std::exchange(m_unmeasured, {}))
        if (const auto own = GIT_get_object_box(object)) m_box = m_box ? DISP_OBJ_unite_boxes(*m_box, *own) : *own;
    if (!m_box) return;
    if (!m_label) m_label = DSS_TEMP_new_label();
    const DSS_TEMP_label label(m_label, DSS_TEMP_protected);
    GIT_draw_temp_display_box(*m_box);
}

void GIT_SAM__do_box_selection(Sandbox& sandbox) {
    if (!state().draws_box) return;
    SEL_free_list(&sandbox.selection.selected);
    const auto box = sandbox.picked.box();
    if (!box) return;
    sandbox.picked.clear();
    const Meanwhile selecting(sandbox.selects_by_box, true);
    GIT_select_by_box(&sandbox.selection, state().takes_crossing ? GIT_inside_or_crossing : GIT_inside_only,
                      DSS_VIEW_ask_work_view(), *box);
}

// ---- Testing an object against the enabled filters ----
static void test_object(const Sandbox& sandbox, const SEL_selected_object_s& object) {
    GIT_DBG_annotate("=====>[GIT Sandbox] Test Selected Object (%u)<=====  :::  tag = %u", object.tag, object.tag);
    bool any = false;
    for (const std::string& name : sandbox.tested.AskList(SEL::SEL_enabled_elements)) {
        if (!SEL::FilterElement::IsSupported(name, object)) continue;
        GIT_DBG_annotate("Object is supported by: %s", name.c_str());
        any = true;
    }
    if (!any) GIT_DBG_annotate("Object is not supported by any active filters ...");
}

// ---- Positions ----
static tag_t ask_part_of_view(int vseq) { return PART_ask_part_of_object(DISPLAY_ask_tag_of_active_vseq(vseq)); }
static Math::Point3 ask_point(const SEL_gesture_s& gesture) {
    return gesture.snap.type ? gesture.snap.point : UIPOS_in_view(gesture.position, gesture.vseq);
}

static void put_handle(Sandbox& sandbox, const SEL_gesture_s& gesture) {
    TestHandle handle{.part = ask_part_of_view(gesture.vseq),
                      .position = std::make_shared<Math::Point3>(ask_point(gesture))};
    handle.object = GIT_SAM__create_handle(sandbox.owner, handle, true);
    sandbox.handles.push_back(std::move(handle));
}

// ---- Selections ----
static void take_picked(Sandbox& sandbox, QDUI_selection_s& selection) {
    if (selection.selected.empty()) return;
    const int code = selection.gesture.code;
    const SEL_selected_object_s object = selection.selected.back();
    if (code == SEL_SELECTED && selection.mask & GIT_GCB_DBCLICK) {  // it waits for the second click
        GIT_DBG_annotate("GIT_SAM: QDUI_SELECT_SINGLE: request_canceled_dbclick");
        selection.double_click_candidate = object.tag;
        selection.tell_of_no_double_click = true;
        return;
    }
    make_on_object(object);
    const TestHandle* handle = GIT_SAM__find_handle(std::as_const(sandbox), object.tag);
    if (handle && handle->accepted_for_double_click) selection.double_click_candidate = object.tag;
    if (code == SEL_SELECTED && state().tests_objects) test_object(sandbox, object);
    sandbox.picked.add(object);
    for (const SEL_selected_object_s& with_it : selection.picked) sandbox.picked.add(with_it);
    sandbox.picked.show_box();
}
static void take_several(Sandbox& sandbox, const QDUI_selection_s& selection) {
    for (const SEL_selected_object_s& object : selection.picked) {
        if (state().tests_objects) test_object(sandbox, object);
        if (!sandbox.selects_by_box) sandbox.picked.add(object);
    }
    if (!sandbox.selects_by_box) sandbox.picked.show_box();
}
static void take_deselected(Sandbox& sandbox, const QDUI_selection_s& selection) {
    for (const SEL_selected_object_s& object : selection.deselected) sandbox.picked.remove(object.tag);
    sandbox.picked.show_box();
}

static void show_tip(const Sandbox& sandbox, tag_t object) {
    if (!GIT_SAM__find_handle(sandbox, object)) return;
    GIT::TextTip::SetBitmap("sphere_centerpoint");
    GIT::TextTip::SetTitle("GIT_SAM handle");
    GIT::TextTip::AppendDesc("presel.eid == " + std::to_string(object));
}

// ---- Drags ----
static void GIT_SAM__process_drag_position(Sandbox& sandbox, QDUI_selection_s& selection) {
    const SEL_gesture_s gesture = selection.gesture;  // selecting puts others in its place
    if (const TestHandle* handle = GIT_SAM__find_handle(sandbox, GIT_ask_drag_handle(&selection))) {
        *handle->position = ask_point(gesture);
        DISP_OBJ_update_object_geometry(handle->object);
        DISP_OBJ_make_display_current();
        return;
    }
    const auto path = GIT_ask_drag_object(&selection) ? std::nullopt : GIT_ask_drag_path_data(&selection);
    if (!path) return;
    for (const tag_t tag : path->objects) {
        if (selection.selected.find(tag)) continue;
        const SEL_selected_object_s object = SEL_make_selected_object(tag);
        GIT_select_single(&selection, gesture.vseq, &object);
    }
    selection.gesture = gesture;  // the stroke goes on
}

static void GIT_SAM__process_drag(Sandbox& sandbox, QDUI_selection_s& selection) {
    using namespace Part::ContextRestricted;
    const tag_t part = ask_part_of_view(selection.gesture.vseq);
    const auto process = [&] { GIT_SAM__process_drag_position(sandbox, selection); };
    if (part == CONTEXT_ask_root_part()) return process();
    if (!IsProcessingDisplayedParts()) ProcessDisplayedPart(part, "ProcessDragPosition", process);
}

// ---- The gesture ----
// The framework's own tests aren't here. Who has switched them on reads that they were asked for.
static void ask_for_framework_tests(int code) {
    static const RDEBUG_token dumps_xml{"GIT_OutputXML", "Selection"},
        tests_actions{"GIT_ActionProcessor", "Selection"};
    DEBUG_routine(dumps_xml.is_on(), "SEL_AUTOTEST__dump_xml_data", "gesture %d", code)
        .print_returning("not available");
    DEBUG_routine(tests_actions.is_on(), "TestGesture", "gesture %d", code).print_returning("not available");
}

int GIT_SAM__gesture_cb(Sandbox& sandbox, QDUI_selection_s& selection) {
    const int code = selection.gesture.code;
    ask_for_framework_tests(code);
    if (code == SEL_POSITION || code == SEL_SNAPPED_POSITION) put_handle(sandbox, selection.gesture);
    if (code == SEL_SELECTED || code == SEL_NO_DOUBLE_CLICK) take_picked(sandbox, selection);
    if (code == SEL_SELECTED_SEVERAL || code == SEL_SELECTED_ELSEWHERE) take_several(sandbox, selection);
    if (SEL_is_deselect_gesture(code)) take_deselected(sandbox, selection);
    if (code == SEL_OVER_OBJECT || code == SEL_OVER_SELECTED) show_tip(sandbox, selection.gesture.object.tag);
    if (SEL_is_drag_gesture(code)) GIT_SAM__process_drag(sandbox, selection);
    if (code == SEL_DOUBLE_CLICK) {
        const tag_t object = GIT_ask_dbclick_tag(&selection);
        GIT_DBG_annotate("GIT_SAM: QDUI_DBCLICK: %u", object);
        if (GIT_SAM__find_handle(sandbox, object)) set_handle_size(object, DISP_OBJ_large);
    }
    return 0;
}

// ---- Filters ----
bool GIT_SAM__filter_proc(const Sandbox& sandbox, const SEL_selected_object_s& object) {
    if (state().rejects_lines && object.type == RM_line) return false;
    const TestHandle* handle = GIT_SAM__find_handle(sandbox, object.tag);
    return !handle || handle->accepted_in_selection;
}
bool GIT_SAM__dbclick_filter_cb(const Sandbox& sandbox, tag_t object) {
    const TestHandle* handle = GIT_SAM__find_handle(sandbox, object);
    return handle ? handle->accepted_for_double_click : !DISP_OBJ_is_handle(object);
}
bool GIT_SAM__drag_filter_cb(const Sandbox& sandbox, tag_t object) {
    return !DISP_OBJ_is_display_object(object) || DISP_OBJ_ask_owner(object) == sandbox.owner;
}

}  // namespace QDS::git_sam
