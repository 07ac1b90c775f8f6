// The library's side, as a dialog drives it: menus, what picks count as, what is refused, what an edit finds.
#include "featurecore/datum_csys.h"
#include "featureops/modl.h"
#include "modelstore/exp.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_facts.h"
#include "numerix/wcs.h"
#include "scriptrec/xforms.h"
#include "spacework/geom_functions.h"
#include "spacework/xform_methods.h"
#include "tests/csys/scene.h"
#include "tests/support/automation.h"
#include "tests/support/checks.h"
#include "viewkit/dss_prim.h"

using namespace QDS;
using testing::ElementsAre;
using Type = UI_XFORM_constraint_t;
using State = UI_XFORM_csys_cond_t;

namespace {

using CsysFrame = Driven;

// Stands for a field of the dialog and keeps the text as it was set. The value comes from atof,
// which stops at the first character that is no part of a number: "90 +" gives 90 and a name gives
// 0, so only the text shows that a formula is malformed.
struct Field final : UI_XFORM_field {
    std::string text = "0";
    std::string AskText() const override { return text; }
    double AskValue() const override { return std::atof(text.c_str()); }
    void SetText(const std::string& formula) override { text = formula; }
};

// ---- Menus ----
TEST_F(CsysFrame, MenusFollowTheOptionsAndThePart) {
    // Builds the menu anew and copies its numbers as ints for comparison. The options set below
    // add up, as each check starts from the state that the one before it left.
    const auto menu = [&] {
        UI_XFORM__configure_menu(frame);
        return std::vector<int>(frame->menu_methods.begin(), frame->menu_methods.end());
    };
    EXPECT_THAT(menu(), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 16, 12, 13, 14, 15, 17, 18));
    EXPECT_EQ(UI_XFORM_ask_method(frame), UI_XFORM_METHOD_Dynamic);

    // A caller's own list keeps its order and loses what isn't available: 19 falls out here, which
    // leaves 12, 1, 2.
    const int own[] = {19, 12, 1, 2}, excluded[] = {3};
    frame->options.menu_methods = own;
    frame->options.num_menu_methods = 4;
    EXPECT_THAT(menu(), ElementsAre(12, 1, 2));
    EXPECT_EQ(frame->menu_bitmaps[0], "csys_threeplanes");
    frame->options.excluded_methods = &own[1];
    frame->options.num_excluded_methods = 1;
    EXPECT_THAT(menu(), ElementsAre(1, 2));
    // A count of one leaves just 19, which is dropped, and the standard list takes the place of
    // the empty one. Out of that goes 3 by exclusion, while 1, 17 and 18 go because of plane_only.
    frame->options.num_menu_methods = 1;  // none that is available
    frame->options.excluded_methods = excluded;
    frame->options.plane_only = true;
    EXPECT_THAT(menu(), ElementsAre(0, 2, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16));

    frame->options.num_menu_methods = frame->options.num_excluded_methods = 0;
    frame->block_mode = false;
    // Withholding Dynamic removes 0, and outside block mode 19 and 20 are available. plane_only is
    // still set, yet 1 is back.
    frame->withhold_dynamic = true;
    EXPECT_THAT(menu(), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 16, 12, 13, 14, 15, 19, 20));
    // A simulation part has a list of its own, in which 0 stands although Dynamic is still
    // withheld.
    PART_facts(part).kind = PART_kind::simulation;
    EXPECT_THAT(menu(), ElementsAre(0, 1, 2, 4, 5, 6, 8, 10, 12, 15, 13, 14, 17, 18, 19, 20));

    UI_XFORM__set_base_mode(frame, UI_XFORM_METHOD_XY);
    EXPECT_EQ(UI_XFORM_ask_method(frame), UI_XFORM_METHOD_Inferred);
    UI_XFORM_set_method(frame, UI_XFORM_METHOD_XY);
    // The last two assertions are range checks: a method must lie below UI_XFORM_NUM_METHODS and a
    // slot below 3, so both calls here pass the first number that is too large.
    UI_XFORM__ask_base_method(UI_XFORM_NUM_METHODS);
    UI_XFORM__add_constraint(frame, Type::point, objects["o"], 3);
    EXPECT_THAT(take_assertions(), ElementsAre("FALSE", "index < UI_XFORM_NUM_METHODS", "index < 3"));
}

