#include "qdutilsint/information/expressions_by_feature.h"

#include "application/command.h"
#include "modelstore/exp.h"

static std::string find_obstacle() {
    const std::string obstacle = needs_work_part();
    if (!obstacle.empty() || !EXP_ask_sorted_exps(CONTEXT_ask_work_part()).empty()) return obstacle;
    return "The work part has no expressions.";
}

static const Command command{{.name = "List All Expressions by Reference",
                              .menu = "Information > Expressions",
                              .help = "Lists the expressions under the features and other objects that refer to them.",
                              .obstacle = find_obstacle,
                              .run = INFO_EXP_list_exps_by_feature}};
