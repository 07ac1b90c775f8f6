// A part with a few expressions, and a user who builds calls in it.
#pragma once
#include "application/functions/builders.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/functions/function_builder.h"
#include "rulebase/kbl.h"
#include "tests/support/script.h"
#include "tests/window/window.h"

using testing::HasSubstr;
using testing::Not;

// Tests hand over the dialogs they expect, in order, with the steps to take in each. The call then
// runs them and returns the text it built.
class Functions : public Bracket {  // which has the lengths width, depth and height
protected:
    using Acts = std::initializer_list<UI_script::Act>;
    using Step = UI_script::Step;
    static constexpr const char *finder = "Insert Function", *arguments = "Function Arguments";

    Functions() {
        DLOG_register_ui_component();
        register_formula_builders();
    }

    // The script must exist before the call, which doesn't return until its dialogs are closed.
    // All of selected is marked; an empty text starts with the finder.
    static std::string build(Acts acts, const std::string& selected = "", bool for_rules = false) {
        const UI_script user(acts);
        return DLOG_ask_function_call(for_rules, selected, 0, selected.size());
    }
    // This expects the arguments dialog to open first, so it doesn't suit a function without
    // arguments.
    static std::string edit(const std::string& call, std::vector<Step> steps, bool for_rules = false) {
        steps.emplace_back("press OK");
        return build({{arguments, steps}}, call, for_rules);
    }
    // The returned entry is the one in the table, so fields set through it take effect.
    static KBL_function_info_s& define(const char* name, std::vector<KBL_argument_s> its_arguments = {},
                                       const char* file = "qd_func") {
        return KBL_facts().functions.emplace_back(KBL_function_info_s{name, "Number", its_arguments, file});
    }
    // Just the last text of UI_show counts.
    static Step shows(std::string text, bool wanted = true) {
        return [=] {
            EXPECT_EQ(UI_show().back().find(text) != text.npos, wanted) << text << " in\n" << UI_show().back();
        };
    }
};
