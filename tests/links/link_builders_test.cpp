/*
 * Checks that committing a link builder turns objects picked in the source part into links in the
 * target part, and that a repository clears up its links when it is destroyed. The builder tests
 * share one path: `begin` opens a builder on the target, the picks go in, `Builder.Commit` answers
 * 0 or an error code, and the result is read back from the target. Giving `begin` the tag of an
 * existing link edits that link instead of making a new one.
 */
#include "scriptrec/link_builders.h"

#include "modelstore/collector.h"
#include "scriptrec/link_repository.h"
#include "tests/support/two_parts.h"

using namespace QDS;
using namespace OrvaneOpen;
using testing::ElementsAre, testing::IsEmpty;

namespace {

class LinkBuilders : public TwoParts {
protected:
    JA_owned<JA_link_builder_s> begin(const auto& create, tag_t edited = NULL_TAG) {
        JA_link_builder_s* builder = nullptr;
        // EXPECT, not ASSERT: a fatal gtest assertion needs a function returning void. After a
        // failure the null pointer is still wrapped and returned.
        EXPECT_EQ(create.journalled(target, edited, &builder), 0);
        return JA_owned<JA_link_builder_s>(builder);
    }
};

TEST_F(LinkBuilders, PointsGetALinkEachOrNoneAtAll) {
    const auto builder = begin(FeatureCollection.CreatePlexaPointBuilder);
    for (const double x : {1, 2})
        builder->objects.push_back(picked(RM_create_entity(source, *Zelt::point({x}))->tag()));
    builder->objects.push_back(picked("Block top"));
    // Two points and a face: the one object of another kind fails the whole commit, so the points
    // get no links either.
    EXPECT_EQ(Builder.Commit(builder.get()), EXTRACT_other_kind);
    EXPECT_THAT(IP_ask_links_of_part(target), IsEmpty());

    // The same builder can be committed again once the face is out. `committed` then follows the
    // order of `objects`: index 1 is the link of the point at x = 2.
    builder->objects.pop_back();
    ASSERT_EQ(Builder.Commit(builder.get()), 0);
    ASSERT_EQ(builder->committed.size(), 2u);
    EXPECT_EQ(builder->link_of[builder->objects[1]], builder->committed[1]);
}

TEST_F(LinkBuilders, ABodyIsLinkedFromItsCollectorThenEditedAndMadeAPlainCopy) {
    auto builder = begin(FeatureCollection.CreateExtractFaceBuilder);
    tag_t collector = NULL_TAG;
    ASSERT_EQ(ExtractFaceBuilder.SetType(builder.get(), JA_extract_body), 0);
    ASSERT_EQ(ExtractFaceBuilder.GetBodyCollector(builder.get(), &collector), 0);
    SC_set_members(collector, {picked("Block body")});
    ASSERT_EQ(Builder.Commit(builder.get()), 0);
    const auto* made = TAG_ask<EXTRACT_link>(builder->committed.at(0));

    // The edit works on the same link object, so `made` stays valid and is read again after both
    // later commits.
    builder = begin(FeatureCollection.CreateExtractFaceBuilder, made->tag());
    EXPECT_EQ(PART_save(target), 0);  // the collector, which held another part's object, is gone
    ASSERT_EQ(ExtractFaceBuilder.SetFixAtCurrentTimestamp(builder.get(), true), 0);
    ASSERT_EQ(Builder.Commit(builder.get()), 0);
    EXPECT_EQ(made->GetTimestampFeature(), block);
    EXPECT_EQ(made->GetXform()->AskSourceComponent(target_component), source_component);

    ASSERT_EQ(ExtractFaceBuilder.SetAssociative(builder.get(), false), 0);
    ASSERT_EQ(Builder.Commit(builder.get()), 0);
    EXPECT_EQ(IP_ask_status_of_tag(made->tag()), IP_broken);
}

TEST_F(LinkBuilders, TheRepositoryEndsByDeletingTheLinksThatNothingUses) {
    tag_t repository = NULL_TAG;
    ASSERT_EQ(PlexaLinkRepository.Create(target, &repository), 0);
    EXTRACT_link *used = link("Block side 1 / top"), *unused = link("Block top");
    for (const EXTRACT_link* made : {used, unused}) ASSERT_EQ(PlexaLinkRepository.AddLink(repository, made->tag()), 0);
    OCC_find_occurrence(target_component, unused->GetOutputs()[0]);  // being seen is no use
    // The collector over the outputs is the use that keeps this link through `Destroy`.
    SC_create_collector(target, used->GetOutputs());
    TAG_ask<ModlUtils::LinkRepository>(repository)->curve_layer = 7;

    ASSERT_EQ(PlexaLinkRepository.Destroy(repository), 0);
    EXPECT_THAT(IP_ask_links_of_part(target), ElementsAre(used));
    EXPECT_EQ(ES_ask_entity_layer(used->GetOutputs()[0]), 7);
}

}  // namespace
