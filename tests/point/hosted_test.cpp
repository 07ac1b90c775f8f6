// The point constructor in another's dialog: its menu, its snap toolbar, and what the host hears.
#include "application/drafting/sample_drawings.h"
#include "application/sample_part.h"
#include "modelaid/look_facts.h"
#include "modelaid/picking_facts.h"
#include "modelstore/foreign_types.h"
#include "modelstore/object_facts.h"
#include "numerix/wcs.h"
#include "occtree/occ.h"
#include "qdutilsint/point/creators.h"
#include "sheetwork/dwg.h"
#include "spacework/geom_functions.h"
#include "spacework/point_methods.h"
#include "tests/point/constructor.h"
#include "tests/support/automation.h"
#include "viewkit/disp_obj.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_scope.h"
#include "widgetry/windows/frame.h"
#include "widgetry/windows/uipos_grid.h"

using namespace testing;
using QDS::Math::Point3;

namespace {

// Plays the host of a point menu and records what the library tells it. make_items() builds the
// menu row and its frame, open() shows them in a persistent dialog and starts the selection, and
// close() takes both down again. Tests change options first and then call open(), since the
// options are handed over while the menu is built; a second open() closes the first by itself.
// Points arrive in points through the callback that activate() installs, and place() reads the
// single one expected.
class Hosted : public PointConstructor {
protected:
    Hosted() { options.client_data = this; }
    // Closes here, while the members that the library's callbacks reach through client_data still
    // exist.
    ~Hosted() override { close(); }

    // Turns the client pointer back into the fixture; it works because the constructor stores this
    // in options.client_data.
    static Hosted& of(void* client) { return *static_cast<Hosted*>(client); }

    // Closes whatever an earlier call left, so there is one frame at a time. The methods are
    // copied into the member because the library is given a pointer to their elements, which has
    // to outlast the caller's temporary list. An empty list is passed on as a count of zero, which
    // brings up the usual menu.
    MT_items make_items(const Methods& enabled) {
        close();
        methods = enabled;
        MT_items items(1);
        EXPECT_TRUE(UI_POINT_add_menu(0, items.data(), nullptr, static_cast<int>(methods.size()), methods.data(),
                                      "Method", &options, &frame));
        // Has to follow UI_POINT_add_menu, which is what fills in frame.
        items[0].callbacks.emplace_back(MT_CHANGED, UI_POINT_set_base_mode_cb, frame);
        return items;
    }
    void open(const Methods& enabled = {}) {
        dialog = MT_create_persistent_dialog("", "Host", make_items(enabled));
        MT_manage_persistent_dialog(dialog);
        active = activate();
    }
    // Runs the host as a modal dialog with one scripted step and returns the dialog's answer. No
    // button is pressed, so the step itself has to end the loop. The selection is started from the
    // start callback because only there is the host's dialog data at hand. The dialog member stays
    // null, so the next close() merely frees the frame.
    int run_modal(const char* step) {
        MT_items items = make_items({});
        items.emplace_back(
            MT_START_CB, [this](DLG_cb_data_s* host, auto*) { UI_POINT_activate_selection(host, frame, "", nullptr); });
        const UI_script user{{"Host", {step}}};
        return mtDialogExtended("", "Host", items);
    }
    // The title given here heads the cue, as in "Origin - Select curve near control point". The
    // callback captures nothing and finds the fixture through the client pointer.
    bool activate() {
        return UI_POINT_activate_selection(dialog, frame, "Origin",
                                           [](void* client, tag_t point) { of(client).points.push_back(point); });
    }
    // Can be called repeatedly: the dialog is skipped when null, and a frame already given up is
    // passed on as null. The points are cleared so that place() counts those of the current
    // opening alone, whereas heard is kept, which lets a test collect what it heard over several
    // openings.
    void close() {
        if (dialog) MT_unmanage_persistent_dialog(dialog);
        // The member is emptied before the frame is freed, so nothing that runs meanwhile finds a
        // dying frame in it.
        UI_POINT_free(std::exchange(frame, nullptr));
        dialog = nullptr;
        points.clear();
    }
    // With no point, or with more than one, the answer is -1,-1,-1, a place no test expects, so a
    // missing or doubled point shows up as a wrong place.
    Point3 place() const { return points.size() == 1 ? ES_ask_coordinates_of_point(points[0]) : Point3{-1, -1, -1}; }
    // Asks the filter now on the frame's selection, so the answer belongs to the method and
    // options in force at the last open().
    bool admits(int type, int subtype = 0) const {
        return frame->selection->filter.admits({.type = type, .subtype = subtype});
    }
    // Makes a handle that scripted steps can call "Grip". The origin is static because the handle
    // is given its address, which has to stay good after the return.
    tag_t make_handle() {
        static const DISP_OBJ_offset_point_s origin;
        DISP_OBJ_object_s handle;
        handle.type = DISP_OBJ_HANDLE_TYPE;
        handle.type_name = "Grip";
        handle.place = &origin;
        return DISP_OBJ_create_object(DISP_OBJ_create_owner(), part, handle);
    }

