// "Datum Plane": at a distance from what is picked.
#include "application/command.h"
#include "application/features/place_axes.h"
#include "application/units/typed_lengths.h"
#include "application/wcs/describe_wcs.h"
#include "corebase/error.h"
#include "modelaid/px.h"
#include "modelstore/solid.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "qdutilsint/blocks/dimensions.h"
#include "qdutilsint/blocks/selections.h"
#include "qdutilsint/information/datum_constraints.h"
#include "qdutilsint/legacy/datum_reference.h"
#include "scriptrec/datum.h"
#include "undoledger/undo.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_refusal.h"

using namespace QDS;

namespace {

// Makes a datum plane at a typed distance from a flat face or another datum plane, or from the
// plane of the work coordinate system if nothing is picked. Each pick passes through the selection
// callback to take, which stores it in m_base and explains it in the status area.
// describe_distance reads m_base to label the direction, and make reads it again on OK to create
// the plane. NULL_TAG in m_base stands for the work coordinate system throughout.
class DatumPlaneDialog {
public:
    DatumPlaneDialog();
    void run();

private:
    void take(const SEL_gesture_s& gesture);
    std::string describe_distance() const;
    std::string make() const;

    BLK_block<BLK_FaceCollector> m_base_block;
    BLK_block<BLK_LinearDim> m_distance;
    tag_t m_base = NULL_TAG;
};

DatumPlaneDialog::DatumPlaneDialog() {
    m_base_block.set(BLK_FaceCollector::cue,
                     "Select a flat face or a datum plane, or none for the plane of the work coordinate system");
    // A reference to the block's own selection, so the settings below change what the block itself
    // uses.
    QDUI_selection_s& base = BLK_ask_selection(m_base_block);
    // Cleared first, because the two calls that follow only add to the filter.
    SEL_clear_filter(&base.filter);
    SEL_enable_named_filter(&base.filter, "ORVANE_FE_PLANAR_FACE");
    SEL_enable_rm_types(&base.filter, {RM_datum_plane});
    base.filter_procedure = SEL_filter_work_part;
    // Wraps the callback that the block had installed, which is copied into former before it is
    // replaced. The selection is first cut down to the latest pick, then the block reacts, and
    // only then does take read the gesture. The lambda holds this and a reference into the block,
    // so the dialog object must stay where it is.
    base.callback = [this, &base, former = base.callback](DLG_cb_data_s* dialog, auto* pick) {
        SEL_keep_latest(&base);
        former(dialog, pick);
        take(base.gesture);
    };
    m_distance.set(BLK_LinearDim::label, label_of_length("Distance"));
    m_distance.set(BLK_LinearDim::value, propose_length(10, 0.5));
}

// Tells what the pick means to the plane.
void DatumPlaneDialog::take(const SEL_gesture_s& gesture) {
    // Unpicking arrives here as well, and sets the base back to none.
    m_base = SEL_is_select_gesture(gesture.code) ? gesture.object.tag : NULL_TAG;
    if (!m_base) return;
    int count = 0, point_state = 0, face_type, type, point_kind, error;
    double pick[3]{}, point[3], parameter;
    tag_t body = NULL_TAG;
    CM_reference* reference;
    // The call fills in this buffer, which it expects as an array of texts; methods is that array
    // with one entry.
    char method[UI_DATUM_text_size]{};
    char* methods[] = {method};
    UString percentage;
    const int no = 0;
    // m_base is passed both as input and by address, so the call may put another object in its
    // place. Of the other results only method and error are used; the rest are there because the
    // signature asks for them.
    ui_get_datum_reference(m_base, &count, &body, pick, UI_DATUM_by_pick, 0, &point_state, &face_type, &m_base, point,
                           &type, &reference, &point_kind, nullptr, methods, &parameter, percentage, &error, &no);
    mtStatusAreaImmediate(error ? ERROR_decode(error) : method);
}

// "Distance along -Z", as the user sees it.
std::string DatumPlaneDialog::describe_distance() const {
    const auto* base = PART_ask_shown<RM_entity>(m_base);
    // With no base the plane is measured along the Z axis of the work coordinate system.
    if (!base) return "Distance along " + describe_direction(wcs.axes.z) + " from " + describe_wcs();
    const Zelt::Result<Zelt::Frame> plane = MODL_ask_face_frame(base->GetShape());
    // The label stays blank when the shape has no frame to take a normal from.
    if (!plane) return "";
    // The normal is in the part's own coordinates and is turned to how the part is displayed. In a
    // component turned by 180 degrees about X, the normal (0, 0, 1) is seen as (0, 0, -1) and is
    // described as -Z.
    return "Distance along " + describe_direction(PX_ask_seen_transform(m_base)(Math::to_vector(plane->z)));
}

// The whole plane or nothing. Answers why it is nothing.
std::string DatumPlaneDialog::make() const {
    // A pick in a component is traced to the entity itself, whose tag is passed on below; no pick
    // gives null and so NULL_TAG.
    const auto* base = PART_ask_shown<RM_entity>(m_base);
    const std::string distance = m_distance.ask(BLK_LinearDim::value).str();
    std::string reason;
    const int error =
        OrvaneOpen::Datum.CreateOffsetPlane.journalled(base ? base->tag() : NULL_TAG, distance.c_str(), &reason);
    // An empty text means success. The reason given by the call is preferred, and the error number
    // is decoded only when there is none, so a failure does not pass as success for want of a
    // text.
    return error && reason.empty() ? ERROR_decode(error) : reason;
}

void DatumPlaneDialog::run() {
    const auto start = [this](DLG_cb_data_s* dialog, auto*) {
        BLK_activate_selection(m_base_block);
        SEL_pick_preselected(dialog, &BLK_ask_selection(m_base_block));
        SEL_tell_left_out(&BLK_ask_selection(m_base_block));  // OK does without any, and the user may count on it
    };
    // Refuses the OK while make gives a reason, so the user can correct the pick or the distance
    // in the same dialog.
    const auto finish = [this](auto*, auto*) {
        const std::string refusal = make();
        if (!refusal.empty()) mtErrorDialog("Datum Plane", {refusal});
        return refusal.empty();
    };
    UNDO_change change("Datum Plane");  // with what is measured for the distance meanwhile
    const MT_items items{
        m_base_block.item(),
        m_distance.item(),
        {MT_LABEL, MT_text_of([this] { return describe_distance(); })},
        {MT_BUTTON, "List Constraints", MT_on(MT_ACTIVATED, [](auto*, auto*) { datum_info_lister(0); })},
        {MT_START_CB, start},
        {MT_OK_CB, finish}};
    // OK gets through only once finish has made the plane. Any other way out drops the change
    // together with what was measured for the distance.
    if (mtDialogExtended("", "Datum Plane", items) == MT_OK) change.keep();
}

const Command command{
    {.name = "Datum Plane",
     .menu = "Insert",
     .help = "Makes a plane at a distance from a flat face or another plane, which it follows, or a first one.",
     .obstacle = needs_work_part,
     .run = [] { DatumPlaneDialog().run(); }}};

}  // namespace
