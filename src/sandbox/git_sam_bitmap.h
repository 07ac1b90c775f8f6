// The settings and names of the sandbox's bitmaps, which developers set by environment variables.
#pragma once
#include <string>

namespace QDS::git_sam {

struct GIT_SAM_bitmap_settings_s {
    int colours[3] = {};         // of bitmaps on objects with a place, of others, and one that nobody uses yet
    double offset_length = 0.5;  // from the object, in inches; 0: none
    bool as_is = false;          // displays are not to adapt them
};
const GIT_SAM_bitmap_settings_s& GIT_SAM__bitmap_settings();
std::string GIT_SAM__next_bitmap_name();  // each in its turn

}  // namespace QDS::git_sam
