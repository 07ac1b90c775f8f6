#include "modelstore/update_warnings.h"

static bool records = false;
bool UPDATE_records_feature_update_warnings() { return records; }
void UPDATE_record_feature_update_warnings(bool on) { records = on; }
