// The test bench for gestures and selections, used as its dialog offers it.
#include "qdutilsint/sandbox/git_sam.h"

#include "corebase/env.h"
#include "corebase/rdebug.h"
#include "numerix/to_zelt.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"
#include "viewkit/disp_obj_signs.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_manager.h"

using namespace QDS;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

class GitSandbox : public Bracket {
protected:
    GitSandbox() {
        UI_do("view top");
        RDEBUG_set_enabled(true);
        RDEBUG_set_flag("GIT_annotations", 1);
    }
    static void run(std::vector<UI_script::Step> steps) {
        steps.emplace_back("press Cancel");
        const UI_script user{{"GIT Sandbox", std::move(steps)}};
        GIT_SAM__create_dialog();
        EXPECT_THAT(DISP_OBJ_ask_handles(), IsEmpty());
    }
    tag_t add_line(const char* name, double x, double y, double to_x, double to_y) const {
        RM_entity* line = RM_create_entity(part, *Zelt::line({x, y, 30}, {to_x, to_y, 30}));
        line->SetName(name);
        return line->tag();
    }
    static std::vector<std::string> ask_reports(const std::string& beginning) {
        std::vector<std::string> reports;
        for (const std::string& line : ERROR_ask_log())
            if (line.starts_with(beginning)) reports.push_back(line);
        return reports;
    }
};

auto refuses(std::string words, std::string reason) {
    return [=] {
        try {
            UI_do(words);
            ADD_FAILURE() << words << " was not refused";
        } catch (const UI_refused& refused) { EXPECT_THAT(refused.what(), HasSubstr(reason)) << words; }
    };
}
std::vector<tag_t> ask_selected() { return SEL_ask_tags_in_list(&SEL_ask_current_selection_context()->selected); }
auto selected(std::vector<tag_t> objects) {
    return [=] { EXPECT_EQ(ask_selected(), objects); };
}

TEST_F(GitSandbox, EachGestureNeedsItsBit) {
    add_line("ruler", 0, 0, 50, 0);
    run({refuses("pick Extrude(3) top", "Nobody waits"), "press GIT_GCB_SINGLE_SELECTION", "pick Extrude(3) top",
         selected({top}), refuses("unpick Extrude(3) top", "Nobody waits"), "press GIT_GCB_SINGLE_DESELECTION",
         "unpick Extrude(3) top", selected({}), refuses("click 1,2,3", "Nobody waits"),
         refuses("pick box 0,0,0 80,40,0", "Nobody waits"), "press GIT_GCB_SINGLE_SELECTION",
         refuses("pick Extrude(3) top", "Nobody waits")});
    run({refuses("pick Extrude(3) top", "Nobody waits")});  // they are off again
}

TEST_F(GitSandbox, ATestHandleIsDraggedAndSetUpByItsMenu) {
    const auto size = [](int expected) {
        return [=] { EXPECT_EQ(DISP_OBJ_ask_object(DISP_OBJ_ask_handles().at(0)).size, expected); };
    };
    const auto at = [](const Math::Point3& expected) {
        return [=] {
            const Math::Point3 place =
                DISP_OBJ_ask_location_for_handle(DISP_OBJ_ask_handles().at(0), DSS_VIEW_ask_work_view());
            EXPECT_NEAR(VEC3_mag(place - expected), 0, 1e-6);
        };
    };
    run({"press GIT_GCB_SINGLE_POSITION",
         "click 10,20,0",
         at({10, 20, 0}),
         refuses("drag origin to 30,20,0", "drag"),
         "press GIT_GCB_HANDLE_DRAG",
         "drag origin to 30,20,0",
         at({30, 20, 0}),
         "set SEL_set_object_selection(): SEL_SELECT_OBJECTS_BOTH",
         "press GIT_GCB_SINGLE_SELECTION",
         refuses("popup origin Small size", "no menu"),
         "set GIT_set_dyn_popup_mode(): GIT_DYNPOP_ANYWHERE",
         refuses("popup origin Small size", "no menu"),
         "set GIT_set_dyn_popup_mode(): GIT_DYNPOP_ANYWHERE_OR_HANDLE",
         "popup origin Small size",
         size(DISP_OBJ_small),
         "press GIT_GCB_DBCLICK",
         "double-click origin",
         size(DISP_OBJ_large),
         "popup origin Medium size",
         size(DISP_OBJ_medium),
         "press GIT_GCB_SINGLE_DESELECTION",
         "unpick origin",
         "popup origin Accept in sel filter cb",
         refuses("pick origin", "can't be used"),
         "click 5,5,0",
         "popup origin 1 Delete handle",
         [] { EXPECT_THAT(DISP_OBJ_ask_handles(), SizeIs(1)); },
         "popup origin D_O Selectability Attr",
         [] { EXPECT_THAT(DISP_OBJ_ask_handles(), IsEmpty()); },
         "popup GIT_SAM handle D_O Selectability Attr",
         [] { EXPECT_THAT(DISP_OBJ_ask_handles(), SizeIs(1)); }});
    EXPECT_THAT(ask_reports("GIT_SAM: QDUI_DBCLICK"), SizeIs(1));
}

