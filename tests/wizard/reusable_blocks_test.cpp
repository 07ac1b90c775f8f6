#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "qdutilsint/wizard/StylerUtilities.h"
#include "tests/support/checks.h"

using namespace QDS::Styler;
using namespace pvtbl_qdxml;

namespace {

class ReusableBlocks : public testing::Test {
protected:
    ReusableBlocks() {
        EXPECT_EQ(CFI_create_directory(folder + "/application"), 0);
        EXPECT_EQ(CFI_set_default_directory(folder), 0);
        ENV_set_variable("QDII_USER_DIR", folder.c_str());
        for (const char* file : {"/near.dlx", "/application/near.dlx", "/application/far.dlx", "/other.xml"})
            EXPECT_EQ(CFI_replace_file(folder + file, ""), 0);
    }
    const std::string folder = CFI_ask_temporary_directory();
};

TEST_F(ReusableBlocks, AreDefinitionsThatTheSearchFinds) {
    for (const char* name : {"near.dlx", "far.dlx", "../elsewhere/far.dlx"}) EXPECT_TRUE(IsReusableBlock(name)) << name;
    for (const char* name : {"near", "other.xml", "missing.dlx", "ne*r.dlx", ""})
        EXPECT_FALSE(IsReusableBlock(name)) << name;
    bool found = false;
    EXPECT_EQ(SearchDlxFileInDirectories("near.dlx", found), folder + "/near.dlx");
    EXPECT_EQ(SearchDlxFileInDirectories("far.dlx", found), folder + "/application/far.dlx");
}

TEST_F(ReusableBlocks, AreNamedByTheirPresentationOrTheirFile) {
    ASSERT_EQ(
        CFI_replace_file("dialog.xml", R"(<d><a><b><item class="near.dlx"/></b></a><x/><Presentation name="Bolt"/>)"
                                       R"(<a><b><item class="far.dlx"/></b></a></d>)"),
        0);
    XERCES_DOM_ctx document;
    ASSERT_EQ(parse_file(&document, "dialog.xml"), 0);
    std::vector<QDS::UString> names;
    for (auto* node = ask_first_child(ask_root(&document)); node; node = ask_next_sibling(node))
        if (auto* item = ask_first_child(ask_first_child(node)))
            names.push_back(ReusableBlockUtility(item).GetDisplayBlockName());
    EXPECT_THAT(names, testing::ElementsAre("Bolt", "far"));
    EXPECT_FALSE(ReusableBlockUtility(ask_root(&document)).IsReusableBlock());
    EXPECT_THAT(take_assertions(), testing::ElementsAre("tagName == PROPERTY_ITEM"));
}

TEST(NiceNames, AreIdentifiers) {
    for (const auto& [name, nice] : {std::pair("9 Lives-2", "Panelcraft9Lives2"),
                                     {"", "Panelcraft"},
                                     {"?!", "Panelcraft"},
                                     {"a_b", "a_b"},
                                     {"Größe — \xff", "Größe"}})
        EXPECT_EQ(ConvertToNiceName(name), nice);
}

}  // namespace
