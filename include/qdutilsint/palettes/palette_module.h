// Dynamic palettes: a module makes them when they are shown. Each of its pages has an address, "QD/module:page".
// Also the start and the end of the palettes in a session: modules and special palettes are registered first, then
// PAL_load_registry opens what was open in the last session.
#pragma once
#include "qdutilsint/palettes/palette_window.h"

QDUTILSINT_EXPORT bool PAL_init_module();     // with what follows
QDUTILSINT_EXPORT void PAL_initialize_dnd();  // from now on, entries can be dropped on the window and the canvas
QDUTILSINT_EXPORT void PAL_load_registry();
QDUTILSINT_EXPORT void PAL_save_registry();

enum PAL_dynamic_interaction_type_t {
    PAL_DI_ALWAYS = 0,    // made whenever it is loaded
    PAL_DI_IFVISIBLE = 1  // only while tab_visibility_cb says so
};
// Fills the palette and answers 0, or an error code. -1: the page has not changed since the cached file was written,
// which is read instead. That name is null the first time.
using PAL_generator_t = int (*)(XERCES_DOM_ctx* palette, const char* page, const char* cached_file);

// The record says how the module's windows are to be; its address is the module's id, of up to 20 characters.
QDUTILSINT_EXPORT void PAL_init_dynamic_module_data(PAL_window_data_s* data, const char* module_id);
QDUTILSINT_EXPORT void PAL_register_dynamic_palette_module(const PAL_window_data_s* data,
                                                           PAL_dynamic_interaction_type_t type,
                                                           PAL_generator_t generator);

// A window that is there already is made anew. Null: there is no such module, or it has failed.
QDUTILSINT_EXPORT PAL__window_info_s* PAL_create_dynamic_window(const char* module_id, const char* page);
QDUTILSINT_EXPORT PAL__window_info_s* PAL_attach_dynamic_window(const char* module_id, const char* page,
                                                                DLG_cb_data_s* dialog, int item,
                                                                bool (*customize)(PAL_window_data_s* data));
