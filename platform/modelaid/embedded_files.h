// What the command for choosing among the files that a part carries inside itself works on (widgetry/menus/uifw.h).
#pragma once
#include <set>
#include <string>

namespace QDS::PartUtils {
struct EmbeddedFilesClient {
    static constexpr const char* command = "QDS::ModlUtilsUI::EmbedFileBox";
    static constexpr int spreadsheets = 2;
    std::string title;
    std::set<int> file_kinds, filebox_kinds;
    std::string selected;  // to start with; afterwards the one that was chosen
};
}  // namespace QDS::PartUtils
