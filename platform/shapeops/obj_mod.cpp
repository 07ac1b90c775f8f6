#include "shapeops/obj_mod.h"

#include "modelaid/looks.h"
#include "occtree/original.h"

static OBJ_PREFS_ao_data_s to_be_given;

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

const OBJ_PREFS_ao_data_s& OBJ_MOD_get_ao_data() { return to_be_given; }
void OBJ_MOD_set_ao_data(const OBJ_PREFS_ao_data_s& data) { to_be_given = data; }
void OBJ_MOD_set_ao_entry(int entry, int value) { to_be_given.at(entry) = value; }

static LOOK_e look_of(int entry) { return static_cast<LOOK_e>(LOOK_analysis + entry); }

OBJ_PREFS_ao_data_s OBJ_MOD_ask_ao_data_of(tag_t object) {
    if (!LOOK_ask(OCC_ask_original_entity(object), LOOK_has_analysis)) return OBJ_PREFS_get_ao_data();
    OBJ_PREFS_ao_data_s data;
    for (int entry = 0; entry < OBJ_ao_count; ++entry)
        data[entry] = LOOK_ask(OCC_ask_original_entity(object), look_of(entry));
    return data;
}

void OBJ_MOD_ao_modify_update(const std::vector<tag_t>& objects) {
    for (const tag_t object : objects) {
        if (OBJ_MOD_ask_ao_data_of(object) == to_be_given) continue;
        for (int entry = 0; entry < OBJ_ao_count; ++entry)
            LOOK_set(OCC_ask_original_entity(object), look_of(entry), to_be_given[entry]);
        LOOK_set(OCC_ask_original_entity(object), LOOK_has_analysis, true);
    }
}
