// What UI_POINT_construct does around its dialog, which these tests play themselves.
#include "modelaid/look_facts.h"
#include "modelstore/part_facts.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "qdutilsint/point/creators.h"
#include "qdutilsint/point/location.h"
#include "scriptrec/jam.h"
#include "spacework/point_methods.h"
#include "tests/point/constructor.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/session/interlocks.h"

using namespace testing;
using QDS::Math::Point3;

namespace {

// Fixture that replaces the point dialog with a function given by the test. The function gets the
// frame that UI_POINT_construct has prepared, checks or changes it as a user would, and returns
// the button code. The test then reads what came back in reset, response and options. Each test
// gets its own fixture, so these fields start afresh.
class Construct : public PointConstructor {
protected:
    using Dialog = std::function<int(UI_POINT_frame_s&)>;

    // The handler holds dialog by reference, so it is good only while this call lasts. Each call
    // therefore registers its own before it constructs.
    tag_t construct(const Dialog& dialog) {
        UIFW_register_command(UI_POINT_dialog_command, [&](const UIFW_start_s& how) {
            // Copied before the dialog runs, so that the dialog itself can already check
            // start.scope or start.edits.
            start = how;
            return dialog(*static_cast<UI_POINT_frame_s*>(how.object));
        });
        return UI_POINT_construct(&reset, &options, &response);
    }
    // Plays the user giving a place. The coordinates must be in the frame before the call, which
    // takes nothing but the frame to build the point from.
    static void make(UI_POINT_frame_s& frame, const Point3& place) {
        int status = 0;
        frame.point = place;
        POINT_create_dumb_point(&frame, false, &status);
    }

