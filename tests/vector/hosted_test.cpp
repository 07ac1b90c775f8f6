// The vector constructor in the dialogs and selections of others.
#include "corebase/interfaces.h"
#include "modelaid/mesh_utilities.h"
#include "modelaid/picking_facts.h"
#include "modelstore/collector.h"
#include "modelstore/foreign_types.h"
#include "modelstore/object_facts.h"
#include "qdutilsint/blocks/specify.h"
#include "qdutilsint/vector/ui_util_faces.h"
#include "scriptrec/direction.h"
#include "scriptrec/point.h"
#include "scriptrec/section.h"
#include "scriptrec/xforms.h"
#include "sheetwork/dwg.h"
#include "spacework/geom_functions.h"
#include "tests/support/automation.h"
#include "tests/vector/shapes.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"

using namespace testing;
using namespace QDS;
using Method = UI_DIRR_base_method_t;

namespace {

// Plays the part of a dialog or selection that embeds the constructor. The frame holds the state
// of one use, and each direction that arrives is appended to the list of given ones, whose order
// and number the tests check.
class VectorHost : public Shapes {
protected:
    // The callbacks get this pointer back as plain data and cast it to VectorHost.
    VectorHost() { options.client_data = this; }
    // The frame may be null here, either because it was never made or because a callback has
    // already freed it.
    ~VectorHost() override { UI_DIRR_free(frame); }

    // May be called repeatedly in one test: the earlier frame is freed before a new one is made
    // from the current options and methods. An empty list of methods leaves the choice to the
    // menu's place.
    void add_menu(UI_DIRR_toolkit_mode_t mode = UI_DIRR_TOOLKIT_MENU) {
        UI_DIRR_free(frame);
        ASSERT_TRUE(
            UI_DIRR_add_menu(mode, 0, &item, &menu, int(methods.size()), methods.data(), "Method", &options, &frame));
        // Attached after the call above, since that is what fills in the frame the callback needs.
        item.callbacks.push_back({MT_CHANGED, UI_DIRR_option_menu_cb, frame});
    }
    // Shows a host dialog whose one item is the menu, plays the given acts and returns the
    // dialog's answer. The frame stays alive afterwards, so a test can still look at it.
    int run(std::initializer_list<UI_script::Act> acts) {
        add_menu();
        const UI_script user(acts);
        // Selecting begins from the start callback because it needs the dialog, which doesn't
        // exist before then.
        const auto start = [this](DLG_cb_data_s* dialog, auto*) {
            UI_DIRR_activate_selection(dialog, frame, "Pull", take);
        };
        const int answer = mtDialogExtended("", "Host", {item, {MT_START_CB, start}});
        UI_DIRR_deactivate_selection(frame);
        return answer;
    }
    void pick_by(Method method) {  // without a menu or a dialog
        options.method = method;
        UI_DIRR_free(frame);
        UI_DIRR_init_inferred_selection(&options, &frame);
        EXPECT_TRUE(UI_DIRR_activate_selection(nullptr, frame, nullptr, take));
    }
    // Frees the frame from within the very call that reports a direction. The member is cleared
    // before the release starts, so the destructor doesn't free it a second time.
    static void take_and_leave(void* data, tag_t vector) {
        auto* host = static_cast<VectorHost*>(data);
        host->given.push_back(vector);
        UI_DIRR_free(std::exchange(host->frame, nullptr));
    }
    static void take(void* host, tag_t vector) { static_cast<VectorHost*>(host)->given.push_back(vector); }
    // Returns a step, so the text is read at that moment of the script and not when the script is
    // put together.
    static UI_script::Step status(const char* text) {
        return [text] { EXPECT_EQ(MT_ask_status_area(), text); };
    }

