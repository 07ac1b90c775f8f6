// What depends on an object, and on what it depends: as the dependency browser asks, and as listings tell it.
#include "qdutilsint/information/dependencies.h"

#include "corebase/sm.h"
#include "featurecore/frec_facts.h"
#include "featureops/hole.h"
#include "groupwork/group.h"
#include "modelstore/object_facts.h"
#include "navpanel/foreign_relations.h"
#include "shapeops/ao.h"
#include "shapeops/extract.h"
#include "tests/support/bracket.h"
#include "tests/support/checks.h"

using namespace QDS;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

using Ask = void (*)(OM::Object*, int*, OM::Object***);
// All four questions have the same signature, so one helper can put any of them. The first of each
// pair leaves the details off, the second has them on.
constexpr Ask children = ODB_ask_dbw_children_with_details_off, outputs = ODB_ask_dbw_children_with_details_on;
constexpr Ask parents = ODB_ask_dbw_parents_with_details_off, sources = ODB_ask_dbw_parents_with_details_on;

class Dependencies : public Bracket {
protected:
    static std::vector<std::string> ask(Ask question, tag_t object) {
        // Starting from -1 shows a question that never writes its count, since an empty answer
        // must write 0.
        int count = -1;
        OM::Object** found = nullptr;
        question(TAG_ask_pointer_of_tag(object), &count, &found);
        // An empty answer must come with no array at all, and a filled one with an array.
        EXPECT_EQ(count == 0, found == nullptr);
        std::vector<std::string> names;
        for (int i = 0; i < count; ++i) names.push_back(OM_ask_user_name(found[i]->tag()));
        // The caller owns the array but not the objects in it, so the names are read first and
        // only the array is freed.
        SM_free(found);
        return names;
    }
    std::vector<std::string> ask(Ask question, const char* name) const { return ask(question, find(name)); }
    static int count(tag_t object) {
        int count = -1;
        // The place for the objects may be null, unlike the place for the count.
        ODB_ask_dbw_children_with_details_off(TAG_ask_pointer_of_tag(object), &count, nullptr);
        return count;
    }
    tag_t expression(const char* name) const { return EXP_generic_ask_exp_of_var(part, name)->tag(); }
    // Each call makes a new entity that belongs to no feature. Tests then turn it into a grid or
    // an image by editing its facts and relations.
    tag_t point() const { return RM_create_entity(part, *Zelt::point({}))->tag(); }
};

TEST_F(Dependencies, OfFeaturesAreFeaturesAndDatums) {
    EXPECT_THAT(ask(children, "Extrude(3)"), ElementsAre("Hole(4)", "Hole(5)", "Edge Blend(6)"));
    // The datum object itself is named here, not the feature Datum Axis(7) that made it.
    EXPECT_THAT(ask(children, "Hole(4)"), ElementsAre("Datum Axis(7) axis"));
    EXPECT_THAT(ask(parents, "Sketch(2)"), ElementsAre("Datum Plane(1) plane"));
    EXPECT_THAT(ask(children, "Datum Plane(1) plane"), ElementsAre("Sketch(2)"));
    EXPECT_THAT(ask(parents, "Datum Axis(7) axis"), ElementsAre("Hole(4)"));
    // With details on, the answer mixes the feature, the body and the expressions that the hole
    // stands on. Only these three are required, others may be there.
    EXPECT_THAT(ask(sources, "Hole(5)"),
                AllOf(Contains("Extrude(3)"), Contains("Extrude(3) body"), Contains("pocket_depth")));
}

