// The user changes an entry: its name, its pictures, and what its class offers.
#include "qdutilsint/palettes/edited_table.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/palette_file.h"
#include "tests/palettes/palettes.h"
#include "tests/support/script.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

TEST(EditedTable, KeepsItsItemsInOrder) {
    const std::unique_ptr<PAL_edited_table_s> table(PAL_create_empty_edited_table());
    const auto add = [](PAL_edited_table_s* to, const char* name, PAL_edited_item_type_t type, int index) {
        std::unique_ptr<PAL_edited_item_s> item(PAL_create_edited_item(name, nullptr, type));
        const int place = PAL_insert_edited_item(to, item.get(), index);
        if (place >= 0) item.release();  // NOLINT: the table has it
        return place;
    };
    EXPECT_EQ(add(table.get(), "A", PAL_EIT_SUB_TABLE, -1), 0);
    EXPECT_EQ(add(table.get(), "file", PAL_EIT_FILE_STRING, 0), 0);
    EXPECT_EQ(add(table.get(), "last", PAL_EIT_REAL, 2), 2);
    EXPECT_EQ(add(table.get(), "beyond", PAL_EIT_REAL, 4), -1);
    EXPECT_EQ(table->item_list.at(1)->name, "A");

    std::unique_ptr<PAL_edited_table_s> inner(PAL_create_empty_edited_table());
    add(inner.get(), "A", PAL_EIT_STRING, -1);
    EXPECT_FALSE(PAL_add_edited_sub_table(table.get(), "file", inner.get()));
    EXPECT_FALSE(PAL_add_edited_sub_table(table.get(), "none", inner.get()));
    EXPECT_TRUE(PAL_add_edited_sub_table(table.get(), "A", inner.get()));
    EXPECT_EQ(PAL_find_edited_item_by_name(table.get(), "A"), inner.release()->item_list[0].get());  // not the group
    EXPECT_EQ(PAL_find_edited_item_by_name(table.get(), "none"), nullptr);
}

class EditEntry : public Palettes {
protected:
    EditEntry() {
        PAL_entry_class_data_s data;
        PAL_init_entry_class_data(&data, "Slot", nullptr);
        data.edit_data = [](void* table, XERCES_DOM_node* object_data, const char*) {
            PAL_edited_item_s* group = PAL_create_edited_item("size", "Size", PAL_EIT_SUB_TABLE);
            PAL_edited_item_s* depth = PAL_create_edited_item("depth", "Depth", PAL_EIT_INTEGER);
            pvtbl_qdxml::ask_attribute(object_data, "depth", &depth->integer);
            group->sub_table = std::make_unique<PAL_edited_table_s>();
            PAL_insert_edited_item(group->sub_table.get(), depth, -1);
            return PAL_insert_edited_item(static_cast<PAL_edited_table_s*>(table), group, -1) == 0;
        };
        data.apply_edit_data = [](void* table, XERCES_DOM_ctx*, XERCES_DOM_node* object_data, const char*) {
            const auto* depth = PAL_find_edited_item_by_name(static_cast<PAL_edited_table_s*>(table), "depth");
            pvtbl_qdxml::set_attribute(object_data, "depth", depth->integer);
            return true;
        };
        PAL_register_entry_class(&data);
        PAL_init_entry_class_data(&data, "Own", nullptr);
        data.flags = PAL_class_edits;
        data.edit = [](XERCES_DOM_ctx*, XERCES_DOM_node* entry, const char*) {
            pvtbl_qdxml::set_attribute(PAL_ask_entry_presentation(entry), "name", "done");
            if (meanwhile) meanwhile();
            return true;
        };
        PAL_register_entry_class(&data);
    }
    inline static std::function<void()> meanwhile;
    std::string open(const std::string& entry_class, const std::string& images = "") const {
        std::string file =
            write("bolts", "name='Bolts'",
                  "<PaletteEntry id='a'><Presentation name='slot'>" + images + "</Presentation><ObjectData class='" +
                      entry_class + "' depth='3'/></PaletteEntry>");
        PAL_activate_window(PAL_open_palette_file(file.c_str()));
        return file;
    }
    static std::string read(const std::string& file) {
        std::string text;
        return CFI_read_file(file, &text) == 0 ? text : "none";
    }
};

TEST_F(EditEntry, StoresNamePicturesAndTheClassesValues) {
    const std::string file = open("Slot",
                                  "<PreviewImage location='a.png' stretch='no' type='X'/><Icon location='b.png'/>"
                                  "<Tile location='c.png' transferable='yes'/>");
    UI_script user{
        {"Edit Entry", {"set Name ", "press OK"}},
        {"Edit Entry", {"press OK"}},  // the name is missing
        {"Edit Entry",
         {"set Name groove", "set View Icons", "set Location ", "set View List", "set Location d.png", "set Shrink on",
          "set Transferable No", "expand Size", "select Depth", "set Depth 5", "press OK"}}};
    UI_do("popup slot Edit");
    EXPECT_THAT(read(file), AllOf(HasSubstr(R"(<Presentation name="groove">)"), HasSubstr(R"(depth="5")"),
                                  HasSubstr(R"(<PreviewImage location="a.png" stretch="no" type="X" />)"),
                                  Not(HasSubstr("<Icon")), HasSubstr(R"(<Tile location="c.png" transferable="yes" />)"),
                                  HasSubstr(R"(<SmallIcon location="d.png" stretch="no" transferable="no" />)")));
}

