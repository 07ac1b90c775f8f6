// What there is to know of a place, and of the modelling kernel.
#include "application/command.h"
#include "qdutilsint/information/point_info.h"
#include "qdutilsint/services/button_callbacks.h"

static const Command commands[] = {Command{{.name = "Point Information",
                                            .menu = "Information",
                                            .help = "Lists where points are, one after the other.",
                                            .obstacle = needs_work_part,
                                            .run = [] { MODL_ui_info_point(nullptr); }}},
                                   Command{{.name = "Modeling Information",
                                            .menu = "Information",
                                            .help = "Lists the version and the files of the modelling kernel.",
                                            .run = [] { bcb_Info_Other_Modeling(0, nullptr, nullptr); }}}};
