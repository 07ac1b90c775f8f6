// The steps, and the loading of a point, where the dialog doesn't lead.
#include "qdutilsint/point/steps.h"

#include "corebase/error.h"
#include "modelaid/picking_facts.h"
#include "modelstore/collector.h"
#include "modelstore/object_facts.h"
#include "numerix/cu.h"
#include "scriptrec/point.h"
#include "sheetwork/dwg.h"
#include "spacework/geom_functions.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "spacework/section.h"
#include "tests/point/shapes.h"
#include "tests/support/script.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_temp.h"
#include "viewkit/dss_view.h"
#include "widgetry/dialogs/mt.h"
#include "zelt/bytes.h"
#include "zelt/curve_tools.h"

using namespace testing;

namespace {

// Calls the constructor's steps directly on a frame, without its dialog, and checks the state,
// point and parameters they leave there. A test fills the frame by pick or by hand, calls a step,
// and reads the frame again; load goes the other way and opens an existing point into it. Derived
// fixtures put the same frame on a drawing and in front of geometry that is answered by handlers.
// Messages come up inside the steps, so the script that confirms them must exist before the call.
class PointSteps : public PointShapes {
protected:
    PointSteps() { frame.selection = &selection; }
    // The list's entries, added by pick, are freed here; the frame merely points to the selection.
    ~PointSteps() override { SEL_free_list(&selection.selected); }

    template <class Method> tag_t smart(Method method) {
        tag_t made = NULL_TAG;
        EXPECT_EQ(SO_create(part, method, SO_within_modeling, &made), 0);
        return made;
    }
    // A scalar without an expression, which is what makes the loading tests see plain numbers.
    tag_t constant(double value) {
        tag_t made = NULL_TAG;
        EXPECT_EQ(SO_create_fixed(part, value, &made), 0);
        return made;
    }
    // The frame is both source and target. The points given here by smart are made within
    // modeling, but the frame has to come out set for after modeling.
    void load(tag_t point) {
        frame.point_tag = point;
        UI_POINT__get_point_data(&frame, &frame);
        EXPECT_EQ(frame.update_option, SO_after_modeling);
    }
    // Adds to the list without emptying it first, so a second pick in one test joins the earlier
    // one.
    void pick(const std::string& name, const Point3& at) {
        SEL_add_tag_to_list(&selection.selected, own(name));
        frame.pick_point = at;
    }
    // The text is captured by value, as the lambda runs long after this function has returned. The
    // check comes before OK, while the message is still the last window shown.
    static UI_script::Act message(std::string text, const char* title = "Message") {
        return {title, {[=] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); }, "press OK"}};
    }
    static std::string formula(tag_t expression) { return TAG_ask<QDS::EXP_generic>(expression)->GetFormula(); }

    QDUI_selection_s selection;
};

TEST_F(PointSteps, APickThatIsAllButAtTheEndGivesTheEnd) {
    // The pick is 8e-11 short of the end at x = 8. The parameter has to be exactly 1 and not
    // merely near it; the point itself is not made yet, since the step waits for the parameter.
    frame.method = UI_POINT_ON_CURVE_PT;
    pick("line", {8 * 0.99999999999, 0, 0});
    EXPECT_EQ(UI_POINT__on_curve_selection(&frame), UI_POINT_DONE);
    EXPECT_EQ(frame.parms[0], 1);
    EXPECT_EQ(frame.state, UI_POINT_AWAITS_CURVE_PARM);
    EXPECT_EQ(frame.pt_tag, NULL_TAG);
}

TEST_F(PointSteps, ASectionIsOneCurveUnlessItHasSeveralLoops) {
    // Both lines meet at (8, 0, 0) and form one loop, so the pick halfway up the second is taken
    // as a place on a single curve.
    frame.picked_object = smart(SC_section_parms{{{own("line"), own("upright")}}, 0.01});
    frame.pick_point = {8, 3, 0};
    // Counted after the section has been made, so that only what the step itself leaves would
    // show.
    const std::size_t before = count_members();
    EXPECT_EQ(UI_POINT__on_curve_section_selection(&frame), UI_POINT_DONE);
    EXPECT_THAT(frame.point, IsAt(8, 3, 0));
    EXPECT_EQ(count_members(), before);

    // These two are parallel and 3 apart, far more than the section's 0.01, so they can't join.
    frame.picked_object = smart(SC_section_parms{{{own("line"), own("beside")}}, 0.01});
    const UI_script user{message("Section cannot contain multiple loops.")};
    EXPECT_EQ(UI_POINT__on_curve_section_selection(&frame), UI_POINT_CONTINUE);
    EXPECT_EQ(frame.state, UI_POINT_PICK_FAILED);
}

