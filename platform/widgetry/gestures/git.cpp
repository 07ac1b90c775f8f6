#include "widgetry/gestures/git.h"

#include <map>
#include <utility>

#include "modelaid/px.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/shown.h"
#include "widgetry/gestures/git_handles.h"
#include "widgetry/gestures/git_path.h"
#include "widgetry/gestures/git_rub.h"
#include "widgetry/gestures/git_side.h"
#include "widgetry/gestures/git_snap.h"
#include "widgetry/gestures/text_tip.h"
#include "widgetry/selection/sel_container.h"
#include "widgetry/selection/sel_intent.h"
#include "widgetry/selection/sel_refusal.h"
#include "widgetry/session/answer.h"

using Selection = QDUI_selection_s;

// ---- What a gesture does to a selection before its owner is told. Each answers why it does nothing. ----
static std::string about(const SEL_selected_object_s& object, const std::string& refusal) {
    if (refusal.empty()) return "";
    return object.tag ? OM_ask_user_name(object.tag) + ": " + refusal + "." : "Here " + refusal + ".";
}
static bool passes(SEL_filter_procedure_t filter, SEL_selected_object_s& object, Selection& selection) {
    return !filter || filter(&object, &selection);
}

static std::string add(Selection& selection, SEL_selected_object_s& object) {
    if (std::string refusal = SEL_ask_refusal(&selection, &object); !refusal.empty()) return refusal;
    if (!SEL_add_to_list(&selection.selected, &object)) return "it is selected already";
    selection.picked.push_back(object);
    DSS_HILT_highlight_object(object.tag);
    return "";
}
// What is selected can be dropped, whatever the filters say by now. For anything else the procedure may know what is
// meant, such as the feature of a face; it knows only what the filter lets through.
static const SEL_selected_object_s* find_meant(Selection& selection, SEL_selected_object_s& object) {
    if (const SEL_selected_object_s* entry = selection.selected.find(object.tag)) return entry;
    const bool is_known = object.type == RM_display_object || selection.filter.admits(object);
    return is_known && passes(selection.filter_procedure, object, selection) ? selection.selected.find(object.tag)
                                                                             : nullptr;
}
static std::string take_out(Selection& selection, SEL_selected_object_s& object) {
    const SEL_selected_object_s* entry = find_meant(selection, object);
    if (!entry) return "it is not selected";
    object.tag = entry->tag;
    selection.deselected.push_back(*entry);
    selection.selected.remove(object.tag);
    DSS_HILT_unhighlight_object(object.tag);
    return "";
}
static std::string look_at(Selection& selection, SEL_selected_object_s& object) {
    if (std::string refusal = SEL_ask_pick_refusal(&selection, &object); !refusal.empty()) return refusal;
    const bool selected = selection.selected.find(object.tag);
    selection.gesture.code = selected ? SEL_OVER_SELECTED : SEL_OVER_OBJECT;
    DSS_HILT_set_preselected(object.tag);
    return "";
}
static std::string take_hold(Selection& selection, SEL_selected_object_s& object) {
    const bool handle = object.type == RM_display_object;
    if (!handle && object.view && !DSS_VIEW_shows(object.view, object.tag)) return "it is not shown";
    const int bits = handle       ? GIT_GCB_HANDLE_DRAG
                     : object.tag ? GIT_GCB_OBJECT_DRAG
                                  : GIT_GCB_DETACHED_DRAG | GIT_GCB_DRAG_PATH;
    const bool can = selection.mask & bits && passes(selection.drag_filter, object, selection);
    return can ? "" : object.tag ? "it can't be dragged now" : "nothing can be dragged";
}
bool SEL_is_object_draggable(Selection* selection, SEL_selected_object_s object) {
    return take_hold(*selection, object).empty();
}
static std::string click_twice(Selection& selection, SEL_selected_object_s& object) {
    const bool is_offered = object.tag == selection.double_click_candidate || DISP_OBJ_is_handle(object.tag);
    const bool can = is_offered && passes(selection.double_click_filter, object, selection);
    return can ? "" : "a double click does nothing here";
}

