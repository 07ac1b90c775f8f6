#include "qdutilsint/palettes/palette_menu.h"

#include <gmock/gmock.h>

#include "tests/support/script.h"

namespace {

class PaletteMenu : public testing::Test {
protected:
    static int add(UICOM_thumbnail_popup_menu_s* to, const char* name, int type = UICOM_menu_command, int index = -1) {
        return PAL_insert_menu_item(to, PAL_create_menu_item(name, name, nullptr, type, 0), index);
    }
    std::string told() const {
        std::string text;
        for (const auto& item : menu->item_list)
            text += (item->flags ? "-" : "") + item->command + (item->subitems ? "(" : " ") +
                    (item->subitems ? item->subitems->item_list[0]->command + ") " : "");
        return text;
    }
    const std::unique_ptr<UICOM_thumbnail_popup_menu_s> menu{PAL_create_empty_menu()};
};

TEST_F(PaletteMenu, IsFilledByPlaceAndSearchedAtEveryLevel) {
    EXPECT_EQ(add(menu.get(), "copy"), 0);
    EXPECT_EQ(add(menu.get(), "view", UICOM_menu_cascade), 1);
    EXPECT_EQ(add(menu.get(), "cut", UICOM_menu_command, 2), 2);
    EXPECT_EQ(add(menu.get(), "paste", UICOM_menu_command, 0), 0);
    const std::unique_ptr<UICOM_thumbnail_popup_menu_item_s> kept(PAL_create_menu_item("a", "a", "a", 0, 0));
    EXPECT_EQ(PAL_insert_menu_item(menu.get(), kept.get(), 5), -1);
    EXPECT_EQ(PAL_insert_menu_separator(menu.get(), 5), -1);

    std::unique_ptr<UICOM_thumbnail_popup_menu_s> inner(PAL_create_empty_menu());
    add(inner.get(), "tiles"), add(inner.get(), "copy");
    EXPECT_FALSE(PAL_add_sub_menu(menu.get(), "cut", inner.get()));
    EXPECT_FALSE(PAL_add_sub_menu(menu.get(), "none", inner.get()));
    EXPECT_TRUE(PAL_add_sub_menu(menu.get(), "view", inner.release()));
    EXPECT_EQ(told(), "paste copy view(tiles) cut ");

    EXPECT_EQ(PAL_set_menu_item_sensitivity_by_command_name(menu.get(), "copy", false), 2);
    EXPECT_EQ(PAL_set_menu_item_sensitivity_by_command_name(menu.get(), "Copy", false), 0);
    EXPECT_EQ(told(), "paste -copy view(tiles) cut ");
    EXPECT_EQ(PAL_remove_menu_item_by_command_name(menu.get(), "copy"), 2);
    EXPECT_EQ(told(), "paste view(tiles) cut ");
    EXPECT_EQ(PAL_insert_menu_separator(menu.get(), 1), 1);
    EXPECT_EQ(PAL_remove_menu_item_by_command_name(menu.get(), ""), 0) << "it has no name, but it stays";
    PAL_free_menu(menu.get());
    EXPECT_EQ(add(menu.get(), "again"), 0);
}

}  // namespace
