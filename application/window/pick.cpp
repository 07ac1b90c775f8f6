// Pointing at objects and places, and picking them.
#include <algorithm>
#include <unordered_map>

#include "application/window/sentence.h"
#include "corebase/quote.h"
#include "modelstore/context.h"
#include "userwords/items.h"
#include "userwords/ribbon.h"
#include "userwords/rows.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"
#include "widgetry/dialogs/mt_list.h"
#include "widgetry/dialogs/mt_scroll.h"
#include "widgetry/gestures/git_side.h"
#include "widgetry/gestures/text_tip.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_area.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_intent.h"

// From before the pick: an older analysis, for one, becomes another object by it.
using Names = std::unordered_map<tag_t, std::string>;
static std::string list_names(const std::vector<tag_t>& objects, const Names& former) {
    std::vector<std::string> names;
    for (const tag_t object : objects) {
        const auto name = former.find(object);
        names.push_back(name == former.end() ? OM_ask_user_name(object) : name->second);
    }
    return UI_list(names);
}
static void tell(const char* verb, const std::vector<tag_t>& objects, const Names& former = {}) {
    if (!objects.empty()) UI_print(verb + list_names(objects, former) + ".");
}

static void pick_box(Sentence& sentence, bool on) {
    const Place from = sentence.place(), to = sentence.place();
    const Manner manner = sentence.manner();
    SEL_gesture_s gesture = manner.gesture(on ? SEL_SELECTED_SEVERAL : SEL_DESELECTED_SEVERAL, Place{to.point});
    gesture.start = manner.to_device(from.point);
    const SEL_receiver_s receiver = SEL_ask_receiver();
    const SEL_area_s box = SEL_area_s::around(manner.view, from.point, to.point);
    if (receiver.selection)
        gesture.several = on ? SEL_ask_objects_in_area(box, receiver.selection->filter) : SEL_ask_anything_in_area(box);
    Names names;
    if (on)
        for (const SEL_selected_object_s& object : gesture.several) names[object.tag] = OM_ask_user_name(object.tag);
    deliver(gesture);
    if (receiver.selection != SEL_ask_current_selection_context()) return;  // its owner has moved on
    tell(on ? "Picked " : "Unpicked ",
         SEL_ask_tags_in_list(on ? &receiver.selection->picked : &receiver.selection->deselected), names);
}

// The session's selection is shared with the navigators, so it is no mistake to pick there what one of them has.
static bool is_so_in_session(tag_t object, bool on) {
    return SEL_ask_current_selection_context() == SEL_ask_persistent_context() && PSCM_is_on_list(object) == on;
}

// All that one pick has meant, which need not be the object. An owner that declines it has deselected it again.
static std::vector<tag_t> ask_taken(const QDUI_selection_s* selection, tag_t object) {
    const bool is_there = selection && selection == SEL_ask_current_selection_context();  // its owner may have moved on
    if (!is_there || (selection->picked.empty() && selection->deselected.empty())) return {object};
    return SEL_ask_tags_in_list(&selection->picked);
}

static void pick_objects(Sentence& sentence, bool on) {
    std::vector<SEL_selected_object_s> objects;
    do { objects.push_back(sentence.picked()); } while (sentence.has_more());
    const Manner manner = sentence.manner();
    std::vector<tag_t> done;
    Names names;
    try {
        for (const SEL_selected_object_s& object : objects) {
            names[object.tag] = OM_ask_user_name(object.tag);
            const SEL_gesture_s gesture = manner.gesture(on ? SEL_SELECTED : SEL_DESELECTED, object);
            const QDUI_selection_s* taker = GIT_ask_receiver_of(gesture).selection;  // a handle has its own
            if (is_so_in_session(object.tag, on))
                taker = nullptr;
            else
                deliver(gesture);
            std::ranges::copy(on ? ask_taken(taker, object.tag) : std::vector{object.tag}, back_inserter(done));
            const QDUI_selection_s* now = SEL_ask_current_selection_context();
            if (now && now->tell_of_no_double_click) deliver(manner.gesture(SEL_NO_DOUBLE_CLICK, object));
        }
    } catch (const UI_refused& refused) {
        if (done.empty()) throw;
        throw UI_refused((on ? "Picked " : "Unpicked ") + list_names(done, names) + " only. " + refused.what());
    }
    tell(on ? "Picked " : "Unpicked ", done, names);
}

