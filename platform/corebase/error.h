// Failures: assertions are recorded and let the code go on, errors are thrown, and the session log keeps the story.
#pragma once
#include <source_location>
#include <stdexcept>
#include <string>
#include <vector>

namespace QDS::Error {

class Exception : public std::runtime_error {
public:
    Exception(int code, const std::string& text) : runtime_error(text), m_code(code) {}
    int GetCode() const { return m_code; }

private:
    int m_code;
};

// What catch handlers make of a caught exception before they pass it on.
class Severe : public Exception {
public:
    using Exception::Exception;
};

}  // namespace QDS::Error

#define ERROR_PRINTF(text, first) __attribute__((format(printf, text, first)))

// ---- Assertions: `if (!ERROR_check(tree, "nav", "tree != NULL")) return;` ----
// Answers whether the condition holds. Reports its text when it does not and the checking level is above zero.
bool ERROR_check(bool holds, const char* source, const char* text, int line = std::source_location::current().line());
void ERROR_assertion_failed(const char* source, int line, const char* format, ...) ERROR_PRINTF(3, 4);
int ERROR_ask_checking_level();
void ERROR_set_checking_level(int level);
struct ERROR_assertion_s {
    std::string source;
    int line;
    std::string text;
};
std::vector<ERROR_assertion_s>& ERROR_ask_assertions();  // all that failed in this session

// ---- Errors ----
[[noreturn]] void ERROR_internal(const char* source, int line, const char* format, ...) ERROR_PRINTF(3, 4);
// Without a text, the one of its code holds.
[[noreturn]] void ERROR_raise(int code, const char* source = "", int line = 0, std::string text = "");
// For a catch handler: throws the present exception again as a severe error, with the place added to the log.
[[noreturn]] void ERROR_rethrow_severe(const char* source, int line = std::source_location::current().line());

// The answer of the call, or the code of what it throws, which goes no further than the log.
template <class F> int ERROR_catch(const char* source, F call, int line = std::source_location::current().line()) try {
    try {
        return call();
    } catch (...) { ERROR_rethrow_severe(source, line); }
} catch (const QDS::Error::Severe& error) { return error.GetCode(); }

// ---- Texts of error codes ----
struct ERROR_text_s {
    int code;
    const char* text;
};
using ERROR_decoder_t = const char* (*)(int code, const ERROR_text_s* table);
void ERROR_register_decoder_fn(int first, int count, ERROR_decoder_t decoder, const ERROR_text_s* table);
const char* ERROR_decode_in_table(int code, const ERROR_text_s* table);  // the table ends with a null text
std::string ERROR_decode(int code);

// ---- The session log ----
void ERROR_lprintf(const char* format, ...) ERROR_PRINTF(1, 2);
std::vector<std::string>& ERROR_ask_log();  // its lines, without their ends

// For callbacks that must not stop their caller, such as a destructor or an undo.
template <class F> void ERROR_contain(F callback) {
    ERROR_catch("callback", [&] {
        callback();
        return 0;
    });
}
