/*
 * Keeps the registered entry classes in one list for the whole process and answers which of them
 * an entry belongs to. A caller has its data block filled by PAL_init_entry_class_data, then hands
 * it to PAL_register_entry_class, which copies its texts into strings of the list. Entries find
 * their class by name, and a handler that lives in a library is made only when
 * PAL__ask_entry_class first needs it.
 */
#include "src/palettes/entry_class.h"

#include <algorithm>

#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "qdutilsint/palettes/palette_file.h"
#include "src/palettes/window.h"
#include "widgetry/menus/amx.h"

using Class = PAL__entry_class_s;
constexpr char source[] = "palettes/entry_class";

// ---- Registering ----
static auto& classes() {
    // Allocated once and not deleted, so it is still there during static destruction;
    // PAL__free_entry_classes only empties it. In a list, pointers to classes stay valid while
    // others are added.
    static auto& classes = *new std::list<Class>;
    return classes;
}
const std::list<Class>& PAL__ask_entry_classes() { return classes(); }
void PAL__free_entry_classes() { classes().clear(); }

void PAL_init_entry_class_data(PAL_entry_class_data_s* data, const char* class_name,
                               bool (*create)(XERCES_DOM_node* object_data, tag_t target, double* point, tag_t part)) {
    if (!ERROR_check(data, source, "entry_class_data != NULL") ||
        !ERROR_check(class_name, source, "class_name != NULL"))
        return;
    *data = {};
    data->class_name = class_name;
    data->create = create;
    data->pal_init = PAL__INIT;
}

void PAL_register_entry_class(const PAL_entry_class_data_s* data) {
    // Refuses a block without the mark that the init function sets, and a name that is taken:
    // lookups by name rely on there being one class of each.
    if (!ERROR_check(data && data->pal_init == PAL__INIT, source, "entry_class_data->pal_init == PAL__INIT") ||
        !ERROR_check(!PAL__find_entry_class(data->class_name), source, "entry_class_info == NULL"))
        return;
    const auto text = [](const char* given) { return std::string(given ? given : ""); };
    Class& added = classes().emplace_back(
        Class{*data, data->class_name, text(data->display_name), text(data->apply_label), text(data->apply_bitmap),
              text(data->category), text(data->texts[1]), data->flags, text(data->handler_library), nullptr});
    // Without a library the default handler is made at once, so a null handler means that a
    // library has to be asked.
    if (added.handler_library.empty()) added.handler = std::make_unique<QDS::UI::DefaultPaletteHandler>(data);
}

// ---- Finding ----
Class* PAL__find_entry_class(const std::string& name) {
    const auto found = std::ranges::find(classes(), name, &Class::name);
    return found == classes().end() ? nullptr : &*found;
}

static void make_handler(Class* entry_class) {
    ERROR_contain([&] {
        if (auto* factory = QDS::System::GetInterface<QDS::UI::IPaletteFactory>(entry_class->handler_library))
            entry_class->handler.reset(factory->CreateHandler(entry_class->name.c_str()));
    });
    // Judged by the handler, so a missing factory and one that answers null end alike, in the log
    // and in a failed check.
    if (entry_class->handler) return;
    ERROR_lprintf("Can't create Palette Handler for <%s %s>\n", entry_class->handler_library.c_str(),
                  entry_class->name.c_str());
    ERROR_check(false, source, "entry_class_info->palette_handler_ptr != nullptr");
}

Class* PAL__ask_entry_class(const std::string& name) {
    Class* found = PAL__find_entry_class(name);
    // A failed attempt leaves the handler null, so the next request tries again.
    if (found && !found->handler) make_handler(found);
    return found;
}

// ---- Of an entry ----
std::string PAL__class_of(const XERCES_DOM_node* entry) {
    return pvtbl_qdxml::ask_attribute(PAL_ask_entry_object_data(entry), "class");
}
std::string PAL__recorded_class_of(const XERCES_DOM_node* entry) {
    if (PAL__class_of(entry) != "QDHistory") return "";
    const char* recorded = PAL_ask_entry_inner_class_and_node(PAL_ask_entry_object_data(entry), nullptr);
    return recorded ? recorded : "";
}
Class* PAL__find_class_of_entry(const XERCES_DOM_node* entry) {
    // The recorded name is empty outside of the history, and its class may not be registered; in
    // both cases the entry's own class is answered.
    Class* recorded = PAL__find_entry_class(PAL__recorded_class_of(entry));
    return recorded ? recorded : PAL__find_entry_class(PAL__class_of(entry));
}

bool PAL__is_class_allowed(const Class& entry_class) {
    return !AMX_ask_customize_mode() || entry_class.name == "Role" || entry_class.name == "RoleEx";
}

// The order matters. An unknown class is usable, the customize mode comes before the window's
// filter, which therefore can't admit more than the mode does, and the barred flag counts only in
// windows without a filter.
bool PAL__is_entry_usable(const PAL__window_info_s* window, const XERCES_DOM_node* entry) {
    const Class* entry_class = PAL__find_class_of_entry(entry);
    if (!entry_class) return true;
    if (!PAL__is_class_allowed(*entry_class)) return false;
    if (window->class_filter_cb) return window->class_filter_cb(entry_class->name.c_str());
    return !(entry_class->flags & PAL_class_barred);
}

bool PAL__records_history(const PAL__window_info_s* window, const Class& entry_class) {
    return window->window_type & PAL_keeps_history && entry_class.flags & PAL_class_recorded;
}
