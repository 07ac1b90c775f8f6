// The popup menus of palettes offer what their windows, their classes and the present moment allow.
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/palette_menu.h"
#include "tests/palettes/palettes.h"
#include "tests/support/script.h"
#include "widgetry/menus/mb.h"

using testing::ElementsAre;

namespace {

std::vector<std::string> chosen;

class PalettePopup : public Palettes {
protected:
    static void add(const char* name, const std::function<void(PAL_entry_class_data_s&)>& change) {
        PAL_entry_class_data_s data;
        PAL_init_entry_class_data(&data, name, [](auto*, tag_t, double*, tag_t) { return true; });
        change(data);
        PAL_register_entry_class(&data);
    }
    static std::string replace(std::string text, const std::string& from, const std::string& to) {
        for (std::size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
            text.replace(at, from.size(), to);
        return text;
    }
    // The menu on one line.
    static std::string menu(const std::string& of) {
        UI_take_answers();
        UI_do("popup " + of);
        return replace(replace(replace(UI_take_answers(), "  ", ""), "\n", "|"), "|--|", " - ");
    }
    static std::string all_of_menu(const std::string& of) { return replace(menu(of), "(not now)", ""); }
    PAL__window_info_s* open(const std::function<void(PAL_window_data_s&)>& change = [](auto&) {}) const {
        const std::string file =
            write("bolts", "name='Bolts'",
                  "<PaletteEntry id='a'><Presentation name='a'/><ObjectData class='Slot'/></PaletteEntry>");
        PAL_window_data_s data;
        PAL_init_window_data(&data, file.c_str());
        change(data);
        PAL__window_info_s* window = PAL_create_window(&data);
        PAL_activate_window(window);
        return window;
    }
};

TEST_F(PalettePopup, OffersWhatTheWindowPermits) {
    add("Slot", [](auto& data) { data.apply_label = "Cut a Slot"; });
    PAL__window_info_s* window = open();
    const struct {
        unsigned type;
        const char *entry, *window;
    } cases[] = {
        {PAL_writable_file, "Cut a Slot - Cut|Copy - Delete - Edit|",
         "Paste - New Palette|Open|Close|Refresh - Save As... - Customize... - View|[x] "
         "Previews|List|Icons|Tiles|Thumbnails|Properties|"},
        {PAL_read_only_file, "Cut a Slot - Copy|",
         "New Palette|Open|Close|Refresh - Save As... - Customize... - View|[x] "
         "Previews|List|Icons|Tiles|Thumbnails|"},
        {PAL_has_standard_menus | PAL_may_delete, "Cut a Slot - Delete|",
         "New Palette|Open - Customize... - View|[x] Previews|List|Icons|Tiles|Thumbnails|"},
    };
    for (const auto& [type, on_entry, on_window] : cases) {
        PAL_set_window_type(window, static_cast<int>(type));
        EXPECT_EQ(all_of_menu("a"), on_entry);
        EXPECT_EQ(all_of_menu("Bolts"), on_window);
    }
    smUIenterState(MB_ask_main_menubar(), 249);
    EXPECT_EQ(menu("a"), "Cut a Slot(not now) - Delete(not now)|");
    smUIexitState(MB_ask_main_menubar(), 249);
}

TEST_F(PalettePopup, SortsNewEntriesByTheirCategories) {
    const std::pair<const char*, const char*> classes[] = {
        {"Plain", nullptr}, {"Bolt", "B"}, {"Arm", "A"}, {"Nut", "B"}};
    for (const auto& [name, category] : classes)
        add(name, [&](auto& data) {
            data.category = category;
            data.flags |= PAL_class_offered;
        });
    add("Barred", [](auto& data) { data.flags = PAL_class_offered | PAL_class_barred; });
    add("Other", [](auto&) {});
    open();
    EXPECT_THAT(menu("Bolts"), testing::StartsWith("New Entry|Arm - Bolt|Nut - Plain|Paste"));
}

TEST_F(PalettePopup, HasItemsOfTheClassAndOfTheWindow) {
    add("Slot", [](auto& data) {
        data.popup_menu = [](unsigned, void* menu, XERCES_DOM_node*) {
            for (const char* name : {"Widen", "Deepen"})
                PAL_insert_menu_item(static_cast<UICOM_thumbnail_popup_menu_s*>(menu),
                                     PAL_create_menu_item(name, name, nullptr, 0, 0), -1);
            return true;
        };
        data.popup_command = [](const char* command, XERCES_DOM_node* entry, const char* folder) {
            chosen.push_back(command + std::string(" ") + pvtbl_qdxml::ask_attribute(entry, "id") + " in " + folder);
            return true;
        };
    });
    static bool shown = true;
    PAL__window_info_s* window = open([](auto& data) {
        data.popup_menu_cb = [](int kind, UICOM_thumbnail_popup_menu_s** menu, XERCES_DOM_node*) {
            PAL_insert_menu_item(*menu, PAL_create_menu_item("Sort", kind ? "Sort All" : "Sort", nullptr, 0, 0), -1);
            return shown;
        };
        data.command_cb = [](const char* command, XERCES_DOM_node* entry, const char*) {
            chosen.push_back(command + std::string(entry ? " entry" : " window"));
        };
    });
    EXPECT_THAT(menu("a"), testing::StartsWith("Apply|Widen|Sort|Deepen - "));
    EXPECT_THAT(menu("Bolts"), testing::HasSubstr(" - Sort All - New Palette|"));
    for (const char* words : {"a Deepen", "a Sort", "Bolts Sort All"}) UI_do(std::string("popup ") + words);
    EXPECT_THAT(chosen, ElementsAre("Deepen a in " + folder, "Sort entry", "Sort window"));
    PAL_set_window_type(window, 0);
    EXPECT_EQ(menu("a"), "Sort|");
    shown = false;
    EXPECT_THROW(menu("a"), UI_refused);
}

}  // namespace
