// What Double and Integer share: a value within limits, shown as an input box, a scale, both, or a combo box.
#pragma once
#include "qdutilsint/blocks/numbers.h"
#include "qdutilsint/blocks/texts.h"
#include "src/blocks/blk_definition.h"

// The empty entry ends the table.
inline constexpr MT_property_option_s BLK_number_forms[] = {{"Input Box", BLK_input_box},
                                                            {"Scale", BLK_scale},
                                                            {"Input Box + Scale", BLK_input_box_and_scale},
                                                            {"Combo Box", BLK_combo_box},
                                                            {}};

// The number itself lies behind the value pointer of BLK_record; this adds the limits, the look
// and the handling of entries. Between property changes minimum <= maximum holds.
template <class Type> struct BLK_number_record : BLK_record<Type> {
    using Number = typename Type::Value;
    Number minimum, maximum, increment = 1;  // a limit that is unset lies far away
    // Whether the limit itself may be entered. Both are forced to true while there is a scale or
    // spin buttons.
    bool include_minimum = true, include_maximum = true;
    bool show_spin = false, wrap_spin = false;
    BLK_number_form form = BLK_input_box;
    int width = 0;
    BLK_block<BLK_Label> label;

    explicit BLK_number_record(Number* value);
    bool ask_flag() override { return false; }
    // The input box is the main item even in forms that hide it, so show() has to write there too.
    int main_item() override { return box_item; }
    MT_items items() override;
    void property_set(int id) override;

    BLK_text ask_bitmap() const { return label.ask(BLK_Label::bitmap); }
    // The name is converted before it is stored, so ask_bitmap() may return a text other than the
    // one set.
    void set_bitmap(const BLK_text& name) { label.set(BLK_Label::bitmap, BLK_bitmap_file_name(name)); }
    BLK_text ask_minimum() const;
    BLK_text ask_maximum() const;
    void set_minimum(const BLK_text& text);
    void set_maximum(const BLK_text& text);

private:
    // Positions in the list that items() returns; change both together.
    enum { box_item, scale_item, combo_item, label_item };
    // Box and scale are both given its address.
    Number m_shown = 0;
    bool m_is_refused = false;  // what stands in the input box, for its limits
    std::string m_combo_text;

    bool has_minimum() const;
    bool has_maximum() const;
    bool has_scale() const { return form == BLK_scale || form == BLK_input_box_and_scale; }
    void keep_value_and_limits_together(int id);
    // Works on the items handed in, so it serves those of an open dialog as well as those still
    // being built.
    void set_ranges(MT_item_s& box, MT_item_s& scale) const;
    void correct_field(int id);
    void show(Number number);

    std::string describe_limits() const;
    bool is_within_limits(Number number) const;
    bool validate(Number number) const;
    void complain(const std::string& message) const;
    int box_entered(QDUI_value_cb_s* told);
    int scale_moved(QDUI_value_cb_s* told);
    int combo_entered(QDUI_value_cb_s* told);
};
extern template struct BLK_number_record<BLK_Double>;
extern template struct BLK_number_record<BLK_Integer>;
