/*
 * Drives the interpart copy dialogs from start to end: picking geometry, choosing a component, a
 * part or a new part to receive it, and linking it there. Each UI_script lists the dialogs in the
 * order in which they open, and the same title comes back when a dialog moves on from geometry to
 * targets. Results are checked together with session(), a snapshot that has to be the same again
 * after a cancel, a failure or an undo. Names of new parts come from a command that the fixture
 * registers. The last group arms a menu button for a client, which is then given the copy.
 */
#include "corebase/env.h"
#include "corebase/interfaces.h"
#include "corebase/internals.h"
#include "groupwork/new_component.h"
#include "modelaid/looks.h"
#include "modelaid/prod_int.h"
#include "modelstore/part_facts.h"
#include "modelstore/update_lock.h"
#include "prefstore/pman.h"
#include "qdutilsint/links/link_browser_state.h"
#include "qdutilsint/links/ui_dc.h"
#include "qdutilsint/links/ui_plexa_copy.h"
#include "scriptrec/file_new.h"
#include "shapeops/link_facts.h"
#include "shapeops/linked_part.h"
#include "tests/links/copies.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/special_modes.h"

using namespace QDS;
using testing::ElementsAre, testing::IsEmpty;

namespace {

class InterpartCopy : public Copies {
protected:
    static constexpr const char *title = "Interpart Copy", *notice = "Create a Position Independent Linked Feature";

    InterpartCopy() {
        // Answers the request for a new file without a dialog. new_file is read when the command
        // runs, not when it is registered, so a test can change the name between two calls.
        UIFW_register_command("QDS::GatewayUI::FileNew", [this](const UIFW_start_s& start) {
            auto& request = *static_cast<Gateway::FileNewUiType*>(start.object);
            request.builder.reset(new JA_file_new_builder_s);
            request.builder->file = new_file;
            return MT_OK;
        });
    }
    int copy_from_source() { return UI_PLEXA_copy_geometry(source, source_component); }
    // For words put together at run time, such as a path. They are captured by value because the
    // step runs later, when the string passed in is gone.
    static UI_script::Step say(const std::string& words) {
        return [words] { UI_do(words); };
    }
    tag_t part_named(const char* name) const { return PART_ask_part_of_filename(file(name)); }
    // Refuses each call. A test that wants to go on working afterwards has to set JAM_veto back to
    // nullptr.
    static int fail_all(const std::string&) { return CFI_no_access; }

