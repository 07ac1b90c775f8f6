// A work part, and what the user sees.
#pragma once
#include "tests/platform/exp_parts.h"
#include "tests/support/script.h"

struct ExpressionDialogs : ExpressionParts {
    ExpressionDialogs() { CONTEXT_set_root_part(part); }

    static std::vector<std::string> message() {  // the lines of the box in front
        std::vector<std::string> lines;
        for (const MT_item_s& item : MT_dialogs_in_reach().at(0)->items)
            if (item.kind == MT_LABEL) lines.push_back(item.label);
        return lines;
    }
    static UI_script::Step says(std::vector<std::string> lines) {
        return [lines] { EXPECT_EQ(message(), lines); };
    }
    static UI_script::Step shows(const std::string& text) {
        return [text] { EXPECT_THAT(UI_show().back(), testing::HasSubstr(text)); };
    }

    const tag_t part = create_part("cart");
};
