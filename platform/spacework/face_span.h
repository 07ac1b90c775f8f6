// A place on a face is told by shares of its U and V, from 0 to 1. They run over the face as it was when the place was
// put there: what is cut off later doesn't move it. Where its own feature makes the face longer, it goes along.
#pragma once
#include <array>
#include <cmath>
#include <optional>
#include <utility>

#include "modelstore/solid.h"

class FEATURE_RECORD;

struct POINT_span_s {  // a part of a face, by shares of the ranges of its parameters
    double u0 = 0, u1 = 1, v0 = 0, v1 = 1;
    bool is_round = false;   // it was a whole bore or ball: U goes by shares of the full turn, also once that is open
    bool is_across = false;  // of a flat face: U of the part runs along V of the whole, as V does along U
    bool operator==(const POINT_span_s&) const = default;
    // From shares of the part to shares of the whole, and back.
    std::array<double, 2> operator()(double u, double v) const {
        const double along_u = std::lerp(u0, u1, u), along_v = std::lerp(v0, v1, v);
        return is_across ? std::array{along_v, along_u} : std::array{along_u, along_v};
    }
    std::array<double, 2> invert(double u, double v) const {
        if (is_across) std::swap(u, v);
        return {(u - u0) / (u1 - u0), (v - v0) / (v1 - v0)};
    }
    void fields(auto& archive) { archive(u0, u1, v0, v1, is_round, is_across); }
};
// Of the face as its feature made it. None where that isn't known: the face as it is now.
using POINT_span_t = std::optional<POINT_span_s>;

POINT_span_t POINT_ask_span(tag_t face);           // for a place that is put there now
QDS::Zelt::Shape POINT_ask_made_face(tag_t face);  // where the face stands; null where that isn't known
// Between shapes: none where the second has other parameters; and the way back.
POINT_span_t POINT_find_span(const QDS::Zelt::Shape& made, const QDS::Zelt::Shape& now);
QDS::Zelt::Shape POINT_cut_to_span(const QDS::Zelt::Shape& made, const POINT_span_s& span);
QDS::Zelt::Shape POINT_close(const QDS::Zelt::Shape& made, const POINT_span_s& span);  // of which that tells a part

// Whoever builds the part hands these over.
struct POINT_made_faces_s {
    QDS::Zelt::Shape (*ask)(const QDS::RM_entity& face);  // as its feature made it, before others cut it, or null
    // Whether that turns its round faces: they are open while they reach over an edge, and whole again once moved.
    bool (*are_turned)(const FEATURE_RECORD* maker);
};
bool POINT_hand_over_made_faces(const POINT_made_faces_s& made_faces);