TEST_F(PointSteps, ACollectorIsOnePlaneOrFacesThatHangTogether) {
    const tag_t top = own("Block top"), bottom = own("Block bottom"), side = own("Block side 1");
    const auto is_valid = [this](const std::vector<tag_t>& members) {
        return UI_POINT__IsFirstSIIntersectSelectionValid(QDS::SC_create_collector(part, members));
    };
    EXPECT_TRUE(is_valid({own("plane")}));
    // Top and bottom don't touch each other; the side between them is what holds the three
    // together. Without it, the same two faces are refused below.
    EXPECT_TRUE(is_valid({top, bottom, side}));
    // One message for each of the two refusals.
    const UI_script user{message("multiple disconnected faces"), message("multiple disconnected faces")};
    EXPECT_FALSE(is_valid({top, bottom}));
    EXPECT_FALSE(is_valid({top, own("plane")}));
}

TEST_F(PointSteps, WithIntentThePointGoesWhenItsSectionIsNoLongerOneLoop) {
    frame.picked_object = QDS::SC_create_collector(part, {own("plane")});
    frame.picked_object2 = smart(SC_section_parms{{{own("needle")}}, 0.01});
    ASSERT_EQ(UI_POINT__intersect_2nd_selection_intent(&frame), UI_POINT_DONE);
    // The needle stands at x = 1, y = 1 and meets the plane at z = 4.
    EXPECT_THAT(result(), IsAt(1, 1, 4));

    std::vector<tag_t> told;
    // Set only after the first point was made, so the list holds just what the failing step tells:
    // that there is no point any more.
    frame.status_cb = [&](auto*, tag_t point) { told.push_back(point); };
    frame.picked_object2 = smart(SC_section_parms{{{own("needle"), own("beside")}}, 0.01});
    const UI_script user{message("multiple loops")};
    EXPECT_EQ(UI_POINT__intersect_2nd_selection_intent(&frame), UI_POINT_CONTINUE);
    EXPECT_THAT(told, ElementsAre(NULL_TAG));
}

TEST_F(PointSteps, OnlyBoundedGridsGivePointsAndMeshesGiveFixedOnes) {
    selection.gesture.snap = {INFER_PT_grid, {own("plane")}, {1, 2, 4}};
    // The kind is put on the plane by hand, so the same entity serves as both grids. With 7 the
    // step goes on without a point, with 8 it gives one.
    RM_facts(own("plane")).kind = RM_kind_s{RM_grid, 7};
    EXPECT_EQ(UI_POINT__toolbar_infer_selection(&frame), UI_POINT_CONTINUE);
    RM_facts(own("plane")).kind = RM_kind_s{RM_grid, 8};
    ASSERT_EQ(UI_POINT__toolbar_infer_selection(&frame), UI_POINT_DONE);
    EXPECT_THAT(result(), IsAt(1, 2, 4));
    EXPECT_TRUE(SO_is_so(frame.pt_tag));

    selection.gesture.snap = {INFER_PT_end, {own("line")}, {8, 0, 0}};
    // The line now counts as part of a mesh. The place is the same as it would be for a curve, but
    // the point must have no method that follows it.
    RM_facts(own("line")).kind = RM_kind_s{RM_mesh_body, 0};
    ASSERT_EQ(UI_POINT__toolbar_infer_selection(&frame), UI_POINT_DONE);
    EXPECT_THAT(result(), IsAt(8, 0, 0));
    EXPECT_FALSE(SO_is_so(frame.pt_tag));
}

