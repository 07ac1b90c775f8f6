// The layer commands: categories, moving and copying to a layer, visibility in a view, and the chooser of layers.
// Arrays of layers have 256 entries, entry i for layer i + 1. Responses are MT_OK, MT_CANCEL and MT_BACK.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

struct QDUI_selection_s;

enum BUI_layer_list_option_t : int {  // which layers Move and Copy to Layer list, beside the work layer
    BUI_LAYER_ALL = 0,
    BUI_LAYER_WITH_OBJECTS = 1,
    BUI_LAYER_ALL_SELECTABLE = 2,
    BUI_LAYER_ALL_VISIBLE = 3
};
QDUTILSINT_EXPORT BUI_layer_list_option_t BUI_LAYER_ask_layers_option();
QDUTILSINT_EXPORT void BUI_LAYER_set_layers_option(
    BUI_layer_list_option_t option);                         // the session's first layer dialog resets it
QDUTILSINT_EXPORT void BUI_LAYER_set_work_layer(int layer);  // has no effect

QDUTILSINT_EXPORT bool bui_Layer_Validate(int layer);  // tells the user if it is no layer

// Offers the selectable layers, and those that are only visible if asked to. `layers` changes after OK only.
QDUTILSINT_EXPORT int bui_Layer_ClassSelection(const char* cue, const char* title, bool offer_visible, bool* layers);

enum { CATEGORY_BACK = 1, CATEGORY_DONE = 2 };
QDUTILSINT_EXPORT void bui_Layer_Category(int* result);  // CATEGORY_BACK after OK or Back in the list
QDUTILSINT_EXPORT int bui_layer_CategoryEdit(tag_t category,
                                             bool* layers);  // hands the chosen layers back, and applies nothing
QDUTILSINT_EXPORT int JA_LAYER_CATEGORY_set_description(tag_t category,
                                                        const char* description);  // journalled; 0 or an error code
QDUTILSINT_EXPORT int JA_OBJECT_set_name(tag_t object, const std::string& name);

enum { BUI_LAYER_MOVE = 0, BUI_LAYER_COPY = 1 };
QDUTILSINT_EXPORT void bui_Layer_Edit(const int* method);  // asks for objects and a layer, under an undo mark
// Asks for objects only, beginning with those of `seed`, which may be null. Sets no undo mark. With `owning_parts`,
// objects of components move in their own parts.
QDUTILSINT_EXPORT void bui_Layer_MoveCopyObjects(const int* method, int layer, bool owning_parts,
                                                 QDUI_selection_s* seed, int seed_option);

QDUTILSINT_EXPORT void BUI_LAYER_view_visibility(tag_t view);  // without a view, the user chooses one
QDUTILSINT_EXPORT void bui_Layer_View();