    Methods methods;
    // What the activation in the last open() answered; false when no selection was started.
    bool active = false;

public:
    // These members are public because callbacks in the tests reach them through a Hosted
    // reference, and a derived test class has no protected access by way of its base.
    UI_POINT_frame_s* frame = nullptr;
    DLG_cb_data_s* dialog = nullptr;
    std::vector<tag_t> points;
    std::vector<std::string> heard;
};

// ---- The menu ----
TEST_F(Hosted, TheMenuHasWhatFitsTheHostAndTheKindOfPoint) {
    const Methods of_blocks_alone{UI_POINT_BETWEEN_PT, UI_POINT_SPLINE_POLE_PT, UI_POINT_SPLINE_DEFPT_PT,
                                  UI_POINT_EXPRESSION_PT, UI_POINT_FIRST_ENABLED_PT};
    const Methods splines{UI_POINT_SPLINE_POLE_PT, UI_POINT_SPLINE_DEFPT_PT};
    // Starts from methods_of_block and takes away the angle method and those that only blocks
    // offer; the associative menu loses the cursor location too.
    const Methods usual = without(with({UI_POINT_ANGLE_PT}, of_blocks_alone), methods_of_block),
                  associative = without({UI_POINT_CURSOR_PT}, usual);
    const Methods named{UI_POINT_DIALOG_PT,      UI_POINT_ANGLE_PT,   UI_POINT_CENTER_PT,
                        UI_POINT_OFFSET_CSYS_PT, UI_POINT_PROJECT_PT, UI_POINT_FIXED_PT};
    const Methods hidden{UI_POINT_CURSOR_PT, UI_POINT_END_PT, UI_POINT_SPLINE_POLE_PT};
    const struct {
        bool in_block;
        // The number of a UI_POINT_types_allowed_t. The odd ones are those for which the frame
        // demands an object, which the check on type % 2 relies on.
        int type;
        Methods enabled, excluded, menu;
    } cases[] = {{false, 2, {}, hidden, with({UI_POINT_DIALOG_PT}, usual)},
                 {false, 1, of_blocks_alone, {}, with({UI_POINT_DIALOG_PT}, associative)},
                 {true, 0, {}, {}, with(splines, with({UI_POINT_FIXED_PT, UI_POINT_CONSTRUCTED_PT}, usual))},
                 {true, 3, {}, {}, with(splines, with({UI_POINT_CONSTRUCTED_PT}, associative))},
                 {true, 2, {}, hidden, without(hidden, methods_of_block)},
                 {false, 2, named, {}, {UI_POINT_DIALOG_PT, UI_POINT_CENTER_PT, UI_POINT_FIXED_PT}},
                 {true, 2, named, {}, {UI_POINT_CENTER_PT, UI_POINT_FIXED_PT}}};
    for (const auto& row : cases) {
        SCOPED_TRACE(&row - cases);
        // These copies last until close() at the end of the pass, so the pointer left in
        // options.excluded is good for as long as the frame.
        Methods enabled = row.enabled, excluded = row.excluded;
        options.point_type = static_cast<UI_POINT_types_allowed_t>(row.type);
        options.excluded = excluded.data();
        options.num_excluded = static_cast<int>(excluded.size());
        // The centre method is in the menu of each case, so its row can be looked up below
        // whatever else was dropped.
        options.method = UI_POINT_CENTER_PT;
        MT_item_s item;
        MT_options_s menu;
        QDUI_selection_s selection;
        UI_POINT_add_menu(row.in_block, 0, &item, &menu, static_cast<int>(enabled.size()), enabled.data(), "Method",
                          &options, &selection, &frame);
        EXPECT_EQ(frame->menu_methods, row.menu);
        EXPECT_EQ(item.rows.at(frame->menu_option), "Arc/Ellipse/Sphere Center");
        EXPECT_EQ(menu.bitmaps.at(frame->menu_option), "arccenter");
        EXPECT_EQ(frame->object_required, row.type % 2 == 1);
        // Frees the frame while the item, menu and selection it was built with are still in scope,
        // and leaves the next pass to start afresh.
        close();
    }
}

// The angle method gets no row outside a block, so the menu is End, Cursor, Control, numbered 0 to
// 2. Once only associative points will do, the cursor location cannot stay, and the method moves
// on to Control, the row after it. The cursor can be chosen again as soon as the type is relaxed.
TEST_F(Hosted, TheHostSetsTheMethodAndHidesRows) {
    options.method = UI_POINT_CURSOR_PT;
    open({UI_POINT_ANGLE_PT, UI_POINT_END_PT, UI_POINT_CURSOR_PT, UI_POINT_CONTROL_PT});
    UI_POINT_set_point_type(frame, UI_POINT_ASSOCIATIVE_ONLY);
    EXPECT_EQ(UI_POINT_ask_method(frame), UI_POINT_CONTROL_PT);
    EXPECT_EQ(MT_ask_prompt_area(), "Origin - Select curve near control point");
    EXPECT_THAT(say("set Method Cursor Location"), StartsWith("Refused"));
    UI_POINT_set_point_type(frame, UI_POINT_ASSOCIATIVE_WANTED);
    EXPECT_EQ(say("set Method Cursor Location"), "");

    // Quadrant is not among the methods of this menu, so the frame falls back on End, its first
    // row.
    UI_POINT_set_method(frame, UI_POINT_QUADRANT_PT);
    EXPECT_EQ(UI_POINT_ask_current_method(frame), UI_POINT_END_PT);
    // Passes End and Cursor as the ones to keep, which leaves row 2, Control, to be hidden.
    UI_POINT_set_menu_options(dialog, &methods[1], 2, frame);
    EXPECT_THAT(dialog->item(0).hidden_rows, ElementsAre(2));
}

// Without leave to nest, choosing the entry ends the host's modal loop, and a menu with nothing
// but that entry starts no selection and runs no command. With leave, the entry opens the
// constructor on the spot, and a menu of that entry alone opens it upon activation. Only this
// second way begins with nested_method, as the two texts in heard show.
TEST_F(Hosted, TheEntryForTheConstructorOpensItOrEndsTheHostsLoop) {
    const tag_t existing = find("Point(8) point");
    // Captured by reference, so setting it to MT_CANCEL later governs the next run of the command.
    int answer = MT_OK;
    UIFW_register_command(UI_POINT_dialog_command, [&](const UIFW_start_s& start) {
        auto& nested = *static_cast<UI_POINT_frame_s*>(start.object);
        heard.push_back(std::string(UI_POINT_ask_method_name(nested.method)) + (qdUIisInSpecial() ? ", special" : ""));
        // Set even when the answer is a cancel, which proves that the host is not told of a point
        // from a cancelled constructor.
        nested.pt_tag = existing;
        return answer;
    });
    EXPECT_EQ(run_modal("set Method Point Constructor"), 0);  // the menu's item
    open({UI_POINT_DIALOG_PT});
    EXPECT_FALSE(active);
    EXPECT_THAT(heard, IsEmpty());

    options.allow_nested_constructor = true;
    options.nested_method = UI_POINT_END_PT;
    open();
    say("set Method Point Constructor");
    EXPECT_THAT(points, ElementsAre(existing));
    answer = MT_CANCEL;
    open({UI_POINT_DIALOG_PT});
    EXPECT_FALSE(active);
    EXPECT_THAT(points, IsEmpty());
    EXPECT_THAT(heard, ElementsAre("Inferred Point, special", "End Point"));
}

// The nested constructor shares the method field with the menu, and here it leaves the cursor
// location behind. The choice made afterwards has to replace it, or the pick of the rim would not
// yield the hole's centre.
TEST_F(Hosted, TheMenuWorksOnWhateverMethodANestedConstructorEndedWith) {
    UIFW_register_command(UI_POINT_dialog_command, [](const UIFW_start_s& start) {
        static_cast<UI_POINT_frame_s*>(start.object)->method = UI_POINT_CURSOR_PT;
        return MT_CANCEL;
    });
    options.allow_nested_constructor = true;
    options.method = UI_POINT_END_PT;
    open();
    say("set Method Point Constructor");
    say("set Method Arc/Ellipse/Sphere Center");
    say("pick Extrude(3) top / Hole(4) wall");
    EXPECT_THAT(place(), IsAt(20, 20, 12));
}

// Each "ä" takes two bytes in UTF-8, so the text is 500 bytes long and the 398 that are kept make
// 199 whole characters. An odd length would leave half a character at the end.
TEST_F(Hosted, TheCueIsCutBetweenCharactersOrLeftAlone) {
    open();
    std::string umlauts;
    while (umlauts.size() < 500) umlauts += "ä";
    UI_POINT_activate_selection(dialog, frame, umlauts.c_str(), nullptr);
    EXPECT_EQ(frame->prompt, umlauts.substr(0, 398));
    // From here the prompt area must keep the umlauts, although cue_text is still brought up to
    // date.
    frame->no_cue = true;
    activate();
    EXPECT_THAT(MT_ask_prompt_area(), StartsWith("ä"));
    EXPECT_EQ(frame->cue_text, "Origin - Select object to infer point");
}

// ---- Picks ----
TEST_F(Hosted, EachMethodGivesItsPointAndSaysSo) {
    // Lifts the work coordinate system to z = 12, the height at which the cursor case clicks and
    // expects its point.
    wcs.origin = {0, 0, 12};
    const struct {
        const char *method, *refused, *gesture;
        Point3 place;
        const char* status;
    } cases[] = {
        {"End Point",
         "pick Extrude(3) top",
         "pick Extrude(3) side 1 / top at 60,0,12",
         {74, 0, 12},
         "Associative endpoint specified"},
        {"Control Point",
         "click 1,1,1",
         "pick Extrude(3) side 1 / top at 45,0,12",
         {40, 0, 12},
         "Associative control point specified"},
        {"Arc/Ellipse/Sphere Center",
         "pick Extrude(3) side 1 / top",
         "pick Extrude(3) top / Hole(4) wall",
         {20, 20, 12},
         "Associative center point specified"},
        {"Quadrant Point",
         "pick Extrude(3) side 1 / top",
         "pick Extrude(3) top / Hole(4) wall at 21,25,12",
         {20, 24, 12},
         "Associative quadrant point specified"},
        {"Existing Point", "pick Extrude(3) side 1 / top", "pick Point(8)",
         ES_ask_coordinates_of_point(find("Point(8) point")), "Non-associative existing point specified"},
        {"Cursor Location", "pick Point(8)", "click 3,4,12", {3, 4, 12}, "Snap point returned as fixed point"}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.method);
        open();
        say(std::string("set Method ") + row.method);
        EXPECT_THAT(say(row.refused), StartsWith("Refused"));
        say(row.gesture);
        EXPECT_THAT(place(), IsAt(row.place.x, row.place.y, row.place.z));
        EXPECT_EQ(MT_ask_status_area(), row.status);
        // Once the point is delivered the frame holds on to nothing and is back in its first
        // state.
        EXPECT_TRUE(frame->selection->selected.empty());
        EXPECT_EQ(frame->state, UI_POINT_AWAITS_BASE);
    }
}