TEST_F(PointSteps, APickOnAFaceGoesThroughWhatTheViewHidesInFront) {
    frame.method = UI_POINT_ON_SURFACE_PT;
    // Returns the place found and not the one picked. The step answers CONTINUE here even though
    // it has set the frame's point.
    const auto pick_ball = [&](double height) {
        pick("Ball side", {1, 0, height});
        EXPECT_EQ(UI_POINT__on_surf_selection(&frame), UI_POINT_CONTINUE);
        return frame.point;
    };
    // At x = 1 the ball, of radius 3, has its surface at z = sqrt(9 - 1), about 2.83. Heights 9
    // and 2.85 both lie outside and must come down to it.
    for (const double height : {9., 2.85}) EXPECT_THAT(pick_ball(height), IsAt({1, 0, std::sqrt(8)}));
    // With the view clipped at 0 the upper half is hidden, so the same pick has to pass through to
    // the lower surface.
    PICKING_facts().clipped[DSS_VIEW_ask_work_view()] = 0;
    EXPECT_THAT(pick_ball(9), IsAt({1, 0, -std::sqrt(8)}));
}

// As imported faces do. The bytes hold how far an edge may lie off its faces.
TEST_F(PointSteps, AFaceThatEndsALittleBesideThePickGivesItsBorder) {
    // A flat face, 4 by 2, whose border at x = 4 is the one picked beside.
    std::string bytes =
        *QDS::Zelt::to_bytes({*QDS::Zelt::spline_face({{{0, 0, 0}, {0, 2, 0}}, {{4, 0, 0}, {4, 2, 0}}})});
    const auto as_bytes = [](double value) { return std::string(reinterpret_cast<const char*>(&value), sizeof value); };
    // The new value has the same size, so everything after it keeps its place. The search goes on
    // from the same position and gets further because the replaced bytes no longer match.
    for (std::size_t at = 0; (at = bytes.find(as_bytes(1e-7), at)) != std::string::npos;)
        bytes.replace(at, sizeof(double), as_bytes(0.1));
    MODL_create_body(part, "Loose", QDS::Zelt::from_bytes(bytes)->at(0));
    ASSERT_EQ(UPDATE_do_update(), 0);
    frame.method = UI_POINT_ON_SURFACE_PT;
    // 0.05 outside the face, which is within the 0.1 just written into it, so the pick still
    // counts and is drawn back to the border.
    pick("Loose face 1", {4.05, 0.5, 0});
    UI_POINT__on_surf_selection(&frame);
    EXPECT_THAT(frame.point, IsAt(4, 0.5, 0));
}

TEST_F(PointSteps, OfTwoPolesThatLookEquallyNearTheFirstIsTaken) {
    frame.method = UI_POINT_SPLINE_POLE_PT;
    frame.gesture_vseq = DSS_VIEW_ask_active_vseq_of_tag(DSS_VIEW_ask_work_view());
    // The poles are asked from the shape, since the spline is given by other points. The first
    // pole is at (0, 0, 20), so half of the second's x and y is equally far from both.
    const QDS::Zelt::Vec3 second = QDS::Zelt::poles(find("spline")->GetShape())->at(1);
    pick("spline", {second.x / 2, second.y / 2, 20});
    ASSERT_EQ(UI_POINT__SplinePoleSelection(&frame), UI_POINT_DONE);
    EXPECT_THAT(result(), IsAt(0, 0, 20));
}

TEST_F(PointSteps, ACurveOffsetShowsWhereItGoesAndTakingItOffGivesTheBaseAgain) {
    // Counts only primitives without an object, which leaves out the drawn entities of the part.
    const auto count_drawn = [](DSS_primitive_s::Kind kind) {
        return std::ranges::count_if(DSS_ask_picture(), [=](auto& it) { return it.kind == kind && !it.object; });
    };
    frame.pt_tag = frame.picked_object = own("A");
    frame.point = {1, 2, 3};
    frame.offset_method = UI_POINT_CURVE_OFFSET;
    frame.curve_offset_kind = UI_POINT_OFFSET_BY_PERCENT;
    frame.curve_percent = 50;
    // A lies beside x = 1 on the line. Half of its length of 8 is 4, and the pick at 7 says which
    // way: 1 + 4 = 5.
    pick("line", {7, 0, 0});
    ASSERT_EQ(UI_POINT__curve_offset_selection(&frame), UI_POINT_DONE);
    EXPECT_THAT(result(), IsAt(5, 0, 0));
    EXPECT_EQ(count_drawn(DSS_primitive_s::arrow), 1);

    frame.no_vector_display = true;
    // The pick now lies before x = 1, so the sense must turn to -1. With the arrow switched off
    // the marker has to remain.
    frame.pick_point = {0, 0, 0};
    UI_POINT__set_offset_curve(&frame, own("line"));
    EXPECT_EQ(frame.curve_sense, -1);
    EXPECT_EQ(count_drawn(DSS_primitive_s::arrow), 0);
    EXPECT_EQ(count_drawn(DSS_primitive_s::marker), 1);

    frame.offset_method = UI_POINT_NO_OFFSET;
    UI_POINT__offset_mode_change(&frame);
    // The base is in place again as the result, and is no longer kept aside as the base of an
    // offset.
    EXPECT_THAT(std::tie(frame.pt_tag, frame.offset_base, frame.state),
                FieldsAre(own("A"), NULL_TAG, UI_POINT_COMPLETE));
}

