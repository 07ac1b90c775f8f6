#include "src/palettes/file_names.h"

#include <algorithm>
#include <string_view>

#include "corebase/cfi.h"
#include "corebase/text.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/qdmgr.h"

static bool is_web_or_file_address(const std::string& name) {
    static constexpr std::string_view schemes[] = {"http:", "https:", "file:", "ftp:"};
    return std::ranges::any_of(schemes, [&](std::string_view scheme) { return name.starts_with(scheme); });
}

std::string PAL__leaf_name(const std::string& name) { return name.substr(name.find_last_of("/\\") + 1); }

bool PAL__is_relative_name(const std::string& name) {
    const bool has_drive = name.size() >= 3 && name[1] == ':';
    const bool has_root = name.size() >= 2 && (name[0] == '/' || name[0] == '\\');
    return !has_drive && !has_root && !PAL__is_shared_name(name);
}
bool PAL__is_shared_name(const std::string& name) {
    return is_web_or_file_address(name) || (RTENV_ask_qdmanager_active() && QDMGR_is_managed_file_name_string(name));
}

bool PAL__is_web_address(const std::string& name) {
    static constexpr std::string_view schemes[] = {"http://", "https://"};
    return std::ranges::any_of(schemes, [&](std::string_view scheme) {
        return name.size() > scheme.size() && STR_compare_i(name.substr(0, scheme.size()), scheme) == 0;
    });
}

std::string PAL__without_escapes(std::string url) {
    constexpr std::string_view blank = "%20";
    for (std::size_t at = url.find(blank); at != std::string::npos; at = url.find(blank, at))
        url.replace(at, blank.size(), " ");
    return url;
}

std::string PAL__ask_local_name(const std::string& url) {
    constexpr std::string_view scheme = "file:///";
    if (!url.starts_with(scheme) || url.size() == scheme.size()) return url;
    const std::string name = url.substr(scheme.size()), file = PAL__is_relative_name(name) ? "/" + name : name;
    return CFI_ask_file_exist(file) == 0 ? file : PAL__without_escapes(file);  // a name may really have a "%20"
}

std::string PAL__resolve_relative_name(std::string base, std::string name) {
    const bool has_slashes = is_web_or_file_address(name) || (name.size() >= 2 && name[0] == '/');
    std::ranges::replace(base, '\\', '/');
    std::ranges::replace(name, '\\', '/');
    if (base.ends_with('/')) base.pop_back();
    for (; name.starts_with("../"); name.erase(0, 3))
        if (const std::size_t end = base.rfind('/'); end != std::string::npos) base.erase(end);
    std::string result = base + (base.ends_with('/') ? "" : "/") + name;
    if (!has_slashes) std::ranges::replace(result, '/', '\\');
    return result;
}
