/*
 * Links objects of a source part into one or more target parts and checks what arrives there, what
 * the user is asked and what remains after a refusal or an error. Tests go two ways: copy() takes
 * a whole selection into a list of components, while build() hands objects to a single builder
 * that returns how many copies it made and shares run and first with the test. Dialogs are
 * answered by a UI_script, which has to exist before the call that opens them. Later tests start
 * from preselected objects, or ask about siblings, parent features and transforms.
 */
#include "modelaid/prod_int.h"
#include "modelstore/object_facts.h"
#include "qdutilsint/links/ui_extract.h"
#include "qdutilsint/links/ui_extract_engine.h"
#include "shapeops/extract_utils.h"
#include "spacework/so.h"
#include "tests/links/copies.h"
#include "widgetry/menus/mb.h"
#include "widgetry/selection/face_select.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"

using namespace QDS;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

namespace {

class Extraction : public Copies {
protected:
    // Pushes each tag in the order given, repeats included, so a test can hand a builder the same
    // body twice.
    static SEL_list_s list_of(const std::vector<tag_t>& objects) {
        SEL_list_s list;
        for (const tag_t object : objects) list.push_back(SEL_make_selected_object(object));
        return list;
    }
    // Clears first before the call, so NULL_TAG afterwards means that this call set nothing, not
    // that an earlier result was overwritten. The distinct extracts of the work part are asked for
    // anew each time, but run is passed on as the last call left it.
    int build(UI_EXTRACT_builder_t* builder, const std::vector<tag_t>& objects, UI_EXTRACT_options_s options = {}) {
        const SEL_list_s list = list_of(objects);
        first = NULL_TAG;
        return builder(&list, options, IP_distinct_extracts(CONTEXT_ask_work_part()), &run, &first);
    }
    // The two arrays run in parallel: parts[i] is the part that components[i] shows. The source
    // component becomes the work occurrence before the run starts.
    void copy(const std::vector<tag_t>& objects, const std::vector<tag_t>& components, const OM::Set& strings = {}) {
        std::vector<tag_t> parts;
        for (const tag_t component : components) parts.push_back(OCC_ask_part_of_part_occ_tol(component));
        QDUI_selection_s selection{.selected = list_of(objects)};
        CONTEXT_set_work_occ(source_component);
        UI_EXTRACT__extract_selected_objects(parts.data(), components.data(), static_cast<int>(parts.size()),
                                             &selection, &strings, false, false, false, true);
    }
    // A body and a face of the source that come from the target, and so can't go back there.
    std::pair<tag_t, tag_t> derived_from_target() {
        // Three steps: a body of the block's shape in the target, an update, then a link of that
        // body into the source. The pair holds the linked body first and one of its faces second,
        // so a test takes the one that suits its builder.
        MODL_feature* own = MODL_create_body(target, "Own", TAG_ask<RM_entity>(find("Block body")->tag())->GetShape());
        UPDATE_do_update();
        const tag_t copy = link({source, {EXTRACT_ask_bodies_of_feature(own->tag()).at(0)}})->GetOutputs().at(0);
        return {picked(copy), picked(ES_solid_ask_faces(copy).at(0))};
    }
    // One link over two edges, so its two outputs belong to one string. They lie in the source
    // part itself; a test that wants them as seen in the assembly passes them through picked().
    EXTRACT_link* string_of_two() {
        return link({source, {find("Block side 1 / top")->tag(), find("Block side 2 / top")->tag()}});
    }

