/*
 * Holds one record of display settings that is about to be given to analysis objects, with a bit
 * for each entry that is really meant. Showing a record clears the bits, setting a whole one
 * raises them all, and the update merges the marked entries into what each object has. Objects
 * without settings of their own are read from the present preferences.
 */
#include "shapeops/obj_mod.h"

#include <bitset>

#include "modelaid/looks.h"
#include "occtree/original.h"

static OBJ_PREFS_ao_data_s shown;
static std::bitset<OBJ_ao_count> given;  // which entries of it

// The order is that of OBJ_ao_entry_e, so a value too many shifts all later ones: 19 values, then
// 8 from 19, 5 from 27, 8 from 32, 3 from 40 and 2 from 43.
static OBJ_PREFS_ao_data_s ask_defaults() {
    constexpr int on = 1, solid = 1, blue = 11, green = 19, red = 181;
    // clang-format off
    return {on, green, on, red, on, green, on, red, on, green, on, red, on, green, on, red, solid, solid, on,
            blue, solid, on, green, solid, on, red, solid,
            green, solid, on, red, solid,
            blue, solid, on, green, solid, on, red, solid,
            green, solid, red,
            blue, solid};
    // clang-format on
}

static OBJ_PREFS_ao_data_s present = ask_defaults();
OBJ_PREFS_ao_data_s OBJ_PREFS_get_ao_data() { return present; }
void OBJ_PREFS_customer_default_ao_colors_fonts() { present = ask_defaults(); }

std::map<tag_t, OBJ_PREFS_ao_data_s>& OBJ_PREFS_ao_data_of_parts() {
    static auto& parts = *new std::map<tag_t, OBJ_PREFS_ao_data_s>;
    return parts;
}
void OBJ_PREFS_init_ao_data_from_part(tag_t part) {
    const auto own = OBJ_PREFS_ao_data_of_parts().find(part);
    present = own == OBJ_PREFS_ao_data_of_parts().end() ? ask_defaults() : own->second;
}

const OBJ_PREFS_ao_data_s& OBJ_MOD_get_ao_data() { return shown; }
void OBJ_MOD_show_ao_data(const OBJ_PREFS_ao_data_s& data) {
    shown = data;
    given.reset();
}
void OBJ_MOD_set_ao_data(const OBJ_PREFS_ao_data_s& data) {
    shown = data;
    given.set();
}
void OBJ_MOD_set_ao_entry(int entry, int value) {
    // Throws for an entry outside 0 to 44, before its bit is touched.
    shown.at(entry) = value;
    given.set(entry);
}

static LOOK_e look_of(int entry) { return static_cast<LOOK_e>(LOOK_analysis + entry); }

OBJ_PREFS_ao_data_s OBJ_MOD_ask_ao_data_of(tag_t object) {
    if (!LOOK_ask(OCC_ask_original_entity(object), LOOK_has_analysis)) return OBJ_PREFS_get_ao_data();
    OBJ_PREFS_ao_data_s data;
    for (int entry = 0; entry < OBJ_ao_count; ++entry)
        data[entry] = LOOK_ask(OCC_ask_original_entity(object), look_of(entry));
    return data;
}

bool OBJ_MOD_ao_modify_update(const std::vector<tag_t>& objects) {
    bool changed = false;
    for (const tag_t object : objects) {
        const OBJ_PREFS_ao_data_s own = OBJ_MOD_ask_ao_data_of(object);
        OBJ_PREFS_ao_data_s wanted = own;
        for (int entry = 0; entry < OBJ_ao_count; ++entry)
            if (given[entry]) wanted[entry] = shown[entry];
        // An object that merely follows the preferences and already matches stays unmarked, so it
        // goes on following them.
        if (wanted == own) continue;
        changed = true;
        // All entries are written, not just the given ones, because a marked object is read
        // entirely from its own looks.
        for (int entry = 0; entry < OBJ_ao_count; ++entry)
            LOOK_set(OCC_ask_original_entity(object), look_of(entry), wanted[entry]);
        LOOK_set(OCC_ask_original_entity(object), LOOK_has_analysis, true);
    }
    return changed;
}
