// What the tests of blocks share: the registered types, and a dialog around one block that notes what it reports.
#pragma once
#include <gmock/gmock.h>

#include "qdutilsint/blocks/block.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/mt_component_type.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// Registers the component types before the body of a test runs, since blocks are built and shown
// from them.
struct Blocks : testing::Test {
    Blocks() {
        DLOG_register_ui_component();
        BLK_register_components();
    }
};

// Keeps the dialog open for as long as the object lives. The callback holds a pointer to this
// object, so a copy would leave reports going to the wrong place; hence the deleted copy
// constructor.
class Shown {
public:
    explicit Shown(const BLK_any_block& block) {
        const MT_on note(MT_ANY_REASON, [this](auto*, QDUI_value_cb_s* told) { m_reports.push_back(*told); });
        dialog = MT_create_persistent_dialog("", "Block", {block.item(note)});
        MT_manage_persistent_dialog(dialog);
    }
    Shown(const Shown&) = delete;
    ~Shown() { MT_delete_persistent_dialog(dialog); }

    DLG_cb_data_s* dialog;
    // Item 0 of the dialog is the block itself; the number counts the items inside it.
    const MT_item_s& item(int number) const { return dialog->item(0).part->item(number); }
    std::string text() const { return UI_show().back(); }
    // Clears the earlier reports first, so the result belongs to this step alone.
    std::vector<QDUI_value_cb_s> after(const std::string& step) {
        m_reports.clear();
        UI_do(step);
        return m_reports;
    }
    template <class T> T value(T value = {}) const {
        mtAskItemValue(dialog, 0, &value);
        return value;
    }

private:
    std::vector<QDUI_value_cb_s> m_reports;
};

// Only a refusal by the user interface counts; any other exception still fails the test.
inline bool is_refused(const std::string& step) {
    try {
        UI_do(step);
        return false;
    } catch (const UI_refused&) { return true; }
}

MATCHER_P2(Report, reason, inner_item, "") {
    return arg.reason == reason && arg.inner_item == inner_item && arg.accept;
}
MATCHER_P(Rejection, reason, "") { return arg.reason == reason && !arg.accept; }

// Asks the component's type for its written call and takes the text out of the returned property.
inline std::string code_of(const BLK_any_block& block) {
    MT_component_s* component = block.component();
    const auto code = MT_call_component_function(component->header.type, MT_fn_write_call, {(MT_word_t)component});
    return BLK_take_property<BLK_text>((void*)code.value()).str();
}
