/*
 * Keeps picked objects in a linked list, with an index from tag to list position beside it. The
 * index is built by the first lookup, and from then on push_back and remove keep it in step with
 * the entries. The free functions below fill entries in, add them without duplicates, and pass
 * whole lists on to highlighting.
 */
#include "widgetry/selection/sel_list.h"

#include "modelstore/displayable.h"
#include "occtree/as_shown.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_hilt.h"

SEL_list_s::SEL_list_s(std::initializer_list<SEL_selected_object_s> objects) {
    for (const SEL_selected_object_s& object : objects) push_back(object);
}
// Only the entries are copied. The other's index points into its own list and would be wrong here.
SEL_list_s::SEL_list_s(const SEL_list_s& other) {
    for (const SEL_selected_object_s& object : other) push_back(object);
}
// Swapped lists keep their iterators valid, so each index can go along with its entries.
void SEL_list_s::swap(SEL_list_s& other) noexcept {
    m_entries.swap(other.m_entries);
    m_places.swap(other.m_places);
}

// Either the index is empty or it covers every entry; a partly filled one would never be completed
// here.
const SEL_list_s::Places& SEL_list_s::places() const {
    if (m_places.empty())
        for (auto entry = m_entries.begin(); entry != m_entries.end(); ++entry) m_places.emplace(entry->tag, entry);
    return m_places;
}
const SEL_selected_object_s* SEL_list_s::find(tag_t object) const {
    if (empty()) return nullptr;
    // The tag as given goes first; its twin is tried only when that fails.
    auto place = places().find(object);
    if (place == places().end()) place = places().find(OCC_ask_twin(object));
    return place == places().end() ? nullptr : &*place->second;
}
// The entry must still exist, as its tag is read. One that belongs to another list gives null.
const SEL_selected_object_s* SEL_list_s::next(const SEL_selected_object_s* entry) const {
    if (!entry) return empty() ? nullptr : &front();
    // A tag may be there more than once, so the address tells which entry is meant.
    for (auto [place, last] = places().equal_range(entry->tag); place != last; ++place)
        if (&*place->second == entry) return entry == &back() ? nullptr : &*std::next(place->second);
    return nullptr;
}

void SEL_list_s::push_back(const SEL_selected_object_s& object) {
    const auto entry = m_entries.insert(m_entries.end(), object);
    // An index not built yet stays empty: adding just this entry would make it look complete.
    if (!m_places.empty()) m_places.emplace(object.tag, entry);
}
bool SEL_list_s::remove(tag_t object) {
    const SEL_selected_object_s* found = find(object);
    if (!found) return false;
    // The entry may have been found by its twin, and the index knows it by its own tag. That is
    // copied now, since erasing destroys the entry.
    object = found->tag;
    // Takes out all duplicates under this tag. The index is needed for the walk, so its part goes
    // afterwards.
    for (auto [place, last] = places().equal_range(object); place != last; ++place) m_entries.erase(place->second);
    m_places.erase(object);
    return true;
}
void SEL_list_s::clear() { SEL_list_s().swap(*this); }

// ---- Entries ----
void SEL_ask_entity_type_and_subtype(tag_t object, int* type, int* subtype) {
    RM_ask_entity_type_and_subtype(object, type, subtype);
    // For display objects, both numbers are replaced by those of the display side.
    if (!DISP_OBJ_is_display_object(object)) return;
    *type = RM_display_object;
    *subtype = DISP_OBJ_ask_type(object);
}
void SEL_initialize_selected_object(SEL_selected_object_s* entry, tag_t object, int type, int subtype) {
    *entry = {.tag = object, .type = type, .subtype = subtype};
}
SEL_selected_object_s SEL_make_selected_object(tag_t object) {
    SEL_selected_object_s entry{.tag = object};
    SEL_ask_entity_type_and_subtype(object, &entry.type, &entry.subtype);
    return entry;
}

// ---- Lists ----
bool SEL_add_to_list(SEL_list_s* list, const SEL_selected_object_s* entry) {
    // An object listed under its twin's tag counts as present too.
    if (list->find(entry->tag)) return false;
    list->push_back(*entry);
    return true;
}
bool SEL_add_tag_to_list(SEL_list_s* list, tag_t object) {
    const SEL_selected_object_s entry = SEL_make_selected_object(object);
    return SEL_add_to_list(list, &entry);
}
std::vector<tag_t> SEL_ask_tags_in_list(const SEL_list_s* list) {
    std::vector<tag_t> tags;
    for (const SEL_selected_object_s& entry : *list) tags.push_back(entry.tag);
    return tags;
}
void SEL_free_list(SEL_list_s* list, bool unhighlight) {
    if (!list) return;
    // Has to come before clearing, which loses the tags.
    if (unhighlight) SEL_unhighlight_list(list);
    list->clear();
}
void SEL_highlight_list(const SEL_list_s* list) {
    for (const SEL_selected_object_s& entry : *list) DSS_HILT_highlight_object(entry.tag);
}
void SEL_unhighlight_list(const SEL_list_s* list) {
    for (const SEL_selected_object_s& entry : *list) DSS_HILT_unhighlight_object(entry.tag);
}