    std::string new_file = file("new");
};

TEST_F(InterpartCopy, LinksIntoComponentsAsOneStepForUndo) {
    const auto before = session();
    // Four dialogs under one title, going geometry, targets, geometry, targets. OK without a
    // target leads back to the geometry, where body and sketch curve are still chosen and the edge
    // is added to them. The edge is refused at first and accepted once the filter is Edge, which
    // in turn shuts out the face.
    UI_script user{
        {title,
         {refused(target_component), refused(edge), pick(body), pick(sketch_curve), "set At Timestamp on", "press OK"}},
        {title, {refused(source_component), refused(top), "press OK"}},  // no target yet: back to the geometry
        {title, {"set Filter Edge", pick(edge), refused(top), "set Selection Steps Components"}},
        {title, {pick(target_component), "press OK"}}};
    EXPECT_EQ(copy_from_source(), MT_OK);
    EXPECT_THAT(links_of(target), ElementsAre("Linked Body", "Linked Sketch", "Linked Composite Curve"));
    EXPECT_TRUE(IP_ask_links_of_part(target)[0]->IsAtTimestamp());
    EXPECT_EQ(CONTEXT_ask_work_occ(), target_component);
    set(block, height, "30");
    // The height grows from 10 to 30, so the body's centre rises by half the difference: -45 + 10
    // = -35. The link has followed its source.
    EXPECT_THAT(centre(output(target)), ElementsAre(90, 20, -35));
    // One undo takes back all three links and the change of work occurrence, as the snapshot
    // shows.
    EXPECT_EQ(UNDO_undo_latest(), "Plexa Copy Geometry");
    EXPECT_EQ(session(), before);
}

TEST_F(InterpartCopy, BeginsWithWhatIsSelectedAlready) {
    const auto select = [](std::initializer_list<tag_t> objects) {
        for (const tag_t object : objects) PSCM_tag_selected(object);
    };
    select({body, sketch_curve});
    // The first dialog needs no pick, only OK, because it opens with the preselected objects in
    // it.
    UI_script user{{title, {"press OK"}}, {title, {pick(target_component), "press OK"}}};
    EXPECT_EQ(copy_from_source(), MT_OK);
    EXPECT_THAT(links_of(target), ElementsAre("Linked Body", "Linked Sketch"));
    // The preselection is used up, so the next command does not start with the same objects again.
    EXPECT_THAT(SEL_PSCM_ask_tags_in_persistent_list(), IsEmpty());

    select({plane});
    EXPECT_EQ(UI_PLEXA_copy_geometry_to_work_part(UI_PLEXA_copy_datums), MT_OK) << "nothing is left to ask";
    EXPECT_THAT(links_of(target), ElementsAre("Linked Body", "Linked Sketch", "Linked Datum Plane"));
}

TEST_F(InterpartCopy, TakingOneOfSeveralBackDoesNotLinkTheRest) {
    const tag_t side = picked("Block side 1");
    // Both faces are accepted inside the class selection, where a pick does not end the command as
    // it would in the main dialog.
    const auto pick_both = [&] {
        for (const tag_t face : {top, side}) EXPECT_EQ(refusal_of(face), "");
    };
    // Taking a face back is an event in the main dialog as well, but unlike a pick it must not
    // finish the command. The face that is left is linked when OK is pressed.
    const auto take_back = [&] {
        EXPECT_EQ(SEL_deliver({.code = SEL_DESELECTED, .object = SEL_make_selected_object(side)}), "");
    };
    UI_script user{
        {title, {"press Class Selection"}}, {"Class Selection", {pick_both}}, {title, {take_back, "press OK"}}};
    EXPECT_EQ(UI_PLEXA_copy_geometry_to_work_part(UI_PLEXA_copy_faces), MT_OK);
    EXPECT_THAT(links_of(target), ElementsAre("Linked Face"));
}

TEST_F(InterpartCopy, CancelOrAFailureLeavesEverythingAsItWas) {
    const auto before = session();
    // The first two dialogs serve the call that is cancelled, the last two the call that fails.
    UI_script user{{title, {pick(body), "press OK"}},
                   {title, {pick(target_component), "press Cancel"}},
                   {title, {pick(body), "press OK"}},
                   {title, {pick(target_component), "press OK"}}};
    EXPECT_EQ(copy_from_source(), MT_CANCEL);
    EXPECT_EQ(session(), before);
    JAM_veto = fail_all;
    EXPECT_THROW(copy_from_source(), Error::Severe);
    EXPECT_EQ(session(), before);
    // The session's emphasis must be off again even when the command was left by an exception.
    EXPECT_FALSE(PROD_INT_session().emphasis);
}

TEST_F(InterpartCopy, UndoingTheCommandEndsItsDialog) {
    const auto before = session();
    // The undo runs while the dialog is open and takes away the very step that the command is
    // working in. The command has to notice this and return a code of its own, not the one for
    // Cancel.
    UI_script user{{title, {pick(body), [] { UNDO_undo_latest(); }}}};
    EXPECT_EQ(copy_from_source(), UI_PLEXA_copy_undone);
    EXPECT_EQ(session(), before);
}

TEST_F(InterpartCopy, TheStructureLevelLimitsTheTargets) {
    tag_t instance = NULL_TAG;
    ASSERT_EQ(OCC_add_instance(source, create("inner"), {}, "", &instance), 0);
    const tag_t inner = OCC_find_child_part_occ_for_instance(source_component, instance),
                mirrored = add(create("left"));
    // The flag goes on the instance behind the occurrence; a reflected component is then refused
    // as a target.
    IP_facts(OCC_ask_instance_of_part_occ(mirrored)).reflected = true;
    // Same accepts the target beside the source and refuses the component inside the source; Next
    // does the opposite. The first call is cancelled with Next in force, which is why the second
    // one refuses the target component from the start.
    UI_script user{{title, {pick(body), "press OK"}},
                   {title,
                    {refused(mirrored), "set Target Structure Level Same", refused(inner), pick(target_component),
                     "set Target Structure Level Next", pick(inner), "press Cancel"}},
                   {title, {pick(body), "press OK"}},
                   {title, {refused(target_component), "press Cancel"}}};  // the level is remembered
    copy_from_source();
    copy_from_source();
}

TEST_F(InterpartCopy, APickOfAStringBringsAllItsCurvesAndAClassSelectionCounts) {
    const EXTRACT_link* string = link({source, {find("Block side 1 / top")->tag(), find("Block side 2 / top")->tag()}});
    // One curve is picked in the class selection, but two are highlighted back in the main dialog:
    // the rest of the string has come along. No highlight may stay once the command is over.
    UI_script user{{title, {"press Class Selection"}},
                   {"Class Selection", {pick(picked(string->GetOutputs()[0])), "press OK"}},
                   {title, {[] { EXPECT_EQ(DSS_HILT_ask_highlighted().size(), 2); }, "press OK"}},
                   {title, {pick(target_component), "press OK"}}};
    copy_from_source();
    ASSERT_EQ(links_of(target).size(), 1);
    EXPECT_EQ(IP_ask_links_of_part(target)[0]->GetOutputs().size(), 2);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
}

TEST_F(InterpartCopy, AStringThatHasLostACurveIsLinkedCurveByCurve) {
    std::vector<tag_t> edges;
    for (const char* name : {"Block side 1 / top", "Block side 2 / top", "Block side 3 / top"})
        edges.push_back(find(name)->tag());
    const std::vector<tag_t> curves = link({source, edges})->GetOutputs();
    // Takes back one curve by itself, after the pick of its neighbour has brought in all three.
    const auto drop_first = [&] {
        const SEL_selected_object_s first = SEL_make_selected_object(picked(curves[0]));
        EXPECT_EQ(SEL_deliver({.code = SEL_DESELECTED, .object = first}), "");
    };
    UI_script user{{title, {pick(picked(curves[1])), "set Filter Curve", drop_first, "press OK"}},
                   {title, {pick(target_component), "press OK"}}};
    copy_from_source();
    // Gathers the sources of all the links, as the count of links is not what matters here. Curves
    // 1 and 2 must be there and curve 0 must not; their order is left open.
    std::vector<tag_t> sources;
    for (const EXTRACT_link* made : IP_ask_links_of_part(target))
        std::ranges::copy(made->GetSources(), back_inserter(sources));
    EXPECT_THAT(sources, testing::UnorderedElementsAre(curves[1], curves[2]));
}

TEST_F(InterpartCopy, WhatAPartDoesNotOfferCannotBePicked) {
    // The rule closes the source part, but an object offered explicitly can still be picked: the
    // plane is accepted, the body is not.
    PROD_INT_add(plane);
    PROD_INT_set_rule(source, PROD_INT_not_allowed);
    UI_script user{{title, {refused(body), pick(plane), "press Cancel"}}};
    copy_from_source();
}

TEST_F(InterpartCopy, ToAPartIsPositionIndependentAndBackReturnsToTheChooser) {
    const tag_t third = create("third", PART_english);
    // The first call uses five dialogs: the notice, the chooser, Back, the chooser again, and the
    // copy. The second uses just the chooser, since OK Always has silenced the notice.
    UI_script user{
        {notice, {"press OK Always"}},     {"Select Part", {"set Part name third", "press OK"}},
        {title, {"press Back"}},           {"Select Part", {"set Part name third", "press OK"}},
        {title, {pick(body), "press OK"}}, {"Select Part", {"press Cancel"}}};  // the second time, without the notice
    UI_PLEXA_copy_geometry_to_part();
    // The centre in the source's own coordinates, not in those of the assembly, turned into
    // inches: 20 / 25.4 = 0.787402, 10 / 25.4 = 0.393701 and 5 / 25.4 = 0.196850.
    EXPECT_THAT(centre(output(third)), ElementsAre(0.787402, 0.393701, 0.196850));
    const auto before = session();
    UI_PLEXA_copy_geometry_to_part();
    EXPECT_EQ(session(), before);
    // The cancelled second call has left no step of its own, so the latest is still that of the
    // first.
    EXPECT_EQ(UNDO_undo_latest(), "Plexa Copy Geometry To Part");
}

TEST_F(InterpartCopy, ANewPartStaysOnlyAfterOk) {
    const auto before = session();
    // Either way out must also take back the part made for the command, although a face had been
    // picked by then.
    for (const char* leaving : {"press Back", "press Cancel"}) {
        UI_script user{{notice, {"press OK"}}, {title, {pick(top), leaving}}};
        UI_PLEXA_copy_geometry_to_new_part();
        EXPECT_EQ(session(), before);
    }
    UI_script user{{notice, {"press OK"}}, {title, {pick(top), "press OK"}}};
    UI_PLEXA_copy_geometry_to_new_part();
    // The centre of the block's top in the source's own coordinates, at its height of 10. The new
    // part takes no placement from the assembly.
    EXPECT_THAT(centre(output(part_named("new"))), ElementsAre(20, 10, 10));
    EXPECT_EQ(CONTEXT_ask_work_occ(), target_component);
}

TEST_F(InterpartCopy, APartIsNotCreatedUnderATakenNameOrWithBadUnits) {
    char name[UI_PLEXA_part_name_size] = "";
    int units = 3, response = 0, error = 0;
    // Units of 3 are refused with an exception before a file name is asked for.
    EXPECT_THROW(UI_PLEXA_CreatePart("", name, false, &units, &response, &error), Error::Exception);
    units = JA_inches;
    // The source part has this name already, so the new file command comes back with one that is
    // taken.
    new_file = file("source");
    UI_script user{{"Create Part File", {"press OK"}}};
    EXPECT_EQ(UI_PLEXA_CreatePart("", name, false, &units, &response, &error), 1);
    // The name and units are handed back even though no part is made; the failure shows in the
    // return value, the response and the error.
    EXPECT_EQ(std::tuple(std::string(name), units, response, error), std::tuple(new_file, 1, -2, -4));
}

TEST_F(InterpartCopy, IntoTheWorkPartEndsAtTheFirstPickOfAWantedKind) {
    // No OK is needed: the refused face leaves the dialog open and the first body ends it.
    UI_script user{{title, {refused(top), pick(body)}}};
    EXPECT_EQ(UI_PLEXA_copy_geometry_to_work_part(UI_PLEXA_copy_bodies), MT_OK);
    EXPECT_THAT(centre(output(target)), ElementsAre(90, 20, -45));

    // With points wanted, an edge picked in the class selection gives a point. The call returns
    // MT_BACK, yet the link has been made.
    UI_script snapping{{title, {"press Class Selection"}}, {"Class Selection", {pick(edge)}}};
    EXPECT_EQ(UI_PLEXA_copy_geometry_to_work_part(UI_PLEXA_copy_points), MT_BACK);
    EXPECT_EQ(links_of(target).back(), "Linked Point");
}

// ---- New parts ----
TEST_F(InterpartCopy, EachApplyMakesAComponentThatCancelKeeps) {
    // OK without a name brings a message and returns to the dialog with the body still chosen.
    // Part one is then made by Apply. A path into a folder that does not exist is refused both
    // when typed and when chosen through Specify Part Name, and each time the user can go on. Part
    // two follows by its bare name, and Cancel at the end closes the dialog without touching
    // either part.
    UI_script user{
        {"Create New Level", {pick(body), "press OK"}},
        {"No Name Given", {"press OK"}},
        {"Create New Level",
         {say("set Part Name " + file("one")), "press Apply", say("set Part Name " + folder + "/nowhere/two")}},
        {"Create Part", {"press OK"}},
        {"Create New Level", {"press Specify Part Name"}},
        {"Select Part Name", {"set File Name nowhere/two", "press OK"}},
        {"Create Part", {"press OK"}},
        {"Select Part Name", {"press Cancel"}},
        {"Create New Level", {"set Part Name two", "press Apply", "press Cancel"}}};
    EXPECT_EQ(UI_PLEXA_create_component(source, source_component), MT_CANCEL);
    EXPECT_EQ(OCC_ask_instances_of_part(source).size(), 2);
    // Part two has the body too, though it was picked just once: the selection outlives Apply.
    for (const char* name : {"one", "two"}) EXPECT_THAT(centre(output(part_named(name))), ElementsAre(20, 10, 5));
    EXPECT_EQ(CONTEXT_ask_work_occ(), target_component);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    // Each Apply is a step of its own for undo, so this removes part two and leaves part one.
    UNDO_undo_latest();
    EXPECT_TRUE(part_named("one") && !part_named("two"));
    EXPECT_EQ(CONTEXT_ask_work_occ(), target_component);
}

TEST_F(InterpartCopy, EachApplyLinksAStringAsAWhole) {
    const EXTRACT_link* string = link({source, {find("Block side 1 / top")->tag(), find("Block side 2 / top")->tag()}});
    // One pick of one curve has to serve for both parts, and each time the whole string is linked,
    // not the picked curve alone.
    UI_script user{{"Create New Level",
                    {pick(picked(string->GetOutputs()[0])), say("set Part Name " + file("one")), "press Apply",
                     "set Part Name two", "press Apply", "press Cancel"}}};
    UI_PLEXA_create_component(source, source_component);
    for (const char* name : {"one", "two"})
        EXPECT_THAT(links_of(part_named(name)), ElementsAre("Linked Composite Curve")) << name;
}

TEST_F(InterpartCopy, AComponentThatCannotBeMadeOrFilledLeavesNothing) {
    const auto before = session();
    UI_script user{{"Create New Level", {pick(body), say("set Part Name " + file("one")), "press OK"}},
                   {"Create New Level", {say("set Part Name " + file("one")), "press OK"}},
                   {"Create Component", {"press OK"}}};
    JAM_veto = fail_all;
    // The failure comes when the part is to be filled. The new part and its component must go as
    // well, which the snapshot confirms.
    EXPECT_THROW(UI_PLEXA_create_component(source, source_component), Error::Severe);
    EXPECT_EQ(session(), before);
    // A source marked as a piece part can't take a component. This time the user gets a message
    // and nothing is thrown.
    PART_facts(source).piece_part = true;
    UI_PLEXA_create_component(source, source_component);
    EXPECT_EQ(session(), before);
}

TEST_F(InterpartCopy, ALinkedPartHoldsItsReferenceSetAndIsDisplayed) {
    const std::pair<std::string, Names> cases[] = {
        {"Empty", {}},
        {"Model", {"Linked Body"}},
        {"Entire Part", {"Linked Body", "Linked Point", "Linked Datum Plane", "Linked Sketch"}}};
    const auto before = session();
    // All three rounds create a part of the same name, which works because the undo at the end of
    // each takes the part away again.
    for (const auto& [reference_set, links] : cases) {
        UI_script user{
            {"Create Linked Part",
             {say("set Part Name " + new_file), say("set Source Reference Set " + reference_set), "press OK"}}};
        EXPECT_EQ(UI_PLEXA_create_linked_part(source, source_component), MT_OK);
        EXPECT_EQ(CONTEXT_ask_root_part(), part_named("new"));
        // The order of the links is left open here; only which ones there are depends on the
        // reference set.
        EXPECT_THAT(links_of(part_named("new")), testing::UnorderedElementsAreArray(links));
        UNDO_undo_latest();
        EXPECT_EQ(session(), before);
    }
    UI_script user{{"Create Linked Part", {"press Cancel"}}};
    EXPECT_EQ(UI_PLEXA_create_linked_part(source, source_component), MT_CANCEL);
    EXPECT_EQ(session(), before);
}

TEST_F(InterpartCopy, AMirrorPartNeedsTheRightEnvironment) {
    // Takes the place of the mirror dialog: it makes the linked part at once, with the block's top
    // as the plane to mirror in.
    UIFW_register_command("QDS::PartUI::LinkedMirrorPart", [this](const UIFW_start_s& start) {
        auto& request = *static_cast<IP_linked_mirror_part_s*>(start.object);
        request.new_part = IP_create_new_link_part(request.source_part, new_file, "Model", {find("Block top")->tag()});
        return MT_OK;
    });
    // The part carries the name of an environment that the session does not have yet, so both
    // commands stop with a message and return MT_CANCEL.
    TAG_ask<PART_part>(source)->SetUserAttribute("ORVANE_ENVIRONMENT", "Acme");
    UI_script user{{"Create Linked Mirror Part", {"press OK"}}, {"Create Linked Part", {"press OK"}}};
    EXPECT_EQ(UI_PLEXA_create_linked_mirror_part(source), MT_CANCEL);
    EXPECT_EQ(UI_PLEXA_create_linked_part(source, source_component), MT_CANCEL);
    // Now the session matches. Acme on the part and ACME in the variable count as equal, so case
    // does not matter.
    ENV_set_variable("QDII_CUSTOMER_ENVIRONMENT", "ACME");
    EXPECT_EQ(UI_PLEXA_create_linked_mirror_part(source), MT_OK);
    // The top lies at z = 10 and the body's centre at z = 5, so the mirror image has its centre at
    // 2 * 10 - 5 = 15.
    EXPECT_THAT(centre(output(CONTEXT_ask_root_part())), ElementsAre(20, 10, 15));
}

TEST_F(InterpartCopy, AComponentsCopyHasItsOwnColourAlsoWhereThatIsTheUsualOne) {
    constexpr int red = 181, steel = 137;
    auto* original = PART_ask_shown<DisplayableObject>(source_component);
    for (const int colour : {red, steel}) {
        original->SetColor(colour);
        // Each colour gets its own file name, since the part of the first round still exists in
        // the second.
        new_file = file(std::to_string(colour));
        UI_PLEXA_copy_component_as(source_component);
        const std::vector<tag_t> instances = OCC_ask_instances_of_part(original->GetPart()->tag());
        // The copy is added behind the others, so the last instance is the new one. The check on
        // its part makes sure of that.
        const auto* copy = TAG_ask<OCC_instance>(instances.back());
        ASSERT_EQ(OM_ask_object_tag(copy->GetChild()), PART_ask_part_of_filename(new_file));
        // Equal colours alone would prove little for the usual one, as the copy could show it
        // without owning it.
        EXPECT_TRUE(copy->HasOwnColor());
        EXPECT_EQ(copy->GetColor(), colour);
    }
}

// Which the displayed assembly has given to this one only, in one of its two subassemblies.
TEST_F(InterpartCopy, AComponentsCopyHasItsColourAlsoInASubassembly) {
    constexpr int red = 181;
    const tag_t whole = create("whole");
    // The same assembly stands in the whole twice, so anything written into the assembly would
    // show in both halves.
    for (const double x : {0.0, 500.0}) ASSERT_EQ(OCC_add_instance(whole, assembly, {{x, 0, 0}}), 0);
    CONTEXT_set_root_part(whole);
    const std::vector<tag_t> halves = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(whole));
    const tag_t original = OCC_ask_children_of_part_occ(halves[0]).front();
    // Set on the occurrence under the displayed root, and so for the first half alone.
    LOOK_set(original, LOOK_color, red);
    LOOK_set_blanked(original, true);
    UI_PLEXA_copy_component_as(original);
    const tag_t copy = OCC_ask_children_of_part_occ(halves[0]).back();
    ASSERT_EQ(OCC_ask_part_of_part_occ_tol(copy), PART_ask_part_of_filename(new_file));
    EXPECT_EQ(ES_ask_entity_true_color(copy), red);
    // The colour goes over to the copy, but being hidden does not.
    EXPECT_FALSE(ES_is_blanked(copy));
    // The other half shows the same new component without the red, so the colour was not stored in
    // the shared subassembly.
    EXPECT_NE(ES_ask_entity_true_color(OCC_ask_children_of_part_occ(halves[1]).back()), red);
}

