#include "scriptrec/sketch_preferences.h"

#include "planecurve/skutil.h"
#include "undoledger/undo.h"

namespace OrvaneOpen::Preferences {

const SketchPreferencesClass SketchPreferences{
    {"OrvaneOpen.Preferences.SketchPreferences.SetDisplayObjectColor",
     [](tag_t sketch, bool on) {
         bool& setting = SKUTIL_colors(sketch).display_object_color;
         UNDO_save_bytes(&setting, sizeof setting);
         setting = on;
         return 0;
     }},
};

}  // namespace OrvaneOpen::Preferences