// ---- Constraints ----
TEST_F(CsysFrame, EvaluationsSayWhatComesNext) {
    using enum UI_XFORM_constraint_t;
    // Slots left out of a row are value-initialised, and the loop skips them as none. The expected
    // text is four prompts joined by bars: "||Specify a third point|" says that only the frame's
    // own prompt is set, while the classic evaluation puts that text into the prompt area, after
    // the last bar.
    const struct {
        UI_XFORM_base_method_t method;
        std::array<Type, 3> slots;
        const char *in_blocks, *classic;  // point prompt | vector prompt | prompt | prompt area; null: complete
    } cases[] = {
        {UI_XFORM_METHOD_OriginXY, {point}, "Specify the X-axis point|||", "Specify the X-axis point|||"},
        {UI_XFORM_METHOD_OriginXY, {point, point}, "Specify the Y-axis point|||", "Specify the Y-axis point|||"},
        {UI_XFORM_METHOD_Inferred, {point, point}, "||Specify a third point|", "|||Specify a third point"},
        {UI_XFORM_METHOD_ZXOrigin, {point}, "|||", "|Specify Z-axis||"},
        {UI_XFORM_METHOD_ZXOrigin, {point, vector}, "|Specify Y-axis||", "|Specify X-axis||Select another point"},
        {UI_XFORM_METHOD_XYOrigin, {vector, vector}, "|||", nullptr},
        {UI_XFORM_METHOD_ZYOrigin, {line, line}, nullptr, "Specify CSYS origin|||"},
        {UI_XFORM_METHOD_Inferred, {line, none, point}, "||Select another edge or curve|", "|||Select another point"},
        {UI_XFORM_METHOD_PlaneXPoint, {plane, vector}, "|||", "Specify point to project as origin|||"},
        {UI_XFORM_METHOD_PlaneVector, {vector, planar_face}, nullptr, nullptr},
        {UI_XFORM_METHOD_PlaneVector, {vector}, "|||Select a planar object", "|||Select a planar object"},
        {UI_XFORM_METHOD_ThreePlanes,
         {plane, none, plane},
         "||Select third planar object (intersection defines CSYS origin)|",
         "|||Select third planar object (intersection will define CSYS origin)"},
        {UI_XFORM_METHOD_EulerTaitBryanAngles, {reference_csys}, "|||", nullptr},
        {UI_XFORM_METHOD_Dynamic, {dynamic_csys}, nullptr, "|||"},
        {UI_XFORM_METHOD_Inferred, {reference_csys, point, point}, nullptr, nullptr},
        {UI_XFORM_METHOD_Inferred, {point, line, vector}, "|||", "|||"}};
    for (const auto& [method, slots, in_blocks, classic] : cases)
        for (const bool blocks : {true, false}) {
            begin(method);
            // Both are cleared by hand, as text from the row before would otherwise turn up in
            // what is said.
            frame->prompt.clear();
            mtClearPromptArea();
            // The objects are NULL_TAG throughout, so the outcome rests on the method, the types
            // and their slots alone.
            for (int slot = 0; slot < 3; ++slot)
                if (slots[slot] != none) UI_XFORM__add_constraint(frame, slots[slot], NULL_TAG, slot);
            const State state = (blocks ? UI_XFORM__evaluate_block_constraints : UI_XFORM__evaluate_constraints)(frame);
            const std::string said =
                frame->point_prompt + "|" + frame->vector_prompt + "|" + frame->prompt + "|" + MT_ask_prompt_area();
            const char* expected = blocks ? in_blocks : classic;
            EXPECT_EQ(state == State::complete ? "complete" : said, expected ? expected : "complete") << method;
        }
}