// One activation is good for one point: the second of the three picks falls between two
// activations and is lost, so two points arrive. Activating again does not count as destroying the
// selection; deactivating does.
TEST_F(Hosted, TheNextPointWaitsForTheHostToAskAgain) {
    options.method = UI_POINT_CENTER_PT;
    open();
    UI_POINT_set_destroy_cb(frame, [](void* client) { of(client).heard.push_back("destroyed"); });
    say("pick Extrude(3) top / Hole(4) wall");
    EXPECT_EQ(frame->selected_object, rim);
    EXPECT_EQ(UI_POINT_ask_view_of_selection(frame), DSS_VIEW_ask_work_view());
    say("pick Extrude(3) top / Hole(5) wall");
    activate();
    say("pick Extrude(3) top / Hole(5) wall");
    ASSERT_THAT(points, SizeIs(2));
    EXPECT_THAT(heard, IsEmpty());

    UI_POINT_deactivate_selection(frame);
    EXPECT_FALSE(SEL_is_any_pushed());
    EXPECT_THAT(heard, ElementsAre("destroyed"));
    UI_POINT_set_snap_toggles_mask(frame, INFER_PT_centres);  // with no selection left to tell
    ASSERT_EQ(set("width", "100"), 0);
    // The centre of the hole was at 20,20 before the width changed, so the point is still tied to
    // the rim after its selection has gone.
    EXPECT_THAT(ES_ask_coordinates_of_point(points[0]), IsAt(25, 25, 12));
}

