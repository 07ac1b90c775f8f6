// Image tests: a sequence saves what the screen shows as a reference, and later tells whether it still looks the same.
//
//   void* sequence = nullptr;
//   GAT_create_compare_sequence(&sequence, "bracket", 1, false, 0.5f);
//   const int result = GAT_do_sequence_operation(sequence, true);  // with the file bracket01, then bracket02, …
//   GAT_delete_sequence(sequence);
//
// Images are always compressed where that can be done, whatever "compress" says. The results are 0 for success and -1
// for a failure, unless something else is said.
#pragma once
#include "qdutilsint/export.h"

enum GAT_operations_t { NOOP, SAVE, TEST, SHOW, SHOWOLD, PAUSE, FILTERTEST };

// The count is the number of the next file. A name that is empty or too long becomes "gat_image".
QDUTILSINT_EXPORT int GAT_create_save_sequence(void** sequence, char* name, int count, int compress);
QDUTILSINT_EXPORT int GAT_create_compare_sequence(void** sequence, char* name, int count, int filtered,
                                                  float tolerance);
QDUTILSINT_EXPORT int GAT_create_show_sequence(void** sequence, char* name, int count, GAT_operations_t operation);
QDUTILSINT_EXPORT int GAT_delete_sequence(void* sequence);  // 1 for null

enum GAT_change_e { GAT_operation = 1, GAT_image_name = 2, GAT_image_count = 4, GAT_tolerance = 8 };
QDUTILSINT_EXPORT int GAT_update_sequence(void* sequence, unsigned long changes, GAT_operations_t operation, char* name,
                                          int count, int compress, float tolerance);
QDUTILSINT_EXPORT int GAT_do_sequence_operation(void* sequence, int counting);
QDUTILSINT_EXPORT char* GAT_extract_image_name(void* sequence);  // of the last file; null for a null sequence

QDUTILSINT_EXPORT int GAT_save_image(char* name, int compress);
QDUTILSINT_EXPORT int GAT_compare_image(char* name, float tolerance, int filtered);  // as IMX_compare_image answers
// What the driver answers that has shown it; 1 also when the sizes differ too much.
QDUTILSINT_EXPORT int GAT_show_diff(char* name);
QDUTILSINT_EXPORT int GAT_show_old(char* name);

// Where the sequences report to, by the variable GAT_OUTPUT: "STDOUT", "LOGFILE" or "BUFFER", which is the usual one.
QDUTILSINT_EXPORT int GAT_imx_init();
