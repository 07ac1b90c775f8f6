// Test handles: the user puts them where he points, drags them, and sets them up by their menus.
#include <algorithm>

#include "src/sandbox/git_sam.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/menus/dyn_pop.h"

namespace QDS::git_sam {

// Stores nothing in the handle: the caller has to put the returned tag into handle.object, as
// switch_selectability does. A handle starts at medium size, so one that is made anew loses the
// size chosen for it.
tag_t GIT_SAM__create_handle(int owner, const TestHandle& handle, bool selectable) {
    const tag_t object = DISP_OBJ_create_object(owner, handle.part,
                                                {.size = DISP_OBJ_medium,
                                                 .selectable = selectable,
                                                 .type = DISP_OBJ_HANDLE_TYPE,
                                                 .subtype = DISP_OBJ_origin,
                                                 .type_name = "GIT_SAM handle",
                                                 .location = handle.position.get()});
    DISP_OBJ_make_display_current();
    return object;
}

const TestHandle* GIT_SAM__find_handle(const Sandbox& sandbox, tag_t object) {
    // A handle whose object is still 0 would match a search for 0, so the null tag is refused on
    // the next line whatever was found.
    const auto found = std::ranges::find(sandbox.handles, object, &TestHandle::object);
    return object && found != sandbox.handles.end() ? &*found : nullptr;
}
TestHandle* GIT_SAM__find_handle(Sandbox& sandbox, tag_t object) {
    return const_cast<TestHandle*>(GIT_SAM__find_handle(std::as_const(sandbox), object));
}

// Takes the tag out of both lists and ends its highlight while the object still exists. The entry
// in sandbox.handles stays, so each caller must erase it or give it a new tag.
static void delete_object(Sandbox& sandbox, tag_t object) {
    sandbox.selection.selected.remove(object);
    sandbox.picked.remove(object);
    DSS_HILT_unhighlight_object(object);
    DISP_OBJ_delete_objects(1, &object);
}
// The tag comes by value because the menu passes it out of the very entry that is erased here;
// that TestHandle must not be used after the call.
void GIT_SAM__delete_handle(Sandbox& sandbox, tag_t object) {
    delete_object(sandbox, object);
    std::erase_if(sandbox.handles, [object](const TestHandle& handle) { return handle.object == object; });
    DISP_OBJ_make_display_current();
    sandbox.picked.show_box();
}
void GIT_SAM__delete_all_handles(Sandbox& sandbox) {
    // Entries are left in place during the walk and cleared together afterwards, so the loop never
    // runs over a changing list.
    for (const TestHandle& handle : sandbox.handles) delete_object(sandbox, handle.object);
    sandbox.handles.clear();
    DISP_OBJ_make_display_current();
}

void set_handle_size(tag_t object, DISP_OBJ_size_e size) {
    DISP_OBJ_set_object_attr(object, DISP_OBJ_size_attr, {.size = size});
    DISP_OBJ_make_display_current();
}

// ---- The menu ----
static void switch_selectability(Sandbox& sandbox, TestHandle& handle) {  // it is made anew
    // Has to be read before the deletion, since selectability is kept in the display object and
    // not in TestHandle.
    const bool selectable = !DISP_OBJ_ask_object(handle.object).selectable;
    delete_object(sandbox, handle.object);
    // The entry keeps its position and accept flags and gets a new tag, so a menu built for the
    // old tag no longer finds it.
    handle.object = GIT_SAM__create_handle(sandbox.owner, handle, selectable);
}

DYN_POP_manager_list_s* GIT_SAM__popup_cb(Sandbox& sandbox, tag_t object) {
    if (!GIT_SAM__find_handle(sandbox, object)) return nullptr;
    DYN_POP_manager_list_s* menu = DYN_POP_init_list();
    const auto add = [&](const char* label, int flags, auto act) {  // the handle may be gone when the entry is chosen
        DYN_POP_add_item(menu, {.flags = flags, .label = label, .callback = [&sandbox, object, act](int) {
                                    if (TestHandle* handle = GIT_SAM__find_handle(sandbox, object)) act(*handle);
                                }});
    };
    const auto add_size = [&](const char* label, int flags, DISP_OBJ_size_e size) {
        add(label, flags, [size](TestHandle& handle) { set_handle_size(handle.object, size); });
    };
    const auto add_switch = [&](const char* label, bool TestHandle::*flag) {
        // The check mark shows the flag as the menu is built; the callback flips whatever value it
        // has when the entry is chosen.
        add(label, GIT_SAM__find_handle(sandbox, object)->*flag ? DYN_POP_checked : DYN_POP_unchecked,
            [flag](TestHandle& handle) { handle.*flag = !(handle.*flag); });
    };
    add_size("Small size", 0, DISP_OBJ_small);
    add_size("Medium size", 0, DISP_OBJ_medium);
    add_size("Large size", DYN_POP_default, DISP_OBJ_large);
    add("Delete handle", 0, [&sandbox](TestHandle& handle) { GIT_SAM__delete_handle(sandbox, handle.object); });
    add("D_O Selectability Attr", DISP_OBJ_ask_object(object).selectable ? DYN_POP_checked : DYN_POP_unchecked,
        [&sandbox](TestHandle& handle) { switch_selectability(sandbox, handle); });
    add_switch("Accept in sel filter cb", &TestHandle::accepted_in_selection);
    add_switch("Accept in dbclick filter cb", &TestHandle::accepted_for_double_click);
    return menu;
}

}  // namespace QDS::git_sam
