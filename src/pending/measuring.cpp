#include "src/pending/measuring.h"

#include "src/pending/pending.h"

int DLOG__get_qualifier(tag_t, bool, const QDS::Math::Point3&, bool) { return pending(0); }
int EXP__set_dialog_vis_if_up() { return pending(0); }
void EXP__clear_dialog_vis() { pending(); }
void DLOG__create_requirement_check(DLOG__measurement_data_s*) { pending(); }