TEST_F(PointSteps, CoordinateFieldsGetExpressionsOnceAndOnlyWhileTheDialogWaits) {
    // Eleven decimals would still show this as 0.00000000005, so the zeros mean that so small a
    // value is taken for nothing.
    double values[] = {5e-11, 2, 3};
    UI_POINT__set_input_coord_values(&frame, 3, values);
    EXPECT_EQ(frame.coord_texts[0], "0.00000000000");
    UI_POINT__get_coord_input_values(&frame);
    // No dialog is waiting yet, so reading the fields makes no expression.
    EXPECT_EQ(frame.coord_field_exp[0], NULL_TAG);

    // Runs as the dialog's start callback, so the fields are read while it is up and before the
    // script presses OK.
    const auto read = [this](DLG_cb_data_s* dialog, auto*) {
        frame.dialog_data = dialog;
        UI_POINT__get_coord_input_values(&frame);
        const tag_t x = frame.coord_field_exp[0];
        frame.coord_texts[0] = "1+1";
        UI_POINT__get_coord_input_values(&frame);
        // The tag was taken before the text changed: the same expression must get the new formula,
        // not a second one.
        EXPECT_EQ(formula(x), "1+1");
        frame.coord_texts[0] = "1+";
        EXPECT_THROW(UI_POINT__get_coord_input_values(&frame), QDS::Error::Exception);
        // The bad text is still in the field, but a completed frame no longer reads it.
        frame.state = UI_POINT_COMPLETE;
        EXPECT_NO_THROW(UI_POINT__get_coord_input_values(&frame));
    };
    const UI_script user{{"Host", {"press OK"}}};
    mtDialogExtended("", "Host", {{MT_START_CB, read}});
}

// ---- Loading ----
TEST_F(PointSteps, APlaceOnACurveOpensByWhereItLies) {
    // The same kind of point opens in three ways: at the end, at the middle, which is a control
    // point of a line, and anywhere else. On the line of 8 the places are x = 8, 4 and 2.4.
    const std::tuple<const char*, double, UI_POINT_base_method_t> rows[] = {
        {"line", 1, UI_POINT_END_PT}, {"line", 0.5, UI_POINT_CONTROL_PT}, {"line", 0.3, UI_POINT_ON_CURVE_PT}};
    for (const auto& [curve, parameter, method] : rows) {
        load(smart(POINT_on_curve_parms{own(curve), constant(parameter)}));
        EXPECT_EQ(frame.method, method);
        EXPECT_THAT(result(), IsAt(8 * parameter, 0, 0));
    }
}

TEST_F(PointSteps, TheMiddleOfARoundEdgeIsNoControlPoint) {
    make("Cylinder", {}, {{"diameter", 2}, {"height", 1}}, "Pin");
    ASSERT_EQ(UPDATE_do_update(), 0);
    // Half of a closed circle's parameter, where a line would have opened as a control point.
    load(smart(POINT_on_curve_parms{own("Pin side / top"), constant(0.5)}));
    EXPECT_EQ(frame.method, UI_POINT_ON_CURVE_PT);
}

