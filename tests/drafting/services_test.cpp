// The drafting application's filter, toolbars and buttons.
#include "groupwork/group.h"
#include "modelstore/object_facts.h"
#include "occtree/occ.h"
#include "qdutilsint/drafting/ui_drafting.h"
#include "tests/drafting/sheets.h"
#include "viewkit/display_state.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_global.h"
#include "widgetry/windows/frame.h"

using namespace QDS;

namespace {
class DraftingFilter : public Sheets {
protected:
    tag_t make(DWG_facts_s facts, RM_kind_s kind = {RM_line}) const {
        const tag_t object = add(Zelt::line({}, {1, 0, 0}));
        RM_facts(object).kind = kind;
        DWG_facts(object) = facts;
        return object;
    }
    // What is picked in the object's place; none when it is refused.
    static tag_t pick(tag_t object, QDUI_selection_s* selection = SEL_ask_persistent_context()) {
        int kind[2];
        SEL_ask_entity_type_and_subtype(object, kind, kind + 1);
        tag_t candidate = NULL_TAG;
        return UI_DRAFT_global_selection_filter(object, kind, nullptr, selection, &candidate) ? candidate : NULL_TAG;
    }
};
using DraftingCommands = Sheets;
}  // namespace

TEST_F(DraftingFilter, TheSessionPicksOnlyInTheViewsThatAreWorkedIn) {
    const tag_t elsewhere = make({.view = DWG_ask_views_of_drawing(sheets[1])[0]}), here = make({.view = plan});
    QDUI_selection_s dialogs;
    EXPECT_EQ(pick(here), here);
    EXPECT_EQ(pick(plan), plan);
    const tag_t group = GROUP_create(part, "holes", {top});
    EXPECT_EQ(pick(group), group);
    EXPECT_FALSE(pick(top));
    EXPECT_FALSE(pick(elsewhere));
    EXPECT_EQ(pick(elsewhere, &dialogs), elsewhere);
    EXPECT_TRUE(pick(make({.drafting_edge = true})));
    EXPECT_TRUE(pick(make({}, {165, 1})));
    EXPECT_FALSE(pick(make({}, {165, 0})));

    DWG_facts(plan) = {.associative_detail = true, .locked = true};
    EXPECT_FALSE(pick(here));
    EXPECT_TRUE(pick(here, &dialogs));
    EXPECT_FALSE(pick(make({.view = plan}, {165, 1}), &dialogs));
    DSS_expand_view(DSS_VIEW_ask_active_vseq_of_tag(elevation), true);
    EXPECT_EQ(pick(elsewhere), elsewhere);
    EXPECT_THROW(pick(DWG_ask_layout(sheets[0])), Error::Exception);
}

TEST_F(DraftingFilter, PiecesOfBrokenViewsStandForTheirMaster) {
    QDUI_selection_s dialogs;
    DWG_facts(elevation) = {.master = plan, .slave = true};
    EXPECT_FALSE(pick(elevation));
    EXPECT_EQ(pick(elevation, &dialogs), plan);
    DWG_facts(elevation) = {.master = plan, .decoration = true};
    EXPECT_FALSE(pick(elevation));
    DWG_facts(plan).broken = true;
    EXPECT_EQ(pick(elevation), plan);
}

