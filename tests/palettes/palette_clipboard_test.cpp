// Entries go from palette to palette, with the files that travel with them.
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include "corebase/cfi_turn.h"
#include "corebase/sm.h"
#include "corebase/xml.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/palette_file.h"
#include "tests/palettes/palettes.h"
#include "tests/support/script.h"
#include "widgetry/palettes/clipboard.h"

using testing::ElementsAre;
using namespace pvtbl_qdxml;

namespace {

// Copies, cuts, pastes and deletes palette entries through the popup menus and then compares what
// the palette files and their folders hold on disk. Most tests open one or two palettes with
// open(), act on them with choose(), and check the result with saved() and read(). The later tests
// give a window an owner whose callback runs in the middle of an edit, where it refuses, disturbs
// the file or reopens the palette. The clipboard is shared state, so a test fills it before it
// pastes.
class PaletteClipboard : public Palettes {
protected:
    PaletteClipboard() {
        PAL_entry_class_data_s slot;
        PAL_init_entry_class_data(&slot, "Slot", nullptr);
        // make() gives its entries the class Slot, so the class has to be registered before a
        // palette with such entries opens.
        PAL_register_entry_class(&slot);
    }
    struct Home {
        std::string folder, file;
        PAL__window_info_s* window;
    };
    // A palette in a folder of its own.
    Home open(const std::string& name, const std::string& entries = "", const std::string& attributes = "",
              decltype(PAL_window_data_s::entry_edit_cb) entry_edit_cb = nullptr) {
        const std::string home = folder + "/" + name;
        CFI_create_directory(home);
        const std::string file = write(name + "/" + name, "name='" + name + "'", entries, attributes);
        PAL_window_data_s data;
        PAL_init_window_data(&data, file.c_str());
        data.entry_edit_cb = entry_edit_cb;
        // Relative file names in the palette start from the folder of the palette file. The result
        // has to outlive the temporaries here, hence the persistent copy.
        data.base_folder_cb = [](const char* file) {
            return SM_string_copy_persistent(CFI_split_filespec(file).directory.c_str());
        };
        PAL__window_info_s* window = PAL_create_window(&data);
        PAL_activate_window(window);
        return {home, file, window};
    }
    static void choose(const Home& home, const std::string& words) {
        // The popup acts on the palette in front, so the right one is activated first. The words
        // begin with the name of an entry or of the palette itself: "bolt Copy" takes the entry,
        // "to Paste" pastes into the palette.
        PAL_activate_window(home.window);
        UI_do("popup " + words);
    }
    // The id is id0 each time, so pasting into a palette that has an id0 must find a new one. The
    // texts go between the quotes as they are, which lets a caller add an attribute through the
    // picture.
    static std::string make(const std::string& picture, const std::string& data, const std::string& attributes = "") {
        return "<PaletteEntry id='id0' " + attributes + "><Presentation name='bolt'><PreviewImage location='" +
               picture + "'/></Presentation><ObjectData class='Slot'><Filename>" + data +
               "</Filename></ObjectData></PaletteEntry>";
    }
    // What the file has now: each entry's id, root, picture and data.
    static std::vector<std::string> saved(const Home& home) {
        // Parsed anew from disk, so the result shows what was stored and not what the window
        // holds. An empty part still brings its blank: "id0   bolt.prt" is an entry with neither
        // root nor picture.
        XERCES_DOM_ctx palette;
        EXPECT_EQ(parse_file(&palette, home.file), 0);
        std::vector<std::string> entries;
        for (auto* entry = PAL_ask_subnode(ask_root(&palette), "PaletteEntry"); entry;
             entry = ask_next_sibling(entry)) {
            const auto* data = PAL_ask_subnode(PAL_ask_entry_object_data(entry), "Filename");
            std::string line = ask_attribute(entry, "id");
            for (const char* text :
                 {ask_attribute(entry, "pathRoot"),
                  ask_attribute(PAL_ask_subnode(PAL_ask_entry_presentation(entry), "PreviewImage"), "location"),
                  ask_value(ask_first_child(data))})
                line += std::string(" ") + text;
            entries.push_back(line);
        }
        return entries;
    }
    static std::string read(const std::string& file) {
        std::string text;
        // A file that can't be read gives "none", so a test can expect a file's absence like any
        // other content.
        return CFI_read_file(file, &text) == 0 ? text : "none";
    }
};

TEST_F(PaletteClipboard, TakesTheFilesAlongThatTravel) {
    const std::string all = "transferable='all_yes'";
    CFI_create_directory(folder + "/elsewhere");
    CFI_replace_file(folder + "/elsewhere/bolt.prt", "far");
    const Home from = open("from", make("sub/a.png", folder + "/elsewhere/bolt.prt"), all);
    CFI_create_directory(from.folder + "/sub");
    CFI_replace_file(from.folder + "/sub/a.png", "picture");
    const Home to = open("to", make("", "bolt.prt"), all);
    // The name bolt.prt is taken by a file with other content. The incoming one must become
    // bolt_2.prt and leave this one as it is.
    CFI_replace_file(to.folder + "/bolt.prt", "another");

    choose(from, "bolt Copy");
    PAL_close_window(from.window);
    // The source folder is gone before the first paste, so its picture must have been kept when
    // the entry was copied.
    CFI_delete_directory(from.folder);
    // The second paste finds bolt_2.prt with the same content and uses it again instead of making
    // a third file. The picture keeps its subfolder, while the data file from an absolute path
    // keeps only its name.
    for (int i = 0; i < 2; ++i) choose(to, "to Paste");
    EXPECT_THAT(saved(to), ElementsAre("id0   bolt.prt", "id1  sub/a.png bolt_2.prt", "id2  sub/a.png bolt_2.prt"));
    EXPECT_EQ(read(to.folder + "/sub/a.png"), "picture");
    EXPECT_EQ(read(to.folder + "/bolt.prt"), "another");
    EXPECT_EQ(read(to.folder + "/bolt_2.prt"), "far");
}

TEST_F(PaletteClipboard, FindsTheFilesOfAnEntryWithAFolderOfItsOwn) {
    const std::string own = folder + "/own", all = "transferable='all_yes'";
    CFI_create_directory(own);
    CFI_replace_file(own + "/bolt.prt", "its own");
    // The data file is found in the entry's pathRoot, but the picture in the palette's folder.
    // After the paste both lie in the new folder, so the entry needs no root any more.
    const Home from = open("from", make("a.png", "bolt.prt", "pathRoot='" + own + "'"), all), to = open("to");
    CFI_replace_file(from.folder + "/a.png", "picture");
    choose(from, "bolt Copy");
    choose(to, "to Paste");
    EXPECT_THAT(saved(to), ElementsAre("id0  a.png bolt.prt")) << "they start from the new palette";
    EXPECT_EQ(read(to.folder + "/bolt.prt") + ", " + read(to.folder + "/a.png"), "its own, picture");
}

TEST_F(PaletteClipboard, BringsFilesIntoAPaletteWhoseDataLiesElsewhere) {
    const Home from = open("from", make("", "bolt.prt"), "transferable='all_yes'"),
               to = open("to", "", "pathRoot='" + folder + "'");
    CFI_replace_file(from.folder + "/bolt.prt", "a bolt");
    choose(from, "bolt Copy");
    choose(to, "to Paste");
    // The palette's own pathRoot would send bolt.prt to the folder above. The pasted entry
    // therefore gets a root of its own that names the folder where the file was put.
    EXPECT_THAT(saved(to), ElementsAre("id0 " + to.folder + "  bolt.prt"));
    EXPECT_EQ(read(to.folder + "/bolt.prt"), "a bolt");
}

TEST_F(PaletteClipboard, LetsTheOthersStartFromWhereTheyAre) {
    // Nothing is transferable here and neither file exists, so copying must not look for them. In
    // the other palette the names are kept and a pathRoot leads back to the source; in the source
    // itself no root is needed, just a new id.
    const Home from = open("from", make("a.png", "bolt.prt")), to = open("to");
    choose(from, "bolt Copy");
    choose(to, "to Paste");
    choose(from, "from Paste");
    EXPECT_THAT(saved(to), ElementsAre("id0 " + from.folder + " a.png bolt.prt"));
    EXPECT_THAT(saved(from), ElementsAre("id0  a.png bolt.prt", "id1  a.png bolt.prt"));
}

TEST_F(PaletteClipboard, KeepsApartWhatTravelsAndWhatStays) {
    // The quote inside the picture's name closes the location attribute and adds transferable='no'
    // to the PreviewImage, which overrides the entry's all_yes.
    const std::string all_but_picture = make("a.png' transferable='no", "bolt.prt", "transferable='all_yes'");
    const std::string data_only =
        "<PaletteEntry id='id1'><Presentation name='nut'><PreviewImage location='a.png'/></Presentation>"
        "<ObjectData class='Slot'><Filename transferable='yes'>bolt.prt</Filename></ObjectData></PaletteEntry>";
    const Home from = open("from", all_but_picture + data_only), to = open("to");
    // Each file contains its own name, so reading it back tells which file was copied.
    for (const char* file : {"/a.png", "/bolt.prt"}) CFI_replace_file(from.folder + file, file);
    for (const char* copy : {"bolt Copy", "nut Copy"}) {
        choose(from, copy);
        choose(to, "to Paste");
    }
    // A pathRoot would apply to the data file too, which has moved to the new folder. So the
    // picture that stays behind is stored with its absolute path instead. The second bolt.prt has
    // the same content as the first and keeps its name.
    const std::string picture = from.folder + "/a.png";
    EXPECT_THAT(saved(to), ElementsAre("id0  " + picture + " bolt.prt", "id1  " + picture + " bolt.prt"));
    EXPECT_EQ(read(to.folder + "/bolt.prt"), "/bolt.prt");
}

TEST_F(PaletteClipboard, PastesFilesAsTheyAreNow) {
    const std::string all = "transferable='all_yes'";
    const Home from = open("from", make("", "bolt.prt"), all + " "), to = open("to", "", all);
    CFI_replace_file(from.folder + "/bolt.prt", "old");
    choose(from, "bolt Cut");
    // The file changes after the cut, and the paste must bring the newer content. Pasted back into
    // its own palette, the entry keeps the name bolt.prt and gets no numbered duplicate.
    CFI_replace_file(from.folder + "/bolt.prt", "saved since");
    choose(from, "from Paste");
    choose(to, "to Paste");
    EXPECT_THAT(saved(from), ElementsAre("id0   bolt.prt"));
    EXPECT_EQ(read(to.folder + "/bolt.prt"), "saved since");
}

TEST_F(PaletteClipboard, TranslatesAnEntryAsItsPaletteDid) {
    const Home to = open("to"), from = open("from", make("", "a"));
    PAL_close_window(from.window);
    // The palette file is replaced while its window is closed, now with translate='true' beside
    // the name. The palette shows the name as Cut, and the pasted entry must show the same in a
    // palette that doesn't translate.
    write("from/from", "name='from' translate='true'",
          "<PaletteEntry><Presentation name='##12Cut'/><ObjectData class='Slot'/></PaletteEntry>");
    PAL_activate_window(PAL_open_palette_file(from.file.c_str()));
    UI_do("popup Cut Copy");
    choose(to, "to Paste");
    EXPECT_THAT(UI_show().back(), testing::HasSubstr("    Cut\n"));
}

TEST_F(PaletteClipboard, NeedsTheDataButNotThePictures) {
    const std::string all = "transferable='all_yes'";
    const Home from = open("from", make("lost.png", "bolt.prt"), all), to = open("to", "", all);
    {
        // Copying fails with a message while bolt.prt is missing. The block ends the script, so
        // the second copy has no answer ready: a lost picture must not bring a message.
        UI_script user{{"Copy Palette Entry", {"press OK"}}};
        choose(from, "bolt Copy");
    }
    CFI_replace_file(from.folder + "/bolt.prt", "bolt");
    choose(from, "bolt Copy");
    choose(to, "to Paste");
    EXPECT_EQ(read(to.folder + "/bolt.prt"), "bolt");
}

TEST_F(PaletteClipboard, WritesNothingOutsideThePalettesFolder) {
    const std::string all = "transferable='all_yes'";
    CFI_replace_file(folder + "/a.png", "picture");
    // Both names lead to a.png in the folder above, one with a backslash and one through sub. That
    // folder has to exist for the second path to resolve.
    const Home from = open("from", make("..\\a.png", "sub/../../a.png"), all), to = open("to", "", all);
    CFI_create_directory(from.folder + "/sub");
    choose(from, "bolt Copy");
    // With the original gone, an a.png found there after the paste could only have been written by
    // the paste.
    CFI_delete_file(folder + "/a.png");
    choose(to, "to Paste");
    EXPECT_EQ(read(to.folder + "/a.png"), "picture");
    EXPECT_EQ(read(folder + "/a.png"), "none");

    // Nor does a text from elsewhere fetch what isn't meant for it.
    std::string text = CLIPBOARD_get_text();
    while (text.find("a.png") != std::string::npos) text.replace(text.find("a.png"), 5, "../../../clipboard");
    ASSERT_EQ(CLIPBOARD_write_text(text), 0);
    choose(to, "to Paste");
    EXPECT_EQ(saved(to).size(), 2u);
    EXPECT_EQ(read(to.folder + "/clipboard"), "none");
}

TEST_F(PaletteClipboard, HoldsAnEntryOrNothing) {
    const struct {
        std::string text;
        bool is_entry;
    } cases[] = {
        {make("", ""), true},
        {"<PaletteEntry><Presentation/><ObjectData class='Slot'/></PaletteEntry>", false},
        {"<PaletteEntry><Presentation name='a'/><ObjectData/></PaletteEntry><!-- no class at all -->", false},
        {"<Palette>" + make("", "") + "</Palette>", false},
        {"Nothing that anybody would take for an entry of a palette, but long enough.", false},
    };
    const Home home = open("to");
    for (const auto& [text, is_entry] : cases) {
        ASSERT_EQ(CLIPBOARD_write_text(text), 0);
        if (is_entry)
            choose(home, "to Paste");
        else
            EXPECT_THROW(choose(home, "to Paste"), UI_refused) << text;
    }
    EXPECT_EQ(saved(home).size(), 1u);
}

// ---- The window's owner ----
std::vector<int> told;
// Agrees in phase 0 and refuses in phase 1, where it also notes the action. The list is never
// cleared, so a second test using it would find the earlier actions.
bool refuses(PAL_edit_action_e action, int phase, XERCES_DOM_node*) {
    if (phase == 1) told.push_back(action);
    return phase == 0;
}

// Takes an exclusive lock on a file beside the given one, such as ".a.turn" for "a". The lock
// lasts as long as the returned descriptor is open, so the caller must close it. It also holds
// against this very process, since flock ties it to the open file.
int lock_turn(const std::string& file) {  // as another session does
    const std::filesystem::path path(file);
    const std::string name = path.parent_path() / ("." + path.filename().string() + ".turn");
    const int lock = ::open(name.c_str(), O_RDWR | O_CREAT, 0666);
    EXPECT_EQ(flock(lock, LOCK_EX), 0);
    return lock;
}

// Each entry's name equals its id, so "id1 Delete" picks the entry that saved() lists as id1.
std::string three() {
    std::string entries;
    for (const char* id : {"id0", "id1", "id2"})
        entries += "<PaletteEntry id='" + std::string(id) + "'><Presentation name='" + id +
                   "'/><ObjectData class='Slot'><Filename>a</Filename></ObjectData></PaletteEntry>";
    return entries;
}

TEST_F(PaletteClipboard, ChangesNothingWhereTheOwnerRefuses) {
    const Home home = open("home", three(), "", refuses);
    ASSERT_EQ(CLIPBOARD_write_text(make("", "d")), 0);
    UI_script user{{"Paste Palette Entry", {"press OK"}}, {"Copy Palette Entry", {"press OK"}}};
    for (const char* words : {"id1 Delete", "home Paste", "id0 Cut"}) choose(home, words);
    // A cut asks as a copy first, and the refusal ends it there: no second delete is told. Paste
    // and cut each bring a message, while the refused delete brings none.
    EXPECT_THAT(told, ElementsAre(PAL_delete_entry, PAL_insert_entry, PAL_copy_entry));
    UI_do("show");
    EXPECT_THAT(UI_show().back(), testing::HasSubstr("    id0\n    id1\n    id2\n  <Close>"));
}

TEST_F(PaletteClipboard, BringsNoChangeAlongThatCouldNotBeStored) {
    // Static, so that the callback can use it without a capture. It is empty while the palette
    // opens and after the first delete, which limits the renaming to that one edit.
    static std::string lost;  // while the entry is being deleted
    const Home home = open("home", three(), "", [](PAL_edit_action_e, int phase, XERCES_DOM_node*) {
        if (phase == 1 && !lost.empty()) std::filesystem::rename(lost, lost + " away");
        return true;
    });
    lost = home.folder;
    // The folder disappears between the question and the storing, so the delete fails. The next
    // delete must then remove id2 alone; had the window kept the failed change, id1 would go with
    // it.
    EXPECT_THROW(choose(home, "id1 Delete"), QDS::Error::Exception);
    std::filesystem::rename(lost + " away", lost);
    lost.clear();
    choose(home, "id2 Delete");
    EXPECT_THAT(saved(home), ElementsAre("id0   a", "id1   a"));
}

TEST_F(PaletteClipboard, BringsNoEntryAlongForWhichTheUserDidNotWait) {
    static std::string file;
    static int lock = -1;
    const Home home = open("home", three(), "", [](PAL_edit_action_e, int phase, XERCES_DOM_node*) {
        // Another holder takes the file's turn just before the entry would be stored, so the paste
        // has to wait.
        if (phase == 1 && !file.empty()) lock = lock_turn(file);
        return true;
    });
    file = home.file;
    ASSERT_EQ(CLIPBOARD_write_text(make("", "mine")), 0);
    // Answering false gives up the wait, and the paste throws. The hook is global and is taken out
    // again below.
    CFI_ask_while_waiting([](const std::string&, int) { return false; });
    EXPECT_THROW(choose(home, "home Paste"), QDS::Error::Exception);
    CFI_ask_while_waiting(nullptr);
    close(lock);
    // With an empty name the callback takes no lock, so the next delete can get its turn. What it
    // stores must not contain the abandoned entry "mine".
    file.clear();
    choose(home, "id1 Delete");
    EXPECT_THAT(saved(home), ElementsAre("id0   a", "id2   a"));
}

TEST_F(PaletteClipboard, LetsOthersWriteWhileTheOwnerMakesUpHisMind) {
    static std::string file;
    static int count = 0;
    const Home home = open("home", three(), "", [](PAL_edit_action_e, int phase, XERCES_DOM_node*) {
        if (phase == 0) return true;
        // The turn must be free while the owner is being asked, or others would wait for as long
        // as he takes.
        EXPECT_FALSE(CFI_is_turn_taken(file));
        std::string text = read(file), theirs = make("", "theirs");
        theirs.replace(theirs.find("id0"), 3, "their" + std::to_string(++count));
        // Puts the other's entry before the last closing tag, as the last child of the palette.
        // Returning true lets the edit go on, on top of the changed file.
        return CFI_replace_file(file, text.insert(text.rfind("</"), theirs)) == 0;
    });
    file = home.file;
    ASSERT_EQ(CLIPBOARD_write_text(make("", "mine")), 0);
    choose(home, "home Paste");
    choose(home, "id1 Delete");
    // The paste finds their1 already stored and appends id3 after it. The delete then keeps
    // their2, added during its own question, and removes just id1.
    EXPECT_THAT(saved(home), ElementsAre("id0   a", "id2   a", "their1   theirs", "id3   mine", "their2   theirs"));
}

TEST_F(PaletteClipboard, LeavesAPaletteAloneThatItsOwnerHasOpenedAgainMeanwhile) {
    static std::string file;
    const auto reopen = [](PAL_edit_action_e, int phase, XERCES_DOM_node*) {
        // The window on which the command began is closed here and another one shows the same
        // file. The edit must then change nothing, although the owner agrees.
        if (phase == 1) EXPECT_TRUE(PAL_close_palette_file(file.c_str()) && PAL_open_palette_file(file.c_str()));
        return true;
    };
    const auto try_to = [&](const char* words) {
        const Home home = open("home", three(), "", reopen);
        file = home.file;
        choose(home, words);
        EXPECT_THAT(saved(home), ElementsAre("id0   a", "id1   a", "id2   a"));
        // Closed by file name, since home.window no longer stands for the window that is open now.
        PAL_close_palette_file(file.c_str());
    };
    try_to("id1 Delete");
    ASSERT_EQ(CLIPBOARD_write_text(make("", "mine")), 0);
    const UI_script user{{"Paste Palette Entry", {"press OK"}}};
    try_to("home Paste");
}

TEST_F(PaletteClipboard, KeepsWhatAnotherSessionHasWritten) {
    const Home home = open("home", three());
    choose(home, "id1 Cut");
    EXPECT_THAT(saved(home), ElementsAre("id0   a", "id2   a"));
    // Another session replaces the file while the cut entry is on the clipboard. The paste must
    // start from this content, where id0 is taken and id1 is free.
    write("home/home", "name='home'", make("", "theirs"));
    choose(home, "home Paste");
    EXPECT_THAT(saved(home), ElementsAre("id0   theirs", "id1   a"));
    // The new entry has the same id and name as the one on the screen, but different data. So the
    // delete can't go by the id alone.
    write("home/home", "name='home'", make("", "new"));
    choose(home, "bolt Delete");
    EXPECT_THAT(saved(home), ElementsAre("id0   new")) << "it isn't the one that the user saw";
}

}  // namespace
