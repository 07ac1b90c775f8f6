// Features get names of their own, and the default ones back.
#include "qdutilsint/features/rename.h"

#include "corebase/interfaces.h"
#include "corebase/internals.h"
#include "featurecore/frec_parameters.h"
#include "planecurve/sket.h"
#include "tests/features/choosing.h"
#include "widgetry/dialogs/mt_codes.h"

namespace {

class Rename : public Choosing {
protected:
    // Found once, when the fixture is built, and kept as a pointer, because the tests change the
    // name that it was found by.
    FEATURE_RECORD* const hole = feature("Hole(4)");
    int rename(std::vector<UI_script::Step> steps) const {
        const UI_script user{{"Rename Feature", std::move(steps)}};
        return UI_MODL_rename_feature(hole->tag());
    }
    // Copies the name into the check, which can serve as a step of a script or be called on the
    // spot.
    auto is_called(const std::string& name) const {
        return [this, name] { EXPECT_EQ(hole->GetUserObjectName(), name); };
    }
};

// Apply fixes "Vent". Discard Name then shows its effect on the feature at once, but Cancel undoes
// it and goes back to "Vent", not to the name from before the dialog. The call still returns
// MT_OK, since Apply had changed something.
TEST_F(Rename, CancelTakesBackWhatCameAfterApply) {
    EXPECT_EQ(
        rename({shows("Specify the new name for Hole(4)\n  New Feature Name: Hole(4)\n  <Discard Name>  (not "
                      "now)\n  <OK>"),
                "set New Feature Name Vent", "press Apply", is_called("Vent"), "press Discard Name",
                is_called("Hole(4)"), shows("New Feature Name: Hole(4)\n  <Discard Name>  (not now)"), "press Cancel"}),
        MT_OK);
    is_called("Vent")();
    // This equals the default name apart from case, so it counts as a return to the default and no
    // name of its own is stored.
    EXPECT_EQ(rename({"set New Feature Name hole(4)", "press OK"}), MT_OK);
    EXPECT_EQ(hole->GetOwnName(), "");
    // OK with nothing altered is reported as MT_CANCEL.
    EXPECT_EQ(rename({"press OK"}), MT_CANCEL);
}

TEST_F(Rename, AnInvalidNameChangesNothing) {
    // The first step sets an empty name. The error leads back to the dialog with the feature
    // unchanged, and as nothing was applied the result is MT_CANCEL.
    const UI_script user{{"Rename Feature", {"set New Feature Name", "press Apply"}},
                         {"Invalid Name", {shows("The new feature name \"\" is not valid."), "press OK"}},
                         {"Rename Feature", {is_called("Hole(4)"), "press Cancel"}}};
    EXPECT_EQ(UI_MODL_rename_feature(hole->tag()), MT_CANCEL);
}

TEST_F(Rename, AMasterIsRenamedWithItsFeature) {
    FEATURE_RECORD *sketch = feature("Sketch(2)"), *blend = feature("Edge Blend(6)");
    // A second sketch that already has the name "Plan" provokes the clash below.
    FREC_create(part, "Sketch", "Plan");
    FREC_parameter_facts(hole).initial_master = sketch->tag();
    // The two names are handled separately: the hole is already "Vent" when the sketch's new name
    // is refused, and it stays so. The last entry answers the second call, further down.
    const UI_script user{{"Rename Feature", {"set New Feature Name Vent", "set New Sketch Name Plan", "press Apply"}},
                         {"Failed To Rename Sketch", {shows("A sketch named \"Plan\" already exists."), "press OK"}},
                         {"Rename Feature", {is_called("Vent"), "set New Sketch Name Outline", "press OK"}},
                         {"Rename Feature", {"set New Master Feature Name Rim", "press OK"}}};
    EXPECT_EQ(UI_MODL_rename_feature(hole->tag()), MT_OK);
    EXPECT_EQ(sketch->GetUserObjectName(), "Outline");
    // With a master that is not a sketch, the dialog labels its second field New Master Feature
    // Name.
    FREC_parameter_facts(hole).initial_master = blend->tag();
    EXPECT_EQ(UI_MODL_rename_feature(hole->tag()), MT_OK);
    EXPECT_EQ(blend->GetUserObjectName(), "Rim");
}

TEST_F(Rename, TheSketchersListHearsOfItWhileItIsOpen) {
    // Stands in for the sketcher and counts the notices to its list.
    struct Sketcher final : QDS::System::Planecurveint {
        int calls = 0;
        void AskDeletedConstraints(tag_t, int, const tag_t*, int*, char***) override {}
        void NotifyListDialog() override { ++calls; }
    } sketcher;
    // Declared after `sketcher`, so it is destroyed before the object that it points to.
    const QDS::System::LibraryCallbackRegistrant entry(typeid(QDS::System::Planecurveint).name(), &sketcher);
    FREC_parameter_facts(hole).initial_master = feature("Sketch(2)")->tag();
    for (const bool is_open : {false, true}) {
        SKET_set_list_dialog_active(is_open);
        // Each round gives a name that differs from the present one, so there is a real change to
        // tell about. The count is 0 after the closed round and 1 after the open one.
        rename({is_open ? "set New Sketch Name Outline" : "set New Sketch Name Plan", "press OK"});
        EXPECT_EQ(sketcher.calls, is_open);
    }
}

TEST_F(Rename, WithoutADialog) {
    // The cases build on each other: repeating "Vent" is valid, a line break is refused and leaves
    // "Vent" in place, and an empty name brings the default back.
    const struct {
        const char* name;
        bool is_valid;
        const char* then;
    } cases[] = {{"Vent", true, "Vent"}, {"Vent", true, "Vent"}, {"\n", false, "Vent"}, {"", true, "Hole(4)"}};
    for (const auto& [name, is_valid, then] : cases) {
        EXPECT_EQ(UI_MODL_set_feature_name(hole->tag(), name), is_valid);
        is_called(then)();
    }
}

}  // namespace
