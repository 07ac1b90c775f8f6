// What hangs on the faces of a link stays there while a face of its source is divided and healed again.
#include "featurecore/delete_cm.h"
#include "featureops/exchange.h"
#include "gaugework/inputs.h"
#include "groupwork/copy.h"
#include "modelaid/looks.h"
#include "modelstore/behind.h"
#include "modelstore/part_facts.h"
#include "shapeops/extract_utils.h"
#include "tests/support/two_parts.h"

using namespace QDS;
using testing::Contains;
using testing::EndsWith;
using testing::Key;

namespace {

class DividedSource : public TwoParts {
protected:
    MODL_feature* hole = make("Hole", {block}, {{"depth", 10}, {"diameter", 4}, {"x", 20}, {"y", 10}});

    DividedSource() { UPDATE_do_update(); }
    void divide() { EXPECT_EQ(set(hole, 1, "24"), 0); }  // the block is 20 deep
    void heal() { EXPECT_EQ(set(hole, 1, "4"), 0); }

    std::map<std::string, tag_t> copies() const {
        std::map<std::string, tag_t> copies;
        for (const RM_entity* entity : RM_ask_entities_of_part(target))
            copies[entity->GetUserObjectName()] = entity->tag();
        return copies;
    }
    static double size(const RM_entity* entity) { return mass(entity->GetShape())->amount; }
};

TEST_F(DividedSource, LeavesTheFacesOfALinkedBodyTheirNumbers) {
    EXTRACT_link* made = link("Block body");
    const auto before = copies();
    auto* copy_of_top = TAG_ask<RM_entity>(made->GetOutput(find("Block top")->tag()));
    copy_of_top->SetColor(186);
    divide();
    EXPECT_NEAR(size(copy_of_top), size(find("Block top at side 2")) + size(find("Block top at side 4")), 1e-6);
    for (const char* piece : {"Block top at side 2", "Block top at side 4"})
        EXPECT_EQ(ES_ask_entity_color(made->GetOutput(find(piece)->tag())), 186) << piece;
    heal();
    EXPECT_EQ(copies(), before);
    EXPECT_TRUE(copy_of_top->IsListed());
}

TEST_F(DividedSource, GivesALinkedFaceItsLaterEdgesByName) {
    link("Block top");
    for (const char* name : {"First", "Second"}) {
        auto* later = make("Hole", {block}, {{"depth", 10}, {"diameter", 2}, {"x", 5}, {"y", 5}}, name);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_THAT(copies(), Contains(Key(EndsWith("edge Block top - " + std::string(name) + " wall"))));
        later->SetSuppressed(true);
    }
}

TEST_F(DividedSource, LendsItsColorsToComponentsLinksAndCopies) {
    auto* top = find("Block top");
    top->SetColor(186);
    LOOK_set(picked("Block bottom"), LOOK_color, 211);
    divide();
    for (const char* piece : {"Block bottom at side 2", "Block bottom at side 4"})
        EXPECT_EQ(LOOK_ask(picked(piece), LOOK_color), 211) << piece;

    const EXTRACT_link* made = link("Block body");
    EXTRACT_copy_face_colors(*made, NULL_TAG);
    std::vector<tag_t> copies;
    ASSERT_EQ(ASSY_copy_objects({find("Block body")->tag()}, create("copy"), {}, &copies), 0);
    for (const tag_t body : {made->GetOutputs().front(), copies.front()}) {
        double red = 0;
        for (const tag_t face : ES_solid_ask_faces(body))
            if (ES_ask_entity_color(face) == 186) red += size(TAG_ask<RM_entity>(face));
        EXPECT_NEAR(red, size(top), 1e-6);
    }
}

TEST_F(DividedSource, GivesItsColorToACopyThatIsHealedLater) {
    auto* top = find("Block top");
    top->SetColor(186);
    divide();
    std::map<tag_t, tag_t> pairs;
    ASSERT_EQ(ASSY_copy_objects({block->tag(), hole->tag()}, create("copy"), {.pairs = &pairs}), 0);
    auto* own_hole = TAG_ask<MODL_feature>(pairs.at(hole->tag()));
    auto* own_top = TAG_ask<RM_entity>(pairs.at(top->tag()));
    own_hole->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(own_top->GetColor(), 186);
    own_top->SetColor(211);
    own_hole->SetSuppressed(false);
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const RM_entity* piece : RM_ask_present(own_top)) EXPECT_EQ(piece->GetColor(), 211) << "as the original's do";
}

