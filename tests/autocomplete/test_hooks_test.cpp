// Searches that the application's automated tests run through the library's interface, and the files they leave.
#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/installation.h"
#include "corebase/interfaces.h"
#include "corebase/xml.h"
#include "modelstore/exp.h"
#include "qdutilsint/services/library_interfaces.h"

using namespace QDS;
using testing::ElementsAre;

namespace {

// Supplies one word per source: mm is the only unit of the sample file, and margin an expression
// of the root part. The folder for the dumps is not created here, so the search has to do it.
class CompletionHooks : public testing::Test {
protected:
    CompletionHooks() {
        ENV_set_variable("CORVID_IS_RUNNING", "1");
        ENV_set_variable("CORVID_GROUP_ROOT", root.c_str());
        CFI_create_directory(root + "/parts/autocomplete");
        sample("unit_sample.txt", "mm\n");
        CONTEXT_set_root_part(part);
        EXP_create(part, "margin", "1");
    }
    void sample(const std::string& name, const char* text) {
        CFI_replace_file(root + "/parts/autocomplete/" + name, text);
    }
    // The list is taken by value so that tests can write it in braces and the library still gets a
    // variable.
    void search(const char* text, std::vector<UString> dictionaries) {
        library->KQTATSearchDictionary(text, folder.c_str(), dictionaries);
    }
    void search_words(const char* text, const char* dictionary, std::vector<UString> words) {
        library->KQTATSearchUserDictionary(text, folder.c_str(), dictionary, words);
    }
    // Reads a dump back and returns the values of its Match elements, in file order. The name
    // consists of the dictionaries searched and the text, all joined by underscores. The checks
    // use EXPECT because the fatal ASSERT forms cannot stand in a function that returns a value.
    std::vector<std::string> matches(const char* name) const {
        using namespace pvtbl_qdxml;
        XERCES_DOM_ctx document;
        EXPECT_EQ(parse_file(&document, CFI_merge_filespec(folder, name, CFI_completion_dump)), 0) << name;
        EXPECT_STREQ(ask_name(ask_root(&document)), "AutocompleteList");
        EXPECT_EQ(ask_attribute(ask_root(&document), "author"), SYS_ask_build_display_name());
        std::vector<std::string> values;
        for (auto* node = ask_first_child(ask_root(&document)); node; node = ask_next_sibling(node))
            if (ask_name(node) == std::string("Match")) values.push_back(ask_attribute(node, "value"));
        return values;
    }

    const std::string root = CFI_ask_temporary_directory(), folder = root + "/new/dumps";
    const tag_t part = PART_create("plate", "", PART_metric);
    System::ILibQdutilsint* const library = System::GetInterface<System::ILibQdutilsint>();
};

// The file name shows which dictionaries were really used: function in lower case is no identifier
// and USER_DICTIONARY is not shared, so both drop out. An empty list stands for expressions,
// functions and units.
TEST_F(CompletionHooks, SearchTheSharedDictionariesThatAreNamed) {
    search("m", {"UNIT", "function", "USER_DICTIONARY", "EXPRESSION"});
    EXPECT_THAT(matches("expression_unit_m"), ElementsAre("margin"));
    // Units are offered after an opening bracket, so mm is found here, while the plain m above
    // gave only margin.
    search("2[m", {});
    EXPECT_THAT(matches("expression_function_unit_2[m"), ElementsAre("mm"));
    // The slash becomes an underscore, which keeps the dump inside its folder.
    search("../x", {"UNIT"});
    EXPECT_THAT(matches("unit_.._x"), ElementsAre());

    TAG_ask<PART_part>(part)->SetUserAttribute("Material", "Steel");
    search("m", {"PART_ATTRIBUTE"});
    EXPECT_THAT(matches("part_attribute_m"), ElementsAre("Material"));

    ENV_set_variable("QDII_BASE_DIR", root.c_str());
    CFI_create_directory(root + "/bitmaps");
    CFI_replace_file(root + "/bitmaps/green_16.bmp", "");
    sample("bitmap_config.xml", "<BitmapList><Category name='Status'><Bitmap>green</Bitmap></Category></BitmapList>");
    search("g", {"HQ_BITMAP"});
    EXPECT_THAT(matches("hq_bitmap_g"), ElementsAre("green"));
}

// The caller's words are searched only under an identifier meant for them. With UNIT the search
// falls back to the three shared dictionaries, and m2 is not found.
TEST_F(CompletionHooks, SearchTheCallersWords) {
    search_words("m", "UNIT_USER_DICTIONARY", {"mm", "kg", "m2"});
    EXPECT_THAT(matches("unit_user_dictionary_m"), ElementsAre("m2", "mm"));
    search_words("m", "UNIT", {"m2"});
    EXPECT_THAT(matches("expression_function_unit_m"), ElementsAre("margin"));

    // For this many matches the dump holds a single entry with their number instead of the words.
    std::vector<UString> many;
    for (int i = 0; i < 60; ++i) many.push_back("p" + std::to_string(i));
    search_words("p", "USER_DICTIONARY", many);
    EXPECT_THAT(matches("user_dictionary_p"), ElementsAre("Found 60 matches"));
}

// Properties before the first BEGIN_TYPE, comments, blank lines, lines with too few fields and
// those marked False are left out; the mark is read without regard to case. Item appears twice: it
// is found under its later name Part, but with the properties of its first block, so Next is
// missing.
TEST_F(CompletionHooks, SearchThePropertiesOfTheSampleFile) {
    sample("wx_property_sample.txt",
           "stray$$Nothing$True\nBEGIN_TYPE\nItem$Old\n#note$$Note$True\nname$$Name$TRUE\nno$$Not$False\n\nshort$$Nil\n"
           "number$x$Number$True\nBEGIN_TYPE\nText$Document\nnovel$$Novel$True\n"
           "BEGIN_TYPE\nItem$Part\nnext$$Next$True\nBEGIN_TYPE\n");
    library->KQTATSearchWXDictionary("n", folder.c_str(), "Part");
    EXPECT_THAT(matches("wx_property_n"), ElementsAre("Name", "Number"));
    // The text is the same, so this dump replaces the previous one under the same name.
    library->KQTATSearchWXDictionary("n", folder.c_str(), "Document");
    EXPECT_THAT(matches("wx_property_n"), ElementsAre("Novel"));
}

}  // namespace
