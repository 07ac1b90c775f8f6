// What the choosers are made of.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "modelstore/context.h"
#include "widgetry/dialogs/menu_answer.h"
#include "widgetry/dialogs/mt.h"

namespace QDS::Menus {

inline MENU_return_code_t to_return_code(int response) {
    return response == MT_OK ? MENU_OK : response == MT_BACK ? MENU_BACK : MENU_CANCEL;
}

// OK, Back and Cancel; Apply where it is asked for.
inline MT_item_s nav_buttons(bool ok, bool apply = false) {
    return {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, ok, apply, true, true)};
}

// The names in a dialog's tree item, by their numbers.
class NameList {
public:
    // Tells of the user's selections, and whether one was a double click.
    explicit NameList(std::function<void(bool double_click)> on_selection);
    NameList(const NameList&) = delete;
    ~NameList();

    void fill(TL_tree_list* tree, const std::vector<std::string>& names);
    void select_only(const std::vector<int>& numbers);
    std::vector<int> ask_selected() const;  // as it was, once the dialog is gone

private:
    class Row;
    class Owner;
    void note_selection(bool double_click);

    const std::function<void(bool)> m_on_selection;
    const tag_t m_owner;
    TL_tree_list* m_tree = nullptr;
    std::vector<tag_t> m_rows;
    std::vector<int> m_selected;
};

// For as long as it lives, tells when the work occurrence has changed.
class WorkOccurrenceListener final : Part::Context::IContextEventListener {
public:
    WorkOccurrenceListener(const char* name, std::function<void()> on_change);
    WorkOccurrenceListener(const WorkOccurrenceListener&) = delete;
    ~WorkOccurrenceListener() override { Part::Context::RemoveContextEventListener(this); }

private:
    void OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) override;
    const char* GetContextEventListenerName() override { return m_name; }

    const char* const m_name;
    const std::function<void()> m_on_change;
};

}  // namespace QDS::Menus
