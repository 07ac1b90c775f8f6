// A small part library in a folder of its own.
#pragma once
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "partbase/new_library.h"
#include "partbase/qry.h"
#include "partbase/rset.h"
#include "tests/support/script.h"

// Each test gets a library freshly written to disk and opened. `folder` stands before `library`
// because members are initialised in that order.
struct PartLibrary : testing::Test {
    // The path is the same for every call, so a test that calls this again writes to the place
    // that `folder` names.
    static std::filesystem::path make(std::vector<QDS::DBC_new_class_s> classes,
                                      const std::vector<std::string>& presets = {}) {
        const std::filesystem::path folder = std::filesystem::temp_directory_path() / "library";
        QDS::DBC_write_library(folder, classes, presets);
        return folder;
    }
    // Nothing is checked until the returned step runs, hence the captures by value.
    static UI_script::Step sees(const std::string& text, bool seen = true) {
        return [=] { EXPECT_EQ(testing::Value(UI_show().back(), testing::HasSubstr(text)), seen) << UI_show().back(); };
    }
    static std::vector<std::string> keys_of(const QDS::RSET* found) { return found->AskColumns().front().values; }

    // Lengths of 25.4 and 2.54 are 1 and 0.1 inches for the search in other units. The notes hold
    // wildcards, quotes, a bracket and SQL, which must count as plain text.
    const std::filesystem::path folder =
        make({{"fasteners", "Fasteners"},
              {"screws",
               "Screws",
               "fasteners",
               {{"length", "Length", 'd', true},
                {"count", "Threads", 'i'},
                {"material", "Material", 's', false, {{"All", ""}, {"Steel", "st"}, {"Brass", "br"}}},
                {"note]", "Note"}},
               {{"A", "a.prt", {"9", "3", "st", "M8x20"}},
                {"B", "b.prt", {"10", "12", "br", "50% off"}},
                {"C", "c.prt", {"25.4", "4", "st", "'; drop table records_2; --"}},
                {"D", "d.prt", {"2.54", "5", "st", "a_b] \"c\""}}},
               "qry=legend.png;rset=none.png;"},
              {"nuts", "Nuts", "fasteners", {{"length", "Length", 'd', true}}, {{"N", "n.prt", {"7"}}}},
              {"rivets", "Rivets", "fasteners"}});
    QDS::DBC library{folder};
};
