// A place on a face is told by shares of its U and V, from 0 to 1. They run over the face as it was when the first place
// was put on it: a later cut moves none. Where its own feature makes the face longer, all go along in proportion.
#pragma once
#include <array>
#include <optional>

#include "modelstore/solid.h"

struct POINT_span_s {  // a part of a face, by shares of the whole ranges
    double u0 = 0, u1 = 1, v0 = 0, v1 = 1;
    bool operator==(const POINT_span_s&) const = default;
    void fields(auto& archive) { archive(u0, u1, v0, v1); }
};
// By shares of the face as its feature made it. None in older files: the face as it is now.
using POINT_span_t = std::optional<POINT_span_s>;

POINT_span_t POINT_ask_span(tag_t face);                      // for a place that is put on it now
bool POINT_complete_span(tag_t face, POINT_span_t& span);  // of an older file; false where nothing changes
// Where 0 and 1 of that lie, by shares of the face as it is now.
POINT_span_s POINT_ask_reach(tag_t face, const POINT_span_t& span);
// The same place, for one that is put there now.
std::array<double, 2> POINT_convert_shares(tag_t face, const POINT_span_t& span, std::array<double, 2> shares);

// The face as its feature made it, before others cut it; null where that isn't known. Whoever builds the part hands it
// over.
using POINT_made_face_t = QDS::Zelt::Shape (*)(const QDS::RM_entity& face);
bool POINT_hand_over_made_faces(POINT_made_face_t ask);
