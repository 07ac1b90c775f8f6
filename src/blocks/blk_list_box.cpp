// A list of texts, with the buttons that its owner wants.
#include "qdutilsint/blocks/lists.h"
#include "src/blocks/blk_definition.h"

namespace {

// The empty entry marks the end of the table, as in control_sets below.
const MT_property_option_s selections[] = {{"Single", BLK_ListBox::single}, {"Multiple", BLK_ListBox::multiple}, {}};
const MT_property_option_s control_sets[] = {{"None", BLK_ListBox::no_controls},
                                             {"All", BLK_ListBox::all_controls},
                                             {"Add/Remove only", BLK_ListBox::add_and_remove},
                                             {"Move Up/Down only", BLK_ListBox::move_up_and_down},
                                             {}};

// The properties write straight into these fields, and items() reads them when it builds the list.
// A block with nothing set shows three sample texts in a single-selection list three rows high,
// with neither label nor buttons.
struct ListBox final : BLK_record<BLK_ListBox> {
    BLK_text label = "";
    BLK_texts texts{"Item 1", "Item 2", "Item 3"};
    Type::Selection selection = Type::single;
    Type::Controls controls = Type::no_controls;
    int height = 3, minimum_height = 0, maximum_height = 0, characters_per_line = 0;
    bool resizes = true, fixed_width_font = false;
    // The list item is given the address of this field, so the record has to outlive the items
    // made from it.
    int selected = 0;

    static BLK_properties<ListBox> properties() {
        return {{Type::label, "Label", "Presentation", &ListBox::label},
                {Type::list_items, "List Items", "List", &ListBox::texts},
                {Type::selection, "Selection Type", "List", &ListBox::selection, selections},
                {Type::height, "Height (Rows)", "Layout", &ListBox::height},
                {Type::resize_with_dialog, "Resize With Dialog", "Layout", &ListBox::resizes},
                {Type::maximum_height, "Maximum Height (Rows)", "Layout", &ListBox::maximum_height},
                {Type::minimum_height, "Minimum Height (Rows)", "Layout", &ListBox::minimum_height},
                {Type::fixed_width_font, "Use Fixed Width Font", "Layout", &ListBox::fixed_width_font},
                {Type::characters_per_line, "Maximum Chars per Line", "Layout", &ListBox::characters_per_line},
                {Type::controls, "Content Controls", "Layout", &ListBox::controls, control_sets}};
    }

    bool ask_flag() override { return false; }
    MT_items items() override {
        constexpr int full_weight = 100;
        // Makes a button that belongs to one set of controls. It is hidden, not left out, when its
        // set is not wanted, so the buttons keep their item numbers. With move_up_and_down the two
        // arrows show and the other two are hidden; all_controls shows all four; no_controls
        // matches neither set and shows none. Only Add New Set starts out sensitive.
        const auto button = [this](const char* text, const char* bitmap, Type::Controls set, bool sensitive) {
            return MT_item_s(MT_BUTTON, text, BLK_bitmap(bitmap), pass_on(MT_ACTIVATED),
                             MT_attribute(MT_SENSITIVE, sensitive),
                             BLK_shown(controls == set || controls == Type::all_controls));
        };
        // The label must stay first, even when it is empty and hidden, because the list attaches
        // itself to the row of item 0. The list is then item 1 and the buttons are items 2 to 5,
        // so an item put in ahead of them would shift these numbers.
        return {{MT_LABEL, label.str(), BLK_shown(!label.empty())},
                {selection == Type::single ? MT_LIST : MT_MULTIPLE_LIST, "", &selected, texts, pass_on(MT_ACTIVATED),
                 BLK_in_row_of(0), MT_attribute(MT_ROWS_OR_COLUMNS, height),
                 MT_attribute(MT_RESIZE_WEIGHT, resizes ? full_weight : 0), MT_attribute(MT_LEAST_ROWS, minimum_height),
                 MT_attribute(MT_MOST_ROWS, maximum_height), MT_attribute(MT_FIXED_FONT, fixed_width_font)},
                button("Add New Set", "add_new_sc.bmp", Type::add_and_remove, true),
                button("Delete Set", "delete_sc.bmp", Type::add_and_remove, false),
                button("Move Down", "arrowdown_sc.bmp", Type::move_up_and_down, false),
                button("Move Up", "arrowup_sc.bmp", Type::move_up_and_down, false)};
    }
};
const BLK_definition<ListBox> definition;

}  // namespace