TEST_F(DividedSource, ALinkedFaceHasAllItsPieces) {
    auto* top = find("Block top");
    const EXTRACT_link* made = link("Block top");
    const auto before = copies();
    divide();
    double area = 0;
    for (const tag_t face : ES_solid_ask_faces(made->GetOutputs().front())) area += size(TAG_ask<RM_entity>(face));
    EXPECT_NEAR(area, size(top), 1e-6);
    heal();
    EXPECT_EQ(copies(), before);
}

TEST_F(DividedSource, ALinkedEdgeHasAllItsPiecesToo) {
    const auto* edge = find("Block side 1 / top");
    const tag_t copy = link("Block side 1 / top")->GetOutputs().front();
    const auto length = [&] { return size(TAG_ask<RM_entity>(copy)); };
    EXPECT_NEAR(length(), 40, 1e-9);
    divide();
    EXPECT_LT(length(), 39);
    EXPECT_NEAR(length(), size(edge), 1e-9);
    heal();
    EXPECT_NEAR(length(), 40, 1e-9);
}

// Bores at 10 and 30 leave 8, 16 and 8 of an edge, or of a face, that is 40 long.
TEST_F(DividedSource, CountsOnceWhileItsPiecesAreJoined) {
    MODL_feature* bores[2];
    for (const int i : {0, 1})
        bores[i] =
            make("Hole", {block}, {{"depth", 10}, {"diameter", 4}, {"x", 10. + 20 * i}, {"y", 0}}, i ? "B" : "A");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto place = [](const RM_entity* piece) { return mass(piece->GetShape())->axes.origin.x; };
    for (const auto& [name, height] : {std::pair("Block side 1 / top", 1.), {"Block side 1", 10.}}) {
        std::vector<RM_entity*> pieces;
        for (const auto& [other, tag] : tags())
            if (other.starts_with(name + std::string(" at"))) pieces.push_back(TAG_ask<RM_entity>(tag));
        ASSERT_EQ(pieces.size(), 3u);
        std::ranges::sort(pieces, {}, place);
        std::vector<EXTRACT_link*> links;
        for (const RM_entity* piece : pieces) links.push_back(link({.sources = {picked(piece->tag())}}));
        const auto measure = [](const std::vector<EXTRACT_link*>& measured) {
            std::vector<tag_t> copies;
            for (const EXTRACT_link* one : measured)
                copies.push_back(one->GetKind() == EXTRACT_kind::faces
                                     ? ES_solid_ask_faces(one->GetOutputs().front()).front()
                                     : one->GetOutputs().front());
            double sum = 0;
            for (const tag_t copy : MEASURE_ask_present(copies)) sum += size(TAG_ask<RM_entity>(copy));
            return sum;
        };
        const struct {
            bool are_there[2];
            double all, middle;
            std::vector<bool> joined;
        } cases[] = {{{false, true}, 36, 28, {false, true, false}}, {{false, false}, 40, 40, {false, true, true}},
                     {{true, false}, 36, 28, {false, false, true}}, {{true, true}, 32, 16, {false, false, false}},
                     {{false, false}, 40, 40, {false, true, true}}, {{true, true}, 32, 16, {false, false, false}}};
        for (const auto& [are_there, all, middle, joined] : cases) {
            for (const int i : {0, 1}) bores[i]->SetSuppressed(!are_there[i]);
            ASSERT_EQ(UPDATE_do_update(), 0);
            EXPECT_NEAR(measure(links), all * height, 1e-6);
            EXPECT_NEAR(measure({links[1]}), middle * height, 1e-6);
            for (const int i : {0, 1, 2})
                EXPECT_EQ(links[i]->GetStatusText(), joined[i] ? "Inactive (Source Joined)" : "Up to Date");
        }
    }
}

TEST_F(DividedSource, CountsOnceAlsoWhereItsCopiesAreLinkedOn) {
    divide();
    const tag_t next = create("next");
    std::vector<tag_t> copies;
    for (const char* piece : {"Block side 1 / top at side 2", "Block side 1 / top at side 4"})
        copies.push_back(link({.part = next, .sources = {link(piece)->GetOutputs().front()}})->GetOutputs().front());
    EXPECT_EQ(MEASURE_ask_present(copies), copies);
    heal();
    EXPECT_EQ(MEASURE_ask_present(copies), std::vector{copies[0]});
    EXPECT_NEAR(size(TAG_ask<RM_entity>(copies[0])), 40, 1e-9);
    divide();
    EXPECT_EQ(MEASURE_ask_present(copies), copies);
}

