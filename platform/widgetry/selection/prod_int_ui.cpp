/*
 * Asks whether to use something despite a warning, and remembers which objects the part navigator
 * should highlight.
 */
#include "widgetry/selection/prod_int_ui.h"

#include <set>

#include "corebase/l10n.h"
#include "widgetry/dialogs/mt.h"

int PROD_INT_give_warning(const std::string& title, const std::string& message) {
    // Gives 1 for any result but OK.
    return mtMessage(title, {message, nat110("Do you want to use it anyway?")}, {{"OK"}, {"Cancel", MT_CANCEL}}) !=
           MT_OK;
}

static auto& highlighted = *new std::set<tag_t>;

void PROD_INT_highlight_in_part_nav(tag_t object, bool on) {
    highlighted.erase(object);
    if (on) highlighted.insert(object);
}
bool PROD_INT_is_highlighted_in_part_nav(tag_t object) { return highlighted.contains(object); }
