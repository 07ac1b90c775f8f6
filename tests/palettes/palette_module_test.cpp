#include "tests/palettes/palettes.h"
#include "tests/support/script.h"

using testing::ElementsAre;

namespace {

std::vector<std::string> asked;  // pages
bool is_visible = true;
int answer = 0;

int make(XERCES_DOM_ctx* palette, const char* page, const char* cached_file) {
    asked.push_back(std::string(page) + (cached_file && CFI_ask_file_exist(cached_file) == 0 ? " again" : ""));
    if (answer) return answer;
    return pvtbl_qdxml::parse_text(palette, "<Palette><Presentation name='Page " + std::string(page) + "'/></Palette>");
}

class PaletteModule : public Palettes {
protected:
    static void add(const char* id, PAL_dynamic_interaction_type_t type = PAL_DI_ALWAYS) {
        PAL_window_data_s data;
        PAL_init_dynamic_module_data(&data, id);
        if (type == PAL_DI_IFVISIBLE) data.tab_visibility_cb = [] { return is_visible; };
        PAL_register_dynamic_palette_module(&data, type, make);
    }
};

TEST_F(PaletteModule, MakesItsPagesWhenTheyAreOpened) {
    add("Slots"), add("Slots2"), add("12345678901234567890");
    EXPECT_THROW(add("Slots"), QDS::Error::Exception);
    EXPECT_THROW(add("123456789012345678901"), QDS::Error::Exception);
    PAL__window_info_s* window = PAL_create_dynamic_window("Slots", "wide");
    EXPECT_EQ(PAL_open_palette_file("QD/Slots:wide"), nullptr) << "it is open";
    EXPECT_EQ(PAL_create_dynamic_window("Slots", "wide"), window);
    EXPECT_TRUE(PAL_open_palette_file("QD/Slots2:"));
    EXPECT_THAT(asked, ElementsAre("wide", "wide", ""));
    EXPECT_THAT(tabs(), ElementsAre("Page wide", "Page "));
    EXPECT_FALSE(PAL_create_dynamic_window("None", "wide"));
    for (const char* address : {"QD/None:wide", "QD/Slots", "qd/Slots:wide"})
        EXPECT_FALSE(PAL_open_palette_file(address)) << address;
    EXPECT_THAT(ERROR_ask_log(), testing::Contains("PAL::OPEN - Cannot open dynamic palette QD/Slots"));
    EXPECT_FALSE(PAL_close_palette_file("QD/Slots:wide"));
}

TEST_F(PaletteModule, MayHaveItsCachedPageReadAgain) {
    add("Slots");
    PAL__window_info_s* window = PAL_create_dynamic_window("Slots", "wide");
    answer = -1;
    EXPECT_TRUE(PAL_reload_window(window));
    EXPECT_THAT(asked, ElementsAre("wide", "wide again"));
    EXPECT_THROW(PAL_create_dynamic_window("Slots", "deep"), QDS::Error::Exception) << "it has none";

    // A refresh asks for a new page, and keeps the old one for the next time when there is none.
    answer = 5;
    UI_script user{{"Refresh", {"press OK"}}};
    EXPECT_EQ(PAL_create_dynamic_window("Slots", "wide"), window);
    EXPECT_THAT(tabs(), ElementsAre("Page wide"));
    answer = -1;
    EXPECT_TRUE(PAL_reload_window(window));
    EXPECT_THAT(asked, ElementsAre("wide", "wide again", "deep", "wide", "wide again"));
}

TEST_F(PaletteModule, WaitsUntilItsTabIsVisible) {
    is_visible = false;
    add("Slots", PAL_DI_IFVISIBLE);
    PAL__window_info_s* window = PAL_create_dynamic_window("Slots", "wide");
    EXPECT_FALSE(PAL_reload_window(window));
    EXPECT_THAT(tabs(), ElementsAre());
    EXPECT_THAT(asked, ElementsAre());
    is_visible = true;
    tabs();
    EXPECT_THAT(tabs(), ElementsAre("Page wide"));
    EXPECT_THAT(asked, ElementsAre("wide"));
}

}  // namespace