TEST_F(InterpartCopy, AComponentIsCopiedWithItsGeometryAlsoWhereOnlyItsLooksAreLoaded) {
    // Notes the setting in force during each copy and fails when it is off, so one object checks
    // both the switch and its return after an exception.
    struct : System::Groupworkint {
        void CopyComponentAs(tag_t) override {
            visualized.push_back(ASSY_ask_visualize_geometry());
            if (!visualized.back()) ERROR_raise(CFI_no_access);
        }
        std::vector<bool> visualized;
    } assemblies;
    // Registered under the library and the type name of the interface, and only until the end of
    // the test. Declared after assemblies, it is destroyed before the object it points to.
    const System::LibraryCallbackRegistrant registrant(
        std::string(assemblies.library) + "#" + typeid(System::Groupworkint).name(), &assemblies);
    ASSY_set_visualize_geometry(true);
    IP_facts(source).only_visualized = true;
    UI_PLEXA_copy_component_as(target_component);
    // The source has only its looks loaded, so the setting is switched off for the copy. The
    // override then throws, and the setting must still come back on.
    EXPECT_THROW(UI_PLEXA_copy_component_as(source_component), Error::Exception);
    EXPECT_THAT(assemblies.visualized, ElementsAre(true, false));
    EXPECT_TRUE(ASSY_ask_visualize_geometry());
}