TEST_F(PointSteps, APlainParameterIsConvertedToAPercentageThatFollowsIt) {
    const tag_t share = EXP_create(part, "share", "0.25")->tag();
    const UI_script user{message("references the original expression share.", "")};
    load(smart(POINT_on_curve_parms{own("line"), smart(SCALAR_exp_parms{share})}));
    // The field wants a percentage and the scalar holds a fraction, so a new expression multiplies
    // it. It refers to the old one, which keeps driving it, and that one is remembered in
    // loaded_parm_exp.
    EXPECT_EQ(formula(frame.parm_exp), "share * 100");
    EXPECT_EQ(frame.loaded_parm_exp, share);
    EXPECT_THAT(result(), IsAt(2, 0, 0));
}

TEST_F(PointSteps, ConstantCoordinatesGetExpressionsUnlessThePointIsTakenAsItIs) {
    const tag_t point = smart(POINT_three_scalars_parms{{constant(1.5), constant(2), constant(3)}});
    load(point);
    EXPECT_EQ(frame.method, UI_POINT_CURSOR_PT);
    EXPECT_EQ(formula(frame.coord_field_exp[0]), "1.50000000000");
    EXPECT_THAT(OM_ask_user_name(frame.coord_field_exp[2]), EndsWith("_z"));

    // Once it is no longer internal and the frame doesn't want a smart cursor point, the point is
    // picked as an existing one instead of being taken apart into coordinates.
    SO_set_internal(point, false);
    frame.cursor_smart_point = false;
    load(point);
    EXPECT_THAT(std::tie(frame.method, frame.pt_tag, frame.picked_object),
                FieldsAre(UI_POINT_EXISTING_PT, point, point));
}

TEST_F(PointSteps, APointBlockShowsWhatItHasNoFieldsForAsConstructed) {
    frame.in_point_block = true;
    load(smart(POINT_between_points_parms{own("A"), own("B"), constant(0.25)}));
    EXPECT_EQ(frame.method, UI_POINT_CONSTRUCTED_PT);
    // A quarter of the way from (1, 2, 3) to (5, 2, 11).
    EXPECT_THAT(result(), IsAt(2, 2, 5));
}

// ---- On a drawing ----
class PointStepsOnASheet : public PointSteps {
protected:
    PointStepsOnASheet() { DWG_display_drawing(drawing); }

    // The sight is centred on the model's origin, so this lands at on_sheet and a place goes to
    // on_sheet plus twice its coordinates along the view's axes.
    tag_t add_view(const char* name, const QDS::Math::Matrix3& axes, const Point3& on_sheet) const {
        const tag_t view = DWG_add_member_view(drawing, name, axes, 2, on_sheet);
        DSS_view_s sight = DSS_VIEW_ask(view);
        sight.centre = {};
        DSS_VIEW_change(view, sight);
        return view;
    }

