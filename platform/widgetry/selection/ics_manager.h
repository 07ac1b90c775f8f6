// The chain between intersections that the user is picking for a section. Whoever lets them pick one keeps it here.
#pragma once
#include <functional>
#include <vector>

#include "corebase/archive.h"
#include "numerix/vec3.h"

namespace QDS::SI {

struct ICSManager {
    static ICSManager& GetInstance();

    enum Mode { Starting = 0, Adding = 1, Replacing = 2, Removing = 3, Extending = 4, Closing = 5 };
    bool DropsFormerChains() const { return mode == Replacing || mode == Removing; }
    bool HasChainAlready() const { return mode == Extending || mode == Closing; }  // the pick's rules add nothing

    tag_t active_section = NULL_TAG;  // none while there is no chain
    Mode mode = Starting;
    std::function<std::vector<tag_t>(tag_t seed, const Math::Point3& help_point)> compute{};
    std::vector<tag_t> results{};  // the curves of the chain
};

}  // namespace QDS::SI
