/*
 * Tests names against what the user types, either as a shell wildcard or as an extended regular
 * expression. REXP_compile first measures the expression, then hands it to the system's compiler,
 * and returns a test together with the plain text that a match begins with. An expression over the
 * limits is refused in the same way as an illegal one.
 */
#include "toolshelf/rexp.h"

#include <fnmatch.h>
#include <regex.h>

#include <algorithm>
#include <memory>
#include <numeric>
#include <string_view>
#include <vector>

#include "corebase/numbers.h"

bool QD_STRING_standard_filter(const std::string& pattern, const std::string& text) {
    // With no flags set, "*" and "?" also match slashes and leading dots. The pattern has to cover
    // the whole text.
    return fnmatch(pattern.c_str(), text.c_str(), 0) == 0;
}

static std::string ask_first_string(const std::string& expression) {
    // Alternatives need not share a beginning, so a bar gives an empty string.
    if (expression.find('|') != std::string::npos) return "";
    const std::size_t special = expression.find_first_of("^$.[()*+?{\\");
    // A "*", "?" or "{" lets the character before it be absent, so that one is dropped: "ab*c"
    // gives "a", while "ab+c" gives "ab".
    const bool last_is_optional = special && special != std::string::npos && special == expression.find_first_of("*?{");
    return expression.substr(0, special - last_is_optional);
}

// With its counted repeats written out, as the compiler does. Repeats of repeats multiply.
static double ask_expanded_size(const std::string& expression) {
    // A running size for each bracket that is still open. "(ab){3}" counts 2 for the group, then
    // adds 2 * 2 for the repeat, which makes 6.
    std::vector<double> groups{0};
    double last = 0;  // of the latest character or group
    for (std::size_t at = 0; at < expression.size(); ++at) {
        const char letter = expression[at];
        if (letter == '(') {
            groups.push_back(0);
        } else if (letter == ')' && groups.size() > 1) {
            last = groups.back();
            groups.pop_back();
            groups.back() += last;
        } else if (letter == '{' && expression.find_first_of(",0123456789", at) == at + 1) {
            const std::size_t end = std::min(expression.find('}', at), expression.size());
            const std::size_t comma = std::min(expression.find(',', at), end);
            const std::string_view text = expression;
            const auto count = [&](std::size_t from, std::size_t to) {
                return from < to ? STR_read_number<double>(text.substr(from, to - from)).value_or(1) : 1;
            };
            // A bound that is left out reads as 1, so "{3,}" counts as 3, and "{0}" still as 1.
            const double most = std::max({1.0, count(at + 1, comma), count(comma + 1, end)});
            groups.back() += last * (most - 1);
            last *= most;
            at = end;
        } else {
            if (letter == '\\') ++at;
            last = 1;
            ++groups.back();
        }
    }
    return std::accumulate(groups.begin(), groups.end(), 0.0);
}

std::optional<REXP_compiled_pattern_s> REXP_compile(const std::string& expression) {
    constexpr std::size_t longest = 1'000;  // thousands of brackets would overflow the stack
    constexpr double most_expanded = 2'000;
    // Length alone is not enough: "((a{50}){50})" is short but expands to 2500.
    if (expression.size() > longest || ask_expanded_size(expression) > most_expanded) return std::nullopt;
    auto fresh = std::make_unique<regex_t>();
    if (regcomp(fresh.get(), expression.c_str(), REG_EXTENDED | REG_NOSUB)) return std::nullopt;
    // Copies of the test share one compiled expression, and the last to go frees it.
    const std::shared_ptr<regex_t> compiled(fresh.release(), [](regex_t* done) {
        regfree(done);
        delete done;
    });
    const auto is_in = [compiled](const std::string& text) {
        return !regexec(compiled.get(), text.c_str(), 0, nullptr, 0);
    };
    return REXP_compiled_pattern_s{ask_first_string(expression), is_in};
}
