// Copying and cutting objects, to the clipboard or to a new part file, and pasting them.
#pragma once
#include "corebase/listeners.h"
#include "corebase/om.h"
#include "numerix/vec3.h"

enum CLIP_error_e {
    CLIP_cannot_write = 674335,
    CLIP_cannot_copy = 674336,
    CLIP_partly_loaded = 674337,
    CLIP_nothing_exportable = 674338,
    CLIP_no_objects = 674339,
    CLIP_cannot_cut = 674340,
    CLIP_wrong_environment = 674341,
    CLIP_empty = 674342
};

struct CLIP_export_s {
    tag_t part = NULL_TAG;  // whose objects, or occurrences in it, go
    std::vector<tag_t> objects{};
    bool cut = false, to_clipboard = true;
    bool parameters = true;     // else bodies go without their features
    std::string file{};         // of the new part, where it is not for the clipboard
    QDS::Math::Point3 point{};  // becomes the origin
};

// Components; features that change a body which stays behind; and for a cut, what can't be deleted by itself.
std::vector<tag_t> CLIP_ask_non_exportable(const CLIP_export_s& what);
// What a cut takes out of the part because the user chose it: objects, features, and those that make a chosen body.
std::vector<tag_t> CLIP_ask_cut(const CLIP_export_s& what);
// Leaves those out. A body takes its features along, and these what they stand on; a cut also what is built on them,
// since that is deleted too. 0, or an error code with the part and the clipboard as they were.
[[nodiscard]] int CLIP_export(const CLIP_export_s& what);

[[nodiscard]] int CLIP_paste(tag_t part, std::vector<tag_t>* pasted);  // where they stood; 0, or an error code
// For libraries whose objects stay behind when what they refer to is cut: it is back in its part.
struct CLIP_return_s {
    tag_t part;
    std::function<tag_t(tag_t gone)> successor_of;  // none for anything else
};
QDS::Listeners<std::function<void(const CLIP_return_s& back)>>& CLIP_when_returned();
int CLIP_ask_serial();               // changes whenever the clipboard is filled
std::string CLIP_ask_source_name();  // of the part that they came from
