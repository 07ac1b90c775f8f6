// The steps, and the loading of a point, where the dialog doesn't lead.
#include "qdutilsint/point/steps.h"

#include "corebase/error.h"
#include "modelstore/collector.h"
#include "modelstore/object_facts.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "spacework/section.h"
#include "tests/point/shapes.h"
#include "tests/support/script.h"
#include "viewkit/dss_prim.h"
#include "widgetry/mt.h"

using namespace testing;

namespace {

class PointSteps : public PointShapes {
protected:
    PointSteps() { frame.selection = &selection; }
    ~PointSteps() override { SEL_free_list(&selection.selected); }

    template <class Method> tag_t smart(Method method) {
        tag_t made = NULL_TAG;
        EXPECT_EQ(SO_create(part, method, SO_within_modeling, &made), 0);
        return made;
    }
    tag_t constant(double value) {
        tag_t made = NULL_TAG;
        EXPECT_EQ(SO_create_fixed(part, value, &made), 0);
        return made;
    }
    void load(tag_t point) {
        frame.point_tag = point;
        UI_POINT__get_point_data(&frame, &frame);
        EXPECT_EQ(frame.update_option, SO_after_modeling);
    }
    void pick(const std::string& name, const Point3& at) {
        SEL_add_tag_to_list(&selection.selected, own(name));
        frame.pick_point = at;
    }
    static UI_script::Act message(std::string text, const char* title = "Message") {
        return {title, {[=] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); }, "press OK"}};
    }
    static std::string formula(tag_t expression) { return TAG_ask<QDS::EXP_generic>(expression)->GetFormula(); }

    QDUI_selection_s selection;
};

TEST_F(PointSteps, APickThatIsAllButAtTheEndGivesTheEnd) {
    frame.method = UI_POINT_ON_CURVE_PT;
    pick("line", {8 * 0.99999999999, 0, 0});
    EXPECT_EQ(UI_POINT__on_curve_selection(&frame), UI_POINT_DONE);
    EXPECT_EQ(frame.parms[0], 1);
    EXPECT_EQ(frame.state, UI_POINT_AWAITS_CURVE_PARM);
    EXPECT_EQ(frame.pt_tag, NULL_TAG);
}

TEST_F(PointSteps, ASectionIsOneCurveUnlessItHasSeveralLoops) {
    frame.picked_object = smart(SC_section_parms{{{own("line"), own("upright")}}, 0.01});
    frame.pick_point = {8, 3, 0};
    const std::size_t before = count_members();
    EXPECT_EQ(UI_POINT__on_curve_section_selection(&frame), UI_POINT_DONE);
    EXPECT_THAT(frame.point, IsAt(8, 3, 0));
    EXPECT_EQ(count_members(), before);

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
    EXPECT_TRUE(is_valid({top, bottom, side}));
    const UI_script user{message("multiple disconnected faces"), message("multiple disconnected faces")};
    EXPECT_FALSE(is_valid({top, bottom}));
    EXPECT_FALSE(is_valid({top, own("plane")}));
}

TEST_F(PointSteps, WithIntentThePointGoesWhenItsSectionIsNoLongerOneLoop) {
    frame.picked_object = QDS::SC_create_collector(part, {own("plane")});
    frame.picked_object2 = smart(SC_section_parms{{{own("needle")}}, 0.01});
    ASSERT_EQ(UI_POINT__intersect_2nd_selection_intent(&frame), UI_POINT_DONE);
    EXPECT_THAT(result(), IsAt(1, 1, 4));

    std::vector<tag_t> told;
    frame.status_cb = [&](auto*, tag_t point) { told.push_back(point); };
    frame.picked_object2 = smart(SC_section_parms{{{own("needle"), own("beside")}}, 0.01});
    const UI_script user{message("multiple loops")};
    EXPECT_EQ(UI_POINT__intersect_2nd_selection_intent(&frame), UI_POINT_CONTINUE);
    EXPECT_THAT(told, ElementsAre(NULL_TAG));
}

TEST_F(PointSteps, OnlyBoundedGridsGivePointsAndMeshesGiveFixedOnes) {
    selection.gesture.snap = {INFER_PT_grid, {own("plane")}, {1, 2, 4}};
    RM_facts(own("plane")).kind = RM_kind_s{RM_grid, 7};
    EXPECT_EQ(UI_POINT__toolbar_infer_selection(&frame), UI_POINT_CONTINUE);
    RM_facts(own("plane")).kind = RM_kind_s{RM_grid, 8};
    ASSERT_EQ(UI_POINT__toolbar_infer_selection(&frame), UI_POINT_DONE);
    EXPECT_THAT(result(), IsAt(1, 2, 4));
    EXPECT_TRUE(SO_is_so(frame.pt_tag));

    selection.gesture.snap = {INFER_PT_end, {own("line")}, {8, 0, 0}};
    RM_facts(own("line")).kind = RM_kind_s{RM_mesh_body, 0};
    ASSERT_EQ(UI_POINT__toolbar_infer_selection(&frame), UI_POINT_DONE);
    EXPECT_THAT(result(), IsAt(8, 0, 0));
    EXPECT_FALSE(SO_is_so(frame.pt_tag));
}

