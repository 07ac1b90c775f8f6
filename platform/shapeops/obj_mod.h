// How analysis objects are shown: what the preferences say, what is about to be given to some, and what each one has.
#pragma once
#include <array>
#include <map>

#include "corebase/om.h"

enum OBJ_ao_entry_e {  // where each kind begins in the record; fonts are rows of their menu
    OBJ_scao = 0,      // surface continuity, for G0 to G3: needle shown, its colour, cap shown, its colour
    OBJ_scao_needle_font = 16,
    OBJ_scao_cap_font = 17,
    OBJ_msao = 19,  // sections: colour and font of the base; then shown, colour and font of the needle and of the cap
    OBJ_caao = 27,  // curves: colour and font of the needle; shown, colour and font of the cap
    OBJ_siao = 32,  // surface intersections: as sections
    OBJ_ddao = 40,  // deviation gauges: colour and font of the needle, colour of the marker
    OBJ_hpao = 43,  // highlight lines: colour and font
    OBJ_ao_count = 45
};
using OBJ_PREFS_ao_data_s = std::array<int, OBJ_ao_count>;

OBJ_PREFS_ao_data_s OBJ_PREFS_get_ao_data();  // of the displayed part
void OBJ_PREFS_customer_default_ao_colors_fonts();
void OBJ_PREFS_init_ao_data_from_part(tag_t part);
// What other applications have given to a part; the others have the site's defaults.
std::map<tag_t, OBJ_PREFS_ao_data_s>& OBJ_PREFS_ao_data_of_parts();

const OBJ_PREFS_ao_data_s& OBJ_MOD_get_ao_data();
void OBJ_MOD_show_ao_data(const OBJ_PREFS_ao_data_s& data);  // what one of them has: nothing is given yet
void OBJ_MOD_set_ao_data(const OBJ_PREFS_ao_data_s& data);   // to be given whole
void OBJ_MOD_set_ao_entry(int entry, int value);

OBJ_PREFS_ao_data_s OBJ_MOD_ask_ao_data_of(tag_t object);
bool OBJ_MOD_ao_modify_update(const std::vector<tag_t>& objects);  // gives it to them; false: they had it already
