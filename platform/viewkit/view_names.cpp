#include "viewkit/view_names.h"

#include <map>

#include "corebase/error.h"
#include "viewkit/view.h"

static bool is_taken(const std::string& name, tag_t view) {
    const tag_t bearer = ES_find_existing_view(PART_ask_part_of_object(view), name);
    return bearer && bearer != view;
}
void VIEW_set_name(tag_t tag, const std::string& name) {
    if (is_taken(name, tag)) ERROR_raise(VIEW_name_in_use, "view_names", __LINE__, "The name is already used");
    if (auto* view = TAG_ask<VIEW_view>(tag); view && view->name.get() != name) view->name = name;
}
std::string DSS_increment_name(tag_t view, const std::string& name, char separator) {
    return is_taken(name, view) ? VIEW_increment_view_name(PART_ask_part_of_object(view), name, separator) : name;
}
bool DSS_is_canned_view_name(const std::string& name) {
    return VIEW_is_canned(ES_find_existing_view(CONTEXT_ask_root_part(), name));
}

// ---- Whether they are shown ----
static auto& by_part = *new std::map<tag_t, VIEW_names_borders_s>;
VIEW_names_borders_s& VIEW_names_borders(tag_t part) { return by_part[part]; }

static void* forget(int, void* part, void*) {
    by_part.erase(*static_cast<const tag_t*>(part));
    return nullptr;
}
[[maybe_unused]] static const bool forgets = (PART_add_delete_part_cb(forget, nullptr), true);
