// Which expressions the "Expressions" dialog lists.
#include "corebase/interfaces.h"
#include "corebase/internals.h"
#include "corebase/sm.h"
#include "featurecore/frec_facts.h"
#include "featurecore/frec_parameters.h"
#include "filterdesk/partnav.h"
#include "proofline/check.h"
#include "qdutilsint/expressions/exp_filter.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "tests/expressions/exp_main_dialog.h"
#include "viewkit/dss_hilt.h"

namespace {

// Checks which expressions the "Expressions" dialog lists for each kind of filter, how filters are
// remembered, and which expressions belong to a feature. The fixture makes the kinds differ: width
// belongs to the plate, and p1 belongs to the hole and comes from the system. Dialog tests choose
// a kind and perhaps a filter text, then compare the visible rows; names_of asks for the
// expressions of an object without a dialog. Settings outlive one dialog, so some tests open it
// twice in a row.
struct ExpressionListing : ExpressionsDialogTest {
    ExpressionListing() {
        // Without this p1 would count as user-defined and appear in the default list.
        bore->SetOrigin(EXP_generic::by_system);
        hole->AddExpression(bore);
        plate->AddExpression(width);
    }
    // The call allocates the array, so it is released here with SM_free; the expressions in it
    // stay with their part.
    static Names names_of(tag_t object) {
        int size = 0;
        EXP_generic** found = nullptr;
        EXP__ask_exps_of_tag(object, &size, &found);
        Names names;
        for (int i = 0; i < size; ++i) names.push_back(found[i]->GetVarName());
        SM_free(found);
        return names;
    }
    EXP_generic* bore = add(part, "p1=8[mm]", mm);
    FEATURE_RECORD *plate = FREC_create(part, "Extrude", "Extrude(1)"), *hole = FREC_create(part, "Hole", "Hole(2)");
};

TEST_F(ExpressionListing, EachKindHasItsOwn) {
    add(part, "label=\"A\"", {}, EXP_generic::String);
    // The capital letter matters: P2 counts as a named expression, while p1, p3 and p4 do not.
    add(part, "P2=1")->SetOrigin(EXP_generic::by_measure);
    add(part, "p3=1")->SetOrigin(EXP_generic::by_attribute);
    add(create_part("wheel"), "size=5");
    add(part, "p4=wheel::size");
    MQC_create_check(depth, {.name = "Limit"});
    // An expression that suppresses a feature counts as one of its own, so count appears under
    // "Hole" beside p1.
    FREC_parameter_facts(hole).suppress_exp = count->tag();
    PARTNAV_save_filter("Plates", [&](const FEATURE_RECORD* feature) { return feature == plate; });
    // Each filter text fits just the listed names. The value 40 is depth, half of width. "*[mm]"
    // looks at the formula text, so it finds p1 but not width, which has the unit without writing
    // it. "*h=8*" matches the name and formula together, as in width=80.
    const struct {
        const char *kind, *filter;
        Names listed;
    } cases[] = {{"User Defined", nullptr, {"count", "depth", "label", "width"}},
                 {"Named", nullptr, {"count", "depth", "label", "P2", "width"}},
                 {"Filter by Name", "?i*", {"width"}},
                 {"Filter by Value", "40", {"depth"}},
                 {"Filter by Formula", "*[mm]", {"p1"}},
                 {"Filter by String", "*h=8*", {"width"}},
                 {"Filter by Comment", "*plate", {"width"}},
                 {"Filter by Expression Type", "String", {"label"}},
                 {"Filter by Feature Type", "Hole", {"count", "p1"}},
                 {"Filter by Part Navigator Filter", nullptr, {"width"}},
                 {"Object Parameters", nullptr, {}},
                 {"Measurement Expressions", nullptr, {"P2"}},
                 {"Attribute Expressions", nullptr, {"p3"}},
                 {"Interpart Expressions", nullptr, {"p4"}},
                 {"Current Feature", nullptr, {}},
                 {"Checked", nullptr, {"depth"}},
                 {"All", nullptr, {"count", "depth", "label", "p1", "P2", "p3", "p4", "width"}}};
    // All kinds run in one open dialog, so each must also replace what the one before it listed.
    // For the unused ones two names are enough: nothing refers to label, while depth uses width.
    act({[&] {
             for (const auto& [kind, filter, listed] : cases) {
                 UI_do(std::string("set Listed Expressions ") + kind);
                 if (filter) UI_do(std::string("set Filter ") + filter);
                 EXPECT_EQ(rows(), listed) << kind;
             }
         },
         "set Listed Expressions Unused Expressions",
         [] {
             EXPECT_THAT(rows(), testing::AllOf(testing::Contains("label"), testing::Not(testing::Contains("width"))));
         }});
}

TEST_F(ExpressionListing, LockedOnesAreForcedInForMeasurementsOnly) {
    count->SetLock(EXP_generic::locked_by_user);
    // The toggle is on at first, and this press hides count. Measurement and attribute expressions
    // force it on and disable it; going back to "Named" restores the user's choice. The dialog is
    // cancelled while the forced value is in effect, which must not be the one that is kept.
    act({"press Show Locked Formulas", lists({"depth", "width"}), "set Listed Expressions Measurement Expressions",
         "set Listed Expressions Attribute Expressions", shows("[x] Show Locked Formulas  (not now)"),
         "set Listed Expressions Named", lists({"depth", "width"}), "set Listed Expressions Measurement Expressions"});
    act({"set Listed Expressions Named", lists({"depth", "width"})});  // the user's choice was stored
}

TEST_F(ExpressionListing, AWrongRegularExpressionLeavesTheFormerInForce) {
    // An empty filter lets everything through, and "th$" keeps depth and width. The unclosed
    // bracket is refused, and even Refresh still uses "th$". The last pattern is well formed but
    // would repeat a 99 * 99 * 99 = 970299 times, and it is refused with the same message.
    run({{"Expressions",
          {"set Listed Expressions Filter by Name", "press Regular Expression",
           lists({"count", "depth", "p1", "width"}), "set Filter th$", lists({"depth", "width"}), "set Filter (th"}},
         {"Filter", {says({"(th", "The filter entered is not a valid regular expression:"}), "press OK"}},
         {"Expressions",
          {"press Refresh", lists({"depth", "width"}), shows("Filter: th$  (offers th$ | *)"),
           "set Filter ((a{99}){99}){99}"}},
         {"Filter", {says({"((a{99}){99}){99}", "The filter entered is not a valid regular expression:"}), "press OK"}},
         {"Expressions", {"press Cancel"}}});
}

TEST_F(ExpressionListing, EightFiltersAreRememberedForTheNextTime) {
    act({"set Listed Expressions Filter by Name", [] {
             // Nine different texts for eight places: c* pushes out a, the oldest. The second e is
             // already there, so it only moves to the front and pushes nothing out.
             for (const char* text : {"a", "b", "c", "d", "e", "f", "g", "h", "c*", "e"})
                 UI_do(std::string("set Filter ") + text);
         }});
    act({shows("Filter: e  (offers e | c* | h | g | f | d | c | b)")});
}

TEST_F(ExpressionListing, PreviousFilterSkipsObjectsThatAreGone) {
    // Plays a pick in the graphics window; the feature is copied because the step runs later.
    const auto picks = [&](FEATURE_RECORD* feature) { return [=, this] { object_picked(data, feature->tag()); }; };
    // The history holds the name filter, then the hole, then the plate. The first step back
    // returns to the plate and highlights it. The hole is then deleted, so the next step skips it,
    // lands on the name filter d* and drops the highlight.
    act({[] { EXPECT_FALSE(EXP__has_previous_filter()); }, "set Listed Expressions Filter by Name", "set Filter d*",
         picks(hole), lists({"p1"}), picks(plate), "set Listed Expressions All", "popup Value Previous Filter",
         lists({"width"}), [&] { EXPECT_TRUE(DSS_HILT_is_highlighted(plate->tag())); }, [&] { OM_delete_object(hole); },
         "popup Value Previous Filter", lists({"depth"}), shows("Filter: d*"),
         [&] { EXPECT_FALSE(DSS_HILT_is_highlighted(plate->tag())); }});
    // Going back used up the history, so no entry is left.
    EXPECT_FALSE(EXP__has_previous_filter());
}

TEST_F(ExpressionListing, ItFollowsTheWorkPartWhileItIsOpen) {
    const tag_t wheel = create_part("wheel");
    add(wheel, "size=5");
    FREC_create(wheel, "Cylinder", "Cylinder(1)");
    // Wheel has a cylinder but no hole, so the filter cannot carry over. Changing the work part
    // clears both the filter and the selected name; joined, they are empty only if each is.
    act({"set Listed Expressions Filter by Feature Type", "set Filter Hole", "select p1",
         [&] { CONTEXT_set_root_part(wheel); }, lists({"size"}),
         [&] { EXPECT_EQ(data->filter_value + data->name, ""); }});
    CONTEXT_set_root_part(part);
    // The dialog is closed by now, so the data still names wheel although the work part has
    // changed back.
    EXPECT_EQ(data->part, wheel);
}

TEST_F(ExpressionListing, InstancesAndModulesHaveTheExpressionsOfOthers) {
    FEATURE_RECORD *instance = FREC_create(part, "Hole", "Hole(3)"), *module = FREC_create(part, "Module", "Module(4)");
    FREC_edit_facts(instance->tag()).instance = FREC_edit_facts(module->tag()).part_module = true;
    // The instance has no expressions of its own and answers with those of its master, the hole.
    FREC_parameter_facts(instance).initial_master = hole->tag();
    // Without an output, a module answers with the expressions of all its members together.
    FREC_parameter_facts(module).module_members = {hole->tag(), plate->tag()};
    EXPECT_EQ(names_of(instance->tag()), Names{"p1"});
    EXPECT_EQ(names_of(module->tag()), (Names{"p1", "width"}));
    // Once an output is set, it alone counts, and p1 of the hole drops out.
    FREC_parameter_facts(module).module_output = plate->tag();
    EXPECT_EQ(names_of(module->tag()), Names{"width"});
    // An expression is no feature, so the answer is empty.
    EXPECT_EQ(names_of(count->tag()), Names{});
}

TEST_F(ExpressionListing, AFeatureHasTheExpressionsBehindItsSmartPoint) {
    tag_t scalar = NULL_TAG, point = NULL_TAG;
    // Builds the chain from the hole to the point, its three scalars and finally depth.
    ASSERT_EQ(SO_create(part, SCALAR_exp_parms{depth->tag()}, SO_after_modeling, &scalar), 0);
    ASSERT_EQ(SO_create(part, POINT_three_scalars_parms{{scalar, scalar, scalar}}, SO_after_modeling, &point), 0);
    FREC_edit_facts(hole->tag()).references = {{.parent = point}};
    EXPECT_EQ(names_of(hole->tag()), (Names{"depth", "p1"}));
    // The filter by feature type does not follow that chain and lists only the hole's own p1.
    act({"set Listed Expressions Filter by Feature Type", "set Filter Hole", lists({"p1"})});
}

TEST_F(ExpressionListing, OnlyThoseOfTheActiveModule) {
    using QDS::ModlFeature::IPartModuleUtils;
    // Takes the place of the module service; only the active module can be changed by the test.
    struct Modules final : IPartModuleUtils {
        bool IsInnerFeature(tag_t) override { return false; }
        tag_t AskRepresentative(tag_t feature) override { return feature; }
        bool IsShown(tag_t) override { return true; }
        tag_t AskActiveModule() override { return active; }
        tag_t active = NULL_TAG;
    } modules;
    // The key must join the library name and the type name exactly like this to be found. The
    // registrant is declared after the object it points to, so it is destroyed first.
    const QDS::System::LibraryCallbackRegistrant registrant{
        std::string(IPartModuleUtils::library) + "#" + typeid(IPartModuleUtils).name(), &modules};
    EXP_facts(count).part_module = hole->tag();
    // Without an active module the toggle limits nothing. Changing the module does not renew the
    // list by itself, hence the Refresh.
    act({"press Active Part Module Only", lists({"count", "depth", "width"}), [&] { modules.active = hole->tag(); },
         "press Refresh", lists({"count"})});
}

}  // namespace