TEST_F(CsysFrame, PicksThatDefineNothingAreRefusedAndLeaveTheirSlotEmpty) {
    const struct {
        UI_XFORM_base_method_t method;
        std::vector<const char*> picks;  // the last is refused
        const char* message;
    } cases[] = {{UI_XFORM_METHOD_Inferred, {"o", "twin"}, "Coincident points selected."},
                 {UI_XFORM_METHOD_Inferred, {"o", "onx", "behind"}, "Colinear points selected."},
                 {UI_XFORM_METHOD_Inferred, {"lx", "beside"}, "Parallel edge/curves are selected."},
                 {UI_XFORM_METHOD_Inferred, {"pz", "pz2"}, "Parallel planes are selected."},
                 {UI_XFORM_METHOD_Inferred, {"px", "py", "diagonal"}, "No intersection found."},
                 {UI_XFORM_METHOD_Inferred, {"o", "pz"}, "The selected constraint is not valid or supported."},
                 {UI_XFORM_METHOD_Inferred, {"px", "py", "lx"}, "The selected constraint is not valid or supported."},
                 {UI_XFORM_METHOD_PlaneXPoint, {"lx"}, "The selected constraint is not valid or supported."}};
    for (const auto& [method, picks, text] : cases) {
        begin(method);
        // The picks before the last must be accepted, each in the slot of its index. For o, onx,
        // behind last is 2: slots 0 and 1 are filled, and the third point is refused because it
        // lies on their line.
        const int last = std::ssize(picks) - 1;
        for (int slot = 0; slot < last; ++slot) ASSERT_TRUE(pick(picks[slot], slot));
        const UI_script user{message(text)};
        EXPECT_FALSE(pick(picks[last], last));
        EXPECT_EQ(frame->num_constraints, last) << text;
    }
}

TEST_F(CsysFrame, VectorsAreHeldAgainstPlanesAndEachOther) {
    // The plane pz lies at height 30. in_plane runs within it, over_it one above it in the
    // opposite direction, and normal stands on it.
    const tag_t in_plane = vector({0, 0, 30}, X), over_it = vector({0, 0, 31}, -X), normal = vector({}, -Z);
    const struct {
        UI_XFORM_base_method_t method;
        tag_t vector;
        const char* message;
    } cases[] = {
        {UI_XFORM_METHOD_PlaneVector, in_plane, "No intersection found. Vector is on plane/face."},
        {UI_XFORM_METHOD_PlaneVector, over_it, "No intersection found. Vector is parallel to plane/face."},
        {UI_XFORM_METHOD_PlaneVector, normal, "The vector and the normal direction of the plane are coincident."},
        {UI_XFORM_METHOD_PlaneYaxisPoint, normal, "Y-axis on Plane: The vector and the normal"}};
    for (const auto& [method, direction, text] : cases) {
        begin(method);
        ASSERT_TRUE(pick("pz", 0));
        const UI_script user{message(text)};
        EXPECT_FALSE(UI_XFORM__process_vector_block(frame, direction, 1));
        EXPECT_EQ(frame->num_constraints, 1);
    }
    // Three refusals follow, with the messages in their order: twice a plane against a vector that
    // was given before it, then two vectors against each other.
    const UI_script user{message("Plane for Z-axis: The vector"), message("Vector is on plane"),
                         message("Parallel vectors")};
    begin(UI_XFORM_METHOD_PlaneXPoint);
    ASSERT_TRUE(UI_XFORM__process_vector_block(frame, normal, 1));
    EXPECT_FALSE(UI_XFORM_ProcessPlaneBlock(frame, objects["pz"], 0, UI_XFORM_METHOD_PlaneXPoint));
    // The refused plane leaves slot 0 empty, and the vector given before it stays in slot 1.
    EXPECT_THAT(frame->constraint_types, ElementsAre(Type::none, Type::vector, Type::none));
    begin(UI_XFORM_METHOD_PlaneVector);
    ASSERT_TRUE(UI_XFORM__process_vector_block(frame, in_plane, 1));
    EXPECT_FALSE(pick("pz", 0));
    begin(UI_XFORM_METHOD_XY);
    ASSERT_TRUE(UI_XFORM__process_vector_block(frame, in_plane, 0));
    // X and -X count as parallel, as the opposite sense gives no second axis.
    EXPECT_FALSE(UI_XFORM__process_vector_block(frame, over_it, 1));
}

TEST_F(CsysFrame, ADrawnVectorGoesWithItsSlotOrTheFrame) {
    const auto count_arrows = [] {
        return std::ranges::count(DSS_ask_picture(), DSS_primitive_s::arrow, &DSS_primitive_s::kind);
    };
    const tag_t along_x = vector({0, 0, 30}, X);
    begin(UI_XFORM_METHOD_Inferred);
    ASSERT_TRUE(UI_XFORM__process_vector_block(frame, along_x, 0));
    EXPECT_EQ(count_arrows(), 1);
    // Beginning again empties the slots, and the arrow must go with its slot.
    begin(UI_XFORM_METHOD_Inferred);
    EXPECT_EQ(count_arrows(), 0);

    // A second frame is set up by hand: opened, initialised, given its menu and then its method.
    // Freeing it unfinished must take its arrow out of the picture too.
    UI_XFORM_frame_s* cancelled = UI_XFORM__open_frame(1);
    UI_XFORM__init_frame_data(cancelled);
    UI_XFORM__configure_menu(cancelled);
    UI_XFORM__set_base_mode(cancelled, UI_XFORM_METHOD_Inferred);
    ASSERT_TRUE(UI_XFORM__process_vector_block(cancelled, along_x, 0));
    EXPECT_EQ(count_arrows(), 1);
    UI_XFORM_free(cancelled);
    EXPECT_EQ(count_arrows(), 0);
}