    // Lasts for one test and is not reset between builds, so a flag such as skip_all also holds
    // for the builders called after it.
    UI_EXTRACT_run_s run;
    tag_t first = NULL_TAG;
};

TEST_F(Extraction, ARunSortsByKindAndPlacesTheCopiesInEachTarget) {
    const tag_t third = create("third"), third_component = add(third, {{0, 10, 0}});
    copy({point, edge, picked(sketch), plane, find("Block body")->tag(), top, source_component},
         {target_component, third_component});
    // The order of linking, not of selecting: the point is given first and comes last.
    const Names all{"Linked Face", "Linked Body", "Linked Datum Plane", "Linked Sketch", "Linked Composite Curve",
                    "Linked Point"};
    EXPECT_EQ(links_of(target), all);
    EXPECT_EQ(links_of(third), all);
    // Index 1 is the body, centred at (20, 10, 5) in the source. The numbers fit a source
    // component turned a quarter about z and moved 100 along x, which puts the centre at (90, 20,
    // 5) in the assembly. Seen from the target, 50 higher, z is 5 - 50 = -45; seen from the third
    // part, 10 along y, y is 20 - 10 = 10.
    EXPECT_THAT(centre(output(target, 1)), ElementsAre(90, 20, -45));
    EXPECT_THAT(centre(output(third, 1)), ElementsAre(90, 10, 5));
    // Seven objects give six links. The component is the one left over: it is noted in the log and
    // the run carries on.
    EXPECT_THAT(ERROR_ask_log(), Contains(HasSubstr("Unsupported object")));
    EXPECT_EQ(CONTEXT_ask_work_occ(), source_component);
}

TEST_F(Extraction, CopiesTakeNameColourAndLayerFromTheirSources) {
    find("Block top")->SetColor(36);
    RM_entity* original = find("Block body");
    original->SetColor(181);
    original->SetLayer(12);
    original->SetName("housing");
    copy({body}, {target_component});
    // The name belongs to the link, while colour and layer are read from the body it puts out.
    const EXTRACT_link* made = IP_ask_links_of_part(target).at(0);
    EXPECT_EQ(made->GetUserObjectName(), "housing");
    EXPECT_EQ(ES_ask_entity_color(output(target)), 181);
    EXPECT_EQ(ES_ask_entity_layer(output(target)), 12);
    // The face has colour 36 inside a body of colour 181, and the copy must keep both. GetOutput()
    // leads from the source face to its copy.
    EXPECT_EQ(ES_ask_entity_color(made->GetOutput(top)), 36);
}

TEST_F(Extraction, AStringIsLinkedOnceAndACurveOutsideItByItself) {
    const std::vector<tag_t> curves = string_of_two()->GetOutputs();
    // Both curves are selected and both are in the set of strings, yet the target gets one link
    // holding the two, not one for each.
    copy({curves[0], curves[1]}, {target_component}, {curves[0], curves[1]});
    ASSERT_EQ(links_of(target).size(), 1);
    EXPECT_EQ(IP_ask_links_of_part(target)[0]->GetOutputs().size(), 2);
    const tag_t third = create("third");
    // Here just the first curve is given, in the selection as well as in the set, and the part
    // ends up with two links.
    copy({curves[0]}, {add(third)}, {curves[0]});
    EXPECT_EQ(links_of(third).size(), 2);
}

TEST_F(Extraction, DuplicatesAreAskedAboutAndNoToAllTakesTheTargetBack) {
    // This link is what the later runs collide with. Each round of the loop is undone at its end,
    // so each answer starts again from this one body.
    copy({body}, {target_component});
    // The face is linked before the question about the body comes up. Yes adds a second body and
    // goes on to the point; No leaves out just the body; No to All also takes back the new face
    // and leaves out the point, so the old body is all that stays.
    const struct {
        const char* answer;
        Names links;
    } cases[] = {{"press Yes", {"Linked Body", "Linked Face", "Linked Body", "Linked Point"}},
                 {"press No", {"Linked Body", "Linked Face", "Linked Point"}},
                 {"press No to All", {"Linked Body"}}};
    for (const auto& [answer, links] : cases) {
        const UNDO_change undone("Try");
        UI_script user{{"Extract", {[&] { EXPECT_TRUE(DSS_HILT_is_highlighted(body)); }, answer}}};
        copy({top, body, point}, {target_component});
        EXPECT_EQ(links_of(target), links) << answer;
    }
    copy({body}, {add(target, {{0, 0, 90}})});  // placed otherwise: nobody is asked
    EXPECT_EQ(links_of(target).size(), 2);
}

TEST_F(Extraction, NoToAllAtALaterTargetUndoesThatOneAndStopsTheRest) {
    copy({body}, {target_component});
    const tag_t before = create("before"), after = create("after");
    UI_script user{{"Extract", {"press No to All"}}};
    // The second of the three targets has the body already. The first is finished by then and
    // keeps its face and body, the second loses the face it has just got, and the third gets
    // nothing.
    copy({top, body}, {add(before), target_component, add(after)});
    EXPECT_THAT(links_of(before), ElementsAre("Linked Face", "Linked Body"));
    EXPECT_THAT(links_of(target), ElementsAre("Linked Body"));
    EXPECT_THAT(links_of(after), IsEmpty());
}

TEST_F(Extraction, AnErrorAtALaterTargetTakesTheWholeRunBack) {
    const tag_t third_component = add(create("third"));
    // copy() makes the source component the work occurrence, so the same is done ahead of the
    // snapshot.
    CONTEXT_set_work_occ(source_component);
    const auto before = session();
    // The counter is static because the lambda captures nothing. Call 1 returns 0 and call 2 the
    // error, so the run fails when it is already under way.
    JAM_veto = [](const std::string&) {
        static int calls = 0;
        return ++calls == 2 ? int{CFI_no_access} : 0;
    };
    EXPECT_THROW(copy({body}, {target_component, third_component}), Error::Severe);
    EXPECT_EQ(session(), before);
}

TEST_F(Extraction, ABodyThatClosesACircleIsRolledBackAloneAndToldOfOnce) {
    const tag_t circular = derived_from_target().first;
    UI_script user{{"Extract", {"press OK"}}};
    // The circular body is given twice, around a good one. It costs only itself: the count is 1,
    // and first is the copy of the good body. A single OK in the script and a single reported
    // error show that the repeat is not told of again.
    EXPECT_EQ(
        build(UI_EXTRACT__extract_bodies, {circular, body, circular}, {.hide_source = true, .show_progress = true}), 1);
    EXPECT_THAT(run.reported_errors, ElementsAre(EXTRACT_circular));
    // hide_source applies to what was really linked, so the body that failed stays in view.
    EXPECT_FALSE(ES_is_blanked(circular));
    EXPECT_TRUE(ES_is_blanked(body));
    EXPECT_EQ(first, output(target));
    EXPECT_EQ(MT_ask_status_area(), "1 linked body created");
}

TEST_F(Extraction, FacesThatFailAreShownTogetherAfterwards) {
    const tag_t circular = derived_from_target().second;
    UI_script user{
        {"Extract Face", {[&] { EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(circular)); }, "press OK"}}};
    // Of the four objects, top and bottom give links. The circular face fails and is highlighted
    // while the message is open; the plane is no face, and is neither counted nor highlighted.
    EXPECT_EQ(build(UI_EXTRACT__extract_faces, {top, circular, plane, picked("Block bottom")}, {.show_progress = true}),
              2);
    EXPECT_EQ(first, output(target));
    EXPECT_EQ(MT_ask_status_area(), "2 linked faces created");
}

