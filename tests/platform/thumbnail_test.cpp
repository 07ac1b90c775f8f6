// The palettes' panel and its thumbnail lists, told as stories of its user.
#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "pixelio/picture_files.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/menus/toolbar_control.h"
#include "widgetry/palettes/thumbnail_user.h"
#include "widgetry/session/evt.h"
#include "widgetry/windows/frame.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

class Thumbnails : public testing::Test {
protected:
    static inline std::vector<std::string> told;
    static inline TNL_tab_s* tab = nullptr;

    static void tell(const char* what, TNL_thumbnail_list_s* list, TNL_place_s place) {
        const UICOM_thumbnail_item_s* item = MT_ask_item_by_index(list, place);
        told.push_back(std::string(what) + " " + (item ? item->label : "the rest"));
    }
    static void show_menu(TNL_thumbnail_list_s* list, TNL_place_s place) {
        UICOM_thumbnail_popup_menu_s menu;
        for (const char* word : {"Copy", "Delete"})
            menu.item_list.push_back(
                std::make_unique<UICOM_thumbnail_popup_menu_item_s>(std::string("MD_") + word, word));
        menu.item_list[1]->flags = UICOM_menu_insensitive;
        if (const std::string command = MT_thumbnail_show_item_popup_menu(list, menu); !command.empty())
            tell(command.c_str(), list, place);
    }
    static void fill(void*) {
        auto* list = MT_create_thumbnail_list(
            tab, {.activate = [](auto* list, auto place) { tell("open", list, place); },
                  .toggle_pin =
                      [](auto* list, auto place) {
                          UICOM_thumbnail_item_s item = *MT_ask_item_by_index(list, place);
                          item.pin_state = item.pin_state == UICOM_pinned ? UICOM_unpinned : UICOM_pinned;
                          MT_update_item(list, item, place);
                      },
                  .popup_menu = show_menu});
        MT_thumbnail_enable_pin_support(list, true);
        MT_insert_group(list, {"my_group"});
        for (const char* name : {"M8 bolt", "M6 bolt", "Slot"})
            MT_insert_item(list, {.type = "Part", .label = name, .pin_state = UICOM_unpinned}, 0);
    }
    static std::string screen() { return UI_show().empty() ? "" : UI_show().back(); }

    void SetUp() override {
        told.clear();
        tab = MT_register_thumbnail_list({.url = "/bolts.pax", .title = "Bolts", .create_contents = fill});
    }
    void TearDown() override { MT_unregister_thumbnail_list(tab); }
};

// Two groups, as a palette would make them: what names a bolt, and the pinned ones.
struct CountingFilter {
    int asked = 0;
    TNL_filter_s make() {
        return {.start =
                    [](auto*) {
                        return std::vector<UICOM_thumbnail_group_s>{{"Pinned", "", "", true}, {"Bolts", "", "", true}};
                    },
                .classify = [this](auto*, const UICOM_thumbnail_item_s& item) -> std::optional<int> {
                    ++asked;
                    if (item.pin_state == UICOM_pinned) return 0;
                    return item.label.ends_with("bolt") ? std::optional(1) : std::nullopt;
                }};
    }
};

}  // namespace

TEST_F(Thumbnails, ATabIsFilledWhenItFirstComesToTheFront) {
    EXPECT_EQ(tab->list, nullptr);
    EXPECT_TRUE(UI_show().empty());
    UI_do("palette Bolts");
    EXPECT_EQ(screen(), "== Bolts ==\n    M8 bolt\n    M6 bolt\n    Slot\n  <Close>\n");
    UI_do("press Close");
    EXPECT_TRUE(UI_show().empty());
    EXPECT_NE(tab->list, nullptr);
}

TEST_F(Thumbnails, EntriesAreUsedByName) {
    UI_do("palette Bolts");
    UI_do("open \"M8 bolt\"");
    UI_do("popup M6 bolt Copy");
    UI_do("popup Bolts Copy");
    EXPECT_THAT(told, ElementsAre("open M8 bolt", "MD_Copy M6 bolt", "MD_Copy the rest"));
    EXPECT_THROW(UI_do("popup Slot Delete"), UI_refused);
    EXPECT_THROW(UI_do("open Screw"), UI_refused);
    MT_thumbnail_set_sensitivity(tab->list, false);
    EXPECT_THROW(UI_do("open Slot"), UI_refused);
    EXPECT_EQ(told.size(), 3u);
}