// ---- Picks ----
TEST_F(CsysFrame, WhereALineIsPickedMakesItAPointOrGivesItsSense) {
    begin(UI_XFORM_METHOD_Inferred);
    // This is an end of lx. Picked there, the line counts as a point under Inferred, whereas
    // Point, Perpendicular Curve keeps it a line.
    ASSERT_TRUE(pick("lx", 0, Point3{10, 10, 30}));
    EXPECT_EQ(ES_ask_coordinates_of_point(frame->constraint_objects[0]), (Point3{10, 10, 30}));
    begin(UI_XFORM_METHOD_PointCurve);
    ASSERT_TRUE(pick("lx", 0, Point3{10, 10, 30}));
    EXPECT_EQ(frame->constraint_types[0], Type::line);

    begin(UI_XFORM_METHOD_Inferred);
    // A spline through points in a row counts as a line. Each direction runs towards the end
    // nearer to the pick: lx spans y from -40 to 10, so a pick at -20 gives -Y, and x = -30
    // between 0 and -50 gives -X. The origin is where the two meet when extended.
    add("straight", Zelt::spline({{0, 20, 30}, {-20, 20, 30}, {-50, 20, 30}}));
    ASSERT_TRUE(pick("lx", 0, Point3{10, -20, 30}) && pick("straight", 1, Point3{-30, 20, 30}));
    EXPECT_THAT(result(), IsAt(target.origin, -Y, -X));
    EXPECT_EQ(MT_ask_status_area(), "Inferred - CSYS through X,Y direction");
    EXPECT_EQ(frame->prompt, "Choose OK to create the coordinate system");
}

TEST_F(CsysFrame, InferredMakesItAnewWithEachPickAndTellsOfEach) {
    std::vector<bool> told;
    // Notes at each call whether there is a transform just then, as a tag turns into true unless
    // it is null.
    frame->csys_callback = [&](UI_XFORM_frame_s*, tag_t) { told.push_back(frame->xform); };
    begin(UI_XFORM_METHOD_Inferred);
    ASSERT_TRUE(pick("px", 0));
    const tag_t first = frame->xform;
    ASSERT_TRUE(pick("py", 1) && pick("pz", 2));
    // One plane alone defines a system, two don't and three do. The pick that leaves nothing
    // defined is told of as well.
    EXPECT_THAT(told, ElementsAre(true, false, true));
    EXPECT_TRUE(UPDATE_is_entity_logged_to_delete(first));
    UI_XFORM__process_deselection(frame, objects["py"]);
    EXPECT_EQ(frame->xform, NULL_TAG);

    // Passing for a dimension, the ring is taken as an object with a system of its own. It clears
    // the planes out of the slots and goes into slot 0, though it was picked for slot 1.
    RM_facts(objects["ring"]).kind = {RM_dimension};
    ASSERT_TRUE(pick("ring", 1));
    EXPECT_THAT(frame->constraint_types, ElementsAre(Type::csys_object, Type::none, Type::none));
    EXPECT_THAT(result(), IsAt(target));
}

