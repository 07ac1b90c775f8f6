#include "application/command.h"
#include "qdutilsint/information/min_radius.h"

static const Command command{
    {.name = "Minimum Radius",
     .menu = "Analysis",
     .help = "Finds the tightest place of hollow faces, into which a tool has to fit; of sheets on both sides.",
     .obstacle = needs_work_part,
     .run = MODL_ui_info_min_radius}};