// The callback calls back into the library that is just delivering a point: at the first point it
// activates the selection again, at the second it frees the frame. A pick and a click are both
// tried, so both have to survive this.
TEST_F(Hosted, TheHostMayAskAgainOrLeaveAsItHearsOfAPoint) {
    static constexpr UI_POINT_object_fn_t take_two = [](void* client, tag_t point) {
        Hosted& host = of(client);
        host.points.push_back(point);
        // Emptying host.frame keeps the close() in the next open() from freeing the same frame
        // twice.
        if (host.points.size() == 2) return UI_POINT_free(std::exchange(host.frame, nullptr));
        UI_POINT_activate_selection(host.dialog, host.frame, "Second", host.frame->point_cb);
    };
    for (const auto& [method, gesture] :
         {std::pair{UI_POINT_CENTER_PT, "pick Extrude(3) top / Hole(4) wall"}, {UI_POINT_CURSOR_PT, "click 1,2,0"}}) {
        SCOPED_TRACE(gesture);
        options.method = method;
        open();
        frame->point_cb = take_two;
        say(gesture);
        say(gesture);
        EXPECT_THAT(points, SizeIs(2));
        EXPECT_FALSE(SEL_is_any_pushed());
    }
}

// With a spacing of 10 from an origin at 1,2 the grid has lines at x = 11 and 21 and at y = 12 and
// 22, so 14,19 goes to 11,22. On a drawing the lines count from the sheet's own origin: 94,142
// goes to 90,140, where the work coordinate system would have given 91,142.
TEST_F(Hosted, TheGridCatchesTheCursor) {
    UIPOS_grid().spacing = 10;
    wcs.origin = {1, 2, 0};
    open();
    say("click 14,19,0");
    EXPECT_THAT(place(), IsAt(11, 22, 0));
    add_sample_drawings(part);
    DWG_display_drawing(DWG_ask_drawings(part)[0]);
    open();
    say("click 94,142,0");
    EXPECT_THAT(place(), IsAt(90, 140, 0));
    // The grid is not a member of the fixture, so it is put back for whatever runs next.
    UIPOS_grid() = {};
}

