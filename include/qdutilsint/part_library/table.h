// A table of texts in a memory pool, and the pictures that a class of the part library names.
#pragma once
#include "qdutilsint/export.h"
#include "toolshelf/cmem.h"

struct ui_lib_row_s {
    char* label;
    char** cells;
};
struct ui_lib_table_s {  // it and all its texts go with the pool
    int row_count, column_count;
    ui_lib_row_s* rows;
    CMEM_pool_s* pool;
};

QDUTILSINT_EXPORT void UI_LIB_alloc_table(CMEM_pool_s* pool, int column_count, int row_count, ui_lib_table_s** table);
// Copies the text into a cell, or as column -1 into the row's label. Rows and columns count from 0.
QDUTILSINT_EXPORT void UI_LIB_write_string_to_table(ui_lib_table_s* table, int column, int row, const char* text);

// Of "qry=screws.png;rset=table.png;", the file behind a key. 1 when there is one. The buffer must hold any name there.
QDUTILSINT_EXPORT int UI_LIB_extract_filename(const char* key, const char* specification, char* file_name);
