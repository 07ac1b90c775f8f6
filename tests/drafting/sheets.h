// The bracket on its sample sheets, of which the first is shown.
#pragma once
#include "application/drafting/sample_drawings.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "tests/window/window.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Sheets : public Bracket {
protected:
    std::vector<tag_t> make_sheets() const {
        add_sample_drawings(part);
        DWG_display_drawing(DWG_ask_drawings(part).front());
        return DWG_ask_drawings(part);
    }
    tag_t add(const QDS::Zelt::Result<QDS::Zelt::Shape>& shape) const { return RM_create_entity(part, *shape)->tag(); }
    static UI_script::Step shows(std::string text, bool shown = true) {
        return [=] { EXPECT_EQ(UI_show().back().find(text) != text.npos, shown) << text << "\n" << UI_show().back(); };
    }

    const std::vector<tag_t> sheets = make_sheets();
    const tag_t plan = DWG_ask_views_of_drawing(sheets[0])[0], elevation = DWG_ask_views_of_drawing(sheets[0])[1];
};
