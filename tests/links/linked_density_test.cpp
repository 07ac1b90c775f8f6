// What a linked body is made of.
#include "groupwork/copy.h"
#include "modelaid/density.h"
#include "tests/support/two_parts.h"
#include "undoledger/undo.h"

namespace {

constexpr double tin = 7.3e-6, brass = 8.5e-6, gold = 19.3e-6;

class LinkedDensity : public TwoParts {
protected:
    static std::optional<double> density_of(const EXTRACT_link* link) {
        return MEASURE_ask_own_density(link->GetOutputs().at(0));
    }
    static tag_t first_body(tag_t part) {
        return dynamic_cast<MODL_feature&>(*FREC_ask_features_of_part(part).at(0)).GetBody()->tag();
    }
    static void set_density(tag_t body, double density) {
        MEASURE_set_own_density(body, density);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    const tag_t original = find("Block body")->tag();
    EXTRACT_link* const body = link("Block body");
};

TEST_F(LinkedDensity, FollowsTheSourceUnlessTheUserHasTypedOne) {
    const tag_t copy = body->GetOutputs().at(0);
    const struct {
        const char* what;
        std::vector<std::pair<tag_t, double>> typed;
        double expected;
    } cases[] = {
        {"nobody typed any here", {{original, tin}, {original, brass}}, brass},
        {"typed before the source had one", {{copy, gold}, {original, tin}, {original, brass}}, gold},
        {"typed in place of the source's", {{original, tin}, {copy, gold}, {original, brass}}, gold},
        {"which the source has for a while", {{copy, gold}, {original, gold}, {original, brass}}, gold},
        {"and another one then",
         {{original, tin}, {copy, gold}, {original, gold}, {copy, tin}, {original, brass}},
         tin},
        {"the source's own again", {{original, tin}, {copy, gold}, {copy, tin}, {original, brass}}, brass},
        {"the source's own, which had been the same before",
         {{copy, gold}, {original, gold}, {original, tin}, {copy, tin}, {original, brass}},
         brass},
    };
    for (const auto& [what, typed, expected] : cases) {
        const UNDO_change undone("Densities");
        for (const auto& [typed_for, density] : typed) set_density(typed_for, density);
        EXPECT_EQ(density_of(body), expected) << what;
    }
    EXPECT_EQ(density_of(body), std::nullopt);
    set_density(original, tin);
    EXPECT_EQ(density_of(body), tin) << "after undo";
}

TEST_F(LinkedDensity, WaitsWithTheLink) {
    const std::function<void(bool)> ways[] = {[&](bool on) { body->SetFrozen(on); },
                                              [&](bool on) { (on ? DUC_freeze_part : DUC_unfreeze_part)(target); },
                                              DUC_set_interpart_delay, [&](bool on) { body->SetSuppressed(on); }};
    const tag_t copy = body->GetOutputs().at(0);
    for (const auto& hold : ways) {
        SCOPED_TRACE(&hold - ways);
        const UNDO_change undone("Edit");
        hold(true);
        set_density(original, tin);
        EXPECT_TRUE(body->IsOutOfDate());
        EXPECT_EQ(MEASURE_ask_own_density(copy), std::nullopt);
        hold(false);
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(density_of(body), tin);
        EXPECT_FALSE(body->IsOutOfDate());
    }
}

TEST_F(LinkedDensity, WaitsWithACopyOfTheLink) {
    const std::function<void(EXTRACT_link*, bool)> ways[] = {[](auto* link, bool on) { link->SetFrozen(on); },
                                                             [](auto* link, bool on) { link->SetSuppressed(on); }};
    set_density(original, brass);
    for (const auto& hold : ways) {
        SCOPED_TRACE(&hold - ways);
        const UNDO_change undone("Copy");
        hold(body, true);
        set_density(original, tin);
        ASSERT_EQ(ASSY_copy_objects({body->tag()}, target), 0);
        EXTRACT_link* copy = IP_ask_links_of_part(target).at(1);
        hold(copy, false);
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(density_of(copy), tin);
    }
}

// The source's was changed meanwhile.
TEST_F(LinkedDensity, IsTakenAtOpening) {
    link("Block body");
    set_density(body->GetOutputs().at(0), gold);
    link("Block body")->SetFrozen(true);
    save_and_close_all();
    set_density(first_body(open("source")), tin);
    const std::vector<EXTRACT_link*> links = IP_ask_links_of_part(open("target"));
    EXPECT_EQ(density_of(links.at(0)), gold);
    EXPECT_EQ(density_of(links.at(1)), tin);
    EXPECT_EQ(density_of(links.at(2)), std::nullopt);
    links.at(2)->SetFrozen(false);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_EQ(density_of(links.at(2)), tin);
}

TEST_F(LinkedDensity, ComesWithAnotherSource) {
    set_density(original, tin);
    body->Break();
    ASSERT_EQ(ASSY_copy_objects({body->tag()}, target), 0);
    MODL_feature* other = make("Block", {}, {{"depth", 5}, {"height", 5}, {"width", 5}}, "Other");
    EXPECT_EQ(UPDATE_do_update(), 0);
    set_density(other->GetBody()->tag(), brass);
    for (EXTRACT_link* broken : {body, IP_ask_links_of_part(target).at(1)}) {
        EXPECT_EQ(density_of(broken), tin);
        EXPECT_EQ(broken->Redefine({.sources = {picked(other->GetBody()->tag())}}), 0);
        EXPECT_EQ(UPDATE_do_update(), 0);
        EXPECT_EQ(density_of(broken), brass);
    }
    EXTRACT_link* plain = link({.sources = {picked(other->GetBody()->tag())}, .associative = false});
    EXPECT_EQ(density_of(plain), brass);
}

}  // namespace
