#include "toolshelf/rexp.h"

#include <fnmatch.h>
#include <regex.h>

#include <memory>

bool QD_STRING_standard_filter(const std::string& pattern, const std::string& text) {
    return fnmatch(pattern.c_str(), text.c_str(), 0) == 0;
}

static std::string ask_first_string(const std::string& expression) {
    if (expression.find('|') != std::string::npos) return "";
    const std::size_t special = expression.find_first_of("^$.[()*+?{\\");
    const bool last_is_optional = special && special != std::string::npos && special == expression.find_first_of("*?{");
    return expression.substr(0, special - last_is_optional);
}

std::optional<REXP_compiled_pattern_s> REXP_compile(const std::string& expression) {
    constexpr std::size_t longest = 1'000;  // thousands of brackets would overflow the stack
    if (expression.size() > longest) return std::nullopt;
    auto fresh = std::make_unique<regex_t>();
    if (regcomp(fresh.get(), expression.c_str(), REG_EXTENDED | REG_NOSUB)) return std::nullopt;
    const std::shared_ptr<regex_t> compiled(fresh.release(), [](regex_t* done) {
        regfree(done);
        delete done;
    });
    const auto is_in = [compiled](const std::string& text) {
        return !regexec(compiled.get(), text.c_str(), 0, nullptr, 0);
    };
    return REXP_compiled_pattern_s{ask_first_string(expression), is_in};
}
