// Every kind of measure: labelled by its dialog, labelled again from what the part holds, and following the part.
#include "modelstore/part.h"
#include "modelstore/part_names.h"
#include "numerix/acom.h"
#include "tests/measure/session.h"
#include "viewkit/disp_obj.h"
#include "widgetry/windows/gwif.h"

namespace {
// One measure to try. dialog is both the menu entry and the dialog that the script answers, and
// name becomes the end of the test's name.
struct Kind {
    const char* name;
    const char* dialog;
    std::vector<UI_script::Step> steps;
    const char *text, *higher;  // the beginning of its label, for a plate of 12 and of 20
};
// googletest finds this by argument-dependent lookup, so it must stay in the namespace of Kind. As
// the output names the tests, each name has to be unique and free of spaces.
void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }

// The hole has a radius of 4, so its wall measures 2 * pi * 4 * 12 = 301.6 mm^2 and at a height of
// 20 it is 502.7 mm^2. The edge length, the angles and the largest radius don't depend on the
// height, so both their texts agree.
const Kind kinds[] = {
    {"Projected",
     "Measure Distance",
     {"set Type Projected", "pick Extrude(3) top Extrude(3) bottom", "pick Hole(4) wall"},
     "12.0 mm",
     "20.0 mm"},
    {"Length", "Measure Distance", {"set Type Length", "pick Extrude(3) top / Hole(4) wall"}, "25.1 mm", "25.1 mm"},
    {"Angle", "Measure Angle", {"pick Extrude(3) top Extrude(3) side 1"}, "90.0 ", "90.0 "},
    {"Face", "Measure Face", {"pick Hole(4) wall"}, "Area=301.6 mm^2", "Area=502.7 mm^2"},
    {"Body", "Measure Body", {"pick Extrude(3) body"}, "Volume=36169.3 mm^3", "Volume=59183.5 mm^3"},
    {"Point",
     "Measure Point",
     {"click centre of Extrude(3) top / Hole(4) wall", "set Reference Absolute"},
     "X=20.0 mm \nY=20.0 mm \nZ=12.0",
     "X=20.0 mm \nY=20.0 mm \nZ=20.0"},
    {"Radius",
     "Measure Extremes",
     {"set Type Largest Radius", "pick Hole(5) wall", "set Step Directions", "pick Hole(4) wall"},
     "R 50.0 mm",
     "R 50.0 mm"},
    {"PolarAngle",
     "Measure Extremes",
     {"set Type Largest Angle", "pick Hole(5) wall", "set Step Directions", "pick Hole(4) wall",
      "pick Extrude(3) bottom / side 1"},
     "14.5 ",
     "14.5 "}};

class LabelledMeasure : public MeasuringSession, public testing::WithParamInterface<Kind> {
protected:
    // With any number of labels but one, the count takes the place of the text. A failed
    // comparison then tells how many there were, and "0 labels" can be expected like a text.
    static std::string text() {
        const auto labels = MT_gwif_ask_labels();
        return labels.size() == 1 ? labels[0]->item(0).label : std::to_string(labels.size()) + " labels";
    }
    static std::pair<int, int> place() {
        // The display is brought up to date first, so that the geometry read is that of the
        // present view.
        DISP_OBJ_make_display_current();
        const auto box = MT_gwif_ask_geometry(MT_gwif_ask_labels().at(0).get());
        return {box.x, box.y};
    }
    // Needs a label on display, since place() throws without one.
    static void expect_same_place_when_shown_again() {
        const auto before = place();
        UI_do("menu Hide Labels");
        UI_do("menu Show Labels");
        EXPECT_EQ(place(), before);
    }
};
}  // namespace

TEST_P(LabelledMeasure, FollowsThePart) {
    using testing::StartsWith;
    const Kind& kind = GetParam();
    acom.decimal_places = 1;
    std::vector<UI_script::Step> steps = kind.steps;
    // These steps are the same for each kind: the measure is kept in the part and shown with a
    // label.
    steps.insert(steps.end(), {"set Associative on", "set Annotation Label", "press OK"});
    // The script has to exist before the menu steps open its dialogs. The undos and redos below
    // open none, so two entries are enough.
    const UI_script user{{kind.dialog, steps}, {"Edit Parameters", {"set height 20", "press OK"}}};
    UI_do("zoom 0.5");  // from now on the view no longer fits itself to what is shown
    UI_do(std::string("menu ") + kind.dialog);
    const std::string first = text();
    EXPECT_THAT(first, StartsWith(kind.text));
    expect_same_place_when_shown_again();
    EXPECT_EQ(text(), first);

    UI_do("pick Extrude(3)");
    UI_do("menu Edit Parameters");
    EXPECT_THAT(text(), StartsWith(kind.higher));
    // The first undo takes back the height and the second the measure itself, along with its
    // label.
    UI_do("undo");
    EXPECT_EQ(text(), first);
    UI_do("undo");
    EXPECT_EQ(text(), "0 labels");
    UI_do("redo");
    UI_do("redo");
    // Both steps are redone by now, so the label has to be back for this to find a place at all.
    expect_same_place_when_shown_again();
}
// The names read like Labels/LabelledMeasure.FollowsThePart/Projected.
INSTANTIATE_TEST_SUITE_P(Labels, LabelledMeasure, testing::ValuesIn(kinds), testing::PrintToStringParamName());

