/*
 * Registers a menu command that needs a work part and hands straight over to the dialog of the
 * gesture sandbox.
 */
#include "application/command.h"
#include "qdutilsint/sandbox/git_sam.h"

static const Command command{
    {.name = "GIT Sandbox",
     .menu = "Tools > Developer",
     .help = "Tries out gestures, selection options, filters and handles. Its reports are shown while the debug "
             "flag GIT_annotations is on (Runtime Debugging).",
     .obstacle = needs_work_part,
     .run = GIT_SAM__create_dialog}};
