#include "tests/support/automation.h"

#include <map>
#include <utility>

#include "scriptrec/jam.h"

static auto& failures = *new std::map<std::string, int>;

void JAM_fail_next(const std::string& operation, int code) {
    failures[operation] = code;
    JAM_veto = [](const std::string& called) {
        const auto failure = failures.extract(called);
        return failure ? failure.mapped() : 0;
    };
}

static std::string printed;
[[maybe_unused]] static const auto printer = JAM_test_printer = [](const std::string& line) { printed += line + "\n"; };

std::string JAM_take_test_print() { return std::exchange(printed, {}); }
