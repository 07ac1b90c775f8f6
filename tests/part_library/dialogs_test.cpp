// The dialogs in which a part is looked for.
#include "corebase/error.h"
#include "corebase/sm.h"
#include "defaultset/defaults.h"
#include "modelstore/part.h"
#include "qdutilsint/part_library/class_selection.h"
#include "qdutilsint/part_library/search_criteria.h"
#include "qdutilsint/part_library/search_results.h"
#include "qdutilsint/part_library/table.h"
#include "qdutilsint/part_library/template_attributes.h"
#include "tests/part_library/library.h"
#include "toolshelf/listwin.h"

using namespace QDS;
using testing::ElementsAre, testing::IsEmpty, testing::StrEq;

// ---- Classes ----
namespace {
// Holds the input record and the record set that a dialog hands out. The fixtures for criteria and
// results derive from it, so its set up applies to them too.
struct LibraryClasses : PartLibrary {
    ui_lib_class_sel_data_s record{.dbc = &library, .mode = 1};
    RSET* found = nullptr;
    // The test owns what a dialog returns. A test that runs a dialog again has to free the former
    // set first, because the pointer is overwritten.
    ~LibraryClasses() override { delete found; }
    // Position 0 is Screws and 1 is Nuts; at() throws for a position beyond the subclasses.
    const char* ask_class(int position) { return library.AskSubclasses("fasteners").at(position); }
};
constexpr auto classes_title = "Library Class Selection", criteria_title = "Search Criteria";
}  // namespace

TEST_F(LibraryClasses, OneIsCountedAndItsRecordsAreFound) {
    // OK is missing for the top class and for Rivets and can be pressed once Screws is selected.
    // The count is a mere (n) until it is asked for, and then 4.
    UI_script user{{classes_title,
                    {sees("Fasteners *"), sees("<OK>", false), "select Rivets", sees("<OK>", false), "select Screws",
                     sees("Count Matches(n)"), "press Count Matches", sees("Count Matches (4)"), "press OK"}}};
    EXPECT_EQ(UI_LIB_class_sel_dialog(&record, &found), MT_OK);
    EXPECT_EQ(record.selected_class, ask_class(0));
    EXPECT_THAT(keys_of(found), ElementsAre("A", "B", "C", "D"));
}

// A class is toggled in the list whenever it enters or leaves the selection. Selecting Nuts takes
// the top out, which adds fasteners, and brings nuts in, which removes them. Selecting Screws
// takes nuts out, which adds them again, and adds screws. That gives the order fasteners, nuts,
// screws, and Cancel does not take it back.
TEST_F(LibraryClasses, SelectionTogglesWhatWasPickedBefore) {
    const char *screws = ask_class(0), *nuts = ask_class(1);
    record.picked_classes = {nuts};
    record.mode = 0;
    UI_script user{{classes_title, {"select Nuts", sees("Count Matches", false), "select Screws", "press Cancel"}}};
    EXPECT_EQ(UI_LIB_class_sel_dialog(&record, nullptr), MT_CANCEL);
    // The top goes out of the selection at first, and the nuts do when the screws come in.
    EXPECT_THAT(record.picked_classes, ElementsAre(StrEq("fasteners"), nuts, screws));
}

TEST_F(LibraryClasses, PreselectedOneIsShownAndCanBeTaken) {
    record.selected_class = ask_class(1);
    UI_script user{{classes_title, {sees("Nuts *"), "press OK"}}, {classes_title, {"open Screws"}}};
    EXPECT_EQ(UI_LIB_class_sel_dialog(&record, &found), MT_OK);
    EXPECT_THAT(keys_of(found), ElementsAre("N"));
    // Freed by hand before the second run. The dialog then writes null, which the destructor can
    // delete without effect.
    delete found;
    EXPECT_EQ(UI_LIB_class_sel_dialog(&record, &found), MT_OK);
    EXPECT_EQ(found, nullptr) << "after a double-click";
    EXPECT_EQ(record.selected_class, ask_class(0));
}

TEST_F(LibraryClasses, TreeBeginsAtASingleSubclass) {
    // Without a root the tree skips to Fasteners, the single class at the top. Fasteners has
    // several subclasses and Screws is not followed by a single one either, so with these as root
    // the tree begins at the root itself.
    const std::pair<const char*, const char*> cases[] = {
        {nullptr, "- Fasteners *"}, {"fasteners", "- ROOT *"}, {"screws", "- ROOT *"}};
    for (const auto& [root, top] : cases) {
        record = {.dbc = &library, .root_class = root};
        UI_script user{{classes_title, {sees(top), "press Back"}}};
        EXPECT_EQ(UI_LIB_class_sel_dialog(&record, nullptr), MT_BACK);
    }
}

