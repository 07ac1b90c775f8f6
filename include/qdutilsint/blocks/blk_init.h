// Routines that several block types share.
#pragma once
#include "qdutilsint/blocks/block.h"
#include "widgetry/dialogs/mt_property.h"

// For a dialog designer: a reminder to add the block, and a comment for each property that isn't as in a new one. The
// caller frees it with SM_free.
QDUTILSINT_EXPORT char* BLK_generate_block_code(MT_TYPE type, const char* display_name, MT_component_s* block);

// ---- Bitmaps ----
QDUTILSINT_EXPORT BLK_text BLK_bitmap_file_name(const BLK_text& name);  // "redball" becomes "redball_sc.bmp"
QDUTILSINT_EXPORT bool BLK_bitmap_needs_size_suffix(std::string_view name);
QDUTILSINT_EXPORT void BLK_strip_bmp_extension(std::string* name);

// ---- Lists of texts whose length is bounded ----
struct BLK_string_array_desc_s {
    static constexpr int unbounded = -1;
    int min_length, max_length;
    const char* entry_format;  // names a new entry by its position, from 1
};
struct BLK_string_array_s {
    const BLK_string_array_desc_s* desc;  // static
    BLK_texts strings{};
};
QDUTILSINT_EXPORT BLK_string_array_s BLK_create_string_array(const BLK_string_array_desc_s* desc, int length);
QDUTILSINT_EXPORT void BLK_resize_string_array(BLK_string_array_s* array, int length);
// Takes as many of the texts as the bounds allow, and keeps or names the entries that it must have beyond them.
QDUTILSINT_EXPORT void BLK_set_string_array_from_property(BLK_string_array_s* array,
                                                          const QDS::MTComp::PropertyValue* value);
QDUTILSINT_EXPORT QDS::MTComp::PropertyValue* BLK_string_array_to_property(const BLK_string_array_s* array);
