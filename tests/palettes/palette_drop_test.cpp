// Entries are dropped on the model, and their class is told where.
#include "application/start.h"
#include "corebase/cfi.h"
#include "modelstore/context.h"
#include "qdutilsint/palettes/entry_class.h"
#include "qdutilsint/palettes/history.h"
#include "qdutilsint/palettes/palette_file.h"
#include "tests/palettes/palettes.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/palettes/ddm_user.h"
#include "widgetry/windows/desktop.h"

using testing::ElementsAre;

namespace {

std::vector<std::string> used;

// Only x is told, rounded to a whole number, so a drop at 20,10,12 reads "at 20". A null target
// reads "nothing".
std::string describe(tag_t target, const double* point) {
    return (target ? OM_ask_user_name(target) : "nothing") + " at " + std::to_string(std::lround(point[0]));
}

class PaletteDrop : public Palettes {
protected:
    // The class adds its line to used before it raises or refuses, so a test can tell a drop that
    // failed inside the class from one that was turned away earlier. Attributes of the entry's
    // ObjectData choose the outcome: any text in raises throws, any text in fails returns false.
    // This counts on a missing attribute reading as an empty string, not as null.
    PaletteDrop() {
        PAL_entry_class_data_s slot;
        PAL_init_entry_class_data(&slot, "Slot", [](XERCES_DOM_node* data, tag_t target, double* point, tag_t part) {
            EXPECT_EQ(part, CONTEXT_ask_work_part());
            used.push_back(std::string(pvtbl_qdxml::ask_attribute(data, "class")) + ": " + describe(target, point));
            if (*pvtbl_qdxml::ask_attribute(data, "raises")) ERROR_raise(CFI_not_found, "slot", 1);
            return std::string(pvtbl_qdxml::ask_attribute(data, "fails")).empty();
        });
        PAL_register_entry_class(&slot);
    }
    // The name doubles as id and label. The data lands among the attributes of ObjectData, while
    // references are whole elements that follow it.
    static std::string entry(const std::string& name, const std::string& references, const std::string& data = "") {
        return "<PaletteEntry id='" + name + "'><Presentation name='" + name + "'/><ObjectData class='Slot' " + data +
               "/>" + references + "</PaletteEntry>";
    }
    static std::string needs(const std::string& kinds, const std::string& description = "") {
        return "<References><GeometricReference selection='" + kinds + "' description='" + description +
               "'/></References>";
    }
    // An empty answer means that the step went through. Only UI_refused becomes text; other
    // exceptions go on to the test.
    static std::string refusal(const std::string& step) try {
        UI_do(step);
        return "";
    } catch (const UI_refused& refused) { return refused.what(); }
    // Members are built before the constructor's body runs, so the session exists by the time Slot
    // is registered.
    const Session session;
};

TEST_F(PaletteDrop, FallsOnWhatItsEntryNames) {
    const std::string file = write(
        "slots 1", "name='Slots'",
        entry("slot", "") + entry("ring", needs("Circle CylindricalFace", "Drop on a wall")) +
            entry("paint", needs("ExactBody")) + entry("note", "<References/>") + entry("broken", "", "fails='yes'"));
    PAL_activate_window(PAL_open_palette_file(file.c_str()));
    // An empty expected means that the class must not be called at all. Without References, slot
    // asks for a face or datum plane and refuses 1,2,3, while the empty References of note let it
    // fall on bare space. The refusal of ring is its own description plus a full stop; paint has
    // none and names its kind. For broken, 7,2,3 is turned away before the class hears of it, but
    // over a face the class is called and returns false.
    const struct {
        const char *entry, *target, *refusal;
        std::string expected{};
    } cases[] = {
        {"slot", "Extrude(3) top at 20,10,12", "", "Slot: Extrude(3) top at 20"},
        {"slot", "Hole(4) wall", "Drop on face or datum plane."},
        {"slot", "1,2,3", "Drop on face or datum plane."},
        {"ring", "Extrude(3) top", "Drop on a wall."},
        {"paint", "Extrude(3) top", "Drop on Body."},
        {"note", "7,2,3", "", "Slot: nothing at 7"},
        {"broken", "7,2,3", "Drop on face or datum plane."},
        {"broken", "Extrude(3) top at 20,10,12", "Nothing came of the drop.", "Slot: Extrude(3) top at 20"},
    };
    // Set before the drags, so that the check after the loop shows the user's prompt in place
    // again, although some drags were refused.
    mtPromptArea("Pick something");
    for (const auto& [entry, target, answer, expected] : cases) {
        used.clear();
        EXPECT_EQ(refusal(std::string("drag ") + entry + " to " + target), answer) << entry << " to " << target;
        EXPECT_EQ(used, expected.empty() ? std::vector<std::string>() : std::vector{expected}) << entry;
    }
    EXPECT_EQ(MT_ask_prompt_area(), "Pick something");
}

TEST_F(PaletteDrop, MayComeFromAPaletteThatIsNotOpen) {
    // The blank in the file's name has to be written as %20 in a URL.
    std::string url = "file://" + write("far slots", "name='Far'", entry("slot", "<References/>"));
    while (url.find(' ') != std::string::npos) url.replace(url.find(' '), 1, "%20");
    // Dropping twice shows that the first drop leaves nothing behind that hinders the second.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(DDM_drop_s("", url + "#slot").drop({.point = {5, 0, 0}}), "");
    EXPECT_EQ(DDM_drop_s("", url + "#none").drop({}), "It can't be dropped there.");
    EXPECT_EQ(DDM_drop_s("", "file:///none.pax#slot").drop({}), "It can't be dropped there.");
    EXPECT_THAT(used, ElementsAre("Slot: nothing at 5", "Slot: nothing at 5"));
    EXPECT_THAT(tabs(), testing::Not(testing::Contains("Far")));
}

TEST_F(PaletteDrop, MayComeFromTheWeb) {
    // The port is set only while this object lives, so no pointer to it stays behind after the
    // test.
    struct Web final : DESKTOP_port {
        Web() { DESKTOP_set_port(this); }
        ~Web() override { DESKTOP_set_port(nullptr); }
        // Nothing is fetched: a palette with one entry is written where the download was to go,
        // and the result of that write is the answer.
        int Download(const std::string&, const std::string& file) override {
            return CFI_replace_file(file, "<Palette>" + entry("slot", "<References/>") + "</Palette>");
        }
    } web;
    for (const char* address : {"http://shop/slots.pax", "https://shop/slots.pax"})
        EXPECT_EQ(DDM_drop_s("", std::string(address) + "#slot").drop({.point = {5, 0, 0}}), "") << address;
    EXPECT_THAT(used, ElementsAre("Slot: nothing at 5", "Slot: nothing at 5"));
}

TEST_F(PaletteDrop, IsOfTheDraggedEntryAlsoWithoutAnId) {
    std::string entries = entry("one", "<References/>") + entry("two", "<References/>", "fails='yes'");
    // Cuts the first 8 characters of each text, id='one' without the blank, out of the entries.
    // With both ids gone, only the right choice of entry lets one succeed and two fail.
    for (const char* id : {"id='one' ", "id='two' "})
        if (const std::size_t at = entries.find(std::string(id).substr(0, 8)); at != std::string::npos)
            entries.erase(at, 8);
    PAL_activate_window(PAL_open_palette_file(write("slots", "name='Slots'", entries).c_str()));
    EXPECT_EQ(refusal("drag one to 1,2,3"), "");
    EXPECT_EQ(refusal("drag two to 1,2,3"), "Nothing came of the drop.");
}

TEST_F(PaletteDrop, CanBeTriedAgainFromTheHistoryAfterAnError) {
    const std::string entries =
        entry("one", "<References/>", "fails='yes'") + entry("two", "<References/>", "raises='yes'");
    PAL_activate_window(PAL_open_palette_file(write("slots", "name='Slots'", entries).c_str()));
    EXPECT_EQ(refusal("drag one to 1,2,3"), "Nothing came of the drop.");
    EXPECT_THROW(UI_do("drag two to 1,2,3"), QDS::Error::Exception);
    HIST_PAL_activate_history_palette();
    // Only the entry whose class raised an error is listed; the one whose class returned false is
    // not.
    EXPECT_THAT(UI_show().back(),
                testing::AllOf(testing::HasSubstr("    two\n"), testing::Not(testing::HasSubstr("one"))));
}

TEST_F(PaletteDrop, TellsOfAnEntryWithoutData) {
    const std::string file = write("b", "name='B'", "<PaletteEntry id='a'><Presentation name='a'/></PaletteEntry>");
    // The drop brings up a Palette dialog, which the script has to answer.
    UI_script user{{"Palette", {"press OK"}}};
    EXPECT_EQ(DDM_drop_s("", "file://" + file + "#a").drop({}), "Nothing came of the drop.");
}

}  // namespace
