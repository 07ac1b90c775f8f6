#include "corebase/error.h"
#include "corebase/error_texts.h"

#include <cstdarg>
#include <filesystem>
#include <new>

#include "corebase/format_text.h"
#include "corebase/latest_lines.h"
#include "corebase/raise_if.h"

using QDS::Error::Exception;
using QDS::Error::Severe;

constexpr int internal_error = 1;  // the code of errors that have none of their own

#define FORMAT_ARGUMENTS(text, format)                      \
    va_list arguments;                                      \
    va_start(arguments, format);                            \
    const std::string text = STR_format(format, arguments); \
    va_end(arguments)

// ---- The session log ----
std::vector<std::string>& ERROR_ask_log() {
    static auto& log = *new std::vector<std::string>;
    return log;
}

static void write_to_log(const std::string& text) {
    static bool line_open = false;
    auto& log = ERROR_ask_log();
    for (std::size_t from = 0; from < text.size();) {
        const std::size_t end = std::min(text.find('\n', from), text.size());
        if (line_open && !log.empty())
            log.back() += text.substr(from, end - from);
        else
            log.push_back(text.substr(from, end - from));
        line_open = end == text.size();
        from = end + 1;
    }
    QDS::keep_latest_lines(log);
}

void ERROR_lprintf(const char* format, ...) {
    FORMAT_ARGUMENTS(text, format);
    write_to_log(text);
}

// ---- Assertions ----
static int checking_level = 1;
int ERROR_ask_checking_level() { return checking_level; }
void ERROR_set_checking_level(int level) { checking_level = level; }

std::vector<ERROR_assertion_s>& ERROR_ask_assertions() {
    static auto& assertions = *new std::vector<ERROR_assertion_s>;
    return assertions;
}

static void record(const char* source, int line, const std::string& text) {
    ERROR_ask_assertions().push_back({source, line, text});
    ERROR_lprintf("Assertion failed in %s, line %d: %s\n", source, line, text.c_str());
}

void ERROR_assertion_failed(const char* source, int line, const char* format, ...) {
    FORMAT_ARGUMENTS(text, format);
    record(source, line, text);
}

bool ERROR_check(bool holds, const char* source, const char* text, int line) {
    if (!holds && checking_level > 0) record(source, line, text);
    return holds;
}

// ---- Errors ----
void ERROR_internal(const char* source, int line, const char* format, ...) {
    FORMAT_ARGUMENTS(text, format);
    ERROR_lprintf("Internal error in %s, line %d: %s\n", source, line, text.c_str());
    throw Severe(internal_error, text);
}

void ERROR_raise(int code, const char* source, int line, std::string text) {
    if (text.empty()) text = ERROR_decode(code);
    ERROR_lprintf("Error %d raised in %s, line %d: %s\n", code, source, line, text.c_str());
    throw Exception(code, text);
}

void ERROR_raise_if(int code, const std::string& text, std::source_location place) {
    if (!code) return;
    const std::string source = std::filesystem::path(place.file_name()).stem();
    ERROR_raise(code, source.c_str(), static_cast<int>(place.line()), text);
}

void ERROR_rethrow_severe(const char* source, int line) {
    int code = internal_error;
    std::string text = "An internal error has occurred. The log tells more.", inner;
    try {
        throw;
    } catch (const Exception& error) {
        code = error.GetCode();
        text = error.what();
    } catch (const std::bad_alloc&) { text = "There is not enough memory."; } catch (const std::exception& error) {
        inner = error.what();  // not written for the user
    } catch (...) { inner = "Unknown error"; }
    ERROR_lprintf("Error %d passed on by %s, line %d: %s\n", code, source, line,
                  (inner.empty() ? text : inner).c_str());
    throw Severe(code, text);
}

// ---- Texts of error codes ----
namespace {
struct Decoder {
    int first, count;
    ERROR_decoder_t decode;
    const ERROR_text_s* table;
};
}  // namespace
static std::vector<Decoder>& decoders() {
    static auto& decoders = *new std::vector<Decoder>;
    return decoders;
}

void ERROR_register_decoder_fn(int first, int count, ERROR_decoder_t decoder, const ERROR_text_s* table) {
    decoders().push_back({first, count, decoder, table});
}

ERROR_texts::ERROR_texts(std::initializer_list<ERROR_text_s> texts) {
    const auto decode = [](int, const ERROR_text_s* text) { return text->text; };
    for (const ERROR_text_s& text : texts)
        ERROR_register_decoder_fn(text.code, 1, decode, new ERROR_text_s(text));  // it stays until the end
}

const char* ERROR_decode_in_table(int code, const ERROR_text_s* table) {
    for (; table->text; ++table)
        if (table->code == code) return table->text;
    return nullptr;
}

static const char* find_text(int code) {
    for (const Decoder& decoder : decoders())
        if (code >= decoder.first && code < decoder.first + decoder.count)
            if (const char* text = decoder.decode(code, decoder.table)) return text;
    return nullptr;
}
bool ERROR_has_text(int code) { return find_text(code); }
std::string ERROR_decode(int code) {
    const char* text = find_text(code);
    return text ? text : "Error " + std::to_string(code);
}
