// Filter managers: which kinds of objects a selection can be narrowed to, and to which it is. The kinds are the named
// filters (sel_filter.h); here they are called filter elements.
#pragma once
#include <bitset>
#include <set>

#include "widgetry/selection/sel.h"

namespace QDS::SEL {

using FilterNames = std::vector<std::string>;  // names of elements

namespace FilterElement {
const FilterNames& GetRegisteredIdList();
bool IsSupported(const std::string& name, const SEL_selected_object_s& object);  // false for an unknown name
}  // namespace FilterElement

// The user's choice for all selections that have a manager: while any item is enabled, they take nothing else. An item
// bears the name of its element.
namespace FilterItem {
const FilterNames& GetRegisteredItemList();
const std::set<std::string>& GetEnabledItemList();
void SetEnabledItemList(std::set<std::string> names);
inline void DisableAllItems() { SetEnabledItemList({}); }
}  // namespace FilterItem

enum FilterListKind {
    SEL_supported_elements,  // the others are lists of some of these
    SEL_enabled_elements,    // while there are any, only these are taken
    SEL_reset_elements,      // enabled by EnableResetElements
    SEL_hidden_elements,     // not taken unless they are enabled
    SEL_initial_elements,    // enabled when a selection begins
    SEL_filter_list_count
};

struct FilterTypes {  // enabled by their numbers, beside the enabled elements
    std::bitset<352> rm_types{};
    std::bitset<256> subtypes{}, forms{};  // as in SEL_enable_rm_subtypes; a SEL_detail_e
    struct Triple {
        SEL_triple_s triple;
        bool enabled;  // else it is refused, whatever enables it above or in a list
    };
    std::vector<Triple> triples{};  // the last one counts
};

class FilterManager {
public:
    FilterManager();  // supports all elements
    const FilterNames& AskList(FilterListKind kind) const { return m_lists[kind]; }
    void AddToList(FilterListKind kind, const FilterNames& names);
    void RemoveFromList(FilterListKind kind, const FilterNames& names);
    void SetList(FilterListKind kind, const FilterNames& names);
    void EnableResetElements() { SetList(SEL_enabled_elements, FilterNames(m_lists[SEL_reset_elements])); }
    void Begin(const QDUI_selection_s& selection);  // which may preserve the user's choice

    const FilterTypes& AskTypes() const { return m_types; }
    void SetTypes(const FilterTypes& types);

    // While nothing is enabled, what no element stands for is taken too; and all, where none is supported.
    bool Admits(const SEL_selected_object_s& object) const;

private:
    FilterNames m_lists[SEL_filter_list_count];
    FilterTypes m_types;
    SEL_filter_s m_by_type, m_not_refused;  // made of these
};

}  // namespace QDS::SEL
