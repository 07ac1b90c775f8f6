// What the user does with the labels of measures: showing and hiding them, moving one, and changing how they look.
#include <algorithm>

#include "application/command.h"
#include "application/start.h"
#include "application/window/sentence.h"
#include "corebase/tags_of.h"
#include "modelstore/color.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"
#include "qdutilsint/measure/dlog_measure_label.h"
#include "undoledger/undo.h"
#include "viewkit/dss_xcb.h"
#include "widgetry/dialogs/mt_entry.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"

static std::vector<FEATURE_RECORD*> ask_measures() {
    std::vector<FEATURE_RECORD*> all = FREC_ask_features_of_part(CONTEXT_ask_work_part());
    std::erase_if(all, [](auto* feature) { return !DLOG__is_measure_feature(feature); });
    return all;
}

static bool is_picked(const FEATURE_RECORD* feature) { return PSCM_is_on_list(feature->tag()); }

// Those of the work part that are picked or, where none is, all.
static std::vector<FEATURE_RECORD*> ask_measures_meant() {
    std::vector<FEATURE_RECORD*> all = ask_measures(), picked;
    // Suppressed measures go before the picks are looked at. If only suppressed ones are picked,
    // it is therefore as if nothing were, and all the others are meant.
    std::erase_if(all, [](auto* feature) { return feature->IsSuppressed(); });
    std::ranges::copy_if(all, std::back_inserter(picked), is_picked);
    return picked.empty() ? all : picked;
}

// ---- Showing ----
static std::string needs_measures() {
    if (const std::string obstacle = needs_work_part(); !obstacle.empty()) return obstacle;
    // Hidden labels are reason enough to offer the command, even if the work part keeps no
    // measure: show_labels can then bring them back.
    if (DLOG__hides_feedback()) return "";
    if (ask_measures().empty()) return "The work part keeps no measure; \"Measure Distance\" can keep one.";
    return ask_measures_meant().empty() ? "All measures of the work part are suppressed." : "";
}

static void show_labels() {
    const std::vector<FEATURE_RECORD*> meant = ask_measures_meant();
    // This also holds for an empty list, which is how labels come back when the work part has no
    // measures. With a picked measure among those meant, the other hidden labels stay away.
    if (std::ranges::none_of(meant, is_picked)) DLOG__show_hidden_feedback();
    // Measures that have lost their inputs are kept from the inquiry but remain in the first list,
    // so the loop at the end can name them as having no label.
    std::vector<FEATURE_RECORD*> present = meant;
    std::erase_if(present, DLOG__measure_inputs_lost);
    DLOG__inquire_measure_features(present);
    for (const FEATURE_RECORD* feature : meant)
        if (DLOG_find_feature(feature) == DLOG_no_label)
            UI_print(feature->GetUserObjectName() + " has no label, since it can't be measured now.");
}

static void hide_labels() {
    JAUTL_VIEW_COLLECTION_refresh();
    UI_print("The labels are hidden.");
}

// ---- While a measure is selected ----
static tag_t take_measure(tag_t object) {
    // As the filter of the selection client, this lets measure features through unchanged and
    // turns everything else into NULL_TAG.
    const auto* feature = TAG_ask<FEATURE_RECORD>(object);
    return feature && DLOG__is_measure_feature(feature) ? object : NULL_TAG;
}

// Its label comes and goes with the highlight.
static void follow_selection(int reason, const SEL_selected_object_s* object) {
    // Holds the measures whose dimensions were highlighted here. It is allocated once and never
    // deleted, so no destructor takes it away at exit while selection events may still come.
    static auto& shown = *new std::vector<tag_t>;
    const auto hide = [](tag_t measure) {
        DLOG__measure_highlight_dimensions(TAG_ask<FEATURE_RECORD>(measure), false);
    };
    if (reason == PSCM_selected) {
        auto* feature = TAG_ask<FEATURE_RECORD>(object->tag);
        // Such a measure doesn't enter the list, so deselecting it later does nothing.
        if (DLOG__measure_inputs_lost(feature)) return;
        shown.push_back(object->tag);
        DLOG__measure_highlight_dimensions(feature, true);
    } else if (reason == PSCM_deselected) {
        // std::erase answers how many it removed, so only a measure that was highlighted here has
        // its highlight taken off.
        if (std::erase(shown, object->tag)) hide(object->tag);
    } else if (reason == PSCM_all_removed) {
        // The list is emptied before the first highlight goes, so an event that arrives during the
        // loop finds nothing left to hide. The object isn't read in this case.
        std::ranges::for_each(std::exchange(shown, {}), hide);
    }
}

