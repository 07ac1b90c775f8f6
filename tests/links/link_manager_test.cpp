// Single objects through the link selection manager: new links, old ones, and the manager's books.
#include "tests/links/link_manager.h"

#include "corebase/interfaces.h"
#include "featurecore/frec_facts.h"
#include "modelaid/prod_int.h"
#include "modelstore/collector.h"
#include "modelstore/history_free.h"
#include "modelstore/object_facts.h"
#include "prefstore/pman.h"
#include "qdutilsint/links/interpart_selection.h"
#include "qdutilsint/services/library_interfaces.h"
#include "shapeops/link_facts.h"
#include "sheetwork/drafting_facts.h"
#include "spacework/csystem.h"
#include "spacework/so_values.h"
#include "tests/window/window.h"
#include "undoledger/undo.h"
#include "widgetry/selection/sel_scope.h"
#include "widgetry/session/diagnostics.h"
#include "widgetry/trees/uifw_navigator.h"

using namespace QDS;
using namespace testing;
using UI::Comp::InterpartSOUtilities;

namespace {

// Runs six kinds of object through the manager, first as an associative link and then as a plain
// copy. The second pick of the same object in the same mode must find the first result again.
TEST_F(LinkManager, EachKindGetsItsLinkOnceAssociativeOrAsANamedCopy) {
    const tag_t sketch = picked(make("Sketch", {}, {{"depth", 5}, {"width", 5}})->tag());
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t plane = picked(RM_create_entity(source, *Zelt::datum_plane({}, {0, 0, 1}))->tag());
    const struct {
        tag_t object;
        Kind kind;
        int target_type;
        const char* name;
    } cases[] = {{add_point(1), Kind::point, RM_point, "Point"}, {edge, Kind::curves, RM_line, "Composite Curve"},
                 {top, Kind::faces, RM_solid, "Face"},           {body, Kind::body, RM_solid, "Body"},
                 {sketch, Kind::sketch, RM_feature, "Sketch"},   {plane, Kind::datum_plane, RM_datum_plane, "Datum"}};
    for (const auto& [object, kind, target_type, name] : cases)
        for (const bool associative : {true, false}) {
            SCOPED_TRACE(name + std::to_string(associative));
            const std::size_t before = count_links();
            const tag_t copy = pick(object, associative);
            const EXTRACT_link* made = EXTRACT_ask_link(copy);
            ASSERT_TRUE(made);
            EXPECT_EQ(made->GetKind(), kind);
            EXPECT_EQ(RM_ask_entity_type(copy), target_type);
            EXPECT_EQ(made->IsAssociative(), associative);
            // Compares two truth values: the copy must carry the kind's name and the associative
            // link must not.
            EXPECT_EQ(made->GetUserObjectName() == name, !associative);
            EXPECT_EQ(FREC_is_browseable(made), associative);
            // One use so far, so the link may go. The repeated pick below adds a second use, and
            // the same question is then answered with false.
            EXPECT_TRUE(manager->CanLinkBeDeactivated(made->tag()));
            EXPECT_EQ(pick(object, associative), copy);
            EXPECT_FALSE(manager->CanLinkBeDeactivated(made->tag()));
            EXPECT_EQ(count_links(), before + 1);
        }
}

TEST_F(LinkManager, ThePreferenceAndTheOptionsShapeANewLink) {
    EXPECT_TRUE(EXTRACT_ask_link(pick(top))->IsAtTimestamp());
    // The source component is turned and shifted in the target: (x, y, z) lands at (100 - y, x, z
    // - 50). The point (3, 0, 0) therefore arrives at (100, 3, -50).
    EXPECT_EQ(ES_ask_coordinates_of_point(pick(add_point(3))), (Math::Point3{100, 3, -50}));
    manager->SetCreateLinkWithTimestampOff(true);
    manager->SetMakePositionIndependent(true);
    // A face, an edge and a point, so that both options are seen to reach links of different
    // kinds.
    for (const tag_t object : {bottom, picked("Block bottom / side 1"), add_point(4)}) {
        const EXTRACT_link* made = EXTRACT_ask_link(pick(object));
        EXPECT_FALSE(made->IsAtTimestamp());
        EXPECT_EQ(IP_ask_status_of_tag(made->tag()), IP_position_independent);
    }
    PROD_INT_set_rule(source, PROD_INT_not_allowed);  // a copy is not held against it, nor announced
    manager->SetDontDisplayLinkCreationMessage(false);
    PMAN_set("Assemblies_AllowInterPart", 1);
    // The pick asks for an associative link, yet with the preference at 1 a plain copy comes back,
    // which has the status broken. That is why the rule set above does not stop it.
    EXPECT_EQ(IP_ask_status_of_tag(pick(body)), IP_broken);
}

TEST_F(LinkManager, ACoordinateSystemsCopyIsACoordinateSystem) {
    tag_t csys = NULL_TAG;
    ASSERT_EQ(SO_create_fixed(source, CSYSTEM_value_s{{1, 2, 3}}, &csys), 0);
    for (const bool associative : {true, false}) {
        const tag_t copy = pick(picked(csys), associative);
        ASSERT_EQ(RM_ask_entity_type(copy), RM_csys);
        // The same placement as for points: (1, 2, 3) gives 100 - 2 = 98, 1 and 3 - 50 = -47.
        EXPECT_EQ(v6062(copy).origin, (Math::Point3{98, 1, -47}));
        EXPECT_EQ(pick(picked(csys), associative), copy);
    }
    // One associative link and one copy; the repeated picks added none. As nothing uses either of
    // them, both go with the manager.
    EXPECT_EQ(count_links(), 2);
    OM_delete_object(manager);
    EXPECT_EQ(count_links(), 0);
}

TEST_F(LinkManager, ACopyGetsAMaterialOfItsOwnAndACurveOfAViewGoesIntoTheBuilders) {
    // Static, like `first_view` below, so that the captureless lambda can read them.
    static tag_t work, derived;
    const tag_t steel = source, other_view = source_component, wanted_view = target_component;  // any tags will do
    work = derived = target;
    // Both facts become `steel`: the body's material, and the parent of the material that the hook
    // will put on the outputs.
    IP_facts(prototype(body)).material = IP_facts(derived).parent_material = steel;
    static tag_t first_view;
    first_view = other_view;
    JAM_veto = [](const std::string&) {  // stands for the applications that know materials and views
        for (const EXTRACT_link* made : IP_ask_links_of_part(work)) {
            const tag_t output = made->GetOutputs().front();
            IP_facts(output).material = derived;
            // Fills the view just where there is none, so a view that is already set is not
            // overwritten.
            if (!DWG_ask_facts(output).view) DWG_facts(output).view = first_view;
        }
        // 0 for whatever name comes in: the hook fails no operation, it merely uses the moment to
        // fill in the facts.
        return 0;
    };
    pick(top);
    EXPECT_EQ(IP_ask_facts(derived).parent_material, steel);
    pick(bottom, false);
    // The associative link left the material tied to its parent; the plain copy cuts that tie.
    EXPECT_EQ(IP_ask_facts(derived).parent_material, NULL_TAG);

    auto* builder = OM_create_object<JAX_BUILDER>();
    builder->view = wanted_view;
    manager->SetFeatureBuilder(builder);
    // The view comes from the builder given to the manager, not from `other_view`, which the hook
    // hands out.
    EXPECT_EQ(DWG_ask_facts(pick(picked("Block side 1 / side 2"))).view, wanted_view);
}

TEST_F(LinkManager, TheUserMayDeclineANewLinkOrAnOldOne) {
    manager->SetDontDisplayLinkCreationMessage(false);
    // Brings back the question before reuse, which `make_manager` masks out.
    manager->SetReuseLinksOptions(Manager::AllReuseOptions);
    const tag_t old = link("Block top")->GetOutput(top);
    const auto is_about = [](const char* text) { return [=] { EXPECT_THAT(say("show"), HasSubstr(text)); }; };
    // The steps are used up in order. Cancel declines the new link to the bottom, OK accepts the
    // old link to the top, Cancel declines that old link on the next pick and OK then accepts a
    // new one. The last Cancel answers the warning about three links.
    const UI_script user{
        {question,
         {is_about("will be added to the work part"), "press Cancel",  //
          is_about("The linked feature, Linked Face(1), contains"), "press OK", "press Cancel",
          is_about("will be added"), "press OK", is_about("3 links will be created"), "press Cancel"}}};
    // Starts as a real tag, so that the NULL_TAG below shows that declining resets it.
    tag_t copy = top;
    int response = 0;
    EXPECT_EQ(manager->CreateLink(bottom, true, false, false, &copy, &response), 0);
    EXPECT_THAT(std::pair(copy, response), Pair(NULL_TAG, MT_CANCEL));
    EXPECT_EQ(pick(top), old);
    EXPECT_THAT(pick(top), Not(AnyOf(old, NULL_TAG)));
    EXPECT_THAT(Diagnostic::DiagnosticsRepository::GetInstance().GetEntries(), SizeIs(1));

    bool exceeds = true;
    // A single link does not exceed the limit and brings up no question; the next scripted step is
    // the one for three links.
    EXPECT_EQ(manager->WarnUserAboutNumberOfLinks(1, &exceeds), MT_OK);
    EXPECT_FALSE(exceeds);
    EXPECT_EQ(manager->WarnUserAboutNumberOfLinks(3, &exceeds), MT_CANCEL);
    manager->SetPreventDuplicateLinks(false);
    // Two links do exceed the limit, but with this option off the answer is OK without a question:
    // the script has no step left for one.
    EXPECT_EQ(manager->WarnUserAboutNumberOfLinks(2, &exceeds), MT_OK);
    EXPECT_TRUE(exceeds);
    OM_delete_object(manager);
    // The entry counted above belongs to the manager's lifetime and disappears with it.
    EXPECT_THAT(Diagnostic::DiagnosticsRepository::GetInstance().GetEntries(), IsEmpty());
}

TEST_F(LinkManager, AnEdgeAsksOnceForABodyToWhichBothItsFacesLead) {
    manager->SetReuseLinksOptions(Manager::AllReuseOptions);
    link("Block body");
    // One Cancel for each of the two edges. Both faces beside an edge lead to the same body link,
    // and asking once per face would need more answers than there are here.
    const UI_script user{{question, {"press Cancel", "press Cancel"}}};
    for (const tag_t picked_edge : {edge, next_edge}) pick(picked_edge);
    // The body link made beforehand, plus a new link for each edge after the reuse was declined.
    EXPECT_EQ(count_links(), 3);
}

TEST_F(LinkManager, WhatTheProductInterfaceWithholdsIsNotLinked) {
    // With the rule on not allowed, being listed in the product interface is what lets an object
    // be linked: `top` is in it, `bottom` and the new point are not.
    PROD_INT_add(top);
    PROD_INT_set_rule(source, PROD_INT_not_allowed);
    const UI_script user{{"Geometry Product Interface Validation", {"press OK", "press OK"}}};
    EXPECT_EQ(pick(bottom), NULL_TAG);
    std::set<tag_t> targets;
    // The points go through the same check as single objects: a message appears, the call returns
    // 0 and no link is made.
    EXPECT_EQ(manager->CreateLinkedPoints({add_point(1)}, true, false, false, targets, nullptr), 0);
    EXPECT_EQ(count_links(), 0);
    EXPECT_TRUE(pick(top));
}

TEST_F(LinkManager, AFaceOrAnEdgeIsFoundInTheLinkOfItsOwnerEveryTime) {
    const EXTRACT_link* of_face = EXTRACT_ask_link(pick(top));
    const EXTRACT_link* of_body = EXTRACT_ask_link(pick(body));
    const tag_t low_edge = picked("Block bottom / side 1");
    for (int time = 0; time < 2; ++time) {
        // This edge bounds the top face and also belongs to the body, so either link may answer
        // for it. The lower edge and the bottom face are found in the body link alone.
        EXPECT_THAT(pick(edge), AnyOf(of_face->GetOutput(edge), of_body->GetOutput(edge)));
        EXPECT_EQ(pick(low_edge), of_body->GetOutput(low_edge));
        EXPECT_EQ(pick(bottom), of_body->GetOutput(bottom));
    }
    // Still the two links from the start, although the loop has picked three more objects twice.
    EXPECT_EQ(count_links(), 2);
    manager->SetPreventDuplicateLinks(true);
    // With this option on, the edge gets a link of its own, though the links to the top face and
    // the body both contain it.
    EXPECT_EQ(EXTRACT_ask_link(pick(next_edge))->GetKind(), Kind::curves);
}

TEST_F(LinkManager, ALinkThatNoLongerShowsTheSourceAsItIsIsNotUsedAgain) {
    // Features are made in whatever part `part` names, so it is switched for the action and then
    // put back to the source.
    const auto in_target = [&](const std::function<void()>& action) {
        part = target;
        action();
        part = source;
    };
    const auto drill = [&](MODL_feature* on) {
        return make("Hole", {on}, {{"depth", 2}, {"diameter", 2}, {"x", 5}, {"y", 5}});
    };
    // Ways to make an existing body link unfit for reuse. The entry with the empty name changes
    // nothing and is the control; as a std::map goes by key, it runs first.
    const std::map<std::string, std::function<void(EXTRACT_link*)>> spoilers{
        {"", [](auto*) {}},
        {"frozen", [](auto* old) { old->SetFrozen(true); }},
        {"suppressed", [](auto* old) { old->SetSuppressed(true); }},
        {"independent",
         [&](auto* old) { EXPECT_EQ(old->Redefine({.sources = {body}, .position_independent = true}), 0); }},
        {"mirrored", [&](auto* old) { EXPECT_EQ(old->Redefine({.sources = {body}, .mirror_plane = top}), 0); }},
        {"from another component",
         [&](auto* old) {
             // The same body in the source part, but picked through a second component, so the old
             // link does not stand for the component picked below.
             EXPECT_EQ(old->Redefine({.sources = {OCC_find_occurrence(add(source), prototype(body))}}), 0);
         }},
        {"worked on",
         [&](auto* old) {
             in_target([&] { make("Unite", {old, make("Sphere", {}, {{"diameter", 30}, {"x", 100}, {"z", -45}})}); });
         }},
        {"source worked on since", [&](auto*) { drill(block); }},
        {"before the edited feature",
         [&](auto*) {
             auto* builder = OM_create_object<JAX_BUILDER>();
             in_target([&] { builder->edited = make("Point", {}); });
             manager->SetFeatureBuilder(builder);
         }},
        {"without history", [&](auto*) { PART_set_history_free(target, true); }}};
    for (const auto& [how, spoil] : spoilers) {
        // Lives for one round, so that the next one starts again without this round's links and
        // features.
        const UNDO_change undone("Try");
        EXTRACT_link* old = link({.sources = {body}, .at_timestamp = true});
        spoil(old);
        ASSERT_EQ(UPDATE_do_update(), 0) << how;
        const tag_t copy = pick(body);
        EXPECT_TRUE(copy) << how;
        // The control reuses the old link and stays at 1. Each spoiled link is left alone and a
        // second one is made beside it.
        EXPECT_EQ(count_links(), how.empty() ? 1 : 2) << how;
        PART_set_history_free(target, false);
    }
}

TEST_F(LinkManager, UnusedLinksGoWithTheManagerAndTheOthersToTheirLayer) {
    const tag_t used = pick(edge);
    pick(bottom);
    // The collector is a use of the edge's copy. The link to the bottom face has none and is
    // deleted with the manager.
    SC_create_collector(target, {used});
    manager->SetOptionalCurveTargetLayer(42);
    OM_delete_object(manager);
    EXPECT_THAT(IP_ask_links_of_part(target), ElementsAre(EXTRACT_ask_link(used)));
    EXPECT_EQ(ES_ask_entity_layer(used), 42);

    manager = make_manager();
    pick(bottom);
    // With false the manager lets go of its links without deleting them, so the unused one stays
    // too.
    manager->ReleaseAllLinksNotReferencedByAFeature(false);
    OM_delete_object(manager);
    // The edge link kept from the first manager and the bottom link left by the second.
    EXPECT_EQ(count_links(), 2);
}

TEST_F(LinkManager, ALinkIsTakenBackWithItsLastUse) {
    const tag_t copy = pick(top), made = link_of(copy);
    // Second use of the same link. From here the count goes 2, 1 (delete), 2 (reselection), 1
    // (deselection), and 0 with the last delete.
    pick(top);
    EXPECT_EQ(manager->GetInterpartParentFromLinkFaceOutput(copy), top);
    manager->DeleteLink(copy, true);
    EXPECT_TRUE(manager->IsLinkPresent(top, true));
    // Takes the tag of the copy, while the counterpart for deselection takes the tag of the link.
    manager->AdjustLinkReuseCountMapAfterReselection(copy);
    EXPECT_FALSE(manager->CanLinkBeDeactivated(made));
    manager->AdjustLinkReuseCountMapAfterDeselection(made);
    // A new manager knows nothing of this link, so it must not offer to deactivate it.
    EXPECT_FALSE(make_manager()->CanLinkBeDeactivated(made));
    EXPECT_FALSE(manager->IsLinkDeselected(top, true));
    EXPECT_FALSE(ES_is_blanked(copy));

    manager->DeleteLink(copy, true);
    // The last use hides the copy and strikes the link from the manager's books, but the link
    // itself stays in the part. A later pick can therefore show the same copy again.
    EXPECT_TRUE(ES_is_blanked(copy));
    EXPECT_FALSE(manager->IsLinkPresent(top, true));
    EXPECT_FALSE(manager->GetLinkFromTarget(copy));
    EXPECT_EQ(count_links(), 1);
    EXPECT_EQ(pick(top), copy);  // it is still a link of the part
    EXPECT_FALSE(ES_is_blanked(copy));
}

TEST_F(LinkManager, PointsAreLinkedTogetherAsFarAsTheBuilderTakesThem) {
    const tag_t known = add_point(1), copy = pick(known);
    // Starts with an unrelated tag. Three points must give exactly three targets, which shows that
    // the old content is dropped.
    std::set<tag_t> targets{top};
    EXPECT_EQ(manager->CreateLinkedPoints({known, add_point(2), add_point(3)}, true, false, false, targets, nullptr),
              0);
    EXPECT_THAT(targets, AllOf(SizeIs(3), Contains(copy)));
    // The known point keeps its link, so just two new ones are made.
    EXPECT_EQ(count_links(), 3);

    const tag_t first = add_point(4);
    // The first `Add` succeeds and the second fails. The failure comes once, so the third would
    // have worked; a single target shows that adding stops at the first refusal while the rest is
    // still committed.
    fail("SelectObjectList.Add", 1);
    EXPECT_EQ(manager->CreateLinkedPoints({first, add_point(5), add_point(6)}, true, false, false, targets, nullptr),
              0);
    ASSERT_THAT(targets, SizeIs(1));
    // The point had x = 4, which the turned component puts on the y axis of the target.
    EXPECT_EQ(ES_ask_coordinates_of_point(*targets.begin()).y, 4);
    EXPECT_TRUE(manager->IsLinkDeselected(first, true));
    fail("Builder.Commit");
    EXPECT_EQ(manager->CreateLinkedPoints({known, add_point(7)}, true, false, false, targets, nullptr),
              EXTRACT_cannot_link);
    // The failed commit returns its error code, but the link found for the known point is still
    // handed out.
    EXPECT_THAT(targets, ElementsAre(copy));
}

TEST_F(LinkManager, TheDialogsFeatureGetsItsLinksBeforeItAndBringsItsCopies) {
    EXTRACT_link* embedded = link({.sources = {bottom}, .associative = false});
    part = target;
    MODL_feature* edited = make("Point", {});
    // Makes the copy part of the edited feature, which is why `GetLinks` lists it among the copies
    // and not among the links.
    FREC_edit_facts(embedded->tag()).owner = edited->tag();
    auto* builder = OM_create_object<JAX_BUILDER>();
    builder->edited = edited;
    Manager* other = make_manager();
    manager->SetFeatureBuilder(builder);
    // `other` exists but has no builder yet, so it does not count.
    EXPECT_EQ(manager->FindReusableManager(), nullptr);
    // -1 means that the new link sorts before the edited feature, as it must for that feature to
    // use it.
    EXPECT_THAT(FREC_sort_frecs(EXTRACT_ask_link(pick(top)), edited), -1);
    std::vector<FEATURE_RECORD*> links, copies;
    manager->GetLinks(links, copies);
    EXPECT_THAT(links, SizeIs(1));
    EXPECT_THAT(copies, ElementsAre(embedded));

    other->SetFeatureBuilder(builder);
    EXPECT_EQ(manager->FindReusableManager(), other);
    EXPECT_EQ(other->FindReusableManager(), manager);
    make_manager()->SetFeatureBuilder(builder);
    // A manager is found when exactly one other shares the builder. With a third one the choice is
    // no longer clear and the answer is null.
    EXPECT_EQ(manager->FindReusableManager(), nullptr);
}

TEST_F(LinkManager, AFailureLeavesNoLinkAndIsTold) {
    for (const char* operation :
         {"CreateExtractFaceBuilder", "SetType", "SetFixAtCurrentTimestamp", "Builder.Commit"}) {
        // Failures up to the commit end in a message, and the pick returns NULL_TAG with code 0.
        // Those of the repository or of destroying the builder, tested below, are thrown instead.
        const UI_script user{{"Message", {"press OK"}}};
        fail(operation);
        EXPECT_EQ(pick(top), NULL_TAG) << operation;
    }
    for (const char* operation : {"AddLink", "Builder.Destroy"}) {
        fail(operation);
        EXPECT_THROW(pick(top), Error::Exception) << operation;
    }
    EXPECT_EQ(count_links(), 0);
    // The first commit, which makes the link, succeeds and the second fails. What remains is the
    // associative link, not a copy.
    fail("Builder.Commit", 1);  // that of making it a copy
    EXPECT_TRUE(EXTRACT_ask_link(pick(top, false))->IsAssociative());
}

TEST_F(LinkManager, ACircleADisjointBodyAndAPieceWithoutABodyAreRefused) {
    // The copy as seen through the target's component, kept for the end, when the source becomes
    // the work part.
    const tag_t copy = OCC_find_occurrence(target_component, pick(top));
    IP_facts(prototype(body)).disjoint = true;
    const UI_script user{{"Message",
                          {[] { EXPECT_THAT(say("show"), HasSubstr("Disjoint bodies")); }, "press OK",
                           [] { EXPECT_THAT(say("show"), HasSubstr("close a circle")); }, "press OK"}}};
    EXPECT_EQ(pick(body), NULL_TAG);

    RM_facts(prototype(bottom)).sub_body = true;
    tag_t none = top;
    // A sub-body with no owning body is refused by an error code and without a message, so neither
    // scripted step is used here.
    EXPECT_EQ(manager->CreateLink(bottom, true, false, false, &none, nullptr), 670654);
    IP_facts(prototype(body)).disjoint = false;
    IP_facts(prototype(bottom)).owning_body = prototype(body);
    // Now that the owner is known, the whole body is linked in place of the piece, and the link
    // can be found from the piece as well.
    const tag_t whole = pick(bottom);
    EXPECT_EQ(manager->GetInterpartParentFromLinkBodyOutput(whole), body);
    EXPECT_EQ(manager->GetLinkFromSource(bottom, true), EXTRACT_ask_link(whole));

    // The target already depends on the source through the link to the top face. Linking that copy
    // back into the source would make the two depend on each other.
    CONTEXT_set_work_occ(source_component);
    EXPECT_EQ(pick(copy), NULL_TAG);
}

TEST_F(LinkManager, BuildersMayBeHandedOver) {
    manager->SetHandoverLinkedBuilderDeletionOwnership(true);
    const tag_t made = link_of(pick(top));
    ASSERT_THAT(manager->GetLinkedBuilderTagSet(), Pointee(SizeIs(1)));
    // Ownership passes to the test, so the builder must outlive the manager and still tell what it
    // committed.
    const JA_owned<JA_builder_s> builder(*manager->GetLinkedBuilderTagSet()->begin());
    OM_delete_object(manager);
    EXPECT_THAT(builder->committed, ElementsAre(made));
}

// ---- Through a block, or a selection ----
class LinkingSelection : public LinkManager {
protected:
    // Puts a selection in front of the manager. The callback captures nothing and reads the static
    // `current`, so a test can change the manager it finds, or take it away, without registering
    // again.
    LinkingSelection() {
        current = manager;
        SetLinkManagerCallback([](UICOMP*, Manager** found) { *found = current; });
        selection.scope = SEL_SCOPE_ANY_PART;
        SEL_enable_all_faces(&selection.filter);
    }
    bool passes(tag_t object) {
        bool accept = true;
        InterpartSOUtilities::SelectionFilter(&selection, object, &accept);
        return accept;
    }
    tag_t copy(tag_t object) { return InterpartSOUtilities::DoInterPartCopy(&selection, nullptr, object, true, false); }

