#include "widgetry/palettes/clipboard.h"

#include <map>

#include "corebase/cfi.h"
#include "corebase/sys.h"

// ---- Kinds of data ----
static int held = 0;

int CLIPBOARD_establish_datatype(const std::string& name) {
    static std::map<std::string, int> types;
    return types.try_emplace(name, CLIPBOARD_text + static_cast<int>(types.size()) + 1).first->second;
}
void CLIPBOARD_announce(int data_type) { held = data_type; }
bool CLIPBOARD_check(int data_type) {
    if (data_type == CLIPBOARD_text) return !CLIPBOARD_get_text().empty();
    return data_type && data_type == held;
}

// ---- The text ----
static std::string ask_file() {
    const std::string folder = QDS::System::GetOrvaneUserProfileFolder(true);
    return folder.empty() ? "" : CFI_merge_filespec(folder, "clipboard");
}
int CLIPBOARD_write_text(const std::string& text) {
    const std::string file = ask_file();
    return file.empty() ? CFI_not_found : CFI_replace_file(file, text);
}
std::string CLIPBOARD_get_text() {
    std::string text;
    return CFI_read_file(ask_file(), &text) == 0 ? text : "";
}
