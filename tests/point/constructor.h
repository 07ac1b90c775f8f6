// The bracket, and the options of a point constructor that is about to ask for a point on it.
#pragma once
#include "qdutilsint/point/steps.h"
#include "spacework/so_values.h"
#include "tests/support/checks.h"
#include "tests/window/window.h"

class PointConstructor : public Bracket {
protected:
    PointConstructor() { UI_POINT_init_options(&options); }

    static bool logged(const std::string& text) {
        return std::ranges::any_of(ERROR_ask_log(),
                                   [&](const std::string& line) { return line.find(text) != line.npos; });
    }
    // Internal ones too.
    int count_objects() const {
        DSS_VIEW_ask_work_view();  // the views come when they are first needed
        const auto* owner = TAG_ask<PART_part>(part);
        int count = 0;
        for (int number = 1; number <= owner->GetLastNumber(); ++number) count += owner->GetMember(number) != nullptr;
        return count;
    }

    UI_POINT_options_s options;

public:
    // The rim is a circle of radius 4 about 20,20,12; the front edge runs from 6,0,12 to 74,0,12.
    const tag_t rim = find("Extrude(3) top / Hole(4) wall"), front = find("Extrude(3) side 1 / top");
};

using Methods = std::vector<UI_POINT_base_method_t>;
// A point block offers them all, and the others some of them.
inline const Methods methods_of_block{UI_POINT_INFERRED_PT,    UI_POINT_CURSOR_PT,       UI_POINT_EXISTING_PT,
                                      UI_POINT_END_PT,         UI_POINT_CONTROL_PT,      UI_POINT_INTERSECT_PT,
                                      UI_POINT_CENTER_PT,      UI_POINT_ANGLE_PT,        UI_POINT_QUADRANT_PT,
                                      UI_POINT_ON_CURVE_PT,    UI_POINT_ON_SURFACE_PT,   UI_POINT_BETWEEN_PT,
                                      UI_POINT_SPLINE_POLE_PT, UI_POINT_SPLINE_DEFPT_PT, UI_POINT_EXPRESSION_PT};
inline Methods without(const Methods& excluded, Methods methods) {
    for (const auto method : excluded) std::erase(methods, method);
    return methods;
}
inline Methods with(const Methods& added, Methods methods) {
    methods.insert(methods.end(), added.begin(), added.end());
    return methods;
}
