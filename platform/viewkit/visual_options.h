// How the windows of this session draw: neither saved nor undone.
#pragma once

// A window draws translucency unless its option says no. The driver may overrule that until the option is set again.
bool DSS_is_translucency_disabled(int window);  // the option
void DSS_disable_translucency(int window, bool disabled);
void CGP_disable_translucency(int window, bool disabled);
bool CGP_draws_translucency(int window);

struct VISOPT_options_s {
    bool no_translucency_warning = false;  // the user needn't be asked before it is switched on
    bool names_shown = false;              // of objects
    bool names_by_object = false;          // only objects that say so show theirs
    bool drawing_translucency = false;     // on sheets as well
};
VISOPT_options_s& VISOPT_options();
