/*
 * Makes, opens, deletes and renames layouts for automation, and reads and writes whether a part's
 * views show their names and borders. The functions work straight on the view and layout calls and
 * answer 0 or unsuitable_layout. The two tables at the end of the namespace give them their
 * journalled names. A separate query tells which views of a layout the user sees while one of them
 * is expanded.
 */
#include "scriptrec/layout.h"

#include "corebase/error_texts.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/layout.h"
#include "viewkit/view.h"
#include "viewkit/view_names.h"

namespace OrvaneOpen {

constexpr int unsuitable_layout = 925020;
static const ERROR_texts texts{{unsuitable_layout, "The layout can't be used for that."}};

static int create_dual(tag_t part, const std::string& left, const std::string& right, tag_t* layout, tag_t* views) {
    if (!TAG_ask<PART_part>(part)) return unsuitable_layout;
    // The left view comes first, both in the caller's array, which must have room for two tags,
    // and in the layout's list.
    views[0] = VIEW_create(part, left, {}, VIEW_modeling, false);
    views[1] = VIEW_create(part, right, {}, VIEW_modeling, false);
    *layout = LAYOUT_create_layout({views[0], views[1]}, "Split Screen", false);
    return 0;
}

static int open_layout(tag_t layout) {
    DSS_LYT_change_layout(layout);
    // Success is judged by the outcome: the layout has to be the current one afterwards.
    return DISPLAY_ask_current_layout() == layout ? 0 : unsuitable_layout;
}

static int delete_layout(tag_t layout) {
    LAYOUT_delete_with_views(layout);
    return 0;
}

static int rename_views(tag_t layout, const std::string& left, const std::string& right) {
    const std::vector<tag_t> views = DSS_LYT_ask_list_of_views(layout);
    // There are just two names to give, so a layout with one view or with three is refused before
    // any view is renamed.
    if (views.size() != 2) return unsuitable_layout;
    VIEW_set_name(views[0], DSS_increment_name(views[0], left, '#'));
    VIEW_set_name(views[1], DSS_increment_name(views[1], right, '#'));
    return 0;
}

const LayoutCollectionClass LayoutCollection{
    {"OrvaneOpen.LayoutCollection.CreateDualViewLayout", create_dual},
    {"OrvaneOpen.LayoutCollection.Open", open_layout},
    {"OrvaneOpen.LayoutCollection.Delete", delete_layout},
    {"OrvaneOpen.LayoutCollection.RenameViews", rename_views},
};

using Settings = VIEW_names_borders_s;
// The setting is a template argument, so each one gets a plain function that JAM_operation can
// point to.
template <bool Settings::*setting> static int get(tag_t part, bool* on) {
    *on = VIEW_names_borders(part).*setting;
    return 0;
}
template <bool Settings::*setting> static int set(tag_t part, bool on) {
    // VIEW_names_borders hands out a reference, so this writes to the settings themselves and not
    // to a copy.
    VIEW_names_borders(part).*setting = on;
    return 0;
}

// Names and borders have the same signatures, so the compiler wouldn't notice swapped entries;
// keep the order of the struct.
const PartVisualizationNamesBordersClass PartVisualizationNamesBorders{
    {"OrvaneOpen.Preferences.PartVisualizationNamesBorders.GetShowViewNames", get<&Settings::names>},
    {"OrvaneOpen.Preferences.PartVisualizationNamesBorders.GetShowViewBorders", get<&Settings::borders>},
    {"OrvaneOpen.Preferences.PartVisualizationNamesBorders.SetShowViewNames", set<&Settings::names>},
    {"OrvaneOpen.Preferences.PartVisualizationNamesBorders.SetShowViewBorders", set<&Settings::borders>},
};

}  // namespace OrvaneOpen

bool QDS::ModlUtilsJA::LayoutManagerData::QueryViewsInLayout(tag_t layout, std::vector<tag_t>* all,
                                                             std::vector<tag_t>* seen) {
    *all = *seen = DSS_LYT_ask_list_of_views(layout);
    // Only the first expanded view counts. With views 11 and 12 and 12 expanded, `seen` becomes
    // {12} and the answer is true. In a layout with a single view the two lists stay equal, so the
    // answer is false even when it is expanded. `expanded` points into *all, so the two results
    // must be different vectors.
    const auto expanded = std::ranges::find_if(*all, DISPLAY_is_view_expanded);
    if (expanded != all->end()) *seen = {*expanded};
    return *seen != *all;
}
