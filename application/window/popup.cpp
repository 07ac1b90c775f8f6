// The popup menus that a selection offers on handles and objects.
#include <memory>

#include "application/window/sentence.h"
#include "userwords/menus.h"
#include "userwords/popups.h"
#include "viewkit/dss_view.h"
#include "widgetry/gestures/git_handles.h"
#include "widgetry/menus/dyn_pop.h"

// They have no names of their own, but may have a menu, with which they can be picked again.
static std::vector<tag_t> ask_unselectable_handles() {
    std::vector<tag_t> handles = DISP_OBJ_ask_objects();
    std::erase_if(handles,
                  [](tag_t object) { return !DISP_OBJ_is_handle(object) || DISP_OBJ_ask_object(object).selectable; });
    return handles;
}

static bool popup(const UI_words& words) {
    const SEL_receiver_s receiver = SEL_ask_receiver();
    auto make_menu = receiver.selection ? receiver.selection->popup_callback : nullptr;
    Sentence sentence(words);
    std::optional<tag_t> named = sentence.take_handle();
    if (!named && make_menu) named = sentence.take_handle(ask_unselectable_handles());
    if (!named && make_menu && match_object(words, 0)) named = sentence.object();
    if (!named) return false;

    SEL_selected_object_s object = SEL_make_selected_object(*named);
    object.view = DSS_VIEW_ask_work_view();
    if (make_menu && !GIT_offers_popup(receiver.selection, object)) make_menu = nullptr;
    const std::unique_ptr<DYN_POP_manager_list_s, decltype(&DYN_POP_free_list)> menu(
        make_menu ? make_menu(object) : nullptr, DYN_POP_free_list);
    if (!menu) throw UI_refused(OM_ask_user_name(*named) + " has no menu now.");
    UI_choose_in(UI_read_menu(*menu), sentence.rest());
    return true;
}

static const UI_popup_of_graphics popups{popup};
