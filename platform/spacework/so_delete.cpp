// What a delete has to know of smart objects: they use their parents, and outlive them.
#include "featurecore/delete_cm.h"
#include "spacework/so.h"

static bool is_smart(const PART_member* object) { return SO_is_so(object->tag()); }

static std::vector<tag_t> ask_parents(const PART_member* object) {
    std::vector<tag_t> parents = SO_ask_parents(object->tag());
    std::erase(parents, NULL_TAG);
    return parents;
}

[[maybe_unused]] static const bool registered = (DELETE_CM_register_users({is_smart, ask_parents}), true);
