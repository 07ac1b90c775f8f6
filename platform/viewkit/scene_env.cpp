#include "viewkit/scene_env.h"

std::map<tag_t, SH_environment_s>& SH_environments() {
    static std::map<tag_t, SH_environment_s> environments;
    return environments;
}