    std::vector<Method> methods;
    MT_item_s item;
    MT_options_s menu;
    UI_DIRR_frame_s* frame = nullptr;

public:
    // Public because callbacks written inside the tests reach it through a pointer to VectorHost,
    // which protected access doesn't permit.
    std::vector<tag_t> given;
};

// ---- Menus ----
TEST_F(VectorHost, AMenuOffersWhatItsPlaceAndTheOptionsAllow) {
    // The frame's list runs parallel to the menu's rows: a row's position says where it is, the
    // number at that position says which method it stands for.
    const auto offered = [&](UI_DIRR_toolkit_mode_t mode) {
        add_menu(mode);
        EXPECT_EQ(menu.labels, item.rows);
        return std::vector<int>(frame->menu_methods.begin(), frame->menu_methods.end());
    };
    EXPECT_THAT(offered(UI_DIRR_TOOLKIT_MENU), ElementsAre(0, 1, 2, 3, 4, 5, 8, 9, 10, 11, 12, 13, 22));
    // A position, not a method's number. The two part company once numbers are left out: method 8
    // is at position 6 here.
    EXPECT_EQ(UI_DIRR_ask_index_of_method(frame, UI_DIRR_DATUM_AXIS), 3);
    EXPECT_THAT(offered(UI_DIRR_TOOLKIT_DIALOG), ElementsAre(0, 1, 2, 3, 4, 5, 8, 9, 10, 11, 12, 13, 14, 16, 17));
    // Both settings stay on for the rest of the test and narrow the menus that follow.
    options.planar_only = true;
    options.type = UI_DIRR_TYPE_AXIS;
    EXPECT_THAT(offered(UI_DIRR_TOOLKIT_BLOCK), ElementsAre(0, 1, 3, 4, 5, 8, 9, 10, 11, 12, 13, 14, 18, 19, 20, 21));
    EXPECT_THAT(offered(UI_DIRR_TOOLKIT_DIALOG), ElementsAre(0, 1, 2, 3, 4, 8, 9, 11, 12, 16, 17));

    // The caller's order and the repeated YC are kept, while the coefficients, which a menu in
    // this place doesn't offer, and the unknown 40 drop out.
    methods = {UI_DIRR_YC, UI_DIRR_BY_COEFFICIENTS, Method{40}, UI_DIRR_XC, UI_DIRR_YC, UI_DIRR_INFERRED};
    EXPECT_THAT(offered(UI_DIRR_TOOLKIT_MENU), ElementsAre(9, 8, 9, 0));
    EXPECT_EQ(UI_DIRR_ask_method(frame), UI_DIRR_INFERRED);
    EXPECT_EQ(UI_DIRR_ask_point_frame(frame), nullptr);
    // The request falls back on the first row, which is YC.
    UI_DIRR_set_method(frame, UI_DIRR_BY_EXPRESSION);  // which no such menu has
    EXPECT_EQ(frame->options.method, UI_DIRR_YC);
    // This method is possible in such a menu but missing from this one; that counts as a mistake
    // of the caller and raises an assertion.
    UI_DIRR_set_method(frame, UI_DIRR_ON_CURVE);  // which this one could have had
    EXPECT_THAT(take_assertions(), ElementsAre("FALSE"));

    // With an exclusion in force the rows come in the order of the numbers and without the
    // repetition: 8,9 instead of 9,8,9.
    const Method excluded = UI_DIRR_INFERRED;
    options.excluded = &excluded;
    options.num_excluded = 1;
    EXPECT_THAT(offered(UI_DIRR_TOOLKIT_MENU), ElementsAre(8, 9));
    EXPECT_EQ(UI_DIRR__ask_base_mapped_method(7), UI_DIRR_NEG_XC);
    EXPECT_EQ(UI_DIRR__ask_base_mapped_method(-1), UI_DIRR_CURVE_AXIS);
}

TEST_F(VectorHost, TheHostHidesRows) {
    // The expression isn't offered in a menu, so the rows are the other three: Inferred at 0,
    // Face/Plane Normal at 1 and XC-axis at 2.
    methods = {UI_DIRR_BY_EXPRESSION, UI_DIRR_INFERRED, UI_DIRR_FACE_NORMAL, UI_DIRR_XC};
    const auto hide = [&] {
        // A reference to the live set, so both checks see what the calls have done to it.
        const std::set<int>& hidden = frame->dialog_data->item(0).hidden_rows;
        // Allows Inferred and Face/Plane Normal, which hides row 2. The change to an axis brings
        // that row back and hides row 1, as an axis can't be a face normal.
        UI_DIRR_set_menu_options(frame->dialog_data, &methods[1], 2, frame);
        EXPECT_THAT(hidden, ElementsAre(2));
        UI_DIRR_change_type(frame->dialog_data, frame, UI_DIRR_TYPE_AXIS);
        EXPECT_THAT(hidden, ElementsAre(1));
    };
    run({{"Host", {hide, "press OK"}}});
}

TEST_F(VectorHost, EachDirectionIsDescribedShownAndHandedOver) {
    // The options hold just a pointer to this, so it has to last until the dialog has run.
    UI_POINT_options_s points;
    UI_POINT_init_options(&points);
    points.method = UI_POINT_EXISTING_PT;
    options.point_options = &points;
    // Goes through several methods in one dialog. Picking mark twice brings up the message about
    // coincident points, but the first point is kept, so picking peak completes the vector from
    // mark. The reversal set by hand turns -XC into 1,0,0 and is then used up, since -YC comes out
    // as 0,-1,0.
    run({{"Host",
          {[] { EXPECT_EQ(MT_ask_prompt_area(), "Pull - Select objects to infer vector"); }, "pick rail at -9,-25,0",
           status("Inferred Vector - vector from end point to start point"),
           [] { EXPECT_THAT(DSS_ask_picture(), ElementsAre(Field(&DSS_primitive_s::kind, DSS_primitive_s::arrow))); },
           "set Method Two Points", [] { EXPECT_THAT(MT_ask_prompt_area(), HasSubstr("Define vector origin")); },
           "pick mark",
           [] { EXPECT_THAT(MT_ask_prompt_area(), HasSubstr("Define second point for vector direction")); },
           "pick mark"}},
         {"Vector by Two Points", {shows("Coincident points selected."), "press OK"}},
         {"Host",
          {"pick peak", status("Two Points - vector from first to second point"), "set Method Face/Plane Normal",
           "pick Cylinder(1) top", status("Face/Plane Normal - vector normal to face"),
           [&] { frame->options.reverse_axis = true; }, "set Method -XC-axis",
           status("-XC-axis - vector direction of X-axis"), [] { EXPECT_THAT(say("pick rail"), HasSubstr("Refused")); },
           "set Method -YC-axis", status("-YC-axis - vector direction opposite of Y-axis"), "press OK"}}});
    // Five directions for five successful ones; the coincident pair and the refused pick have
    // added nothing.
    EXPECT_THAT(given,
                ElementsAre(PointsAlong({-1, 0, 0}, {20, -25, 0}), PointsAlong({0, 3, 4}, {20, -35, 0}),
                            PointsAlong({0, 0, 1}, {0, 0, 30}), PointsAlong({1, 0, 0}), PointsAlong({0, -1, 0})));
    EXPECT_FALSE(SEL_is_any_pushed());
}

TEST_F(VectorHost, MethodsThatNeedADialogEndTheHostsLoopOrOpenIt) {
    // Without launch_subdialogs a method that needs its own dialog ends the host's loop and leaves
    // the rest to the host.
    EXPECT_EQ(run({{"Host", {"set Method Two Points", "set Method At Angle to XC"}}}), 0);  // the menu's item
    EXPECT_FALSE(SEL_is_any_pushed());
    // The frame is still set to that method, so selecting can't begin and the call says so.
    EXPECT_FALSE(UI_DIRR_activate_selection(nullptr, frame, "", take));

    // Now the constructor opens those dialogs itself. A base angle of 135 gives -1,1,0, and the
    // two points differ by 3,4,0.
    options.launch_subdialogs = true;
    run({{"Host", {"set Method At Angle to XC"}},
         {"Enter base angle for vector", {"set Base Angle 135", "press OK"}},
         {"Host", {"set Method Vector Constructor"}},
         {"Vector", {"set Type Two Points", "click 1,1,0", "click 4,5,0", "press OK"}},
         {"Host", {"set Method At Angle to XC"}},
         {"Enter base angle for vector", {"press Cancel"}},
         {"Host", {"set Method XC-axis", "press OK"}}});
    // The cancelled dialog is reported too, with NULL_TAG, so a client must be ready for that
    // value.
    EXPECT_THAT(given, ElementsAre(PointsAlong({-1, 1, 0}), PointsAlong({3, 4, 0}, {1, 1, 0}), NULL_TAG,
                                   PointsAlong({1, 0, 0})));
    EXPECT_EQ(UI_DIRR_create(frame, &response), NULL_TAG);
    EXPECT_EQ(response, MT_BACK);
}

TEST_F(VectorHost, AFailureIsShownAndTheClientHearsNothing) {
    // Makes the next creation of a direction fail, so that an error arises where the input itself
    // is faultless.
    JAM_fail_next("OrvaneOpen.DirectionCollection.CreateDirection", SO_degenerate);
    run({{"Host", {"set Method ZC-axis"}},
         {"Vector Constructor",
          {shows("Unable to create vector due to error:"), shows(ERROR_decode(SO_degenerate)), "press OK"}},
         {"Host", {"press OK"}}});
    EXPECT_THAT(given, IsEmpty());
}

// The three entries reach the client by different roads: after one pick, after the second of two
// picks, and during the activation itself, where no pick is needed.
TEST_F(VectorHost, TheClientMayFreeTheFrameAsItHearsOfADirection) {
    const std::pair<Method, std::vector<const char*>> cases[] = {
        {UI_DIRR_INFERRED, {"pick rail"}}, {UI_DIRR_TWO_POINTS, {"pick mark", "pick peak"}}, {UI_DIRR_YC, {}}};
    for (const auto& [method, picks] : cases) {
        options.method = method;
        UI_DIRR_init_inferred_selection(&options, &frame);
        // Must return true even for YC, although the frame is already gone by the time the call
        // returns.
        EXPECT_TRUE(UI_DIRR_activate_selection(nullptr, frame, nullptr, take_and_leave));
        for (const char* pick : picks) say(pick);
        EXPECT_EQ(frame, nullptr);
    }
    EXPECT_THAT(given, testing::SizeIs(std::size(cases)));
    EXPECT_FALSE(SEL_is_any_pushed());
}

// The second vector replaces the first, which is also deleted, and cancelling the third time keeps
// the second. That leaves one object more than before.
TEST_F(VectorHost, TheButtonOfABlockSelectsWhatTheConstructorMakes) {
    const BLK_block<BLK_SpecifyVector> block;
    const int before = count_objects();
    int presses = 0;
    const UI_script user{{"Host", {"press Vector Constructor"}},
                         {"Vector", {"set Type XC-axis", "press OK"}},
                         {"Host", {"press Vector Constructor"}},
                         {"Vector", {"set Type YC-axis", "press OK"}},
                         {"Host", {"press Vector Constructor"}},
                         {"Vector", {"press Cancel"}},
                         {"Host", {shows("Specify Vector (1)"), "press OK"}}};
    mtDialogExtended("", "Host", {block.item(MT_on(MT_ACTIVATED, [&](auto*, QDUI_value_cb_s* told) {
                         // The host hears of the button each time, the cancelled one included,
                         // hence three presses.
                         presses += told->inner_item == BLK_SpecifyVector::constructor_item;
                     }))});
    EXPECT_THAT(SEL_ask_tags_in_list(&BLK_ask_selection(block).selected), ElementsAre(PointsAlong({0, 1, 0})));
    EXPECT_EQ(count_objects(), before + 1);
    EXPECT_EQ(presses, 3);
}

// ---- Filters ----
TEST_F(VectorHost, EachMethodTakesItsOwnKinds) {
    // A closed spline has no two ends to give a direction, unlike the open "wave"; a tangent can
    // be taken from either.
    RM_create_entity(part, *Zelt::spline({{0, 0, 0}, {9, 0, 0}, {0, 9, 0}}, true))->SetName("loop");
    const char* const names[] = {"mark",         "rail",        "wave", "loop", "spindle", "ground", "Cylinder(1) side",
                                 "Cone(2) side", "Cone(2) body"};
    // One character for each name above, in that order, with x for taken. In the first string the
    // two dashes are the closed spline and the body.
    const std::pair<Method, const char*> cases[] = {
        {UI_DIRR_INFERRED, "xxx-xxxx-"},   {UI_DIRR_AT_ANGLE, "---------"},    {UI_DIRR_CURVE_AXIS, "-x--x----"},
        {UI_DIRR_ON_CURVE, "-xxx-----"},   {UI_DIRR_FACE_NORMAL, "-----xxx-"}, {UI_DIRR_PLANE_NORMAL, "-----x---"},
        {UI_DIRR_DATUM_AXIS, "----x----"}, {UI_DIRR_ON_SURFACE, "------x--"}};
    for (const auto& [method, expected] : cases) {
        pick_by(method);
        std::string taken;
        for (const char* name : names) {
            // An empty text means that the filter has no objection. Nothing is picked here, so one
            // frame can be asked about all the names.
            SEL_selected_object_s object = SEL_make_selected_object(find(name));
            taken += SEL_ask_refusal(frame->selection, &object).empty() ? 'x' : '-';
        }
        EXPECT_EQ(taken, expected) << method;
    }
}

TEST_F(VectorHost, TheClientAndTheOrderOfUpdatesHaveASay) {
    tag_t unwanted = find("rail");
    options.filter_data = &unwanted;
    // Returns 0 for the unwanted object, which refuses it, and 1 for everything else.
    options.filter_cb = [](tag_t* object, int[], void* data, QDUI_selection_s*) -> int {
        return *object != *static_cast<tag_t*>(data);
    };
    options.update_option = SO_within_modeling;
    // Three reasons for a refusal: the client's filter for rail, an update that comes later than
    // the vector's for ring, and a place downstream for oval.
    RM_facts(find("ring")).smart = true;
    SO_reset_update_after_modeling_option(find("ring"), SO_after_modeling);
    PICKING_facts().downstream.insert(find("oval"));
    pick_by(UI_DIRR_INFERRED);
    for (const std::string name : {"rail", "ring", "oval"}) EXPECT_THAT(say("pick " + name), HasSubstr("Refused"));
    // A vector that isn't associative doesn't depend on what was picked, so the order of updates
    // no longer stands in the way of the ring.
    frame->options.associativity = UI_DIRR_NON_ASSOCIATIVE;
    UI_do("pick ring");
    ASSERT_THAT(given, SizeIs(1));
    EXPECT_EQ(SO_ask_update_option(given[0]), SO_within_modeling);
}

// ---- Gestures ----
TEST_F(VectorHost, HandlesDragsAndDoubleClicksAreTheClients) {
    // Static, since the display object is given a pointer to it.
    static const DISP_OBJ_offset_point_s place;
    const tag_t handle = DISP_OBJ_create_object(
        DISP_OBJ_create_owner(), part, {.type = DISP_OBJ_HANDLE_TYPE, .subtype = DISP_OBJ_ball, .place = &place});
    // Static so that the callbacks can reach it without a capture; a lambda with a capture doesn't
    // convert to a plain function pointer.
    static std::vector<int> heard;
    options.allow_display_objects = options.enable_drag = options.enable_dbclick = options.enable_spaceball = true;
    // One function for all three kinds. The handle must have been handed over before any of them
    // is heard. It returns 0 for the double click, after which the selection ends.
    options.gesture_cb = options.drag_cb = options.dbclick_cb = [](QDUI_selection_s* selection, void* host) {
        EXPECT_THAT(static_cast<VectorHost*>(host)->given, SizeIs(1));
        heard.push_back(selection->gesture.code);
        return selection->gesture.code != SEL_DOUBLE_CLICK;
    };
    pick_by(UI_DIRR_INFERRED);
    // The -1 marks the moment of destruction in the same list, which shows that it comes after the
    // double click was heard.
    UI_DIRR_set_destroy_cb(frame, [](void*) { heard.push_back(-1); });
    // The selection goes to the client as a direction and the spaceball has no callback, so
    // neither appears among the codes heard.
    for (const int code : {SEL_SELECTED, SEL_MOTION, SEL_DRAG_BEGIN, SEL_DRAG_END, SEL_SPACEBALL, SEL_DOUBLE_CLICK})
        EXPECT_EQ(SEL_deliver({.code = code, .object = SEL_make_selected_object(handle)}), "");
    EXPECT_THAT(given, ElementsAre(handle));
    EXPECT_THAT(heard, ElementsAre(SEL_MOTION, SEL_DRAG_BEGIN, SEL_DRAG_END, SEL_DOUBLE_CLICK, -1));
    EXPECT_THAT(take_assertions(), ElementsAre("Please specify a spaceball callback when enabling it!"));
    EXPECT_FALSE(SEL_is_any_pushed());
}

// The selection belongs to the client throughout: the constructor adds to its mask, removes its
// own picks from its list and leaves it current for the client to pop.
TEST_F(VectorHost, AClientsSelectionKeepsItsMaskAndItsList) {
    QDUI_selection_s* selection = SEL_push_current_selection();
    selection->mask = GIT_GCB_SINGLE_DESELECTION;
    options.inferred_mode = true;
    UI_DIRR_init_inferred_selection(&options, &frame);
    // The client routes its picks to the constructor itself, because the selection isn't made by
    // the frame.
    selection->callback = {UI_DIRR__select_cb, frame};
    ASSERT_TRUE(UI_DIRR_activate_inferred_selection(nullptr, selection, frame, "Define axis", take));
    EXPECT_EQ(selection->mask, GIT_GCB_SINGLE_DESELECTION | GIT_GCB_SINGLE_SELECTION);

    // The axis is enough for a direction by itself. Mark alone is not, so nothing is given until
    // peak follows.
    UI_do("pick spindle mark peak");
    EXPECT_THAT(given, ElementsAre(PointsAlong({0, 0, 1}), PointsAlong({0, 3, 4}, {20, -35, 0})));
    // What remains moves up to the first place, so picking mark again runs the vector from peak to
    // mark.
    UI_do("unpick mark");
    EXPECT_THAT(frame->constraint_tag, ElementsAre(find("peak"), NULL_TAG));
    UI_do("pick mark");
    EXPECT_THAT(given.back(), PointsAlong({0, -3, -4}, {20, -32, 4}));
    // Takes back the two points of the current vector; the axis belongs to a finished one and
    // stays.
    UI_DIRR_unselect_picked_objects(frame);
    EXPECT_THAT(SEL_ask_tags_in_list(&selection->selected), ElementsAre(find("spindle")));
    UI_DIRR_deactivate_inferred_selection(frame);
    EXPECT_EQ(SEL_ask_current_selection_context(), selection);
    SEL_pop_current_selection(selection);
}

// ---- What only other hosts and applications bring ----
TEST_F(VectorHost, ANormalAtSurfaceParametersIsLoadedAsSuch) {
    pick_by(UI_DIRR_ON_SURFACE);
    // At 0,10,6 the parameter U is 0.25, a quarter of the way round. Setting 0.5 leads to the
    // opposite side of x, at -10,0,6.
    UI_do("pick Cylinder(1) side at 0,10,6");
    ASSERT_THAT(given, ElementsAre(PointsAlong({0, 1, 0}, {0, 10, 6})));
    UI_DIRR_deactivate_selection(frame);
    const UI_script user{{"Vector", {shows("U Parameter: 0.25"), "set U Parameter 0.5", "press OK"}}};
    bool changed = false;
    UI_DIRR_edit_dialog(&options, &given[0], &changed);
    EXPECT_THAT(given[0], PointsAlong({-1, 0, 0}, {-10, 0, 6}));
}

TEST_F(VectorHost, ALineHasNoNormal) {
    add_menu(UI_DIRR_TOOLKIT_BLOCK);
    UI_DIRR_set_method(frame, UI_DIRR_ON_CURVE);
    // 10 from the start of the rail and 20 from its end, so the tangent points towards the start.
    frame->pick_point = {0, -25, 0};
    UI_DIRR__create_on_curve_external(frame, find("rail"));
    EXPECT_FALSE(UI_DIRR_HasOnCurveAlternateSolutions(frame));
    // Asks for a normal that a line can't give. The request is put back to 0, the tangent, and the
    // vector and its single arrow stay.
    frame->curve_index = DIRR_normal;
    UI_DIRR__create_vector(frame);
    EXPECT_THAT(frame->vector, PointsAlong({-1, 0, 0}, {0, -25, 0}));
    EXPECT_EQ(frame->curve_index, 0);
    EXPECT_THAT(DSS_ask_picture(), SizeIs(1));
}

// A section or a collector is accepted where a curve or a face is expected; the place picked
// decides which of its members counts.
TEST_F(VectorHost, SectionsAndCollectorsStandForCurvesAndFaces) {
    add_menu(UI_DIRR_TOOLKIT_BLOCK);
    tag_t chain, apart;
    ASSERT_EQ(OrvaneOpen::SectionCollection.CreateSectionByRules(part, {{find("rail"), find("bend")}}, &chain), 0);
    ASSERT_EQ(OrvaneOpen::SectionCollection.CreateSectionByRules(part, {{find("rail"), find("ring")}}, &apart), 0);
    // On the bend, past the rail. The parameter counts along the whole chain: 30 for the rail and
    // then a quarter of a circle with radius 10, which is 5 pi.
    frame->pick_point = {30, -35, 0};
    UI_DIRR__create_on_curve_external(frame, chain);
    EXPECT_THAT(frame->vector, PointsAlong({0, -1, 0}, {30, -35, 0}));
    EXPECT_NEAR(frame->curve_parameter, 30 + 5 * std::numbers::pi, 1e-5);
    // Rail and ring don't touch, so this section has two loops. The question about other solutions
    // ends in the message and the answer no.
    frame->constraint_tag[0] = apart;
    {
        const UI_script user{
            {"Message", {shows("Section cannot contain multiple loops. Respecify section."), "press OK"}}};
        EXPECT_FALSE(UI_DIRR_HasOnCurveAlternateSolutions(frame));
    }

    const tag_t side = find("Cylinder(1) side");
    // Starts afresh each time, since the collector of the call before would otherwise count as
    // well. The surface parameters are found before the vector is made from them.
    const auto from_faces = [&](const std::vector<tag_t>& faces) {
        UI_DIRR__reinitialize_data(frame, true);
        UI_DIRR_set_method(frame, UI_DIRR_FACE_NORMAL);
        const tag_t collector = SC_create_collector(part, faces);
        frame->pick_point = {0, 10, 6};
        UI_UTIL_ask_face_parms_along_view(collector, DSS_VIEW_ask_work_vseq(), frame->pick_point, frame->surface_parms);
        UI_DIRR__create_on_face_external(frame, collector);
        return frame->vector;
    };
    // With several faces the normal at the picked place is made. A collector with just the side is
    // treated like the face itself and gives the cylinder's axis.
    EXPECT_THAT(from_faces({find("Cylinder(1) top"), side}), PointsAlong({0, 1, 0}, {0, 10, 6}));
    EXPECT_THAT(from_faces({side}), PointsAlong({0, 0, -1}, {0, 0, 15}));
    const tag_t ends = SC_create_collector(part, {find("Cylinder(1) top"), find("Cylinder(1) bottom")});
    // One above the bottom at z = 0 and 29 below the top.
    const double low[] = {0, 0, 1};
    EXPECT_EQ(UI_UTIL_get_closest_face_in_collector(TAG_ask<SC_collector>(ends), low), find("Cylinder(1) bottom"));
    EXPECT_EQ(from_faces({}), NULL_TAG);
}

TEST_F(VectorHost, APickBesideAFaceMeetsItAlongTheView) {
    // The view now looks along Y, so a point beside the cylinder is carried along Y until it meets
    // the side.
    ASSERT_TRUE(DSS_VIEW_change(DSS_VIEW_ask_work_view(), {{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}}}));
    double parms[2];
    const int vseq = DSS_VIEW_ask_work_vseq();
    ASSERT_TRUE(UI_UTIL_ask_face_parms_along_view(find("Cylinder(1) side"), vseq, {5, 50, 6}, parms));
    // At x = 5 on radius 10 the angle is 60 degrees, a sixth of a turn, on the side where the
    // point is. Height 6 of 30 is 0.2, counted from the other end.
    EXPECT_THAT(parms, ElementsAre(DoubleNear(1.0 / 6, 1e-6), DoubleNear(1 - 0.2, 1e-6)));
    // At x = 15 the line passes a cylinder of radius 10 without meeting it.
    EXPECT_FALSE(UI_UTIL_ask_face_parms_along_view(find("Cylinder(1) side"), vseq, {15, 50, 6}, parms));
}

