// What the user is asked before a delete, and what the caller is answered.
#include "qdutilsint/edit/delete_cm_confirm.h"

#include "application/edit/delete_command.h"
#include "corebase/env.h"
#include "corebase/interfaces.h"
#include "corebase/internals.h"
#include "corebase/sm.h"
#include "featurecore/delete_cm.h"
#include "featurecore/fset.h"
#include "featurecore/references.h"
#include "groupwork/group.h"
#include "modelaid/delete_approval.h"
#include "modelaid/looks.h"
#include "modelaid/prod_int.h"
#include "modelstore/condemned.h"
#include "modelstore/udobj.h"
#include "occtree/occ.h"
#include "planecurve/sket.h"
#include "qdutilsint/internals/pass_throughs.h"
#include "scriptrec/modeling.h"
#include "shapeops/ao.h"
#include "sheetwork/sx.h"
#include "tests/support/bracket.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "toolshelf/info_window.h"
#include "viewkit/view.h"
#include "widgetry/session/interlocks.h"

using namespace testing;
using QDS::OM::Set;

namespace {

class Deleting : public Bracket {
protected:
    FEATURE_RECORD* feature(const std::string& name) const { return TAG_ask<FEATURE_RECORD>(find(name)); }
    tag_t add(const char* name, tag_t where = NULL_TAG) const {
        return FREC_create(where ? where : part, "Other", name)->tag();
    }
    tag_t add_group(const char* name, std::vector<tag_t> members, FREC_grouping kind = FREC_grouping::group) const {
        const tag_t group = add(name);
        FREC_edit_facts(group) = {.grouping = kind, .members = members};
        return group;
    }

    int confirm(const std::vector<tag_t>& tags) {
        std::vector<QDS::OM::Object*> objects;
        for (const tag_t tag : tags) objects.push_back(TAG_ask_pointer_of_tag(tag));
        return DELETE_CM_confirm_delete(objects.size(), objects.data(), &more, &curves, nullptr, after_edit,
                                        picks.size(), picks.data(), ask_children);
    }
    // Its lines below the head, without rules and empty ones, and with single blanks.
    std::vector<std::string> report(const std::vector<tag_t>& tags) {
        const UI_script user{{"Notification", {"press Information", after_edit ? "press Close" : "press OK"}}};
        EXPECT_EQ(confirm(tags), DELETE_CM_go_on);
        std::vector<std::string> lines;
        for (const std::string& line : QDS::Gateway::InfoWindow::GetLines()) {
            std::string text;
            for (const UI_words words(line); const std::string& word : words.words())
                text += (text.empty() ? "" : " ") + word;
            if (!text.empty() && text[0] != '-') lines.push_back(text);
        }
        return lines;
    }
    int process(const std::vector<tag_t>& tags) {
        SEL_list_s selection;
        for (const tag_t tag : tags) SEL_add_tag_to_list(&selection, tag);
        return ProcessDeleteFsetAndDerivedFeature(&selection, &warned_of);
    }

