// What finds which parts, and what a library's file can't do.
#include "corebase/database.h"
#include "corebase/error.h"
#include "tests/part_library/library.h"

using namespace QDS;

namespace {
// Asks the class "screws" and returns the keys found as one string, so "BC" means the parts B and
// C in that order.
struct PartQuery : PartLibrary {
    QRY* const query = QRY_transFactory::transient_query();
    ~PartQuery() override { OM_delete_object(query); }

    std::string find(const std::string& condition) {
        // The query lives as long as the fixture, so without this the conditions of earlier calls
        // would still be in it.
        query->Clear();
        query->AddCondition(condition);
        const std::unique_ptr<RSET> found(query->Execute(&library, "screws"));
        // Counting and fetching must agree on every condition that is tried.
        EXPECT_EQ(query->Count(&library, "screws"), found->AskRowCount());
        std::string keys;
        for (const std::string& key : keys_of(found.get())) keys += key;
        return keys;
    }
    // `otherwise` is the relation for input without one: "10" with QRY_equals asks for equality,
    // while ">=10" brings its own.
    std::string find(const std::string& attribute, const std::string& typed, QRY_relop_e otherwise) {
        const auto [relation, value] = QRY_split_query(typed, otherwise);
        return find("[" + attribute + "]" + relation + value);
    }
    // Gives 0 for a condition that is accepted, otherwise the code of the error that it raised.
    int code_of(const std::string& condition) {
        return ERROR_catch("test", [&] {
            find(condition);
            return 0;
        });
    }
};
}  // namespace

TEST_F(PartQuery, NumbersAreCompared) {
    // "<=10" must find A, whose length is 9. Compared as texts, "9" would come after "10". Blanks,
    // a sign and needless decimals don't matter either.
    const std::pair<const char*, const char*> cases[] = {{"10", "B"},     {">=10", "BC"},  {" > 10 ", "C"},
                                                         {"<=10", "ABD"}, {"<10", "AD"},   {"!=9", "BCD"},
                                                         {"<>9", "BCD"},  {"== +9.0", "A"}};
    for (const auto& [typed, found] : cases) EXPECT_EQ(find("length", typed, QRY_equals), found) << typed;
    EXPECT_EQ(find("count", ">4", QRY_equals), "BD");
    // From here on typed lengths are inches: 1 finds C with 25.4 mm, and ">=0.1" must still
    // include D, which lies exactly on the bound of 2.54 mm.
    library.SetValue("search_units", "1");
    EXPECT_EQ(find("length", "1", QRY_equals), "C");
    EXPECT_EQ(find("length", "0.1", QRY_equals), "D");
    EXPECT_EQ(find("length", ">=0.1", QRY_equals), "ABCD");
    EXPECT_EQ(find("count", "3", QRY_equals), "A") << "only lengths have units";
}

TEST_F(PartQuery, TextsFindJustThemselves) {
    // A pattern has to cover the whole text, so "M8" alone finds nothing. After "=" the star is an
    // ordinary character. "> =5" means greater than the text "=5": "M8x20" and "a_b]..." sort
    // after the equals sign, the digit 5 and the apostrophe before it.
    const std::pair<const char*, const char*> cases[] = {
        {"m8X20", "A"},    {"M8*", "A"}, {"??x20", "A"}, {"M8", ""},
        {"*%*", "B"},      {"%", ""},    {"*_*", "CD"},  {"*]*", "D"},
        {"*\"*", "D"},     {"*'*", "C"}, {"*\\*", ""},   {"'; drop table records_2; --", "C"},
        {"=50% off", "B"}, {"=50*", ""}, {"> =5", "AD"}};
    for (const auto& [typed, found] : cases) EXPECT_EQ(find("note]", typed, QRY_matches), found) << typed;
}

TEST_F(PartQuery, TextsAreFoundInAnyCase) {
    make({{"signs", "Signs", "", {{"note", "Note"}}, {{"S", "s.prt", {"Señal Ärger"}}}}});
    const DBC signs(folder);
    // Case is folded beyond ASCII, but accents count: "sen*" doesn't find "Señal".
    for (const auto& [typed, count] : {std::pair{"SEÑ*", 1}, {"señal ÄRGER", 1}, {"*ä*", 1}, {"sen*", 0}}) {
        // find() can't be used here, as it is bound to `library` and "screws".
        query->Clear();
        query->AddCondition(std::string("[note]~") + typed);
        EXPECT_EQ(query->Count(&signs, "signs"), count) << typed;
    }
}

TEST_F(PartQuery, FaultyConditionsAreRefused) {
    // What follows the relation is one value, so "1 OR 1" is no number. Infinity is refused too,
    // though common number parsers read "inf".
    const std::pair<const char*, int> cases[] = {
        {"length>=20", QRY_no_condition},      {"[length]", QRY_no_condition},     {"[length] 20", QRY_no_condition},
        {"[width]=20", QRY_no_such_attribute}, {"[key]=A", QRY_no_such_attribute}, {"[length]=1 OR 1", QRY_no_number},
        {"[length]=", QRY_no_number},          {"[length]<inf", QRY_no_number}};
    for (const auto& [condition, code] : cases) EXPECT_EQ(code_of(condition), code) << condition;
    EXPECT_EQ(find("[Length]>20"), "C") << "by its label";
}

TEST_F(PartQuery, FilesOutsideTheLibraryAreNobodysBusiness) {
    std::filesystem::create_directories(folder / "below");
    for (const char* name : {"../secret.prt", "../secret.png", "below/in.prt", "in.png"})
        std::ofstream(folder / name) << "x";
    // The link's name lies in the folder and its target outside, which shows only once the path is
    // resolved.
    std::filesystem::create_symlink("../secret.prt", folder / "link.prt");
    make({{"screws",
           "Screws",
           "",
           {{"length", "Length"}},
           {{"in", "below/in.prt", {"1"}},
            {"above", "../secret.prt", {"1"}},
            {"root", folder.parent_path() / "secret.prt", {"1"}},
            {"link", "link.prt", {"1"}},
            {"folder", "below", {"1"}},
            {"missing", "none.prt", {"1"}}},
           "rset=../secret.png;qry=in.png;"}});
    const DBC foreign(folder);
    EXPECT_EQ(foreign.AskPartFile("screws", "in"), std::filesystem::canonical(folder / "below/in.prt"));
    // "folder" exists but is no file, and "nobody" is no part of the class. Each gives an empty
    // path instead of an error.
    for (const char* part : {"above", "root", "link", "folder", "missing", "nobody"})
        EXPECT_EQ(foreign.AskPartFile("screws", part), "") << part;
    // The picture for "rset" exists, but outside the folder, so its entry is dropped and the other
    // one stays.
    EXPECT_EQ(foreign.AskClassPictures("screws"),
              "qry=" + std::filesystem::canonical(folder / "in.png").string() + ";");
}

TEST_F(PartQuery, DamagedLibraryIsRefused) {
    std::filesystem::resize_file(folder / "parts.db", 5000);
    // Opening and the first question are both inside the catch, so the damage may be noticed at
    // either.
    EXPECT_EQ(ERROR_catch("test", [&] { return DBC(folder).AskSubclassCount(nullptr); }), DB_damaged);
}
