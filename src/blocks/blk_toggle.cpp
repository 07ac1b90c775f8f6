// A check box: on, off or mixed.
#include "qdutilsint/blocks/buttons.h"
#include "src/blocks/blk_definition.h"

namespace {

const MT_property_option_s states[] = {{"Checked", MT_ON}, {"Unchecked", MT_OFF}, {"Mixed", MT_MIXED}, {}};

struct Toggle final : BLK_record<BLK_Toggle> {
    using BLK_record::BLK_record;
    BLK_text label = "Toggle", second_text, bitmap;
    bool indicator = true, on_off_only = true;
    int shown = MT_OFF;

    static BLK_properties<Toggle> properties() {
        return {{Type::label, "Label", "Presentation", &Toggle::label},
                {Type::bitmap, "Bitmap", "Presentation", {&Toggle::bitmap, &Toggle::set_bitmap}},
                {Type::value, "Value", "Toggle", &Toggle::initial_value<>, states},
                {Type::on_off_only, "Toggle Between On/Off only", "Toggle", &Toggle::on_off_only},
                {Type::indicator, &Toggle::indicator},
                {Type::second_text, &Toggle::second_text}};
    }
    void set_bitmap(const BLK_text& name) { bitmap = BLK_bitmap_file_name(name); }
    void property_set(int id) override {
        if (dialog() && id == Type::value.number) mtSetItemValue(dialog(), BLK_entry_item, value);
    }

    MT_items items() override {
        shown = *value;
        return BLK_entry_with_bitmap(
            {MT_TOGGLE, label.str(), &shown, pass_on(MT_CHANGED), MT_attribute(MT_TOGGLE_INDICATOR, indicator),
             MT_attribute(MT_ON_OFF_ONLY, on_off_only)},
            bitmap, !bitmap.empty());
    }
};
const BLK_definition<Toggle> definition;

}  // namespace