// Connects the two functions above to the selection when the session starts: one decides which
// objects concern this client, the other hears what happens to them.
static const SessionStep step{{.name = "labels of selected measures", .start = [] {
                                   const PSCM_registration_s client{.filter = take_measure, .notify = follow_selection};
                                   PSCM_client_register(&client);
                               }}};

// ---- The style ----
static std::vector<FEATURE_RECORD*> ask_labelled_measures() {
    // An empty answer isn't an error: change_style then works on the look of new labels.
    std::vector<FEATURE_RECORD*> features = ask_measures_meant();
    std::erase_if(features, [](auto* feature) { return DLOG_find_feature(feature) == DLOG_no_label; });
    return features;
}

namespace {
// Rows of a menu that stand for values, though not for all that a label may have.
template <class T> struct Choice : MT_entry<T> {
    // The menu writes its index here and not into the value. A label whose value matches no row
    // thus keeps it when the menu is merely shown.
    int row = 0;
    // Carries the chosen row over into the value and marks it as entered, which sets it apart from
    // a value that was only displayed.
    void choose(const T& chosen) {
        this->value = chosen;
        this->is_entered = true;
    }
};
// Rows of the menu are indices into this table, so its order is the order that the user sees.
constexpr struct {
    const char* name;
    double inches;
} sizes[] = {{"Tiny", 0.06}, {"Small", 0.075}, {"Normal", 0.085}, {"Large", 0.105}, {"Huge", 0.12}};
}  // namespace

// The item keeps a pointer and a reference to size, which must therefore outlive the dialog. The
// same goes for colour_menu.
static MT_item_s size_menu(Choice<double>& size) {
    MT_rows names;
    for (const auto& [name, inches] : sizes) names.push_back(name);
    // Picks the nearest size: 0.09 is 0.005 away from Normal and 0.015 from Large, so row 2 is
    // shown. The value stays 0.09 until the user chooses a row.
    size.row =
        std::ranges::min_element(sizes, {}, [&](auto& one) { return std::abs(one.inches - size.value); }) - sizes;
    return {MT_OPTION_MENU, "Text Size", &size.row, names,
            MT_on(MT_CHANGED, [&size](auto*, QDUI_value_cb_s* chosen) { size.choose(sizes[chosen->integer].inches); })};
}

static MT_item_s colour_menu(const char* label, Choice<int>& colour) {
    MT_rows names;
    for (const COLOR_named_s& named : COLOR_named) names.push_back(named.name);
    // A colour whose name isn't among the rows gives an index one past the last, which stands for
    // none of them.
    colour.row = std::ranges::find(names, COLOR_ask_name(colour.value)) - names.begin();
    // The names were added in the order of COLOR_named, so a row is also an index into that table.
    const auto take = [&colour](auto*, QDUI_value_cb_s* chosen) { colour.choose(COLOR_named[chosen->integer].colour); };
    return {MT_OPTION_MENU, label, &colour.row, names, MT_on(MT_CHANGED, take)};
}