using Action = std::string (*)(Selection&, SEL_selected_object_s&);
template <Action act> static std::string on_one(Selection& selection) {
    const SEL_selected_object_s given = selection.gesture.object;
    SEL_selected_object_s object = given;
    const std::string refusal = act(selection, object);
    if (refusal.empty()) selection.gesture.object = object;
    return about(given, refusal);
}
static std::string add_with_contents(Selection& selection, SEL_selected_object_s& object) {
    std::string refusal = add(selection, object);
    if (refusal.empty())
        for (SEL_selected_object_s& inside : SEL_CON_ask_contents(&selection, object.tag)) add(selection, inside);
    return refusal;
}
// All that one pick means. The gesture is that of the first of them, unless the picked one is among them.
static std::string add_intended(Selection& selection) {
    const SEL_selected_object_s object = selection.gesture.object;
    const INTENT_members_s intended = SEL_take_intended(selection, object);
    if (intended.objects.empty()) return about(object, intended.refusal);
    if (intended.objects == std::vector{object.tag}) return on_one<add_with_contents>(selection);
    std::string refusal;
    for (const tag_t tag : intended.objects) {
        SEL_selected_object_s member = tag == object.tag ? object : SEL_make_selected_object(tag);
        member.view = object.view;
        if (tag != object.tag) member.point = PX_ask_point_on(tag);
        const SEL_selected_object_s meant = member;
        if (const std::string reason = about(meant, add(selection, member)); refusal.empty()) refusal = reason;
    }
    if (selection.picked.empty()) return refusal;
    const SEL_selected_object_s* seed = selection.picked.find(object.tag);
    selection.gesture.object = seed ? *seed : selection.picked.front();
    return "";
}
static std::string add_several(Selection& selection) {
    SEL_left_out_t left_out;
    for (std::size_t i = 0; i < selection.gesture.several.size(); ++i) {
        SEL_selected_object_s object = selection.gesture.several[i];
        const tag_t given = object.tag;
        const std::string refusal = add(selection, object);
        if (!selection.selected.find(object.tag)) left_out[refusal].push_back(given);
    }
    if (selection.tells_of_left_out) SEL_tell_left_out(left_out);
    return selection.picked.empty() ? "Nothing there can be picked." : "";
}
static std::string take_out_several(Selection& selection) {
    for (std::size_t i = 0; i < selection.gesture.several.size(); ++i) {
        SEL_selected_object_s object = selection.gesture.several[i];
        take_out(selection, object);
    }
    return selection.deselected.empty() ? "Nothing there is selected." : "";
}

// ---- The gestures ----
namespace {
struct Kind {
    int bits;          // one of them lets it pass
    const char* name;  // in "Nobody waits for…"
    std::string (*act)(Selection&) = nullptr;
    int snapped = 0, snap_bit = 0;  // what it becomes with a snap, and where
};
}  // namespace

static const Kind* find_kind(int code) {
    constexpr int select = GIT_GCB_SINGLE_SELECTION | GIT_GCB_CLASS_LIKE_SELECTION;
    constexpr int deselect = GIT_GCB_SINGLE_DESELECTION | GIT_GCB_CLASS_LIKE_SELECTION;
    constexpr int several = GIT_GCB_RECTANGLE_SELECTION | GIT_GCB_CLASS_LIKE_SELECTION;
    constexpr int motion = GIT_GCB_PRESEL_NOTIFY | GIT_GCB_PRE_POSITION_NOTIFY;
    constexpr int drag = GIT_GCB_HANDLE_DRAG | GIT_GCB_OBJECT_DRAG | GIT_GCB_DETACHED_DRAG | GIT_GCB_DRAG_PATH;
    static const std::map<int, Kind> kinds{
        {SEL_POSITION, {GIT_GCB_SINGLE_POSITION, "a position", nullptr, SEL_SNAPPED_POSITION, GIT_GCB_SNAP}},
        {SEL_SNAPPED_POSITION, {GIT_GCB_SNAP, "a position"}},
        {SEL_SELECTED, {select, "an object", add_intended}},
        {SEL_SELECTED_ELSEWHERE, {select, "an object", on_one<add>}},
        {SEL_DESELECTED, {deselect, "a deselection", on_one<take_out>}},
        {SEL_DESELECTED_ELSEWHERE, {deselect, "a deselection", on_one<take_out>}},
        {SEL_SELECTED_SEVERAL, {several, "several objects at once", add_several}},
        {SEL_DESELECTED_SEVERAL, {several | GIT_GCB_ALL_DESELECTION, "several objects at once", take_out_several}},
        {SEL_MOTION, {motion, "the pointer to move", nullptr, SEL_SNAPPED_MOTION, GIT_GCB_SNAP}},
        {SEL_SNAPPED_MOTION, {motion, "the pointer to move"}},
        {SEL_OVER_OBJECT, {select | GIT_GCB_PRESEL_NOTIFY, "an object", on_one<look_at>}},
        {SEL_OVER_SELECTED, {select | GIT_GCB_PRESEL_NOTIFY, "an object", on_one<look_at>}},
        {SEL_DRAG_BEGIN, {drag, "a drag", on_one<take_hold>}},
        {SEL_DRAG_MOVE, {drag, "a drag", nullptr, SEL_SNAPPED_DRAG_MOVE, GIT_GCB_DRAG_SNAP}},
        {SEL_DRAG_END, {drag, "a drag", nullptr, SEL_SNAPPED_DRAG_END, GIT_GCB_DRAG_SNAP}},
        {SEL_SNAPPED_DRAG_MOVE, {GIT_GCB_DRAG_SNAP, "a drag"}},
        {SEL_SNAPPED_DRAG_END, {GIT_GCB_DRAG_SNAP, "a drag"}},
        {SEL_SPACEBALL, {GIT_GCB_INPUT3D_NOTIFY | GIT_GCB_PRESEL_NOTIFY, "the spaceball"}},
        {SEL_DOUBLE_CLICK, {GIT_GCB_DBCLICK, "a double click", on_one<click_twice>}},
        {SEL_NO_DOUBLE_CLICK, {GIT_GCB_DBCLICK, "a double click"}}};
    const auto found = kinds.find(code);
    return found == kinds.end() ? nullptr : &found->second;
}

