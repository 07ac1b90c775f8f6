/*
 * Applies palette entries and checks what reaches the class behind them, then checks how new
 * entries are made. A test registers classes with add, and apply_all writes a palette file, opens
 * it and opens its entries by label. The callback use then notes the entry's file and the current
 * directory in used, which the tests compare. As used is shared by the whole file, apply_all
 * empties it before it opens the entries. The later tests put a handler from a factory in place of
 * the callback, and read new entries back from the saved file.
 */
#include "corebase/interfaces.h"
#include "corebase/sm.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/history.h"
#include "qdutilsint/palettes/palette_file.h"
#include "tests/palettes/palettes.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "widgetry/menus/amx.h"
#include "widgetry/menus/mb.h"

using testing::Contains;
using testing::ElementsAre;
using namespace pvtbl_qdxml;

namespace {

std::vector<std::string> used;  // the files of the entries that were applied, and from where their names start

// Takes over the text and frees it with SM_free once the string has been copied. Null becomes an
// empty string.
std::string take(char* text) {
    const std::unique_ptr<char, void (*)(void*)> owner(text, SM_free);
    return text ? text : "";
}

bool use(XERCES_DOM_node* data, tag_t target, double* point, tag_t part) {
    EXPECT_TRUE(!target && !part && point[0] == 0 && point[2] == 0);
    // Setting the flag answers its former value, so this shows that recording is already off while
    // the class runs.
    EXPECT_FALSE(HIST_PAL_set_record_flag(false)) << "what it opens isn't the user's doing";
    const std::string file = take(PAL_ask_node_text(PAL_ask_subnode(data, "Filename")));
    used.push_back(file + " in " + CFI_get_default_directory());
    // Thrown after the entry was noted, to see what is put back when a class fails.
    if (file == "broken") throw std::runtime_error("It is broken.");
    return true;
}

class PaletteEntry : public Palettes {
protected:
    // The change comes after the defaults and before the registration, so it can replace any of
    // them, the callback included.
    static void add(
        const char* name, unsigned flags = PAL_class_edited,
        const std::function<void(PAL_entry_class_data_s&)>& change = [](auto&) {}) {
        PAL_entry_class_data_s data;
        PAL_init_entry_class_data(&data, name, use);
        data.flags = flags;
        change(data);
        PAL_register_entry_class(&data);
    }
    // The attributes go to the PaletteEntry element itself, where pathRoot and transferable are
    // looked for, not to its ObjectData.
    static std::string entry(const std::string& name, const std::string& class_name, const std::string& file,
                             const std::string& attributes = "") {
        return "<PaletteEntry id='" + name + "' " + attributes + "><Presentation name='" + name +
               "'/><ObjectData class='" + class_name + "'><Filename>" + file +
               "</Filename></ObjectData></PaletteEntry>";
    }
    // Applies all entries of a palette, one after the other, and answers what was used.
    std::vector<std::string> apply_all(const std::string& entries, const std::string& attributes = "") {
        // Each call gets a file and a name of its own, bolts1, bolts2 and so on, so a second call
        // in the same test doesn't meet the window of the first.
        static int number = 0;
        const std::string name = "bolts" + std::to_string(++number);
        PAL_activate_window(PAL_open_palette_file(write(name, "name='" + name + "'", entries, attributes).c_str()));
        const TNL_thumbnail_list_s* list = MT_ask_active_thumbnail_tab()->list;
        used.clear();
        for (int item = 0; item < MT_thumbnail_ask_item_count(list, 0); ++item)
            UI_do("open " + MT_ask_item_by_index(list, {0, item})->label);
        return used;
    }
};

TEST_F(PaletteEntry, RunsInTheFolderOfItsPalette) {
    add("Slot");
    const std::string before = CFI_get_default_directory();
    EXPECT_THAT(apply_all(entry("here", "Slot", "a.prt") + entry("there", "Slot", "b.prt", "pathRoot='/'")),
                ElementsAre("a.prt in " + folder, "b.prt in /"));
    // A pathRoot on the palette serves entries that have none, and one on the entry goes before
    // it: a.prt runs in / but b.prt in /tmp.
    EXPECT_THAT(
        apply_all(entry("there", "Slot", "a.prt") + entry("own", "Slot", "b.prt", "pathRoot='/tmp'"), "pathRoot='/'"),
        ElementsAre("a.prt in /", "b.prt in /tmp"));
    EXPECT_THROW(apply_all(entry("broken", "Slot", "broken")), std::runtime_error);
    // The class threw while the palette's folder was current, yet the user's directory and the
    // record flag must both be back.
    EXPECT_EQ(CFI_get_default_directory(), before);
    EXPECT_TRUE(HIST_PAL_set_record_flag(true));
}

TEST_F(PaletteEntry, OpensNothingElseWhereItsFolderIsMissing) {
    add("Slot");
    UI_script user{{"Palette", {"press OK"}}};
    // With its folder missing, the relative a.prt could mean another file in the current
    // directory, so its class isn't called and a dialog comes up instead. The full name /b.prt
    // doesn't depend on the folder, so it is still used, from the user's own directory.
    EXPECT_THAT(apply_all(entry("lost", "Slot", "a.prt", "pathRoot='/gone'") +
                          entry("full", "Slot", "/b.prt", "pathRoot='/gone'")),
                ElementsAre("/b.prt in " + CFI_get_default_directory()));
}

TEST_F(PaletteEntry, GivesTheUserHisFolderBackEvenIfThatIsGone) {
    add("Slot");
    const std::string own = folder + "/own";
    CFI_create_directory(own);
    CFI_set_default_directory(own);
    // Deleted only after it was made current, so the entry starts from a directory that can't be
    // returned to.
    CFI_delete_directory(own);
    EXPECT_EQ(apply_all(entry("here", "Slot", "a.prt")).size(), 1u);
    EXPECT_EQ(CFI_get_default_directory(), "") << "nothing must be saved into the palette's";
    // Gives the process a directory that exists again, as the check above left it with none.
    CFI_set_default_directory(folder);
}

TEST_F(PaletteEntry, MayHaveAFolderOfItsOwn) {
    add("Slot");
    const std::string own = folder + "/own";
    CFI_create_directory(own);
    std::string full = own + "/a.prt";
    // Full names are expected with backslashes, whereas the directory that use reports keeps its
    // slashes.
    std::ranges::replace(full, '/', '\\');
    EXPECT_THAT(apply_all(entry("a", "Slot", "a.prt", "transferable='all_yes' pathRoot='" + own + "'")),
                ElementsAre(full + " in " + own));
}

TEST_F(PaletteEntry, HasFullNamesOfFilesThatTravelWithIt) {
    add("Slot");
    std::string full = folder + "/a.prt";
    std::ranges::replace(full, '/', '\\');
    // A relative name is made full only if all_yes holds, and the entry's word goes before the
    // palette's: all_no on the entry leaves a.prt as it is. Names that are already full stay
    // unchanged, whether they are written with slashes or backslashes.
    const struct {
        const char *palette, *entry, *file;
        std::string expected;
    } cases[] = {
        {"", "", "a.prt", "a.prt"},
        {"", "transferable='all_yes'", "a.prt", full},
        {"transferable='all_yes'", "", "a.prt", full},
        {"transferable='ALL_YES'", "transferable='all_no'", "a.prt", "a.prt"},
        {"transferable='all_yes'", "", "/b.prt", "/b.prt"},
        {"transferable='all_yes'", "", full.c_str(), full},
    };
    for (const auto& [palette, attributes, file, expected] : cases) {
        EXPECT_THAT(apply_all(entry("a", "Slot", file, attributes), palette), ElementsAre(expected + " in " + folder))
            << palette << " " << attributes;
    }
}

TEST_F(PaletteEntry, FindsItsFileBesideThePaletteWhenBothWereMoved) {
    add("Slot");
    // The second name lacks a slash on purpose: for a folder /x it is "/x b.prt", a file next to
    // the folder whose path merely begins with the same text.
    const std::string moved = folder + "/sizes/a.prt", elsewhere = folder + " b.prt";
    CFI_create_directory(folder + "/sizes");
    CFI_replace_file(moved, "");
    CFI_replace_file(elsewhere, "");
    // A decoy: entry b names a file that exists elsewhere, so this one beside the palette must not
    // be taken for it.
    CFI_replace_file(folder + "/b.prt", "");
    // For a, /gone/sizes/a.prt is missing, but sizes/a.prt is found beside the palette. For c
    // neither exists, so the name stays as it was written.
    EXPECT_THAT(apply_all(entry("a", "Slot", "/gone/sizes/a.prt") + entry("b", "Slot", elsewhere) +
                          entry("c", "Slot", "/gone/sizes/c.prt")),
                ElementsAre(moved + " in " + folder, elsewhere + " in " + folder, "/gone/sizes/c.prt in " + folder));
}

TEST_F(PaletteEntry, IsOnlyUsedWhereItsClassMayBe) {
    add("Slot"), add("Barred", PAL_class_barred), add("Role");
    const std::string all =
        entry("a", "Slot", "a") + entry("b", "Barred", "b") + entry("c", "Role", "c") + entry("d", "Unknown", "d");
    const std::string in = " in " + folder;
    const UI_script::Act unknown{"Palette", {sees("\"Unknown\""), "press OK"}};
    // Two dialogs for three runs: the last run must not even get as far as looking for the unknown
    // class.
    UI_script user{unknown, unknown};
    EXPECT_THAT(apply_all(all), ElementsAre("a" + in, "c" + in));
    AMX_session().customising = true;
    // Slot and Role have the same flags, so it is the name Role that lets its entry through while
    // customising.
    EXPECT_THAT(apply_all(all), ElementsAre("c" + in));
    AMX_session().customising = false;
    smUIenterState(MB_ask_main_menubar(), 249);
    EXPECT_THAT(apply_all(all), ElementsAre());
    // The state and the customising flag outlive apply_all, so both are set back by hand.
    smUIexitState(MB_ask_main_menubar(), 249);
}

TEST_F(PaletteEntry, MayCloseItsOwnWindow) {
    // Static because the callback below captures nothing and could not reach a local variable.
    static std::string file;
    add("Closing", 3, [](auto& data) {
        data.create = [](XERCES_DOM_node* object_data, tag_t, double*, tag_t) {
            // The window goes first and the entry's data is read afterwards, so the data has to
            // outlive the window that it came from.
            EXPECT_TRUE(PAL_close_palette_file(file.c_str()));
            used.push_back(take(PAL_ask_node_text(PAL_ask_subnode(object_data, "Filename"))));
            return true;
        };
    });
    file = write("closing", "name='Closing'", entry("a", "Closing", "a.prt"));
    PAL_activate_window(PAL_open_palette_file(file.c_str()));
    UI_do("open a");
    EXPECT_THAT(used, ElementsAre("a.prt"));
    EXPECT_TRUE(UI_show().empty());
}

TEST_F(PaletteEntry, MayBeNestedDeeply) {
    add("Slot");
    std::string begin, end;
    // Code that called itself for each level would need 100,000 nested calls here and could run
    // out of stack. Filename comes after the nest, so the search has to get past it.
    for (int i = 0; i < 100'000; ++i) begin += "<a>", end += "</a>";
    EXPECT_THAT(apply_all("<PaletteEntry transferable='all_yes'><Presentation name='a'/><ObjectData class='Slot'>" +
                          begin + end + "<Filename>/a.prt</Filename></ObjectData></PaletteEntry>"),
                ElementsAre("/a.prt in " + folder));
}

// ---- Handlers of other libraries ----
class Factory final : public QDS::UI::IPaletteFactory {
    // Notes each request, so a test can count how often a handler is made, and answers one that
    // ends in the same callback as the other classes.
    QDS::UI::IPaletteHandler* CreateHandler(const char* class_name) override {
        asked.push_back(class_name);
        PAL_entry_class_data_s data;
        data.create = use;
        return new QDS::UI::DefaultPaletteHandler(&data);
    }

public:
    std::vector<std::string> asked;
};

TEST_F(PaletteEntry, MayBeHandledByAnotherLibrary) {
    add("Weld", 3, [](auto& data) { data.handler_library = "welding"; });
    const std::string weld = entry("a", "Weld", "a");
    // No factory is registered for welding yet, so the entry does nothing but leave a log line and
    // an assertion.
    EXPECT_THAT(apply_all(weld), ElementsAre());
    EXPECT_THAT(ERROR_ask_log(), Contains("Can't create Palette Handler for <welding Weld>"));
    EXPECT_THAT(take_assertions(), ElementsAre("entry_class_info->palette_handler_ptr != nullptr"));
    Factory factory;
    // The key is the library's name, a # and the type name of the interface. Declared after the
    // factory, the registrant is destroyed before it.
    const QDS::System::LibraryCallbackRegistrant registrant(
        std::string("welding#") + typeid(QDS::UI::IPaletteFactory).name(), &factory);
    EXPECT_EQ(apply_all(weld + entry("b", "Weld", "b")).size(), 2u);
    // Two entries were applied but the factory was asked once, so the handler is kept. The failed
    // attempt before did not stop the class from asking again.
    EXPECT_THAT(factory.asked, ElementsAre("Weld"));
}

TEST_F(PaletteEntry, BelongsToAClassThatIsRegisteredOnce) {
    add("Slot"), add("Slot");
    // This one skips PAL_init_entry_class_data, which causes the second assertion; the repeated
    // Slot causes the first.
    PAL_entry_class_data_s unstamped;
    unstamped.class_name = "Rib";
    PAL_register_entry_class(&unstamped);
    EXPECT_THAT(take_assertions(), ElementsAre("entry_class_info == NULL", "entry_class_data->pal_init == PAL__INIT"));
}

// ---- New entries ----
bool name_it(XERCES_DOM_ctx*, XERCES_DOM_node* entry, const char* folder) {
    // Notes the folder that is handed in, which has to be the palette's.
    used.push_back(folder);
    set_attribute(PAL_ask_entry_presentation(entry), "description", "new");
    return true;
}

class NewPaletteEntry : public PaletteEntry {
protected:
    static inline bool agrees[2];  // by phase
    // Parses the file from disk again instead of asking the window, so it shows what was really
    // saved, as "id name" in file order.
    std::vector<std::string> saved() const {
        XERCES_DOM_ctx palette;
        EXPECT_EQ(parse_file(&palette, file), 0);
        std::vector<std::string> entries;
        for (auto* entry = PAL_ask_subnode(ask_root(&palette), "PaletteEntry"); entry; entry = ask_next_sibling(entry))
            entries.push_back(ask_attribute(entry, "id") + std::string(" ") +
                              ask_attribute(PAL_ask_entry_presentation(entry), "name"));
        return entries;
    }
    // Both phases agree again in each new window, as agrees is static and would keep a refusal
    // from an earlier test. It is static so that the callback, which captures nothing, can read
    // it.
    PAL__window_info_s* open() {
        PAL_window_data_s data;
        PAL_init_window_data(&data, file.c_str());
        data.entry_edit_cb = [](PAL_edit_action_e action, int phase, XERCES_DOM_node*) {
            EXPECT_EQ(action, PAL_insert_entry);
            return agrees[phase];
        };
        agrees[0] = agrees[1] = true;
        return PAL_create_window(&data);
    }
    // The ids differ in case on purpose, to see whether ID2 keeps a new entry from becoming id2.
    const std::string file = write("bolts", "name='Bolts'", entry("id0", "Slot", "a") + entry("ID2", "Slot", "b"));
};

TEST_F(NewPaletteEntry, StandsInTheListAndInTheFile) {
    add("Slot", 7, [](auto& data) { data.new_entry = name_it; });
    PAL__window_info_s* window = open();
    EXPECT_FALSE(PAL_create_new_entry(window, "None"));
    EXPECT_FALSE(PAL_create_new_entry(window, "Slot")) << "it has no list yet";
    PAL_activate_window(window);
    used.clear();
    EXPECT_TRUE(PAL_create_new_entry(window, "Slot"));
    EXPECT_TRUE(PAL_create_new_entry(window, "Slot"));
    EXPECT_THAT(used, ElementsAre(folder, folder));
    // New ids take the lowest free number: id0 is taken, so id1 comes first, and then ID2 counts
    // as id2 whatever its case, which leaves id3. The names are counted on their own, from
    // Entry_0.
    EXPECT_THAT(saved(), ElementsAre("id0 id0", "ID2 ID2", "id1 Entry_0", "id3 Entry_1"));
    EXPECT_THAT(UI_show().back(), testing::HasSubstr("    ID2\n    Entry_0\n    Entry_1\n"));
}

TEST_F(NewPaletteEntry, IsNotMadeWhenAnybodyRefuses) {
    add("Slot", 7, [](auto& data) { data.new_entry = name_it; });
    // No new_entry is given here, so there is nothing to fill the entry with and none is made.
    add("Shy", 7);
    add("Broken", 7, [](auto& data) {
        data.new_entry = [](auto*, auto*, auto*) -> bool { throw std::runtime_error("It is broken."); };
    });
    PAL__window_info_s* window = open();
    PAL_activate_window(window);
    EXPECT_FALSE(PAL_create_new_entry(window, "Shy"));
    EXPECT_THROW(PAL_create_new_entry(window, "Broken"), std::runtime_error);
    // Refuses in phase 0 alone, then in phase 1 alone, as either one has to be enough.
    for (bool& agreement : agrees) {
        agreement = false;
        EXPECT_FALSE(PAL_create_new_entry(window, "Slot"));
        agreement = true;
    }
    EXPECT_TRUE(PAL_create_new_entry(window, "Slot"));
    // The failed attempts left nothing in the file and used up no number: the next entry is still
    // id1 and Entry_0.
    EXPECT_THAT(saved(), ElementsAre("id0 id0", "ID2 ID2", "id1 Entry_0"));
}

}  // namespace
