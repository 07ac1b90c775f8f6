// Palettes in files of their own folder, and the tabs that show them.
#pragma once
#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/reg.h"
#include "qdutilsint/palettes/palette_module.h"
#include "tests/support/script.h"
#include "widgetry/palettes/thumbnail.h"

class Palettes : public testing::Test {
protected:
    Palettes() { CFI_create_directory(folder); }
    std::string write(const std::string& name, const std::string& presentation, const std::string& entries = "",
                      const std::string& attributes = "") const {
        const std::string file = folder + "/" + name + ".pax";
        CFI_replace_file(file,
                         "<Palette " + attributes + "><Presentation " + presentation + "/>" + entries + "</Palette>");
        return file;
    }
    // The titles of those that can be seen in the present application.
    static std::vector<std::string> tabs() {
        std::vector<std::string> titles;
        for (const TNL_tab_s& tab : MT_ask_thumbnail_tabs())
            if (tab.is_available(tab.client)) titles.push_back(tab.title);
        return titles;
    }
    static UI_script::Step sees(const std::string& text) {
        return [text] { EXPECT_THAT(UI_show(), testing::Contains(testing::HasSubstr(text))); };
    }
    const std::string folder = CFI_ask_temporary_directory() + "/palettes #1";
};
