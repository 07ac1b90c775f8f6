#include "qdutilsint/diagnostics/rdebug_menu.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/rdebug.h"
#include "scriptrec/debug_session.h"
#include "toolshelf/wildcard.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_layout.h"
#include "widgetry/dialogs/mt_list.h"

namespace {

constexpr char all[] = "*";

struct Kept {  // from one dialog to the next
    std::string filter, to_enable, to_disable;
    bool journals = false;
};
Kept& kept() {
    static auto& kept = *new Kept;
    return kept;
}

class Menu {
public:
    int run() {
        for (const std::string& name : RDEBUG_get_categories())
            m_categories.push_back({name, RDEBUG_get_category_state(name) == 1});
        return mtDialogExtended(nat110("Select area"), nat110("Runtime Debugging"), items());
    }

private:
    struct Category {
        std::string name;
        bool on;
    };
    struct Tokens {  // a list of those that are in one state, and the field that moves some to the other
        int state;
        const char* name;
        int row = -1;
    };

    MT_items items() {
        constexpr int columns = 6, height = 12;
        const MT_enabled_if debugging{[] { return RDEBUG__enabled; }};
        const auto field = [&](const char* label, std::string* text, auto act) {
            return MT_item_s{MT_TEXT, label, text, debugging, MT_on(MT_ACTIVATED, act)};
        };
        const auto list = [&](Tokens& tokens, Tokens& others) {
            return MT_item_s{MT_MULTIPLE_LIST,
                             tokens.name,
                             &tokens.row,
                             RDEBUG_get_list(tokens.state),
                             debugging,
                             MT_attribute(MT_ROWS_OR_COLUMNS, height),
                             MT_on(MT_ACTIVATED, [&](DLG_cb_data_s* dialog, auto*) {
                                 move(dialog, tokens, others, mtQueryList(dialog, MT_find_item(dialog, &tokens.row)));
                             })};
        };
        const auto by_pattern = [](Tokens& tokens, Tokens& others, std::string& pattern) {
            return [&](DLG_cb_data_s* dialog, auto*) { move_matching(dialog, tokens, others, pattern); };
        };

        MT_items items{{MT_LABEL, "Enable by category"}, {MT_COLUMNS, "", MT_attribute(MT_ROWS_OR_COLUMNS, columns)}};
        for (Category& category : m_categories)
            items.emplace_back(MT_TOGGLE, category.name, &category.on, MT_on(MT_CHANGED, [&](auto* dialog, auto*) {
                                   RDEBUG_enable_category(category.name, category.on);
                                   refill(dialog, all);
                               }));
        items.emplace_back(MT_COLUMNS_END);
        items.push_back(
            field("Filter", &kept().filter, [this](auto* dialog, auto*) { refill(dialog, kept().filter); }));
        items.push_back(field("Debug Tokens Enabled", &kept().to_enable, by_pattern(m_off, m_on, kept().to_enable)));
        items.push_back(list(m_on, m_off));
        items.emplace_back(MT_SEPARATOR);
        items.push_back(field("Debug Tokens Disabled", &kept().to_disable, by_pattern(m_on, m_off, kept().to_disable)));
        items.back().attributes.emplace_back(MT_HAS_FOCUS);
        items.push_back(list(m_off, m_on));
        items.emplace_back(MT_START_CB, [](DLG_cb_data_s* dialog, auto*) {
            const std::string everything = all;
            mtSetItemValue(dialog, MT_find_item(dialog, &kept().filter), &everything);
        });
        items.emplace_back(MT_TOGGLE, "Debugging Enabled", &m_enabled,
                           MT_on(MT_CHANGED, [this](auto*, auto*) { RDEBUG_set_enabled(m_enabled); }));
        items.emplace_back(MT_TOGGLE, "Journal changes", &kept().journals,
                           MT_attribute(MT_SENSITIVE, JAM_is_recording()));
        return items;
    }

    void refill(DLG_cb_data_s* dialog, const std::string& pattern) {
        for (Tokens* tokens : {&m_on, &m_off}) {
            const int list = MT_find_item(dialog, &tokens->row);
            MT_rows names = RDEBUG_get_list(tokens->state);
            std::erase_if(names, [&](const std::string& name) { return !l1021a_text(pattern, name); });
            mtDeleteAllListItems(dialog, list);
            mtInsertListItems(dialog, list, MT_LIST_END, std::move(names));
        }
    }

    static void set_token(const std::string& name, int state) {
        if (!kept().journals) return RDEBUG_set_flag(name, state);
        if (const int error = OrvaneOpen::DebugSession.SetToken.journalled(name, state))
            mtErrorDialog(nat110("Runtime Debugging"), {ERROR_decode(error)});
    }

    // The rows come from the top.
    static void move(DLG_cb_data_s* dialog, const Tokens& from, const Tokens& to, const std::vector<int>& rows) {
        const int source = MT_find_item(dialog, &from.row), target = MT_find_item(dialog, &to.row);
        MT_rows names;
        for (const int row : rows) names.push_back(dialog->item(source).rows[row]);
        for (auto row = rows.rbegin(); row != rows.rend(); ++row) mtDeleteFromListItem(dialog, source, *row);
        for (const std::string& name : names) set_token(name, to.state);
        mtInsertListItems(dialog, target, MT_LIST_END, std::move(names));
        mtDeselectAllListItems(dialog, source);
    }

    static void move_matching(DLG_cb_data_s* dialog, const Tokens& from, const Tokens& to, const std::string& text) {
        const auto pattern = REXP_compile(text);
        if (!pattern) return mtStatusAreaImmediate(nat110("Bad pattern"));
        mtStatusAreaImmediate("");
        const MT_rows& names = dialog->item(MT_find_item(dialog, &from.row)).rows;
        std::vector<int> rows;
        for (int row = 0; row < std::ssize(names); ++row)
            if (REXP_match(*pattern, names[row])) rows.push_back(row);
        move(dialog, from, to, rows);
        const std::string nothing;
        mtSetItemValue(dialog, MT_find_item(dialog, &text), &nothing);
    }

    std::vector<Category> m_categories;
    Tokens m_on{1, "Enabled Tokens"}, m_off{0, "Disabled Tokens"};
    bool m_enabled = RDEBUG__enabled;
};

}  // namespace

int RDEBUG_runtime_debugging() {
    constexpr int legacy_response = 5;  // what that is more than the toolkit's
    try {
        return Menu().run() + legacy_response;
    } catch (...) { ERROR_rethrow_severe("rdebug_menu"); }
}
