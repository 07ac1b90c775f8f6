/*
 * Carries out a pick in a dialog as far as its selection item allows, and keeps the list of
 * objects to be superhighlighted. A pick goes to the first visible selection item, passes the
 * filter and the filter procedure, changes the lists and only then reaches the dialog's callback.
 * A refusal comes back as text and leaves the lists as they were.
 */
#include "widgetry/sel.h"

#include <algorithm>

// The first selection item takes the picks.
static QDUI_selection_s* current(DLG_cb_data_s* dialog) {
    // Goes depth first, in the order of the items. Whatever lies within a hidden item is passed
    // over with it.
    for (MT_item_s& item : dialog->items) {
        if (item.kind == MT_SELECTION && item.visible) return std::get<QDUI_selection_s*>(item.data);
        if (QDUI_selection_s* inner = item.part && item.visible ? current(item.part.get()) : nullptr) return inner;
    }
    return nullptr;
}
bool SEL_takes_picks(DLG_cb_data_s* dialog) { return current(dialog); }

static bool admits(const std::vector<SEL_triple_s>& filter, const SEL_selected_object_s& object) {
    // A negative value fits anything, so {5, -1, -1} admits each object of type 5.
    const auto fits = [](int wanted, int is) { return wanted < 0 || wanted == is; };
    return filter.empty() || std::ranges::any_of(filter, [&](const SEL_triple_s& one) {
               return fits(one.type, object.type) && fits(one.subtype, object.subtype) &&
                      fits(one.detail, object.detail);
           });
}

std::string SEL_user_picks(DLG_cb_data_s* dialog, SEL_selected_object_s object, int gesture) {
    QDUI_selection_s* selection = current(dialog);
    if (!selection) return "nothing can be picked here";
    const auto same = [&](const SEL_selected_object_s& other) { return other.tag == object.tag; };
    auto& selected = selection->selected;
    if (gesture == SEL_DESELECTED) {
        if (!std::erase_if(selected, same)) return "it is not selected";
        selection->deselected = {object};
    } else {
        if (!admits(selection->filter, object)) return "the filter refuses it";
        if (selection->filter_procedure && !selection->filter_procedure(&object, selection)) return "it is refused";
        // Asked after the filter procedure, which may have put another object in place of the
        // picked one.
        if (std::ranges::any_of(selected, same)) return "it is selected already";
        selected.push_back(object);
    }
    selection->gesture = gesture;
    const auto callback = selection->callback;  // a copy: it may put another selection in this one's place
    QDUI_DIALOG_PICK_CB_s pick{6, selection};
    if (callback) callback(dialog, &pick);
    return "";
}

static std::vector<tag_t> superhilited;
void SEL_set_superhilite(const SEL_selected_object_s* object, bool on) {
    // Erased first, so that an object is listed once and moves to the end when it is lit again.
    std::erase(superhilited, object->tag);
    if (on) superhilited.push_back(object->tag);
}
const std::vector<tag_t>& SEL_ask_superhilited() {
    std::erase_if(superhilited, [](tag_t object) { return !TAG_ask_pointer_of_tag(object); });
    return superhilited;
}
