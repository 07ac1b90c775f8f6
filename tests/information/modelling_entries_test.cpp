// What other libraries ask of the modelling user interface.
#include "modelstore/context.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "numerix/srfc.h"
#include "qdutilsint/analysis/surface_analysis.h"
#include "qdutilsint/information/knit_status.h"
#include "qdutilsint/information/ui_state.h"
#include "shapeops/ao.h"
#include "shapeops/deviation.h"
#include "src/information/object_dialog.h"
#include "tests/support/model.h"
#include "tests/support/script.h"
#include "toolshelf/deviation_dialog.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_zelt.h"
#include "viewkit/srfanl.h"
#include "widgetry/session/interlocks.h"

using namespace QDS;

TEST(InterfaceState, SaysWhatMayInterrupt) {
    const struct {
        std::vector<int> states;
        bool mark, dialog;
    } cases[] = {{{}, true, true},      {{14}, true, true},    {{49}, true, true},    {{14, 49}, true, false},
                 {{7}, false, false},   {{5}, false, false},   {{4}, false, false},   {{6}, false, false},
                 {{495}, false, false}, {{280}, false, false}, {{8, 281}, true, true}};
    for (const auto& [states, mark, dialog] : cases) {
        std::vector<std::unique_ptr<smUI_state>> held;
        for (const int state : states) held.push_back(std::make_unique<smUI_state>(state));
        EXPECT_EQ(BUI_safe_to_add_undo_mark(), mark) << testing::PrintToString(states);
        EXPECT_EQ(BUI_safe_for_exception_dialog(), dialog) << testing::PrintToString(states);
    }
}

TEST(InterfaceState, TheObjectDialogTakesALayer) {
    int layer = 1;
    bui_Object_set_work_layer(5);
    const auto open = [&](DLG_cb_data_s* dialog, auto*) {
        BUI_object_dialog() = {true, dialog};
        bui_Object_set_work_layer(7);
        BUI_object_dialog() = {};
    };
    UI_script user{{"Object", {"press OK"}}};
    mtDialogExtended("", "Object", {{MT_INTEGER, "Layer", &layer}, {MT_START_CB, open}});
    EXPECT_EQ(layer, 7);
}

namespace {
class Knitting : public Model {
protected:
    Knitting() { CONTEXT_set_root_part(part); }
    tag_t add(const Zelt::Shape& shape) const {
        MODL_feature* feature = MODL_create_body(part, "Body", shape);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return feature->GetBody()->tag();
    }
    static std::pair<int, int> ask_drawn(tag_t body, int disjoint) {  // edges and their ends
        DSS_ask_picture().clear();
        display_knit_status(body, disjoint);
        const auto count = [](auto kind) {
            return static_cast<int>(std::ranges::count(DSS_ask_picture(), kind, &DSS_primitive_s::kind));
        };
        return {count(DSS_primitive_s::line), count(DSS_primitive_s::marker)};
    }
};
}  // namespace

TEST_F(Knitting, ShowsWhereASheetIsOpen) {
    const Zelt::Profile ring{{"curve", *Zelt::arc({}, 5)}};
    const tag_t disc = add(Zelt::sheet(1, ring)->shape),
                patch = add(*Zelt::spline_face({{{0, 0, 1}, {9, 0, 0}}, {{0, 9, 0}, {9, 9, 1}}}));
    EXPECT_EQ(ask_drawn(patch, 0), std::pair(4, 8));
    EXPECT_EQ(ask_drawn(disc, 0), std::pair(1, 2));
    SFEM_LYT_simmodel_views().emplace();
    EXPECT_EQ(ask_drawn(patch, 0), std::pair(0, 0));
    SFEM_LYT_simmodel_views() = {part, patch};  // any two tags do for views
    EXPECT_EQ(ask_drawn(patch, 0), std::pair(8, 16));
}

TEST_F(Knitting, TellsHowManySheetsAreLeftOver) {
    const tag_t solid = add(Zelt::block(1, {}, {9, 9, 9})->shape);
    mtStatusAreaImmediate("");
    EXPECT_EQ(ask_drawn(solid, 0), std::pair(0, 0));
    EXPECT_EQ(MT_ask_status_area(), "");
    EXPECT_EQ(ask_drawn(solid, 2), std::pair(0, 0));
    EXPECT_THAT(MT_ask_status_area(), testing::StartsWith("2 Sheets Disjoint From Target"));
}

TEST(SurfaceAnalysis, IsMadeReadyOnce) {
    for (const int type : {0, 3, SRFANL_types}) {
        SRFANL_rec_s record{.type = type, .is_initialised = true};
        record.is_set.fill(true);
        SRFANL_write_rec(record);
        EXPECT_TRUE(DDAO3_preprocess_face_analysis());
        EXPECT_FALSE(DDAO3_preprocess_face_analysis());
        const int now = type % SRFANL_types;
        EXPECT_EQ(SRFANL_read_rec().type, now);
        for (int other = 0; other < SRFANL_types; ++other)
            EXPECT_EQ(SRFANL_read_rec().is_set[other], other != now) << type;
    }
    SRFANL_write_rec({});
    EXPECT_TRUE(DDAO3_preprocess_face_analysis());
}

TEST_F(Knitting, ADeviationDialogGoesWithWhatItLeft) {
    const tag_t point = RM_create_entity(part, *Zelt::point({}))->tag();
    auto* dialog = OM_create_object<DDAOUI_SDLG>();
    const tag_t tag = dialog->tag();
    dialog->leftover = point;
    DDAO_UI_int_end_single(dialog);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(tag));
    EXPECT_FALSE(RM_is_entity(point));

    const tag_t line = RM_create_entity(part, *Zelt::line({}, {1, 0, 0}))->tag();
    EXPECT_EQ(DDAO_UI_int_begin_single(line), nullptr) << "it is no analysis";
    const AO* gauge = AO::Create({line}, DDAO_PARM_s{});
    const tag_t analysis = gauge->tag();
    CONTEXT_set_root_part(part);
    dialog = DDAO_UI_int_begin_single(analysis);
    ASSERT_TRUE(dialog);
    UI_script user{{"Deviation Gauge", {"set Number Of Samples 7", "press OK"}},
                   {"Deviation Gauge", {"set Number Of Samples 9", "press Cancel"}}};
    EXPECT_EQ(dialog->Run(), MT_OK);
    EXPECT_EQ(dialog->Run(), MT_CANCEL);
    EXPECT_EQ(gauge->GetParms<DDAO_PARM_s>().samples, 7);
    DDAO_UI_int_end_single(dialog);
    EXPECT_TRUE(TAG_ask<AO>(analysis));

    DDAO_PARM_s settings{.samples = 3, .version = 1};
    settings.inner_tolerances[0] = 1;
    DDAO_init_defaults(&settings);
    EXPECT_EQ(std::tuple(settings.samples, settings.version, settings.inner_tolerances[0]),
              std::tuple(50, 3, -SRFC_ask_tolerance()));
    DDAO_init_defaults(nullptr);
}
