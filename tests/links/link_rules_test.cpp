// Sections and face collectors through the link selection manager: one link for a block, which grows with its picks.
#include "scriptrec/section.h"
#include "spacework/dirr.h"
#include "tests/links/link_manager.h"
#include "widgetry/selection/ics_manager.h"
#include "widgetry/selection/sel_list.h"

using namespace QDS;
using namespace testing;

namespace {

class LinkRules : public LinkManager {
protected:
    struct Outcome {
        tag_t link = NULL_TAG, target = NULL_TAG, replaced = NULL_TAG;
        bool is_new = false;
        int response = 0;
    };

    // As a block would, which then holds the link's curves in its section.
    Outcome add_curve(tag_t curve, bool associative = true) {
        const int type = SC_edges_rule;
        const KQ_SC_input_data_s rule{{curve}};
        Outcome got;
        EXPECT_EQ(manager->CreateLinkedCompositeCurve(
                      TAG_ask<SC_section>(section), owner, 1, &type, &rule, curve, NULL_TAG, NULL_TAG, help_point,
                      &toolbar, associative, false, &got.link, &got.target, &got.replaced, &got.is_new, &got.response),
                  0);
        if (const auto* made = TAG_ask<EXTRACT_link>(got.link))
            EXPECT_EQ(OrvaneOpen::SectionCollection.CreateSectionByRules(target, {made->GetOutputs()}, &section), 0);
        return got;
    }
    Outcome add_faces(const std::vector<tag_t>& faces, int type = SC_edges_rule, const SEL_list_s* list = nullptr) {
        const std::vector<int> types(faces.size(), type);
        std::vector<KQ_SC_input_data_s> rules;
        for (const tag_t face : faces) rules.push_back({{face}});
        Outcome got;
        EXPECT_EQ(manager->CreateLinkedSCFace(list, owner, static_cast<int>(faces.size()), types.data(), rules.data(),
                                              faces.front(), true, false, &got.link, &got.target, &got.replaced,
                                              &got.response),
                  0);
        return got;
    }
    static std::vector<tag_t> sources(const Outcome& got) { return TAG_ask<EXTRACT_link>(got.link)->GetSources(); }

