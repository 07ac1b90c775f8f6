// Analyses of copied geometry.
#pragma once
#include "shapeops/ao.h"

// As the original, but of these: they are copies of what that analyses, which lie at this place to it. On the work
// layer, with the part's looks. Null where these can't be analysed together. The ground is the copy of its ground;
// without one, its plane stands by itself.
QDS::AO* AO_copy(const QDS::AO& original, const std::vector<tag_t>& targets, const std::vector<tag_t>& guides,
                 tag_t ground, const QDS::Math::Transform& place);
