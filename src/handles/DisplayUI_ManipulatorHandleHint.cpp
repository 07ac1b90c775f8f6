/*
 * Shows a hint for a manipulator handle, as a display object whose drawing is worked out afresh
 * from a small record. The map here owns the record, and the object reaches it through its
 * application data. CreateHintDisplayObject makes both, ShowHint fills the record and unhides the
 * object, DrawHintCb reads the record at each draw, and HideHint empties it again. Hints have to
 * end in DestroyHintDisplayObject, since nothing else erases a record.
 */
#include "qdutilsint/handles/DisplayUI_ManipulatorHandleHint.h"

#include <map>
#include <memory>

#include "corebase/error.h"
#include "viewkit/dss_view.h"

namespace QDS::DisplayUI {

using HintData = ManipulatorHandleHint::HintData_s;
using Math::Matrix3, Math::Point3, Math::Vector3;

static constexpr const char* source = "DisplayUI_ManipulatorHandleHint";
// By hint. A record outlives an object that goes with its part, until the owner destroys the hint.
static auto& records = *new std::map<tag_t, std::unique_ptr<HintData>>;

// The test with contains comes first because records[hint] alone would add an empty entry for an
// unknown tag.
static HintData* ask_record(tag_t hint) { return records.contains(hint) ? records[hint].get() : nullptr; }

tag_t ManipulatorHandleHint::CreateHintDisplayObject(tag_t parent) {
    auto record = std::make_unique<HintData>();
    const tag_t hint =
        HandleHintUtililty::CreateHintDisplayObject(TAG_ask_pointer_of_tag(parent), parent, record.get());
    if (!hint) return NULL_TAG;
    // Moving the pointer leaves the record at its address, so the application data given above
    // stays valid.
    records[hint] = std::move(record);
    DISP_OBJ_object_methods_s methods = DISP_OBJ_ask_object_methods(hint);
    methods.draw = DrawHintCb;
    DISP_OBJ_set_object_methods(hint, methods);
    return hint;
}

void ManipulatorHandleHint::DestroyHintDisplayObject(tag_t hint) {
    if (!hint || !ERROR_check(ask_record(hint), source, "hintData != 0")) return;
    // The object goes first, since its application data points to the record erased next.
    HandleHintUtililty::DestroyHintDisplayObject(hint);
    records.erase(hint);
}

bool ManipulatorHandleHint::ShowHint(int colour, tag_t hint, tag_t view, const Point3& position,
                                     MANIP_handle_type_t type, const Matrix3& orientation, tag_t handle) {
    if (!ERROR_check(handle, source, "handleTag != ((tag_t)0)")) return false;
    auto* record = static_cast<HintData*>(DISP_OBJ_ask_appl_data(hint));
    if (!record || !HandleHintUtililty::IsHandleHintEnabled()) return false;
    // The record must be complete before the object is unhidden below, as the draw method reads
    // it.
    record->handle = handle;
    record->handleType = type;
    record->orientation = orientation;
    record->position = position;
    HandleHintUtililty::ShowHint(colour, hint, view);
    return true;
}

void ManipulatorHandleHint::HideHint(tag_t hint) {
    HintData* record = ask_record(hint);
    // A null handle marks a hint that is not shown, so hiding it a second time does nothing.
    if (!record || !record->handle) return;
    DISP_OBJ_set_object_attr(hint, DISP_OBJ_hidden_attr, {.hidden = true});
    *record = HintData();
}

bool ManipulatorHandleHint::DrawHint(const DISP_OBJ_context_s& context, const Point3& position,
                                     MANIP_handle_type_t type, const Matrix3& orientation, tag_t handle) {
    const DISP_OBJ_object_s& as = DISP_OBJ_ask_object(handle);
    if (type < MANIP_HANDLE_ORIGIN || type > MANIP_HANDLE_ROTATE_Z || !DISP_OBJ_is_handle(handle) ||
        (!as.place && !as.location))
        return false;
    const Point3 location = DISP_OBJ_ask_location_for_handle(handle, context.view);
    const double offset = HandleHintUtililty::ComputeHintOffset(as.subtype, as.size);
    if (type == MANIP_HANDLE_ORIGIN) {
        // The view's own axes keep the origin hint facing the viewer.
        const Matrix3& view = DSS_VIEW_ask_3x3(context.view);
        return HandleHintUtililty::DrawPointHint(context, nullptr, position, view.x, view.y, offset);
    }

    const Vector3 axis = std::array{orientation.x, orientation.y, orientation.z}[MANIP_ask_axis(type)];
    if (MANIP_is_translation(type)) return HandleHintUtililty::DrawLinearHint(context, nullptr, location, axis, offset);
    const Vector3 radial = location - position;
    // The tangent is square to the axis and the arm: axis (0,0,1) and arm (2,0,0) give (0,2,0),
    // unitized to (0,1,0). A handle on the axis gives a zero vector, and then no hint is drawn.
    Vector3 tangent = VEC3_cross(axis, radial);
    Matrix3 plane;
    return VEC3_unitize(tangent) && MTX3_init(plane, radial, tangent) &&
           HandleHintUtililty::DrawAngularHint(context, nullptr, plane, position, location, tangent, 0);
}

bool ManipulatorHandleHint::DrawHintCb(tag_t hint, void*, const DISP_OBJ_context_s& context) {
    const auto* record = static_cast<const HintData*>(DISP_OBJ_ask_appl_data(hint));
    return record && DrawHint(context, record->position, record->handleType, record->orientation, record->handle);
}

}  // namespace QDS::DisplayUI