TEST_F(Extraction, APlainCopyDoesNotFollow) {
    build(UI_EXTRACT__extract_faces, {top}, {.linked = false, .show_progress = true});
    EXPECT_EQ(MT_ask_status_area(), "1 face extracted");
    set(block, height, "30");
    // Going from height 10 to 30 lifts the top of the source by 20. A linked face would move from
    // z = -40 to -20, but the plain copy stays.
    EXPECT_THAT(centre(first), ElementsAre(90, 20, -40));
}

TEST_F(Extraction, AFailedStringTakesTheSketchBeforeItAlong) {
    UI_script user{{"Extract", {"press OK"}}};
    // Bodies and faces are rolled back one by one, but here the whole call goes. The sketch was
    // good and came first, yet the count is 0 and first stays NULL_TAG because the plane after it
    // can't be used.
    EXPECT_EQ(build(UI_EXTRACT__extract_sketches_and_strings, {picked(sketch), plane}), 0);
    EXPECT_EQ(first, NULL_TAG);
    EXPECT_THAT(links_of(target), IsEmpty());
}

TEST_F(Extraction, EdgesWithoutAReferenceAreCountedAndDegenerateCurvesPassedOver) {
    // Set on the prototype, as edge is an occurrence in the assembly.
    IP_facts(OCC_ask_prototype_of_occ(edge)).lacks_reference = true;
    const tag_t speck = picked(RM_create_entity(source, *Zelt::line({}, {0.001, 0, 0}))->tag());
    UI_script user{{"Plexa Geometry Linker", {"press OK"}}};
    // Three objects, one link: the edge fails for want of a reference, the line of length 0.001 is
    // passed over, and the sketch curve is linked.
    EXPECT_EQ(build(UI_EXTRACT__extract_curves, {edge, speck, sketch_curve}), 1);
    EXPECT_EQ(links_of(target).size(), 1);
}

