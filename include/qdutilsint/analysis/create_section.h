// "Create Section": the older kind of sections through faces, parallel, turning about an axis or across a profile.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

namespace QDS {
class AO;
}

// Makes one through these faces, which the user sets up. False, with nothing made: there are no faces, or he has
// cancelled; what he had applied before stays. The response says how he left the dialog. The caller pushes its help
// context, and the dialog pops it. `created` may be null.
QDUTILSINT_EXPORT bool ssao_create_one_ssao_dlg(int count, const tag_t* faces, QDS::AO** created, int* response);
QDUTILSINT_EXPORT void ssao_ui_int_set_minrad_flag(bool on);  // kept for callers; nothing depends on it