    // Must stay before the two views: members are initialised in the order they are declared, and
    // add_view needs the drawing.
    const tag_t drawing = DWG_create_drawing(part, "Sheet", 400, 300);
    const tag_t front = add_view("Front", {{1, 0, 0}, {0, 0, 1}, {0, -1, 0}}, {100, 100, 0});
    const tag_t top = add_view("Top", {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {100, 200, 0});
};

TEST_F(PointStepsOnASheet, APointOfAViewOpensByItsMethodInTheModel) {
    const tag_t in_model = smart(POINT_on_curve_parms{own("above"), constant(1)});
    const tag_t point = POINT_extract_view(part, front, SO_after_modeling, in_model);
    load(point);
    // What is loaded is the model's own curve and method; the point stays the one on the sheet,
    // and its view is kept for the result.
    EXPECT_THAT(std::tie(frame.method, frame.picked_object, frame.point_tag, frame.result_view),
                FieldsAre(UI_POINT_END_PT, own("above"), point, front));
    EXPECT_EQ(POINT_GetView(frame.pt_tag), front);
    // The curve ends at (5, 1, 2). In this view x goes right, z up and -y towards the viewer, at
    // scale 2: 100 + 10, 100 + 4, and -2.
    EXPECT_THAT(result(), IsAt(110, 104, -2));
}

TEST_F(PointStepsOnASheet, TheCurveOfAnOffsetMustBePickedInTheViewOfItsBase) {
    frame.pt_tag = frame.picked_object = own("A");
    // Base and curve count as picked in one view here; below only the curve's changes, and that
    // alone makes the step fail.
    frame.base_pick_vseq = frame.curve_pick_vseq = DSS_VIEW_ask_active_vseq_of_tag(front);
    EXPECT_EQ(UI_POINT__set_offset_curve(&frame, own("line")), UI_POINT_DONE);

    frame.curve_pick_vseq = DSS_VIEW_ask_active_vseq_of_tag(top);
    const UI_script user{message("Point and curve must be in the same view.")};
    EXPECT_EQ(UI_POINT__set_offset_curve(&frame, own("line")), UI_POINT_CONTINUE);
    EXPECT_EQ(frame.state, UI_POINT_PICK_FAILED);
}

TEST_F(PointStepsOnASheet, AClickedPlaceIsMarkedOnTheSheetAndAPickedOneInTheModel) {
    const tag_t sheet = DWG_ask_drawing_view(drawing);
    const auto marked_in = [this] {
        Point3 place{30, 30, 0};
        // Old marks are erased first, so the last primitive is the one this call has drawn.
        DSS_TEMP_erase();
        UI_POINT__display_temp_pt(&frame, &place);
        return DSS_ask_picture().back().view;
    };
    frame.selection_view = sheet;
    // Without a picked object the place is one of the sheet, so the mark belongs to the sheet's
    // view; with one it is a place in the model and has no view of its own.
    EXPECT_EQ(marked_in(), sheet);
    frame.picked_object = own("line");
    EXPECT_EQ(marked_in(), NULL_TAG);
    cu0008(CU_on_drawing);
    frame.map_view = front;
    EXPECT_EQ(marked_in(), sheet) << "it is mapped onto that";
}

// ---- Objects of an analysis ----
using QDS::Geometry::GeomFunctionsFactory;

// Takes down what it is asked to make and reports success without making a point, so tests can
// tell which handler was called, with which method and objects, and in what order.
template <class Interface> struct Recording : Interface {
    bool MakePoint(int method, UI_POINT_frame_s*, tag_t object, tag_t second, int*) override {
        asked.emplace_back(method, object, second);
        return true;
    }
    std::vector<std::tuple<int, tag_t, tag_t>> asked;
};

class PointStepsOfAnAnalysis : public PointSteps {
protected:
    PointStepsOfAnAnalysis() {
        // Handlers are found by kind, so the two curves are given the kinds of an edge and a face;
        // their real shapes stay as they are.
        RM_facts(edge).kind = {RM_cae_geometry, RM_cae_edge};
        RM_facts(face).kind = {RM_cae_geometry, RM_cae_face};
        GeomFunctionsFactory::RegisterEdgeHandler(RM_cae_geometry, RM_cae_edge, &edges);
        GeomFunctionsFactory::RegisterFaceHandler(RM_cae_geometry, RM_cae_face, &faces);
    }