TEST_F(GitSandbox, ABoxAroundWhatWasPickedSelectsWhatLiesInIt) {
    const tag_t near = add_line("near", 0, 0, 10, 0), far = add_line("far", 100, 100, 110, 100),
                between = add_line("between", 50, 50, 60, 60), crossing = add_line("crossing", 50, 50, 200, 50);
    const auto boxes = [](int count) {  // of six polylines each
        return
            [=] { EXPECT_EQ(std::ranges::count_if(DSS_ask_picture(), &DSS_primitive_s::temporary_label), 6 * count); };
    };
    const auto box_selects = [](std::vector<tag_t> expected) {
        return [=] {
            std::vector<tag_t> objects = ask_selected();
            std::ranges::sort(objects);
            EXPECT_EQ(objects, expected);
        };
    };
    run({"press GIT_GCB_CLASS_LIKE_SELECTION", "pick near", boxes(0), "press Enable 3D Box Selection", "pick far",
         boxes(1), "press Do 3D Box Selection", box_selects({near, far, between}), "press Do 3D Box Selection",
         box_selects({near, far, between}), "unpick", "pick near far",
         "press 3DBox Rule: Inside+Crossing (on) / Inside Only (off)", "press Do 3D Box Selection",
         [&] { EXPECT_THAT(ask_selected(), Contains(crossing)); }});
    EXPECT_THAT(DSS_ask_picture(), Not(Contains(testing::Field(&DSS_primitive_s::temporary_label, testing::Ne(0)))));
}

TEST_F(GitSandbox, ABoxSelectsFacesAndEdgesOfABodyThatReachesBeyondIt) {
    const tag_t edge = find("Extrude(3) side 1 / top");
    run({"press GIT_GCB_CLASS_LIKE_SELECTION", "press Enable 3D Box Selection", "pick Extrude(3) top",
         "press Do 3D Box Selection", [&] {
             EXPECT_THAT(ask_selected(), testing::IsSupersetOf({top, edge}));
         }});
}

TEST_F(GitSandbox, AStrokeAndAContainerSelectManyLines) {
    const tag_t first = add_line("first", 10, 0, 10, 30), second = add_line("second", 20, 0, 20, 30),
                third = add_line("third", 70, 0, 70, 30), point = find("Point(8) point");
    run({"press GIT_GCB_SINGLE_SELECTION", "press GIT_GCB_DRAG_PATH", "drag from 5,10,12 to 30,10,12",
         selected({first, second}), "press GIT_GCB_CLASS_LIKE_SELECTION", "unpick", "press Selection Container Test",
         "pick third",
         [&] {
             EXPECT_THAT(ask_selected(), testing::IsSupersetOf({first, second, third}));
             EXPECT_THAT(ask_selected(), Not(Contains(point)));
         },
         "unpick", "press Selection Container Test", "pick third", selected({third}), "unpick",
         "press filterProc: Reject Lines", refuses("pick first", "can't be used")});
}