    // Passed by address, so it is both a request to the constructor and an answer from it: a
    // construction that honours the reset sets it back to false.
    bool reset = false;
    int response = 0;
    UIFW_start_s start;
};

// Lives outside the fixture and so isn't renewed between tests or rows; whoever counts must zero
// it first.
int rejections = 0;
// Stays installed after its first call and removes itself on the second. A count of 2 thus shows
// that the callback was called until it was gone, a count of 1 that it was called just once.
void reject_twice(UI_POINT_frame_s* frame) {
    if (++rejections == 2) frame->reject_cb = nullptr;
}

TEST_F(Construct, TheDialogsAnswerBecomesTheResponse) {
    // Two answers are checked: response is the button code passed back, result is what
    // options.response holds. Row 2 requires a change but stays at the origin, so no point comes
    // back; in row 3 x moves to 1 and one does. Row 6 shows that OK with a pending rejection turns
    // into MT_BACK for a wrapper, while row 4 keeps its point without one.
    const struct {
        int answer;
        bool pending, require_change, from_wrapper;
        Point3 place;
        int response, result, rejections;
        bool gives_point;
    } cases[] = {{MT_OK, false, false, false, {}, MT_OK, 5, 0, true},
                 {MT_OK, false, true, false, {}, MT_OK, 3, 0, false},
                 {MT_OK, false, true, false, {1, 0, 0}, MT_OK, 5, 0, true},
                 {MT_OK, true, false, false, {}, MT_OK, 3, 0, true},
                 {MT_OK, false, true, true, {}, MT_OK, 5, 0, true},
                 {MT_OK, true, false, true, {}, MT_BACK, 1, 1, false},
                 {MT_APPLY, false, true, false, {}, MT_OK, 5, 0, true},
                 {MT_CANCEL, true, false, false, {}, MT_CANCEL, 2, 2, false},
                 {MT_BACK, true, false, false, {}, MT_BACK, 1, 2, false}};
    for (const auto& row : cases) {
        // The row's index, which works only because row is a reference into the array; a copy
        // would have an unrelated address.
        SCOPED_TRACE(&row - cases);
        // Without this, the angle of 30 left by one row would satisfy the check in the next.
        UI_POINT_init_options(&options);
        options.require_change = row.require_change;
        options.from_wrapper = row.from_wrapper;
        rejections = 0;
        const tag_t point = construct([&](UI_POINT_frame_s& frame) {
            make(frame, row.place);
            frame.angle = 30;
            if (row.pending) frame.reject_cb = reject_twice;
            return row.answer;
        });
        EXPECT_EQ(response, row.response);
        EXPECT_EQ(options.response, row.result);
        EXPECT_EQ(rejections, row.rejections);
        EXPECT_EQ(point != NULL_TAG, row.gives_point);
        EXPECT_EQ(options.angle, 30);  // whatever the answer
        EXPECT_EQ(options.filter_data, nullptr);
    }
}

TEST_F(Construct, AnOlderCommandHearsThatNoFurtherPointWasGiven) {
    options.require_change = options.from_wrapper = true;
    options.method = UI_POINT_EXISTING_PT;
    // This dialog makes no point at all, unlike the wrapper row with a required change in the
    // table above, which gets its point back.
    EXPECT_EQ(construct([](auto&) { return MT_OK; }), NULL_TAG);
    EXPECT_EQ(options.response, UI_POINT_CONTINUE);
}

TEST_F(Construct, AResetGivesAPointAtTheCoordinatesThoughNothingHasChanged) {
    // The two flags pull against each other: the dialog changes nothing, which require_change
    // alone would turn into no point, but the reset wins and a point is made at options.point.
    options.require_change = reset = true;
    options.point = {1, 2, 3};
    const tag_t point = construct([](auto&) { return MT_OK; });
    EXPECT_THAT(ES_ask_coordinates_of_point(point), IsAt(1, 2, 3));
    EXPECT_EQ(options.response, UI_POINT_DONE);
    EXPECT_FALSE(reset);
}

TEST_F(Construct, TheOffsetIsAddedAndARequiredCopyIsMade) {
    options.point_type = UI_POINT_NON_ASSOCIATIVE;
    options.offset_method = UI_POINT_RECTANGULAR_OFFSET;
    options.offset_values[1] = 2.5;
    construct([&](UI_POINT_frame_s& frame) {
        // The second offset value appears in every third field from index 1, written with eleven
        // decimals.
        for (const int field : {1, 4, 7}) EXPECT_EQ(frame.offset_fields[field].text, "2.50000000000");
        make(frame, {1, 1, 1});
        // The offset in the frame counts, not the 2.5 the caller started with: 1 + 2 gives y = 3,
        // where the old value would give 3.5.
        frame.offset = {0, 2, 0};
        frame.picked_object = rim;
        return MT_OK;
    });
    EXPECT_THAT(options.point, IsAt(1, 3, 1));
    EXPECT_EQ(options.selected_object, rim);

    UI_POINT_init_options(&options);
    options.point_type = UI_POINT_ASSOCIATIVE_COPY;
    const tag_t existing = find("Point(8) point");
    const tag_t copy = construct([&](UI_POINT_frame_s& frame) {
        frame.pt_tag = existing;
        return MT_OK;
    });
    // The result is a new point that depends on the existing one, so the existing one is its sole
    // parent.
    EXPECT_THAT(SO_ask_parents(copy), ElementsAre(existing));
    EXPECT_EQ(options.point, ES_ask_coordinates_of_point(existing));
}

TEST_F(Construct, APickedPointOfTheAssemblyComesBackInTheWorkPartsCoordinates) {
    const tag_t assembly = PART_create("assembly", "", PART_metric);
    // The rows of the matrix are the part's axes in the assembly: its x runs along the assembly's
    // y, its y along minus x.
    ASSERT_EQ(OCC_add_instance(assembly, part, {{1, 2, 3}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}}), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    tag_t picked = NULL_TAG;
    ASSERT_EQ(SO_create_fixed(assembly, Point3{1, 7, 3}, &picked), 0);
    options.coord_reference = UI_POINT_IN_DISPLAYED_PART;
    construct([&](UI_POINT_frame_s& frame) {
        frame.pt_tag = frame.picked_object = picked;
        return MT_OK;
    });
    // From the part's origin (1, 2, 3) to the picked (1, 7, 3) is (0, 5, 0), which is 5 along the
    // part's x axis. The reference must change along with the coordinates, or the caller would
    // read them in the wrong system.
    EXPECT_THAT(options.point, IsAt(5, 0, 0));
    EXPECT_EQ(options.coord_reference, UI_POINT_IN_WORK_PART);
}

TEST_F(Construct, TheDialogStartsWithTheCallersMethodsAndCoordinates) {
    wcs = {{10, 0, 0}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}};
    Methods methods{UI_POINT_OFFSET_CSYS_PT, UI_POINT_CENTER_PT, UI_POINT_PROJECT_PT, UI_POINT_DIALOG_PT,
                    UI_POINT_BETWEEN_PT};
    // The options only point into this vector, so it must outlive the constructions below.
    // Starting at the second element leaves UI_POINT_OFFSET_CSYS_PT out for now.
    options.methods = methods.data() + 1;
    options.num_methods = 4;
    options.method = UI_POINT_FIRST_ENABLED_PT;
    options.point = {10, 5, 0};
    options.coord_reference = UI_POINT_IN_WCS;
    construct([](UI_POINT_frame_s& frame) {
        // Of the four methods asked for, the projection is dropped with a message in the log and
        // UI_POINT_DIALOG_PT is dropped too. The first one left is what UI_POINT_FIRST_ENABLED_PT
        // resolves to.
        EXPECT_THAT(frame.menu_methods, ElementsAre(UI_POINT_CENTER_PT, UI_POINT_BETWEEN_PT));
        EXPECT_EQ(frame.method, UI_POINT_CENTER_PT);
        // (10, 5, 0) less the WCS origin (10, 0, 0) is (0, 5, 0), and the WCS has its x axis along
        // y, hence 5 in x.
        EXPECT_THAT(frame.coord_values, IsAt(5, 0, 0));
        return MT_CANCEL;
    });
    EXPECT_TRUE(logged("Don't enable point method UI_POINT_PROJECT_PT"));

