/*
 * Exercises two selection routines that share one signature, one gathering faces and the other
 * edges, through picks, names, neighbours and chains. The fixture's run passes both the same lists
 * and flags, then checks that the counts, the lists and the highlights agree with the response.
 * The tests look at what a pick or button adds, what Back removes and when a second body is
 * refused. Lists are handed over by number and keep their contents between runs, so a new run has
 * to replace what it finds there.
 */
#include "qdutilsint/legacy/lists.h"

#include "modelaid/neighbours.h"
#include "occtree/occ.h"
#include "tests/legacy/legacy.h"
#include "undoledger/ki.h"

namespace {
class Lists : public Legacy {
public:
    // With this option the Skip button of the cue is offered.
    Lists() { options = GT_offer_extra; }

protected:
    // Calls either routine and checks what holds for both: without a given selection both counts
    // are zero, and with one each count equals the length of its list. What is lit has to be just
    // the objects listed.
    void run(decltype(&b1071) routine) {
        DSS_HILT_unhighlight_all();
        routine(&cue, &options, &same_body, &body, &response, &objects.number, &count, &bodies.number, &body_count);
        if (response != RESPONSE_GIVEN) EXPECT_EQ(count + body_count, 0);
        if (response == RESPONSE_GIVEN) EXPECT_THAT(objects.values(), SizeIs(count));
        if (response == RESPONSE_GIVEN) EXPECT_THAT(bodies.values(), SizeIs(body_count));
        EXPECT_THAT(DSS_HILT_ask_highlighted(),
                    UnorderedElementsAreArray(count ? objects.values() : std::vector<tag_t>()));
    }

    const tag_t block = add_block(), plate = ES_solid_ask_body(top), lid = find("Block face 1");
    KI_scratch_list objects, bodies;
    // A count of -1 is impossible, so a routine that leaves the counts unwritten fails the checks
    // in run.
    int same_body = 0, count = -1, body_count = -1;
    tag_t body = NULL_TAG;
};
}  // namespace

TEST_F(Lists, FacesAreListedOnceWithTheirBodiesAndBackTakesTheLast) {
    // The list starts with the plate in it, which must be gone from the result.
    ASSERT_EQ(KI_ptinli(objects.number, {plate}), 0);
    // After two faces the prompt asks for the third and Skip is no longer accepted. Picking the
    // top face again adds nothing, and Back removes only Block face 2. The bodies come in the
    // order in which their first faces were picked.
    UI_script user{{"Job", {shows("Select face 1"), shows("<Skip>"), "pick Block face 1", "pick Extrude(3) top"}},
                   {"Job", {shows("Select face 3"), refused("press Skip"), "pick Extrude(3) top"}},
                   {"Message", {shows("No new face has been selected"), "press OK"}},
                   {"Job", {"pick Block face 2", "press Back", "pick Extrude(3) bottom", "press OK"}}};
    run(b1071);
    EXPECT_THAT(objects.values(), ElementsAre(lid, top, bottom));
    EXPECT_THAT(bodies.values(), ElementsAre(block, plate));
    EXPECT_EQ(body, NULL_TAG);
}

TEST_F(Lists, EveryWayOutWithoutFacesCountsNothing) {
    // Back with a face picked takes that face away and stays in the dialog; only a Back with
    // nothing picked leaves it.
    const std::pair<std::vector<UI_script::Step>, int> cases[] = {
        {{"press Back"}, 1},
        {{"pick Extrude(3) top", "press Back", "press Back"}, 1},
        {{"pick Extrude(3) top", "press Cancel"}, 2},
        {{"press OK"}, 3},
        {{"press Skip"}, 4}};
    for (const auto& [steps, expected] : cases) {
        UI_script user{{"Job", steps}};
        run(b1071);
        EXPECT_EQ(response, expected);
    }
}

// Taking back the only face also frees the body, so a face of the block can follow. All in Body
// then brings the count to 6, with the face picked before counted once.
TEST_F(Lists, TheFirstFaceFixesTheBodyUntilItIsTakenBack) {
    same_body = 1;
    UI_script user{{"Job",
                    {"pick Extrude(3) top", refused("pick Block face 1"), "press Back", "pick Block face 2",
                     "press All in Body"}}};
    run(b1071);
    EXPECT_EQ(count, 6);
    EXPECT_EQ(body, block);
    EXPECT_THAT(bodies.values(), ElementsAre(block));
}

// The wall of the hole touches the top and bottom faces, and these two are listed without the wall
// itself.
TEST_F(Lists, NeighboursComeWithoutTheirSeed) {
    UI_script user{{"Job", {"press All Adjacent to Face"}},
                   {"Adjacent Faces", {"press OK"}},
                   {"Message", {shows("No faces have been selected"), "press OK"}},
                   {"Adjacent Faces", {"pick Hole(4) wall", "press OK"}},
                   {"Job", {"press OK"}}};
    run(b1071);
    EXPECT_THAT(objects.values(), UnorderedElementsAre(top, bottom));
}

