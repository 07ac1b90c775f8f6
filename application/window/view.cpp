// Turning and zooming the work view, or the one that is named, and choosing the window to work in.
#include "viewkit/view.h"

#include "application/window/graphics.h"
#include "application/window/sentence.h"
#include "modelstore/part_enter.h"
#include "sheetwork/dwg.h"
#include "viewkit/layout.h"
#include "viewkit/visual_options.h"
#include "widgetry/menus/view_popup.h"
#include "widgetry/windows/layui.h"

// Carries out three verbs: turning or redrawing a view, scaling it, and going to another graphics
// window. For "view", the typed words pick a Choice from a table built anew for the root part. The
// Choice gets the remaining words as a Sentence and ends it before it acts, so a leftover word is
// refused while nothing has changed yet. "zoom" reads a factor and a place from its own Sentence
// and finds its view by the same read_view. "window" works with window numbers and may change the
// root part before it activates the window.
static tag_t need_work_view() {
    const tag_t view = DSS_VIEW_ask_work_view();
    if (!view) throw UI_refused("No part is displayed.");
    return view;
}
// Ends the sentence. Of a drawing, the sheet is meant and not its members.
static tag_t read_view(Sentence& sentence) {
    // The view has to be taken before the sentence is ended, as end() refuses what still stands
    // there.
    const std::optional<tag_t> named = sentence.take_view();
    sentence.end();
    if (named && VIEW_is_drafting_member(*named)) throw UI_refused("A view on a sheet stays as it is.");
    if (named) return *named;
    // Without a name, a drawing gives the first view of its layout, and a model layout gives its
    // work view.
    return DSS_LYT_is_drawing() ? DSS_LYT_ask_views().front() : need_work_view();
}

// Takes nothing but the orientation from the model view, which itself stays unchanged. The view's
// other settings are read and written back as they were, and the fit comes last because what fills
// the view depends on the new direction.
static void turn_like(tag_t model, tag_t view) {
    if (!VIEW_is_modeling_type(view)) throw UI_refused("A drawing can't be turned; \"view model\" leaves it.");
    DSS_view_s as = DSS_VIEW_ask(view);
    as.axes = DSS_VIEW_ask_3x3(model);
    DSS_VIEW_change(view, as);
    DSS_VIEW_fit(view);
    if (const std::string name = OM_ask_user_name(model); TAG_ask<VIEW_view>(model)->has_own_layers)
        UI_print(name + " has layers of its own; \"layout " + name + "\" shows it with them.");
}

static void switch_names() {
    VISOPT_options_s& options = VISOPT_options();
    // Both options get the opposite of names_shown, so they agree afterwards even if they differed
    // before: false and true become true and true.
    options.names_shown = options.names_by_object = !options.names_shown;
    UI_print(options.names_shown ? "Edit Object Display chooses which objects show their names."
                                 : "No names are shown.");
}

// Both refusals come before the sheet is displayed, so a refused command leaves the window as it
// was.
static void show_sheet(tag_t sheet) {
    const int window = DISPLAY_ask_device_for_layout(DISPLAY_ask_current_layout());
    const int holder = DISPLAY_ask_device_for_layout(DWG_ask_layout(sheet));
    const std::string number = std::to_string(holder);
    if (DSS_DVC_is_window_in_dialog(window))
        throw UI_refused("This window shows its dialog's view only; \"window 1\" goes to the main one.");
    // A sheet that no window holds gives the unknown device and may be shown here, and so may one
    // that this window holds already.
    if (holder != DSS_DVC_UNKNOWN_DEVICE && holder != window)
        throw UI_refused("Window " + number + " shows it already; \"window " + number + "\" goes there.");
    DWG_display_drawing(sheet);
}

using Choice = std::function<void(Sentence& rest)>;
// Wraps an action on a view. The view is read when the choice runs and not while the table is
// built, so the same wrapper serves "view fit" and "view fit in Top".
static Choice in_view(std::function<void(tag_t view)> act) {
    return [act = std::move(act)](Sentence& rest) { act(read_view(rest)); };
}
// For actions that concern no single view: "view model in Top" is refused before act runs.
static Choice in_window(std::function<void()> act) {
    return [act = std::move(act)](Sentence& rest) {
        rest.end();
        act();
    };
}
static Choice draw_as(VIEW_display_mode_e mode) {
    return in_view([mode](tag_t view) { UIPOPUP_choose_rendering_style(view, mode); });
}

// Built for each call, since views and sheets come, go and get new names. The fixed words stand
// beside the names of the part's own views and sheets.
static UI_names<Choice> name_views() {
    const tag_t part = CONTEXT_ask_root_part();
    UI_names<Choice> names("view", "\"help view\" tells what there is.");
    names.add("fit", in_view(DSS_VIEW_fit));
    names.add("model", in_window(DWG_display_model));
    names.add("shaded", draw_as(VIEW_shaded));
    names.add("partly shaded", draw_as(VIEW_partly_shaded));
    names.add("wireframe", draw_as(VIEW_wireframe));
    names.add("face analysis", draw_as(VIEW_face_analysis));
    names.add("names", in_window(switch_names));
    // The lambdas copy the tag, because the loop variable is gone by the time that a choice is
    // called.
    for (const tag_t model : VIEW_ask_modeling_views_in_part(part))
        names.add(OM_ask_user_name(model), in_view([model](tag_t view) { turn_like(model, view); }), 1);
    for (const tag_t sheet : DWG_ask_drawings(part))
        names.add(OM_ask_user_name(sheet), in_window([sheet] { show_sheet(sheet); }), 2);
    return names;
}

