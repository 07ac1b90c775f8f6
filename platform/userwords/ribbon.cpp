/*
 * Points at a ribbon control, and at a value in it, by the user's words, and leaves it again when
 * another step makes that necessary. PointAt finds the control by the longest name that the words
 * begin with and hands the remaining words to the point_at for its type. A listener, called before
 * each step, compares the verb and its words with the control now pointed at.
 */
#include "userwords/ribbon.h"

#include <set>

#include "corebase/quote.h"
#include "userwords/names.h"
#include "userwords/steps.h"
#include "widgetry/dialogs/mt_color.h"
#include "widgetry/dialogs/ui_items.h"
#include "widgetry/menus/ribbon_tools.h"

namespace QDS::UITools::RibbonUI {

static void point_at(ComboBox& list, const UI_words& words) {
    UI_names<int> items("choice", "\"show\" prints what there is.");
    for (const UI_choice& choice : UI_choices_of(list.GetItem())) items.add(choice.text, choice.row);
    // Without words the list is pointed at no item, which isn't a refusal.
    list.PointAt(words.empty() ? ComboBox::no_item : items.find(words));
}

static void point_at(IntegerSlider& slider, const UI_words& words) {
    const double least = slider.GetItem().scale->minimum, most = slider.GetItem().scale->maximum;
    int position = 0;
    // Both ends of the scale belong to the range.
    if (!MT_write(&position, words.all()) || position < least || position > most)
        throw UI_refused("It is a whole number from " + UI_write_number(least) + " to " + UI_write_number(most) + ".");
    slider.PointAt(position);
}

static void point_at(ObjectColorTool& colors, const UI_words& words) {
    colors.PointAt(words.empty() ? ObjectColorTool::no_color : MT_need_color(words.all()));
}

// False means that the words name no control in reach. Once one is named, an insensitive control,
// an unfit value or a type without preview is a refusal instead.
bool PointAt(const UI_words& words) {
    UI_names<Action*> names("control");
    for (Action* control : AskControlsInReach()) names.add(UI_name_of(control->GetItem()), control);
    const auto found = names.match(words);
    if (!found) return false;
    Action* control = found->thing;
    const UI_words value = words.rest(found->length);
    if (!control->GetItem().sensitive) throw UI_refused(STR_quote(control->GetTitle()) + " can't be used now.");
    if (auto* list = dynamic_cast<ComboBox*>(control))
        point_at(*list, value);
    else if (auto* slider = dynamic_cast<IntegerSlider*>(control))
        point_at(*slider, value);
    else if (auto* colors = dynamic_cast<ObjectColorTool*>(control))
        point_at(*colors, value);
    else
        throw UI_refused(STR_quote(control->GetTitle()) + " has no preview.");
    return true;
}

static void before_step(const std::string& verb, const UI_words& words) {
    static const std::set<std::string> looking{"show", "picture", "help"}, working{"hover", "set", "slide"};
    const Action* control = AskPointedAt();
    if (!control || looking.contains(verb)) return;
    // With "width" pointed at, "set width 5" keeps it so, while "set height 5" or a verb in
    // neither set leaves it first.
    if (!working.contains(verb) || !words.match(UI_name_of(control->GetItem()))) LeavePointedAt();
}
// It is there for its initializer, which registers before_step at startup; the value isn't read.
[[maybe_unused]] static const int listener = UI_before_step().add(before_step);

}  // namespace QDS::UITools::RibbonUI
