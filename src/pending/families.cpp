#include "src/pending/families.h"

#include "src/pending/pending.h"

void UI_PART_fam_report_establish_error(int, tag_t, int) { pending(); }
