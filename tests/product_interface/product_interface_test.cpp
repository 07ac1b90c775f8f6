#include "groupwork/group.h"
#include "modelaid/delete_approval.h"
#include "modelaid/prod_int.h"
#include "modelstore/update_lock.h"
#include "qdutilsint/product_interface/prod_int_geometry.h"
#include "spacework/point_methods.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "tests/support/two_parts.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/prod_int_ui.h"
#include "widgetry/selection/sel.h"
#include "widgetry/session/special_modes.h"

using namespace QDS;
using testing::ElementsAre, testing::SizeIs;

namespace {

const char validation[] = "Geometry Product Interface Validation", question[] = "Objects in Product Interface";

class ProductInterface : public TwoParts {
protected:
    ProductInterface() { PROD_INT_set_rule(source, PROD_INT_not_allowed); }
    const tag_t top = picked("Block top"), bottom = picked("Block bottom");
    const tag_t entry = PROD_INT_add(top);
};

TEST_F(ProductInterface, WhatIsNotOfferedIsRefusedOrLeftToTheUser) {
    const tag_t both[] = {top, NULL_TAG, bottom};
    EXPECT_TRUE(PROD_INT_check_product_interface_rules_for_PLK(2, both, target, false));
    EXPECT_TRUE(PROD_INT_check_product_interface_rules_for_PLK(3, both, source, false));
    const UI_script user{{validation, {"press OK", "press Cancel", "press OK"}}};
    EXPECT_FALSE(PROD_INT_check_product_interface_rules_for_PLK(3, both, target, false));
    PROD_INT_set_rule(source, PROD_INT_warn);
    EXPECT_FALSE(PROD_INT_check_geometry_selection(bottom));
    EXPECT_TRUE(PROD_INT_check_geometry_selection(bottom));
    PROD_INT_add(find("Block body")->tag());
    EXPECT_TRUE(PROD_INT_check_geometry_selection(bottom));
}

TEST_F(ProductInterface, OnlyAPickIsToldThatItIsDiscarded) {
    QDUI_selection_s selection;
    selection.gesture.code = SEL_OVER_OBJECT;
    EXPECT_FALSE(PROD_INT_is_prod_int_selectable_with_option(source, bottom, &selection));
    EXPECT_FALSE(PROD_INT_is_prod_int_selectable_with_option(NULL_TAG, top, &selection));
    selection.gesture.code = SEL_SELECTED;
    EXPECT_TRUE(PROD_INT_is_prod_int_selectable_with_option(source, top, &selection));
    const UI_script user{{"Message", {"press OK"}}};
    EXPECT_FALSE(PROD_INT_is_prod_int_selectable_with_option(source, bottom, &selection));
    PROD_INT_session().bypass = true;
    EXPECT_TRUE(PROD_INT_is_prod_int_selectable_with_option(source, bottom, &selection));
}

TEST_F(ProductInterface, ASnappedPointGoesByItsSource) {
    const tag_t original = RM_create_entity(source, *Zelt::point({}))->tag();
    tag_t taken = NULL_TAG;
    ASSERT_EQ(SO_create(target, POINT_extract_parms{original}, SO_after_modeling, &taken), 0);
    EXPECT_EQ(PROD_INT_get_source_tag_during_snap_point(taken, target), original);
    EXPECT_FALSE(PROD_INT_is_geom_selectable_for_PLK_snapping(OCC_find_occurrence(target_component, taken), target));
    PROD_INT_add(original);
    EXPECT_TRUE(PROD_INT_is_geom_selectable_for_PLK_snapping(taken, target));
}

TEST_F(ProductInterface, EntriesAreHighlightedInTheirPartOrInAComponent) {
    const tag_t face = find("Block top")->tag();
    PROD_INT_highlight_management(entry, true);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(face));
    PROD_INT_highlight_management(entry, false);
    PROD_INT_occurrence_highlight_management(entry, target_component, true);
    PROD_INT_occurrence_highlight_management(entry, top, true);
    EXPECT_THAT(take_assertions(), SizeIs(1));
    EXPECT_FALSE(PROD_INT_is_highlighted_in_part_nav(face));
    PROD_INT_occurrence_highlight_management(entry, source_component, true);
    EXPECT_THAT(DSS_HILT_ask_highlighted(), ElementsAre(top));
    EXPECT_TRUE(PROD_INT_is_highlighted_in_part_nav(face));
}

TEST_F(ProductInterface, ItIsSaved) {
    save_and_close_all();
    part = open("source");
    EXPECT_THAT(PROD_INT_ask_interface_orvane_tags_of_part(part), ElementsAre(find("Block top")->tag()));
    EXPECT_FALSE(PROD_INT_is_prod_int_selectable(part, find("Block bottom")->tag()));
}

TEST_F(ProductInterface, ADeleteAsksWhenSomethingOfferedGoesWithIt) {
    CONTEXT_set_work_occ(source_component);
    MODL_feature* point = make("Point", {}, {{"x", 1}});
    MODL_feature* sphere = make("Sphere", {}, {{"diameter", 1}});
    UPDATE_do_update();
    PART_member* x = point->GetExpressions()[0];
    const struct {
        std::function<void()> prepare;
        tag_t deleted;
        bool asks;
    } cases[] = {{[] {}, block->tag(), true},
                 {[] {}, point->tag(), false},
                 {[&] { PROD_INT_add(x->tag()); }, point->tag(), true},
                 {[&] { PROD_INT_add(x->tag()), edit(sphere, 0, OM_ask_user_name(x->tag())); }, point->tag(), false},
                 {[&] { PROD_INT_add(GROUP_create(source, "G", {sphere->GetBody()->tag()})); }, sphere->tag(), true},
                 {[&] { link("Block top"); }, find("Block top")->tag(), false},
                 {[] { PROD_INT_session().enabled = false; }, block->tag(), false}};
    for (const auto& [prepare, deleted, asks] : cases) {
        const UNDO_change undone("Case");
        prepare();
        const UI_script user{
            {question, asks ? std::vector<UI_script::Step>{"press Cancel"} : std::vector<UI_script::Step>()}};
        EXPECT_EQ(PROD_INT_confirm_delete_of_object(deleted, true), !asks);
    }
}

TEST_F(ProductInterface, WhereReferencedRunsInItsModesAndLeavesThemWhenItFails) {
    CONTEXT_set_work_occ(source_component);
    OM::Set listed;
    UIFW_register_command("QDS::ProdInt::UIWhereReferenced", [&](const UIFW_start_s& start) -> int {
        EXPECT_TRUE(UPDATE_is_locked() && QDUI_is_extra_special() && PROD_INT_session().condensed);
        EXPECT_FALSE(PROD_INT_confirm_delete_of_object(block->tag(), true));  // nobody can be asked now
        if (!listed.empty()) ERROR_raise(1);
        listed = *static_cast<OM::Set*>(start.object);
        return MT_OK;
    });
    const Assy::Plexa::UpdateUtils links;
    const UI_script user{{question, {"press Where Referenced", "press OK", "press Where Referenced"}}};
    EXPECT_TRUE(PROD_INT_confirm_delete_of_object(block->tag(), true));
    EXPECT_THAT(listed, ElementsAre(entry));
    EXPECT_TRUE(links.IsDeleteApproved());
    EXPECT_THROW(PROD_INT_confirm_delete_of_object(block->tag(), true), Error::Severe);
    EXPECT_FALSE(PROD_INT_session().condensed);
}

}  // namespace
