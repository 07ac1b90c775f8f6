// The small tree at the end of an object's listing.
#include "qdutilsint/information/dependency_graph.h"

#include "featurecore/frec_facts.h"
#include "featurecore/references.h"
#include "featureops/hole.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_file.h"
#include "spacework/point_methods.h"
#include "tests/support/bracket.h"
#include "tests/support/two_parts.h"
#include "toolshelf/listwin.h"
#include "viewkit/dss_temp.h"

using namespace QDS;

namespace {

// The text starts with a line break because the raw strings it is compared with start with one.
// The window is cleared first, so only this listing is returned.
std::string graph(tag_t object) {
    LISTWIN_clear();
    // The device has to live until the listing is written, so it is a named local and not a
    // temporary.
    const BASE_LISTWIN_device device;
    MODL_ui_info_dependency_graph_of_tag(object);
    std::string text = "\n";
    for (const std::string& line : LISTWIN_ask_lines()) text += line + "\n";
    return text;
}

using DependencyGraph = Bracket;

TEST_F(DependencyGraph, OfAnEdgeTellsItsFacesAndTheirFeatures) {
    // What earlier steps drew is removed, so that the check for an empty picture speaks of this
    // listing alone.
    DSS_ask_picture().clear();
    // The bar at the left runs on below the first face because another one follows. Below the last
    // face there are blanks instead.
    EXPECT_EQ(graph(find("Extrude(3) top / Hole(4) wall")), R"(
Object Dependency Graph:
     Edge - Extrude(3) top / Hole(4) wall
         |____________ Face - Extrude(3) top
         |                |________ Extrude(3)
         |
         |____________ Face - Hole(4) wall
                          |________ Hole(4)
Used by:
     None
)");
    EXPECT_TRUE(DSS_ask_picture().empty()) << "the user sees the edge itself";
}

// The user can't see the edge any more, but its faces.
TEST_F(DependencyGraph, OfABlendedEdgeLabelsItsFacesInThePicture) {
    const auto edges = FREC_traverse_erefs_of_frec(TAG_ask<FEATURE_RECORD>(find("Extrude(3)")));
    // The blend has taken the edge out of the visible body, but the extrusion still refers to it.
    // Among those references it is the one that sleeps.
    const auto blended = std::ranges::find_if(edges, RM_ask_sleep_state, &CM_reference::tag);
    // The iterator is dereferenced below, so the test must stop here if no edge sleeps.
    ASSERT_NE(blended, edges.end());
    DSS_ask_picture().clear();
    EXPECT_EQ(graph((*blended)->tag()), R"(
Object Dependency Graph:
     Edge - Extrude(3) side 1 / side 2
         |____________ Face - Extrude(3) side 1
         |                |________ Extrude(3)
         |
         |____________ Face - Extrude(3) side 2
                          |________ Extrude(3)
Used by:
     Edge Blend(6)
)");
    std::map<std::string, Math::Point3> labels;
    for (const DSS_primitive_s& one : DSS_ask_picture())
        if (one.kind == DSS_primitive_s::text) labels[one.label] = one.points[0];
    // The labels stand in the middle of the faces: 40 is half of the 80 at which side 2 lies, and
    // 6 is half of the height 12. A label that is missing from the map gives a default point and
    // fails here.
    EXPECT_EQ(labels["Extrude(3) side 1"], (Math::Point3{40, 0, 6}));
    EXPECT_EQ(labels["Extrude(3) side 2"], (Math::Point3{80, 20, 6}));
}

TEST_F(DependencyGraph, OfAFaceAndABodyTellsWhoUsesThem) {
    ASSERT_TRUE(MODL_create_hole({TAG_ask<RM_entity>(top), {40, 10, 12}, "4", {}}));
    ASSERT_EQ(UPDATE_do_update(), 0);
    // The number in the name is given by the program, so the name is read from the last feature of
    // the part.
    const std::string hole = FREC_ask_features_of_part(part).back()->GetUserObjectName();
    EXPECT_EQ(graph(top),
              "\nObject Dependency Graph:\n     Face - Extrude(3) top\n        |________ Extrude(3)\n"
              "Used by:\n     " +
                  hole + "\n");
    // A rule name is added in brackets behind the feature in the tree, but not in the list of
    // users.
    RM_facts(find("Hole(4)")).rule_name = "drill";
    // Extrude(3) made the body, so it stands in the tree but not among the users. The holes and
    // the blend take the body and change it, so they stand in both.
    EXPECT_EQ(graph(find("Extrude(3) body")), R"(
Object Dependency Graph:
     Body - Extrude(3) body
        |________ Extrude(3)
        |________ Hole(4)  ( drill )
        |________ Hole(5)
        |________ Edge Blend(6)
        |________ )" + hole + R"(
Used by:
     Hole(4)
     Hole(5)
     Edge Blend(6)
     )" + hole + "\n");
    // Hole(5) is now told as its owner, and Hole(4), which is a user already, is still named only
    // once.
    FREC_edit_facts(find("Hole(5)")).owner = find("Hole(4)");
    EXPECT_THAT(graph(find("Extrude(3) body")),
                testing::EndsWith("Used by:\n     Hole(4)\n     Edge Blend(6)\n     " + hole + "\n"));
}

TEST_F(DependencyGraph, NamesWhatHasNoNameByItsNumber) {
    const RM_entity* point = RM_create_entity(part, *Zelt::point({1, 2, 3}));
    const std::string id = "ID " + std::to_string(point->GetNumber());
    EXPECT_EQ(graph(point->tag()), "\nObject Dependency Graph:\n     Point - " + id + "\nUsed by:\n     None\n");
    EXPECT_EQ(graph(find("Point(8) point")),
              "\nObject Dependency Graph:\n     Point - Point(8) point\n"
              "          |___________ Point(8)\nUsed by:\n     None\n");
    // For an expression there is no tree and no list of users, only the message.
    EXPECT_EQ(graph(EXP_generic_ask_exp_of_var(part, "height")->tag()),
              "\nObject dependency information is unavailable.\n");
}

class GraphAcrossParts : public TwoParts {};

TEST_F(GraphAcrossParts, TellsTheOtherPart) {
    link("Block body");
    const std::string users = graph(picked("Block body"));
    // A user in another part is told together with the name of that part.
    EXPECT_THAT(users, testing::EndsWith("Used by:\n     Linked Body(1) - owning part target\n"));

    save_and_close_all();
    // The option has to be set before the assembly is opened, because it decides how much of the
    // component is loaded.
    ASSY_ask_load_options().partially = true;
    // The tag from before belongs to a part that was closed, so the member is set anew.
    assembly = open("assembly");
    CONTEXT_set_root_part(assembly);
    const tag_t component = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(assembly)).front();
    // The body is reached through the component in the assembly. The second line of the message
    // gives the reason why nothing more can be told.
    EXPECT_EQ(graph(OCC_ask_bodies_of_part_occ(component).front()),
              "\nObject dependency information is unavailable.\n"
              "The component part containing the object has not been fully loaded.\n");
}

}  // namespace
