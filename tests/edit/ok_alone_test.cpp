// Editing by OK alone, without a change: everything stays as it was, and there is nothing to undo. And what the user
// can't see for now stays when he changes the rest.
#include "application/start.h"
#include "featurecore/update_marks.h"
#include "gaugework/measure.h"
#include "modelstore/collector.h"
#include "modelstore/unit_table.h"
#include "occtree/occ.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "widgetry/selection/pscm.h"

using namespace testing;

namespace {

// Takes the place of the current user for its own lifetime and puts the former one back at the
// end, so it can be nested inside a running script.
struct PressesOk final : UI_source {  // whatever is asked or told
    bool step() override {
        UI_do("press OK");
        return true;
    }
    PressesOk() : before(std::exchange(UI_user, this)) {}
    ~PressesOk() override { UI_user = before; }
    UI_source* const before;
};

struct Kind {
    const char* name;
    // It is also the title of the dialog that the script answers, and the name that undoing the
    // making must report.
    const char* command;  // that makes one
    std::vector<UI_script::Step> steps;
    const char* editor = "Edit Parameters";
};

void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }

class OkAlone : public Bracket, public WithParamInterface<Kind> {
protected:
    static void menu(const std::string& command) { UI_do("menu \"" + command + "\""); }
    // Features come before entities here, and make() relies on that order if a command leaves more
    // than one new object.
    std::vector<tag_t> ask_all() const {
        std::vector<tag_t> all;
        for (const auto* feature : FREC_ask_features_of_part(part)) all.push_back(feature->tag());
        for (const auto* entity : RM_ask_entities_of_part(part)) all.push_back(entity->tag());
        return all;
    }
    // Finds the new object by comparing the tags before and after the command. At least one must
    // be new, as the search result is dereferenced without a check.
    tag_t make() const {
        const std::vector<tag_t> before = ask_all();
        const UI_script user{{GetParam().command, GetParam().steps}};
        menu(GetParam().command);
        const std::vector<tag_t> after = ask_all();
        return *std::ranges::find_if(after, [&](tag_t object) { return !std::ranges::count(before, object); });
    }
    void suppress_hole(bool suppressed) const {
        TAG_ask<FEATURE_RECORD>(find("Hole(4)"))->SetSuppressed(suppressed);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    void prefer_inches() const {
        using namespace QDS::Part::Unit;
        SetDefaultTypeOverride(part, MEASURE_LENGTH, GetType(part, "in"));
        SetDefaultTypeOverride(part, MEASURE_ANGLE, GetType(part, "Radian"));
    }
    void work_in_assembly() const {
        const tag_t assembly = PART_create("assembly", "", PART_english);
        tag_t instance = NULL_TAG;
        // A quarter turn about Z together with an offset of 1, 2, 3: a point or direction taken in
        // the wrong coordinate system would not come out the same by chance.
        ASSERT_EQ(OCC_add_instance(assembly, part, {{1, 2, 3}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}}, "", &instance), 0);
        CONTEXT_set_root_part(assembly);
        CONTEXT_set_work_occ(OCC_find_child_part_occ_for_instance(OCC_ask_root_of_occ_part(assembly), instance));
    }

    // Whatever the edit has changed, in a step or without one, would be the latest that can be undone.
    void edit_and_undo(tag_t made) const {
        const PressesOk user;
        UNDO_QD_set_mark(UNDO_visible, "OK alone");
        PSCM_tag_selected(made);
        menu(GetParam().editor);
        // Clears the selection before the undo removes the selected object.
        UI_do("unpick");
        EXPECT_EQ(UNDO_undo_latest(), GetParam().command);
        EXPECT_FALSE(TAG_ask_pointer_of_tag(made)) << "that was an edit";
    }

    const Session session;
    // Looked up while the hole is still there, because the test below needs the tag after Hole(4)
    // has been suppressed.
    const tag_t rim_tag = find("Extrude(3) top / Hole(4) wall");
};

// The same edit under four conditions, each with an object of its own, since edit_and_undo() uses
// it up. The assembly comes last because nothing here sets the context back to the part.
TEST_P(OkAlone, ChangesNothing) {
    edit_and_undo(make());
    tag_t made = make();
    {
        SCOPED_TRACE("while a parent is suppressed");
        suppress_hole(true);
        edit_and_undo(made);
        suppress_hole(false);
    }
    made = make();
    {
        SCOPED_TRACE("while other units are preferred");
        prefer_inches();
        edit_and_undo(made);
    }
    made = make();
    SCOPED_TRACE("in a turned component of an assembly in inches");
    work_in_assembly();
    edit_and_undo(made);
}

