// What has cut a rim open.
#pragma once
#include <string>
#include <vector>

#include "modelstore/part.h"
#include "zelt/geometry.h"

// The face that ends a rim's wall at a place there, or any other edge, by its id, "36:wall". Empty where that isn't
// known, as on a curve.
std::string POINT_find_cut(tag_t rim, QDS::Zelt::Vec3 place);
// Where it ends the wall now, at this rim or another. Where it no longer does, the places of its maker's other faces:
// the rim may have come to another side of the plate.
std::vector<QDS::Zelt::Vec3> POINT_ask_corners(tag_t rim, const std::string& cut);
