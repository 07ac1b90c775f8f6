// The automation classes for layouts, and for how their views are drawn.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct LayoutCollectionClass {
    // Two new views side by side, which aren't saved. `views` takes two tags.
    JAM_operation<int(tag_t part, const std::string& left, const std::string& right, tag_t* layout, tag_t* views)>
        CreateDualViewLayout;
    JAM_operation<int(tag_t layout)> Open;    // it becomes the current one
    JAM_operation<int(tag_t layout)> Delete;  // with its views
    JAM_operation<int(tag_t layout, const std::string& left, const std::string& right)> RenameViews;
} LayoutCollection;

extern const struct PartVisualizationNamesBordersClass {
    JAM_operation<int(tag_t part, bool*on)> GetShowViewNames, GetShowViewBorders;
    JAM_operation<int(tag_t part, bool on)> SetShowViewNames, SetShowViewBorders;
} PartVisualizationNamesBorders;

}  // namespace OrvaneOpen

namespace QDS::ModlUtilsJA::LayoutManagerData {
// All its views, and those that the user sees. True where these are others: a view is expanded.
bool QueryViewsInLayout(tag_t layout, std::vector<tag_t>* all, std::vector<tag_t>* seen);
}  // namespace QDS::ModlUtilsJA::LayoutManagerData
