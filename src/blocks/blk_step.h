// What the records of selection blocks derive from beside BLK_record: a selection with its toggle and its list.
#pragma once
#include "qdutilsint/blocks/buttons.h"
#include "qdutilsint/blocks/selections.h"
#include "qdutilsint/blocks/specify.h"
#include "src/blocks/blk_definition.h"
#include "widgetry/selection/sel_intent.h"

struct BLK_step {
    using List = BLK_SelectObjectList;
    using Toggle = BLK_SelectionToggle;
    struct Texts {
        const char *label, *cue;
        const char *bitmap = nullptr, *tooltip = nullptr;  // null: the toggle's own
    };

    // Each needs those above it until it is destroyed.
    QDUI_selection_s selection;
    QDUI_selection_s* selection_address = &selection;
    SEL_intent intent{&selection};
    BLK_block<List> list{&selection_address};
    BLK_block<Toggle> toggle{&selection_address};

    explicit BLK_step(const Texts& texts, SEL_callback_t callback = {});
    // A callback that shows the selection in the list, which is that item of the block.
    static SEL_callback_t refresh_list(const MT_component_s* block, int list_item);
    // The rules of selection intent that a block's options leave.
    static SEL_rules_s offer(bool use, const MT_property_option_s* rules, int offered = ~0, int chosen = 1) {
        return use ? SEL_offer_rules(rules, offered, chosen) : SEL_rules_s();
    }

    // The row begins with the toggle, item 0. Its list stands after that, or after a button that is item 1.
    MT_item_s toggle_item() const;
    MT_item_s list_item(bool after_button = false) const;
    static MT_item_s beside_toggle(MT_item_s button);
    static MT_item_s below_row(MT_item_s item);
    MT_items collector_items(MT_component_s* block) const;  // toggle, the hidden button for a new set, list
};

// Its toggle is a menu of methods, and has a button for a constructor beside it.
struct BLK_specify_step : BLK_step {
    struct Constructor {
        const char *tooltip, *bitmap;
    };
    using Methods = std::initializer_list<std::pair<const char*, const char*>>;  // label and bitmap

    MT_options_s methods;
    BLK_block<BLK_ActionButton> constructor;

    BLK_specify_step(const Texts& texts, const Constructor& button, Methods rows, SEL_callback_t callback = {});
    MT_items specify_items(bool show_constructor = true) const;  // toggle, constructor, list
    // What the button's dialog gives takes the place of what was picked, before the block's owner hears of the press.
    void construct_on_press(MT_item_s& button, MT_component_s* block, std::function<tag_t()> construct);
};

extern const MT_property_option_s BLK_snap_point_options[];
