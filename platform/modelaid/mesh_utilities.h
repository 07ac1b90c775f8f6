// What the free-form library, where there is one, knows about the pieces of its mesh bodies (corebase/interfaces.h).
#pragma once
#include "corebase/archive.h"
#include "numerix/vec3.h"

namespace QDS::ModlSubdivUI {

class IMeshUtilities {  // false: the piece has no such thing
public:
    virtual ~IMeshUtilities() = default;
    virtual bool AskNormal(tag_t piece, Math::Vector3* normal) = 0;
    virtual bool AskDirection(tag_t piece, Math::Vector3* direction, Math::Point3* point) = 0;
    virtual bool AskEnds(tag_t edge, Math::Point3* start, Math::Point3* end) = 0;
};

}  // namespace QDS::ModlSubdivUI
