// An assembly of so many components, a hundred of which are different templates with a check and three attributes.
#include <benchmark/benchmark.h>

#include "application/start.h"
#include "modelstore/exp.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "qdutilsint/templates/explorer.h"
#include "rulebase/classes.h"
#include "userwords/user.h"
#include "widgetry/trees/tl.h"

namespace {

// Builds an assembly and times how long the template explorer takes to open on it. A hundred
// template parts each get a class with a check and three attributes, a hundred plain parts get
// none, and further instances of the plain parts fill up the number asked for. The dialog is
// modal, so a UI_source put in UI_user for the time of the loop counts its rows and presses OK.
// The number of templates stays the same at all sizes, so a rise in time comes from the other
// components.
constexpr int templates = 100, plain_parts = 100;

// The rules come by value because one more is added to them. For "Template0", the class "root"
// gets the list {"Template0"}; and the class Template0 gets the rules themselves.
void make_template(tag_t part, const std::string& name, std::vector<KBL_rule_s> rules) {
    rules.push_back({"ReferenceSets", "{\"Entire Part\", \"Entire Part\"};"});
    KBL_set_class(part, "root", {{"saveClassList", "{\"" + name + "\"};"}});
    KBL_set_class(part, name, rules);
}

struct Assembly {
    explicit Assembly(long components) {
        std::string names;
        for (int i = 0; i < templates; ++i) {
            const std::string name = "Template" + std::to_string(i);
            const tag_t part = add(name);
            // The check looks at a, which is 1 below, so "a > 1" is false and the check answers
            // "pass".
            std::vector<KBL_rule_s> rules{{"checking_process", "if (a > 1) (\"failed\") else (\"pass\");"}};
            for (const char* attribute : {"a", "b", "c"}) {
                EXP_create(part, attribute, "1");
                // For "a" the rule reads {Title, "a"; isExternal, true; Object, a}; where the last
                // a is the expression made just before.
                rules.push_back(
                    {attribute,
                     std::string("{Title, \"") + attribute + "\"; isExternal, true; Object, " + attribute + "};",
                     true});
            }
            make_template(part, name, rules);
            KBL_create_instance(part, name, name);
            names += (i ? ", " : "") + name;
        }
        // Comes after the loop, as it needs the names of all templates, joined as "Template0,
        // Template1" and so on.
        make_template(top, "Top", {{"templateOrder", "{" + names + "};"}});
        std::vector<tag_t> plain;
        for (int i = 0; i < plain_parts; ++i) plain.push_back(add("plain" + std::to_string(i)));
        // The first 200 components are there already. For 1000, the other 800 are spread evenly,
        // so each plain part ends up with nine instances. Below 200 nothing is added, and the
        // assembly still has 200.
        for (long i = templates + plain_parts; i < components; ++i) place(plain[i % plain_parts]);
        CONTEXT_set_root_part(top);
        UPDATE_do_update();
    }
    // Closes whatever PART_ask_parts() lists, not just the parts made here, so no other part
    // should be in use when an Assembly ends.
    ~Assembly() {
        for (const tag_t part : PART_ask_parts()) PART_close(part);
        UPDATE_do_update();
        OM_sweep();
    }
    void place(tag_t part) const {
        // A component that is missing would make the assembly smaller than the size reported, so
        // the run ends here.
        if (OCC_add_instance(top, part, {})) std::abort();
    }
    tag_t add(const std::string& name) const {
        const tag_t part = PART_create(name.c_str(), "", PART_metric);
        place(part);
        return part;
    }
    const tag_t top = PART_create("top", "", PART_metric);
};

// The explorer opens, and is closed at once.
void open_the_explorer(benchmark::State& state) {
    // Static, so one session serves all sizes; the assembly is built anew for each.
    static const Session session;
    const Assembly model(state.range(0));
    struct User final : UI_source {
        std::size_t rows = 0;
        bool step() override {
            // Read before OK is pressed, while the dialog is still within reach.
            rows = MT_dialogs_in_reach().front()->item(0).tree->GetAllItems().size();
            MT_press_button(MT_dialogs_in_reach().front().get(), MT_OK_BUTTON);
            return true;
        }
    } user;
    UI_source* const before = std::exchange(UI_user, &user);
    for (auto _ : state) {
        KHC_TE_do_template_explorer();
        // 401 rows at either size, since the plain parts add none.
        if (user.rows != 1 + 4 * templates) state.SkipWithError("rows are missing");
    }
    // The local user is about to go, so UI_user must not point to it any longer.
    UI_user = before;
}
BENCHMARK(open_the_explorer)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

}  // namespace