// ---- Design in context ----
class DesignInContext : public InterpartCopy {
protected:
    // Runs after the base constructor and before the test, because the variable and the preference
    // have to be in place when a client is enabled.
    DesignInContext() {
        ENV_set_variable("QDII_DESIGN_IN_CONTEXT", "00");
        PMAN_set("Assemblies_AllowInterPart", 2);
    }
    static bool is_offered() { return MB_ask_sensitivity(MB_ask_main_menubar(), UI_DC_button); }
    QDUI_selection_s client;
};

TEST_F(DesignInContext, TheCopyIsHandedToTheClientAndPutBeforeItsFeature) {
    FEATURE_RECORD* feature = FREC_create(target, "Thing", "Thing");
    int told = 0;
    client.callback = [&](auto*, auto*) { ++told; };
    EXPECT_FALSE(is_offered());
    UI_DC_enable_with_auto_submit(&client, nullptr, UI_PLEXA_copy_faces, feature, true);
    // The first press is cancelled and tells the client nothing. In the second, the command is
    // called again while its dialog is open; that must not open another dialog or tell the client
    // twice.
    UI_script user{{title, {"press Cancel"}}, {title, {UI_DC_create_linked_geometry, pick(top)}}};
    for (int press = 0; press < 2; ++press) EXPECT_TRUE(MB_activate_button(MB_ask_main_menubar(), UI_DC_button));
    EXPECT_EQ(told, 1);
    // A linked face puts out a body, but the client asked for faces and gets the face of that
    // body.
    EXPECT_EQ(SEL_ask_tags_in_list(&client.selected), ES_solid_ask_faces(output(target)));
    // The feature was there before the link, and still it is the last: the copy was moved in front
    // of it.
    EXPECT_EQ(FREC_ask_features_of_part(target).back(), feature);
    UI_DC_disable();
    EXPECT_FALSE(is_offered());
}