TEST_F(VectorHost, TheViewsMethodsMayTakeAPlaneInstead) {
    ASSERT_TRUE(DSS_VIEW_change(DSS_VIEW_ask_work_view(), {}));
    add_menu(UI_DIRR_TOOLKIT_BLOCK);
    // A plane with its X axis along 0,1,0 and its Y axis along 0,0,1, so its Z axis is 1,0,0.
    ASSERT_EQ(OrvaneOpen::XformCollection.CreateTransform(part, {}, {0, 1, 0}, {0, 0, 1}, SO_after_modeling, 1,
                                                          &frame->plane_xform),
              0);
    const auto by = [&](Method method) {
        UI_DIRR_set_method(frame, method);
        EXPECT_EQ(UI_DIRR__create_from_values(frame), 0);
        return frame->vector;
    };
    // With use_plane still off, the direction comes from the view, while horizontal and vertical
    // already take the plane's axes.
    EXPECT_THAT(by(UI_DIRR_VIEW_DIRECTION), PointsAlong({0, 0, 1}));
    EXPECT_THAT(by(UI_DIRR_VIEW_HORIZONTAL), PointsAlong({0, 1, 0}));
    EXPECT_THAT(by(UI_DIRR_VIEW_VERTICAL), PointsAlong({0, 0, 1}));
    frame->use_plane = true;
    EXPECT_THAT(by(UI_DIRR_VIEW_DIRECTION), PointsAlong({1, 0, 0}));
    EXPECT_STREQ(frame->status_text, "vector direction of specified plane Z-axis");
}

