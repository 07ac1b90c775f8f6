/*
 * Both calls only log their name, so no handler is stored or cleared.
 */
#include "src/pending/macros.h"

#include "src/pending/pending.h"

void QDTL_set_macro_handler(QDS::TL_tree_list*, QDS::QDTL_tree_list_application*) { pending(); }
void QDTL_clear_macro_handler(QDS::TL_tree_list*, QDS::QDTL_tree_list_application*) { pending(); }
