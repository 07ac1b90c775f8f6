// The button, or the menu of methods, that makes the user's picks go to a block's selection.
#include "qdutilsint/blocks/selection_step.h"
#include "src/blocks/blk_definition.h"
#include "widgetry/gestures/git.h"

namespace {

struct SelectionToggle;
SelectionToggle* active_selection_toggle = nullptr;
auto& empty_selection_context = *new QDUI_selection_s;  // what all inactive toggles offer to the user's picks

struct SelectionToggle final : BLK_record<BLK_SelectionToggle> {
    enum { control_item, selection_item };
    int state = MT_OFF, option = 0;
    bool active = false;
    const MT_options_s* options = nullptr;
    BLK_text cue = "Select Something...", tooltip = "Select Object", bitmap = "blank";
    MT_component_s* label_component = nullptr;

    using BLK_record::BLK_record;
    ~SelectionToggle() override { deactivate(); }
    static bool answer_question(bool) { return false; }

    static BLK_properties<SelectionToggle> properties() {
        return {{Type::cue, "Cue", "Selection", &SelectionToggle::cue},
                {Type::tooltip, "Tooltip", "Presentation", &SelectionToggle::tooltip},
                {Type::bitmap, "Bitmap", "Presentation", &SelectionToggle::bitmap},
                {Type::options, "Options", "Selection", &SelectionToggle::options},
                {Type::label_component, "Label Component", "Presentation", &SelectionToggle::label_component},
                {Type::option, &SelectionToggle::option},
                {Type::active, &SelectionToggle::active}};
    }
    void property_set(int id) override {
        if (id == Type::active.number) set_active(active);
        if (dialog()) show_state();
    }

    MT_items items() override {
        deactivate();
        GIT_init_context(&empty_selection_context, nullptr);
        const auto end = [this](auto*, auto*) { deactivate(); };
        return {make_control(), {MT_SELECTION, "", &empty_selection_context}, {MT_DESTROY_CB, end}, {MT_PANIC_CB, end}};
    }
    MT_item_s make_control() {
        const MT_attribute attached = BLK_attach(MT_TOP_SIDE, MT_LEFT_SIDE, MT_RIGHT_SIDE);
        const MT_on changed(MT_CHANGED, [this](auto*, auto*) {
            mtAskItemValue(dialog(), control_item, nullptr);
            set_active(options ? active : state != MT_OFF);
        });
        if (!options)
            return {MT_TOGGLE, tooltip.str(),   &state, BLK_bitmap(bitmap.empty() ? "blank" : bitmap),
                    attached,  BLK_no_margin(), changed};
        const MT_on pressed(MT_ACTIVATED, [this](auto*, auto*) { activate(); });
        MT_item_s menu{MT_BITMAP_MENU, "", &option, options->labels, attached, BLK_no_margin(), changed, pressed};
        menu.row_bitmaps = options->bitmaps;
        return menu;
    }

    void set_active(bool on) {
        if (on)
            activate();
        else
            deactivate();
    }
    void activate() {
        if (active_selection_toggle == this) return;
        if (active_selection_toggle) active_selection_toggle->deactivate();
        note_active(true);
        if (!dialog()) return;
        mtPromptArea(cue.str());
        show_state();
        if (selection()) {
            QDUI_selection_s former;
            mtAskSelectionData(MT_ask_whole_dialog(dialog()), &former);
            SEL_unhighlight_list(&former.selected);
            mtChangeItemSelection(dialog(), selection_item, selection());
            SEL_highlight_list(&selection()->selected);
        }
        tell_of_focus();
    }
    void deactivate() {
        if (active_selection_toggle != this) return;
        note_active(false);
        if (dialog()) {
            show_state();
            if (selection()) mtChangeItemSelection(dialog(), selection_item, &empty_selection_context);
        }
        mtClearPromptArea();
        if (selection()) SEL_unhighlight_list(&selection()->selected);
        tell_of_focus();
    }

    QDUI_selection_s* selection() const { return value ? *value : nullptr; }
    void show_state() const { mtSetItemValue(dialog(), control_item, nullptr); }
    void note_active(bool on) {
        active_selection_toggle = on ? this : nullptr;
        int item = 0;
        if (DLG_cb_data_s* holder = MT_ask_component_parent_data(label_component, &item))
            MT_change_item_visual_style(holder, item, on ? MT_EMPHASISED_STYLE : MT_NORMAL_STYLE);
        state = on ? MT_ON : MT_OFF;
        active = on;
    }
    // Not dispatched: the owners further out would take it for a new value.
    void tell_of_focus() const {
        int item = 0;
        QDUI_value_cb_s told{.reason = MT_CHANGED, .kind = MT_SELECTION, .integer = active};
        if (DLG_cb_data_s* holder = MT_ask_component_parent_data(this, &item)) MT_run_callbacks(holder, item, &told);
    }
};
const BLK_definition<SelectionToggle> definition;

}  // namespace
