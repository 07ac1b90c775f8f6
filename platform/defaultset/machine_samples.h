// Whether the site wants its users to have the palette of sample machines.
#pragma once
#include "defaultset/defaults.h"

inline bool CCD_ask_show_cam_machine_samples_palette() {
    int shown = 1;
    cdUIgetDefault("QD_showCamMachineSamplesPalette", CD_integer, 0, &shown);
    return shown;
}