// Asking for a smart cursor point is enough for type 2 but not for type 1, which gives no point at
// all outside a sketch. In a sketch type 1 gets an associative point unasked, while type 2 still
// gets a fixed one.
TEST_F(Hosted, ACursorLocationIsAssociativeOnlyOnRequestOrInASketch) {
    enum Result { none, fixed, associative };
    const struct {
        int type;
        bool smart_cursor, in_sketch;
        Result result;
    } cases[] = {{0, true, false, fixed},
                 {2, false, true, fixed},
                 {2, true, false, associative},
                 {1, true, false, none},
                 {1, false, true, associative}};
    for (const auto& row : cases) {
        SCOPED_TRACE(&row - cases);
        options.point_type = static_cast<UI_POINT_types_allowed_t>(row.type);
        options.cursor_smart_point = row.smart_cursor;
        LOOK_session_facts().active_sketch = row.in_sketch ? find("Sketch(2)") : NULL_TAG;
        open();
        say("click 3,4,0");
        // Emptiness is tested first, as points[0] exists only if the click was accepted.
        EXPECT_EQ(points.empty() ? none : SO_is_so(points[0]) ? associative : fixed, row.result);
    }
}

// The same click is read in two ways: as a place on the sheet, or, with map_cursor_to_dwg off, as
// a place in the model seen through the view below the cursor. selection_view tells which was
// meant.
TEST_F(Hosted, OnADrawingTheCursorLiesOnTheSheetOrInTheViewUnderIt) {
    add_sample_drawings(part);
    const tag_t sheet = DWG_ask_drawings(part)[0], plan = DWG_ask_views_of_drawing(sheet)[0];
    DWG_display_drawing(sheet);
    open();
    say("click 95,142,0");
    EXPECT_THAT(place(), IsAt(95, 142, 0));
    EXPECT_EQ(frame->selection_view, DWG_ask_drawing_view(sheet));
    options.map_cursor_to_dwg = false;
    open();
    say("click 95,142,0");
    const Point3 centre = DSS_VIEW_ask(plan).centre;  // which lies at 90,140 on the sheet
    // The click at 95,142 is 5 and 2 away from the view's centre on the sheet, and the same
    // distances are expected in the model.
    EXPECT_THAT(place(), IsAt(centre.x + 5, centre.y + 2, centre.z));
    EXPECT_EQ(frame->selection_view, plan);
}

