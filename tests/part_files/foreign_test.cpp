#include "modelstore/part_foreign.h"
#include "qdutilsint/part_files/bui_part_foreign.h"
#include "qdutilsint/part_files/ui_part_foreign.h"
#include "tests/part_files/file_commands.h"
#include "viewkit/dss_progress.h"

namespace {

std::string meter() {
    const DSS_progress_meter* shown = DSS_ask_progress_meter();
    return shown ? shown->title + ", " + std::to_string(shown->position) : "";
}

TEST(ForeignHooks, BracketTheRunOfEachFormat) {
    const std::pair<const char*, const char*> cases[] = {{"a.prt", ""},
                                                         {"a.stp", "Converting STEP File, 50"},
                                                         {"a.iges", "Converting IGES File, 50"},
                                                         {"a.sab", "Converting SAB File, 50"},
                                                         {"a.obj", "Converting Obj File, 50"},
                                                         {"a.dwg", "Converting DWG File, 0"},
                                                         {"a.CATPart", "Reading CATIA V5 File, 0"}};
    for (const auto& [file, shown] : cases) {
        bui_Part__ForeignPrep(file, CFI_get_file_type(file), true, true);
        EXPECT_EQ(meter(), shown);
        EXPECT_EQ(MT_dialogs_in_reach().size(), *shown ? 1u : 0u) << file;
        bui_Part__ForeignPost(file, CFI_get_file_type(file), true);
        EXPECT_EQ(meter(), "");
        EXPECT_THAT(MT_dialogs_in_reach(), testing::IsEmpty()) << file;
    }
    bui_Part__ForeignPrep("a.stp", CFI_step_203, false, false);
    EXPECT_EQ(meter(), "");
}

TEST(ForeignHooks, FollowTheDrawingTranslatorAndPassOnStop) {
    void (*progress)(int, int) = nullptr;
    int (*is_stopped)() = nullptr;
    PART_library(PART_format::dxf_dwg).entries = {
        {"DXFDWG_SetProgressMeterCB", std::function([&](decltype(progress) given) { progress = given; })},
        {"DXFDWG_SetCancelCB", std::function([&](decltype(is_stopped) given) { is_stopped = given; })}};
    UI_PART_foreign_dxfdwg_prep("a.dxf");
    const std::pair<int, const char*> reports[] = {{259, "Converting DXF File, 25"},
                                                   {1000, "Converting DXF File: Phase 2, 0"},
                                                   {1009, "Converting DXF File: Phase 2, 0"},
                                                   {1010, "Converting DXF File: Phase 2, 1"}};
    for (const auto& [count, shown] : reports) {
        progress(count, 1000);
        EXPECT_EQ(meter(), shown);
    }
    EXPECT_EQ(is_stopped(), 0);
    UI_do("press Stop");
    EXPECT_EQ(is_stopped(), 1);
    UI_PART_foreign_dxfdwg_post();
}

TEST(ForeignHooks, ImportCatiaV4OrSayWhyNot) {
    using namespace QDS::Math;
    const Matrix3 matrix{};
    const Point3 point{};
    const auto import = [&] { return bui_Part__ImportCatiaV4File("a.model", 0, &matrix, &point, 2); };
    EXPECT_EQ(import(), TRANCAT_not_installed);

    int prepared = MT_CANCEL, posts = 0;
    double scale = 0;
    PART_library(PART_format::catia_v4).entries = {
        {"TRANCAT_prep", std::function([&](const char*, const char*, const char*, int) { return prepared; })},
        {"TRANCAT_post", std::function([&](int) { ++posts; })}};
    EXPECT_EQ(import(), TRANCAT_not_prepared);
    prepared = MT_OK;
    auto& entries = PART_library(PART_format::catia_v4_import).entries = {{"another", 0}};
    EXPECT_EQ(import(), TRANCAT_no_entry);
    entries["TRANCAT_import"] = std::function([&](const char*, int, const Matrix3*, const Point3*, double given,
                                                  const TRANCAT_import_settings_s*, int) { scale = given; });
    EXPECT_EQ(import(), 0);
    EXPECT_EQ(scale, 2);
    EXPECT_EQ(posts, 3);
    EXPECT_FALSE(PART_library(PART_format::catia_v4).loaded || PART_library(PART_format::catia_v4_import).loaded);
}

}  // namespace
