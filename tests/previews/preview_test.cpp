#include "application/sample_part.h"
#include "corebase/sm.h"
#include "featureops/modl.h"
#include "modelstore/part_container.h"
#include "modelstore/part_facts.h"
#include "modelstore/qaf.h"
#include "qdutilsint/previews/ui_prev.h"
#include "sheetwork/dwg.h"
#include "tests/parts/folder.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/view.h"
#include "widgetry/windows/layui.h"
#include "zelt/mesh.h"

namespace {

using testing::Contains, testing::ElementsAre, testing::IsEmpty;

class Previews : public PartFolder {
protected:
    Previews() {
        CFI_set_default_directory(folder);
        UI_PREV_init_module();
        spacer = create_inch_part();
        CONTEXT_set_root_part(spacer);
        DSS_fit_view_percent(DSS_VIEW_ask_work_view(), 0.9);
    }
    std::vector<std::string> folders(const std::string& name = "spacer") const {
        std::vector<std::string> names;
        EXPECT_EQ(QAF_meta_ask_folders(file(name + ".prt"), &names), 0);
        return names;
    }
    // The share of the picture that is darker than the window.
    double covered(const std::string& name, const char* stored = "images/preview") const {
        UI_PREV_image_t* image = nullptr;
        EXPECT_EQ(UI_PREV_read_preview_image(file(name + ".prt").c_str(), stored, &image), 0);
        if (!image) return 0;
        EXPECT_EQ(std::pair(image->width, image->height), std::pair(247, 185));
        constexpr int count = 247 * 185;
        int dark = 0;
        for (int i = 0; i < count; ++i) dark += image->pixels[3 * i] < 220;
        UI_PREV_free_image(image);
        return 1.0 * dark / count;
    }
    tag_t spacer;
};

TEST_F(Previews, ASavedPartCarriesOneThatIsReadWithoutLoadingIt) {
    save_all();
    EXPECT_FALSE(PART_ask_modified(spacer));
    close_all();
    EXPECT_GT(covered("spacer"), 0.2);
    EXPECT_THAT(PART_ask_parts(), IsEmpty());

    UI_PREV_image_t* image = nullptr;
    ASSERT_EQ(QAF_write_data(file("spacer.prt"), "images/preview", "no picture"), 0);
    EXPECT_EQ(UI_PREV_read_preview_image(file("spacer.prt").c_str(), &image), UI_PREV_err_conversion_failed);
    ASSERT_EQ(QAF_delete_folder(file("spacer.prt"), "images/preview"), 0);
    EXPECT_EQ(UI_PREV_read_preview_image(file("spacer.prt").c_str(), &image), UI_PREV_err_no_preview);
    EXPECT_EQ(UI_PREV_read_preview_image(file("lost/a.prt").c_str(), &image), UI_PREV_err_unreachable);
}

TEST_F(Previews, AViewThatNobodyTouchedShowsTheWholePart) {
    const tag_t part = create("far");
    MODL_create_body(part, "Block", QDS::Zelt::block(1, {{5000, 0, 0}}, {900, 600, 400})->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    CONTEXT_set_root_part(part);
    ASSERT_EQ(PART_save(part), 0);
    EXPECT_GT(covered("far"), 0.2);
    EXPECT_LT(covered("far"), 0.8);
}

TEST_F(Previews, APartThatClosesUnsavedIsNotPaintedFirst) {
    const std::size_t before = QDS::Zelt::count_meshes();
    const tag_t part = create("new");
    MODL_create_body(part, "Block", QDS::Zelt::block(1, {}, {9, 6, 4})->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    CONTEXT_set_root_part(part);
    PART_close(part);
    EXPECT_EQ(QDS::Zelt::count_meshes(), before);
}

TEST_F(Previews, ANewPartGetsItsBeforeItLeavesTheScreenAndAComponentIsShownAlone) {
    const tag_t bracket = create_sample_part(), top = create("top");
    add(top, bracket, {{5000, 0, 0}});
    add(top, spacer);
    CONTEXT_set_root_part(top);
    EXPECT_THAT(folders(), ElementsAre("images/preview"));

    DSS_fit_view_percent(DSS_VIEW_ask_work_view(), 0.9);
    const DSS_view_s sight = DSS_VIEW_ask(DSS_VIEW_ask_work_view());
    const auto views = VIEW_ask_modeling_views_in_part(top), displayed = DSS_LYT_ask_views();
    save_all();
    EXPECT_GT(covered("bracket"), 0.3);
    EXPECT_EQ(DSS_VIEW_ask(DSS_VIEW_ask_work_view()), sight);
    EXPECT_EQ(VIEW_ask_modeling_views_in_part(top), views);
    EXPECT_EQ(DSS_LYT_ask_views(), displayed);
    EXPECT_THAT(DSS_DVC_GetWindows(), ElementsAre(DSS_DVC_main_window));
    EXPECT_FALSE(PART_ask_modified(top));
}

TEST_F(Previews, ANewPartGetsItsWhenTheUserGoesToAnotherPartsWindowUnlessItsDisplayIsBeingBuilt) {
    const int other = LAYUI_create_gfx_window(DSS_DVC_window_s{create("other")});
    for (const bool ready : {false, true}) {
        QDS::Display::StateApi::SetDisplayReady(spacer, ready);
        LAYUI_activate_graphics_window(DSS_DVC_main_window);
        LAYUI_activate_graphics_window(other);
        EXPECT_EQ(folders().size(), ready);
    }
    LAYUI_close_gfx_window(other);
}

TEST_F(Previews, TheLatestIsTheOneThatIsReadAndOfTwoAsLateTheFirst) {
    const std::pair<const char*, std::time_t> stamps[] = {{"images/drawings/A/preview", 1},
                                                          {"images/drawings/B/preview", 2},
                                                          {"images/model_views/Top", 3},
                                                          {"images/preview", 2}};
    for (const auto& [name, time] : stamps)
        PART_file_state(spacer).folders[std::string(PART_folder_prefix) + name] = {"", time};
    char* latest = nullptr;
    EXPECT_EQ(UI_PREV_most_recently_modified_preview_storage_path(file("spacer.prt").c_str(), &latest), 0);
    EXPECT_STREQ(latest, "images/drawings/B/preview");
    SM_free(latest);
}

TEST_F(Previews, SecretAndUnseenPartsGetNone) {
    UI_PREV_image_t* image = nullptr;
    const tag_t other = create("other");
    for (const tag_t unseen : {other, NULL_TAG})
        EXPECT_EQ(UI_PREV_create_part_image(unseen, &image), UI_PREV_err_part_not_visible);
    PART_facts(other).blocked = true;
    EXPECT_EQ(UI_PREV_create_part_image(spacer, &image), UI_PREV_err_blocked_object);
    PART_facts(spacer).encrypted = true;
    EXPECT_EQ(UI_PREV_create_part_image(spacer, &image), UI_PREV_err_part_encrypted);
    save_all();
    EXPECT_THAT(folders(), IsEmpty());
}

TEST_F(Previews, NoneIsTakenWhereTheWindowDoesNotShowTheModel) {
    PART_facts(spacer).plot_views = {DSS_VIEW_ask_work_view()};
    save_all();
    EXPECT_THAT(folders(), IsEmpty());
    PART_facts(spacer) = {};
    PART_facts(spacer).display_suppressed = true;
    EXP_create(spacer, "changed", "1");
    save_all();
    EXPECT_THAT(folders(), IsEmpty());
}

TEST_F(Previews, FollowTheSettingsAndGoWithWhatTheyShow) {
    const tag_t view = VIEW_create(spacer, "A/B", {}), sheet = DWG_create_drawing(spacer, "Sheet 1", 11, 8);
    PART_facts(spacer).view_previews = PART_view_previews_at_save;
    ASSERT_EQ(PART_save(spacer), 0);
    EXPECT_GT(covered("spacer", "images/model_views/A_B"), 0.2);
    DWG_display_drawing(sheet);
    ASSERT_EQ(PART_save(spacer), 0);
    EXPECT_THAT(folders(), Contains("images/drawings/Sheet 1/preview"));

    DWG_display_model();
    for (const tag_t object : {view, sheet}) OM_delete_object(TAG_ask_pointer_of_tag(object));
    PART_facts(spacer).view_previews = PART_view_previews_at_save;
    ASSERT_EQ(PART_save(spacer), 0);
    EXPECT_THAT(folders(), testing::Not(Contains(testing::ContainsRegex("A_B|drawings"))));
    PART_facts(spacer).view_previews = PART_no_view_previews;
    PART_facts(spacer).preview = PART_preview_kept;
    ASSERT_EQ(PART_save(spacer), 0);
    EXPECT_THAT(folders(), ElementsAre("images/preview"));
    PART_facts(spacer).preview = PART_no_preview;
    ASSERT_EQ(PART_save(spacer), 0);
    EXPECT_THAT(folders(), IsEmpty());
}

TEST_F(Previews, AViewsNameLeadsNeitherOutOfTheDirectoryNorToAnothersFile) {
    for (const char* name : {"../up", ".._up"}) VIEW_create(spacer, name, {});
    std::vector<tag_t> views;
    std::vector<QDS::UString> paths, names;
    UI_PREV_create_hires_model_view_previews(spacer, 40, 30, views, paths, names);
    EXPECT_THAT(names, testing::IsSupersetOf<QDS::UString>({".._up.jpg", ".._up_1.jpg"}));
    EXPECT_EQ(CFI_ask_file_exist(file(".._up_1.jpg")), 0);

    const tag_t other = create("other"), same_name = VIEW_create(other, "../up", {});
    EXPECT_EQ(UI_PREV_CreateModelViewPreview(same_name, 40, 30), file(".._up_2.jpg"));
    EXPECT_EQ(UI_PREV_CreateModelViewPreview(same_name, 40, 30), file(".._up_2.jpg"));
}

TEST(PreviewFit, ScalesByTheSmallerRatioAndCentres) {
    const struct {
        int width, height, fitted_width, margin_rows;
    } cases[] = {{200, 100, 247, 31}, {400, 300, 246, 0}, {5000, 1, 247, 92}};
    constexpr unsigned char white[] = {255, 255, 255};
    for (const auto& [width, height, fitted_width, margin_rows] : cases) {
        UI_PREV_pixel_data_s data{0, width, height, SM_alloc_array<unsigned char>(3 * width * height)};
        std::fill_n(data.pixels, 3 * width * height, 0);
        UI_PREV_fit_and_center_image(&data, 247, 185, white);
        EXPECT_EQ(std::pair(data.width, data.height), std::pair(fitted_width, 185));
        EXPECT_EQ(std::find(data.pixels, data.pixels + 3 * 246 * 185, 0) - data.pixels, 3 * 247 * margin_rows);
        SM_free(data.pixels);
    }
}

}  // namespace
