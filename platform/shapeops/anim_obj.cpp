/*
 * Makes the session's settings at the first call; later calls share them.
 */
#include "shapeops/anim_obj.h"

ANIM_OBJ_settings_s& ANIM_OBJ_settings() {
    static ANIM_OBJ_settings_s settings;
    return settings;
}
