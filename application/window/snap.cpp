// The snap toolbar, which a dialog shows while it asks for a point.
#include "userwords/names.h"
#include "userwords/user.h"
#include "widgetry/gestures/git_side.h"
#include "widgetry/gestures/git_snap.h"

// Lets the user list and turn the switches of the snap toolbar that is up at the moment. A call
// looks the toolbar up afresh, builds a table of names from the bits that this toolbar has, and
// finds the typed words in it; the bit found then goes back to the toolbar. No state is kept
// between calls. The verb's offers come from the same table, so they agree with what can be typed.
static constexpr struct {
    const char* name;
    int bit;
} switches[] = {{"ends", INFER_PT_end_points},
                {"middles", INFER_PT_mid_points},
                {"control points", INFER_PT_control_points},
                {"crossings", INFER_PT_crossings},
                {"centres", INFER_PT_centres},
                {"quadrants", INFER_PT_quadrants},
                {"points", INFER_PT_existing_points},
                {"curves", INFER_PT_points_on_curves},
                {"faces", INFER_PT_points_on_faces},
                {"poles", INFER_PT_poles},
                {"defining points", INFER_PT_defining_points},
                {"grids", INFER_PT_grid_points}};
static constexpr const char* button = "constructor";

// Null both when nobody receives a selection and when the receiver shows no toolbar, so callers
// test one pointer.
static QDUI_selection_s* find_toolbar() {
    QDUI_selection_s* selection = GIT_ask_receiver_of({}).selection;
    return selection && selection->snap_toolbar_shown ? selection : nullptr;
}

// A null selection gives an empty table, which the offers rely on while no toolbar is shown. The
// bits in snap_switches tell which switches exist; whether they are on stands in snap_methods.
static UI_names<int> name_controls(const QDUI_selection_s* selection) {
    UI_names<int> names("snap", "\"snap\" lists those that the toolbar has.");
    for (const auto& [name, bit] : switches)
        if (selection && selection->snap_switches & bit) names.add(name, bit);
    if (selection && selection->snap_client.button && selection->snap_switches & INFER_PT_constructor_button)
        names.add(button, INFER_PT_constructor_button);
    return names;
}

// Two passes put the switches that are on before those that are off, and a group without members
// prints no line. With ends and centres on and middles off, this prints "On: ends, centres." and
// then "Off: middles."
static void list(const QDUI_selection_s& selection) {
    for (const bool on : {true, false}) {
        std::string names;
        for (const auto& [name, bit] : switches)
            if (selection.snap_switches & bit && bool(selection.snap_methods & bit) == on)
                names += (names.empty() ? "" : ", ") + std::string(name);
        if (!names.empty()) UI_print((on ? "On: " : "Off: ") + names + ".");
    }
    if (name_controls(&selection).match(UI_words(button)))
        UI_print("\"snap constructor\" opens the point constructor.");
}

static void snap(const UI_dialogs&, const UI_words& words) {
    QDUI_selection_s* selection = find_toolbar();
    if (!selection) throw UI_refused("There is no snap toolbar now; dialogs show it while they infer a point.");
    if (words.empty()) return list(*selection);
    // The length counts the words of the name: "control points off" gives 2, so the state is read
    // from "off".
    const auto [bit, length] = name_controls(selection).take(words);
    // The button has no state, so it is pressed before one is asked for.
    if (bit == INFER_PT_constructor_button) return void(GIT_press_snap_button(selection));
    const std::string state = UI_fold(words.after(length));
    if (state != "on" && state != "off") throw UI_refused("Is that snap to be on or off?");
    GIT_turn_snap_switch(selection, bit, state == "on");
}

static const UI_verb verb{{.name = "snap",
                           .usage = "[KIND on|off | constructor]",
                           .help = "Lists or turns the switches of the snap toolbar, or presses its button.",
                           .more = "snap centres off\nsnap constructor",
                           .run = snap,
                           .offers = [](const UI_dialogs&) { return name_controls(find_toolbar()).all(); }}};