// Without the bit, a snapped position is a plain one.
static void fit_snap(SEL_gesture_s& gesture, int mask) {
    const Kind* kind = find_kind(gesture.code);
    if (!gesture.snap.type || !kind || !kind->snapped) return;
    if (mask & kind->snap_bit)
        gesture.code = kind->snapped;
    else
        gesture.snap = {};
}

// ---- The road ----
static void leave_object(Selection& selection) {  // the pointer has moved on
    const bool was_over_one = DSS_HILT_ask_preselected();
    DSS_HILT_set_preselected(NULL_TAG);
    selection.cursor_tip = GIT_no_tip;
    QDS::GIT::TextTip::Clear();
    if (was_over_one && selection.unprehighlight_cb) selection.unprehighlight_cb();
}

static std::string deliver(Selection& selection, DLG_cb_data_s* dialog, SEL_gesture_s gesture) {
    leave_object(selection);
    GIT__infer_snap(selection, &gesture);
    fit_snap(gesture, selection.mask);
    const Kind* kind = find_kind(gesture.code);
    if (!kind || !(selection.mask & kind->bits))
        return std::string("Nobody waits for ") + (kind ? kind->name : "that") +
               (dialog ? "." : ": start a command that does first.");
    if (std::string refusal = GIT__ask_snap_refusal(&selection, gesture.snap); !refusal.empty()) return refusal;

    const bool hovers = gesture.code == SEL_OVER_OBJECT || gesture.code == SEL_OVER_SELECTED;
    const QDS::Math::Point3 position_before = std::exchange(selection.gesture, std::move(gesture)).position;
    selection.picked.clear();
    selection.deselected.clear();
    selection.tell_of_no_double_click = false;
    if (std::string refusal = kind->act ? kind->act(selection) : ""; !refusal.empty()) return refusal;
    GIT__follow_pointer(selection, position_before);
    GIT__follow_drag_path(&selection, position_before);
    if (hovers && !(selection.mask & GIT_GCB_PRESEL_NOTIFY)) return "";

    const SEL_callback_t callback = selection.callback;  // a copy: it may put another selection in this one's place
    QDUI_DIALOG_PICK_CB_s pick{SEL_pick_reason, &selection};
    if (callback) callback(dialog, &pick);
    return "";
}

std::string SEL_deliver(const SEL_gesture_s& gesture) {
    const SEL_receiver_s receiver = GIT_ask_receiver_of(gesture);
    if (!receiver.selection) return UI_say_who_waits(receiver.dialog->title);
    return deliver(*receiver.selection, receiver.dialog.get(), gesture);
}
std::string SEL_deliver(Selection* selection, const SEL_gesture_s& gesture, DLG_cb_data_s* dialog) {
    const SEL_receiver_s receiver = SEL_ask_receiver();
    return deliver(*selection, dialog ? dialog : receiver.dialog.get(), gesture);
}

bool GIT_select_single(Selection* selection, int vseq, const SEL_selected_object_s* object) {
    return SEL_deliver(selection, {.code = SEL_SELECTED, .vseq = vseq, .object = *object}).empty();
}
bool GIT_deselect_all(Selection* selection) {
    const SEL_list_s& all = selection->selected;
    return SEL_deliver(selection, {.code = SEL_DESELECTED_SEVERAL, .several = {all.begin(), all.end()}}).empty();
}

// ---- The record ----
void GIT_init_context(Selection* selection, void* application_data) {
    *selection = {.mask = 0, .application_data = application_data};
}
const INFER_PT_data_s* GIT_ask_snap_data(const Selection* selection) {
    return selection->gesture.snap.type ? &selection->gesture.snap : nullptr;
}

static tag_t ask_dragged(const SEL_gesture_s& gesture, bool handle) {
    const bool dragged = SEL_is_drag_gesture(gesture.code) && (gesture.object.type == RM_display_object) == handle;
    return dragged ? gesture.object.tag : NULL_TAG;
}
tag_t GIT_ask_drag_handle(const Selection* selection) { return ask_dragged(selection->gesture, true); }
tag_t GIT_ask_drag_object(const Selection* selection) { return ask_dragged(selection->gesture, false); }

bool GIT_offers_popup(const Selection* selection, const SEL_selected_object_s& object) {
    switch (selection->popup_mode) {
        case GIT_DYNPOP_DISABLED:
            return false;
        case GIT_DYNPOP_ON_SELECTED_OBJECT:
            return selection->selected.find(object.tag);
        case GIT_DYNPOP_ANYWHERE:
            return object.type != RM_display_object;
        default:
            return true;
    }
}
