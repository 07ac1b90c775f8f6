// The room in which studio pictures show a view's model. It is kept for a renderer; our own pictures have none.
#pragma once
#include <map>

#include "corebase/om.h"
#include "numerix/mtx3.h"

struct SH_environment_s {
    double size = 0;  // in units of the part
    bool shows_walls = false;
    QDS::Math::Matrix3 floor{};
};
std::map<tag_t, SH_environment_s>& SH_environments();  // by view, for the session