TEST_F(Thumbnails, AFilterAsksOnlyAboutWhatHasChanged) {
    UI_do("palette Bolts");
    CountingFilter filter;
    TNL_callbacks_s callbacks{.toggle_pin = [](auto* list, auto place) {
        UICOM_thumbnail_item_s item = *MT_ask_item_by_index(list, place);
        item.pin_state = UICOM_pinned;
        MT_update_item(list, item, place);
    }};
    callbacks.filter = filter.make();
    MT_set_thumbnail_list_callbacks(tab->list, callbacks);
    EXPECT_THAT(screen(), HasSubstr("==\n  Bolts\n    M8 bolt\n    M6 bolt\n  <"));
    EXPECT_THROW(UI_do("open Slot"), UI_refused);
    filter.asked = 0;
    UI_do("pin M6 bolt");
    EXPECT_THAT(screen(), HasSubstr("==\n  Pinned\n    M6 bolt  (pinned)\n  Bolts\n    M8 bolt\n  <"));
    EXPECT_EQ(filter.asked, 1);
}

TEST_F(Thumbnails, AFilterThatIsAppliedOnceLastsUntilTheReset) {
    UI_do("palette Bolts");
    CountingFilter filter;
    MT_thumbnail_apply_filter(tab->list, filter.make());
    EXPECT_THAT(screen(), Not(HasSubstr("Slot")));
    MT_thumbnail_list_reset(tab->list, true);
    EXPECT_THAT(screen(), HasSubstr("Slot"));
    MT_thumbnail_apply_filter(tab->list, filter.make());
    MT_insert_item(tab->list, {"Part", "Nut"}, 0, 1);
    EXPECT_THAT(screen(), HasSubstr("==\n    M8 bolt\n    Nut\n    M6 bolt\n    Slot\n"));
}

TEST_F(Thumbnails, AFilterThatFailsHidesNothing) {
    UI_do("palette Bolts");
    const TNL_filter_s filter{.start = [](auto*) { return std::vector<UICOM_thumbnail_group_s>{{"Custom Filter"}}; },
                              .classify = [](auto*, auto&) -> std::optional<int> { throw std::runtime_error("XML"); }};
    EXPECT_THROW(MT_thumbnail_apply_filter(tab->list, filter), std::runtime_error);
    EXPECT_THAT(screen(), HasSubstr("M8 bolt\n    M6 bolt\n    Slot\n"));
}

TEST_F(Thumbnails, OnlyRowsInSightAreShown) {
    UI_do("palette Bolts");
    for (int i = 0; i < 100; ++i) MT_insert_item(tab->list, {"Part", "Screw " + std::to_string(i)}, 0);
    EXPECT_THAT(screen(), HasSubstr("Screw 16\n    (rows 1 to 20 of 103)\n"));
    UI_do("scroll Bolts 1000");
    EXPECT_THAT(screen(), HasSubstr("==\n    Screw 80\n"));
}

TEST_F(Thumbnails, PicturesAreFittedAsTheirFlagsAllow) {
    using QDS::Pixelio::Image, QDS::Pixelio::Pixel;
    constexpr Pixel red{255, 0, 0}, white{255, 255, 255};
    const std::string folder = CFI_ask_temporary_directory(), file = folder + "/red.png", out = folder + "/bolts.png";
    ASSERT_EQ(CFI_replace_file(file, to_png(Image(10, 10, red)).value()), 0);
    UI_do("palette Bolts");
    MT_thumbnail_set_view_type(tab->list, UICOM_icons);  // of 32 pixels
    UICOM_thumbnail_item_s item{"Part", "Red"};
    for (const unsigned flags : {UICOM_shrink + 0U, UICOM_shrink + 0U + UICOM_stretch}) {
        item.images[UICOM_icons] = {file, flags};
        MT_thumbnail_list_reset_content(tab->list);
        MT_insert_item(tab->list, item, MT_insert_group(tab->list, {"my_group"}));
        UI_do("snapshot " + out);
        const auto picture = QDS::Pixelio::read_picture(out);
        ASSERT_TRUE(picture);
        EXPECT_EQ(picture->at(8 + 16, 8 + 16), red);
        EXPECT_EQ(picture->at(8 + 1, 8 + 1), flags & UICOM_stretch ? red : white);
        EXPECT_EQ(picture->at(8 + 32, 8 + 16), white);
    }
}

