#include "qdutilsint/help/welcome.h"

#include <optional>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "widgetry/windows/frame.h"

static const QDS::System::EnvironmentVariable base_folder("QDII_CAM_BASE_DIR"), language("QDII_LANG");

// Its path, where it exists.
static std::optional<std::string> find_page(const std::string& page) {
    if (!base_folder.IsSet()) return std::nullopt;
    std::string path = base_folder.Value();
    for (const std::string& step :
         {std::string("html_files"), std::string(language.IsSet() ? language.Value() : "english"), page + ".html"})
        path = CFI_append_delimiter(path) + step;
    return CFI_ask_file_exist(path) == 0 ? std::optional(path) : std::nullopt;
}

static std::optional<std::string> ask_role() {
    const std::string& loaded = LAYUI_ask_last_role_filename();
    const char* file = loaded.empty() ? ENV_translate_variable("QDII_DEFAULT_ROLE") : loaded.c_str();
    if (!file) return std::nullopt;
    return CFI_remove_extension(CFI_split_filespec(file).name);
}

bool QDUTILSINT_fly_out_browser(const char* page) {
    const auto path = page ? find_page(page) : std::nullopt;
    if (!path) return false;
    MT_activate_web_browser(MT_browser_page);
    MT_display_url(MT_browser_page, *path);
    return true;
}

void QDUTILSINT_activate_welcome_screen() {
    if (const auto role = ask_role()) QDUTILSINT_fly_out_browser(role->c_str());
}

bool QDUTILSINT_is_millrush_mode() {
    const auto role = ask_role();
    return role && find_page(*role);
}