TEST_F(DividedSource, IsKnownToBeJoinedWhileItIsClosed) {
    divide();
    for (const char* piece : {"Block side 1 / top at side 2", "Block side 1 / top at side 4"}) link(piece);
    heal();
    save_and_close_all();
    target = open("target");
    PART_close(open("source"));
    const auto links = IP_ask_links_of_part(target);
    const std::vector copies{links.at(0)->GetOutputs().front(), links.at(1)->GetOutputs().front()};
    EXPECT_EQ(MEASURE_ask_present(copies), std::vector{copies[0]});
    EXPECT_EQ(MODL_ask_exported(target).objects.size(), 1u);
    for (EXTRACT_link* link : links) link->Break();
    EXPECT_EQ(MEASURE_ask_present(copies), std::vector{copies[0]});
    OM_delete_object(links[0]);
    EXPECT_EQ(MEASURE_ask_present({copies[1]}), std::vector{copies[1]});
}

// While only the source is open, its bore leaves the edge and comes back, and another one divides a piece again.
TEST_F(DividedSource, KnowsThePiecesThatClosedPartsHaveLinked) {
    divide();
    for (const char* piece : {"Block side 1 / top at side 2", "Block side 1 / top at side 4"}) link(piece);
    save_and_close_all();
    part = open("source");
    const std::vector<FEATURE_RECORD*> features = FREC_ask_features_of_part(part);
    block = dynamic_cast<MODL_feature*>(features.at(0));
    hole = dynamic_cast<MODL_feature*>(features.at(1));
    heal();
    ASSERT_EQ(PART_save(part), 0);
    divide();
    make("Hole", {block}, {{"depth", 10}, {"diameter", 2}, {"x", 5}, {"y", 0}}, "Second");
    ASSERT_EQ(UPDATE_do_update(), 0);
    save_and_close_all();
    std::vector<double> lengths;
    for (const EXTRACT_link* link : IP_ask_links_of_part(open("target"))) {
        EXPECT_EQ(link->GetStatusText(), "Up to Date");
        lengths.push_back(0);
        for (const tag_t copy : link->GetOutputs()) lengths.back() += size(TAG_ask<RM_entity>(copy));
    }
    const double piece = 20 - std::sqrt(12 * 12 - 10 * 10);
    EXPECT_THAT(lengths,
                testing::UnorderedElementsAre(testing::DoubleNear(piece, 1e-6), testing::DoubleNear(piece - 2, 1e-6)));
}

TEST_F(DividedSource, IsLeftAloneWhereItCantBeSaved) {
    divide();
    ASSERT_EQ(PART_save(part), 0);
    PART_facts(part).read_only = true;
    link("Block top at side 2");
    EXPECT_FALSE(PART_ask_modified(part));
}

TEST_F(DividedSource, DoesntGrowByThePiecesThatItHad) {
    std::set<std::size_t> sizes;
    for (int round = 0; round < 3; ++round) {
        std::vector<MODL_feature*> bores;  // after which the piece between them is called
        for (const double x : {10, 20})
            bores.push_back(make("Hole", {block}, {{"depth", 10}, {"diameter", 2}, {"x", x}, {"y", 0}}));
        ASSERT_EQ(UPDATE_do_update(), 0);
        ASSERT_EQ(PART_save(part), 0);
        for (MODL_feature* bore : bores) OM_delete_object(bore);
        ASSERT_EQ(UPDATE_do_update(), 0);
        sizes.insert(OM_ask_referrers<RM_entity>(TAG_ask_pointer_of_tag(part), "part").size());
    }
    EXPECT_EQ(sizes.size(), 1u);
}

