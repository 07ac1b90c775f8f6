// Picked objects, and lists of them.
#pragma once
#include <list>
#include <unordered_map>
#include <vector>

#include "corebase/om.h"
#include "numerix/vec3.h"

struct SEL_selected_object_s {
    long client = 0;  // who reported it to the session's selection
    tag_t tag = NULL_TAG;
    int type = 0, subtype = 0;
    QDS::Math::Point3 point{};  // where it was picked, in the displayed part
    tag_t view = NULL_TAG;      // the view in which it was picked
    bool from_list = false;     // chosen in a list or a navigator, not in the graphics window
};

// In the order of picking, the newest last. Adding, finding and removing cost the same however long it is; for that,
// nobody changes the tag of an entry. What the work component shows is known by both its tags (occtree/as_shown.h).
class SEL_list_s {
    using Entries = std::list<SEL_selected_object_s>;

public:
    using value_type = SEL_selected_object_s;
    using const_iterator = Entries::const_iterator;

    SEL_list_s() = default;
    SEL_list_s(std::initializer_list<SEL_selected_object_s> objects);
    SEL_list_s(const SEL_list_s& other);
    SEL_list_s(SEL_list_s&& other) noexcept { swap(other); }
    SEL_list_s& operator=(SEL_list_s other) noexcept {
        swap(other);
        return *this;
    }

    auto begin() { return m_entries.begin(); }
    auto end() { return m_entries.end(); }
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }
    bool empty() const { return m_entries.empty(); }
    std::size_t size() const { return m_entries.size(); }
    const SEL_selected_object_s& front() const { return m_entries.front(); }
    const SEL_selected_object_s& back() const { return m_entries.back(); }
    const SEL_selected_object_s* find(tag_t object) const;  // null when it is not there
    // The first entry for null, and null after the last.
    const SEL_selected_object_s* next(const SEL_selected_object_s* entry) const;

    void push_back(const SEL_selected_object_s& object);  // also when it is there already
    bool remove(tag_t object);                            // false: it was not there
    void clear();

private:
    using Places = std::unordered_multimap<tag_t, Entries::const_iterator>;
    const Places& places() const;
    void swap(SEL_list_s& other) noexcept;

    Entries m_entries;
    mutable Places m_places;  // empty until somebody looks for an object: most lists are only walked
};

// ---- Entries ----
void SEL_ask_entity_type_and_subtype(tag_t object, int* type, int* subtype);  // features and handles have one too
void SEL_initialize_selected_object(SEL_selected_object_s* entry, tag_t object, int type, int subtype);
SEL_selected_object_s SEL_make_selected_object(tag_t object);  // with its own type and subtype

// ---- Lists. Highlights stay as they are unless a function says otherwise. ----
bool SEL_add_to_list(SEL_list_s* list, const SEL_selected_object_s* entry);  // false: it is there already
bool SEL_add_tag_to_list(SEL_list_s* list, tag_t object);
std::vector<tag_t> SEL_ask_tags_in_list(const SEL_list_s* list);
void SEL_free_list(SEL_list_s* list, bool unhighlight = true);
void SEL_highlight_list(const SEL_list_s* list);
void SEL_unhighlight_list(const SEL_list_s* list);
