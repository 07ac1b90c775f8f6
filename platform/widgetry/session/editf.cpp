#include "widgetry/session/editf.h"

EDITF_delay_s& EDITF_delay() {
    static EDITF_delay_s delay;
    return delay;
}