// The part sits in the assembly shifted by 1,2,3 and turned a quarter about z. The point must
// still come out at 20,20,12, in the part's own coordinates, and have the part's own rim as its
// parent instead of the occurrence that was picked.
TEST_F(Hosted, APickInTheWorkComponentIsOneOfTheWorkPartsOwn) {
    const tag_t assembly = PART_create("assembly", "", PART_english);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{1, 2, 3}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}}), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    options.method = UI_POINT_CENTER_PT;
    open();
    say("pick BRACKET: Extrude(3) top / Hole(4) wall");
    EXPECT_THAT(place(), IsAt(20, 20, 12));
    EXPECT_THAT(SO_ask_parents(points.at(0)), ElementsAre(rim));
}

TEST_F(Hosted, TheClientsFilterHasTheLastWord) {
    options.method = UI_POINT_CENTER_PT;
    // A zero answer refuses the object, so this filter turns away the rim of Hole(4) alone. It
    // applies to snaps of the inferred method as well as to plain picks.
    options.filter_cb = [](tag_t* object, int[], void* frame, QDUI_selection_s*) {
        return int(*object != of(UI_POINT_ask_client_data(static_cast<UI_POINT_frame_s*>(frame))).rim);
    };
    open();
    EXPECT_THAT(say("pick Extrude(3) top / Hole(4) wall"), StartsWith("Refused"));
    say("set Method Inferred Point");
    EXPECT_THAT(say("click centre of Extrude(3) top / Hole(4) wall"), StartsWith("Refused"));
    EXPECT_EQ(say("click centre of Extrude(3) top / Hole(5) wall"), "");
}

// The first pick succeeds on purpose: it leaves a text in the status area for the failure to
// clear. The host still hears of the failed attempt, with a null tag in place of a point, and the
// interpart mode has to be what it was before.
TEST_F(Hosted, AFailedCreatorIsReportedAndTheInterpartModeComesBack) {
    options.method = UI_POINT_CENTER_PT;
    options.interpart_mode = UI_POINT_INTERPART_BY_TOGGLE;
    open();
    say("pick Extrude(3) top / Hole(5) wall");
    activate();
    JAM_fail_next("OrvaneOpen.PointCollection.CreateCentrePoint", SO_degenerate);
    UI_script user{{"Point Constructor", {"press OK"}}};
    UI_do("pick Extrude(3) top / Hole(4) wall");
    EXPECT_THAT(points, ElementsAre(Ne(NULL_TAG), NULL_TAG));
    EXPECT_EQ(MT_ask_status_area(), "");
    EXPECT_EQ(frame->interpart_mode, UI_POINT_INTERPART_BY_TOGGLE);
}

// Gives the front edge a kind that belongs to another library, whose registered handler must then
// be asked to make the point.
TEST_F(Hosted, AnotherLibrarysEdgeMakesItsOwnPoint) {
    struct Handler : QDS::Geometry::IEdgeHandler {
        Kind GetKind(tag_t) const override { return line; }
        Point3 GetMiddle(tag_t) const override { return {}; }
        bool MakePoint(int method, UI_POINT_frame_s* frame, tag_t, tag_t, int*) override {
            // Puts the method's number into x, so the resulting place shows both that the handler
            // was used and that it was given the right method.
            return !SO_create_fixed(frame->part, Point3{double(method), 0, 0}, &frame->pt_tag);
        }
    } handler;
    QDS::Geometry::GeomFunctionsFactory::RegisterEdgeHandler(RM_cae_geometry, RM_cae_edge, &handler);
    RM_facts(front).kind = {RM_cae_geometry, RM_cae_edge};
    options.method = UI_POINT_END_PT;
    open();
    say("pick Extrude(3) side 1 / top");
    EXPECT_THAT(place(), IsAt(int{UI_POINT_END_PT}, 0, 0));
}

