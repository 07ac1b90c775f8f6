/*
 * Turns the frame's method into the ordered list of picks that the dialog asks for. ask_csys_steps
 * copies the method's row from a fixed table and then shortens the copy to suit the frame: the
 * origin step goes when an offset is not given by a point, and the reference step goes when
 * ask_reference_choice finds a choice other than a selected coordinate system.
 */
#include "application/csys/steps.h"

#include <map>

using enum CsysStep::Kind;

static constexpr char x_point[] = "Specify the X-axis point", y_point[] = "Specify the Y-axis point";
static constexpr char x_axis[] = "Specify X-axis", y_axis[] = "Specify Y-axis", z_axis[] = "Specify Z-axis";
static constexpr char second_plane[] = "Select second planar object (normal defines Y-axis)";
static constexpr char third_plane[] = "Select third planar object (intersection defines CSYS origin)";
static constexpr char new_origin[] = "Specify the new CSYS origin by point selection or delta values";

std::vector<CsysStep> ask_csys_steps(UI_XFORM_frame_s& frame) {
    // Slots are written out and not counted from the position, so that a step keeps its slot when
    // one before it is removed.
    static const std::map<UI_XFORM_base_method_t, std::vector<CsysStep>> all{
        {UI_XFORM_METHOD_Dynamic, {{csys, "Reference", 0}, {point, "Origin", CsysStep_no_slot}}},
        {UI_XFORM_METHOD_Inferred, {{object, "Objects", CsysStep_no_slot}}},
        {UI_XFORM_METHOD_OriginXY,
         {{point, "Origin", 0}, {point, "X-axis Point", 1, x_point}, {point, "Y-axis Point", 2, y_point}}},
        {UI_XFORM_METHOD_XY, {{vector, "X-axis", 0, x_axis}, {vector, "Y-axis", 1, y_axis}}},
        {UI_XFORM_METHOD_XYOrigin,
         {{point, "Origin", 0}, {vector, "X-axis", 1, x_axis}, {vector, "Y-axis", 2, y_axis}}},
        {UI_XFORM_METHOD_ZXOrigin,
         {{point, "Origin", 0}, {vector, "Z-axis", 1, z_axis}, {vector, "X-axis", 2, x_axis}}},
        {UI_XFORM_METHOD_ZYOrigin,
         {{point, "Origin", 0}, {vector, "Z-axis", 1, z_axis}, {vector, "Y-axis", 2, y_axis}}},
        {UI_XFORM_METHOD_ZX, {{vector, "Z-axis", 0, z_axis}, {point, "X-axis Point", 1, x_point}}},
        {UI_XFORM_METHOD_CSYS, {{object, "Object", 0}}},
        {UI_XFORM_METHOD_PointCurve,
         {{object, "Curve", 0}, {point, "Point", 1, "Specify point perpendicular to curve"}}},
        {UI_XFORM_METHOD_PlaneVector,
         {{object, "Plane", 0}, {vector, "Vector", 1, "Specify a vector to define origin"}}},
        {UI_XFORM_METHOD_PlaneXPoint,
         {{plane, "Plane for Z-axis", 0}, {vector, "X-axis on Plane", 1}, {point, "Origin", 2}}},
        {UI_XFORM_METHOD_PlaneYaxisPoint,
         {{plane, "Plane for Z-axis", 0}, {vector, "Y-axis on Plane", 1}, {point, "Origin", 2}}},
        {UI_XFORM_METHOD_ThreePlanes,
         {{plane, "X Plane", 0}, {plane, "Y Plane", 1, second_plane}, {plane, "Third Plane", 2, third_plane}}},
        {UI_XFORM_METHOD_OffsetCSYS, {{csys, "Reference", 0}, {point, "Origin", 1, new_origin}}},
        {UI_XFORM_METHOD_PQR, {{point, "P", 0}, {point, "Q", 1}, {point, "R", 2}}},
        {UI_XFORM_METHOD_EulerTaitBryanAngles, {{csys, "Reference", 0}, {point, "Origin", 1}}}};
    const UI_XFORM_base_method_t method = frame.options.method;
    if (!all.contains(method)) return {};
    // A copy, for the table is shared by later calls.
    std::vector<CsysStep> steps = all.at(method);
    if (method == UI_XFORM_METHOD_OffsetCSYS && !frame.offset_by_point) steps.pop_back();
    const UI_XFORM_reference_t* choice = ask_reference_choice(frame);
    // The reference has to be the first step of any method that has such a choice. With OffsetCSYS
    // placed from something else, by a point, the list shrinks to the origin, still in slot 1;
    // without the point it is empty.
    if (choice && *choice != UI_XFORM_FROM_SELECTED) steps.erase(steps.begin());
    return steps;
}

// Points into the frame, so a caller can also change the choice, and the pointer lasts no longer
// than the frame. Each of the three methods has its own field, so changing one leaves the others
// alone.
UI_XFORM_reference_t* ask_reference_choice(UI_XFORM_frame_s& frame) {
    const UI_XFORM_base_method_t method = frame.options.method;
    if (method == UI_XFORM_METHOD_Dynamic) return &frame.dynamic_reference;
    if (method == UI_XFORM_METHOD_OffsetCSYS) return &frame.offset_reference;
    return method == UI_XFORM_METHOD_EulerTaitBryanAngles ? &frame.euler_reference : nullptr;
}
