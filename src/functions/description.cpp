// What the user reads about a function.
#include <algorithm>
#include <sstream>

#include "corebase/sm.h"
#include "corebase/trim.h"
#include "qdutilsint/functions/function_builder.h"
#include "src/functions/call.h"

static std::string localized(const std::string& text) { return nat110(text.c_str()); }

static std::string describe_purpose(std::string description) {
    if (description.empty()) description = "No description available\n";
    // The line break put back at the end gives getline at least one line, so the pop_back below
    // never meets an empty text. Without any break, rfind gives npos and the whole description is
    // kept.
    std::istringstream lines(description.substr(0, description.rfind('\n')) + '\n');
    std::string text;
    for (std::string line; std::getline(lines, line);) text += localized(std::string(STR_trim(line))) + '\n';
    text.pop_back();
    return text;
}

static std::string describe_arguments(const std::vector<KBL_argument_s>& arguments) {
    // The "Optional" heading stands before the first optional argument, so the list is expected to
    // have the required ones in front. If the very first is optional, "Requires" is left out.
    const auto first_optional = std::ranges::find(arguments, KBL_optional, &KBL_argument_s::kind);
    std::string text;
    for (auto each = arguments.begin(); each != arguments.end(); ++each) {
        if (each == first_optional || each == arguments.begin())
            text += '\n' + localized(each == first_optional ? "Optional" : "Requires") + ':';
        text += "\n   " + each->type + ": " + localized(each->description.empty() ? each->name : each->description);
    }
    return text;
}

static std::string describe_result(const KBL_function_info_s& function) {
    const std::string& description = function.return_description;
    if (description.empty()) return function.return_type.empty() ? "Undefined" : function.return_type;
    constexpr std::string_view dash = "- ";
    // Text up to the first dash is replaced by the return type: for the type Number, "Number - the
    // sine" becomes "Number: the sine".
    const std::size_t at = description.find(dash);
    return function.return_type + ": " + (at == description.npos ? description : description.substr(at + dash.size()));
}

std::string DLOG_FUNCBLD__describe_function(const KBL_function_info_s& function) {
    return describe_purpose(function.description) + describe_arguments(function.arguments) + "\n\n" +
           localized("Returns") + ":\n   " + describe_result(function);
}

char* GetFuncDesc(const char* name) {
    KBL_function_info_s function;
    // A null name or a failed lookup gives null. Otherwise the text is copied, because the string
    // built here ends with this statement.
    if (!name || KBL_ask_function_info(name, &function)) return nullptr;
    return SM_string_copy(DLOG_FUNCBLD__describe_function(function).c_str());
}
