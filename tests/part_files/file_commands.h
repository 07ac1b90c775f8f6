// A user whose default directory is the test's folder.
#pragma once
#include "tests/parts/folder.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/message.h"

class FileCommands : public PartFolder {
protected:
    FileCommands() { CFI_set_default_directory(folder); }
    tag_t display(const std::string& name) const {
        const tag_t part = create(name);
        CONTEXT_set_root_part(part);
        return part;
    }
    bool exists(const std::string& name) const { return CFI_ask_file_exist(file(name)) == 0; }
};

// A step of a script: the dialog in front shows the text.
inline auto sees(std::string text) {
    return [=] { EXPECT_THAT(UI_show().back(), testing::HasSubstr(text)); };
}
inline auto misses(std::string text) {
    return [=] { EXPECT_THAT(UI_show().back(), testing::Not(testing::HasSubstr(text))); };
}
