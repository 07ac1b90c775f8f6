// The dialogs for measuring machines, where their library is installed: QDS::System::GetInterface finds it.
#pragma once
#include "corebase/interfaces.h"

struct MET_UI_pvtbl_s {
    void (*create_native)();
};
inline const MET_UI_pvtbl_s* MET_UI_ask_pvtbl() { return QDS::System::GetInterface<MET_UI_pvtbl_s>(); }  // or null
