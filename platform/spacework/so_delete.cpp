// What a delete has to know of smart objects: they use their parents, and outlive them.
#include "featurecore/delete_cm.h"
#include "spacework/so.h"

static bool is_smart(const PART_member* object) { return SO_is_so(object->tag()); }

static std::vector<PART_member*> ask_children(tag_t object) {
    std::vector<PART_member*> children;
    for (const tag_t child : SO_ask_children(object)) children.push_back(TAG_ask<PART_member>(child));
    return children;
}

static std::vector<tag_t> ask_parents(const PART_member* object) {
    std::vector<tag_t> parents = SO_ask_parents(object->tag());
    std::erase(parents, NULL_TAG);
    return parents;
}

[[maybe_unused]] static const bool registered = (DELETE_CM_register_users({is_smart, ask_children, ask_parents}), true);
