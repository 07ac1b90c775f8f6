#include "application/window/drop.h"

#include "application/window/sentence.h"
#include "userwords/thumbnails.h"
#include "viewkit/dss_view.h"
#include "widgetry/palettes/ddm_user.h"
#include "widgetry/palettes/palette_macro.h"
#include "widgetry/selection/sel_area.h"

static void drop_on_canvas(const std::string& text, const std::string& url) {
    if (const std::string refusal = DDM_drop_on_canvas(text, url); !refusal.empty()) throw UI_refused(refusal);
}

static std::optional<SEL_selected_object_s> find_at(const QDS::Math::Point3& place, const SEL_filter_s& filter) {
    QDUI_selection_s selection;
    selection.filter = filter;
    return SEL_ask_object_at(&selection, place);
}

static void drop(const std::string& url, const UI_words& target) {
    Sentence sentence(target);
    sentence.expect("to");
    if (!DSS_VIEW_ask_work_view()) {
        if (!sentence.take("canvas")) throw UI_refused("No part is displayed; say \"to canvas\".");
        sentence.end();
        return drop_on_canvas(target.all(), url);
    }
    DDM_drop_s drop(target.all(), url);
    SEL_selected_object_s object;
    if (!sentence.at_place())
        object = sentence.picked(&drop.filter());
    else if (object.point = sentence.place().point; !drop.filter().admits(object))  // it falls on what lies there
        object = find_at(object.point, drop.filter()).value_or(object);
    const Manner manner = sentence.manner();
    if (object.tag) object = manner.gesture(SEL_DRAG_END, object).object;
    object.view = manner.view;
    if (const std::string refusal = drop.drop(object); !refusal.empty()) throw UI_refused(refusal);
}

// A macro names the entry by its address, whether or not it is in sight.
static bool is_address(const UI_words& words) {
    return MACRO_isPlayback() && !words.empty() && words.is_quoted(0) &&
           words.words()[0].find('#') != std::string::npos;
}

static bool can_drag_objects() {
    const QDUI_selection_s* selection = SEL_ask_receiver().selection;
    return selection && selection->mask & (GIT_GCB_OBJECT_DRAG | GIT_GCB_DRAG_PATH);
}

// An object of the same name comes first where it can be dragged.
bool drag_entry(const UI_dialogs& dialogs, const UI_words& words) {
    if (is_address(words)) {
        drop(words.words()[0], words.rest(1));
        return true;
    }
    const auto found = UI_match_thumbnail(dialogs, words, UI_name_index("entry"));
    if (!found || found->thing.place == TNL_place_s{} || Sentence(words).take_handle()) return false;
    const auto object = match_object(words, 0);
    if (object && (object->length > found->length || (object->length == found->length && can_drag_objects())))
        return false;
    UI_need_sensitive(found->thing);
    MT_use_thumbnail(found->thing.list, found->thing.place, &TNL_callbacks_s::start_drag);
    const std::string url = DDM_ask_dragged();
    if (url.empty()) throw UI_refused("It can't be dragged.");
    drop(url, words.rest(found->length));
    return true;
}

std::vector<std::string> offer_what_is_dragged(const UI_dialogs& dialogs) {
    std::vector<std::string> names = offer_objects(dialogs);
    std::ranges::move(UI_name_thumbnails(dialogs).all(), std::back_inserter(names));
    return names;
}
