// Goes through the features by name and state, with their children and parents.
#include "qdutilsint/information/feature_browser.h"
#include "application/command.h"

static const Command command{{.name = "Feature Browser",
                              .menu = "Information",
                              .help = "Lists features by name and state, with their children and parents.",
                              .obstacle = needs_work_part,
                              .run = [] {
                                  int response = 0;
                                  UI_MODL_browse_feature(&response);
                              }}};
