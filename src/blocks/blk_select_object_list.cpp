// The label of a selection, with the number of its objects.
#include "qdutilsint/blocks/selection_step.h"
#include "src/blocks/blk_definition.h"
#include "widgetry/selection/sel.h"

namespace {

struct SelectObjectList final : BLK_record<BLK_SelectObjectList> {
    enum { button_item, label_item };
    BLK_text label = "<Label>", tooltip = "Display Selected Objects";
    bool show_list_button = false;
    MT_component_s* toggle = nullptr;
    QDUI_selection_s* const selection;  // null in a designer's palette
    SEL_callback_t chained;

    explicit SelectObjectList(Value* value) : BLK_record(value), selection(value ? *value : nullptr) {
        if (!selection) return;
        chained = selection->callback;
        selection->callback = [this](DLG_cb_data_s* dialog, QDUI_DIALOG_PICK_CB_s* pick) {
            const int gesture = pick->selection->gesture.code;
            if (SEL_is_select_gesture(gesture) || SEL_is_deselect_gesture(gesture)) show_count(pick->selection);
            return chained ? chained(dialog, pick) : 0;
        };
    }
    ~SelectObjectList() override {
        if (selection) selection->callback = chained;
    }
    static bool answer_question(bool) { return false; }

    static BLK_properties<SelectObjectList> properties() {
        return {{Type::label, "Default Label", "Presentation", &SelectObjectList::label},
                {Type::tooltip, "Tooltip", "Presentation", &SelectObjectList::tooltip},
                {Type::show_list_button, &SelectObjectList::show_list_button},
                {Type::toggle, &SelectObjectList::toggle}};
    }

    MT_items items() override {
        return {{MT_BUTTON, tooltip.str(), BLK_bitmap("selected_objects_list_lc.bmp"), BLK_shown(show_list_button),
                 pass_on(MT_ACTIVATED), BLK_attach(MT_TOP_SIDE, MT_RIGHT_SIDE)},
                {MT_LABEL, label.str(), BLK_in_row_of(button_item), BLK_attach(MT_TOP_SIDE, MT_LEFT_SIDE),
                 show_list_button ? BLK_attach_to(MT_RIGHT_SIDE, button_item) : BLK_attach(MT_RIGHT_SIDE)},
                {MT_START_CB, [this](auto*, auto*) { show_count(selection); }}};
    }

    void set_value(const MT_data_t& from) override {
        if (const auto* given = std::get_if<QDUI_selection_s*>(&from)) show_count(*given);
    }
    void show_count(const QDUI_selection_s* of) const {
        if (!dialog()) return;
        const std::size_t count = of ? of->selected.size() : 0;
        mtChangeItemLabel(dialog(), label_item, count ? label.str() + " (" + std::to_string(count) + ")" : label.str());
    }

    bool can_be_pressed() override { return toggle; }
    void press() override {
        if (toggle) BLK_set_property(toggle, BLK_SelectionToggle::active.number, true);
    }
};
const BLK_definition<SelectObjectList> definition;

}  // namespace
