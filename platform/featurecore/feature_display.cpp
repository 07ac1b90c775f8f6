/*
 * Keeps one display function, the last registered, and hands show and erase calls to it; without
 * one nothing happens.
 */
#include "featurecore/feature_display.h"

static DS_display_t& registered() {
    static auto& display = *new DS_display_t;
    return display;
}
void DS_register_display(DS_display_t display) { registered() = std::move(display); }
void ds0312(const int* value, DS_action_e action, int view, int* kept) {
    if (registered()) registered()(*value, action, view, kept);
}