TEST_F(CsysFrame, AnOffsetPointFillsTheFieldsAlongTheReferencesAxes) {
    Field fields[3];
    frame->delta_fields = {&fields[0], &fields[1], &fields[2]};
    // The WCS has its axes along Z, X, Y. The point (10, 25, 30) lies (9, 23, 27) from its origin,
    // which reads 27, 9, 23 along those axes. From base at (10, 20, 0), with the axes Y, -X, Z,
    // the same point gives 5, 0, 30.
    wcs = {{1, 2, 3}, {Z, X, Y}};
    const std::pair<UI_XFORM_reference_t, std::string> cases[] = {
        {UI_XFORM_FROM_WCS, "27.000000 9.000000 23.000000"},
        {UI_XFORM_FROM_ABSOLUTE, "10.000000 25.000000 30.000000"},
        {UI_XFORM_FROM_SELECTED, "5.000000 0.000000 30.000000"}};
    for (const auto& [choice, texts] : cases) {
        begin(UI_XFORM_METHOD_OffsetCSYS);
        frame->offset_reference = choice;
        ASSERT_TRUE(pick("onx", 0));
        // Moves the point from slot 0 to slot 1, which frees slot 0 for the reference. Types and
        // objects have to move together, or slot 1 would have a type without its object.
        frame->constraint_types = {Type::none, Type::point};
        std::swap(frame->constraint_objects[0], frame->constraint_objects[1]);
        ASSERT_TRUE(pick("base", 0));
        EXPECT_EQ(fields[0].text + " " + fields[1].text + " " + fields[2].text, texts);
    }
    // This goes by the last row, where the reference was a picked one. The offset stands on an
    // intermediate system, whose parent is base.
    const tag_t referred = SO_ask_parms<XFORM_offset_xform_parms>(frame->xform)->csys;
    EXPECT_NE(referred, objects["base"]);
    EXPECT_EQ(RetrieveParentCSYSTEMOfIntermediateCSYSTEM(referred), objects["base"]);
}

