// Navigators' trees as files, and the order of their rows.
#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "corebase/sm.h"
#include "modelstore/part_sil.h"
#include "qdutilsint/nav/nav.h"
#include "tests/support/script.h"
#include "widgetry/trees/qdtl.h"

using namespace QDS;
using testing::ElementsAre;

namespace {

class NavExport : public testing::Test {
protected:
    // Body is expanded and Closed is not, so the row "hidden" must appear in no output. The texts
    // hold what needs care in a page or a table: angle brackets, an ampersand, quotes, a comma, a
    // line break, a leading "=" and letters beyond ASCII.
    void SetUp() override {
        tree.InsertColumn({.title = "Name"});
        tree.InsertColumn({.title = "Formula", .shown = false});
        tree.InsertColumn({.title = "Size \"mm\""});
        TL_item_s* body = add("Body <1> & \"co\"", "=p1,p2", "-2.5");
        add("Höhle", "", "a\nb", body);
        add("hidden", "", "", add("Closed", "", ""));
        tree.ExpandItem(body, TL_expand);
    }
    // Adds a row and fills its cells from column 0 on in the order of the arguments, the hidden
    // column included.
    TL_item_s* add(const char* name, const char* formula, const char* size, TL_item_s* parent = TL_root) {
        TL_item_s* item = tree.InsertItem(OM_create_object<QDTL_node>(), parent);
        int column = 0;
        for (const char* text : {name, formula, size}) tree.SetCellText(item, column++, text);
        return item;
    }
    // A file that can't be read fails the test here, and the empty text returned then fails the
    // comparison too.
    static std::string read(const std::string& name) {
        std::string text;
        EXPECT_EQ(CFI_read_file(NAV_ask_html_directory() + "/" + name, &text), 0);
        return text;
    }
    TL_tree_list tree;
};

TEST_F(NavExport, APageShowsTheRowsAsTheTreeDoes) {
    // The title is kept in the page, with its brackets escaped, but not in the file name: the
    // slash, the colon and both brackets each become an underscore there, while the blank stays.
    NAV_output_html(&tree, "Part/Navigator: <Main>");
    const std::string page = read("Part_Navigator_ _Main_.html");
    EXPECT_THAT(page, testing::HasSubstr("<h1>Part/Navigator: &lt;Main&gt;</h1>"));
    // The hidden Formula column is left out. The child row is indented by its style, and quotes
    // remain as they are because they are harmless between tags.
    EXPECT_THAT(page, testing::HasSubstr("<tr><th>Name</th><th>Size \"mm\"</th></tr>"
                                         "<tr><td>Body &lt;1&gt; &amp; \"co\"</td><td>-2.5</td></tr>"
                                         "<tr><td style=\"padding-left: 2em\">Höhle</td><td>a\nb</td></tr>"
                                         "<tr><td>Closed</td><td></td></tr></table>"));
    EXPECT_THAT(MT_ask_status_area(), testing::EndsWith("Part_Navigator_ _Main_.html"));
    char* html;
    // Composing yields the very text that was written to the file, in SM memory that the caller
    // has to free.
    NAV_compose_html(&tree, "Part/Navigator: <Main>", &html);
    EXPECT_EQ(html, page);
    SM_free(html);
}

TEST_F(NavExport, ATableHoldsAllColumnsButThoseFlaggedOut) {
    // Without a choice of columns the hidden one is written as well, unlike in a page. Quotes are
    // doubled, and two blanks stand for a level of the tree. The apostrophe before "=p1,p2" keeps
    // a spreadsheet from calculating it, whereas the number -2.5 goes without one.
    NAV_output_spreadsheet(&tree, "Table");
    EXPECT_EQ(
        read("Table.csv"),
        "\xEF\xBB\xBF\"Name\",\"Formula\",\"Size \"\"mm\"\"\"\r\n"
        "\"Body <1> & \"\"co\"\"\",\"'=p1,p2\",\"-2.5\"\r\n\"  Höhle\",\"\",\"a\nb\"\r\n\"Closed\",\"\",\"\"\r\n");
    // A column is left out when its flag is false. The name is taken already, so the new file gets
    // "_2" and the first one stays.
    std::map<int, bool> columns{{0, true}, {1, false}, {2, false}};
    NAV_output_spreadsheet(&tree, "Table", columns);  // beside the first one
    EXPECT_EQ(read("Table_2.csv"),
              "\xEF\xBB\xBF\"Name\"\r\n\"Body <1> & \"\"co\"\"\"\r\n\"  Höhle\"\r\n\"Closed\"\r\n");
}

TEST_F(NavExport, RequirementsAreToldInWords) {
    TL_item_s* width = add("width", "", "81");
    // The icon is what tells the state of a requirement. It brings in a further column that the
    // other exports don't have.
    tree.SetItemIcons(width, "requirement_failed", "requirement_failed");
    tree.SetItemIcons(add("Needs", "", ""), "requirement_spec", "requirement_spec");  // a document
    NAV_output_spreadsheet(&tree, "Checks");
    const std::string table = read("Checks.csv");
    EXPECT_THAT(table, testing::HasSubstr("\"Size \"\"mm\"\"\",\"Requirement\"\r\n"));
    // Rows without a result, the document among them, still get an empty cell so that the lines
    // stay equally long.
    EXPECT_THAT(table, testing::HasSubstr("\"Closed\",\"\",\"\",\"\"\r\n\"width\",\"\",\"81\",\"failed\"\r\n"
                                          "\"Needs\",\"\",\"\",\"\"\r\n"));
    NAV_output_html(&tree, "Checks");
    EXPECT_THAT(read("Checks.html"), testing::HasSubstr("<td>width</td><td>81</td><td>failed</td></tr>"));
}

TEST_F(NavExport, WithoutTheRightNothingIsWritten) {
    std::vector<std::string> asked;
    // Notes what is asked for and refuses it, so the list shows that both exports ask, and under
    // which names.
    PART_SIL_set_policy([&](tag_t, const std::string& application, const std::string& action, const std::string&) {
        asked.push_back(application + ": " + action);
        return false;
    });
    // Two dialogs are expected, one for each refused export.
    UI_script user{{"Classified Data", {"press OK"}}, {"Classified Data", {"press OK"}}};
    NAV_output_html(&tree, "Refused");
    NAV_output_spreadsheet(&tree, "Refused");
    EXPECT_THAT(asked, ElementsAre("Navigator: Export to browser", "Navigator: Export to spreadsheet"));
    // The function answers 0 for a file that exists.
    EXPECT_NE(CFI_ask_file_exist(NAV_ask_html_directory() + "/Refused.html"), 0);
    EXPECT_NE(CFI_ask_file_exist(NAV_ask_html_directory() + "/Refused.csv"), 0);
}

TEST(NavSort, ComparesTextsWithTheirNumbersOrNumbersAlone) {
    TL_tree_list tree;
    TL_item_s *first = tree.InsertItem(nullptr), *second = tree.InsertItem(nullptr);
    // Alphanumerically, digits count as one number, so Item2 comes before Item10, and letters come
    // after digits. Numerically, a text without a number counts as 0: the empty one is greater
    // than -1.5, "Info" is less than 5, and "" equals "mm".
    const struct {
        const char *first, *second;
        int alphanumeric, numeric;
    } cases[] = {{"10", "9", 1, 1}, {"Item2", "Item10", -1, 0}, {"", "-1.5", -1, 1},
                 {"", "mm", -1, 0}, {"Info", "5", 1, -1},       {"7", "7", 0, 0}};
    for (const auto& expected : cases) {
        tree.SetCellText(first, 3, expected.first), tree.SetCellText(second, 3, expected.second);
        EXPECT_EQ(NAV_sort_alphanumeric_function(&tree, 3, first, second), expected.alphanumeric) << expected.first;
        EXPECT_EQ(NAV_sort_numeric_function(&tree, 3, first, second), expected.numeric) << expected.first;
    }
}

}  // namespace
