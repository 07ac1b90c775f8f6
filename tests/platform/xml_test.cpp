#include "corebase/xml.h"

#include <gtest/gtest.h>

#include "corebase/cfi.h"

using namespace pvtbl_qdxml;

namespace {
class Xml : public testing::Test {
protected:
    int parse(std::string_view text) {
        CFI_replace_file(file, text);
        return parse_file(&context, file);
    }
    const std::string file = CFI_merge_filespec(CFI_ask_temporary_directory(), "x.xml");
    XERCES_DOM_ctx context;
};
}  // namespace

TEST_F(Xml, ReadsWhatAFileSays) {
    ASSERT_EQ(parse("\xEF\xBB\xBF<?xml version='1.0'?><!-- hi --><List w='7' on='yes' odd='7mm'>\n  <!-- one -->"
                    "<Name>Größe &amp; <![CDATA[<b>]]></Name>\n</List>"),
              0);
    const XERCES_DOM_node* root = ask_root(&context);
    EXPECT_STREQ(ask_name(root), "List");
    int width = 1;
    bool on = false;
    EXPECT_TRUE(ask_attribute(root, "w", &width) && ask_attribute(root, "on", &on));
    EXPECT_FALSE(ask_attribute(root, "odd", &width) || ask_attribute(root, "none", &width) ||
                 ask_attribute(root, "none", &on));
    EXPECT_EQ(width, 7);
    EXPECT_TRUE(on);
    EXPECT_STREQ(ask_attribute(root, "none"), "");
    EXPECT_EQ(ask_type(ask_first_child(root)), comment);
    const XERCES_DOM_node* name = ask_next_sibling(ask_first_child(root));
    EXPECT_EQ(ask_type(name), element);
    EXPECT_EQ(ask_type(ask_first_child(name)), text);
    EXPECT_STREQ(ask_value(ask_first_child(name)), "Größe & ");
    EXPECT_EQ(ask_next_sibling(name), nullptr);
    EXPECT_EQ(ask_first_child(nullptr), nullptr);
}

TEST_F(Xml, RefusesWhatIsNoDocumentAndFetchesNothing) {
    for (const char* text : {"", "text", "<a>", "<a></b>", "<a"}) {
        EXPECT_NE(parse(text), 0) << text;
        EXPECT_NE(context.error, "");
        EXPECT_EQ(ask_document(&context), nullptr);
        EXPECT_EQ(ask_root(&context), nullptr);
    }
    EXPECT_NE(parse_file(&context, "http://localhost/x.xml"), 0);
    ASSERT_EQ(parse("<!DOCTYPE a [<!ENTITY e SYSTEM \"" + file + "\">]><a>&e;</a>"), 0);
    EXPECT_STREQ(ask_value(ask_first_child(ask_root(&context))), "&e;");
}

TEST_F(Xml, WritesWhatWasBuilt) {
    XERCES_DOM_node* palette = create_document(&context, "Palette");
    XERCES_DOM_node* entry = create_element(&context, "Entry");
    set_attribute(entry, "name", "<\"ä\">\n"), set_attribute(entry, "view", -3), set_attribute(entry, "view", 4);
    set_attribute(entry, "pinned", true);
    XERCES_DOM_node* note = create_text(&context, "old");
    append_child(entry, note), append_child(palette, entry);
    set_value(note, " a < b ");
    XERCES_DOM_node* gone = create_element(&context, "Gone");
    append_child(palette, gone), remove_node(&context, gone);

    XERCES_DOM_ctx other;
    append_child(create_document(&other, "Copy"), import_node(&other, entry));
    ASSERT_EQ(write_file(&other, file), 0);
    ASSERT_EQ(write_file(&context, file + "2"), 0);
    std::string written;
    CFI_read_file(file + "2", &written);
    EXPECT_EQ(written,
              "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<Palette>\n  <Entry name=\"&lt;&quot;ä&quot;>&#10;\" "
              "view=\"4\" pinned=\"true\"> a &lt; b </Entry>\n</Palette>\n");
    ASSERT_EQ(parse_file(&context, file), 0);
    EXPECT_STREQ(ask_attribute(ask_first_child(ask_root(&context)), "name"), "<\"ä\">\n");
}

TEST_F(Xml, CarriesANodeAsTextFromOneDocumentToAnother) {
    ASSERT_EQ(parse_text(&context, "<Palette><Entry id='a' old='1'><Note>a &lt; b</Note></Entry></Palette>"), 0);
    XERCES_DOM_node* entry = ask_first_child(ask_root(&context));
    remove_attribute(entry, "old"), remove_attribute(entry, "none");
    XERCES_DOM_ctx other;
    ASSERT_EQ(parse_text(&other, write_text(entry)), 0);
    EXPECT_STREQ(ask_attribute(ask_root(&other), "id"), "a");
    EXPECT_STREQ(ask_attribute(ask_root(&other), "old"), "");
    EXPECT_STREQ(ask_value(ask_first_child(ask_first_child(ask_root(&other)))), "a < b");

    XERCES_DOM_node* first = import_node(&context, ask_root(&other));
    set_attribute(first, "id", "first");
    insert_before(entry, first);
    EXPECT_EQ(ask_first_child(ask_root(&context)), first);
    EXPECT_EQ(ask_next_sibling(first), entry);
    EXPECT_NE(parse_text(&context, "no document"), 0);
    EXPECT_EQ(ask_root(&context), nullptr);
    EXPECT_EQ(write_text(nullptr), "");
}

TEST_F(Xml, TakesAnyDepth) {
    std::string text;
    constexpr int depth = 200000;
    for (int i = 0; i < depth; ++i) text += "<a>";
    for (int i = 0; i < depth; ++i) text += "</a>";
    ASSERT_EQ(parse_text(&context, text), 0);
    XERCES_DOM_ctx other;
    append_child(create_document(&other, "copy"), import_node(&other, ask_root(&context)));
    remove_node(&other, ask_first_child(ask_root(&other)));
}
