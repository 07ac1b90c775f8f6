// Both section dialogs in a component that has another unit and stands elsewhere.
#include "modelstore/context.h"
#include "qdutilsint/analysis/create_section.h"
#include "qdutilsint/analysis/section_dialog.h"
#include "qdutilsint/help/help.h"
#include "shapeops/ao_draw.h"
#include "tests/support/script.h"
#include "tests/support/two_parts.h"

using namespace QDS;

namespace {

// A component in inches, turned a quarter: its (x, y, z) is seen at (100 - 25.4 y, 25.4 x, 25.4 z).
class SectionsInAComponent : public TwoParts {
protected:
    SectionsInAComponent() {
        const tag_t inch = part = create("inch", PART_english);
        make("Block", {}, {{"depth", 2}, {"height", 0.5}, {"width", 2}});
        const tag_t component = add(inch, {{100, 0, 0}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}});
        UPDATE_do_update();
        CONTEXT_set_root_part(assembly);
        CONTEXT_set_work_occ(component);
        face = OCC_find_occurrence(component, find("Block top")->tag());
        UI_do("view top");
    }
    tag_t face = NULL_TAG;
};

TEST_F(SectionsInAComponent, StandWhereTheUserSeesThem) {
    const UI_script user{{"Create Section", {"set Specify Parallel Plane XC Constant", "press OK"}}};
    HELP_push_context("sections");
    AO* made = nullptr;
    int response = 0;
    ASSERT_TRUE(ssao_create_one_ssao_dlg(1, &face, &made, &response));
    const auto parms = made->GetParms<SSAO_PARM_s>();
    EXPECT_NEAR(VEC3_mag(parms.plane_normal - Math::Vector3{0, -1, 0}), 0, 1e-12);
    EXPECT_NEAR(parms.plane_point.y, 100 / 25.4, 1e-9);
}

TEST_F(SectionsInAComponent, TakeEachFaceOfAFeatureOnce) {
    const UI_script user{{"Create Section", {"pick Block", "unpick Block top", "press OK"}}};
    HELP_push_context("sections");
    AO* made = nullptr;
    int response = 0;
    ASSERT_TRUE(ssao_create_one_ssao_dlg(1, &face, &made, &response));
    EXPECT_EQ(made->GetTargets().size(), 5);
}

TEST_F(SectionsInAComponent, AreEditedOnlyWhereTheUserWorks) {
    const AO* analysis = AO::Create({face}, MSAO_PARM_s());
    UPDATE_do_update();
    msao_ui_begin_dlg(OCC_find_occurrence(OCC_ask_part_occurrence(face), analysis->tag()));
    const auto shows = [](const char* text) {
        return [=] { EXPECT_THAT(UI_show(), testing::Contains(testing::HasSubstr(text))); };
    };
    UI_script user{{"Section Analysis", {shows("Select Objects: 1 selected"), "press Cancel"}},
                   {"Section Analysis", {shows("Select Objects: 0 selected"), "press Cancel"}},
                   {"Section Analysis", {shows("Select Objects: 0 selected"), "press Cancel"}}};
    msao_ui_main_dialog();
    CONTEXT_set_root_part(assembly);
    msao_ui_main_dialog();
    msao_ui_begin_dlg(analysis->tag());
    msao_ui_main_dialog();
    msao_ui_end_dlg();
}

TEST_F(SectionsInAComponent, HaveHandlesWhereTheUserDragsThem) {
    const auto analysis = [this] { return AO_ask_analyses_of_part(part).at(0); };
    const auto expect = [&](int corner, const Math::Point3& place) {
        return [=] {
            const auto parms = analysis()->GetParms<MSAO_PARM_s>();
            const auto& [u, v] = parms.vertices[corner];
            const Math::Point3 own =
                parms.plane.origin + (parms.anchor.u + u) * parms.plane.x + (parms.anchor.v + v) * parms.plane.y;
            EXPECT_NEAR(VEC3_mag(Math::Point3{100 - 25.4 * own.y, 25.4 * own.x, 25.4 * own.z} - place), 0, 1e-6);
        };
    };
    msao_ui_begin_dlg(face);
    UI_script user{{"Section Analysis",
                    {"press Quadrilateral Grid", "drag dot 3 to 80,30,12.7", expect(2, {80, 30, 12.7}),
                     "drag origin to 90,10,12.7", expect(0, {90, 10, 12.7}), "press OK"}}};
    msao_ui_main_dialog();
    msao_ui_end_dlg();
    EXPECT_FALSE(AO_ask_sections(*analysis()).empty());
}

}  // namespace
