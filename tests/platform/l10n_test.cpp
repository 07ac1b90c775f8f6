#include "corebase/l10n.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "corebase/env.h"

using QDS::System::L10N::Localize;

TEST(Localization, ShowsTheTextItselfWithoutItsNumber) {
    EXPECT_STREQ(nat110("##282Point"), "Point");
    EXPECT_STREQ(nat110("## 5"), "## 5");
    EXPECT_STREQ(nat110("Work"), "Work");
    EXPECT_EQ(Localize("nav_column_props", "TypeLabel", "Type", "Columns"), "Type");
}

TEST(Localization, ReadsTheCatalogueOfTheLanguage) {
    const std::filesystem::path kit = std::filesystem::temp_directory_path();
    std::filesystem::create_directories(kit / "localization/german");
    std::ofstream(kit / "localization/german/libdemo.xml")
        << R"(<catalogue><text key="##08Work">Arbeit</text><text source="a" key="Title">Titel</text></catalogue>)";
    const QDS::System::L10N::LibraryRegistrant registrant("libdemo"), missing("libother");
    ENV_set_variable("QDII_BASE_DIR", kit.c_str());
    ENV_set_variable("QDII_LANG", "german");
    EXPECT_STREQ(nat110("##08Work"), "Arbeit");
    EXPECT_STREQ(nat110("##09Work"), "Work");
    EXPECT_EQ(Localize("a", "Title", "Title"), "Titel");
    EXPECT_EQ(Localize("b", "Title", "Title"), "Title");
}
