#include "layerdesk/selected_occurrence.h"

#include "occtree/occ.h"

static std::vector<tag_t> way;  // from the lowest up to the selected one

tag_t MENU_set_selected_occurrence(tag_t occurrence) {
    way = {OCC_ask_part_occurrence(occurrence)};
    return way.back();
}

tag_t MENU_ask_selected_occurrence() {
    return !way.empty() && OCC_is_part_occurrence(way.back()) ? way.back() : NULL_TAG;
}
bool MENU_is_selected_highest() { return !OCC_ask_parent_of_part_occ(MENU_ask_selected_occurrence()); }
bool MENU_is_selected_lowest() { return way.size() <= 1; }

tag_t MENU_set_selected_parent() {
    return MENU_is_selected_highest() ? NULL_TAG : way.emplace_back(OCC_ask_parent_of_part_occ(way.back()));
}

tag_t MENU_set_selected_child() {
    if (MENU_is_selected_lowest()) return NULL_TAG;
    way.pop_back();
    return MENU_ask_selected_occurrence();
}
