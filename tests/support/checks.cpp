#include "tests/support/checks.h"

#include <gtest/gtest.h>

#include <utility>

#include "corebase/error.h"

static auto& brackets() {
    static std::vector<std::pair<const char*, bool (*)()>> brackets;
    return brackets;
}
MustBeClosed::MustBeClosed(const char* what, bool (*is_open)()) { brackets().emplace_back(what, is_open); }

std::vector<std::string> take_assertions() {
    std::vector<std::string> texts;
    for (const ERROR_assertion_s& failed : std::exchange(ERROR_ask_assertions(), {})) texts.push_back(failed.text);
    return texts;
}

namespace {
class Checks : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {  // the fixture is gone by now
        for (const auto& [source, line, text] : std::exchange(ERROR_ask_assertions(), {}))
            ADD_FAILURE_AT(source.c_str(), line) << "Assertion failed: " << text << "\n(If meant, take_assertions().)";
        for (const auto& [what, is_open] : brackets())
            if (is_open()) ADD_FAILURE() << "Left open: " << what;
    }
};
}  // namespace

[[maybe_unused]] static const bool registered = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new Checks);
    return true;
}();