static std::vector<std::string> offer_what_is_taken(const UI_dialogs&) {
    return name_objects().names_of(can_be_picked);
}

static bool names_row(const UI_dialogs& dialogs, const UI_words& words) {
    const auto row = UI_name_rows(dialogs).match(words);
    return row && row->length == words.words().size();
}

// Objects may be called so, too: then a place has to stand behind it, and not the number of "BOX 2".
static bool take_box(Sentence& sentence, const UI_words& words) {
    Sentence behind = sentence;
    const std::size_t length = ask_length_of_name(words);
    const bool is_name = length && behind.take("box") && (length > 1 || !behind.at_place());
    return !is_name && sentence.take("box");
}

[[noreturn]] static void refuse_whole_part(const std::string& name) {
    const SEL_receiver_s receiver = SEL_ask_receiver();
    if (!receiver.selection) throw UI_refused(UI_say_who_waits(receiver.dialog->title));
    throw UI_refused("Only Measure Body and Mass Properties take all of " + name + ": start one of them first.");
}

static void pick(const UI_dialogs& dialogs, const UI_words& words) {
    if (words.empty()) throw UI_refused("What is to be picked? \"objects\" lists what there is.");
    if (!ask_length_of_name(words) && names_row(dialogs, words))
        throw UI_refused(STR_quote(words.all()) + " is a row: say \"select\" for it.");
    if (!ask_length_of_name(words) && UI_fold(words.all()) == UI_fold(OM_ask_user_name(CONTEXT_ask_root_part())))
        refuse_whole_part(words.all());
    Sentence sentence(words);
    (take_box(sentence, words) ? pick_box : pick_objects)(sentence, true);
}

static void unpick_one_by_one(const std::vector<SEL_selected_object_s>& objects) {
    for (const SEL_selected_object_s& object : objects)
        deliver(Manner{DSS_VIEW_ask_work_view()}.gesture(SEL_DESELECTED, object));
}
static void unpick_all() {
    unpick_one_by_one(GIT_ask_selected_beside());  // handles
    QDUI_selection_s* selection = SEL_ask_current_selection_context();
    if (!selection) return deliver({.code = SEL_DESELECTED_SEVERAL});  // which says what is in the way
    if (selection == SEL_ask_persistent_context()) return PSCM_remove_all_objects(-1);
    if (GIT_deselect_all(selection)) return;
    std::vector newest_first(selection->selected.begin(), selection->selected.end());
    std::ranges::reverse(newest_first);
    unpick_one_by_one(newest_first);
}
static void unpick(const UI_dialogs&, const UI_words& words) {
    if (words.empty()) return unpick_all();
    Sentence sentence(words);
    (take_box(sentence, words) ? pick_box : pick_objects)(sentence, false);
}

static void hover(const UI_dialogs&, const UI_words& words) {
    if (QDS::UITools::RibbonUI::PointAt(words)) return;
    Sentence sentence(words);
    if (sentence.at_place()) {
        const Place place = sentence.place();
        const bool leaves_object = DSS_HILT_ask_preselected();
        const std::string refusal = SEL_deliver(sentence.manner().gesture(SEL_MOTION, place));
        if (!refusal.empty() && !leaves_object) throw UI_refused(refusal);
        return;
    }
    const SEL_selected_object_s object = sentence.picked();
    const Manner manner = sentence.manner();
    if (const std::string refusal = SEL_deliver(manner.gesture(SEL_OVER_OBJECT, object)); !refusal.empty()) {
        const auto snap = INFER_PT_snap(INFER_PT_existing, object.tag);  // a point is a place, too
        if (!snap || !SEL_deliver(manner.gesture(SEL_MOTION, Place{snap->point, *snap})).empty())
            throw UI_refused(refusal);
    }
    if (const tag_t lit = DSS_HILT_ask_preselected()) tell("Pointing at ", {lit});
    for (const std::string& line : QDS::GIT::TextTip::AskLines()) UI_print("  " + line);
}

static void click(const UI_dialogs&, const UI_words& words) {
    Sentence sentence(words);
    const Place place = sentence.place();
    const SEL_gesture_s gesture = sentence.manner().gesture(SEL_POSITION, place);
    const QDUI_selection_s* selection = GIT_ask_receiver_of(gesture).selection;
    if (selection && !(selection->mask & (GIT_GCB_SINGLE_POSITION | GIT_GCB_SNAP)))
        throw UI_refused("Nobody waits for a place; \"pick\" takes what lies there.");
    if (selection && !(selection->mask & GIT_GCB_SINGLE_POSITION) && !gesture.snap.type)
        throw UI_refused(
            "Only points of objects count here. A bore's centre is that of its edge, as in \"click centre of "
            "Extrude(3) top / Hole(4) wall\".");
    deliver(gesture);
}