TEST_F(Lists, ANameGivesOneFaceAfterTheOtherOrAllAtOnce) {
    // The edge gets the same name as the three faces, and is not to turn up in a list of faces.
    for (const tag_t object : {top, bottom, lid, pxgted({lid})[0]}) name(object, "seal");
    // SEAL and seal name the same faces, and each entry of the name gives one face more, so the
    // first run ends with two of three. The OK in the fifth Job entry ends the second run, and the
    // button after it already belongs to the third.
    UI_script user{{"Job", {"set Name nobody", "set Name SEAL", "set Name seal", "press OK"}},
                   {"Job", {"press All of Name"}},
                   {"Enter name", {"set Text seal", "press OK"}},
                   {"Job", {"set Name seal"}},
                   {"Message", {"press OK"}},
                   {"Job", {"press OK", "press All of Name"}},
                   {"Enter name", {"press Cancel"}}};
    run(b1071);
    EXPECT_THAT(objects.values(), UnorderedElementsAre(top, bottom));
    run(b1071);
    EXPECT_THAT(objects.values(), UnorderedElementsAre(top, bottom, lid));
    run(b1071);
    EXPECT_EQ(response, RESPONSE_CANCEL);
}

TEST_F(Lists, EdgesComeFromFacesSolidsAndChains) {
    name(block, "cube");
    // The face gives 4 edges, so edge 5 is asked for. The solid has 12 in all, of which those 4
    // are not counted again, so edge 13 is next. The chain adds three sides and the two rounded
    // corners between them, which makes 17.
    UI_script user{{"Job", {"press OK", status("No Edges Have Been Selected"), "press All in Face"}},
                   {"All Edges in Face", {"pick Block face 1", "press OK"}},
                   {"Job", {shows("Select Edge 5"), "press All of Solid"}},
                   {"All Edges in Solid", {"pick cube", "press OK"}},
                   {"Job", {shows("Select Edge 13"), "press Edge Chaining"}},
                   {"Edge Chaining", {"pick Extrude(3) side 1 / top", "pick Extrude(3) side 3 / top"}},
                   {"Job", {"pick Extrude(3) side 3 / top", status("No New Edge Has Been Selected"), "press OK"}}};
    run(b1076);
    EXPECT_EQ(count, 12 + 5);  // half the way round the rounded plate
    EXPECT_THAT(bodies.values(), ElementsAre(block, plate));
}

// OK in place of an end curve lets the chain close on itself. Edges leading down the sides meet it
// at the corners but must not be taken.
TEST_F(Lists, AChainWithoutAnEndGoesRoundOnceAndTakesNoForkThere) {
    UI_script user{{"Job", {"press Edge Chaining"}},
                   {"Edge Chaining", {"pick Extrude(3) side 1 / top", "press OK"}},
                   {"Job", {"press OK"}}};
    run(b1076);
    EXPECT_EQ(count, 8);  // the sides and corners of the rounded plate
    EXPECT_THAT(objects.values(), testing::IsSubsetOf(pxgted({top})));
}

// The edges of the lower side run only 0.02 below those of the upper, and the chain must not
// change over to them. The bound of 0.01 lies halfway between the two.
TEST_F(Lists, AChainInAThinSheetOfAnInchPartStaysOnItsSide) {
    const tag_t shim = PART_create("shim", "", PART_english);
    const QDS::Zelt::Body sharp = *QDS::Zelt::block(1, {}, {4, 2, 0.02});
    const QDS::Zelt::Result<QDS::Zelt::Body> rounded =
        blend(2, sharp, {"1:side 1/1:side 2", "1:side 2/1:side 3", "1:side 3/1:side 4", "1:side 1/1:side 4"}, 0.5);
    ASSERT_TRUE(rounded) << rounded.error.text;
    MODL_create_body(shim, "Shim", rounded->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    CONTEXT_set_root_part(shim);
    UI_script user{
        {"Job", {"press Edge Chaining"}}, {"Edge Chaining", {"pick 2,0,0.02", "press OK"}}, {"Job", {"press OK"}}};
    run(b1076);
    EXPECT_EQ(count, 8);
    for (const tag_t edge : objects.values())
        EXPECT_GT(QDS::Zelt::box(TAG_ask<QDS::RM_entity>(edge)->GetShape())->a.z, 0.01);
}

TEST_F(Lists, EdgesOfAnotherSolidAreRefusedAndOkMayBeAllowedWithout) {
    same_body = 1;
    // A body given beforehand binds even the first pick, so both an edge of the plate and the
    // whole plate are turned away.
    body = block;
    // This option lets OK end the dialog with no edge picked, answered as OK with both counts
    // zero.
    options = GT_offer_ok;
    name(plate, "plate");
    UI_script user{
        {"Job",
         {"pick Extrude(3) side 1 / top", status("All Edges Must Be From the Same Solid"), "press All of Solid"}},
        {"All Edges in Solid", {"pick plate"}},
        {"Job", {status("Edges Must Belong to Same Solid"), "press OK"}}};
    run(b1076);
    EXPECT_EQ(response, RESPONSE_OK);
}

// Both components show the same block, yet a face in the other one is refused. The body answered
// is the occurrence, and only its prototype equals block.
TEST_F(Lists, InAnAssemblyTheSameBodyIsThatOfOneComponent) {
    const tag_t pair = create_empty_sample("pair", PART_metric);
    for (const double z : {0, 50}) ASSERT_EQ(OCC_add_instance(pair, part, {{0, 0, z}}), 0);
    CONTEXT_set_root_part(pair);
    same_body = 1;
    UI_script user{
        {"Job", {"pick BRACKET 2: Block face 1", refused("pick BRACKET: Block face 2"), "press All in Body"}}};
    run(b1071);
    EXPECT_EQ(count, 6);
    EXPECT_EQ(OCC_ask_prototype_of_occ(body), block);
    EXPECT_THAT(OM_ask_user_name(objects.values().back()), testing::StartsWith("BRACKET 2:"));
}