// Each case names a kind of object, whether it is admitted with default options, and a change that
// must turn this round. The last one leaves the options alone and alters PICKING_facts() instead.
TEST_F(Hosted, OptionsWidenAndNarrowTheKindsOfObjects) {
    using Options = UI_POINT_options_s;
    const auto fixed = [](Options& all) { all.point_type = UI_POINT_NON_ASSOCIATIVE; };
    const auto narrow = [](Options& all) { all.narrow_types = true; };
    const struct {
        int method, type, subtype;
        bool at_first;
        std::function<void(Options&)> change;
    } cases[] = {
        {3, RM_section_segment, 0, true, narrow},
        {5, RM_section_edge, 0, true, narrow},
        {6, RM_section_edge, 0, true, narrow},
        {8, RM_section_edge, 0, true, narrow},
        {9, RM_section_edge, 0, true, narrow},
        {2, RM_motion_joint, 0, false, fixed},
        {3, RM_routing_segment, 0, false, fixed},
        {4, RM_csys, 0, false, fixed},
        {6, RM_spline, 0, false, [](Options& all) { all.arc_centres = true; }},
        {9, RM_facet_body, RM_facet_edge, false, [](Options& all) { all.facet_modeling = true; }},
        {10, RM_facet_body, RM_facet_face, false, [](Options& all) { all.facet_selection = true; }},
        {10, RM_drafting_symbol, RM_unloaded_solid, false, [](auto&) { PICKING_facts().loads_solids = true; }}};
    for (const auto& row : cases) {
        SCOPED_TRACE(&row - cases);
        // Goes back to the defaults, so that a change made for one case does not carry over to the
        // next.
        UI_POINT_init_options(&options);
        options.method = static_cast<UI_POINT_base_method_t>(row.method);
        open();
        EXPECT_EQ(admits(row.type, row.subtype), row.at_first);
        row.change(options);
        // The filter is made when the menu opens, so the changed options need a second open().
        open();
        EXPECT_NE(admits(row.type, row.subtype), row.at_first);
    }
}

// Works on a frame filled in by hand, without a host. Losing one of the two parents withdraws the
// point, which is reported as a null tag, and clears that parent alone.
TEST_F(Hosted, DeselectingAParentTakesThePointAway) {
    UI_POINT_frame_s own;
    UI_POINT_init_options(&own);
    own.in_dialog = true;
    own.state = UI_POINT_COMPLETE;
    own.status_cb = [&](auto*, tag_t point) { points.push_back(point); };
    int status = 0;
    POINT_create_dumb_point(&own, false, &status);
    const tag_t point = own.pt_tag;
    own.picked_object = rim;
    own.picked_object2 = front;
    // This face is neither of the picked objects, so the point must survive it.
    UI_POINT__process_single_deselect(&own, top, false);
    UI_POINT__process_single_deselect(&own, front, false);
    EXPECT_THAT(points, ElementsAre(point, NULL_TAG));
    EXPECT_EQ(own.picked_object, rim);
    EXPECT_EQ(own.picked_object2, NULL_TAG);
    EXPECT_EQ(own.state, UI_POINT_AWAITS_BASE);
}

// ---- The client's gestures ----
template <bool goes_on> bool note_gesture(QDUI_selection_s* selection, void* client, bool*, QDUI_DIALOG_PICK_CB_s*) {
    static_cast<Hosted*>(client)->heard.push_back(std::to_string(selection->gesture.code));
    // Decides whether the selection goes on: after the version that returns false, nothing is left
    // pushed.
    return goes_on;
}

// Handles are refused until the options allow them, and a picked one is then delivered by its own
// tag where a point would be. Once the client has callbacks, the gestures go to these and points
// stays empty. Dragging that is enabled without a callback is only logged.
TEST_F(Hosted, HandlesAndTheirGesturesAreTheClients) {
    const tag_t handle = make_handle();
    open();
    EXPECT_THAT(say("pick Grip"), StartsWith("Refused"));
    options.allow_display_objects = options.enable_drag = options.enable_dbclick = options.enable_spaceball = true;
    open();
    say("pick Grip");
    EXPECT_THAT(points, ElementsAre(handle));
    say("drag Grip to 1,1,0");
    EXPECT_TRUE(logged("Please specify a drag callback when enabling dragging!"));

    options.drag_cb = options.gesture_cb = note_gesture<true>;
    options.spaceball_cb = note_gesture<false>;
    open();
    say("hover 1,1,0");
    say("drag Grip to 1,1,0");
    EXPECT_EQ(SEL_deliver({.code = SEL_SPACEBALL}), "");
    EXPECT_THAT(heard, ElementsAre("12", "16", "17", "21", "23"));
    EXPECT_FALSE(SEL_is_any_pushed());
    EXPECT_THAT(points, IsEmpty());
}

// In a block the selection belongs to the caller, and activating pushes none. The callback is
// therefore connected by hand and the pick fed in directly. The handle is set aside as a candidate
// for a double click, neither delivered nor left selected.
TEST_F(Hosted, APointBlockKeepsAPickedHandleForADoubleClick) {
    const tag_t handle = make_handle();
    options.allow_display_objects = true;
    MT_item_s item;
    QDUI_selection_s selection;
    UI_POINT_add_menu(true, 0, &item, nullptr, 0, nullptr, "", &options, &selection, &frame);
    selection.callback = {UI_POINT__process_selection, frame};
    activate();
    EXPECT_FALSE(SEL_is_any_pushed());
    const SEL_selected_object_s picked = SEL_make_selected_object(handle);
    EXPECT_TRUE(GIT_select_single(&selection, 1, &picked));
    EXPECT_EQ(selection.double_click_candidate, handle);
    EXPECT_TRUE(selection.selected.empty());
    EXPECT_THAT(points, IsEmpty());
}