TEST_F(DraftingFilter, ACurveStandsForWhatIsAskedFor) {
    const tag_t pair = create_empty_sample("pair", PART_metric), body = ES_solid_ask_body(top);
    ASSERT_EQ(OCC_add_instance(pair, part, {}), 0);
    const tag_t component = OCC_ask_occs_of_part_in_assy(part, pair).at(0),
                placed = OCC_find_occurrence(component, body);
    const tag_t group = make({}, {RM_silhouette}), line = make({}, {RM_section_line, 6});
    DWG_facts(elevation).drops_edges = true;
    constexpr tag_t itself = ~0u, refused = NULL_TAG;
    const struct {
        DWG_facts_s facts;
        SEL_triple_s wanted;  // beside lines
        tag_t picked;
    } cases[] = {
        {{.view = plan, .silhouette = true, .group = group, .face = top}, {RM_silhouette}, itself},
        {{.view = plan, .silhouette = true, .group = group, .face = top, .body = body}, {RM_solid, RM_face}, top},
        {{.view = plan, .silhouette = true, .face = top, .body = body}, {RM_solid, RM_body}, body},
        {{.view = elevation, .silhouette = true}, {RM_solid, RM_face}, itself},
        {{.view = plan, .silhouette = true, .face = top}, {RM_point}, refused},
        {{.view = plan, .abstract_line = line}, {RM_section_line, 6}, itself},
        {{.view = plan, .abstract_line = line}, {RM_section_segment}, refused},
        {{.view = plan, .abstract_line = group}, {RM_section_segment}, itself},
        {{.view = plan, .section_edge = true}, {RM_section_edge}, itself},
        {{.view = plan, .section_edge = true, .drafting_edge = true, .body = placed}, {RM_component}, component},
        {{.view = plan, .section_edge = true, .drafting_edge = true, .body = body}, {RM_component}, refused},
        {{.view = plan, .simplified_group = group}, {RM_section_edge}, itself},
        {{.view = plan, .simplified_group = group}, {RM_point}, refused},
        {{.view = plan, .bounded_view = elevation}, {RM_view}, elevation},
        {{.view = plan, .bounded_view = elevation}, {RM_point}, itself}};
    for (const auto& one : cases) {
        QDUI_selection_s selection{.filter = {{RM_line}, one.wanted}};
        const tag_t curve = make(one.facts);
        EXPECT_EQ(pick(curve, &selection), one.picked == itself ? curve : one.picked) << &one - cases;
    }
}

TEST_F(DraftingFilter, ACurveIsLeftAloneInASnapshotAndWhereCurvesAreNotAskedFor) {
    const tag_t curve = make({.view = plan, .silhouette = true, .face = top});
    QDUI_selection_s faces{.filter = {{RM_solid, RM_face}}}, lines_too{.filter = {{RM_line}, {RM_solid, RM_face}}};
    EXPECT_EQ(pick(curve, &faces), curve);
    EXPECT_EQ(pick(curve, &lines_too), top);
    DWG_facts(plan).snapshot = true;
    EXPECT_EQ(pick(curve, &lines_too), curve);
}

TEST_F(DraftingFilter, AnnotationsAndDrags) {
    QDUI_selection_s selection;
    EXPECT_TRUE(pick(make({}, {RM_drafting_symbol, 6}), &selection));
    EXPECT_FALSE(pick(make({.weld_seam_hatch = true}, {RM_drafting_symbol, 6}), &selection));
    const tag_t callout = make({}, {RM_annotation}), dimension = make({.callout = callout}, {RM_dimension});
    EXPECT_EQ(pick(dimension, &selection), dimension);
    DWG_facts(callout).annotation = dimension;
    SEL_set_global_filter(UI_DRAFT_global_selection_filter);
    const SEL_selected_object_s picked = SEL_make_selected_object(dimension);
    ASSERT_TRUE(GIT_select_single(&selection, 0, &picked));
    EXPECT_EQ(std::pair(selection.selected.front().tag, selection.selected.front().type), std::pair(callout, 154));

    const tag_t member = make({});
    RM_facts(member).sketches = RM_facts(dimension).sketches = {top};
    selection.gesture = {.code = SEL_DRAG_MOVE, .object = picked};
    EXPECT_FALSE(pick(member, &selection));
    EXPECT_TRUE(pick(top, &selection));
    SKET_uses_new_interface = false;
    EXPECT_TRUE(pick(member, &selection));
    EXPECT_FALSE(pick(make({}, {41}), &selection));
}

TEST(DraftingToolbars, AreShownOnceAndThatOfTablesStaysLoaded) {
    UI_DRAFT_create_tables_toolbar();
    const int tables = MT_ask_toolbars().begin()->first;
    EXPECT_FALSE(MT_ask_toolbar_state(tables).visible);
    for (const bool show : {true, true, false, true}) {
        display_drafting_toolbar(show);
        EXPECT_EQ(MT_ask_toolbars().size(), show ? 11 : 1);
        EXPECT_EQ(MT_ask_toolbar_state(tables).visible, show);
    }
}

TEST_F(DraftingCommands, StartWithoutASelectionAndASymbolNeedsAPart) {
    int started = 0;
    UIFW_register_command("QDS::AnnotUI::UICompMasterSymbol", [&](const auto&) {
        EXPECT_FALSE(PSCM_is_on_list(top));
        return ++started;
    });
    PSCM_tag_selected(top);
    DraftingUI::DefineCustomSymbol(0, nullptr, nullptr);
    CONTEXT_set_root_part(NULL_TAG);
    DraftingUI::DefineCustomSymbol(0, nullptr, nullptr);
    EXPECT_EQ(started, 1);
}
