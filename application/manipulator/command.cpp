/*
 * Defines a Tools menu command that calls MANIP_test(0) and names needs_work_part as what may
 * stand in its way.
 */
#include "application/command.h"
#include "qdutilsint/manipulator/manip.h"

static const Command command{{.name = "Manipulator Test",
                              .menu = "Tools",
                              .help = "Tries the manipulator on a line, and shows the facets of bodies.",
                              .obstacle = needs_work_part,
                              .run = [] { MANIP_test(0); }}};