    static inline Manager* current;
    QDUI_selection_s selection;
};

class Block final : public UICOMP {};
const OM::Class<Block, OM::MethodicObject> block_class{"Test::LinkingBlock", "Test::Links", 1};

TEST_F(LinkingSelection, OtherLibrariesGoBetweenSourcesAndTargetsByTheBlock) {
    auto* library = System::GetInterface<System::ILibQdutilsint>();
    UICOMP* asker = OM_create_object<Block>();
    const tag_t curve = pick(edge), dumb_curve = pick(next_edge, false), face = pick(top), solid = pick(body);
    EXPECT_EQ(library->GetInterpartParentOfLinkedEntity(asker, curve), prototype(edge));
    EXPECT_EQ(library->GetInterpartParentOfLinkedEntity(asker, dumb_curve), prototype(next_edge));
    // This general lookup answers for curves, with the prototype. Faces and bodies have lookups of
    // their own, which return the picked occurrence.
    EXPECT_EQ(library->GetInterpartParentOfLinkedEntity(asker, face), NULL_TAG);
    EXPECT_EQ(library->GetInterpartParentFromLccOutput(asker, curve), prototype(edge));
    EXPECT_EQ(library->GetInterpartParentFromLinkFaceOutput(asker, face), top);
    EXPECT_EQ(library->GetInterpartParentFromLinkBodyOutput(asker, solid), body);
    EXPECT_TRUE(library->IsOutputOfPlexaOnFlyLCC(asker, curve));
    // Without an asking block there is no manager to look in, so the same curve is not recognised.
    EXPECT_FALSE(library->IsOutputOfPlexaOnFlyLCC(nullptr, curve));
    EXPECT_TRUE(UI::Comp::IsFeatureManagedByLinkManager(asker, link_of(dumb_curve)));
    // This link was made directly and not by the manager, so it is not one of its own.
    EXPECT_FALSE(UI::Comp::IsFeatureManagedByLinkManager(asker, link("Block bottom")->tag()));
    std::set<tag_t> outputs;
    library->GetLCCOutputsFromParent(asker, prototype(edge), outputs);
    EXPECT_THAT(outputs, ElementsAre(curve));
    library->GetLinkFaceOutputsFromParent(asker, top, outputs);
    EXPECT_THAT(outputs, ElementsAre(face));
    library->GetLinkBodyOutputsFromParent(asker, body, outputs);
    EXPECT_THAT(outputs, ElementsAre(solid));
    library->GetLinkBodyOutputsFromParent(asker, top, outputs);
    // The set is replaced by each call: the body found just before is gone, and a face has no body
    // link of its own.
    EXPECT_THAT(outputs, IsEmpty());
}

TEST_F(LinkingSelection, WhatCountsAsInterpartAndWhatMayBePicked) {
    const tag_t own = RM_create_entity(target, *Zelt::point({}))->tag();
    // An object of the work part, seen through another component of that same part. This already
    // makes it interpart, while its occurrence in the work component does not.
    const tag_t elsewhere = OCC_find_occurrence(add(target), own);
    const auto is_interpart = [&](tag_t object) { return InterpartSOUtilities::IsInterpartTag(&selection, object); };
    EXPECT_TRUE(is_interpart(top) && is_interpart(elsewhere));
    EXPECT_FALSE(is_interpart(own) || is_interpart(OCC_find_occurrence(target_component, own)) ||
                 is_interpart(NULL_TAG));

    PROD_INT_add(top);
    PROD_INT_set_rule(source, PROD_INT_not_allowed);
    RM_facts(own).sub_body = RM_facts(prototype(top)).sub_body = true;
    // The interface rule and the sub-body marks are already set, but the filter leaves them alone
    // until the associative toggle is on.
    EXPECT_TRUE(passes(bottom) && passes(elsewhere));
    SEL_set_associative_interpart_toggle(true);
    EXPECT_TRUE(passes(top));
    EXPECT_FALSE(passes(bottom) || passes(elsewhere) || passes(own));

    CONTEXT_set_work_occ(NULL_TAG);  // the source is now a component of the work part
    EXPECT_FALSE(is_interpart(top));
    // What counts as interpart also depends on the scope: the same object, with the same work
    // part, changes its answer when the scope is narrowed to the work part.
    selection.scope = SEL_SCOPE_WORK_PART;
    EXPECT_TRUE(is_interpart(top));
}

TEST_F(LinkingSelection, TheCopyTakesThePlaceOfThePickUnlessTheFilterRefusesIt) {
    SEL_add_tag_to_list(&selection.selected, top);
    const tag_t made = copy(top);
    EXPECT_EQ(OCC_ask_part_occurrence(made), target_component);
    // A copy is made and returned in any case, but it enters the list just as a replacement for
    // its source, so the list holds one entry.
    EXPECT_TRUE(copy(bottom));  // it was not in the list
    EXPECT_THAT(SEL_ask_tags_in_list(&selection.selected), ElementsAre(made));

    const tag_t side = picked("Block side 1");
    SEL_add_tag_to_list(&selection.selected, side);
    int given = 0;
    selection.filter_procedure = [&](auto*, const QDUI_selection_s* asker) {
        // The caller's data is lent to the selection while its filter procedure runs; afterwards
        // the pointer is back to null, as checked below.
        EXPECT_EQ(asker->application_data, &given);
        return 0;
    };
    const UI_script user{{"Message", {[] { EXPECT_THAT(say("show"), HasSubstr("does not pass")); }, "press OK"}}};
    EXPECT_EQ(InterpartSOUtilities::DoInterPartCopy(&selection, &given, side, true, false), NULL_TAG);
    EXPECT_EQ(selection.application_data, nullptr);
    // Refusing the copy also removes the pick that led to it and takes back its link; the earlier
    // entry stays.
    EXPECT_THAT(SEL_ask_tags_in_list(&selection.selected), ElementsAre(made));
    EXPECT_FALSE(manager->IsLinkPresent(side, true));

    // With no manager to be found, nothing is copied and the list is left as it was.
    current = nullptr;
    EXPECT_EQ(copy(made), NULL_TAG);
    EXPECT_THAT(selection.selected, SizeIs(1));
}

}  // namespace