// ---- Filters ----
TEST_F(GitSandbox, FiltersAreTriedAndThenCopied) {
    const auto shows = [](std::string text) { return [=] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); }; };
    run({"press GIT_GCB_SINGLE_SELECTION", "press Test Objects", "set Select Operation: Add Multiple Elements",
         "type Search by ID: FACE_ALL", "press Execute", shows("Viewed: ORVANE_FE_FACE_ALL"),
         "set Select Operation: Enable Single Element", "set Entries row 1", "press Execute",
         shows("Select Filter to View: "), "pick Extrude(3) top", "pick Extrude(3) body", "press Copy FM to Sandbox",
         "pick Extrude(3) bottom", refuses("pick Hole(4)", "kind"), "set Select Operation: Clear Element List",
         "press Execute", shows("Viewed: (empty)")});
    EXPECT_THAT(ask_reports("Object is supported by: ORVANE_FE_FACE_ALL"), SizeIs(2));
    EXPECT_THAT(ask_reports("Object is not supported by any"), SizeIs(1));
    UI_do("pick Extrude(3) body");  // the session's selection is as before
}

TEST_F(GitSandbox, GoesOnWithTheLastFilterOperation) {
    run({"set Select Operation: Add Multiple Elements"});
    run({"press Execute", "press Select All", "type Search by ID: FACE_ALL", "press Execute",
         [] { EXPECT_THAT(UI_show().back(), HasSubstr("Viewed: ORVANE_FE_FACE_ALL\n")); }});
}

TEST_F(GitSandbox, FiltersGoToThePreviousSelectionAndBackAsTheyAre) {
    run({"press Copy Previous Ctx to FM", "set Select Operation: Enable Multiple Elements",
         "set Search by ID: PLANAR_FACE", "press Execute", "set Select Operation: Add Multiple Init Elements",
         "set Search by ID: FACE_ALL", "press Execute", "press Copy FM to Previous Ctx",
         "press Copy Previous Ctx to FM", "set Select Filter to View: Enabled Elements (Active Filter)",
         [] { EXPECT_THAT(UI_show().back(), HasSubstr("Viewed: ORVANE_FE_PLANAR_FACE\n")); }});
}

TEST(FilterManager, TakesWhatItsListsSay) {
    using namespace SEL;
    const SEL_selected_object_s line{.type = RM_line}, arc{.type = RM_arc}, feature{.type = RM_feature};
    const FilterNames lines{"ORVANE_FE_LINE"}, arcs{"ORVANE_FE_CIRCLE"};
    const auto takes = [&](const FilterManager& filters) {
        return std::string(filters.Admits(line) ? "line " : "") + (filters.Admits(arc) ? "arc " : "") +
               (filters.Admits(feature) ? "feature " : "");
    };
    FilterManager filters;
    EXPECT_EQ(takes(filters), "line arc feature ");
    filters.AddToList(SEL_hidden_elements, lines);
    EXPECT_EQ(takes(filters), "arc feature ");
    filters.AddToList(SEL_enabled_elements, lines);
    EXPECT_EQ(takes(filters), "line ");
    filters.SetList(SEL_reset_elements, arcs);
    filters.EnableResetElements();
    EXPECT_EQ(takes(filters), "arc ");
    filters.SetList(SEL_initial_elements, lines);
    filters.Begin({.preserves_filter_choice = true});
    EXPECT_EQ(takes(filters), "arc ");
    filters.Begin({});
    EXPECT_EQ(takes(filters), "line ");
    filters.RemoveFromList(SEL_supported_elements, lines);  // and so from all lists
    EXPECT_THAT(filters.AskList(SEL_enabled_elements), IsEmpty());
    filters.AddToList(SEL_enabled_elements, lines);
    EXPECT_THAT(filters.AskList(SEL_enabled_elements), IsEmpty());
    FilterTypes types;
    types.rm_types[RM_line] = true;
    filters.SetTypes(types);
    EXPECT_EQ(takes(filters), "line ");
    types.triples = {{{RM_line}, false}, {{RM_arc}, true}};  // what is refused goes before the type
    filters.SetTypes(types);
    EXPECT_EQ(takes(filters), "arc ");
    types.triples = {{{RM_arc}, false}};
    filters.AddToList(SEL_enabled_elements, arcs);  // and before the lists
    filters.SetTypes(types);
    EXPECT_EQ(takes(filters), "line ");
    filters.RemoveFromList(SEL_enabled_elements, arcs);
    filters.SetTypes({.triples = {{{RM_arc}, false}}});  // the others as without it
    EXPECT_EQ(takes(filters), "feature ");
    filters.SetTypes({});
    FilterItem::SetEnabledItemList({"ORVANE_FE_CIRCLE"});
    EXPECT_EQ(takes(filters), "arc ");
    FilterItem::DisableAllItems();
    EXPECT_EQ(takes(filters), "arc feature ");
}

