// The modules that make dynamic palettes.
#pragma once
#include <optional>
#include <string>

#include "qdutilsint/palettes/palette_module.h"
#include "widgetry/palettes/palette_macro.h"

// Kept from registration on; the strings belong to it, not to the caller.
struct PAL__module_s : PAL_window_options_s {
    std::string id, presentation_name, icon;
    PAL_dynamic_interaction_type_t interaction_type;
    PAL_generator_t generator;

    // The callback matters only for PAL_DI_IFVISIBLE; with another type, or without a callback,
    // the answer is yes.
    bool may_generate() const {
        return interaction_type != PAL_DI_IFVISIBLE || !tab_visibility_cb || tab_visibility_cb();
    }
};
bool PAL__play_palette_macro(const MACRO_palette_event_s& event);  // applies the entry; false: it isn't there

const PAL__module_s* PAL__find_module(const std::string& id);
const PAL__module_s* PAL__find_module_of_address(const std::string& address);

struct PAL__dynamic_address_s {
    std::string module_id, page;
};
bool PAL__is_dynamic_address(const std::string& address);
// Splits at the first colon after the slash; empty if the prefix or that colon is absent.
std::optional<PAL__dynamic_address_s> PAL__split_dynamic_address(const std::string& address);
