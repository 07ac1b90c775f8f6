#include "viewkit/srfanl.h"

static SRFANL_rec_s record;

SRFANL_rec_s SRFANL_read_rec() { return record; }
void SRFANL_write_rec(const SRFANL_rec_s& changed) { record = changed; }