TEST_F(EditEntry, KeepsTheUsersEntryWhereAnotherSessionHasDeletedIt) {
    const std::string file = open("Slot");
    const auto replace = [&] { write("bolts", "name='Bolts'"); };  // by another session
    UI_script user{{"Edit Entry", {replace, "set Name groove", "press Apply"}},
                   {"Edit Entry", {"press OK"}},  // it is a new one now
                   {"Edit Entry", {"set Name hole", "press OK"}}};
    UI_do("popup slot Edit");
    EXPECT_THAT(read(file), AllOf(HasSubstr("hole"), Not(HasSubstr("groove"))));
}

TEST_F(EditEntry, NamesAnEntryThatHasNoPresentationAnyMore) {
    const std::string file = open("Slot");
    const auto replace = [&] {  // by another session
        write("bolts", "name='Bolts'", "<PaletteEntry id='a'><ObjectData class='Slot'/></PaletteEntry>");
    };
    UI_script user{{"Edit Entry", {replace, "set Name groove", "press OK"}}};
    UI_do("popup slot Edit");
    EXPECT_THAT(read(file), HasSubstr(R"(<Presentation name="groove")"));
    EXPECT_THAT(UI_show().back(), HasSubstr("groove"));
}

TEST_F(EditEntry, WritesNothingWithoutAChange) {
    const std::string file = open("Slot"), before = read(file);
    UI_script user{{"Edit Entry", {"press OK"}}};
    UI_do("popup slot Edit");
    EXPECT_EQ(read(file), before);
}

TEST_F(EditEntry, ChangesNoOtherEntryThatHasItsId) {
    const std::string file = open("Slot");
    const std::string other =
        "<PaletteEntry id='a'><Presentation name='nut'/><ObjectData class='Slot'/></PaletteEntry>";
    const auto replace = [&] { write("bolts", "name='Bolts'", other); };  // by another session
    UI_script user{{"Edit Entry", {replace, "set Name groove", "press OK"}}, {"Edit Entry", {"press OK"}}};
    UI_do("popup slot Edit");
    EXPECT_THAT(read(file), AllOf(HasSubstr("nut"), HasSubstr("groove")));
}

TEST_F(EditEntry, KeepsWhatAnotherSessionHasChangedMeanwhile) {
    const std::string file = open("Slot", "<Icon location='b.png'/>");
    const auto change = [this](const std::string& name, const std::string& icon, const std::string& depth) {
        return [=, this] {
            write("bolts", "name='Bolts'",
                  "<PaletteEntry id='a'><Presentation name='" + name + "'><Icon location='" + icon +
                      "'/></Presentation><ObjectData class='Slot' depth='" + depth + "'/></PaletteEntry>");
        };
    };
    UI_script user{
        {"Edit Entry",
         {change("theirs", "c.png", "3"), "expand Size", "select Depth", "set Depth 5", "press Apply",
          [&] { EXPECT_THAT(read(file), AllOf(HasSubstr("theirs"), HasSubstr("c.png"), HasSubstr("\"5\""))); },
          change("slot", "d.png", "7"), "set Name groove", "press OK"}}};
    UI_do("popup slot Edit");
    EXPECT_THAT(read(file), AllOf(HasSubstr("groove"), HasSubstr("d.png"), HasSubstr("\"7\"")));
}

TEST_F(EditEntry, StaysOpenWhenItCannotBeStored) {
    const std::string file = open("Slot");
    const auto lose_folder = [this] { std::filesystem::rename(folder, folder + " away"); };
    UI_script user{{"Edit Entry", {lose_folder, "set Name groove", "press OK"}},
                   {"Edit Entry", {"press OK"}},  // why not
                   {"Edit Entry", {"press Cancel"}}};
    UI_do("popup slot Edit");
    EXPECT_THAT(UI_show().back(), HasSubstr("    slot\n")) << "as it is stored";
    std::filesystem::rename(folder + " away", folder);
    EXPECT_THAT(read(file), HasSubstr("slot"));
}

TEST_F(EditEntry, IsTheClassesBusinessWhereItSaysSo) {
    const std::string file = open("Own");
    UI_do("popup slot Edit");
    EXPECT_THAT(read(file), HasSubstr(R"(name="done")"));
}

TEST_F(EditEntry, GoesOnWithTheClassesChangesWhenTheyCannotBeStored) {
    const std::string file = open("Own");
    const auto bring_folder_back = [this] { std::filesystem::rename(folder + " away", folder); };
    UI_script user{{"Edit Entry", {bring_folder_back, "press Yes"}}};
    meanwhile = [this] {
        std::filesystem::rename(folder, folder + " away");
        meanwhile = nullptr;
    };
    UI_do("popup slot Edit");
    EXPECT_THAT(read(file), HasSubstr(R"(name="done")"));
}

TEST_F(EditEntry, LeavesAloneWhatAnotherSessionAddsMeanwhile) {
    const std::string file = open("Own");
    meanwhile = [this] {
        write("bolts", "name='Bolts'",
              "<PaletteEntry id='a'><Presentation name='old'/><ObjectData class='Own' depth='3'/></PaletteEntry>"
              "<PaletteEntry id='b'><Presentation name='nut'/></PaletteEntry>");
    };
    UI_do("popup slot Edit");
    EXPECT_THAT(read(file), AllOf(HasSubstr(R"(name="done")"), HasSubstr(R"(name="nut")"), Not(HasSubstr("old"))));
}

}  // namespace
