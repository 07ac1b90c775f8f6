/*
 * Builds, writes, parses and queries palette documents without any window. The fixture's palette
 * starts out empty and is filled either by parse or by PAL_create_empty_palette. What was written
 * is read into a second context, so that a check can't be met by what is still in memory. The
 * remaining tests cover lookups among repeated elements, null arguments, bytes that aren't UTF-8
 * and files that can't be written.
 */
#include "qdutilsint/palettes/palette_file.h"

#include <gmock/gmock.h>

#include <memory>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/sm.h"

using namespace pvtbl_qdxml;

namespace {

// Null reads "(null)", so that a missing value can't pass for an empty one. The text is freed with
// SM_free after it was copied.
std::string take(char* text) {
    const std::unique_ptr<char, void (*)(void*)> owner(text, SM_free);
    return text ? text : "(null)";
}

class PaletteFile : public testing::Test {
protected:
    // ASSERT_EQ needs a function that returns void, and on failure it leaves only this helper, not
    // the test that called it.
    void parse(const char* text) { ASSERT_EQ(parse_text(&palette, text), 0); }
    XERCES_DOM_ctx palette;
    const std::string file = CFI_ask_temporary_directory() + "/a?b.pax";  // as other systems don't allow it
};

TEST_F(PaletteFile, IsWrittenAndReadBack) {
    EXPECT_EQ(PAL_create_empty_palette(&palette, "Größen", "C:\\pal\\x.pax", nullptr, "All"), ask_document(&palette));
    XERCES_DOM_node* entry =
        PAL_create_entry_node(&palette, "id0", "M8 bolt", "http://a", "Zinc", nullptr, "m8.png", nullptr);
    // A created entry belongs to the document but isn't part of its tree until it is appended.
    append_child(ask_root(&palette), entry);
    append_child(ask_root(&palette), PAL_create_entry_node(&palette, "id1", "M9", "", "", "", nullptr, nullptr));
    PAL_set_palette_bitmap(&palette, "clock");
    PAL_set_palette_translate(&palette, true);
    PAL_set_entry_pin_state(entry, 2);
    PAL_write_palette_to_file(&palette, file.c_str());

    XERCES_DOM_ctx read;
    ASSERT_EQ(parse_file(&read, file), 0);
    EXPECT_EQ(take(PAL_ask_palette_name(&read)), "Größen");
    EXPECT_EQ(take(PAL_ask_palette_application(&read)), "All");
    EXPECT_EQ(take(PAL_ask_palette_bitmap(&read)), "clock");
    EXPECT_TRUE(PAL_ask_palette_translate(&read));
    EXPECT_STREQ(ask_attribute(ask_root(&read), "originalURI"), "C:\\pal\\x.pax");
    EXPECT_EQ(PAL_ask_entry_pin_state(PAL_ask_entry(&read, "id0")), 2);
    const XERCES_DOM_node* shown = PAL_ask_entry_presentation(PAL_ask_entry(&read, "id0"));
    EXPECT_STREQ(ask_attribute(shown, "description"), "Zinc");
    EXPECT_STREQ(ask_attribute(PAL_ask_subnode(shown, "PreviewImage"), "location"), "m8.png");
    // The second entry was made without a picture, yet its PreviewImage element is there.
    EXPECT_TRUE(PAL_ask_subnode(PAL_ask_entry_presentation(PAL_ask_entry(&read, "id1")), "PreviewImage"));
}

TEST_F(PaletteFile, IsReadByItsFirstElementsOfEachName) {
    parse(R"(<Palette>text<!-- old --><Presentation name="first"/><Presentation name="second" application="All"/>
        <PaletteEntry id="a"><ObjectData class=""/></PaletteEntry>
        <PaletteEntry id="b"><Presentation/><ObjectData class="QDHistory"><ObjectData class="Inferred">
          <Filename><!-- a part -->bolt.prt</Filename></ObjectData></ObjectData></PaletteEntry>
        <PaletteEntry id="b" transferable="all_no"/></Palette>)");
    EXPECT_EQ(take(PAL_ask_palette_name(&palette)), "first");
    // The first Presentation counts as a whole: its missing application isn't filled in from the
    // second one, which says All.
    EXPECT_EQ(PAL_ask_palette_application(&palette), nullptr);
    EXPECT_EQ(PAL_ask_entry_class_name(PAL_ask_entry(&palette, "a")), nullptr);
    // Two entries are called b; the one with data comes first and is the one found. Its class is
    // QDHistory, while the inner class is that of the ObjectData nested in it, and data is set to
    // this inner node.
    XERCES_DOM_node *entry = PAL_ask_entry(&palette, "b"), *data = nullptr;
    EXPECT_EQ(take(PAL_ask_entry_class_name(entry)), "QDHistory");
    EXPECT_STREQ(PAL_ask_entry_inner_class_and_node(PAL_ask_entry_object_data(entry), &data), "Inferred");
    XERCES_DOM_node* name = PAL_ask_subnode(data, "Filename");
    EXPECT_EQ(take(PAL_ask_node_text(name)), "bolt.prt");
    PAL_set_node_text(&palette, name, "nut.prt");
    PAL_set_node_text(&palette, PAL_ask_entry_presentation(entry), "new");
    // A second call replaces the text, giving newer and not newnewer. In Filename the comment
    // stays and only the text beside it changes.
    PAL_set_node_text(&palette, PAL_ask_entry_presentation(entry), "newer");
    EXPECT_EQ(write_text(name), "<Filename>\n  <!-- a part -->nut.prt</Filename>\n");
    EXPECT_EQ(write_text(PAL_ask_entry_presentation(entry)), "<Presentation>newer</Presentation>\n");
}

TEST_F(PaletteFile, AnswersNothingForNothing) {
    EXPECT_EQ(PAL_ask_entry(&palette, "a"), nullptr);
    EXPECT_EQ(PAL_ask_entry(nullptr, "a"), nullptr);
    EXPECT_EQ(PAL_ask_palette_name(nullptr), nullptr);
    EXPECT_EQ(PAL_ask_entry_inner_class_and_node(nullptr, nullptr), nullptr);
    EXPECT_EQ(PAL_ask_entry_pin_state(nullptr), 0);
    EXPECT_EQ(PAL_create_entry_node(&palette, "a", nullptr, "", "", "", "", ""), nullptr);
    EXPECT_EQ(PAL_create_empty_palette(nullptr, "a", "", "", ""), nullptr);
    // The setters answer nothing, so the check is simply that they return when the document or
    // node is null or empty.
    PAL_set_palette_name(&palette, "a"), PAL_set_palette_translate(nullptr, true), PAL_set_entry_pin_state(nullptr, 1);
    PAL_set_node_text(&palette, nullptr, "a");
}

TEST_F(PaletteFile, IsUtf8WhateverTheNamesAre) {
    // Latin 1, UTF-8, half a pair, what stands for a byte in the file, cut short
    const std::string name = "M\xFCller \xC3\xBC \xED\xA0\x80 \xEE\xBE\x80 \xEE\xBE";
    // A byte that isn't UTF-8 is written as a character that stands for it: FC becomes EE BF BC,
    // which is U+EFFC. EE BE 80 in the name is already such a character, U+EF80, so it must not
    // come back as the single byte 80.
    PAL_create_empty_palette(&palette, name.c_str(), "", nullptr, "All");
    PAL_write_palette_to_file(&palette, file.c_str());
    std::string text;
    CFI_read_file(file, &text);
    EXPECT_THAT(text, testing::HasSubstr("M\xEE\xBF\xBCller \xC3\xBC "));
    XERCES_DOM_ctx read;
    ASSERT_EQ(parse_file(&read, file), 0);
    EXPECT_EQ(take(PAL_ask_palette_name(&read)), name);
}

TEST_F(PaletteFile, StaysWhenItCannotBeWrittenAndGoesWithoutADocument) {
    PAL_create_empty_palette(&palette, "a", "", nullptr, "All");
    // The folder /none doesn't exist, so the write throws and also leaves a line in the log.
    EXPECT_THROW(PAL_write_palette_to_file(&palette, "/none/x.pax"), QDS::Error::Severe);
    EXPECT_THAT(ERROR_ask_log(), testing::Contains("PAL::WRITE - Cannot write Palette to /none/x.pax"));
    PAL_write_palette_to_file(&palette, file.c_str());
    EXPECT_EQ(CFI_ask_file_exist(file), 0);
    // The file just written has a question mark in its name, which is refused here, so the
    // leniency ended with the write.
    EXPECT_EQ(CFI_merge_filespec("", "a?b"), "") << "names are checked again";
    // Writing no document removes the file: the existence check answers 0 before and something
    // else after.
    PAL_write_palette_to_file(nullptr, file.c_str());
    EXPECT_NE(CFI_ask_file_exist(file), 0);
}

}  // namespace
