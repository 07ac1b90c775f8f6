// The value of an item whose dialog changes several objects. It shows what one of them has; they get only what the user
// has entered, also when that looks the same.
#pragma once
#include "widgetry/dialogs/mt_item.h"

template <class T> struct MT_entry {
    T value{};
    bool is_entered = false;

    MT_on note() {  // for the item
        return {MT_CHANGED, [this](auto*, auto*) { is_entered = true; }};
    }
    void show(const T& now) {
        if (!is_entered) value = now;
    }
    T instead_of(const T& own) const { return is_entered ? value : own; }
};
