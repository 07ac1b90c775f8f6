/*
 * Logs the call and returns RESPONSE_CANCEL; reset, location and point stay unwritten.
 */
#include "src/pending/point_constructor.h"

#include "src/pending/pending.h"

response_e LOC__locate_point(const char*, bool*, LOCATION_OPTIONS*, LOCATION_DATA*, tag_t*, bool, GIT_rub_fn_t) {
    return pending(RESPONSE_CANCEL);
}