TEST_F(LibraryClasses, TooManyRecordsAreAskedFor) {
    record.selected_class = ask_class(0);
    CD_set_default("QD_libraryObjectLimit", "3");
    // Four records exceed the limit of 3: No leads back to the classes, Yes takes them all. With
    // the limit at 4 no question comes, since 4 is not greater than 4.
    UI_script user{{classes_title, {"press OK"}},
                   {"Count Matches", {sees("The number of matches is greater than 3."), "press No"}},
                   {classes_title, {"press OK"}},
                   {"Count Matches", {"press Yes"}},
                   {classes_title, {"press OK"}}};
    EXPECT_EQ(UI_LIB_class_sel_dialog(&record, &found), MT_OK);
    EXPECT_EQ(found->AskRowCount(), 4);
    delete std::exchange(found, nullptr);
    CD_set_default("QD_libraryObjectLimit", "4");
    EXPECT_EQ(UI_LIB_class_sel_dialog(&record, &found), MT_OK);
}

TEST_F(LibraryClasses, ApplicationHasItsSay) {
    int asked = 0;
    record.selected_class = ask_class(0);
    // Refuses the first OK, when asked becomes 1, and accepts the second. The dialog has to stay
    // open in between, so one script entry has two presses.
    record.appl_cb = [&](DLG_cb_data_s*, ui_lib_class_sel_data_s* told) { return told == &record && ++asked > 1; };
    UI_script user{{classes_title, {"press OK", "press OK"}}};
    EXPECT_EQ(UI_LIB_class_sel_dialog(&record, &found), MT_OK);
    EXPECT_EQ(asked, 2);
}

// ---- Criteria ----
namespace {
struct LibrarySearch : LibraryClasses {
    ui_lib_search_crit_data_s criteria{.dbc = &library,
                                       .class_name = ask_class(0),
                                       .allow_change_class = 1,
                                       .allow_query_text = 1,
                                       .execute_on_ok = 1,
                                       .search_units = 0};
    int search(ui_lib_appl_cbf_data_s* application = nullptr) {
        // Frees the set of the previous search, so a test can search more than once.
        delete std::exchange(found, nullptr);
        return UI_LIB_search_crit_dialog(&criteria, application, nullptr, &found);
    }
};
}  // namespace

TEST_F(LibrarySearch, AllCriteriaMustHold) {
    std::ofstream(folder / "legend.png") << "x";
    // Length and material leave 2 records, and the typed query must hold as well, which leaves A.
    // The column is called note], so in brackets it reads [note]]. The list shows the stored st
    // where the dialog offers Steel.
    UI_script user{{criteria_title,
                    {sees("Screws\n  Legend\n  legend\n"), sees("<List Results>  (not now)"), "set Length <20",
                     "set Material Steel", "press Count Matches", sees("Count Matches (2)"),
                     "set Enter Query [note]]=M8x20", "press List Results", "press OK"}}};
    EXPECT_EQ(search(), MT_OK);
    EXPECT_THAT(keys_of(found), ElementsAre("A"));
    EXPECT_THAT(LISTWIN_ask_lines(),
                ElementsAre("part   length   count   material   note]",  //
                            std::string(41, '-'), "A         9.0       3   st         M8x20"));
}

TEST_F(LibrarySearch, WithoutMatchesThereIsNothingToTake) {
    // A count without matches takes OK away until the query is cleared. A length that is no number
    // is reported when OK is pressed, and the dialog comes back instead of closing.
    UI_script user{{criteria_title,
                    {"set Length >100", "press Count Matches", sees("<OK>", false), "press Clear Query",
                     sees("Length: \n"), sees("[All]"), "set Length wide", "press OK"}},
                   {"Error in query string", {sees("takes a number"), "press OK"}},
                   {criteria_title, {"press Cancel"}}};
    EXPECT_EQ(search(), MT_CANCEL);
    EXPECT_THAT(criteria.saved_texts, IsEmpty()) << "only OK is remembered";
}

TEST_F(LibrarySearch, CriteriaComeBackByPosition) {
    criteria.search_units = 1;
    // The second search begins with the values confirmed in the first. Taking Nuts empties Length,
    // and cancelling the next change of class ends the search with UI_LIB_class_unchanged, though
    // Nuts stays the class.
    UI_script user{{criteria_title, {"set Length 1", "set Material Steel", "press OK"}},
                   {criteria_title, {sees("Length: 1"), sees("[Steel]"), "press Change Class"}},
                   {classes_title, {"open Nuts"}},
                   {criteria_title, {sees("Nuts"), sees("Length: \n"), "press Change Class"}},
                   {classes_title, {"press Cancel"}}};
    EXPECT_EQ(search(), MT_OK);
    EXPECT_THAT(keys_of(found), ElementsAre("C"));
    EXPECT_EQ(search(), UI_LIB_class_unchanged);
    EXPECT_EQ(criteria.class_name, ask_class(1));
}