TEST_F(Thumbnails, ItsToolbarIsPartOfThePanel) {
    UI_do("palette Bolts");
    const int toolbar = MT_create_panel_toolbar(tab->list);
    MT_set_toolbar_vis(toolbar, true);
    const auto callback = [](MT_toolbar_control_s* control, const MT_toolbar_event_s* event) {
        if (event->event == MT_TOOLBAR_OPENS && !control->is_button && control->rows.empty()) control->offers = {"M8"};
        if (event->event == MT_TOOLBAR_CHANGED)
            told.push_back(control->label + " " + event->text + std::to_string(event->value));
    };
    const auto* filter =
        MT_register_toolbar_control({.name = "filter", .label = "Filter", .callback = callback, .toolbar = toolbar});
    auto* views = MT_register_toolbar_control({.name = "view",
                                               .label = "View Type",
                                               .callback = callback,
                                               .rows = {{"Previews"}, {"List"}, {"Icons"}},
                                               .toolbar = toolbar});
    const auto* reset = MT_register_toolbar_control(
        {.name = "reset", .label = "Reset", .callback = callback, .is_button = true, .toolbar = toolbar});
    UI_do("show");
    UI_do("set Filter M6");
    UI_do("set View Type Icons");
    UI_do("press Reset");
    EXPECT_THAT(told, ElementsAre("Filter M60", "View Type 2", "Reset 0"));
    views->chosen = 1;
    UI_do("show");
    EXPECT_THAT(screen(), HasSubstr("  Filter: M6  (offers M8)\n  View Type: Previews | [List] | Icons\n"));
    for (const auto* control : {filter, reset, const_cast<const MT_toolbar_control_s*>(views)})
        MT_unregister_toolbar_control(control);
    UI_do("show");
    EXPECT_THAT(screen(), Not(HasSubstr("Filter")));
    MT_hide_toolbar(toolbar);
}

TEST_F(Thumbnails, FillingTheViewTypesLeavesTheChosenOne) {
    const auto callback = [](MT_toolbar_control_s* control, const MT_toolbar_event_s* event) {
        if (event->event != MT_TOOLBAR_SHOW) return;
        control->rows = {{"Previews"}, {"List"}, {"Icons"}};
        control->chosen = 0;
    };
    tab->create_contents = nullptr;
    const int toolbar = MT_create_panel_toolbar(MT_create_thumbnail_list(tab, {}));
    MT_set_toolbar_vis(toolbar, true);
    const auto* views = MT_register_toolbar_control(
        {.name = "view", .label = "View Type", .callback = callback, .chosen = UICOM_icons, .toolbar = toolbar});
    UI_do("palette Bolts");
    EXPECT_THAT(screen(), HasSubstr("View Type: Previews | List | [Icons]"));
    UI_do("set View Type List");
    EXPECT_THAT(screen(), HasSubstr("View Type: Previews | [List] | Icons"));
    MT_unregister_toolbar_control(views);
    MT_hide_toolbar(toolbar);
}

TEST_F(Thumbnails, TabsStandInTheirOrderWhereTheyAreOffered) {
    static bool is_offered = true;
    TNL_tab_s* roles = MT_register_thumbnail_list(
        {.url = "/roles", .title = "Roles", .is_available = [](void*) { return is_offered; }});
    MT_create_thumbnail_list(roles, {});
    const auto first = [] { return MT_ask_thumbnail_tabs().front().title; };
    MT_thumbnail_reposition_tab(roles, true);
    EXPECT_EQ(first(), "Roles");
    MT_thumbnail_reposition_tab(roles, false);
    EXPECT_EQ(first(), "Bolts");
    UI_do("palette Roles");
    EXPECT_THAT(screen(), HasSubstr("== Roles =="));
    is_offered = false;
    UI_do("show");
    EXPECT_TRUE(UI_show().empty());
    EXPECT_THROW(UI_do("palette Roles"), UI_refused);
    MT_unregister_thumbnail_list(roles);
}

TEST_F(Thumbnails, AListMayStandInADialog) {
    const MT_items items{{MT_THUMBNAIL_LIST, "Templates"},
                         {MT_START_CB, [](DLG_cb_data_s* dialog, auto*) {
                              auto* list = MT_ask_thumbnail_list(dialog, 0);
                              EXPECT_EQ(MT_create_panel_toolbar(list), 0);
                              MT_set_thumbnail_list_callbacks(
                                  list, {.activate = [](auto* list, auto place) { tell("open", list, place); }});
                              MT_insert_item(list, {"Template", "Housing"}, MT_insert_group(list, {"my_group"}));
                          }}};
    UI_script user{{"New", {"open Housing", "press OK"}}};
    EXPECT_EQ(mtDialogExtended("", "New", items), MT_OK);
    EXPECT_THAT(told, ElementsAre("open Housing"));
}

TEST(WorkingIndicator, GoesOffWhenTheEventIsOver) {
    const int callback = EVT_add_event_cb([] { MT_set_working_indicator(true); });
    EVT_finish_event();
    EXPECT_FALSE(MT_is_working_indicator_on());
    EVT_remove_event_cb(callback);
}