TEST_F(GitSandbox, TypesAreSetByTheirNumbers) {
    const tag_t ruler = add_line("ruler", 0, 0, 50, 0);
    run({"press GIT_GCB_SINGLE_SELECTION", "set RM Type:#1 352",
         [] { EXPECT_THAT(UI_show().back(), HasSubstr("RM type value exceeds maximum limit!")); }, "set RM Type:#1 3",
         "press Set Bits", "press Copy FM to Sandbox", refuses("pick Extrude(3) top", "kind"), "pick ruler",
         selected({ruler}), "press Clear Bits", "press Copy FM to Sandbox", "pick Extrude(3) top"});
}

TEST_F(GitSandbox, ATripleIsEnabledOrRefused) {
    add_line("ruler", 0, 0, 50, 0);
    run({"press GIT_GCB_CLASS_LIKE_SELECTION", "set RM Type:#2 3", "press Disable Triple", "press Copy FM to Sandbox",
         refuses("pick ruler", "kind"), "pick Extrude(3) top", "press Enable Triple", "press Copy FM to Sandbox",
         "pick ruler", refuses("pick Extrude(3) bottom", "kind")});
}

// ---- Bitmaps ----
class SandboxBitmaps : public GitSandbox {
protected:
    ~SandboxBitmaps() override {
        for (const char* name : {"QDII_BITMAP_NAMES", "QDII_BITMAP_COLORS", "QDII_BITMAP_OFFSET_LENGTH"})
            ENV_set_variable(name, nullptr);
    }
    static std::vector<DISP_OBJ_object_s> ask_signs() {
        std::vector<DISP_OBJ_object_s> signs;
        for (const tag_t object : DISP_OBJ_ask_objects()) signs.push_back(DISP_OBJ_ask_object(object));
        std::erase_if(signs, [](const DISP_OBJ_object_s& one) { return one.type == DISP_OBJ_GROUP_TYPE; });
        return signs;
    }
    static std::vector<std::string> ask_names() {
        std::vector<std::string> names;
        for (const DISP_OBJ_object_s& sign : ask_signs())
            names.push_back(static_cast<const DISP_OBJ_sign_s*>(sign.own_data.get())->bitmap);
        return names;
    }
};

TEST_F(SandboxBitmaps, TheMenuChangedLastSaysWhatIsMade) {
    constexpr struct {
        const char* choice;
        int type, subtype;
    } cases[] = {{"set On Object Selection Create Bitmap Point (NO SHOW THROUGH)", 3, 7},
                 {"set On Object Selection Create Bitmap Handle (SHOW THROUGH)", 2, 21},
                 {"set On Object Selection Create Bitmap Handle (OVERLAY)", 2, 21},
                 {"set On Handle Selection Create 2D angular offset handle", 2, 15},
                 {"set On Handle Selection Create 2D angular handle", 2, 14},
                 {"set On Handle Selection Create 2D linear offset handle", 2, 17},
                 {"set On Handle Selection Create 2D linear handle", 2, 16},
                 {"set On Handle Selection Create 2D non-linear offset handle", 2, 13},
                 {"set On Handle Selection Create 2D non-linear handle", 2, 12},
                 {"set On Handle Selection Create 2D linear pipe handle", 13, 0},
                 {"set On Handle Selection Create 2D linear angular handle", 15, 0}};
    std::vector<UI_script::Step> steps{"press GIT_GCB_CLASS_LIKE_SELECTION"};
    for (const auto& [choice, type, subtype] : cases)
        for (const UI_script::Step& step : std::initializer_list<UI_script::Step>{
                 choice, "pick Extrude(3) top", "unpick", [=] {
                     const DISP_OBJ_object_s made = ask_signs().back();
                     EXPECT_EQ(made.type, type) << choice;
                     EXPECT_EQ(made.subtype, subtype) << choice;
                     EXPECT_TRUE(std::ranges::any_of(DSS_ask_picture(), [](const DSS_primitive_s& one) {
                         return one.object == DISP_OBJ_ask_objects().back();
                     })) << choice;
                 }})
            steps.push_back(step);
    run(steps);
    EXPECT_THAT(ask_signs(), SizeIs(std::size(cases)));  // they outlive the dialog
    EXPECT_EQ(DISP_OBJ_ask_type_name(DISP_OBJ_ask_objects().front()), "Face (" + std::to_string(top) + ")");
    run({"press Delete All Handles"});
    EXPECT_THAT(DISP_OBJ_ask_objects(), IsEmpty());
}

