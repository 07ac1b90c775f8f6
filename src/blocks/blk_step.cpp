#include "src/blocks/blk_step.h"

#include "corebase/error.h"
#include "spacework/so.h"

static constexpr int toggle_number = 0, button_number = 1;

static QDUI_selection_s make_selection(SEL_callback_t callback) {
    QDUI_selection_s selection;
    SEL_set_defaults(&selection, GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION, SEL_EXISTING_MASK, {},
                     std::move(callback));
    return selection;
}

BLK_step::BLK_step(const Texts& texts, SEL_callback_t callback) : selection(make_selection(std::move(callback))) {
    list.set(List::label, texts.label);
    toggle.set(Toggle::cue, texts.cue);
    if (texts.bitmap) toggle.set(Toggle::bitmap, texts.bitmap);
    if (texts.tooltip) toggle.set(Toggle::tooltip, texts.tooltip);
    toggle.set(Toggle::label_component, list.component());
    list.set(List::toggle, toggle.component());
}

SEL_callback_t BLK_step::refresh_list(const MT_component_s* block, int list_item) {
    return [=](DLG_cb_data_s*, QDUI_DIALOG_PICK_CB_s* pick) {
        if (block->dialog()) mtSetItemValue(block->dialog(), list_item, MT_data_t(pick->selection));
        return 0;
    };
}

// ---- Items ----
MT_item_s BLK_step::toggle_item() const { return toggle.item(BLK_attach(MT_TOP_SIDE, MT_RIGHT_SIDE)); }

MT_item_s BLK_step::list_item(bool after_button) const {
    return list.item(BLK_attach(MT_TOP_SIDE, MT_LEFT_SIDE),
                     BLK_attach_to(MT_RIGHT_SIDE, after_button ? button_number : toggle_number),
                     BLK_in_row_of(toggle_number));
}

MT_item_s BLK_step::beside_toggle(MT_item_s button) {
    constexpr int drop = 4;  // pixels
    button.attributes.insert(button.attributes.end(), {BLK_attach(MT_TOP_SIDE), BLK_offset(MT_TOP_SIDE, drop),
                                                       BLK_attach_to(MT_RIGHT_SIDE, toggle_number)});
    return button;
}

MT_item_s BLK_step::below_row(MT_item_s item) {
    item.attributes.insert(item.attributes.end(),
                           {BLK_attach_to(MT_TOP_SIDE, toggle_number), BLK_attach(MT_LEFT_SIDE, MT_RIGHT_SIDE)});
    return item;
}

MT_items BLK_step::collector_items(MT_component_s* block) const {
    return {toggle_item(),
            {MT_BUTTON, "Add New Set", BLK_bitmap("add_new"), BLK_shown(false), block->pass_on(MT_ACTIVATED),
             BLK_attach(MT_TOP_SIDE), BLK_attach_to(MT_RIGHT_SIDE, toggle_number)},
            list_item()};
}

// ---- With methods ----
BLK_specify_step::BLK_specify_step(const Texts& texts, const Constructor& button, Methods rows, SEL_callback_t callback)
    : BLK_step(texts, std::move(callback)) {
    for (const auto& [label, bitmap] : rows) {
        methods.labels.push_back(label);
        methods.bitmaps.push_back(bitmap);
    }
    toggle.set(Toggle::options, &methods);
    constructor.set(BLK_ActionButton::label, "");
    constructor.set(BLK_ActionButton::tooltip, button.tooltip);
    constructor.set(BLK_ActionButton::bitmap, button.bitmap);
}

MT_items BLK_specify_step::specify_items(bool show_constructor) const {
    return {toggle_item(), beside_toggle(constructor.item(BLK_shown(show_constructor))), list_item(show_constructor)};
}

void BLK_specify_step::construct_on_press(MT_item_s& button, MT_component_s* block, std::function<tag_t()> construct) {
    constexpr int list_number = 2;
    button.callbacks.emplace_back(MT_ACTIVATED, [=, this](DLG_cb_data_s* dialog, QDUI_value_cb_s* told) {
        if (const tag_t made = construct()) {
            const std::vector<tag_t> former = SEL_ask_tags_in_list(&selection.selected);
            SEL_free_list(&selection.selected);
            std::ranges::for_each(former, SO_discard);
            SEL_add_tag_to_list(&selection.selected, made);
            mtSetItemValue(block->dialog(), list_number, MT_data_t(&selection));
        }
        return MT_pass_on_component_callback(dialog, block, told);
    });
}

const MT_property_option_s BLK_snap_point_options[] = {{"End Point", INFER_PT_end_points},
                                                       {"Mid Point", INFER_PT_mid_points},
                                                       {"Control Point", INFER_PT_control_points},
                                                       {"Intersection Point", INFER_PT_crossings},
                                                       {"Arc Center", INFER_PT_centres},
                                                       {"Quadrant Point", INFER_PT_quadrants},
                                                       {"Existing Point", INFER_PT_existing_points},
                                                       {"Point On Curve", INFER_PT_points_on_curves},
                                                       {"Point On Surface", INFER_PT_points_on_faces},
                                                       {}};

// ---- For owners ----
static BLK_step& ask_step(const BLK_any_block& block) {
    auto* step = dynamic_cast<BLK_step*>(block.component());
    if (!step) ERROR_internal("blk_step", __LINE__, "The block has no selection of its own");
    return *step;
}
bool BLK_has_selection(const BLK_any_block& block) { return dynamic_cast<BLK_step*>(block.component()); }
QDUI_selection_s& BLK_ask_selection(const BLK_any_block& block) { return ask_step(block).selection; }
SEL_intent& BLK_ask_intent(const BLK_any_block& block) { return ask_step(block).intent; }
void BLK_activate_selection(const BLK_any_block& block) {
    ask_step(block).toggle.set(BLK_SelectionToggle::active, true);
}