static bool double_click_list_row(const UI_spot& spot, const UI_words& words) {
    const std::optional<int> row = UI_match_row(spot.item(), words);
    if (!spot.sensitive || !row || spot.item().insensitive_rows.contains(*row)) return false;
    MT_double_click_row(spot.dialog, spot.index, *row);
    return true;
}

// In the list that they begin with, or in any.
static bool double_click_list_row(const UI_dialogs& dialogs, const UI_words& words) {
    const auto list = UI_name_items(dialogs, MT_is_list, "list").match(words);
    if (list && double_click_list_row(list->thing, words.rest(list->length))) return true;
    return std::ranges::any_of(UI_find_spots(dialogs), [&](const UI_spot& spot) {
        return MT_is_list(spot.item()) && double_click_list_row(spot, words);
    });
}

static std::vector<std::string> offer_what_is_double_clicked(const UI_dialogs& dialogs) {
    std::vector<std::string> offers = offer_objects(dialogs);
    std::ranges::copy(UI_offer_what_opens(dialogs), back_inserter(offers));
    return offers;
}

static bool names_view(const UI_words& words) {
    const std::string said = UI_fold(words.all()) + " ";
    return std::ranges::any_of(DSS_VIEW_ask_list_of_views(), [&](tag_t view) {
        return said.find(" in " + UI_fold(OM_ask_user_name(view)) + " ") != said.npos;
    });
}

// Owners name their candidate when they are told of a pick: of the first, or of the second.
static void double_click(const UI_dialogs& dialogs, const UI_words& words) {
    if (double_click_list_row(dialogs, words)) return;
    if (!names_view(words) && UI_open_if_named(dialogs, words)) return;  // a row has columns, an object is in views
    Sentence sentence(words);
    const SEL_selected_object_s object = sentence.picked();
    const Manner manner = sentence.manner();
    const SEL_gesture_s click_on_it = manner.gesture(SEL_SELECTED, object);
    const QDUI_selection_s* selection = GIT_ask_receiver_of(click_on_it).selection;
    for (int click = 0; click < 2 && selection && selection->mask & GIT_GCB_DBCLICK; ++click) {
        const bool picked = SEL_deliver(click_on_it).empty();
        selection = GIT_ask_receiver_of(click_on_it).selection;
        if (!picked || DISP_OBJ_is_handle(object.tag) || (selection && selection->double_click_candidate == object.tag))
            break;
    }
    deliver(manner.gesture(SEL_DOUBLE_CLICK, object));
}

static const UI_verb verbs[] = {
    UI_verb{{.name = "pick",
             .usage = "OBJECT... | x,y,z | box PLACE PLACE",
             .help = "Picks objects: for the dialog that asks for some, or else for the next command.",
             .more = "pick Extrude(3) top    a face, which most commands take\npick Hole(4)    a whole feature, "
                     "as to edit it\npick 20,24,12    what lies there\npick Extrude(3) top at 10,5,12 Extrude(3) "
                     "bottom\npick box 0,0,0 40,20,12    what this box covers on the screen",
             .run = pick,
             .offers = offer_what_is_taken}},
    UI_verb{{.name = "unpick",
             .usage = "[OBJECT... | box PLACE PLACE]",
             .help = "Drops picked objects; without a name, all of them.",
             .run = unpick,
             .offers = offer_objects}},
    UI_verb{{.name = "hover",
             .usage = "OBJECT | PLACE | CONTROL CHOICE",
             .help = "Moves the pointer over an object, to a place, or to a choice of the ribbon.",
             .more = about_places,
             .run = hover,
             .offers = offer_objects}},
    UI_verb{{.name = "click", .usage = "PLACE", .help = "Indicates a place.", .more = about_places, .run = click}},
    UI_verb{{.name = "double-click",
             .usage = "OBJECT | [LIST] ROW [in COLUMN] | ENTRY",
             .help = "Double-clicks an object, a handle, a row, or an entry of a palette.",
             .run = double_click,
             .offers = offer_what_is_double_clicked}}};
