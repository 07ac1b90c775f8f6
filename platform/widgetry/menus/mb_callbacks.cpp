/*
 * Maps callback names to functions; the last entry under a name wins.
 */
#include "widgetry/menus/mb_callbacks.h"

#include <map>

static std::map<std::string, MB_callback_t>& callbacks() {
    // Made on first use, so static objects may enter callbacks in whatever order they are
    // constructed.
    static auto& callbacks = *new std::map<std::string, MB_callback_t>;
    return callbacks;
}

MB_exported_callback::MB_exported_callback(const char* name, MB_callback_t callback) { callbacks()[name] = callback; }
MB_callback_t MB_find_callback(const std::string& name) {
    return callbacks().contains(name) ? callbacks().at(name) : nullptr;
}
