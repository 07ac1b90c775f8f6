// What the blocks share that are a menu of options, and the items that some of those options need.
//
//   Limit() : BLK_choice_record("Limit", {"Value", "Until Next"}) {}
//   MT_items items() override { return menu_and({{distance.item(), BLK_only(by_value)}}); }
#pragma once
#include <algorithm>

#include "qdutilsint/blocks/enumeration.h"
#include "src/blocks/blk_definition.h"

using BLK_names = std::vector<const char*>;
inline BLK_names BLK_names_of(const MT_property_option_s* options) {
    BLK_names names;
    for (; options->name; ++options) names.push_back(options->name);
    return names;
}

struct BLK_when {  // an item is shown
    std::vector<int> options;
    bool among = false;
    bool holds(int option) const { return (std::ranges::count(options, option) > 0) == among; }
};
BLK_when BLK_only(auto... options) { return {{options...}, true}; }
BLK_when BLK_unless(auto... options) { return {{options...}, false}; }

template <class Type> struct BLK_choice_record : BLK_record<Type> {
    int option = 0;
    BLK_block<BLK_Enumeration> menu{&option};

    BLK_choice_record(const char* label, const BLK_names& labels, const BLK_names& bitmaps = {}) {
        menu.set(BLK_Enumeration::label, label);
        offer(labels, bitmaps);
    }
    void offer(const BLK_names& labels, const BLK_names& bitmaps = {}) {
        BLK_set_enumeration_options(menu.component(), static_cast<int>(labels.size()), labels.data(),
                                    bitmaps.empty() ? nullptr : bitmaps.data());
    }

    MT_items items() override { return {menu.item()}; }

    struct Dependent {
        MT_item_s item;
        BLK_when when{};  // always
    };
    MT_items menu_and(std::vector<Dependent> dependents) {
        MT_items items{
            menu.item(MT_on(MT_CHANGED, [this](auto*, auto*) { option_chosen(); }), this->pass_on(MT_CHANGED))};
        m_rules.clear();
        for (auto& [item, when] : dependents) {
            item.visible = when.holds(option);
            items.push_back(std::move(item));
            m_rules.push_back(std::move(when));
        }
        return items;
    }
    virtual void option_chosen() {
        int item = 0;
        for (const BLK_when& when : m_rules) mtChangeItemVisibility(this->dialog(), ++item, when.holds(option));
    }
    void show_option() {  // which the program has set
        if (!this->dialog()) return;
        mtSetItemValue(this->dialog(), 0, &option);
        option_chosen();
    }

private:
    std::vector<BLK_when> m_rules;  // of the items behind the menu
};