TEST_F(VectorHost, PortsMeshesAndLightweightFaces) {
    // Answers for all meshes. Refusing the normal and the ends leaves the general direction, whose
    // length of 2 must not matter.
    struct Meshes : ModlSubdivUI::IMeshUtilities {
        bool AskNormal(tag_t, Math::Vector3*) override { return false; }
        bool AskEnds(tag_t, Math::Point3*, Math::Point3*) override { return false; }
        bool AskDirection(tag_t, Math::Vector3* direction, Math::Point3* point) override {
            *direction = {0, 2, 0};
            *point = {1, 2, 3};
            return true;
        }
    } meshes;
    // Declared after the object it registers, so it is destroyed first.
    const System::LibraryCallbackRegistrant registrant{typeid(ModlSubdivUI::IMeshUtilities).name(), &meshes};
    // Ordinary sample shapes are relabelled as the kinds that other applications bring; their
    // geometry stays as it was.
    RM_facts(find("spindle")).kind = {RM_routing_port};
    RM_facts(find("bowl")).kind = {RM_mesh_body, RM_face};
    RM_facts(find("waist")).kind = {RM_mesh_body, RM_edge};
    PICKING_facts().subdividing = true;
    PICKING_facts().lightweight_faces.insert(find("Sphere(3) side"));
    pick_by(UI_DIRR_INFERRED);
    UI_do("pick spindle");
    EXPECT_STREQ(frame->status_text, "Vector created along port alignment");
    UI_do("pick bowl waist Sphere(3) side at 80,12,12");
    ASSERT_THAT(given, ElementsAre(PointsAlong({0, 0, 1}), PointsAlong({0, 1, 0}, {1, 2, 3}),
                                   PointsAlong({0, 1, 0}, {80, 12, 12})));
    // The point on a lightweight face is a fixed one, so the vector doesn't follow that place.
    EXPECT_FALSE(SO_is_so(SO_ask_parms<DIRR_nor_to_surf_pt_parms>(given[2])->point));
}

