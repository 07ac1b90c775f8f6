#include "widgetry/dialogs/mt_button_row.h"

#include "widgetry/dialogs/mt_component_type.h"

namespace {
class ButtonRow final : public MT_component_s {
public:
    using Value = void;
    void describe(MT_item_s* item) override { m_labels = item->rows; }
    MT_items items() override {
        MT_items items;
        for (const std::string& label : m_labels) items.emplace_back(MT_BUTTON, label, pass_on(MT_ACTIVATED));
        items.emplace_back(MT_START_CB, [this](DLG_cb_data_s* part, QDUI_value_cb_s* value) {
            MT_ask_whole_dialog(part)->buttons.fill(false);
            MT_dispatch_component_callback(this, MT_ROW_SET_UP, value);
        });
        return items;
    }

private:
    MT_rows m_labels;
};
}  // namespace

MT_item_s MT_make_button_row(const MT_rows& labels) {
    static const MT_TYPE type = MT_register_component<ButtonRow>("{BUTTON_ROW}", "Button Row", MT_BUTTON_ROW);
    return {type, "", labels};
}

void MT_change_button_sensitivity(DLG_cb_data_s* dialog, int row, int button, bool sensitive) {
    mtChangeItemSensitivity(dialog->item(row).part.get(), button, sensitive);
}
void MT_change_button_label(DLG_cb_data_s* dialog, int row, int button, const std::string& label) {
    mtChangeItemLabel(dialog->item(row).part.get(), button, label);
}