TEST_F(CsysFrame, FiltersGoByMethodKindAndCaller) {
    MODL_create_body(part, "Pin", Zelt::cylinder(1, {}, 5, 9)->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto count_taken = [&](int subtype) {
        return std::ranges::count_if(RM_ask_entities_of_part(part), [&](const RM_entity* entity) {
            tag_t tag = entity->tag();
            return entity->GetType() == RM_solid && entity->GetSubtype() == subtype &&
                   UI_XFORM__block_sel_filter_cb(&tag, frame, nullptr);
        });
    };
    // A cylinder has two flat faces, a round one and two circular edges. Dynamic takes all three
    // faces, CSYS only two of them.
    EXPECT_EQ(count_taken(RM_face), 3);  // under Dynamic
    begin(UI_XFORM_METHOD_CSYS);
    EXPECT_EQ(count_taken(RM_face), 2);
    EXPECT_EQ(count_taken(RM_edge), 2);

    tag_t object = objects["base"];
    frame->options.csys_types = UI_XFORM_spherical;
    EXPECT_FALSE(UI_XFORM__block_sel_filter_cb(&object, frame, nullptr));
    // The caller's filter narrows what the method allows: no face passes and both edges do, which
    // makes 2.
    frame->options.filter_cb = [](tag_t*, int types[2], void*, QDUI_selection_s*) { return int{types[1] == RM_edge}; };
    EXPECT_EQ(count_taken(RM_face) + count_taken(RM_edge), 2);

    frame->options.filter_cb = nullptr;
    int types[] = {RM_datum_plane, 0};
    object = objects["pz"];
    // Nothing joins the plane to a system yet, so it stays as picked. Once a feature has both pz
    // and base as components, the callback puts base in place of the plane, tag and type alike.
    EXPECT_FALSE(UI_XFORM__promote_csys_cb(&object, types, frame, nullptr));
    FREC_edit_facts(FREC_ask_features_of_part(part)[0]->tag()).components = {object, objects["base"]};
    EXPECT_TRUE(UI_XFORM__promote_csys_cb(&object, types, frame, nullptr));
    EXPECT_EQ(object, objects["base"]);
    EXPECT_EQ(types[0], RM_csys);
}

TEST_F(CsysFrame, EdgesOfAnAnalysisAreKnownByTheirHandler) {
    // Describes a straight edge from (0, 0, 0) to (0, 100, 0), along which the share runs from 0
    // to 1. It is static because the registration isn't taken back here, and must not point to
    // something that has ended.
    static struct : Geometry::IEdgeHandler {
        Kind GetKind(tag_t) const override { return line; }
        Point3 GetMiddle(tag_t edge) const override { return Evaluate(edge, 0.5); }
        Point3 Evaluate(tag_t, double share) const override { return {0, 100 * share, 0}; }
        tag_t CreatePointAt(tag_t part, tag_t edge, tag_t scalar) override {
            tag_t point;
            return SO_create_fixed(part, Evaluate(edge, SCALAR_ask_double(scalar)), &point) ? NULL_TAG : point;
        }
    } handler;
    Geometry::GeomFunctionsFactory::RegisterEdgeHandler(RM_cae_geometry, RM_cae_edge, &handler);
    tag_t edge = objects["ring"];
    RM_facts(edge).kind = {RM_cae_geometry, RM_cae_edge};
    begin(UI_XFORM_METHOD_CSYS);
    EXPECT_FALSE(UI_XFORM__block_sel_filter_cb(&edge, frame, nullptr));
    begin(UI_XFORM_METHOD_Inferred);
    EXPECT_TRUE(UI_XFORM__block_sel_filter_cb(&edge, frame, nullptr));
    // Picked at its end the edge becomes a point. Picked at its middle, further down, it stays a
    // line along Y and so is parallel to lx.
    ASSERT_TRUE(pick("ring", 0, Point3{0, 100, 0}));
    EXPECT_EQ(ES_ask_coordinates_of_point(frame->constraint_objects[0]), (Point3{0, 100, 0}));
    ASSERT_TRUE(pick("lx", 0));
    const UI_script user{message("Parallel edge/curves are selected.")};
    EXPECT_FALSE(pick("ring", 1, Point3{0, 50, 0}));
}

TEST_F(CsysFrame, OnlyForCoordinatesMayItStandOnWhatIsUpdatedLater) {
    tag_t xform, late;
    // Both are updated after modelling, while the frame makes its objects within modelling. A tie
    // to them would be to something not yet updated, so it is refused until only the coordinates
    // are wanted.
    ASSERT_EQ(SO_create(part, XFORM_from_object_parms{objects["ring"]}, SO_after_modeling, &xform), 0);
    ASSERT_EQ(SO_create(part, CSYSTEM_xform_parms{xform}, SO_after_modeling, &late), 0);
    objects["late"] = late;
    frame->options.update_option = SO_within_modeling;
    begin(UI_XFORM_METHOD_CSYS);
    EXPECT_FALSE(UI_XFORM__block_sel_filter_cb(&late, frame, nullptr));
    frame->options.associativity = UI_XFORM_coordinates_only;
    EXPECT_TRUE(UI_XFORM__block_sel_filter_cb(&late, frame, nullptr));
    ASSERT_TRUE(pick("late", 0));
    // The new transform is made for the later update as well, but the caller's own option must
    // stay as it was.
    EXPECT_EQ(SO_ask_update_option(frame->xform), SO_after_modeling);
    EXPECT_EQ(frame->options.update_option, SO_within_modeling);

    UI_XFORM__get_point_options(frame, &frame->options, &frame->point_options);
    UI_XFORM__get_dirr_options(frame, &frame->options, &frame->vector_options);
    EXPECT_EQ(frame->point_options.point_type, UI_POINT_NON_ASSOCIATIVE);
    EXPECT_EQ(frame->vector_options.associativity, UI_DIRR_NON_ASSOCIATIVE);
    EXPECT_EQ(frame->vector_options.update_option, SO_within_modeling);
}

// ---- Failures ----
TEST_F(CsysFrame, AFailedCreationIsShownAndTheNextOneWorks) {
    begin(UI_XFORM_METHOD_OriginXY);
    ASSERT_TRUE(UI_XFORM__process_point_block(frame, objects["o"], 0) &&
                UI_XFORM__process_point_block(frame, objects["onx"], 1));
    // Makes the next call of this name fail, once. The same point is then given twice: the first
    // time shows the error and leaves no transform, the second succeeds without anything being set
    // up again.
    JAM_fail_next("OrvaneOpen.XformCollection.CreateThroughPoints", SO_degenerate);
    const UI_script user{message("Unable to create CSYS due to error: The given objects define no result.")};
    EXPECT_FALSE(UI_XFORM__process_point_block(frame, objects["ony"], 5));
    EXPECT_EQ(frame->xform, NULL_TAG);
    EXPECT_TRUE(UI_XFORM__process_point_block(frame, objects["ony"], 5));
    EXPECT_THAT(result(), IsAt(target));
    EXPECT_THAT(JAM_ask_journal().back(), testing::StartsWith("OrvaneOpen.XformCollection.CreateThroughPoints"));
}

TEST_F(CsysFrame, ARejectedAngleDoesNotPassForAccepted) {
    Field angle;
    frame->angle_fields[0] = &angle;
    frame->angle_expressions[0] = EXP_create(part, "tilt", "0")->tag();
    frame->offset_reference = UI_XFORM_FROM_SELECTED;
    begin(UI_XFORM_METHOD_OffsetCSYS);
    ASSERT_TRUE(pick("base", 0));
    // A quarter turn about base's first axis, which is Y, takes its second axis from -X to Z.
    angle.text = "90";
    UI_XFORM__create_offset_csys_from_deltas(frame);
    EXPECT_THAT(result(), IsAt({10, 20, 0}, Y, Z));
    EXPECT_EQ(frame->options.angle_x, "90");
    // The value of this field still reads as 90, which was accepted before. The creation must go
    // by the text, fail with a message and not leave the earlier transform standing.
    angle.text = "90 +";
    const UI_script user{message("Unable to create CSYS")};
    UI_XFORM__create_offset_csys_from_deltas(frame);
    EXPECT_EQ(frame->xform, NULL_TAG);
}

// ---- Editing ----
TEST_F(CsysFrame, OutsideTheDialogACreationMakesTheObjectAndAnOffsetLoadsAsConstructed) {
    frame->offset_reference = UI_XFORM_FROM_SELECTED;
    begin(UI_XFORM_METHOD_OffsetCSYS);
    ASSERT_TRUE(pick("base", 0));
    // Without blocks the creation makes the coordinate system itself and not just its transform,
    // in the type asked for.
    frame->block_mode = false;
    frame->csys_type = UI_XFORM_spherical;
    UI_XFORM__create_offset_csys_from_deltas(frame);
    EXPECT_EQ(RM_ask_entity_subtype(frame->csys), RM_spherical);
    EXPECT_EQ(frame->options.origin, (Point3{10, 20, 0}));

    EXPECT_EQ(UI_XFORM__set_from_parms(frame), 0);
    EXPECT_EQ(frame->options.method, UI_XFORM_METHOD_Constructed);
    EXPECT_EQ(frame->options.edit_reference_csys, objects["base"]);
    EXPECT_EQ(frame->creation_state, State::loaded);
    // The transform under edit belongs to the loaded object, so deleting what the frame has made
    // must spare it.
    UI_XFORM__delete_xform(frame);
    EXPECT_TRUE(TAG_ask_pointer_of_tag(frame->edited_xform));
}

TEST_F(CsysFrame, DefinitionsOfOtherApplicationsLoadByTheirObjects) {
    const auto load = [&](const auto& parms) {
        tag_t xform;
        EXPECT_EQ(SO_create(part, parms, SO_after_modeling, &xform), 0);
        EXPECT_EQ(SO_create(part, CSYSTEM_xform_parms{xform}, SO_after_modeling, &frame->csys), 0);
        EXPECT_EQ(UI_XFORM__set_from_parms(frame), 0);
        return frame->options.method;
    };
    // The objects come as vector, then plane, and are sorted into the slots of the method, plane
    // first. The senses move with them, so the 1 given for the vector ends up in slot 1.
    EXPECT_EQ(load(XFORM_generic_parms{7, {vector({}, X), objects["pz"]}, {1, 0}}), UI_XFORM_METHOD_PlaneVector);
    EXPECT_THAT(frame->constraint_types, ElementsAre(Type::plane, Type::vector, Type::none));
    EXPECT_THAT(frame->constraint_senses, ElementsAre(false, true, false));
    EXPECT_EQ(load(XFORM_generic_parms{99, {objects["o"]}}), UI_XFORM_METHOD_Inferred);

    // With the swap on, the slot holds ring, which is set as the output of base, while the
    // definition itself still refers to base.
    frame->options.swap_extract_references = 1;
    DATUM_facts(objects["base"]).output_in_module = objects["ring"];
    EXPECT_EQ(load(XFORM_from_object_parms{objects["base"]}), UI_XFORM_METHOD_CSYS);
    EXPECT_EQ(frame->constraint_objects[0], objects["ring"]);
    EXPECT_EQ(UI_XFORM_get_reference_csys(frame->csys), objects["base"]);

    UPDATE_log_entity_to_delete(objects["base"]);
    ASSERT_EQ(UPDATE_do_update(), 0);
    // With its parent gone, loading answers an error and yet leaves a usable state: Dynamic, with
    // the system as its own reference.
    EXPECT_EQ(UI_XFORM__set_from_parms(frame), SO_parent_out_of_date);
    EXPECT_EQ(frame->options.method, UI_XFORM_METHOD_Dynamic);
    EXPECT_EQ(UI_XFORM_get_reference_csys(frame->csys), frame->csys);
}

}  // namespace
