// What another library's block for selecting faces tells of itself.
#pragma once
#include <vector>

#include "corebase/archive.h"

namespace QDS {

struct UICOMP_face_select {
    static constexpr int spreading_rule = 5;  // the one kind that may reach into other components
    std::vector<tag_t> selected;              // as the user has picked them
    std::vector<tag_t> faces;                 // that its rules make of what was selected
    int first_rule = 0;
};

}  // namespace QDS
