// The point methods, a row for each in methods.cpp: all that menus and callers' numbers need to know of one.
#pragma once
#include "qdutilsint/point/frame.h"

enum UI_POINT__offers_t : unsigned {
    UI_POINT__in_constructor = 1,  // offered by the constructor's own dialog, unless its caller names the methods
    UI_POINT__in_block = 2,        // so by the dialog of a point block
    UI_POINT__in_menu = 4,         // so by the menu in a host's dialog
    UI_POINT__in_edit = 8,         // so where a point is edited
    UI_POINT__by_name = 16,        // may be named for a menu
    UI_POINT__embeds = 32,         // works in a host's dialog
    UI_POINT__gives_point = 64     // else it is only a menu's entry
};

struct UI_POINT__method_s {
    UI_POINT_base_method_t method;
    const char *key, *name, *bitmap;
    UI_POINT_step_t start;  // null: nothing to wait for, or what the snap toolbar does
    int switches;           // of the snap toolbar
    int asked, answered;    // its numbers in location requests: -1 where it can't be asked for
    unsigned offers;
};
// A caller's number may name none: such a row offers nothing.
const UI_POINT__method_s& UI_POINT__describe_method(UI_POINT_base_method_t method);
UI_POINT_base_method_t UI_POINT__find_method_asked_as(int number);  // inferred, if there is none

inline bool UI_POINT__offers(UI_POINT_base_method_t method, UI_POINT__offers_t what) {
    return UI_POINT__describe_method(method).offers & what;
}
