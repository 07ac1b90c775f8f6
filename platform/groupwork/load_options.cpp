/*
 * Translates between the single load option that a user chooses and the flags that are kept for
 * it, one in the general load options and two here.
 */
#include "groupwork/load_options.h"

#include "corebase/l10n.h"
#include "modelstore/part_file.h"

ASSY_loading_s& ASSY_loading() {
    static ASSY_loading_s loading;
    return loading;
}

std::vector<std::string> ASSY_ask_load_option_texts() {
    // In the order of ASSY_load_option_e, so that an index into the list is an option.
    std::vector<std::string> texts{nat110("Whole"), nat110("Partial"), nat110("Lightweight"),
                                   nat110("Lightweight Partial")};
    if (ASSY_loading().can_load_minimally) texts.push_back(nat110("Minimal"));
    return texts;
}

int ASSY_ask_load_option() {
    const bool partly = ASSY_ask_load_options().partially;
    // Asked first, since the minimal option sets the other two flags as well.
    if (ASSY_loading().minimally) return ASSY_load_minimally;
    if (ASSY_loading().lightweight) return partly ? ASSY_load_partly_lightweight : ASSY_load_fully_lightweight;
    return partly ? ASSY_load_partly : ASSY_load_fully;
}

void ASSY_set_load_option(int option) {
    ASSY_ask_load_options().partially = option != ASSY_load_fully && option != ASSY_load_fully_lightweight;
    // Relies on the order of the enum: both lightweight options and the minimal one come last.
    ASSY_loading().lightweight = option >= ASSY_load_fully_lightweight;
    ASSY_loading().minimally = option == ASSY_load_minimally;
}
