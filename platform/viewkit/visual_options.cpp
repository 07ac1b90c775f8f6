#include "viewkit/visual_options.h"

#include <map>

namespace {
struct Disabled {
    bool by_option = false, in_driver = false;
};
}  // namespace
static auto& translucency = *new std::map<int, Disabled>;  // by window

bool DSS_is_translucency_disabled(int window) { return translucency[window].by_option; }
void DSS_disable_translucency(int window, bool disabled) { translucency[window] = {disabled, disabled}; }
void CGP_disable_translucency(int window, bool disabled) { translucency[window].in_driver = disabled; }
bool CGP_draws_translucency(int window) { return !translucency[window].in_driver; }

VISOPT_options_s& VISOPT_options() {
    static VISOPT_options_s options;
    return options;
}
