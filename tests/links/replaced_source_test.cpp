// The only body that a mirrored part still had of its source was replaced by two, while that part was closed.
#include "shapeops/linked_part.h"
#include "tests/support/two_parts.h"

using ReplacedSource = TwoParts;

TEST_F(ReplacedSource, ItsNewBodiesComeWhicheverPartIsOpenedFirst) {
    const auto add_block = [&](const char* name, double height) {
        make("Block", {}, {{"depth", 10}, {"height", height}, {"width", 10}}, name);
    };
    const auto remove = [](const FEATURE_RECORD* feature) {
        UPDATE_log_entity_to_delete(feature->tag());
        ASSERT_EQ(UPDATE_do_update(), 0);
    };
    add_block("Unwanted", 5);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const tag_t made = IP_create_new_link_part(source, file("image"), "Model", {.fixed = QDS::Zelt::Frame()});
    remove(IP_ask_links_of_part(made).at(1));  // it isn't wanted there, and stays away
    save_and_close_all();

    part = open("source");
    add_block("Head", 20);
    add_block("Pin", 30);
    remove(FREC_ask_features_of_part(part).at(0));
    save_and_close_all();

    for (const char* first : {"source", "image"}) {
        open(first);
        part = open("image");
        std::vector<double> sizes;
        for (const auto& [name, volume] : volumes()) sizes.push_back(volume);
        EXPECT_THAT(sizes, testing::UnorderedElementsAre(8000, 2000, 3000)) << first;
        for (const tag_t open : PART_ask_parts()) PART_close(open);
    }
}
