/*
 * Sets a view's display mode and remembers that view before it tells the listeners, so that they
 * can ask UIPOPUP_ask_menu_view() which one changed; unknown tags change nothing.
 */
#include "widgetry/menus/view_popup.h"

#include "viewkit/view.h"

static tag_t menu_view = NULL_TAG;

void UIPOPUP_choose_rendering_style(tag_t tag, int display_mode) {
    auto* view = TAG_ask<VIEW_view>(tag);
    if (!view) return;
    menu_view = tag;
    view->display_mode = display_mode;
    UIPOPUP_rendering_style_listeners().tell();
}
QDS::Listeners<std::function<void()>>& UIPOPUP_rendering_style_listeners() {
    static auto& listeners = *new QDS::Listeners<std::function<void()>>;
    return listeners;
}
tag_t UIPOPUP_ask_menu_view() { return menu_view; }
