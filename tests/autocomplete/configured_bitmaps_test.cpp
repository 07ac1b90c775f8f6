// The bitmaps of conditional formatting, read from a file that somebody else wrote.
#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "qdutilsint/autocomplete/GatewayUI_configured_bitmaps.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"

using namespace QDS::GatewayUI::Autocomplete;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

namespace {

// Holds one configuration file, one dictionary and one result for a test. Members are initialized
// before the constructor body runs, so the folder already exists when the body fills it. Only
// green and red get bitmap files, which makes any other name in a configuration a missing bitmap.
class ConfiguredBitmaps : public testing::Test {
protected:
    ConfiguredBitmaps() {
        ENV_set_variable("QDII_BASE_DIR", folder.c_str());
        CFI_create_directory(folder + "/bitmaps");
        for (const char* bitmap : {"green_16", "red_48"}) CFI_replace_file(folder + "/bitmaps/" + bitmap + ".bmp", "");
    }
    // Overwrites the file but keeps the result and the dictionary, so a second call in a test
    // meets what the first one left.
    void load(const std::string& text) {
        CFI_replace_file(file, text);
        GatewayUI_loadConfiguredBitmaps(file, &configured, words.GetDictionary());
    }
    // The folder must be declared before the file, whose path is built from it.
    const std::string folder = CFI_ask_temporary_directory(), file = folder + "/bitmap_config.xml";
    const AutocompleteOption words{HQ_BITMAP, true};
    QDS::Gateway::ConfigurationBitmap configured;
};

// The text is loaded without and then with pink. First only blue is missing, which gives the
// singular message; then blue and pink are, which gives the plural one. The repeated green counts
// once, and the empty and nested Bitmap elements give no name.
TEST_F(ConfiguredBitmaps, AreThoseThatExistAndTheUserHearsOfTheOthers) {
    const std::string text = R"(<BitmapList> <!-- ours -->
        <Category name="Status">text <Bitmap>green</Bitmap><Bitmap>red</Bitmap><Bitmap>green</Bitmap>
            <Bitmap/><Bitmap><b/></Bitmap><Bitmap>blue</Bitmap></Category>
        <Category name="Other"><Bitmap>red</Bitmap>%s</Category></BitmapList>)";
    UI_script user{
        {"Bitmap Configuration",
         {[] {
              EXPECT_THAT(UI_show()[0], AllOf(HasSubstr("This bitmap defined"), HasSubstr("  blue\n"),
                                              HasSubstr("This bitmap will not")));
          },
          "press OK"}},
        {"Bitmap Configuration",
         {[] { EXPECT_THAT(UI_show()[0], AllOf(HasSubstr("These bitmaps defined"), HasSubstr("  pink\n"))); },
          "set \"Do not show this again\" on", "press OK"}}};
    load(QDS::UString::format(text, "").to_locale());
    // Other comes before Status although the file has them the other way round.
    EXPECT_THAT(configured.GetCategories(),
                ElementsAre(Pair("Other", ElementsAre("red")), Pair("Status", ElementsAre("green", "red"))));
    EXPECT_TRUE(words.GetDictionary()->IsWordInDictionary("red"));
    EXPECT_FALSE(words.GetDictionary()->IsWordInDictionary("blue"));
    const std::string more = QDS::UString::format(text, "<Bitmap>pink</Bitmap>").to_locale();
    // The script has no answer left after the plural message, whose switch turns off further ones,
    // so the last load must not ask.
    load(more);
    load(more);  // in silence
}

TEST_F(ConfiguredBitmaps, DoNotComeFromFilesThatCannotBeRead) {
    // This has to come before the first load, which would create the file.
    GatewayUI_loadConfiguredBitmaps(file, &configured, nullptr);
    EXPECT_THAT(ERROR_ask_log(), Contains("Bitmap configure file is not found: " + file));
    try {
        load("<BitmapList><Category");
        FAIL();
    } catch (const QDS::Error::Exception& error) {
        EXPECT_EQ(error.GetCode(), 4000016);
        EXPECT_THAT(error.what(), HasSubstr("XML parser error: "));
    }
    // Well-formed XML with the wrong root raises no exception: it leaves an assertion and no
    // categories.
    load("<Bitmaps/>");
    EXPECT_EQ(take_assertions().at(0), "nodeName != 0 && STR_compare_i(\"BitmapList\", nodeName) == 0");
    EXPECT_TRUE(configured.GetCategories().empty());
}

}  // namespace
