// The browser with components and their objects.
#include "browser_fixture.h"
#include "occtree/occ.h"

namespace {

class BrowserInAssembly : public Browser {
protected:
    void SetUp() override {
        Browser::SetUp();
        ASSERT_EQ(OCC_add_instance(cart, axle, {}), 0);
        for (int use = 0; use < 2; ++use) ASSERT_EQ(OCC_add_instance(axle, part, {}), 0);
        CONTEXT_set_root_part(cart);
        in_cart = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(cart)).at(0);
        second = OCC_ask_children_of_part_occ(in_cart).at(1);
        DBW_create_dbw_dialog(&panel), DBW_create_details_dialog(&second_panel);
    }
    const tag_t cart = PART_create("cart", "/parts/cart.prt", PART_metric);
    const tag_t axle = PART_create("axle", "/parts/axle.prt", PART_metric);
    tag_t in_cart = NULL_TAG, second = NULL_TAG;
};

TEST_F(BrowserInAssembly, AComponentStandsBetweenItsAssemblyAndItsOwnComponents) {
    PSCM_tag_selected(in_cart);
    UI_do("expand Parents", "Dependencies");
    EXPECT_EQ(rows(), R"(
  - AXLE
    - Children
        AXLE/BRACKET
        AXLE/BRACKET 2
    - Parents
        all of cart
)");
    EXPECT_THAT(rows(1), testing::HasSubstr("Part | axle"));
}

TEST_F(BrowserInAssembly, AnObjectOfAComponentHasTheRowsOfItsPrototype) {
    auto *block = make("Block"), *hole = make("Hole", {block});
    const tag_t root = OCC_find_occurrence(second, block->tag());
    PSCM_tag_selected(root);
    EXPECT_THAT(rows(1), testing::HasSubstr("Component | AXLE/BRACKET 2"));
    UI_do("select Block", "Dependencies");
    EXPECT_TRUE(PSCM_is_on_list(root)) << "the row selects the object in its component";
    EXPECT_EQ(buttons(), "Expand Next Level ");

    const QDS::DBW_selecting selecting(*DBW_get_current_dbw());
    PSCM_tag_deselected(root);
    PSCM_tag_selected(OCC_find_occurrence(second, hole->tag()));
    EXPECT_EQ(rows(), "\n  - Block\n    - Children\n        Hole *\n      Parents\n");
}

}  // namespace