TEST_F(PointSteps, ACurveOffsetShowsWhereItGoesAndTakingItOffGivesTheBaseAgain) {
    const auto count_drawn = [](DSS_primitive_s::Kind kind) {
        return std::ranges::count_if(DSS_ask_picture(), [=](auto& it) { return it.kind == kind && !it.object; });
    };
    frame.pt_tag = frame.picked_object = own("A");
    frame.point = {1, 2, 3};
    frame.offset_method = UI_POINT_CURVE_OFFSET;
    frame.curve_offset_kind = UI_POINT_OFFSET_BY_PERCENT;
    frame.curve_percent = 50;
    pick("line", {7, 0, 0});
    ASSERT_EQ(UI_POINT__curve_offset_selection(&frame), UI_POINT_DONE);
    EXPECT_THAT(result(), IsAt(5, 0, 0));
    EXPECT_EQ(count_drawn(DSS_primitive_s::arrow), 1);

    frame.no_vector_display = true;
    frame.pick_point = {0, 0, 0};
    UI_POINT__set_offset_curve(&frame, own("line"));
    EXPECT_EQ(frame.curve_sense, -1);
    EXPECT_EQ(count_drawn(DSS_primitive_s::arrow), 0);
    EXPECT_EQ(count_drawn(DSS_primitive_s::marker), 1);

    frame.offset_method = UI_POINT_NO_OFFSET;
    UI_POINT__offset_mode_change(&frame);
    EXPECT_THAT(std::tie(frame.pt_tag, frame.offset_base, frame.state),
                FieldsAre(own("A"), NULL_TAG, UI_POINT_COMPLETE));
}

TEST_F(PointSteps, CoordinateFieldsGetExpressionsOnceAndOnlyWhileTheDialogWaits) {
    double values[] = {5e-11, 2, 3};
    UI_POINT__set_input_coord_values(&frame, 3, values);
    EXPECT_EQ(frame.coord_texts[0], "0.00000000000");
    UI_POINT__get_coord_input_values(&frame);
    EXPECT_EQ(frame.coord_field_exp[0], NULL_TAG);

    const auto read = [this](DLG_cb_data_s* dialog, auto*) {
        frame.dialog_data = dialog;
        UI_POINT__get_coord_input_values(&frame);
        const tag_t x = frame.coord_field_exp[0];
        frame.coord_texts[0] = "1+1";
        UI_POINT__get_coord_input_values(&frame);
        EXPECT_EQ(formula(x), "1+1");
        frame.coord_texts[0] = "1+";
        EXPECT_THROW(UI_POINT__get_coord_input_values(&frame), QDS::Error::Exception);
        frame.state = UI_POINT_COMPLETE;
        EXPECT_NO_THROW(UI_POINT__get_coord_input_values(&frame));
    };
    const UI_script user{{"Host", {"press OK"}}};
    mtDialogExtended("", "Host", {{MT_START_CB, read}});
}

// ---- Loading ----
TEST_F(PointSteps, APlaceOnACurveOpensByWhereItLies) {
    const std::tuple<const char*, double, UI_POINT_base_method_t> rows[] = {
        {"line", 1, UI_POINT_END_PT}, {"line", 0.5, UI_POINT_CONTROL_PT}, {"line", 0.3, UI_POINT_ON_CURVE_PT}};
    for (const auto& [curve, parameter, method] : rows) {
        load(smart(POINT_on_curve_parms{own(curve), constant(parameter)}));
        EXPECT_EQ(frame.method, method);
        EXPECT_THAT(result(), IsAt(8 * parameter, 0, 0));
    }
}

TEST_F(PointSteps, APlainParameterIsConvertedToAPercentageThatFollowsIt) {
    const tag_t share = EXP_create(part, "share", "0.25")->tag();
    const UI_script user{message("references the original expression share.", "")};
    load(smart(POINT_on_curve_parms{own("line"), smart(SCALAR_exp_parms{share})}));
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
    EXPECT_THAT(result(), IsAt(2, 2, 5));
}

}  // namespace
