#include "planecurve/skutil.h"

#include <map>

SKUTIL_colors_s& SKUTIL_colors(tag_t sketch) {
    static auto& colors = *new std::map<tag_t, SKUTIL_colors_s>;
    return colors[sketch];
}