TEST_F(DesignInContext, TheClientGetsOnlyWhatItAsksForWhateverIsFiltered) {
    // A filter remembered from another command must not widen or narrow what this client wants.
    ui_plexa_remembered_filters().others = UI_PLEXA_filter_sketch;
    UI_DC_enable_with_auto_submit(&client, nullptr, UI_PLEXA_copy_datums, nullptr, false);
    // The face is refused even with the filter on Face, as the client wants datums, and the plane
    // is refused because the filter shuts it out. The second dialog takes the plane again, so that
    // filter has not stayed.
    UI_script user{{title, {refused(top), "set Filter Face", refused(top), refused(plane), "press Cancel"}},
                   {title, {pick(plane)}}};
    for (int press = 0; press < 2; ++press) UI_DC_create_linked_geometry();
    EXPECT_THAT(links_of(target), ElementsAre("Linked Datum Plane"));
}

TEST_F(DesignInContext, ASnappedPointIsLinkedAndFollows) {
    tag_t created = NULL_TAG;
    // The callback captures nothing; it reaches created through the owner pointer that is handed
    // back to it.
    ui_dc_enable(
        nullptr, &created, UI_PLEXA_copy_points, nullptr,
        [](void* owner, tag_t object) { *static_cast<tag_t*>(owner) = object; }, false);
    const auto snap = [&] {
        EXPECT_EQ(SEL_deliver({.code = SEL_POSITION, .snap = *INFER_PT_snap(INFER_PT_middle, edge)}), "");
    };
    UI_script user{{title, {snap}}};
    UI_DC_create_linked_geometry();
    EXPECT_THAT(centre(created), ElementsAre(100, 20, -40));
    set(block, height, "30");
    // The top edge rises by the full 20, from -40 to -20, and the point at its middle goes along.
    EXPECT_THAT(centre(created), ElementsAre(100, 20, -20));

    const EXTRACT_link* link = EXTRACT_ask_link(created);
    const tag_t followed = OCC_ask_prototype_of_occ(edge);
    // The link hangs on the prototype of the edge, not on the occurrence that was snapped to, and
    // it can be found from both ends.
    EXPECT_THAT(link->GetOrigins(), ElementsAre(followed));
    EXPECT_THAT(IP_ask_interpart_children(followed), ElementsAre(link->tag()));
    EXPECT_THAT(IP_ask_links_to_part(source), ElementsAre(link));
    // Without its source the link is reported as broken, but the point stays at its last place.
    OM_delete_object(block);
    UPDATE_do_update();
    EXPECT_EQ(link->GetStatusText(), "Newly Broken (Source Deleted)");
    EXPECT_THAT(centre(created), ElementsAre(100, 20, -20));
}

