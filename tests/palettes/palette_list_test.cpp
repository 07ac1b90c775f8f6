// What a palette's list shows of its entries.
#include <algorithm>

#include "corebase/sm.h"
#include "modelstore/part.h"
#include "modelstore/part_file.h"
#include "modelstore/qaf.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/palette_file.h"
#include "tests/palettes/palettes.h"
#include "tests/support/script.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/mt_dialog.h"
#include "widgetry/palettes/thumbnail_internal.h"
#include "widgetry/palettes/tool_window.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

std::string entry(const std::string& name, const std::string& inside = "", const std::string& attributes = "") {
    return "<PaletteEntry id='" + name + "' " + attributes + "><Presentation name='" + name + "'>" + inside +
           "</Presentation><ObjectData class='Slot'/></PaletteEntry>";
}

class PaletteList : public Palettes {
protected:
    PAL__window_info_s* open(const std::string& entries, const std::function<void(PAL_window_data_s&)>& change = {}) {
        const std::string file = write("bolts", "name='Bolts'", entries);
        PAL_window_data_s data;
        PAL_init_window_data(&data, file.c_str());
        if (change) change(data);
        PAL__window_info_s* window = PAL_create_window(&data);
        PAL_activate_window(window);
        list = MT_ask_active_thumbnail_tab()->list;
        return window;
    }
    const UICOM_thumbnail_item_s& item(int number) const { return *MT_ask_item_by_index(list, {0, number}); }
    std::string at_home(std::string name) const {  // as palettes write it
        std::ranges::replace(name = folder + "/" + name, '/', '\\');
        return name;
    }
    static std::string screen() { return UI_show().empty() ? "" : UI_show().back(); }
    TNL_thumbnail_list_s* list = nullptr;
};

TEST_F(PaletteList, NamesItsEntriesAndTheirClasses) {
    PAL_entry_class_data_s data;
    PAL_init_entry_class_data(&data, "Slot", nullptr);
    data.display_name = "##12Slot";
    PAL_register_entry_class(&data);
    const auto recorded = [](const std::string& inner) {
        return "<PaletteEntry><Presentation name='a' pinState='2'/><ObjectData class='QDHistory'><ObjectData class='" +
               inner + "'/></ObjectData></PaletteEntry>";
    };
    open(entry("##7Wide") + entry("##7Wide", "", "translate='true'") + recorded("Inferred") + recorded("Slot") +
         recorded("Rib") + recorded("") + "<PaletteEntry><ObjectData class='Slot'/></PaletteEntry>" +
         "<PaletteEntry><Presentation name='no class' pinState='5'/><ObjectData/></PaletteEntry>");
    std::vector<std::string> texts;
    for (int i = 0; i < MT_thumbnail_ask_item_count(list, 0); ++i)
        texts.push_back(item(i).type + ": " + item(i).label + " " + std::to_string(item(i).pin_state));
    EXPECT_THAT(texts,
                ElementsAre("Slot: ##7Wide 0", "Slot: Wide 0", ": a 2", "Slot: a 2", "Rib: a 2", "QDHistory: a 2"));
}

TEST_F(PaletteList, FindsPicturesAndFillsInTheMissingOnes) {
    open(entry("preview", "<PreviewImage location='../a.png' shrink='no'/>") +
         entry("icon", "<SmallIcon location='/s.png'/><Icon location='i.png' stretch='no' transparent='yes'/>",
               "pathRoot='/other'") +
         entry("travelling", "<Tile location='t.png'/><Icon location='i.png' transferable='no'/>",
               "pathRoot='/other' transferable='all_yes'") +
         entry("marked", "<Tile location='t.png' transferable='yes'/>", "pathRoot='/other'"));
    const auto all = [&](int number) {
        std::vector<std::string> images;
        for (const auto& [location, flags] : item(number).images)
            images.push_back(location + " " + std::to_string(flags));
        return images;
    };
    std::string above = CFI_split_filespec(folder).directory + "/a.png";
    std::ranges::replace(above, '/', '\\');
    EXPECT_THAT(all(0), ElementsAre(above + " 2", " 6", above + " 4", above + " 4", above + " 2"));
    EXPECT_THAT(all(1), ElementsAre("\\other\\i.png 5", "/s.png 6", "\\other\\i.png 5", "\\other\\i.png 5",
                                    "\\other\\i.png 5"));
    EXPECT_THAT(all(2), ElementsAre(at_home("t.png") + " 4", " 6", "\\other\\i.png 6", at_home("t.png") + " 6",
                                    at_home("t.png") + " 4"));
    EXPECT_EQ(item(3).images[PAL_tiles].location, at_home("t.png"));
}