constexpr char rim[] = "pick Extrude(3) top / Hole(4) wall", other_rim[] = "pick Extrude(3) top / Hole(5) wall",
               wall[] = "pick Hole(4) wall", other_wall[] = "pick Hole(5) wall", keep[] = "set Associative on",
               ok[] = "press OK";

// The lengths are formulas such as height / 3 and depth / 7. Thirds and sevenths have no finite
// decimal form, so an editor that wrote back the number it shows would change the value. The names
// become parts of the test names and must be unique, with letters and digits alone.
INSTANTIATE_TEST_SUITE_P(
    Of, OkAlone,
    Values(Kind{"Centre", "Point", {"set Type Arc/Ellipse/Sphere Center", rim, ok}, "Edit Point"},
           Kind{"PlaceOnCurve",
                "Point",
                {"set Type Point on Curve/Edge", rim, "set Location Arc Length", "set Curve Length height / 3", ok},
                "Edit Point"},
           Kind{"OffsetPoint", "Point", {rim, "set Offset Rectangular", "set Delta X depth / 7", ok}, "Edit Point"},
           Kind{"Vector", "Vector", {"set Type Two Points", rim, other_rim, ok}, "Edit Vector"},
           Kind{"CsysOfPoints",
                "Coordinate System",
                {"set Type Origin, X-point, Y-point", "set Point Method Arc/Ellipse/Sphere Center", rim, other_rim,
                 "set Point Method End Point", "pick Extrude(3) side 1 / top", ok},
                "Edit Coordinate System"},
           Kind{"CsysOfAxes",
                "Coordinate System",
                {"set Type X-axis, Y-axis", wall, "pick Extrude(3) side 1 / top", ok},
                "Edit Coordinate System"},
           Kind{"Distance", "Measure Distance", {wall, other_wall, keep, ok}},
           Kind{"DistanceOfSets",
                "Measure Distance",
                {"set Between Sets on", wall, "pick Extrude(3) side 2", "set Step Second Set", other_wall, keep, ok}},
           Kind{"Length", "Measure Distance", {"set Type Length", rim, other_rim, keep, ok}},
           Kind{"Angle", "Measure Angle", {wall, "pick Extrude(3) side 1 / top", keep, ok}},
           Kind{"Circle", "Measure Extremes", {"set Type Enclosing Circle", rim, other_rim, keep, ok}},
           Kind{"Faces", "Measure Face", {wall, other_wall, keep, ok}},
           Kind{"Bodies", "Measure Body", {"pick Extrude(3) body", keep, ok}}),
    [](const auto& kind) { return kind.param.name; });

// ---- With a change ----
class AwayForNow : public OkAlone {};

TEST_P(AwayForNow, StaysAmongWhatIsMeasured) {
    const tag_t made = make();
    suppress_hole(true);
    PSCM_tag_selected(made);
    {
        // The dialog is awaited under the command's title, although the editor's menu entry opens
        // it.
        const UI_script user{{GetParam().command, {"pick Extrude(3) side 2 / top", ok}}};
        menu(GetParam().editor);
    }
    const SCALAR_definition_s& measured = SCALAR_ask(made)->GetDefinition();
    const tag_t collector = measured.collectors[0];
    // The definition keeps its objects either in a collector or in a plain list, so both are read.
    // Three are expected: the rim of Hole(5), the edge just picked, and the rim of the suppressed
    // Hole(4), which the dialog must not drop.
    EXPECT_THAT(collector ? QDS::SC_ask_members(collector) : measured.objects,
                UnorderedElementsAre(find("Extrude(3) top / Hole(5) wall"), find("Extrude(3) side 2 / top"), rim_tag));
}

INSTANTIATE_TEST_SUITE_P(
    Of, AwayForNow,
    Values(Kind{"Length", "Measure Distance", {"set Type Length", rim, other_rim, keep, ok}},
           Kind{"Circle", "Measure Extremes", {"set Type Enclosing Circle", rim, other_rim, keep, ok}}),
    [](const auto& kind) { return kind.param.name; });

}  // namespace