TEST_F(VectorHost, HandlersAnswerForTheEdgesAndFacesOfOtherLibraries) {
    // Static, because the registration below keeps a pointer and nothing here withdraws it.
    static struct : Geometry::IEdgeHandler {  // from the rail's end to its start, and twice as long
        Kind GetKind(tag_t) const override { return line; }
        Math::Point3 GetMiddle(tag_t edge) const override { return Evaluate(edge, 0.5); }
        // Runs backwards, from x = 20 at share 0 to x = -10 at share 1, so results taken from the
        // rail itself would differ.
        Math::Point3 Evaluate(tag_t, double share) const override { return {20 - 30 * share, -25, 0}; }
        double GetLength(tag_t) const override { return 60; }
        double GetParameter(tag_t, const Math::Point3&, tag_t) const override { return 0.25; }
    } edges;
    static struct : Geometry::IFaceHandler {
        Kind GetKind(tag_t) const override { return revolution; }
    } faces;
    Geometry::GeomFunctionsFactory::RegisterEdgeHandler(RM_cae_geometry, RM_cae_edge, &edges);
    Geometry::GeomFunctionsFactory::RegisterFaceHandler(RM_cae_geometry, RM_cae_face, &faces);
    const tag_t edge = find("rail"), face = find("Cone(2) side");
    RM_facts(edge).kind = {RM_cae_geometry, RM_cae_edge};
    RM_facts(face).kind = {RM_cae_geometry, RM_cae_face};
    add_menu(UI_DIRR_TOOLKIT_BLOCK);

    // Near x = 20, which is the handler's start but the rail's end. The status text must go by the
    // handler.
    frame->pick_point = {19, -25, 0};
    UI_DIRR__create_edge_curve_axis_external(frame, edge);
    EXPECT_STREQ(frame->status_text, "vector from end point to start point");
    UI_DIRR__create_on_curve_external(frame, edge);
    // The handler's share of 0.25 times its length of 60. The vector's x of -2.5 is a quarter of
    // the rail's own 30 from -10.
    EXPECT_EQ(frame->curve_parameter, 15);
    EXPECT_THAT(frame->vector, PointsAlong({1, 0, 0}, {-2.5, -25, 0}));
    EXPECT_TRUE(SO_ask_parms<DIRR_on_curve_parms>(frame->vector));

    // The handler calls the face a surface of revolution, so the vector becomes its axis and not a
    // normal.
    EXPECT_EQ(UI_DIRR_get_face_type(face), Geometry::IFaceHandler::revolution);
    UI_DIRR__create_on_face_external(frame, face);
    EXPECT_STREQ(frame->status_text, "vector on cylindrical axis of face");
}