static void view(const UI_dialogs&, const UI_words& words) {
    if (words.empty()) return list_graphics();
    // Called for its refusal alone: without a displayed part, the command stops before the table
    // asks that part for views and sheets.
    need_work_view();
    const auto [choice, length] = name_views().take(words);
    // The sentence keeps a reference to its words, so they need a variable that lives as long as
    // it does; a temporary would be gone before the choice reads it.
    const UI_words rest = words.rest(length);
    Sentence sentence(rest);
    choice(sentence);
}

// The order of the words is fixed: factor, place, view. "zoom 2 at 10,0,0 in Top" doubles the
// scale of Top and moves its centre to 10,0,0; without "at", the centre stays.
static void zoom(const UI_dialogs&, const UI_words& words) {
    Sentence sentence(words);
    const double factor = sentence.number();
    const std::optional<Place> place = sentence.take("at") ? std::optional(sentence.place()) : std::nullopt;
    const tag_t view = read_view(sentence);
    // Stands before the view is asked, so the factor multiplies the scale that this call leaves.
    DSS_VIEW_keep_fitted({view}, true);  // as pictures show it
    DSS_view_s as = DSS_VIEW_ask(view);
    if (place) as.centre = place->point;
    as.scale *= factor;
    // The limits hold for the product and not for the factor: at a scale of 0.5, a factor of 4
    // asks for 2.
    if (!DSS_VIEW_change(view, as)) throw UI_refused("The scale must stay between a millionth and a million.");
}

// ---- Windows ----
static std::string describe(int window) {
    // One line for the list, with a star at the active window. Window 1 without title and views,
    // when active, gives "  1 empty *".
    const std::string title = LAYUI_ask_title(window);
    std::vector<tag_t> views = DSS_LYT_ask_list_of_views(DSS_DVC_ask_layout_for_device(window));
    return "  " + std::to_string(window) + (title.empty() ? "" : " [" + title + "]") + " " +
           (views.empty() ? "empty" : list_names(views)) + (window == DSS_DVC_GetActiveWindow() ? " *" : "");
}

// One loop serves both uses: it fills the table of numbers, and prints the windows when no number
// was typed.
static void window(const UI_dialogs& dialogs, const UI_words& words) {
    UI_names<int> numbers("window", "\"window\" lists them.");
    for (const int one : DSS_DVC_GetWindows()) {
        numbers.add(std::to_string(one), one);
        if (words.empty()) UI_print(describe(one));
    }
    if (words.empty()) return;
    const int chosen = numbers.find(words);
    // A window without a part, or one that shows the root part already, needs no change of part,
    // so it can be chosen while a dialog is open.
    if (const tag_t part = DSS_DVC_ask_part_for_device(chosen); part && part != CONTEXT_ask_root_part()) {
        UI_need_no_dialog(dialogs);
        PART_enter(part, [&] { CONTEXT_set_root_part(part); });
    }
    // Has to come last. A change of the root part makes FollowDisplayedPart activate the main
    // window, which would take the user away from the chosen one if this ran first.
    LAYUI_activate_graphics_window(chosen);
}

static const UI_verb verbs[] = {
    UI_verb{{.name = "view",
             .usage = "[VIEW | SHEET | fit | model] [in VIEW]",
             .help = "Turns the view; alone, it lists what dialogs have drawn beside the model.",
             .more =
                 "The views are top, front, right, back, bottom, left, isometric and trimetric. The layers that are\n"
                 "shown stay the same; \"layout back\" shows that view with its own.\n"
                 "\"view fit\" makes everything fit. The name of a sheet shows it, \"view model\" leaves it.\n"
                 "Sheets show bodies and free curves, but no points, sketches or datums.\n"
                 "Of several views beside each other \"view top in Right#1\" turns that one.\n"
                 "It is drawn shaded, partly shaded or wireframe; \"view names\" switches object names on and off.\n"
                 "\"view face analysis\" shades the faces for which Edit Object Display has switched that on, from\n"
                 "blue where they look up along Z over green where they are upright to red.",
             .run = view,
             .offers = [](const UI_dialogs&) { return name_views().all(); }}},
    UI_verb{{.name = "zoom",
             .usage = "FACTOR [at PLACE] [in VIEW]",
             .help = "Makes things look larger or smaller, and brings a place to the middle.",
             .run = zoom}},
    UI_verb{{.name = "window",
             .usage = "[NUMBER]",
             .help = "Goes to a graphics window; alone, it lists them with their views.",
             .run = window}}};
