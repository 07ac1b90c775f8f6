#include "viewkit/dss_hilt.h"

#include <algorithm>
#include <unordered_map>

#include "modelstore/displayable.h"
#include "occtree/as_shown.h"

static auto& highlighted = *new std::unordered_map<tag_t, std::size_t>;  // each with its turn
static tag_t preselected = NULL_TAG;

// What is lit by one of its tags is lit for the other, too.
static tag_t ask_tag_as_lit(tag_t object) {
    if (highlighted.empty() || highlighted.contains(object)) return object;
    const tag_t twin = OCC_ask_twin(object);
    return highlighted.contains(twin) ? twin : object;
}

void DSS_HILT_highlight_object(tag_t object) {
    static std::size_t turn = 0;
    if (object) highlighted.emplace(ask_tag_as_lit(object), ++turn);
}
void DSS_HILT_unhighlight_object(tag_t object) { highlighted.erase(ask_tag_as_lit(object)); }
void DSS_HILT_unhighlight_all() { highlighted = {}; }
bool DSS_HILT_is_highlighted(tag_t object) { return highlighted.contains(ask_tag_as_lit(object)); }

std::vector<tag_t> DSS_HILT_ask_highlighted() {
    std::vector<tag_t> objects;
    for (const auto& [object, turn] : highlighted)
        if (TAG_ask_pointer_of_tag(object) && !RM_ask_sleep_state(object)) objects.push_back(object);
    std::ranges::sort(objects, {}, [](tag_t object) { return highlighted.at(object); });
    return objects;
}

void DSS_HILT_set_preselected(tag_t object) { preselected = object; }
tag_t DSS_HILT_ask_preselected() { return TAG_ask_pointer_of_tag(preselected) ? preselected : NULL_TAG; }

static std::vector<tag_t> superhighlighted;
void DSS_HILT_set_superhighlight(tag_t object, bool on) {
    std::erase(superhighlighted, object);
    if (on) superhighlighted.push_back(object);
}
const std::vector<tag_t>& DSS_HILT_ask_superhighlighted() {
    std::erase_if(superhighlighted, [](tag_t object) { return !TAG_ask_pointer_of_tag(object); });
    return superhighlighted;
}
