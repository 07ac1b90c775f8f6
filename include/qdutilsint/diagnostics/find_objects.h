// Finding objects of the store by their class, their part and what their attributes hold.
//
//   UI_DEBUG_find_object_data_s* search = nullptr;
//   for (auto* object = UI_DEBUG_find_object(&search); object; object = UI_DEBUG_find_next_object(search)) …
//   UI_DEBUG_free_find_object_data(search);
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

struct UI_DEBUG_find_object_data_s;  // a search with its results, which belongs to the caller

// Opens the dialog as the search was left; a null search is made anew. Null: the user chose none.
QDUTILSINT_EXPORT QDS::OM::Object* UI_DEBUG_find_object(UI_DEBUG_find_object_data_s** data);
QDUTILSINT_EXPORT void UI_DEBUG_free_find_object_data(UI_DEBUG_find_object_data_s* data);

// The neighbours of the chosen object in the list, without a new search. Those that are gone by now are passed over,
// and found again once undo has brought them back. A null search has none.
QDUTILSINT_EXPORT bool UI_DEBUG_next_object_exists(const UI_DEBUG_find_object_data_s* data);
QDUTILSINT_EXPORT bool UI_DEBUG_prev_object_exists(const UI_DEBUG_find_object_data_s* data);
QDUTILSINT_EXPORT QDS::OM::Object* UI_DEBUG_find_next_object(UI_DEBUG_find_object_data_s* data);
QDUTILSINT_EXPORT QDS::OM::Object* UI_DEBUG_find_prev_object(UI_DEBUG_find_object_data_s* data);
