// Several views in one window.
#include "viewkit/layout.h"

#include "modelstore/context.h"
#include "undoledger/showing.h"
#include "userwords/names.h"
#include "userwords/user.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/view.h"

// Shows copies of the named views beside the first view of the current layout. The names are
// resolved before anything changes; then the new list of views is built and given to the layout,
// views that no layout holds any more are deleted, and the rest is fitted. A run replaces what an
// earlier one added, so no words at all leave just the first view.
static UI_names<tag_t> name_views() {
    UI_names<tag_t> names("view", "\"help view\" tells what there is.");
    for (const tag_t view : VIEW_ask_modeling_views_in_part(CONTEXT_ask_root_part()))
        if (VIEW_is_canned(view)) names.add(OM_ask_user_name(view), view);
    return names;
}

// A name may have several words, so the position moves on by the length that was matched. A view
// named twice is returned twice and gets two copies.
static std::vector<tag_t> read_views(const UI_words& words) {
    const UI_names<tag_t> names = name_views();
    std::vector<tag_t> views;
    for (std::size_t at = 0; at < words.words().size();) {
        const auto [view, length] = names.take(words, at);
        views.push_back(view);
        at += length;
    }
    return views;
}

static void lay_out(const UI_dialogs& dialogs, const UI_words& words) {
    UI_need_no_dialog(dialogs);
    const tag_t layout = DISPLAY_ask_current_layout();
    if (!layout) throw UI_refused("No part is displayed.");
    if (LAYOUT_is_drawing(layout)) throw UI_refused("A drawing has its own views; \"view model\" leaves it.");
    if (DSS_DVC_is_window_in_dialog(DSS_DVC_GetActiveWindow()))
        throw UI_refused("This window has one view only; \"window 1\" goes to the main one.");
    // Both lists are needed before the layout changes: a wrong name is refused here with nothing
    // done yet, and the old views can't be asked for once they are replaced.
    const std::vector<tag_t> models = read_views(words), before = DSS_LYT_ask_list_of_views(layout);

    UNDO_showing change("Layout");
    // The first view goes in as it is and not as a copy.
    std::vector<tag_t> views{before.front()};
    for (const tag_t model : models)  // copies, since the user may turn them
        views.push_back(VIEW_copy_view(model, LAYOUT_is_persistent(layout)));
    LAYOUT_set_views(layout, views);
    // Must follow LAYOUT_set_views: until then the layout still holds the old views, and the test
    // would spare them. The first view is still in the layout and so survives, as do canned views
    // and those that another layout uses.
    for (const tag_t view : before)
        if (!VIEW_is_canned(view) && LAYOUT_ask_layouts_containing_view(view).empty())
            OM_delete_object(TAG_ask_pointer_of_tag(view));
    for (const tag_t view : views) DSS_VIEW_fit(view);
    change.keep();
}

static const UI_verb verb{{.name = "layout",
                           .usage = "[VIEW...]",
                           .help = "Shows these views beside the window's first one; alone, it takes them away again.",
                           .run = lay_out,
                           .offers = [](const UI_dialogs&) { return name_views().all(); }}};