// ---- The snap toolbar ----
TEST_F(Hosted, TheToolbarHasASwitchForEachEnabledMethod) {
    const struct {
        Methods enabled;
        int switches;
    } cases[] = {{{}, 73724},
                 {{UI_POINT_END_PT, UI_POINT_ON_CURVE_PT}, 8 | 1024},
                 {{UI_POINT_CONTROL_PT, UI_POINT_DIALOG_PT}, 16 | 32 | 4096},
                 {{UI_POINT_END_PT, UI_POINT_INFERRED_PT, UI_POINT_DIALOG_PT}, 0x79FFC},
                 {{UI_POINT_END_PT, UI_POINT_INFERRED_PT}, 0x79FFC - 4096}};
    for (const auto& [enabled, switches] : cases) {
        methods = enabled;
        UI_POINT_show_toolbar(static_cast<int>(methods.size()), methods.data(), nullptr, &frame);
        activate();
        EXPECT_TRUE(frame->selection->snap_toolbar_shown);
        EXPECT_EQ(frame->selection->snap_switches, switches);
        close();
    }
}

// Starting from centres and ends, the two steps leave ends and faces, and a click at a centre is
// then refused. The toolbar goes away when a method such as End Point is chosen.
TEST_F(Hosted, SwitchesAreRememberedAndTheButtonAsksForTheConstructor) {
    options.show_snap_toolbar = true;
    options.snap_toggles_mask = INFER_PT_centres | INFER_PT_end_points;
    open();
    say("snap centres off");
    say("snap faces on");
    EXPECT_EQ(UI_POINT_ask_snap_toggles_mask(frame), INFER_PT_end_points | INFER_PT_points_on_faces);
    EXPECT_THAT(say("snap"), StartsWith("On: ends, faces, grids."));
    EXPECT_EQ(say("click centre of Extrude(3) top / Hole(4) wall"),
              "Refused: Snapping to such points is switched off.");
    // The toolbar's button ends the host's loop with 888, unlike the menu's entry, which ends it
    // with the number of its item.
    EXPECT_EQ(run_modal("snap constructor"), 888);
    open();
    say("set Method End Point");
    EXPECT_THAT(say("snap"), StartsWith("Refused: There is no snap toolbar"));
}

// A pick without a place takes the middle of the edge, 40,0,12, whereas one at 30,0,12 stays on
// the curve where it was made.
TEST_F(Hosted, APickStandsForTheSnapThatItSuggests) {
    const struct {
        const char* gesture;
        INFER_PT_type_e type;
        Point3 place;
    } cases[] = {{"pick Extrude(3) top / Hole(4) wall", INFER_PT_centre, {20, 20, 12}},
                 {"pick Extrude(3) side 1 / top", INFER_PT_middle, {40, 0, 12}},
                 {"pick Extrude(3) side 1 / top at 30,0,12", INFER_PT_on_curve, {30, 0, 12}},
                 {"pick Extrude(3) top at 30,5,12", INFER_PT_on_face, {30, 5, 12}}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.gesture);
        open();
        say(row.gesture);
        EXPECT_EQ(frame->selection->gesture.snap.type, row.type);
        EXPECT_THAT(frame->selection->gesture.snap.point, IsAt(row.place.x, row.place.y, row.place.z));
    }
}

// The library keeps track of ten toolbars, so showing the eleventh pushes out the first, while the
// second still works.
TEST_F(Hosted, OfElevenToolbarsTheOldestLosesItsButton) {
    std::vector<UI_POINT_frame_s*> frames(11);
    for (UI_POINT_frame_s*& one : frames) {
        UI_POINT_show_toolbar(0, nullptr, nullptr, &one);
        UI_POINT_activate_selection(nullptr, one, "", nullptr);
    }
    // Pressed before the lost one, because the message that one logs would spoil the check that
    // nothing was logged.
    GIT_press_snap_button(frames[1]->selection);
    EXPECT_FALSE(logged("Point frame not found"));
    GIT_press_snap_button(frames[0]->selection);
    EXPECT_TRUE(logged("Point frame not found"));
    // These frames are the test's own, and close() knows only the fixture's.
    std::ranges::for_each(frames, UI_POINT_free);
}

}  // namespace