TEST_F(Extraction, AnOfferedFeatureIsLinkedOnceAndOnlyWhenAllOfItIsSelected) {
    const EXTRACT_link* offered = string_of_two();
    const tag_t one = picked(offered->GetOutputs()[0]), other = picked(offered->GetOutputs()[1]);
    PROD_INT_add(offered->tag());
    {
        // Undone at the end of the block, so that the link at(0) further down is the one made from
        // both curves.
        const UNDO_change undone("Try");
        EXPECT_EQ(build(UI_EXTRACT__extract_curves, {one}), 1);
        EXPECT_EQ(IP_ask_links_of_part(target).at(0)->GetOutputs().size(), 1);
    }
    // With both curves selected the offered feature is complete and is linked as a whole: one
    // link, two outputs. One curve alone gave a link with one output.
    EXPECT_EQ(build(UI_EXTRACT__extract_curves, {one, other}), 1);
    EXPECT_EQ(IP_ask_links_of_part(target).at(0)->GetOutputs().size(), 2);

    PROD_INT_add(block->tag());
    EXPECT_EQ(build(UI_EXTRACT__extract_bodies, {body, body}), 1);
    UI_script user{{"Extract", {"press No"}}};
    // The body has a link from the call before, so a question comes up, and No makes the count 0.
    EXPECT_EQ(build(UI_EXTRACT__extract_bodies, {body}), 0);
}

TEST_F(Extraction, WhatIsOfferedIsAskedAboutOnceAndHiddenOnlyIfItIsLinked) {
    for (const auto& [builder, object] :
         {std::pair{&UI_EXTRACT__extract_datums, plane}, {UI_EXTRACT__extract_curves, sketch_curve}}) {
        const auto* shown = TAG_ask<RM_entity>(OCC_ask_prototype_of_occ(object));
        PROD_INT_add(shown->tag());
        // Puts a first copy into the target, so that even the first round of the loop has
        // something to ask about.
        ASSERT_EQ(build(builder, {object}, {.position_independent = true}), 1);
        UI_script user{{"Extract", {"press No"}}, {"Extract", {"press Yes"}}, {"Extract", {"press Yes"}}};
        for (const int count : {0, 1, 1}) {  // the last time, one stands in that very place
            EXPECT_EQ(build(builder, {object}, {.hide_source = true}), count);
            // After No the source must stay in view although hide_source is set.
            EXPECT_EQ(ES_is_blanked(object), count > 0);
            EXPECT_FALSE(shown->IsBlanked());  // another component shows it as before
        }
    }
}

TEST_F(Extraction, RoutingObjectsGoOnAfterNoToAll) {
    RM_entity* port = RM_create_entity(source, *Zelt::point({1, 2, 3}));
    RM_facts(port->tag()).kind = RM_kind_s{RM_routing_port};
    port->SetUserAttribute("SIZE", 8);
    const tag_t segment = RM_create_entity(source, *Zelt::line({}, {10, 0, 0}))->tag();
    ROUTE_create_segment_on_follow(segment);
    // As if No to All had been answered earlier. The point builder then makes nothing, while the
    // routing builder, given the same run, still makes both of its objects.
    run.skip_all = true;
    EXPECT_EQ(build(UI_EXTRACT__extract_points, {point}), 0);
    EXPECT_EQ(build(UI_EXTRACT__extract_routing_objects, {picked(port->tag()), picked(segment)}), 2);
    EXPECT_EQ(Attr::GetUserAttribute(output(target), "SIZE"), Attr::Value(8));
    // The far end of the segment is (10, 0, 0) in the source. The quarter turn makes it (0, 10,
    // 0), and moving by 100 in x and -50 in z gives (100, 10, -50).
    EXPECT_THAT(centre(IP_ask_facts(output(target, 1)).segment_ends.at(1)), ElementsAre(100, 10, -50));
}