    // Opens the dialog and cancels it, just to copy the menu out of the frame.
    const auto offered = [&] {
        Methods menu;
        construct([&](UI_POINT_frame_s& frame) {
            menu = frame.menu_methods;
            return MT_CANCEL;
        });
        return menu;
    };
    options.methods = methods.data();
    options.num_methods = 1;
    options.excluded = methods.data() + 1;
    options.num_excluded = 1;
    // The one method asked for isn't what is offered here: without an active sketch the menu holds
    // the block's usual methods less the excluded one. Once a sketch is active, below, the request
    // is met exactly.
    EXPECT_EQ(offered(), without({UI_POINT_CENTER_PT}, methods_of_block));
    PART_facts(part).kind = PART_kind::fem;
    EXPECT_EQ(offered().back(), UI_POINT_PROJECT_PT);
    LOOK_session_facts().active_sketch = find("Sketch(2)");
    EXPECT_THAT(offered(), ElementsAre(UI_POINT_OFFSET_CSYS_PT));
}

TEST_F(Construct, JournalUndoButtonAndScopeAreAsBeforeAlsoAfterAFailure) {
    const SEL_pushed_scope scope(SEL_SCOPE_WORK_PART);
    UI_script user{{"Point Constructor", {"press OK"}}};
    // Set to another value first, so that UI_POINT_CONTINUE at the end proves that the failed
    // construction wrote it.
    options.response = UI_POINT_DONE;
    // The body ends by raising an error and returns nothing, so the int that Dialog needs must be
    // spelled out.
    const tag_t point = construct([&](UI_POINT_frame_s& frame) -> int {
        EXPECT_TRUE(JAM_is_recording_paused());
        EXPECT_TRUE(is_undo_button_locked());
        EXPECT_EQ(start.scope, SEL_SCOPE_WORK_PART);
        // Changes the scope behind the constructor's back; the check after the failure shows that
        // it is put back even when the dialog is left by an error.
        SEL_set_default_scope(SEL_SCOPE_ANY_PART);
        make(frame, {});
        ERROR_raise(SO_degenerate);
    });
    EXPECT_EQ(point, NULL_TAG);
    EXPECT_EQ(response, MT_OK);
    EXPECT_EQ(options.response, UI_POINT_CONTINUE);
    EXPECT_EQ(SEL_ask_default_scope(), SEL_SCOPE_WORK_PART);

    // With these set the constructor leaves both alone: recording goes on, and the scope chosen by
    // the dialog remains afterwards.
    options.keep_journalling = options.keep_scope_c = true;
    construct([&](auto&) {
        EXPECT_FALSE(JAM_is_recording_paused());
        EXPECT_EQ(start.scope, SEL_SCOPE_DEFAULT);
        SEL_set_default_scope(SEL_SCOPE_ANY_PART);
        return MT_CANCEL;
    });
    EXPECT_EQ(SEL_ask_default_scope(), SEL_SCOPE_ANY_PART);
}

TEST_F(Construct, AFixedPointStaysFixedWhenEditedUnlessTheCallerAllowsMore) {
    // Built from the bare shape of an existing point, so it has the same place but isn't defined
    // by that point's object.
    const tag_t point = RM_create_entity(part, TAG_ask<QDS::RM_entity>(find("Point(8) point"))->GetShape())->tag();
    for (const bool may_associate : {false, true}) {
        UI_POINT_init_options(&options);
        options.point_tag = point;
        options.method = UI_POINT_END_PT;
        options.edit_may_associate = may_associate;
        const tag_t result = construct([&](UI_POINT_frame_s& frame) {
            EXPECT_TRUE(start.edits);
            // The end point method asked for above is not used in either pass; editing this point
            // starts with the inferred one.
            EXPECT_EQ(frame.method, UI_POINT_INFERRED_PT);
            EXPECT_EQ(frame.coord_reference, UI_POINT_IN_WCS);
            EXPECT_EQ(frame.types_allowed, may_associate ? 2 : 0);
            EXPECT_EQ(frame.show_options, may_associate);
            return MT_OK;
        });
        EXPECT_EQ(result, point);
    }
}

