// What other applications know of how their objects hang together, and this one only asks. It holds for the session.
#pragma once
#include <map>
#include <vector>

#include "corebase/om.h"

enum class PN_class {  // what an object is that has no entity type
    ordinary,
    display_image,  // a picture that datum planes and materials show
    point_measure,
    navigator_row  // a folder or the like, which only navigators have
};

struct PN_relations_s {
    PN_class is = PN_class::ordinary;
    std::vector<tag_t> parents{}, children{};  // of a measure or a row: it knows them itself

    tag_t host = NULL_TAG, shown = NULL_TAG;  // of an image in the part: what it lies on, and the object that it shows
    tag_t grid = NULL_TAG;                    // of a datum plane
    std::vector<tag_t> images{};              // of a datum plane: the display images that lie on it
    tag_t material = NULL_TAG;                // of a texture: what it belongs to
    int texture_type = 0;                     // of a texture: 3 if it is for the first of the rendering engines

    std::vector<tag_t> related{};      // of a feature: others whose outputs count as its own
    std::vector<tag_t> repeated{};     // of one that repeats geometry: what it has made
    tag_t extracted_curve = NULL_TAG;  // of one that extracts a single curve, and makes none of its own
    tag_t scope = NULL_TAG;            // of a group: the sketch in which it is known
};
PN_relations_s& PN_relations(tag_t object);  // to set them
const PN_relations_s& PN_ask_relations(tag_t object);
std::vector<tag_t> GROUP_ask_all_groups_scoped_to_entity(tag_t sketch);

int& SH_rendering_engine();  // 0 or 1