TEST_F(PaletteList, IsFilteredByAPartOfTheName) {
    PAL__window_info_s* window = open(entry("M8 bolt") + entry("Bolt M9") + entry("M8 nut"));
    UI_do("set Filter bolt");
    EXPECT_THAT(screen(), AllOf(HasSubstr("offers bolt"), HasSubstr("    M8 bolt\n  <Close>")));
    UI_do("set Filter \"\"");
    EXPECT_THAT(screen(), AllOf(HasSubstr("Filter: bolt"), HasSubstr("    M8 bolt\n  <Close>"))) << "still in force";
    UI_do("press Reset");
    EXPECT_THAT(screen(), AllOf(HasSubstr("Filter:   (offers bolt)"), HasSubstr("M8 bolt\n    Bolt M9\n    M8 nut\n")));
    UI_do("set Filter nut");
    EXPECT_TRUE(PAL_reload_window(window));
    UI_do("show");
    EXPECT_THAT(screen(), AllOf(HasSubstr("Filter:   (offers nut | bolt)"), HasSubstr("Bolt M9")));
    UI_do("set Filter \"\"");
    EXPECT_THAT(screen(), AllOf(HasSubstr("Filter:   (offers nut | bolt)"), HasSubstr("Bolt M9")))
        << "none is in force";
}

// Pinned entries, and the others; what is hidden stands in neither.
bool sort(UICOM_thumbnail_filter_action_t action, PAL__window_info_s* window, UICOM_thumbnail_group_s*** groups,
          int* count, int*, XERCES_DOM_node* entry, int* group) {
    if (action == UICOM_filter_start) {
        *count = 2;
        *groups = SM_alloc_array<UICOM_thumbnail_group_s*>(2);
        (*groups)[0] = PAL_allocate_group(window, "Pinned");
        (*groups)[1] = PAL_allocate_group(window, "Others");
        for (int i = 0; i < 2; ++i) (*groups)[i]->has_title = true;
        return true;
    }
    *group = PAL_ask_entry_pin_state(entry) == 2 ? 0 : 1;
    return std::string(pvtbl_qdxml::ask_attribute(entry, "id")) != "hidden";
}

TEST_F(PaletteList, MayBringItsOwnGroups) {
    const std::string entries =
        entry("a") + "<PaletteEntry><Presentation name='b' pinState='2'/><ObjectData class='Slot'/></PaletteEntry>" +
        entry("hidden");
    const std::string sorted = "  Pinned\n    b\n  Others\n    a\n  <Close>";
    PAL__window_info_s* window = open(entries);
    PAL_set_window_filter(window, sort);
    EXPECT_THAT(screen(), HasSubstr(sorted));
    PAL_reset_window(window);
    EXPECT_THAT(screen(), HasSubstr("    a\n    b\n    hidden\n"));
    PAL_close_window(window);
    open(entries, [](auto& data) { data.list_filter_cb = sort; });
    EXPECT_THAT(screen(), HasSubstr(sorted));
}

TEST_F(PaletteList, OffersTheViewsThatItsWindowAllows) {
    PAL__window_info_s* window =
        open(entry("a"), [](auto& data) { data.allowed_views = 1 << PAL_list | 1 << PAL_tiles; });
    EXPECT_THAT(screen(), HasSubstr("View Type: List | [Tiles]\n"));
    UI_do("set View Type List");
    EXPECT_EQ(MT_thumbnail_ask_view_type(list), UICOM_list);
    EXPECT_EQ(PAL_set_current_window_view(window, PAL_tiles), PAL_list);
    EXPECT_THAT(screen(), HasSubstr("a (Slot)"));
    PAL_close_window(window);
    open(entry("a"), [](auto& data) { data.toolbar_flags = 0; });
    EXPECT_EQ(screen(), "== Bolts ==\n    a\n  <Close>\n");
}