TEST_F(Extraction, TheLastPreselectedObjectDecidesWhatIsLinked) {
    const tag_t string = picked(string_of_two()->GetOutputs()[1]);
    const tag_t string_of_one = picked(link({source, {find("Block side 3 / top")->tag()}})->GetOutputs()[0]);
    // The second object of a pair wins: top after plane links the face, edge after body links the
    // body. What is hidden can be more than what was picked, since the face takes its whole body
    // out of view.
    const struct {
        std::vector<tag_t> preselected;
        Names links;
        tag_t hidden;
    } cases[] = {{{plane, top}, {"Linked Face"}, body},
                 {{body, edge}, {"Linked Body"}, body},
                 {{sketch_curve}, {"Linked Sketch"}, sketch_curve},
                 {{string}, {"Linked Composite Curve"}, string},
                 {{string_of_one}, {"Linked Composite Curve"}, string_of_one},
                 {{plane}, {"Linked Datum Plane"}, plane}};
    for (const auto& [preselected, links, hidden] : cases) {
        PSCM_remove_all_objects(-1);
        std::ranges::for_each(preselected, PSCM_tag_selected);
        SEL_selected_object_s last;
        const tag_t made = UI_EXTRACT_link_to_work_part(false, &last);
        const bool is_string = links == Names{"Linked Composite Curve"};
        // For a string the result lies in no part; for the other kinds it is an object of the
        // target.
        EXPECT_EQ(PART_ask_part_of_object(made), is_string ? NULL_TAG : target);
        EXPECT_EQ(links_of(target), links);
        EXPECT_TRUE(ES_is_blanked(hidden));
        // Linking and hiding are one step for undo. Taking it back also empties the target for the
        // next case.
        EXPECT_EQ(UNDO_undo_latest(), "Extract Objects");
        EXPECT_FALSE(ES_is_blanked(hidden));
    }
}

TEST_F(Extraction, AMixedPreselectionFailsCleanlyAndAnOwnOneDoesNothing) {
    const tag_t elsewhere = add(source, {{0, 200, 0}});
    // The plane is picked last, so planes are what gets linked. The face fails with a message and
    // does not hold the plane back.
    for (const tag_t object : {top, plane}) PSCM_tag_selected(object);
    EXPECT_TRUE(UI_EXTRACT_has_linkable_selection());
    UI_script user{{"Extract", {"press OK"}}};
    UI_EXTRACT_link_to_work_part(false, nullptr);
    EXPECT_THAT(links_of(target), ElementsAre("Linked Datum Plane"));

    CONTEXT_set_work_occ(source_component);
    PSCM_tag_selected(top);
    // With the source as work part, its own face offers nothing to link, and neither does the same
    // face seen through the second component of that part. The unchanged mark shows that no undo
    // step is begun either.
    const int mark = UNDO_QD_ask_latest_mark();
    EXPECT_FALSE(UI_EXTRACT_has_linkable_selection());
    EXPECT_EQ(UI_EXTRACT_link_to_work_part(false, nullptr), NULL_TAG);
    PSCM_remove_all_objects(-1);
    PSCM_tag_selected(OCC_find_occurrence(elsewhere, OCC_ask_prototype_of_occ(top)));
    EXPECT_EQ(UI_EXTRACT_link_to_work_part(false, nullptr), NULL_TAG);
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), mark);
}

