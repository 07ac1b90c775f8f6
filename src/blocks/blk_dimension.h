// What the blocks share that are an expression field.
#pragma once
#include "qdutilsint/blocks/dimensions.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "src/blocks/blk_definition.h"

// Presents the expression field as an embedded block by giving its property ids and value type the
// form that BLK_block expects. The record below owns the formula and the data that the field works
// on, and shows the field as its only item.
struct BLK_field {  // the expression field as an embedded block
    static constexpr BLK_id<BLK_field, BLK_text> label{DLOG_comp_label}, value{DLOG_comp_value};
    static constexpr BLK_id<BLK_field, QDS::Part::Unit::MeasureRef> dimensionality{DLOG_comp_dimensionality};
    static constexpr BLK_id<BLK_field, bool> units_menu{DLOG_comp_units_menu};
    static constexpr BLK_id<BLK_field, int> units_name_size{DLOG_comp_units_name_size};
    using Value = DLOG_data_t;
};

template <class Type> struct BLK_dimension_record : BLK_record<Type> {
    std::string formula = "0.0";
    DLOG_data_t data;
    BLK_block<BLK_field> field;

    // The field points to data, and data points to formula. As members are destroyed in reverse
    // order, the field goes first and its pointers stay valid until then.
    explicit BLK_dimension_record(KQ_UNIT_MEASURE_TYPE_e measure = MEASURE_LENGTH, bool show_units = false)
        : data{.text = &formula, .show_units = show_units, .dimensionality = measure}, field(DLOG_EXPRESSION, &data) {
        DLOG_name_owner(&data, "BLK_DIMENSION");
        field.set(BLK_field::label, "<Label>");
    }
    MT_items items() override { return {field.item()}; }
};
