#include "src/palettes/unique_names.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <map>
#include <set>

#include "corebase/cfi.h"
#include "corebase/cfi_directory.h"
#include "corebase/raise_if.h"
#include "corebase/text.h"
#include "qdutilsint/palettes/palette_file.h"

using namespace pvtbl_qdxml;

std::string PAL__next_unique_name(const std::string& prefix, const std::vector<std::string>& present) {
    std::vector<long> numbers;
    for (const std::string& name : present) {
        if (name.size() <= prefix.size() || STR_ncompare_i(name, prefix, prefix.size()) != 0) continue;
        const char* digits = name.c_str() + prefix.size();
        char* end = nullptr;
        if (const long number = std::strtol(digits, &end, 10); end != digits) numbers.push_back(number);
    }
    std::ranges::sort(numbers);
    const auto next = [&]() -> long {
        if (numbers.empty()) return 0;
        if (numbers.front() >= 1) return numbers.front() - 1;
        const auto gap = std::ranges::adjacent_find(numbers, [](long a, long b) { return b > a + 1; });
        return (gap == numbers.end() ? numbers.back() : *gap) + 1;
    };
    return prefix + std::to_string(next());
}

static std::vector<std::string> list(const XERCES_DOM_ctx* palette,
                                     const std::function<const char*(const XERCES_DOM_node* entry)>& ask) {
    std::vector<std::string> names;
    for (XERCES_DOM_node* entry = ask_first_child(ask_root(palette)); entry; entry = ask_next_sibling(entry))
        if (std::string_view(ask_name(entry)) == "PaletteEntry") names.emplace_back(ask(entry));
    return names;
}
std::string PAL__next_unique_entry_id(const XERCES_DOM_ctx* palette) {
    return PAL__next_unique_name("id", list(palette, [](auto* entry) { return ask_attribute(entry, "id"); }));
}
void PAL__complete_entry_ids(const XERCES_DOM_ctx* palette) {
    std::set<std::string> taken;
    std::vector<XERCES_DOM_node*> nameless;
    for (XERCES_DOM_node* entry = ask_first_child(ask_root(palette)); entry; entry = ask_next_sibling(entry)) {
        if (std::string_view(ask_name(entry)) != "PaletteEntry") continue;
        const std::string id = ask_attribute(entry, "id");
        if (id.empty() || !taken.insert(id).second) nameless.push_back(entry);
    }
    int number = 0;
    for (XERCES_DOM_node* entry : nameless) {
        while (!taken.insert("id" + std::to_string(number)).second) ++number;
        set_attribute(entry, "id", ("id" + std::to_string(number)).c_str());
    }
}
std::string PAL__next_unique_entry_name(const XERCES_DOM_ctx* palette) {
    return PAL__next_unique_name(
        "Entry_", list(palette, [](auto* entry) { return ask_attribute(PAL_ask_entry_presentation(entry), "name"); }));
}
std::string PAL__next_unique_file_name(const std::string& folder, const std::string& prefix, int type) {
    std::vector<std::string> files;
    ERROR_raise_if(CFI_list_files(CFI_merge_wildcard(folder, "*", type), &files), "Error opening directory " + folder);
    for (std::string& file : files) file = CFI_remove_extension(CFI_split_filespec(file).name);
    return PAL__next_unique_name(prefix, files);
}

std::string PAL__next_control_name(const std::string& prefix) {
    static std::map<std::string, int> numbers;
    std::string name = QDS::UString::format(prefix + "_%f", numbers[prefix]++ * 1e-6).to_locale();
    std::ranges::replace(name, '.', '_');
    return name;
}
