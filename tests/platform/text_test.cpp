#include "corebase/text.h"

#include <gtest/gtest.h>

#include <algorithm>

using QDS::UString;

TEST(Text, ComparesIgnoringCaseInEveryScript) {
    EXPECT_TRUE(UString("Größe ÉLAN Ж").equal_i("gRÖßE élan ж"));
    EXPECT_EQ(UString("Größe ÉLAN Ж").to_lower(), "größe élan ж");
    EXPECT_EQ(STR_compare_i("abc", "ABD"), -1);
    EXPECT_EQ(STR_compare_i("abc", "AB"), 1);
    EXPECT_EQ(STR_ncompare_i("Extrude(3)", "extrusion", 5), 0);
    EXPECT_EQ(STR_ncompare_i("ext", "extrusion", 5), -1);
}

TEST(Text, KeepsBytesThatBelongToNoCharacter) {
    const std::string odd = "A\xC3|\xFF\xE2\x82|\xC0\xAF|\xF8|\x80";
    EXPECT_EQ(UString(odd).to_lower().to_locale(), "a" + odd.substr(1));
    EXPECT_FALSE(UString("\xC0\xAF").equal_i("/"));
    EXPECT_EQ(STR_compare_i("\xFF", "\xFE"), 1);
}

TEST(Text, SortsNamesAsPeopleDo) {
    std::vector<std::string> names = {"sketch 10", "Sketch 9", "b", "sketch 010", "A", "a", "Sketch", "p2x3", "p2x20"};
    const auto sorted = [&names](auto order) {
        std::ranges::sort(names, [&](const auto& a, const auto& b) { return order(a, b) < 0; });
        return names;
    };
    EXPECT_EQ(
        sorted(QDS::UStringAlphanumericCollation::compare),
        (std::vector<std::string>{"A", "a", "b", "p2x3", "p2x20", "Sketch", "Sketch 9", "sketch 010", "sketch 10"}));
    EXPECT_EQ(sorted(STR_collate), (std::vector<std::string>{"A", "a", "b", "p2x20", "p2x3", "Sketch", "sketch 010",
                                                             "sketch 10", "Sketch 9"}));
}

TEST(Text, IsCutBetweenCharacters) {
    EXPECT_EQ(UString("a€😀").size(), 3u);
    EXPECT_EQ(STR_cut("a€😀b", 7), "a€");
    EXPECT_EQ(STR_cut("a€😀b", 8), "a€😀");
    EXPECT_EQ(STR_cut("a€😀b", 100, 2), "a€");
    char buffer[6] = "?????";
    STR_copy_nchars(buffer, "a€€", sizeof buffer);
    EXPECT_STREQ(buffer, "a€");
}

TEST(Text, FormatsByWhatTheArgumentsAre) {
    EXPECT_EQ(UString::format("%U (%d)", UString("Masse"), 2), "Masse (2)");
    EXPECT_EQ(UString::format("[%-6s|%6U|%.2s]", "Größe", "Ä", std::string("Länge")), "[Größe |     Ä|Lä]");
    EXPECT_EQ(UString::format("%03d %.2f %g %lu %x 100%%", 7, 2.5, 0.1, 4000000000u, 255),
              "007 2.50 0.1 4000000000 ff 100%");
    EXPECT_EQ(UString::format("%s of %d, %s %", 3, "four"), "3 of four, %s %");
    const std::unique_ptr<TEXT_s> name(TEXT_create_string("sin")),
        entry(TEXT_format_string("%T()%T", name.get(), (TEXT_s*)nullptr));
    EXPECT_EQ(*entry, "sin()");
}