TEST_F(DividedSource, IsReadAsItWasAtTheTimestamp) {
    const auto area = [](const EXTRACT_link* link) {
        double area = 0;
        for (const tag_t face : ES_solid_ask_faces(link->GetOutputs().front())) area += size(TAG_ask<RM_entity>(face));
        return area;
    };
    const auto length = [](const EXTRACT_link* link) { return size(TAG_ask<RM_entity>(link->GetOutputs().front())); };
    const EXTRACT_link* face = link({.sources = {picked("Block top")}, .at_timestamp = true});
    const EXTRACT_link* edge = link({.sources = {picked("Block side 1 / top")}, .at_timestamp = true});
    const auto *top = find("Block top"), *rim = find("Block side 1 / top");
    const double whole = area(face);
    MODL_feature* later = make("Hole", {block}, {{"depth", 10}, {"diameter", 24}, {"x", 20}, {"y", 10}}, "Later");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(area(face), whole, 1e-6);
    EXPECT_EQ(face->GetOutput(top->tag()), ES_solid_ask_faces(face->GetOutputs().front()).front());
    EXPECT_NEAR(length(edge), 40, 1e-9);

    ASSERT_EQ(set(later, 1, "2"), 0);
    divide();  // which was there before
    EXPECT_NEAR(area(face), size(top), 1e-6);
    EXPECT_NEAR(length(edge), size(rim), 1e-9);
}

TEST_F(DividedSource, IsFollowedAtTheTimestampWhileALaterBoreHidesIt) {
    const EXTRACT_link* made[] = {link({.sources = {picked("Block top / Hole wall")}, .at_timestamp = true}),
                                  link({.sources = {picked("Hole wall")}, .at_timestamp = true}),
                                  link("Block top / Hole wall")};
    const tag_t rim = find("Block top / Hole wall")->tag();
    const auto place = [&](int which) {  // where it is along the block
        const Zelt::Shape& copy = TAG_ask<RM_entity>(made[which]->GetOutputs().front())->GetShape();
        return std::round(mass(copy)->axes.origin.y);
    };
    MODL_feature* later = make("Hole", {block}, {{"depth", 10}, {"diameter", 12}, {"x", 20}, {"y", 10}}, "Later");
    ASSERT_EQ(UPDATE_do_update(), 0);
    ASSERT_EQ(set(hole, 2, "22"), 0);  // the body stays as it is
    for (const int at_timestamp : {0, 1}) {
        EXPECT_EQ(made[at_timestamp]->GetStatusText(), "Up to Date");
        EXPECT_EQ(place(at_timestamp), 22);
    }
    EXPECT_EQ(made[2]->GetTrouble(), EXTRACT_trouble::source_asleep);
    EXPECT_EQ(place(2), 20);
    const auto broken = DELETE_CM_ask_broken_links({rim});
    ASSERT_EQ(broken.size(), 1u);
    EXPECT_EQ(broken[0].user, made[2]);
    EXPECT_EQ(DELETE_CM_ask_broken_links({rim, hole->tag()}).size(), 2u);  // without its maker, the others lose it, too
    DUC_delay_model(source, true);
    ASSERT_EQ(set(hole, 2, "23"), 0);
    for (const EXTRACT_link* one : made) EXPECT_TRUE(DUC_is_behind(one->tag()));
    DUC_delay_model(source, false);

    hole->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const EXTRACT_link* one : made) EXPECT_EQ(one->GetTrouble(), EXTRACT_trouble::source_asleep);
    hole->SetSuppressed(false);
    later->SetSuppressed(true);
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const int which : {0, 1, 2}) EXPECT_EQ(place(which), 23);
}

TEST_F(DividedSource, KeepsItsTimestampWhenFeaturesAreReordered) {
    MODL_feature* second = make("Hole", {block}, {{"depth", 10}, {"diameter", 4}, {"x", 35}, {"y", 5}}, "Second");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const EXTRACT_link* made = link({.sources = {picked("Block body")}, .at_timestamp = true});
    MODL_feature* later[] = {make("Hole", {block}, {{"depth", 10}, {"diameter", 4}, {"x", 5}, {"y", 5}}, "Later"),
                             make("Hole", {block}, {{"depth", 10}, {"diameter", 4}, {"x", 5}, {"y", 15}}, "Latest")};
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto volume = [&] { return size(TAG_ask<RM_entity>(made->GetOutputs().front())); };
    const double before = volume();
    ASSERT_EQ(FREC_reorder(second, hole, false), 0);  // the last that counts
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(made->GetTimestampFeature(), hole);
    EXPECT_NEAR(volume(), before, 1e-6);
    for (MODL_feature* one : later) ASSERT_EQ(FREC_reorder(one, hole, false), 0);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(made->GetTimestampFeature(), hole);
    EXPECT_NEAR(volume(), size(find("Block body")), 1e-6);
    EXPECT_LT(volume(), before - 1);
    for (MODL_feature* one : later) ASSERT_EQ(FREC_reorder(one, hole, true), 0);
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXPECT_NEAR(volume(), before, 1e-6);
}

}  // namespace