// An ordinary point and a routing point can't be combined; two of the same kind can.
TEST_F(VectorHost, PointsOfDifferentKindsMakeNothing) {
    add_menu(UI_DIRR_TOOLKIT_BLOCK);
    RM_facts(find("peak")).kind = {RM_routing_point};
    const auto between = [&] {
        UI_DIRR__reinitialize_data(frame, true);
        // The first point never completes a vector, hence false in both rounds.
        EXPECT_FALSE(UI_DIRR__handle_point_selected(frame, find("mark")));
        UI_DIRR__handle_point_selected(frame, find("peak"));
        return frame->vector;
    };
    EXPECT_EQ(between(), NULL_TAG);
    RM_facts(find("mark")).kind = {RM_routing_point};
    EXPECT_THAT(between(), PointsAlong({0, 3, 4}, {20, -35, 0}));
}

TEST_F(VectorHost, ADirectionPickedInAMemberViewLiesOnTheSheet) {
    const tag_t drawing = DWG_create_drawing(part, "Sheet", 420, 297);
    // The view is turned by a quarter and has scale 2. Its X axis is the model's Y and its Y axis
    // the model's -X, so the model's 1,0,0 points along 0,-1,0 on the sheet.
    const tag_t view = DWG_add_member_view(drawing, "Turned", {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, 2, {200, 150, 0});
    DWG_display_drawing(drawing);
    const Math::Point3 on_sheet = MAP_model_point_to_drawing_view(view, {-10, -25, 0});
    add_menu(UI_DIRR_TOOLKIT_BLOCK);
    // The preview is switched off so that the picture checked below holds just the one arrow drawn
    // on purpose.
    frame->options.extract_view = frame->options.no_temp_display = true;
    frame->pick_point = {20, -25, 0};
    UI_DIRR__create_edge_curve_axis_external(frame, find("rail"));
    const tag_t in_model = frame->vector;
    EXPECT_THAT(in_model, PointsAlong({1, 0, 0}, {-10, -25, 0}));
    // The same rail again, now as picked in the member view: the direction must come out in the
    // sheet's terms.
    frame->selection_view = view;
    UI_DIRR__create_edge_curve_axis_external(frame, find("rail"));
    EXPECT_LT(VEC3_mag(DIRR_ask_direction(frame->vector) - Math::Vector3{0, -1, 0}), 1e-9);

    UI_DIRR_display_temp_dirr(in_model, view);
    ASSERT_THAT(DSS_ask_picture(), SizeIs(1));
    EXPECT_EQ(DSS_ask_picture()[0].view, DWG_ask_drawing_view(drawing)) << "else it is drawn in the model";
    // The arrow starts where the view shows the rail's start and is 1 long, so the scale of 2
    // moves it but doesn't stretch it.
    EXPECT_THAT(DSS_ask_picture()[0].points,
                ElementsAre(IsAt(on_sheet.x, on_sheet.y, on_sheet.z), IsAt(on_sheet.x, on_sheet.y - 1, on_sheet.z)));

    tag_t of_the_view;
    ASSERT_EQ(OrvaneOpen::DirectionCollection.CreateBetweenPoints(
                  part, POINT_extract_view(part, view, SO_after_modeling, find("mark")), find("peak"),
                  SO_after_modeling, &of_the_view),
              0);
    // One of its points has already been taken through the view, so the direction comes back as it
    // is instead of being extracted a second time.
    EXPECT_EQ(VECTOR_extract_view(view, SO_after_modeling, of_the_view), of_the_view);
}

}  // namespace