    const tag_t edge = own("beside"), face = own("ellipse");
    // Deliberately differs from the curve it answers for, which is 8 long at y = 3. A result that
    // fits ten on the axis can only have come from here.
    struct : Recording<QDS::Geometry::IEdgeHandler> {  // ten long, on the X axis
        Kind GetKind(tag_t) const override { return line; }
        Point3 GetMiddle(tag_t) const override { return {5, 0, 0}; }
        double GetLength(tag_t) const override { return 10; }
        Point3 Evaluate(tag_t, double parameter) const override { return {10 * parameter, 0, 0}; }
        QDS::Math::Vector3 GetTangent(tag_t, double) const override { return {1, 0, 0}; }
        double GetParameter(tag_t, const Point3& place, tag_t) const override { return place.x / 10; }
        // Sense and distance are kept as one signed number.
        void MakeOffsetPoint(UI_POINT_frame_s*, int sense, double distance, double, int*) override {
            way = sense * distance;
        }
        double way = 0;
    } edges;
    struct : Recording<QDS::Geometry::IFaceHandler> {
        Kind GetKind(tag_t) const override { return plane; }
    } faces;
};

TEST_F(PointStepsOfAnAnalysis, TheHandlerFindsThePlaceAndMakesThePoint) {
    pick("beside", {2, 7, 0});
    ASSERT_EQ(UI_POINT__on_curve_selection(&frame), UI_POINT_DONE);
    // From the handler's x / 10. The curve itself would have given 2 / 8 = 0.25.
    EXPECT_EQ(frame.parms[0], 0.2);
    EXPECT_THAT(frame.point, IsAt(2, 0, 0));
    // Nothing is picked anew: the step uses the edge that is still in the frame, so a second
    // request for it is recorded.
    UI_POINT__angle_data_input(&frame);
    EXPECT_THAT(edges.asked, ElementsAre(FieldsAre(UI_POINT_ON_CURVE_PT, edge, NULL_TAG),
                                         FieldsAre(UI_POINT_ANGLE_PT, edge, NULL_TAG)));

    frame.pt_tag = own("A");
    // The earlier pick at x = 2 is still in the frame and lies before this place, so the sense is
    // -1. Thirty percent of the length of ten makes it -3.
    frame.point = {4, 1, 0};
    frame.offset_method = UI_POINT_CURVE_OFFSET;
    frame.curve_offset_kind = UI_POINT_OFFSET_BY_PERCENT;
    frame.curve_percent = 30;
    ASSERT_EQ(UI_POINT__curve_offset_selection(&frame), UI_POINT_DONE);
    EXPECT_DOUBLE_EQ(edges.way, -3);
}

TEST_F(PointStepsOfAnAnalysis, TheHandlerOfAFaceIntersectsBeforeThatOfAnEdge) {
    // The plain line has no handler, so the edge's is asked; when the first object is the face,
    // its own comes before that.
    for (const tag_t first : {own("line"), face}) {
        frame.picked_object = first;
        frame.picked_object2 = edge;
        EXPECT_EQ(UI_POINT__intersection(&frame), UI_POINT_DONE);
    }
    // Uses the face and edge that the last round left in the frame.
    EXPECT_EQ(UI_POINT__project_point(&frame), UI_POINT_DONE);
    EXPECT_THAT(edges.asked, ElementsAre(FieldsAre(UI_POINT_INTERSECT_PT, own("line"), edge)));
    EXPECT_THAT(faces.asked,
                ElementsAre(FieldsAre(UI_POINT_INTERSECT_PT, face, edge), FieldsAre(UI_POINT_PROJECT_PT, face, edge)));
}

TEST_F(PointStepsOfAnAnalysis, APointOpensByWhatItsHandlerTells) {
    struct : Recording<QDS::Geometry::IPointHandler> {
        int GetType(tag_t) const override { return type; }
        std::vector<tag_t> GetParents(tag_t) const override { return parents; }
        // Stands for one parameter on a curve as well as for the two on a face.
        std::vector<tag_t> GetScalars(tag_t) const override { return {half, half}; }
        int type = POINT_OTHER;
        std::vector<tag_t> parents;
        tag_t half = NULL_TAG;
    } points;
    points.half = constant(0.5);
    GeomFunctionsFactory::RegisterPointHandler(own("A"), &points);
    // Each row gives what the handler tells about the point, then the method and objects it has to
    // open with. The curve's scalar of 0.5 on a straight edge makes a control point. Edge and face
    // come back in the other order, because the face is the first object of an intersection.
    const struct {
        int type;
        std::vector<tag_t> parents;
        UI_POINT_base_method_t method;
        tag_t first, second;
    } rows[] = {{POINT_ON_CURVE, {edge}, UI_POINT_CONTROL_PT, edge, NULL_TAG},
                {POINT_ON_SURFACE, {face}, UI_POINT_ON_SURFACE_PT, face, NULL_TAG},
                {POINT_AT_ANGLE, {edge}, UI_POINT_ANGLE_PT, edge, NULL_TAG},
                {POINT_SURFACE_CURVE, {edge, face}, UI_POINT_INTERSECT_PT, face, edge},
                {POINT_OTHER, {face, own("B")}, UI_POINT_PROJECT_PT, face, own("B")}};
    for (const auto& row : rows) {
        points.type = row.type;
        points.parents = row.parents;
        // The handler outlasts the rows, so its record is emptied for each one to compare a single
        // request.
        points.asked.clear();
        load(own("A"));
        EXPECT_EQ(frame.method, row.method);
        EXPECT_THAT(points.asked, ElementsAre(FieldsAre(row.method, row.first, row.second)));
    }
}

}  // namespace
