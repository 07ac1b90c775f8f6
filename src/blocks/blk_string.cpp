// A text to be entered.
#include <utility>

#include "qdutilsint/blocks/texts.h"
#include "src/blocks/blk_definition.h"

namespace {

const MT_property_option_s forms[] = {{"Input Box", BLK_String::input_box},
                                      {"Wide String", BLK_String::wide_string},
                                      {"Combo Box", BLK_String::combo_box},
                                      {}};

struct String final : BLK_record<BLK_String> {
    using BLK_record::BLK_record;
    BLK_text label = "String", second_text = "String", bitmap;
    int maximum_length = 0;
    bool flag = false;
    Type::Form form = Type::input_box;
    std::string shown;

    static BLK_properties<String> properties() {
        return {{Type::form, "Dialog Form", "Presentation", &String::form, forms},
                {Type::label, "Label", "Presentation", &String::label},
                {Type::bitmap, "Bitmap", "Presentation", {&String::bitmap, &String::set_bitmap}},
                {Type::initial_value, "Initial Value", "String", {&String::ask_initial, &String::set_initial}},
                {Type::maximum_length, "Maximum Length", "String", &String::maximum_length},
                {Type::second_text, &String::second_text},
                {Type::flag, &String::flag}};
    }
    void set_bitmap(const BLK_text& name) { bitmap = BLK_bitmap_file_name(name); }
    BLK_text ask_initial() const { return *value ? (*value)->c_str() : nullptr; }
    void set_initial(const BLK_text& text) {
        delete std::exchange(*value, text.c_str() ? TEXT_create_string(text.str()) : nullptr);
    }

    bool ask_flag() override { return true; }
    int main_item() override { return BLK_entry_item; }
    MT_items items() override {
        shown = ask_initial().str();
        const bool combo = form == Type::combo_box, wide = form == Type::wide_string;
        return BLK_entry_with_bitmap(
            {combo  ? MT_COMBO_BOX
             : wide ? MT_WIDE_TEXT
                    : MT_TEXT,
             label.str(), &shown, combo ? BLK_blank_combo_rows() : MT_rows(), pass_on(MT_ACTIVATED),
             pass_on(MT_CHANGED), MT_attribute(MT_MOST_CHARACTERS, maximum_length),
             MT_attribute(MT_WIDTH, combo ? MT_FULL_WIDTH : MT_DEFAULT_WIDTH)},
            bitmap, !bitmap.empty() && !combo && !wide);
    }
};
const BLK_definition<String> definition;

}  // namespace
