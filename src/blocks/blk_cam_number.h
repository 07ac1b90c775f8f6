// What the manufacturing numbers share: a lock, and a field that can be changed only while its value is local.
#pragma once
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "qdutilsint/blocks/manufacturing.h"
#include "qdutilsint/blocks/numbers.h"
#include "src/blocks/blk_definition.h"

// Lays out a lock and a number field, and in the derived record a menu of units between them. The
// lock writes its state into the shared flag local before it reports a change, and lock_changed
// then adapts the other items to that flag. Updates address items by their position, so main_item
// has to match the order in items(): 1 without units, 2 with them.
template <class Type, class Number> struct BLK_cam_number_record : BLK_record<Type> {
    bool local = true;
    BLK_block<BLK_CamPulldown> lock{&local};
    BLK_block<Number> number;

    explicit BLK_cam_number_record(typename Type::Value* value) : BLK_record<Type>(value), number(value) {}

    template <class Record> static BLK_properties<Record> number_properties() {
        return {{Type::label, "Label", "Presentation", {&Record::number, Number::label}},
                {Type::initial_value, "Initial Value", "Value", {&Record::number, Number::initial_value}},
                {Type::bitmap, {&Record::number, Number::bitmap}}};
    }

    int main_item() override { return 1; }  // the number
    MT_items items() override {
        return {lock_item(BLK_attach(MT_TOP_SIDE, MT_RIGHT_SIDE)), number_item(BLK_attach(MT_TOP_SIDE, MT_LEFT_SIDE))};
    }
    MT_item_s lock_item(const MT_attribute& place) {
        return lock.item(place, MT_on(MT_CHANGED, [this](auto*, auto*) { lock_changed(); }), this->pass_on(MT_CHANGED));
    }
    MT_item_s number_item(const MT_attribute& place) {
        // The field is attached to the item just before it: item 0, the lock, in the plain record,
        // and item 1, the menu of units, in the one with units.
        return number.item(place, BLK_attach_to(MT_RIGHT_SIDE, this->main_item() - 1),
                           MT_attribute(MT_EDITABLE, local));
    }
    virtual void lock_changed() { mtChangeItemEditability(this->dialog(), this->main_item(), local); }
};

// With a menu of units between the two, for the work part of the moment it is made.
template <class Type> struct BLK_cam_unit_record : BLK_cam_number_record<Type, BLK_Double> {
    using Base = BLK_cam_number_record<Type, BLK_Double>;
    static constexpr int unit_item = 1;
    int unit = 0;
    const MT_rows units;

    BLK_cam_unit_record(double* value, const MT_rows& metric, const MT_rows& inch)
        : Base(value), units(is_in_inches() ? inch : metric) {}
    // Without a work part the answer is false and the units aren't asked for, so the metric rows
    // are used.
    static bool is_in_inches() {
        const tag_t part = CONTEXT_ask_work_part();
        return part && PART_ask_units(part) == PART_english;
    }

    template <class Record> static BLK_properties<Record> unit_properties(const MT_property_option_s* options) {
        BLK_properties<Record> properties = Base::template number_properties<Record>();
        properties.push_back({Type::unit, "Initial Unit", "Value", &Record::unit, options});
        return properties;
    }
    // Runs after each property that is set, whichever it is. Before there is a dialog nothing
    // needs updating, since items() hands over the address of unit itself.
    void property_set(int) override {
        if (this->dialog()) mtSetItemValue(this->dialog(), unit_item, nullptr);
    }

    int main_item() override { return unit_item + 1; }
    MT_items items() override {
        return {this->lock_item(BLK_attach(MT_TOP_SIDE, MT_BOTTOM_SIDE, MT_RIGHT_SIDE)),
                {MT_OPTION_MENU, "", &unit, units, MT_attribute(MT_SENSITIVE, this->local)},
                this->number_item(BLK_attach(MT_TOP_SIDE, MT_BOTTOM_SIDE, MT_LEFT_SIDE))};
    }
    // The base reaches the number through the overridden main_item, so only the menu of units is
    // left to do here. It follows the same flag that set its sensitivity in items().
    void lock_changed() override {
        Base::lock_changed();
        mtChangeItemSensitivity(this->dialog(), unit_item, this->local);
    }
};