    const tag_t hole = find("Hole(4)"), pocket = find("Hole(5)"), point = find("Point(8)"),
                axis = find("Datum Axis(7)");
    Set more, curves;
    std::vector<tag_t> picks;
    bool after_edit = false, ask_children = false;
    FEATURE_RECORD* warned_of = nullptr;
};

TEST_F(Deleting, TellsWhatGoesAndWhatLosesAnExpression) {
    set("pocket_depth", "hole_diameter / 2");
    EXPECT_THAT(report({hole}),
                ElementsAre("The requested operation will delete the following features:", "Hole(4)", "Datum Axis(7)",
                            "The requested operation will affect the following features:", "Affected Feature",
                            "Affecting Reason Parent Features", "Hole(5)", "Missing - Expression Hole(4)"));
    after_edit = true;
    FREC_edit_facts(axis).convertible = true;
    EXPECT_THAT(report({hole}), IsSupersetOf({"The requested operation may delete the following features:",
                                              "The requested operation may affect the following features:",
                                              "Datum Axis(7) (Unparameterized/Deleted)"}));
}

TEST_F(Deleting, AsksNothingWhenAllIsObvious) {
    const UI_script nobody{};
    EXPECT_EQ(confirm({}), DELETE_CM_go_on);
    add_group("Group", {point});
    ask_children = true;
    EXPECT_EQ(confirm({point}), DELETE_CM_go_on);
    EXPECT_EQ(confirm({pocket, point}), DELETE_CM_go_on);
    FREC_edit_facts(axis).control = hole;
    EXPECT_EQ(confirm({hole}), DELETE_CM_go_on);
    PART_ask_cm_part(part).confirms_deletes = false;
    EXPECT_EQ(confirm({find("Sketch(2)")}), DELETE_CM_go_on);
}

TEST_F(Deleting, ABodyGoesUnaskedOnlyWhereItWasPicked) {
    const std::vector all{find("Extrude(3)"), hole, pocket, find("Edge Blend(6)"), axis, point};
    EXPECT_THAT(report(all), Contains("Extrude(3)"));
    picks = {find("Extrude(3) body")};
    const UI_script nobody{};
    EXPECT_EQ(confirm(all), DELETE_CM_go_on);
}

TEST_F(Deleting, TheAnswerFollowsThePreferenceAndTheButtons) {
    const struct {
        bool notifies, asks;
        const char *notification, *question;
        int answer;
        bool approved, children;
    } cases[] = {
        {true, false, "press OK", nullptr, -2, true, true},   {true, true, "press Cancel", nullptr, -3, false, true},
        {true, true, "press Back", nullptr, -4, false, true}, {true, true, "press OK", "press No", -2, true, false},
        {false, true, nullptr, "press Yes", -2, false, true}, {false, true, nullptr, "press Cancel", -3, false, true},
        {false, false, nullptr, nullptr, -2, false, true},
    };
    for (const auto& one : cases) {
        ASSERT_EQ(OrvaneOpen::SessionModeling.NotifyOnDelete.Set(one.notifies), 0);
        ask_children = one.asks;
        using Steps = std::vector<UI_script::Step>;
        const UI_script user{{"Notification", one.notification ? Steps{one.notification} : Steps()},
                             {"Delete Child Features", one.question ? Steps{one.question} : Steps()}};
        const QDS::Assy::Plexa::UpdateUtils links;
        EXPECT_EQ(confirm({hole}), one.answer);
        EXPECT_EQ(links.IsDeleteApproved(), one.approved);
        EXPECT_EQ(DELETE_CM_options().delete_child_features, one.children);
    }
    ask_children = true;
    curves = {top};  // which has no constraints, so that nothing is listed
    EXPECT_EQ(confirm({}), DELETE_CM_not_notified);
}

TEST_F(Deleting, AllElseWaitsMeanwhileAndOkCanBeTakenAway) {
    const smUI_state updating(smUI_updating);
    for (const bool disabled : {true, false}) {
        ENV_set_variable("QDII_DISABLE_PREDEL_OK", disabled ? "1" : "10");
        const auto look = [&] {
            EXPECT_EQ(MT_dialogs_in_reach()[0]->buttons[MT_OK_BUTTON], !disabled);
            EXPECT_TRUE(is_undo_button_locked() && smUIinState(MB_ask_main_menubar(), 49));
            EXPECT_EQ(MT_ask_status_area(), "Pre Delete Notification");
        };
        const UI_script user{{"Notification", {look, "press Cancel"}}};
        EXPECT_EQ(confirm({hole}), DELETE_CM_stop);
    }
    EXPECT_TRUE(smUIinState(MB_ask_main_menubar(), 7) && !smUIinState(MB_ask_main_menubar(), 49));
    EXPECT_EQ(MT_ask_status_area(), "");
}

TEST_F(Deleting, AnEditThatUpdatesWithoutButtonsHasThemSwitchedOffAgain) {
    constexpr int update_button = 18627;
    MB_register(
        {.id = update_button, .name = "UPDATE", .label = "Update", .callback = [](int, void*, MB_callback_info_t*) {}});
    for (const int mode : {UI_EDITF_update_at_once, UI_EDITF_update_without_buttons}) {
        UI_EDITF_set_update_mode(mode);
        const UI_script user{{"Notification", {"press Cancel"}}};
        EXPECT_EQ(confirm({hole}), DELETE_CM_stop);
        EXPECT_EQ(MB_ask_sensitivity(MB_ask_main_menubar(), update_button), mode == UI_EDITF_update_at_once);
    }
}

TEST_F(Deleting, TheProductInterfaceMayStopIt) {
    QDS::EXP_generic* offered = EXP_create(part, "offered", "1");
    PROD_INT_add(offered->tag());
    const UI_script user{{"Objects in Product Interface", {"press Cancel"}}};
    EXPECT_EQ(confirm({offered->tag()}), DELETE_CM_stop);
}

TEST_F(Deleting, MissingParentsAreNamedOnceByTheFeaturesThatOwnThem) {
    const tag_t rim = EREF_reference::Create(feature("Extrude(3)"), feature("Point(8)"), NULL_TAG)->tag();
    const tag_t face = FREF_reference::Create(feature("Hole(5)"), NULL_TAG)->tag();
    const tag_t owner = add("Owner"), hidden = add("Hidden"), shown = add("Shown");
    FREC_edit_facts(shown).references = {
        {rim, "edge eref"}, {rim, "edge eref"}, {face, "fref"}, {point, "own", point}, {hole, "frec"}};
    FREC_edit_facts(hidden) = {.owner = owner, .references = {{point, "RPO"}}};
    more = {rim, face};
    EXPECT_THAT(report({point}), ElementsAre(_, "Point(8)", _, _, _, "Owner", "Missing - Positioning Point(8)", "Shown",
                                             "Missing - edge Edge Point(8)", "Missing - Face Hole(5)"));
}

TEST_F(Deleting, AHiddenFeatureIsLeftOutWhereItsOwnerIsAffectedToo) {
    const tag_t owner = add("Owner");
    FREC_edit_facts(owner).references = {{point, "frec"}};
    FREC_edit_facts(add("Hidden")) = {.owner = owner, .references = {{point, "RPO"}}};
    EXPECT_THAT(report({point}), ElementsAre(_, "Point(8)", _, _, _, "Owner", "Missing - Feature Point(8)"));
}

TEST_F(Deleting, WhereDeletesDoNotPropagateWhatIsChosenOrLoggedAndWhatLosesAParentAreListed) {
    PART_ask_cm_part(part).propagates_deletes = false;
    UPDATE_log_entity_to_delete(point);
    EXPECT_THAT(report({hole}), ElementsAre(_, "Hole(4)", "Datum Axis(7)", "Point(8)"));
}

TEST_F(Deleting, TheGroupsInsideAUserDefinedFeatureAreNotWorthAQuestion) {
    const tag_t inner = add_group("Inner", {}, FREC_grouping::udf_group);
    more = {inner};
    const UI_script nobody{};
    EXPECT_EQ(confirm({add_group("Set", {inner}, FREC_grouping::udf_set)}), DELETE_CM_go_on);
}

TEST_F(Deleting, AGroupThatABooleanUsesIsWorthAQuestion) {
    const tag_t group = GROUP_create(part, "TOOLS", {find("Extrude(3) body")});
    more = {group};
    {
        const UI_script nobody{};
        EXPECT_EQ(confirm({point}), DELETE_CM_go_on);
    }
    GROUP_set_refered_by_boolean(group);
    EXPECT_THAT(report({point}), Contains("Point(8)"));
}

TEST_F(Deleting, BreakLinesGoAlong) {
    const tag_t view = VIEW_create(part, "Section", {});
    QDS::SX_breakline::Create(feature("Point(8)"), view);
    QDS::SX_breakline::Create(feature("Point(8)"), NULL_TAG);
    EXPECT_THAT(report({point}), ElementsAre(_, "Point(8)", "Associated Objects",
                                             "Break-Out Section (Parent View: Section)", "Break-Out Section"));
    RM_set_condemned_state(point, true);
    const UI_script nobody{};
    EXPECT_EQ(confirm({point}), DELETE_CM_go_on);
}

TEST_F(Deleting, BrokenLinksAreToldWithoutTheQuestionAboutChildren) {
    const tag_t other = PART_create("other", "other.prt", PART_metric);
    const tag_t rim = EREF_reference::Create(feature("Extrude(3)"), feature("Hole(4)"), NULL_TAG)->tag();
    FREC_edit_facts(add("Link", other)).linked_parents = {point, rim, hole};
    FREC_edit_facts(add("Offered", other)) = {.product_interface_object = top, .linked_parents = {point}};
    more = {rim};
    ask_children = true;
    EXPECT_THAT(report({point}),
                ElementsAre(_, "Point(8)", "The requested operation will break the following links:", _, _,
                            "Link in <other.prt>", "Missing Parent Feature : Point(8) in <bracket.prt>",
                            "Missing Parent Edge : Edge<Extrude(3), Hole(4)> in <bracket.prt>"));
}

TEST_F(Deleting, FormulasThatLoseAnExpressionAreNamedInEveryPart) {
    EXP_create(part, "twice", "hole_diameter * 2");
    EXP_create(PART_create("other", "other.prt", PART_english), "far", "\"bracket\"::hole_diameter");
    EXPECT_THAT(report({hole}), IsSupersetOf({"twice", "Missing - Expression Hole(4)", "far in <other.prt>",
                                              "Missing Parent Object : hole_diameter in <bracket.prt>"}));
    EXPECT_THAT(report({EXP_generic_ask_exp_of_var(part, "twice")->tag(), hole}), Not(Contains("twice")));
}

TEST_F(Deleting, AnalysesThatLoseSomethingAreNamed) {
    const tag_t analysis = QDS::AO::Create({find("Hole(4) wall"), top}, CSAO_PARM_s())->tag();
    EXPECT_THAT(report({hole}), IsSupersetOf({OM_ask_user_name(analysis), std::string("Missing - Face Hole(4)")}));
}

TEST_F(Deleting, WhatAnotherApplicationKeepsAboutAnObjectIsNamed) {
    auto* price = QDS::UDOBJ::Create(part, 7);
    price->AddLink(TAG_ask_pointer_of_tag(hole));
    const std::string unnamed = price->GetUserObjectName();
    EXPECT_THAT(report({hole}), Contains(unnamed));
    price->SetName("Price of the bore");
    EXPECT_THAT(report({hole}), IsSupersetOf({"Price of the bore", "Missing - Feature Hole(4)"}));
}

TEST_F(Deleting, ColoursThatAnAssemblyGaveAreNamed) {
    const tag_t stand = PART_create("stand", "stand.prt", PART_metric);
    tag_t instance = NULL_TAG;
    EXPECT_EQ(OCC_add_instance(stand, part, {}, "", &instance), 0);
    const tag_t component = OCC_find_occurrence(OCC_ask_root_of_occ_part(stand), instance);
    const auto in_stand = [&](const char* name) { return OCC_find_occurrence(component, find(name)); };
    LOOK_set_blanked(in_stand("Hole(5) wall"), true);  // which nobody misses
    {
        const UI_script nobody{};
        EXPECT_EQ(confirm({pocket, point}), DELETE_CM_go_on);
    }
    for (const char* face : {"Hole(5) wall", "Hole(5) bottom"}) LOOK_set(in_stand(face), LOOK_color, 5);
    const auto lines = report({pocket, point});
    EXPECT_EQ(std::ranges::count(lines, "Object Display of BRACKET in <stand.prt>"), 1);
    EXPECT_THAT(lines, IsSupersetOf({"Missing Parent Face : Hole(5) wall in <bracket.prt>",
                                     "Missing Parent Face : Hole(5) bottom in <bracket.prt>"}));
}

struct Sketcher final : QDS::System::Planecurveint {
    void AskDeletedConstraints(tag_t sketch, int count, const tag_t* curves, int* line_count, char*** lines) override {
        *lines = SM_alloc_array<char*>(*line_count = count + 2);
        (*lines)[0] = SM_string_copy(OM_ask_user_name(sketch).c_str());
        (*lines)[1] = SM_string_copy("Fixed");
        for (int i = 0; i < count; ++i) (*lines)[i + 2] = SM_string_copy(("On " + OM_ask_user_name(curves[i])).c_str());
    }
    void NotifyListDialog() override {}
};

TEST_F(Deleting, ConstraintsStandUnderTheirSketches) {
    Sketcher sketcher;
    const QDS::System::LibraryCallbackRegistrant entry(typeid(QDS::System::Planecurveint).name(), &sketcher);
    const tag_t b = add("B"), a = add("A"), free = add("free"), c1 = add("c1"), c2 = add("c2"), c3 = add("c3"),
                c4 = add("c4"), hidden = add("hidden");
    SKET_curve_facts(c1) = SKET_curve_facts(c2) = {b, false};
    SKET_curve_facts(c3) = SKET_curve_facts(c4) = {a, false};
    SKET_curve_facts(hidden) = {a, true, true};
    SKET_extracted_objects(a) = {{c3, free}, {c4}};
    UPDATE_log_entity_to_delete(c3);
    curves = {free, c1, c2, hidden};
    EXPECT_THAT(report({}), ElementsAre(HasSubstr("constraints in the following sketches"), "A -", "Fixed", "On c3",
                                        "On c4", "B -", "On c1", "On c2"));
    EXPECT_FALSE(UPDATE_is_entity_logged_to_delete(c3));
}

TEST(PassThroughs, AMissingLibraryIsNotCalled) {
    using QDS::System::Featureopsint, QDS::System::Groupworkint;  // which the application offers
    const QDS::System::LibraryCallbackRegistrant hidden[] = {
        {std::string(Groupworkint::library) + "#" + typeid(Groupworkint).name(), nullptr},
        {std::string(Featureopsint::library) + "#" + typeid(Featureopsint).name(), nullptr}};
    QDUTILSINT__sketch_notify_list_dialog();
    QDUTILSINT__assy_copy_component_as(1);
    EXPECT_EQ(QDUTILSINT__modl_apply_action(this), nullptr);
    EXPECT_THAT(take_assertions(), ElementsAre("interf != NULL", "interf != NULL"));
}

TEST_F(Deleting, AGroupGoesAloneOrWithItsMembers) {
    const tag_t first = add_group("First", {hole, pocket}), second = add_group("Second", {pocket});
    const auto names_the_pocket = [] {
        EXPECT_THAT(UI_show().back(), AllOf(HasSubstr("Hole(5)"), Not(HasSubstr("Hole(4)"))));
    };
    const UI_script user{{"Delete Feature Group",
                          {"press Cancel", "press Feature Group Only", "press Feature Group and Members",
                           "press Feature Group and Members"}},
                         {"Membership Error", {names_the_pocket, "press Cancel"}}};
    EXPECT_EQ(process({first, hole, pocket}), 3);
    EXPECT_EQ(process({first}), 2);
    EXPECT_EQ(process({first}), 3);
    EXPECT_FALSE(FREC_edit_facts(first).goes_with_members);
    EXPECT_EQ(process({first, second}), 3);
    EXPECT_TRUE(FREC_edit_facts(first).goes_with_members);
    EXPECT_EQ(process({first}), 2);
}

TEST_F(Deleting, TheMembersOfAGroupGoOrStayAsAnsweredWithAllThatIsBuiltOnThem) {
    const auto tells_of_axis = [] {
        UI_do("press Information");
        EXPECT_THAT(QDS::Gateway::InfoWindow::GetLines(), Contains("Datum Axis(7)"));
    };
    const UI_script user{{"Delete Feature Group", {"press Feature Group Only", "press Feature Group and Members"}},
                         {"Notification", {tells_of_axis, "press OK"}}};
    for (const bool along : {false, true}) {
        const tag_t group = add_group("Group", {hole});
        ASSERT_TRUE(confirm_delete({group}));
        ASSERT_EQ(delete_objects({group}), 0);
        for (const tag_t one : {hole, axis}) EXPECT_EQ(!TAG_ask_pointer_of_tag(one), along);
    }
}

TEST_F(Deleting, PartModulesGoWithAllThatIsInThemAsTheWarningSays) {
    std::vector<tag_t> modules;
    for (const tag_t member : {pocket, point}) {
        modules.push_back(add("Module"));
        FREC_edit_facts(modules.back()) = {.part_module = true, .members = {member}};
    }
    const UI_script user{{"Delete Part Module", {"press OK", "press OK"}}};
    ASSERT_TRUE(confirm_delete(modules));
    ASSERT_EQ(delete_objects(modules), 0);
    for (const tag_t member : {pocket, point}) EXPECT_FALSE(TAG_ask_pointer_of_tag(member));
}

TEST_F(Deleting, AGroupOfAShipNeverGoesWithoutItsMembers) {
    const tag_t frame = add_group("Frame", {hole});
    QDS::Part::MakeShipModuleRoot(part).groups.insert(frame);
    const UI_script user{{"Delete Feature Group", {"press Feature Group Only"}}};
    process({frame});
    EXPECT_TRUE(FREC_edit_facts(frame).goes_with_members);
}

TEST_F(Deleting, AGroupThatSetsAnotherFreeChangesTheOrder) {
    const tag_t outer = add_group("Outer", {add_group("Inner", {hole})});
    FREC_edit_facts(point).part_module = true;
    const UI_script user{{"Delete Feature Group", {"press Feature Group Only", "press No", "press Feature Group Only"}},
                         {"Delete Part Module", {"press Cancel"}}};
    EXPECT_EQ(process({outer, point}), 2);
    FSET_SetAllowMakeTimestampedFGSequential(false);
    EXPECT_EQ(process({outer, point}), 2);
    EXPECT_EQ(warned_of->tag(), point);
}

}  // namespace
