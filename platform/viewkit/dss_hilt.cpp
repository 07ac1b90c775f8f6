#include "viewkit/dss_hilt.h"

#include <algorithm>

static std::vector<tag_t> highlighted;

void DSS_HILT_highlight_object(tag_t object) {
    if (!std::ranges::count(highlighted, object)) highlighted.push_back(object);
}
void DSS_HILT_unhighlight_all() { highlighted.clear(); }
const std::vector<tag_t>& DSS_HILT_ask_highlighted() {
    std::erase_if(highlighted, [](tag_t object) { return !TAG_ask_pointer_of_tag(object); });
    return highlighted;
}
