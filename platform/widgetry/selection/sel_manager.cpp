/*
 * Decides whether a selection takes an object, from named filters and from types that the owner
 * sets. Each manager has lists of filter names, where the supported ones bound the others, and two
 * filters that SetTypes builds from numbers and triples. Begin resets the enabled names for a new
 * selection, and Admits then weighs it all for each object. The enabled items are shared by all
 * managers.
 */
#include "widgetry/selection/sel_manager.h"

#include <algorithm>
#include <map>

namespace QDS::SEL {

// ---- Elements and items ----
const FilterNames& FilterElement::GetRegisteredIdList() {
    // Asked for once; names added later wouldn't appear.
    static const FilterNames names = SEL_ask_named_filters();
    return names;
}
bool FilterElement::IsSupported(const std::string& name, const SEL_selected_object_s& object) {
    // One filter for each name, built at the first call and kept, since this runs for many names
    // per object.
    static const auto filters = [] {
        std::map<std::string, SEL_filter_s> filters;
        for (const std::string& name : GetRegisteredIdList()) SEL_enable_named_filter(&filters[name], name);
        return filters;
    }();
    const auto filter = filters.find(name);
    return filter != filters.end() && filter->second.admits(object);
}

static auto& enabled_items = *new std::set<std::string>;
const FilterNames& FilterItem::GetRegisteredItemList() { return FilterElement::GetRegisteredIdList(); }
const std::set<std::string>& FilterItem::GetEnabledItemList() { return enabled_items; }
void FilterItem::SetEnabledItemList(std::set<std::string> names) { enabled_items = std::move(names); }

// ---- Lists ----
static bool has(const FilterNames& list, const std::string& name) { return std::ranges::count(list, name); }

FilterManager::FilterManager() { m_lists[SEL_supported_elements] = FilterElement::GetRegisteredIdList(); }

// Names that aren't possible, or are there already, are passed over silently. The others are
// appended in the order given.
void FilterManager::AddToList(FilterListKind kind, const FilterNames& names) {
    const FilterNames& possible =
        kind == SEL_supported_elements ? FilterElement::GetRegisteredIdList() : m_lists[SEL_supported_elements];
    for (const std::string& name : names)
        if (has(possible, name) && !has(m_lists[kind], name)) m_lists[kind].push_back(name);
}
void FilterManager::RemoveFromList(FilterListKind kind, const FilterNames& names) {
    const FilterNames removed = names;  // it may be one of these lists
    // What is no longer supported must leave the other lists as well. This counts upwards from the
    // kind, so SEL_supported_elements has to come before them.
    for (int list = kind; list < SEL_filter_list_count; ++list) {
        std::erase_if(m_lists[list], [&](const std::string& name) { return has(removed, name); });
        if (kind != SEL_supported_elements) break;
    }
}
// Names in both the old and the new list keep their old places: A, B, C set to C, D, B gives B, C,
// D if D is possible. Removing only what is gone also spares the dependent lists when the
// supported names are set.
void FilterManager::SetList(FilterListKind kind, const FilterNames& names) {
    const FilterNames kept = names;
    FilterNames gone = m_lists[kind];
    std::erase_if(gone, [&](const std::string& name) { return has(kept, name); });
    RemoveFromList(kind, gone);
    AddToList(kind, kept);
}
void FilterManager::Begin(const QDUI_selection_s& selection) {
    if (!selection.preserves_filter_choice && !m_lists[SEL_initial_elements].empty())
        SetList(SEL_enabled_elements, m_lists[SEL_initial_elements]);
}

// ---- Types ----
template <std::size_t size> static std::vector<int> ask_numbers(const std::bitset<size>& bits) {
    std::vector<int> numbers;
    for (std::size_t i = 0; i < size; ++i)
        if (bits[i]) numbers.push_back(static_cast<int>(i));
    return numbers;
}

void FilterManager::SetTypes(const FilterTypes& types) {
    m_types = types;
    // An untouched filter takes everything, so without this an owner who sets no types would have
    // a filter that admits all.
    SEL_disable_all_types(&m_by_type);
    SEL_enable_rm_types(&m_by_type, ask_numbers(types.rm_types));
    SEL_enable_rm_subtypes(&m_by_type, ask_numbers(types.subtypes));
    for (const int form : ask_numbers(types.forms)) SEL_enable_filter_triples(&m_by_type, {{RM_solid, -1, form}});
    // Starting from any type matters: on an untouched filter, the first enabled triple would shut
    // out everything else. The triples then apply in their order, so a later enabled one can lift
    // an earlier refusal.
    m_not_refused = SEL_filter_s{{-1}};  // any type
    for (const auto& [triple, enabled] : types.triples) {
        if (enabled) {
            SEL_enable_filter_triples(&m_by_type, {triple});
            SEL_enable_filter_triples(&m_not_refused, {triple});
        } else {
            SEL_disable_filter_triples(&m_not_refused, {triple});
        }
    }
}

// ---- Picks ----
bool FilterManager::Admits(const SEL_selected_object_s& object) const {
    const auto supports = [&](const std::string& name) { return FilterElement::IsSupported(name, object); };
    // An empty set of items restricts nothing.
    if (!enabled_items.empty() && std::ranges::none_of(enabled_items, supports)) return false;
    if (!m_not_refused.admits(object)) return false;
    // Disabled triples alone don't count as a choice by type; they have had their say in
    // m_not_refused.
    const bool by_type = m_types.rm_types.any() || m_types.subtypes.any() || m_types.forms.any() ||
                         std::ranges::any_of(m_types.triples, &FilterTypes::Triple::enabled);
    if (by_type && m_by_type.admits(object)) return true;
    const FilterNames& enabled = m_lists[SEL_enabled_elements];
    // Types and enabled names add up: an object passes by either. With types set but no names
    // enabled, this is false.
    if (by_type || !enabled.empty()) return std::ranges::any_of(enabled, supports);
    if (m_lists[SEL_supported_elements].empty()) return true;
    const auto is_offered = [&](const std::string& name) {
        return !has(m_lists[SEL_hidden_elements], name) && supports(name);
    };
    // Nothing is chosen here, so whatever is offered passes, and so does an object that no
    // registered filter knows, as no name could stand for it.
    return std::ranges::any_of(m_lists[SEL_supported_elements], is_offered) ||
           std::ranges::none_of(FilterElement::GetRegisteredIdList(), supports);
}

}  // namespace QDS::SEL