TEST_F(Dependencies, InDetailAFeatureListsWhatItHasGivenToOthers) {
    // The extrusion has many faces, but only the body is in use by others so far. The top joins
    // the list when a hole is placed on it, and the bottom when a feature is created from it.
    EXPECT_THAT(ask(outputs, "Extrude(3)"), ElementsAre("Extrude(3) body"));
    EXPECT_THAT(ask(outputs, "Sketch(2)").size(), 4u) << "its lines";
    EXPECT_THAT(ask(outputs, "Point(8)"), IsEmpty()) << "nothing stands on the point";

    ASSERT_TRUE(MODL_create_hole({TAG_ask<RM_entity>(top), {40, 10, 12}, "4", {}}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(ask(outputs, "Extrude(3)"), UnorderedElementsAre("Extrude(3) top", "Extrude(3) body"));
    EXPECT_EQ(ask(children, top).size(), 1u);

    // No update is run after this, and the bottom is listed all the same.
    ASSERT_TRUE(AO::Create({bottom}, CSAO_PARM_s()));
    EXPECT_THAT(ask(outputs, "Extrude(3)"), Contains("Extrude(3) bottom"));
    EXPECT_EQ(ask(outputs, bottom).size(), 1u);
}

TEST_F(Dependencies, OfFeaturesThatStandForOthers) {
    const tag_t hole = find("Hole(4)"), curve = point();
    // A feature is entered as related, but the answer names the plane that it made.
    PN_relations(hole).related = {find("Datum Plane(1)")};
    EXPECT_THAT(ask(outputs, hole), UnorderedElementsAre("Extrude(3) body", "Datum Plane(1) plane"));
    // A feature with an owner is answered for by that owner, so what Hole(4) made now leads to
    // Hole(5).
    FREC_edit_facts(hole).owner = find("Hole(5)");
    EXPECT_THAT(ask(parents, "Hole(4) wall"), ElementsAre("Hole(5)"));
    EXPECT_THAT(ask(parents, "Datum Axis(7)"), ElementsAre("Hole(5)"));
    // When the owner can't be browsed, the answer is empty. It does not fall back to Hole(4).
    FREC_edit_facts(find("Hole(5)")).browseable = false;
    EXPECT_THAT(ask(parents, "Hole(4) wall"), IsEmpty());

    const tag_t group = FREC_create(part, "Group", "Group")->tag(), extract = FREC_create(part, "Extract", "E")->tag();
    PN_relations(extract).extracted_curve = curve;
    FREC_edit_facts(group).grouping = FREC_grouping::group;
    FREC_edit_facts(group).members = {find("Sketch(2)"), extract};
    // A group gives what its members give: four lines from the sketch and one curve from the
    // extract make five.
    EXPECT_THAT(ask(outputs, group), AllOf(testing::SizeIs(5), Contains(OM_ask_user_name(curve))));
}

TEST_F(Dependencies, OfFacesEdgesAndBodies) {
    const tag_t rim = find("Extrude(3) top / Hole(4) wall");
    EXPECT_THAT(ask(parents, rim), ElementsAre("Extrude(3) top", "Hole(4) wall"));
    // For an edge the details add nothing: its parents are the two faces that meet in it.
    EXPECT_THAT(ask(sources, rim), ElementsAre("Extrude(3) top", "Hole(4) wall"));
    EXPECT_THAT(ask(parents, "Hole(4) wall"), ElementsAre("Hole(4)"));
    // A body comes from the features that shaped it, in their order. The datum features are not
    // among them.
    EXPECT_THAT(ask(sources, "Extrude(3) body"), ElementsAre("Extrude(3)", "Hole(4)", "Hole(5)", "Edge Blend(6)"));

    const tag_t body = find("Extrude(3) body"), other = PART_create("copy", "copy.prt", PART_metric);
    // The features that work on the body in its own part are not counted as its children. The link
    // from another part is.
    EXPECT_EQ(count(body), 0);
    EXTRACT_link* link = nullptr;
    ASSERT_EQ(EXTRACT_create({.part = other, .sources = {body}}, &link), 0);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(count(body), 1);
    EXPECT_THAT(ask(parents, link->GetBody()->tag()), ElementsAre("Extrude(3) body"));
}

TEST_F(Dependencies, OfExpressionsStayInTheirOwnPart) {
    EXPECT_THAT(ask(children, expression("depth")), ElementsAre("hole_y", "pocket_diameter", "pocket_y"));
    EXPECT_THAT(ask(parents, expression("depth")), ElementsAre("width"));
    // When only the count of an expression is asked, it tells whether there are any children, not
    // how many: 1 for depth, which has three, and 0 for hole_y.
    EXPECT_EQ(count(expression("depth")), 1);
    EXPECT_EQ(count(expression("hole_y")), 0);

    const tag_t other = PART_create("other", "other.prt", PART_metric);
    EXP_create(other, "depth", "1");
    EXP_create(other, "twice", "2 * depth");
    // The other part has its own depth, with a child named twice. Making it the root part must not
    // bring that child into the answer.
    CONTEXT_set_root_part(other);
    EXPECT_THAT(ask(children, expression("depth")), ElementsAre("hole_y", "pocket_diameter", "pocket_y"));
}

TEST_F(Dependencies, OfGroupsGridsAndImages) {
    const tag_t member = point(), plane = find("Datum Plane(1) plane");
    const tag_t group = GROUP_create(part, "GROUP", {member});
    EXPECT_THAT(ask(outputs, group), ElementsAre(OM_ask_user_name(member)));
    EXPECT_THAT(ask(sources, member), ElementsAre("GROUP"));

    const tag_t grid = point(), image = point(), texture = point(), material = point();
    RM_facts(grid).kind = {RM_grid, 9};
    PN_relations(grid).host = plane;
    // The relation is entered from both sides, the host on the grid and the grid on the plane,
    // since it is asked for in both directions below.
    PN_relations(plane) = {.grid = grid, .images = {image}};
    // The feature is asked, but the grid and the image belong to its plane. They follow the
    // features in the list.
    EXPECT_EQ(ask(children, "Datum Plane(1)"),
              (std::vector<std::string>{"Sketch(2)", OM_ask_user_name(grid), OM_ask_user_name(image)}));
    EXPECT_THAT(ask(parents, grid), ElementsAre("Datum Plane(1) plane"));
    EXPECT_THAT(ask(sources, grid), ElementsAre("Datum Plane(1) plane"));

    PN_relations(image).is = PN_class::display_image;
    PN_relations(texture) = {.material = material, .texture_type = 3};
    GROUP_create(part, "USER", {image});  // anything that refers to it
    // The texture has a material but does not refer to the image, and the group refers to the
    // image but has no material yet, so nothing is found.
    EXPECT_THAT(ask(children, image), IsEmpty());
    // The material is now reached through the object that refers to the image.
    PN_relations(GROUP_ask_all_owning_groups(image).front()) = {.material = material, .texture_type = 3};
    EXPECT_THAT(ask(children, image), ElementsAre(OM_ask_user_name(material)));
    // The relations stay as they were; the other rendering engine alone makes the material
    // disappear from the answer.
    SH_rendering_engine() = 1;
    EXPECT_THAT(ask(children, image), IsEmpty());
}

TEST_F(Dependencies, NeedAPlaceForTheCount) {
    ERROR_set_checking_level(1);
    ODB_ask_dbw_children_with_details_off(TAG_ask_pointer_of_tag(top), nullptr, nullptr);
    // A null place for the objects is allowed, so the one assertion is about the count.
    EXPECT_EQ(take_assertions().size(), 1u);
}

}  // namespace