TEST_F(LibrarySearch, ApplicationAddsItemsAndConditions) {
    std::string typed;
    std::vector<int> reasons;
    ui_lib_appl_cbf_data_s application{.enabled = 1};
    // Called with add_items, which is 1, when the dialog is built, and with 2 when the query is
    // cleared. It has to move index past the item it adds. The item points to typed, which must
    // therefore outlive the dialog.
    application.items_cb = [&](int reason, void*, DLG_cb_data_s*, MT_item_s* items, int* index) {
        reasons.push_back(reason);
        if (reason == ui_lib_appl_cbf_data_s::add_items)
            items[(*index)++] = {MT_TEXT, "Least Threads", &typed};
        else
            typed.clear();
    };
    // Adds to the criteria of the dialog: [count]>=5 together with a length under 10 leaves D.
    application.query_cb = [&](void*, QRY* query) {
        if (!typed.empty()) query->AddCondition("[count]>=" + typed);
    };
    UI_script user{{criteria_title,
                    {"set Least Threads 100", "press Clear Query", sees("Least Threads: \n"), "set Least Threads 5",
                     "set Length <10", "press OK"}}};
    EXPECT_EQ(search(&application), MT_OK);
    EXPECT_THAT(keys_of(found), ElementsAre("D"));
    EXPECT_THAT(reasons, ElementsAre(1, 2));
}

// ---- Results ----
namespace {
struct LibraryResults : LibraryClasses {
    RSET all{{{"part", RSET_text, {"A", "B", "C"}}, {"length", RSET_real, {" 10.50 ", "9", "1e16"}}}};
    RSET with_gaps{{{"part", RSET_text, {"A", "B", "C", "D"}}, {"length", RSET_integer, {"3", "", "1", "2"}}}};
    ui_lib_search_res_data_s results{.rset = &all};
    // Runs the dialog, checks its response and copies the keys into strings before the array is
    // freed. The array ends with a null pointer and may itself be null.
    std::vector<std::string> show(bool multiple, int response) {
        char** keys = nullptr;
        EXPECT_EQ(UI_LIB_search_res_dialog(&results, multiple, &keys), response);
        std::vector<std::string> selected;
        for (char** key = keys; key && *key; ++key) selected.emplace_back(*key);
        SM_free(keys);
        return selected;
    }
};
constexpr auto results_title = "Search Result";
}  // namespace

TEST_F(LibraryResults, NumbersAreSortedAndReadable) {
    // Sorted as numbers, the order is 9, 10.5, 1e16; as texts 1e16 would come before 9. With
    // single selection C replaces A. The four entries belong to the four calls below, the second
    // of which takes B by opening it.
    UI_script user{{results_title,
                    {sees("A | 10.5\n    B | 9\n    C | 1e+16"), "sort length", sees("B | 9\n    A | 10.5"),
                     sees("<OK>", false), "select A", "select C", sees("A | 10.5 *", false), "press OK"}},
                   {results_title, {"open B"}},
                   {results_title, {"select A and C", "press OK"}},
                   {results_title, {"select A", "press Back"}}};
    EXPECT_THAT(show(false, MT_OK), ElementsAre("C"));
    EXPECT_THAT(show(false, MT_OK), ElementsAre("B"));
    EXPECT_THAT(show(true, MT_OK), ElementsAre("A", "C"));
    EXPECT_THAT(show(true, MT_BACK), IsEmpty());
}

TEST_F(LibraryResults, RecordsWithoutANumberAreSortedToo) {
    results.rset = &with_gaps;
    // An empty length comes before the numbers.
    UI_script user{{results_title, {"sort length", sees("B\n    C | 1\n    D | 2\n    A | 3"), "press Cancel"}}};
    show(false, MT_CANCEL);
}

TEST_F(LibraryResults, PreviewFollowsASingleSelection) {
    std::vector<std::string> displayed;
    // emplace_back returns the new string, so the result is the length of the key, 1 here, and not
    // the number of keys displayed.
    results.display_cb = [&](RSET*, const char* key, void*) {
        return static_cast<int>(displayed.emplace_back(key).size());
    };
    // Display shows A, and with the preview on B follows when it is selected. Picking A and B
    // shows A before the second key joins it, and two together show nothing. B alone is shown once
    // more.
    UI_script user{{results_title,
                    {"select A", "press Display", "set Preview on", "select B", "select A and B",
                     sees("<Display>  (not now)"), "select B", "press Cancel"}}};
    show(true, MT_CANCEL);
    EXPECT_THAT(displayed, ElementsAre("A", "B", "A", "B")) << "once for each selection";
}

