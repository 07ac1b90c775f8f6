// The analyses of faces and of deviations.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

namespace QDS {
class DDAOUI_SDLG;
}
struct DDAO_PARM_s;

// Makes the settings of the face analysis ready for its first display. True when that changed them.
QDUTILSINT_EXPORT bool DDAO3_preprocess_face_analysis();

QDUTILSINT_EXPORT void DDAO_init_defaults(DDAO_PARM_s* settings);  // nothing for null

QDUTILSINT_EXPORT QDS::DDAOUI_SDLG* DDAO_UI_int_begin_single(tag_t analysis);
QDUTILSINT_EXPORT void DDAO_UI_int_end_single(QDS::DDAOUI_SDLG* dialog);  // deletes it, and what it left behind
QDUTILSINT_EXPORT void DDAO_UI_int_info_dlg();                            // the main dialog of deviation analyses
