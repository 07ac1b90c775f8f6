#include "corebase/host.h"
#include "corebase/sm.h"
#include "groupwork/group.h"
#include "modelaid/prod_int.h"
#include "modelstore/object_facts.h"
#include "qdutilsint/links/ui_plexa_utils.h"
#include "shapeops/link_facts.h"
#include "spacework/point_methods.h"
#include "tests/support/automation.h"
#include "tests/support/script.h"
#include "tests/support/two_parts.h"
#include "widgetry/selection/sel.h"

using namespace QDS;
using testing::ElementsAre, testing::IsEmpty;

namespace {

class LinkServices : public TwoParts {
protected:
    tag_t add_to(tag_t owner, const Zelt::Result<Zelt::Shape>& shape) const {  // as it is picked
        const tag_t entity = RM_create_entity(owner, *shape)->tag();
        return OCC_find_occurrence(owner == source ? source_component : target_component, entity);
    }
    tag_t as_port(tag_t point, IP_facts_s facts) const {
        RM_facts(OCC_ask_prototype_of_occ(point)).kind = RM_kind_s{RM_routing_port};
        IP_facts(OCC_ask_prototype_of_occ(point)) = facts;
        return point;
    }
};

// ---- The filter ----
struct Pick {
    UI_PLEXA_TYPES type;
    tag_t object;
    bool accepted;
    QDUI_selection_s *selection = nullptr, *other = nullptr;
    tag_t component = NULL_TAG, section = NULL_TAG;
    bool skips_interface = false;
};
void expect(const std::vector<Pick>& picks) {
    for (const Pick& pick : picks) {
        bool accept = true;
        UI_PLEXA_implement_filter(pick.type, TAG_ask<SC_section>(pick.section), pick.selection, pick.other,
                                  pick.component, pick.object, pick.skips_interface, &accept);
        EXPECT_EQ(accept, pick.accepted) << "case " << &pick - picks.data();
    }
}

TEST_F(LinkServices, MostKindsTakeOnlyGeometryOfOtherParts) {
    const tag_t own = add_to(target, Zelt::point({})), own_line = add_to(target, Zelt::line({}, {1}));
    const tag_t foreign = add_to(source, Zelt::point({}));
    for (const int type : {0, 2, 3, 4, 5, 7, 8, 9, 10, 11, 12, 13, 14, 15})
        expect({{UI_PLEXA_TYPES(type), own, false}, {UI_PLEXA_TYPES(type), foreign, true}});
    tag_t taken = NULL_TAG;
    ASSERT_EQ(SO_create(target, POINT_extract_parms{OCC_ask_prototype_of_occ(foreign)}, SO_after_modeling, &taken), 0);
    expect({{UI_PLEXA_MIRROR_PLANE, own, true},
            {UI_PLEXA_CURVE, own_line, true},
            {UI_PLEXA_POINT, own_line, true},
            {UI_PLEXA_POINT, taken, false},
            {UI_PLEXA_SNAP_POINT, taken, true},
            {UI_PLEXA_OTHER, taken, true},
            {UI_PLEXA_INFERRED, target_component, true},
            {UI_PLEXA_INFERRED, picked(block->tag()), false}});
}

TEST_F(LinkServices, SectionsRegionsGroupsAndPortsHaveRulesOfTheirOwn) {
    make("Block", {}, {{"depth", 1}, {"height", 1}, {"width", 1}}, "Cube");
    UPDATE_do_update();
    const tag_t third = create("third"), third_component = add(third);
    const tag_t far_line = OCC_find_occurrence(third_component, RM_create_entity(third, *Zelt::line({}, {1}))->tag());
    const tag_t top = picked("Block top"), side = picked("Block side 1"), cube = picked("Cube top");
    tag_t section = NULL_TAG;
    ASSERT_EQ(SO_create(target, SC_section_parms{{{picked("Block side 1 / top")}}, 0.01}, SO_after_modeling, &section),
              0);
    QDUI_selection_s none, seed;
    SEL_add_tag_to_list(&seed.selected, top);
    const tag_t with_body = GROUP_create(source, "A", {GROUP_create(source, "B", {find("Cube body")->tag()})});
    const auto port = [&](IP_facts_s facts) { return as_port(add_to(source, Zelt::point({})), facts); };
    expect({{.type = UI_PLEXA_CURVE, .object = picked("Cube side 1 / top"), .accepted = true, .section = section},
            {.type = UI_PLEXA_CURVE, .object = far_line, .accepted = false, .section = section},
            {UI_PLEXA_SEED_FACE, side, true, &seed},
            {UI_PLEXA_SEED_FACE, top, false, &seed},
            {UI_PLEXA_SEED_FACE, cube, false, &seed},
            {UI_PLEXA_BOUNDARY_FACE, side, true, &none, &seed},
            {UI_PLEXA_BOUNDARY_FACE, cube, false, &none, &seed},
            {.type = UI_PLEXA_FACE_OF_COMPONENT, .object = top, .accepted = true, .component = source_component},
            {.type = UI_PLEXA_FACE_OF_COMPONENT, .object = top, .accepted = false, .component = third_component},
            {UI_PLEXA_BODY, picked(with_body), true},
            {UI_PLEXA_BODY, picked(GROUP_create(source, "C", {find("Cube top")->tag()})), false},
            {UI_PLEXA_ANY, port({.terminal_port = true}), false},
            {UI_PLEXA_ANY, port({.stock_port = true}), false},
            {UI_PLEXA_ANY, port({.stock_port = true, .fabrication_port = true, .terminal_port = true}), true}});
}

TEST_F(LinkServices, TheFilterHeedsInterfacesAndCircles) {
    const tag_t copy = OCC_find_occurrence(target_component, link("Block body")->GetOutputs()[0]);
    PROD_INT_set_rule(source, PROD_INT_not_allowed);
    expect({{.type = UI_PLEXA_FACE, .object = picked("Block top"), .accepted = false, .skips_interface = true},
            {.type = UI_PLEXA_INFERRED, .object = picked("Block top"), .accepted = true, .skips_interface = true}});
    CONTEXT_set_work_occ(source_component);
    expect({{UI_PLEXA_BODY, copy, false}});
}

// ---- Parts and links ----
TEST_F(LinkServices, LinksAreCollectedWhenTheyLeadToAnotherPartOrAreBroken) {
    EXTRACT_link *outer = link({.sources = {picked("Block top"), picked("Block side 1")}}),
                 *broken = link("Block body");
    EXTRACT_link* inner = link({.sources = outer->GetOutputs()});
    broken->Break();
    OM::Set links;
    UI_PLEXA__collect_extractions(target, &links);
    EXPECT_THAT(links, ElementsAre(outer->tag(), broken->tag()));

    tag_t* sources = nullptr;
    ASSERT_EQ(ui_plexa_ask_object_interpart_sources(outer->GetOutputs()[0], &sources), 1);
    EXPECT_EQ(sources[0], block->tag());
    SM_free(sources);
    EXPECT_EQ(ui_plexa_ask_interpart_sources(inner, &sources), 0);
    EXPECT_EQ(sources, nullptr);
    PART_close(source);
    EXPECT_EQ(ui_plexa_ask_interpart_sources(outer, nullptr), 2);  // the stubs
}

TEST_F(LinkServices, APartlyLoadedPartCatchesUpOnceItIsLoadedFully) {
    link("Block body");
    ASSERT_EQ(PART_save(target), 0);
    set(block, height, "30");
    PART_close(target);
    save_and_close_all();
    ASSY_ask_load_options().partially = true;
    open("assembly");
    target = PART_ask_part_of_filename(file("target"));
    const EXTRACT_link* body = IP_ask_links_of_part(target).at(0);
    EXPECT_TRUE(DUC_is_object_deferred(body->tag()));

    JAM_fail_next("OrvaneOpen.BasePart.LoadFully", PART_damaged);
    EXPECT_THROW(UI_PLEXA_ensure_part_loaded(target), Error::Exception);
    EXPECT_TRUE(UI_PLEXA_ensure_part_loaded(target));
    UPDATE_do_update();
    EXPECT_NEAR(Zelt::mass(TAG_ask<RM_entity>(body->GetOutputs()[0])->GetShape())->amount, 24000, 1e-6);
}

TEST_F(LinkServices, TheDisplayedAndTheWorkPartAreNoTargets) {
    for (const tag_t listed : {assembly, target, source})
        EXPECT_EQ(UI_PLEXA__exclude_work_part(false, listed, nullptr), listed == source);
}

TEST_F(LinkServices, TheNameOfANewPartIsSplitAndChecked) {
    char *leaf = nullptr, *directory = nullptr;
    const auto check = [&](std::string text) {
        char* full = ui_plexa_check_new_part_name(text.data(), &leaf, &directory);
        const std::string answer = full ? full : "refused";
        SM_free(full);
        return answer;
    };
    EXPECT_EQ(check(file("lid")), file("lid"));
    EXPECT_EQ(check("cover.prt"), file("cover"));  // in the directory of the last one
    EXPECT_STREQ(leaf, "cover.prt");

    ASSERT_EQ(PART_save(source), 0);
    const UI_script user{{"Invalid Part Name", {"press OK"}},
                         {"Invalid Part Name", {"press OK"}},
                         {"No write access", {"press OK"}},
                         {"No Name Given", {"press OK"}}};
    EXPECT_EQ(check("source"), "refused");
    EXPECT_EQ(check(folder + "/nowhere/lid"), "refused");
    EXPECT_EQ(check("lid"), file("lid")) << "what was refused is not remembered";
    SYS_host().read_only_cloud_folders.insert(directory);
    EXPECT_EQ(check("lid"), "refused");
    EXPECT_EQ(check(""), "refused");
    EXPECT_EQ(leaf, nullptr);
    SM_free(directory);
}

// ---- Points from snaps ----
TEST_F(LinkServices, ASnapBecomesAPointThatALinkPutsWhereItWasPicked) {
    const tag_t edge = picked("Block side 1 / top"), ring = add_to(source, Zelt::arc({{1, 2, 3}}, 5));
    const tag_t across = add_to(source, Zelt::line({1, 0, 3}, {1, 9, 3}));
    const tag_t axis = add_to(source, Zelt::datum_axis({5, 5, 0}, {0, 0, 1}));
    const struct {
        INFER_PT_type_e type;
        tag_t object, second;
        std::size_t expressions;
    } cases[] = {{INFER_PT_start, edge, 0, 0},
                 {INFER_PT_end, edge, 0, 0},
                 {INFER_PT_middle, edge, 0, 0},
                 {INFER_PT_on_curve, edge, 0, 1},
                 {INFER_PT_centre, ring, 0, 0},
                 {INFER_PT_quadrant, ring, 0, 0},
                 {INFER_PT_crossing, ring, across, 1},
                 {INFER_PT_crossing, picked("Block side 1 / side 2"), picked("Block top"), 1},
                 {INFER_PT_crossing, axis, picked("Block top"), 0},
                 {INFER_PT_on_face, picked("Block top"), 0, 2},
                 {INFER_PT_existing, add_to(source, Zelt::point({7, 8, 9})), 0, 0}};
    for (const auto& [type, object, second, expressions] : cases) {
        SCOPED_TRACE(type);
        INFER_PT_data_s snap = INFER_PT_snap(type, object, {93.1234567, 12.3456789, 10}, second).value();
        const std::size_t before = EXP_ask_sorted_exps(target).size();
        const tag_t point = ui_plexa_create_point_from_snap(&snap);
        EXPECT_EQ(EXP_ask_sorted_exps(target).size() - before, expressions);
        const EXTRACT_link* placed = link({.sources = {point}, .xform = IP_create_xform(target, object)});
        const Math::Point3 at = ES_ask_coordinates_of_point(placed->GetOutputs().at(0));
        EXPECT_NEAR(std::hypot(at.x - snap.point.x, at.y - snap.point.y, at.z + 50 - snap.point.z), 0, 1e-8);
    }
}

TEST_F(LinkServices, WhereTwoComponentsCrossIsTakenAsAPlaceOnceTheUserAgrees) {
    const tag_t third = create("third"), component = add(third);
    const Zelt::Vec3 below{93, 12, -100}, above{93, 12, 100};
    const tag_t line = OCC_find_occurrence(component, RM_create_entity(third, *Zelt::line(below, above))->tag());
    INFER_PT_data_s snap = INFER_PT_snap(INFER_PT_crossing, line, {}, picked("Block top")).value();
    const UI_script user{{"Non-modeling object selected", {"press OK"}}};
    EXPECT_EQ(ES_ask_coordinates_of_point(ui_plexa_create_point_from_snap(&snap)), (Math::Point3{93, 12, 10}));
}

TEST_F(LinkServices, APointOnFacetsIsAskedAboutUntilTheUserSaysAlways) {
    RM_facts(find("Block body")->tag()).kind = RM_kind_s{RM_facet_body};
    INFER_PT_data_s snap{INFER_PT_on_face, {picked("Block body")}, {90, 5, 10}};
    const UI_script user{{"Non-modeling object selected", {"press Cancel", "press OK Always"}}};
    EXPECT_EQ(ui_plexa_create_point_from_snap(&snap), NULL_TAG);
    EXPECT_THAT(EXP_ask_sorted_exps(target), IsEmpty());
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(ES_ask_coordinates_of_point(ui_plexa_create_point_from_snap(&snap)), (Math::Point3{5, 10, 10}));
}

}  // namespace