TEST_F(MeasuringSession, AnEditChangesTheKindOfTheLabelAndMayTakeItAway) {
    // The three entries serve one creation and two edits of the same measure. Each edit first
    // checks what the one before left behind: the radius of 4, then the edge length 2 * pi * 4 =
    // 25.13274.
    const UI_script user{
        {"Measure Distance",
         {"set Type Radius", "pick Hole(4) wall", "set Associative on", "set Annotation Both", "press OK"}},
        {"Measure Distance",
         {shows("R 4.00000 mm"), "set Type Length", "pick Extrude(3) top / Hole(4) wall", "press OK"}},
        {"Measure Distance", {shows("== Label 1 ==\n  25.13274 mm"), "set Annotation None", "press OK"}}};
    UI_do("menu Measure Distance");
    // Selecting the label selects its measure, which is why Edit Parameters opens Measure Distance
    // again.
    UI_do("label 1 select");
    UI_do("menu Edit Parameters");
    // The length takes the place of the radius: a second label would mean that the old one was
    // left behind.
    EXPECT_EQ(MT_gwif_ask_labels().size(), 1u);
    UI_do("menu Edit Parameters");
    UI_do("unpick");  // while it is selected it shows one all the same
    EXPECT_THAT(MT_gwif_ask_labels(), testing::IsEmpty());
}

// Its measure wasn't kept, so nothing else knows what it shows.
TEST_F(MeasuringSession, AHiddenLabelComesBackWhileWhatItShowsHolds) {
    const UI_script user{
        {"Measure Distance", {"pick Extrude(3) top Extrude(3) bottom", "set Annotation Label", "press OK"}},
        {"Edit Parameters", {"set height 20", "press OK"}}};
    UI_do("menu Measure Distance");
    UI_do("unpick");
    // Done twice, because a label that has come back must be able to be hidden and shown again.
    for (const int time : {1, 2}) {
        UI_do("menu Hide Labels");
        EXPECT_THAT(MT_gwif_ask_labels(), testing::IsEmpty());
        UI_do("menu Show Labels");
        EXPECT_EQ(MT_gwif_ask_labels().size(), 1u) << time;
    }
    UI_do("menu Hide Labels");
    UI_do("pick Extrude(3)");
    UI_do("menu Edit Parameters");
    // The distance was 12 and is now 20, so the hidden label no longer holds. Nothing is left to
    // show, and the menu entry is refused.
    EXPECT_THROW(UI_do("menu Show Labels"), UI_refused);
}

TEST_F(MeasuringSession, LabelsInWorkCoordinatesGoWithThese) {
    const UI_script user{
        {"Measure Point", {"click centre of Extrude(3) top / Hole(4) wall", "set Annotation Label", "press OK"}},
        {"Measure Point", {"set Reference Absolute", "click centre of Hole(5) bottom / wall", "press OK"}},
        {"Measure Angle",
         {"set Type Objects in Work Plane", "pick Extrude(3) side 1 / top", "pick Extrude(3) side 2 / top",
          "set Annotation Label", "press OK"}},
        {"Coordinate System", {"pick Extrude(3) side 2", "press OK"}}};
    for (const char* step : {"menu Measure Point", "menu Measure Point", "menu Measure Angle"}) UI_do(step);
    // Turning the work coordinates leaves only the point with the absolute reference. The other
    // point and the angle in the work plane depend on them, and return with the undo.
    for (const auto& [step, labels] : {std::pair{"unpick", 3u}, {"menu Orient WCS", 1u}, {"undo", 3u}, {"redo", 1u}}) {
        UI_do(step);
        EXPECT_EQ(MT_gwif_ask_labels().size(), labels) << step;
    }
}

TEST_F(MeasuringSession, ThePartNavigatorTellsWhenAMeasuredComponentIsClosed) {
    const UI_script user{
        {"Measure Distance",
         {"pick BRACKET: Extrude(3) top", "pick SHAPES: Extrude(5) top", "set Associative on", "press OK"}}};
    for (const char* step : {"menu Sample Assembly", "menu Measure Distance", "menu Part Navigator"}) UI_do(step);
    const auto out_of_date = testing::Contains(testing::HasSubstr("Out of Date"));
    // Nothing is out of date beforehand, so the later match comes from the steps after this one.
    EXPECT_THAT(UI_show(), testing::Not(out_of_date));
    // Asked while the part is still loaded, since the tag is needed to close it.
    const tag_t shapes = PART_ask_part_of_filename_tol("shapes");
    CONTEXT_set_work_part(shapes);
    PART_close(shapes);
    EXPECT_THAT(UI_show(), out_of_date);
}