TEST_F(Construct, OnlyAnAnalysisDefinesACopiedPointAgainAsAnExistingOne) {
    tag_t copy = NULL_TAG;
    ASSERT_EQ(SO_create(part, POINT_extract_parms{find("Point(8) point")}, SO_after_modeling, &copy), 0);
    // What the block offers for a new point, with projection added and the two spline methods
    // taken away; the checks below differ from it only in UI_POINT_EXISTING_PT.
    const Methods usual =
        with({UI_POINT_PROJECT_PT}, without({UI_POINT_SPLINE_POLE_PT, UI_POINT_SPLINE_DEFPT_PT}, methods_of_block));
    Methods methods;
    UI_POINT_init_base_methods(copy, methods);
    EXPECT_EQ(methods, without({UI_POINT_EXISTING_PT}, usual));
    PART_facts(part).kind = PART_kind::assembly_fem;
    UI_POINT_init_base_methods(copy, methods);
    EXPECT_EQ(methods, usual);
    // The part is still an assembly_fem here, so the analysis alone isn't enough: a point that
    // isn't a copy doesn't get the method.
    UI_POINT_init_base_methods(find("Point(8) point"), methods);
    EXPECT_THAT(methods, Not(Contains(UI_POINT_EXISTING_PT)));
}

TEST_F(Construct, LocationsNumberTheirMethodsDifferently) {
    LOCATION_OPTIONS overrides{};
    overrides.require_change = overrides.overrideBaseMethod = overrides.overrideOffset = true;
    // The last two rows, 17 and -1, show that numbers without a method of their own fall back to
    // the inferred one.
    for (const auto [of_location, method] : {std::pair{2, UI_POINT_INFERRED_PT},
                                             {3, UI_POINT_CURSOR_PT},
                                             {13, UI_POINT_BETWEEN_PT},
                                             {14, UI_POINT_EXPRESSION_PT},
                                             {16, UI_POINT_PROJECT_PT},
                                             {17, UI_POINT_INFERRED_PT},
                                             {-1, UI_POINT_INFERRED_PT}}) {
        const LOCATION_DATA location{.base_method = of_location, .base_point = {1, 1, 1}, .offset = {0, 0, 2}};
        UI_POINT__apply_location_options(&overrides, &location, &options);
        EXPECT_EQ(options.method, method);
    }
    EXPECT_TRUE(options.require_change);
    // The base point (1, 1, 1) is ignored because its override isn't set, while the offset is
    // taken. It is assigned, not added up: seven passes still leave 2 in z.
    EXPECT_THAT(options.point + options.offset, IsAt(0, 0, 2));
    LOCATION_DATA location{.base_method = 5};
    // The loop ended on the inferred method, so another one is put in first to show that the call
    // replaces it.
    options.method = UI_POINT_CONSTRUCTED_PT;
    UI_POINT__apply_location_options(&overrides, &location, &options);
    EXPECT_EQ(options.method, UI_POINT_INFERRED_PT);

    // Not the reverse of the table above: the expression method is read from 14 but written as 16,
    // which reads back as a projection, and the projection itself is written as 0.
    for (const auto [method, of_location] : {std::pair{UI_POINT_INFERRED_PT, 2},
                                             {UI_POINT_EXPRESSION_PT, 16},
                                             {UI_POINT_OFFSET_CSYS_PT, 0},
                                             {UI_POINT_PROJECT_PT, 0},
                                             {UI_POINT_DIALOG_PT, 2},
                                             {UI_POINT_CONSTRUCTED_PT, 2},
                                             {UI_POINT_FIRST_ENABLED_PT, 1}}) {
        options.method = method;
        UI_POINT__fill_location_result(&options, &location);
        EXPECT_EQ(location.base_method, of_location);
    }
}

TEST_F(Construct, EachStateHasItsNext) {
    // Without an offset method most states lead to 9, 8 leads to 0, and 2, 6 and 10 stay put.
    // Offset method 3 leads to 2 and methods 4 and 5 to 6 as long as there is no offset base; once
    // there is one, 2 and 6 move on to 9.
    const struct {
        int state, offset_method;
        bool has_base;
        int next;
    } cases[] = {{0, 0, false, 9}, {1, 0, false, 9}, {3, 0, false, 9}, {4, 0, false, 9},   {7, 0, false, 9},
                 {8, 0, false, 0}, {2, 0, false, 2}, {6, 0, false, 6}, {10, 0, false, 10}, {0, 3, false, 2},
                 {0, 4, false, 6}, {9, 5, false, 6}, {2, 1, true, 9},  {6, 5, true, 9}};
    for (const auto& row : cases) {
        SCOPED_TRACE(&row - cases);
        UI_POINT_frame_s frame;
        frame.state = static_cast<UI_POINT_state_t>(row.state);
        frame.offset_method = static_cast<UI_POINT_offset_method_t>(row.offset_method);
        frame.offset_base = row.has_base ? rim : NULL_TAG;
        UI_POINT__next_state(&frame);
        EXPECT_EQ(frame.state, row.next);
    }
}

}  // namespace