TEST_F(LibraryResults, CallersErrorsAreRaised) {
    const char* prices[] = {"5", "6", "7"};
    const ui_lib_extra_column_s price{"Price", prices};
    ui_lib_extra_columns_s extra{1, 3, &price};
    results.extra_columns = &extra;
    UI_script user{{results_title, {sees("C | 1e+16 | 7"), "press Cancel"}},
                   {"Error", {sees("No record found!"), "press OK"}}};
    show(true, MT_CANCEL);
    // Three records need three extra values, so a count of 2 is an error.
    extra.row_count = 2;
    const auto code = [&] {
        return ERROR_catch("test", [&] { return UI_LIB_search_res_dialog(&results, true, nullptr); });
    };
    EXPECT_EQ(code(), UI_LIB_wrong_extra_rows);
    // The row count is still wrong, yet the missing record set is what gets reported.
    results.rset = nullptr;
    EXPECT_EQ(code(), UI_LIB_no_record_set);
    RSET none{{{"part", RSET_text}}};
    // The assignment also drops the extra columns, so their wrong count cannot hide the error
    // expected next.
    results = {.rset = &none};
    EXPECT_EQ(code(), UI_LIB_nothing_found);
}

// ---- Template attributes ----
TEST_F(PartLibrary, TemplateGetsItsAttributes) {
    // All and None are not offered as values, so Mill becomes the first choice. An attribute that
    // has nothing but All comes back empty.
    const std::vector<DBC_option_s> machines{{"All", ""}, {"Mill", "mill"}, {"Lathe", "lathe"}, {"None", ""}};
    const DBC setups(make({{"setups",
                            "Setups",
                            "",
                            {{"name", "Name"},
                             {"units", "Units"},
                             {"machine", "Machine", 's', false, machines},
                             {"none", "Nothing", 's', false, {{"All", "x"}}},
                             {"note", "Note"}}}},
                          {}));
    CONTEXT_set_root_part(PART_create("template", "", PART_english));
    std::vector<const char*> attributes = setups.AskSearchAttributes("setups");
    // Filled in the order of the attributes. After OK each text has to be freed by the caller;
    // after Cancel all are null.
    char* values[5];
    UI_script user{{"Template Attributes",
                    {sees("Name: \n"), sees("Units: Inch"), sees("Note: \n"), sees("[mill(Mill)] | lathe(Lathe)"),
                     "set Name Vise", "set Machine lathe(Lathe)", "press OK"}},
                   {"Template Attributes", {"press Cancel"}}};
    EXPECT_EQ(UI_LIB_attribute_dialog(const_cast<DBC*>(&setups), 5, attributes.data(), values), MT_OK);
    EXPECT_THAT(values, ElementsAre(StrEq("Vise"), StrEq("Inch"), StrEq("lathe"), StrEq(""), StrEq("")));
    for (char* value : values) SM_free(value);
    EXPECT_EQ(UI_LIB_attribute_dialog(const_cast<DBC*>(&setups), 5, attributes.data(), values), MT_CANCEL);
    EXPECT_THAT(values, testing::Each(nullptr));
}

// ---- Tables and legends ----
TEST(LibraryTable, TextsLiveInThePool) {
    CMEM_pool_s pool;
    ui_lib_table_s* table = nullptr;
    // Two columns and three rows: the last valid places are cells[1] and rows[2].
    UI_LIB_alloc_table(&pool, 2, 3, &table);
    // Column -1 stands for the label of the row.
    UI_LIB_write_string_to_table(table, -1, 2, "row");
    UI_LIB_write_string_to_table(table, 1, 2, "former");
    UI_LIB_write_string_to_table(table, 1, 2, "cell");
    EXPECT_STREQ(table->rows[2].label, "row");
    EXPECT_STREQ(table->rows[2].cells[1], "cell");
    EXPECT_EQ(table->rows[2].cells[0], nullptr);
}

TEST(LibraryTable, LegendsHaveTheirKeys) {
    char file[40] = "";
    // An entry is a key, a colon or an equals sign, a name and a semicolon. The result is 1 if the
    // key is found.
    EXPECT_EQ(UI_LIB_extract_filename("qry", "rset:a.png;qry=b.png;", file), 1);
    EXPECT_STREQ(file, "b.png");
    EXPECT_EQ(UI_LIB_extract_filename("rset", "rset:a.png;qry=b.png;", file), 1);
    EXPECT_STREQ(file, "a.png");
    // The third has no closing semicolon and the last has another key, so neither counts.
    for (const char* specification : {"", "qry", "qry=b.png", "rset=a.png;"})
        EXPECT_EQ(UI_LIB_extract_filename("qry", specification, file), 0) << specification;
}