TEST_F(DesignInContext, AFailureLeavesTheButtonReady) {
    UI_DC_enable_with_auto_submit(&client, nullptr, UI_PLEXA_copy_bodies, nullptr, true);
    UI_script user{{title, {pick(body)}}, {title, {pick(body)}}};
    JAM_veto = fail_all;
    EXPECT_THROW(UI_DC_create_linked_geometry(), Error::Severe);
    // The failed command must give back the update lock and the special mode, or the next press
    // would start in a locked session.
    EXPECT_FALSE(UPDATE_is_locked() || QDUI_is_extra_special());
    JAM_veto = nullptr;
    // Works without enabling again, so the client was still registered after the failure.
    UI_DC_create_linked_geometry();
    EXPECT_EQ(client.selected.size(), 1);
}

TEST_F(DesignInContext, TheSwitchesAreReadOnce) {
    ENV_set_variable("QDII_DESIGN_IN_CONTEXT", "0");
    UI_DC_enable_with_auto_submit(&client, nullptr, UI_PLEXA_copy_faces, nullptr, false);
    // The first enabling has read the variable as 0, so a change to 1 comes too late and the
    // button stays off.
    ENV_set_variable("QDII_DESIGN_IN_CONTEXT", "1");
    UI_DC_enable_with_auto_submit(&client, nullptr, UI_PLEXA_copy_faces, nullptr, false);
    EXPECT_FALSE(is_offered());
}

}  // namespace