    OM::Object* owner = OM_create_object<JAX_BUILDER>();  // stands for the block
    tag_t section = NULL_TAG;
    UI_SC_tbr_data_s toolbar;
    const Math::Point3* help_point = nullptr;
};

TEST_F(LinkRules, ASectionsLinkIsReplacedByOneWithAllItsRules) {
    for (const bool associative : {true, false}) {
        section = NULL_TAG;
        const Outcome first = add_curve(edge, associative), second = add_curve(next_edge, associative);
        EXPECT_THAT(first, FieldsAre(_, _, NULL_TAG, true, associative ? 0 : MT_OK));
        EXPECT_THAT(second, FieldsAre(Ne(first.link), _, first.link, true, MT_OK));
        EXPECT_THAT(TAG_ask<EXTRACT_link>(second.link)->GetOutputs(), SizeIs(2));
        EXPECT_EQ(manager->GetSourceFromTarget(second.target), prototype(next_edge));
        EXPECT_TRUE(ES_is_blanked(first.target));
        EXPECT_TRUE(manager->IsLinkDeactivatedForAppend(first.link));
        EXPECT_FALSE(manager->IsLinkDeactivatedForAppend(second.link));
        EXPECT_THAT(add_curve(next_edge, associative), FieldsAre(second.link, second.target, NULL_TAG, false, MT_OK));
        toolbar.skip_duplicate_check = true;
        EXPECT_THAT(add_curve(next_edge, associative), FieldsAre(_, _, second.link, true, _));
        toolbar.skip_duplicate_check = false;
    }
}

TEST_F(LinkRules, OnlyTheBlocksOwnLinkFromTheSameComponentGrows) {
    const Outcome first = add_curve(edge);
    EXPECT_TRUE(manager->IsLinkBelongToTheUIBlock(first.link, owner));
    EXPECT_FALSE(manager->IsLinkReusableByObject(first.link, true, nullptr));
    std::map<OM::Object*, std::set<tag_t>> held;
    manager->GetLinkVsLinkSectionOutputMaps(TAG_ask<SC_section>(section), {first.target, top}, held);
    EXPECT_THAT(held, ElementsAre(Pair(TAG_ask_pointer_of_tag(first.link), ElementsAre(prototype(edge)))));

    const tag_t with_first = section;
    EXPECT_EQ(add_curve(OCC_find_occurrence(add(source), prototype(next_edge))).replaced, NULL_TAG);
    section = with_first;
    OM::Object* const its_owner = std::exchange(owner, OM_create_object<JAX_BUILDER>());
    EXPECT_EQ(add_curve(next_edge).replaced, NULL_TAG);
    section = with_first;
    owner = its_owner;
    make_manager();  // which forgets all selections
    EXPECT_EQ(add_curve(next_edge).replaced, NULL_TAG);
}

TEST_F(LinkRules, ALinkThatGivesADirectionDoesNotGrow) {
    const Outcome first = add_curve(edge);
    tag_t direction = NULL_TAG;
    ASSERT_EQ(SO_create(target, DIRR_line_parms{first.target, false}, SO_within_modeling, &direction), 0);
    EXPECT_THAT(sources(add_curve(next_edge)), ElementsAre(prototype(next_edge)));
    EXPECT_TRUE(manager->IsLinkDeactivatedForAppend(first.link));
}

TEST_F(LinkRules, ALinkIsHiddenWithItsLastTarget) {
    add_curve(edge);
    const Outcome both = add_curve(next_edge);
    manager->DeactivateLinkForAppend(both.link, both.target);
    EXPECT_FALSE(ES_is_blanked(both.target));
    EXPECT_TRUE(manager->IsLinkDeactivatedForAppend(both.link));
    manager->DeactivateLinkForAppend(both.link, NULL_TAG);
    EXPECT_TRUE(ES_is_blanked(both.target));
}

TEST_F(LinkRules, AChainBetweenIntersectionsEditsItsLink) {
    const Math::Point3 in_target{100, 5, -40};
    help_point = &in_target;
    toolbar.stop_at_intersection = true;
    const Outcome first = add_curve(edge);
    EXPECT_THAT(JAM_ask_journal(), Contains(AllOf(HasSubstr("AddToSection"), HasSubstr("(5, 0, 10)"))));
    const Outcome second = add_curve(next_edge);
    EXPECT_EQ(second.link, first.link);
    EXPECT_THAT(sources(second), ElementsAre(prototype(edge), prototype(next_edge)));
    EXPECT_EQ(manager->GetSourceFromTarget(second.target), prototype(next_edge));

    const tag_t third = picked("Block side 3 / top");
    SI::ICSManager::GetInstance() = {section, SI::ICSManager::Replacing,
                                     [=](tag_t, const Math::Point3&) { return std::vector{third}; }};
    EXPECT_THAT(sources(add_curve(next_edge)), ElementsAre(prototype(next_edge), prototype(third)));
    SI::ICSManager::GetInstance().active_section = section;
    SI::ICSManager::GetInstance().mode = SI::ICSManager::Extending;
    EXPECT_THAT(sources(add_curve(edge)), SizeIs(2));
}

TEST_F(LinkRules, WhatIsDeclinedOrFailsLeavesNoLink) {
    manager->SetDontDisplayLinkCreationMessage(false);
    const UI_script user{{question, {"press Cancel", "press Cancel", "press OK"}},
                         {"Cannot add to section", {"press OK"}},
                         {question, {"press OK"}},
                         {"Cannot add to section", {"press OK"}},
                         {question, {"press OK"}},
                         {"Cannot add to face collector", {"press OK"}}};
    EXPECT_THAT(add_curve(edge), FieldsAre(NULL_TAG, NULL_TAG, NULL_TAG, false, MT_CANCEL));
    EXPECT_EQ(add_faces({top, bottom}).response, MT_CANCEL);
    EXPECT_EQ(add_curve(add_point(1)).link, NULL_TAG);
    fail("Builder.Commit");
    EXPECT_EQ(add_curve(edge).link, NULL_TAG);
    fail("Builder.Commit");
    EXPECT_EQ(add_faces({top}).link, NULL_TAG);
    EXPECT_EQ(count_links(), 0);
}

TEST_F(LinkRules, FacesOfOneBodyShareALinkAndThoseOfAnotherGetTheirOwn) {
    make("Sphere", {}, {{"diameter", 4}, {"z", 50}});
    ASSERT_EQ(UPDATE_do_update(), 0);
    const Outcome first = add_faces({top});
    const SEL_list_s list{SEL_make_selected_object(first.target)};
    const tag_t side = picked("Block side 1");
    const Outcome second = add_faces({bottom, side}, SC_edges_rule, &list);
    EXPECT_EQ(second.replaced, first.link);
    EXPECT_THAT(sources(second), ElementsAre(prototype(top), prototype(bottom), prototype(side)));
    EXPECT_EQ(manager->GetInterpartParentFromLinkFaceOutput(second.target), bottom);

    const Outcome ball = add_faces({picked("Sphere body")}, SC_body_rule);  // without a message
    EXPECT_EQ(ball.replaced, NULL_TAG);
    EXPECT_THAT(sources(ball), SizeIs(1));
    EXPECT_EQ(add_faces({ball.link}, SC_feature_rule).link, NULL_TAG);

    const SEL_list_s nothing;  // the user has deselected the others
    EXPECT_THAT(sources(add_faces({picked("Block side 2")}, SC_edges_rule, &nothing)), SizeIs(1));
    OM_delete_object(manager);
    EXPECT_EQ(count_links(), 0);
}

}  // namespace
