// Classes of palette entries. Each is registered once, at the start, and says what its entries do:
//     PAL_entry_class_data_s data;
//     PAL_init_entry_class_data(&data, "Inferred", open_part);
//     data.display_name = "Part";
//     PAL_register_entry_class(&data);
// A function that gets an entry's data runs in the folder of the palette, from which relative file names start.
#pragma once
#include "qdutilsint/hooks/palette_handler.h"
#include "qdutilsint/palettes/palette_window.h"

QDUTILSINT_EXPORT void PAL_init_entry_class_data(PAL_entry_class_data_s* data, const char* class_name,
                                                 bool (*create)(XERCES_DOM_node* object_data, tag_t target,
                                                                double* point, tag_t part));
QDUTILSINT_EXPORT void PAL_register_entry_class(const PAL_entry_class_data_s* data);

// Has the class fill a new entry, and shows it in the window. False: there is none, or it isn't shown.
QDUTILSINT_EXPORT bool PAL_create_new_entry(PAL__window_info_s* window, const char* class_name);