TEST_F(SandboxBitmaps, TakeTheirNamesInTurn) {
    ENV_set_variable("QDII_BITMAP_NAMES", "sun,,moon,");
    ENV_set_variable("QDII_BITMAP_COLORS", "25 217");
    ENV_set_variable("QDII_BITMAP_OFFSET_LENGTH", "-1");
    RDEBUG_set_flag("Vistel_Coordinator", 1);
    run({"press GIT_GCB_SINGLE_SELECTION", "press Create Bitmaps Screen Parallel",
         "set On Object Selection Create Bitmap Handle (SHOW THROUGH)",
         "pick Extrude(3) top Extrude(3) bottom Hole(4) wall Hole(5) wall"});
    EXPECT_THAT(ask_names(), ElementsAre("sun", "", "moon", "sun"));
    EXPECT_EQ(ask_signs().front().colour, 25);
    EXPECT_EQ(ask_signs().front().subtype, DISP_OBJ_HANDLE_BITMAP_SUBTYPE);
    EXPECT_THAT(ask_reports("    subtype: DISP_OBJ_HANDLE_BITMAP_SUBTYPE"), SizeIs(4));
}

// ---- Around the dialog ----
TEST_F(GitSandbox, TellsThatTheFrameworksOwnTestsWereAskedFor) {
    RDEBUG_set_flag("GIT_OutputXML", 1);
    run({"press GIT_GCB_SINGLE_SELECTION", "pick Extrude(3) top", [] { RDEBUG_set_flag("GIT_ActionProcessor", 1); },
         "pick Extrude(3) bottom", selected({top, bottom})});
    EXPECT_THAT(ask_reports("SEL_AUTOTEST__dump_xml_data: gesture 1"), SizeIs(2));
    EXPECT_THAT(ask_reports("TestGesture: gesture 1"), SizeIs(1));
}

TEST_F(GitSandbox, LeavesTheSessionAsItWas) {
    UI_do("pick Extrude(3) top");
    run({"press GIT_GCB_CLASS_LIKE_SELECTION", "pick Extrude(3) bottom", "press Inherit GS", selected({bottom, top}),
         "unpick Extrude(3) top", "press Register dbclick_filter_cb"});
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), ElementsAre(top));
    EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(top));
    run({[] { EXPECT_THAT(UI_show().back(), HasSubstr("[x] Register dbclick_filter_cb")); },
         "press GIT_GCB_CLASS_LIKE_SELECTION", "pick Extrude(3) bottom", "press Populate GS"});
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), ElementsAre(bottom));
}

TEST_F(GitSandbox, SelectsAllThatIsVisible) {
    run({"press GIT_GCB_SINGLE_SELECTION", "press Cycle WkVw and Select Visible Objects", "press Test Bit Filters",
         "press Test Convenience Filter Functions", [] { EXPECT_THAT(ask_selected(), Not(IsEmpty())); }});
    EXPECT_THAT(ask_reports("CYCLE VIS OBJS: count = "), SizeIs(1));
    EXPECT_THAT(ask_reports("SEL_enable_all_bodies: 1 of "), SizeIs(1));
}

}  // namespace