TEST_F(PaletteList, MayStandInADialog) {
    static std::vector<std::string> used;
    PAL_entry_class_data_s slot;
    PAL_init_entry_class_data(&slot, "Slot", [](XERCES_DOM_node* data, tag_t, double*, tag_t) {
        used.push_back(pvtbl_qdxml::ask_attribute(data, "class"));
        return true;
    });
    PAL_register_entry_class(&slot);
    const std::string file = write("bolts", "name='Bolts'", entry("M8 bolt"));
    PAL__window_info_s* window = nullptr;
    const auto open = [&](DLG_cb_data_s* dialog, auto*) {
        PAL_window_data_s data;
        PAL_init_window_data(&data, file.c_str());
        data.dialog = dialog;
        data.thumbnail_item = 0;
        window = PAL_create_window(&data);
    };
    const MT_items items{{MT_THUMBNAIL_LIST, "Templates"}, {MT_START_CB, open}, {MT_DESTROY_CB, [&](auto*, auto*) {
                                                                                     PAL_close_window(window);
                                                                                 }}};
    UI_script user{{"New", {"open M8 bolt", "press OK"}}};
    EXPECT_EQ(mtDialogExtended("", "New", items), MT_OK);
    EXPECT_THAT(used, ElementsAre("Slot"));
    EXPECT_THAT(tabs(), ElementsAre());
}

struct Nobody final : QDS::UITools::Services::ToolWindow::IAccessClient {
    bool IsAccessible(const std::string&) override { return false; }
};

TEST_F(PaletteList, IsInertWhereItMayNotBeUsed) {
    Nobody nobody;
    auto* controller = QDS::UITools::Services::ToolWindow::AccessController::GetInstance();
    controller->SetClient(&nobody);
    open(entry("a"));
    EXPECT_THROW(UI_do("open a"), UI_refused);
    controller->SetClient(nullptr);
}

std::vector<std::string> pinned;

TEST_F(PaletteList, TellsOfItsPins) {
    const std::string pin =
        "<PaletteEntry id='a'><Presentation name='a' pinState='1'/><ObjectData class='Slot'/></PaletteEntry>";
    open(pin, [](auto& data) {
        data.window_type |= PAL_has_pins;
        data.pin_cb = [](XERCES_DOM_node* entry, int state) {
            pinned.push_back(pvtbl_qdxml::ask_attribute(entry, "id") + std::to_string(state));
            return true;
        };
    });
    UI_do("pin a");
    UI_do("pin a");
    EXPECT_THAT(pinned, ElementsAre("a2", "a1"));
}

TEST_F(PaletteList, ShowsThePreviewOfAPart) {
    open("");
    const std::string file = folder + "/bolt.prt";
    const auto preview = [&](const std::string& name) {
        return list->callbacks.load_preview(list, name).value_or("none");
    };
    ASSERT_EQ(PART_save(PART_create("bolt", file.c_str(), PART_metric)), 0);
    for (const char* folder : {"images/model_views/top", "images/drafting/images/A"})
        ASSERT_EQ(QAF_write_data(file, folder, folder), 0);
    EXPECT_EQ(preview(file), "none");
    for (const char* folder : {"images/drawings/A/preview", "images/z", "images/preview"})
        ASSERT_EQ(QAF_write_data(file, folder, folder), 0);
    EXPECT_EQ(preview(file), "images/preview") << "one save has written all";
    EXPECT_EQ(preview(folder + "/nut.prt"), "none");
    EXPECT_EQ(preview(folder + "/bolts.pax"), "none");
}

TEST_F(PaletteList, AsksTheDataManagementOnceForEachPart) {
    RTENV_set_qdmanager_active(true);
    const std::string file = "@DB/0042/A";
    const auto preview = [&] {
        list->callbacks.announce_file(list, file);
        return list->callbacks.load_preview(list, file).value_or("none");
    };
    PAL__window_info_s* window = open("");
    EXPECT_EQ(preview(), "none");
    ASSERT_EQ(PART_save(PART_create("bolt", file.c_str(), PART_metric)), 0);
    ASSERT_EQ(QAF_write_data(file, "images/preview", "picture"), 0);
    EXPECT_EQ(preview(), "none") << "until the palette is opened again";
    PAL_close_window(window);
    open("");
    EXPECT_EQ(preview(), "picture");
    RTENV_set_qdmanager_active(false);
}

}  // namespace