TEST_F(Extraction, LinkAndSketchStartsItsCommandOnTheCopyFromTheEventLoop) {
    std::vector<tag_t> offered;
    // Notes what is preselected at the moment the command starts.
    MB_register({.id = 3073, .name = "Sketch", .label = "Sketch", .callback = [&](auto...) {
                     offered = SEL_PSCM_ask_tags_in_persistent_list();
                 }});
    PSCM_tag_selected(plane);
    UI_EXTRACT_link_and_sketch();
    // The command waits until the event is finished; started inside the call, it would have filled
    // offered by now.
    EXPECT_THAT(offered, IsEmpty());
    EVT_finish_event();
    EXPECT_THAT(offered, Contains(output(target)));
}

TEST_F(Extraction, SiblingsComeAndGoAsOccurrencesAndAreNotedAsPrototypes) {
    SEL_list_s list = list_of({top});
    OM::Set noted;
    // top is in the list already, and four more objects make 5. The list holds occurrences and the
    // set their prototypes, so the same edge is looked up in two ways.
    EXPECT_EQ(UI_EXTRACT_add_sibling_objects(&list, top, &noted), 5);
    EXPECT_TRUE(list.find(edge) && noted.contains(OCC_ask_prototype_of_occ(edge)));
    EXPECT_EQ(MT_ask_status_area(), "Face Block top selected - total 5");
    EXPECT_EQ(UI_EXTRACT_remove_sibling_objects(&list, top, &noted), 1);
    EXPECT_THAT(noted, IsEmpty());
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
    // The set may be null. Nothing of the sketch was in the list, so the total stays at 1, the
    // face.
    UI_EXTRACT_remove_sibling_objects(&list, sketch_curve, nullptr);
    EXPECT_EQ(MT_ask_status_area(), "Sketch(3) deselected - total 1");
}

TEST_F(Extraction, TheParentOfAToolsFaceIsTheFeatureThatUsedItUp) {
    // The cylinder is 30 high and stands at the middle of a block 10 high, so its top is still a
    // face after the unite.
    auto* tool = make("Cylinder", {}, {{"diameter", 4}, {"height", 30}, {"x", 20}, {"y", 10}});
    auto* unite = make("Unite", {block, tool});
    const MODL_feature* apart = make("Sphere", {}, {{"diameter", 2}, {"x", 90}});
    UPDATE_do_update();
    EXPECT_EQ(UI_EXTRACT_ask_parent_frec(find("Block bottom")->tag(), NULL_TAG), block);
    EXPECT_EQ(UI_EXTRACT_ask_parent_frec(find("Cylinder top")->tag(), NULL_TAG), unite);
    // The second argument confines the question to one body. The sphere's body has no such face,
    // so there is no parent to give.
    EXPECT_EQ(
        UI_EXTRACT_ask_parent_frec(find("Cylinder top")->tag(), EXTRACT_ask_bodies_of_feature(apart->tag()).at(0)),
        nullptr);
}

TEST_F(Extraction, FacesOfABlockAreFromOnePartOrNot) {
    const tag_t bottom = picked("Block bottom"), elsewhere = OCC_find_occurrence(add(source), find("Block top")->tag());
    // The same two faces from different components pass when the first list is empty or equal to
    // the second, and fail once the third value is 5. With the body alone in the first list, the
    // faces have to agree.
    const std::pair<UICOMP_face_select, bool> cases[] = {{{{}, {top, elsewhere}}, true},
                                                         {{{top, elsewhere}, {top, elsewhere}}, true},
                                                         {{{top, elsewhere}, {top, elsewhere}, 5}, false},
                                                         {{{body}, {top, bottom}}, true},
                                                         {{{body}, {top, elsewhere}}, false}};
    for (const auto& [block, same] : cases) EXPECT_EQ(AreEntitiesFromSamePart(&block), same);
}

TEST_F(Extraction, TheTransformOfAnObjectFollowsItsComponent) {
    for (const bool outside_work_context : {false, true}) {
        tag_t prototype = NULL_TAG;
        EXPECT_TRUE(SO_is_so(UI_EXTRACT_create_xform(top, SO_after_modeling, &prototype, outside_work_context)));
        EXPECT_EQ(prototype, OCC_ask_prototype_of_occ(top));
    }
}

}  // namespace