static void change_style() {
    const std::vector<FEATURE_RECORD*> features = ask_labelled_measures();
    Choice<double> size;
    Choice<int> line, text, box;
    MT_entry<int> bold;
    // The first labelled measure fills the fields for all of them. Without any, DLOG_no_label asks
    // for the attributes of new labels.
    DLOG_ask_feedback_attributes(features.empty() ? DLOG_no_label : DLOG_find_feature(features.front()), &size.value,
                                 &bold.value, &line.value, &text.value, &box.value);
    const std::vector<tag_t> tags = OM_tags_of(features);
    const MT_items items{size_menu(size),
                         {MT_TOGGLE, "Bold", &bold.value, bold.note()},
                         colour_menu("Text Color", text),
                         colour_menu("Box Color", box),
                         colour_menu("Line Color", line)};
    if (mtDialogExtended("For " + (tags.empty() ? "new labels" : list_names(tags)), "Label Style", items) != MT_OK)
        return;

    // Reads what the label has now and puts only entered values in its place. If three labels
    // differ in colour and the user changes just the text size, each keeps its colours.
    const auto give = [&](int id) {
        double own_size;
        int own_bold, own_line, own_text, own_box;
        DLOG_ask_feedback_attributes(id, &own_size, &own_bold, &own_line, &own_text, &own_box);
        DLOG_set_feedback_attributes(id, size.instead_of(own_size), bold.instead_of(own_bold),
                                     line.instead_of(own_line), text.instead_of(own_text), box.instead_of(own_box));
    };
    // The look of new labels is set without an undo mark, for no feature changes.
    if (features.empty()) return give(DLOG_no_label);
    UNDO_change change("Label Style");
    for (FEATURE_RECORD* feature : features) {
        // The id is asked again after the dialog, not remembered from before it.
        const int id = DLOG_find_feature(feature);
        if (id == DLOG_no_label) continue;  // it was closed meanwhile
        give(id);
        // Comes after give, so that the label is updated with its new attributes.
        DLOG_measure_update_feedback(id, feature);
    }
    change.keep();
}

static const Command commands[] = {
    Command{{.name = "Show Labels",
             .menu = "Analysis",
             .help =
                 "Shows the labels of the measures that are picked, or of all: also those that went when the part was "
                 "closed, or another displayed.",
             .obstacle = needs_measures,
             .run = show_labels}},
    Command{{.name = "Hide Labels",
             .menu = "Analysis",
             .help = "Takes all labels out of the graphics window.",
             .obstacle = [] { return DLOG__shows_feedback() ? "" : "No label is shown."; },
             .run = hide_labels}},
    Command{{.name = "Label Style",
             .menu = "Analysis",
             .help = "Changes how the labels of the picked measures look, or all that are shown, or else new ones.",
             .obstacle = needs_work_part,
             .run = change_style}}};

// ---- One label under the pointer ----
static void move_label(DLG_cb_data_s* widget, const QDS::Math::Point3& to) {
    // Within a modal loop the undo mark is a hidden one; outside it the user gets a visible step.
    UNDO_change change("Move Label", EVT_loop_ask_modal_level() ? UNDO_hidden : UNDO_visible);
    MT_gwif_drag(widget, to);
    change.keep();
}

static void use_label(const UI_dialogs&, const UI_words& words) {
    Sentence sentence(words);
    // Labels are found by the title that they show: \"label 3 close\" looks for \"Label 3\". The
    // list from MT_gwif_ask_labels has to stay alive until the end, since the entry found points
    // into it.
    const std::string title = "Label " + UI_write_number(sentence.number());
    const auto shown = MT_gwif_ask_labels();
    const auto found = std::ranges::find(shown, title, &DLG_cb_data_s::title);
    if (found == shown.end()) throw UI_refused("There is no " + title + "; \"show\" prints those that there are.");
    if (sentence.take("to")) {
        const Place place = sentence.place();
        // The sentence is ended before anything moves, and likewise before a click or a close
        // below.
        sentence.end();
        return move_label(found->get(), place.point);
    }
    const bool closes = sentence.take("close");
    // \"select\" is tried only where \"close\" wasn't taken, so past this line exactly one of them
    // was said.
    if (!closes && !sentence.take("select")) throw UI_refused("Say \"to\" a place, \"select\" or \"close\".");
    sentence.end();
    // Closing goes by title through the verb \"press close\", while selecting clicks the label
    // itself.
    closes ? UI_do("press close", title) : MT_gwif_click(found->get());
}

static const UI_verb label_verb{
    {.name = "label",
     .usage = "NUMBER to PLACE | select | close",
     .help = "Drags the text of a measure's label, picks its measure, or closes it.",
     .more = "label 1 to 40,60,12\nIts dimension line has a handle while a measure dialog is open.",
     .run = use_label}};
