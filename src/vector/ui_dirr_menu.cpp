// The methods: which of them a menu offers, and what each asks of the user.
#include <algorithm>
#include <span>

#include "corebase/l10n.h"
#include "qdutilsint/point/ui_point.h"
#include "src/vector/ui_dirr_private.h"
#include "widgetry/dialogs/cue.h"

using Frame = UI_DIRR_frame_s;
using Method = UI_DIRR_base_method_t;

namespace {
// What is shown for one method. The label and the prompts are stored untranslated and pass through
// nat110 where they are displayed; prompt_with_plane stays null where a plane makes no difference
// to the wording.
struct Texts {
    const char *label, *icon, *prompt;
    const char* prompt_with_plane = nullptr;
};
}  // namespace

// Indexed directly by the method's value, so the rows must keep the order of the
// UI_DIRR_base_method_t enumerators. A row too few at the end would still compile and leave null
// pointers behind for that method.
static const Texts texts[UI_DIRR_NUM_MENU_OPTIONS] = {
    {"Inferred Vector", "infervector", "Select objects to infer vector"},
    {"Two Points", "vector_two_points", "Select object to infer point"},
    {"At Angle to XC", "vectoratangle", "Enter angle of vector"},
    {"Curve/Axis Vector", "vector_along_curve", "Select edge, curve, or datum axis to infer vector"},
    {"On Curve Vector", "vector_on_curve", "Select curve at point for tangent vector"},
    {"Face/Plane Normal", "vector_face_normal", "Select face or datum plane for normal vector"},
    {"Plane Normal", "normaltodatumplane", "Select datum plane for normal vector"},
    {"Datum Axis", "alongdatumaxis", "Select datum axis for vector"},
    {"XC-axis", "vector_xc", "Use XC-axis as vector"},
    {"YC-axis", "vector_yc", "Use YC-axis as vector"},
    {"ZC-axis", "vector_zc", "Use ZC-axis as vector"},
    {"-XC-axis", "vector_xc_negative", "Use -XC-axis as vector"},
    {"-YC-axis", "vector_yc_negative", "Use -YC-axis as vector"},
    {"-ZC-axis", "vector_zc_negative", "Use -ZC-axis as vector"},
    {"View Direction", "vector_view", "Use view normal as vector", "Use specified plane Z-axis as vector"},
    {"On Surface Vector", "reversenormal", "Select surface for vector"},
    {"By Coefficients", "direction_by_coefficients", "Enter values to define vector"},
    {"By Expression", "expressions_icon", "Use vector expression to define vector"},
    {"View Horizontal", "vector_view_horizontal", "Use view X-axis as vector", "Use specified plane X-axis as vector"},
    {"View Vertical", "vector_view_vertical", "Use view Y-axis as vector", "Use specified plane Y-axis as vector"},
    {"##33Fixed", "fixed_axis_direction", "A fixed vector is specified. Change the type to specify a new vector."},
    {"Constructed", "vector_constructed",
     "A constructed vector is specified. Use the vector dialog to edit the vector."},
    {"Vector Constructor", "vector_to_dialog", ""}};

static bool is_method(int number) { return number >= 0 && number < UI_DIRR_NUM_MENU_OPTIONS; }
static bool is_among(Method method, std::initializer_list<Method> methods) {
    return std::ranges::count(methods, method);
}
static std::span<const Method> list(const Method* methods, int count) {
    // A null pointer or a count of zero or less gives an empty span, so loops over the host's
    // lists need no checks of their own.
    return {methods, methods && count > 0 ? static_cast<std::size_t>(count) : 0};
}

const char* UI_DIRR_ask_method_name(Method method) {
    // The label comes back untranslated, and a number outside the table gives an empty string
    // instead of a read past its end.
    return ERROR_check(is_method(method), UI_DIRR__source, "i < UI_DIRR_NUM_MENU_OPTIONS") ? texts[method].label : "";
}

Method UI_DIRR__ask_base_method(int subitem_index) {
    const bool known =
        ERROR_check(is_method(subitem_index), UI_DIRR__source, "subitem_index < UI_DIRR_NUM_MENU_OPTIONS");
    // The range test comes before the cast, so an index that names no method turns into
    // UI_DIRR_INFERRED.
    return known ? static_cast<Method>(subitem_index) : UI_DIRR_INFERRED;
}

Method UI_DIRR__ask_base_mapped_method(int code) {
    // The position in this table is the code: 0 gives the curve or axis method, 6 gives XC and 13
    // gives the angle. A code outside 0 to 16 falls back to entry 0, which is UI_DIRR_CURVE_AXIS
    // and not UI_DIRR_INFERRED.
    static constexpr Method methods[] = {
        UI_DIRR_CURVE_AXIS,   UI_DIRR_TWO_POINTS, UI_DIRR_ON_CURVE, UI_DIRR_INFERRED, UI_DIRR_INFERRED,
        UI_DIRR_INFERRED,     UI_DIRR_XC,         UI_DIRR_NEG_XC,   UI_DIRR_YC,       UI_DIRR_NEG_YC,
        UI_DIRR_ZC,           UI_DIRR_NEG_ZC,     UI_DIRR_INFERRED, UI_DIRR_AT_ANGLE, UI_DIRR_FACE_NORMAL,
        UI_DIRR_PLANE_NORMAL, UI_DIRR_DATUM_AXIS};
    return methods[code >= 0 && code < std::ssize(methods) ? code : 0];
}

// ---- What a menu offers ----
static bool UI_DIRR__not_allowed_in_menu(Method method, UI_DIRR_toolkit_mode_t mode) {
    // Depends on the toolkit mode alone, so the answer holds for the frame's whole menu whatever
    // its state. Coefficients and expressions need the dialog, the constructor needs the menu, and
    // a method that no line names is allowed in all modes. UI_DIRR_set_method also uses this to
    // tell a method that the mode bars from one that is unexpectedly absent.
    if (is_among(method, {UI_DIRR_BY_COEFFICIENTS, UI_DIRR_BY_EXPRESSION})) return mode != UI_DIRR_TOOLKIT_DIALOG;
    if (method == UI_DIRR_AT_ANGLE) return mode == UI_DIRR_TOOLKIT_BLOCK;
    if (method == UI_DIRR_VECTOR_CONSTRUCTOR) return mode != UI_DIRR_TOOLKIT_MENU;
    if (is_among(method, {UI_DIRR_VIEW_DIRECTION, UI_DIRR_FIXED})) return mode == UI_DIRR_TOOLKIT_MENU;
    return is_among(method, {UI_DIRR_VIEW_HORIZONTAL, UI_DIRR_VIEW_VERTICAL, UI_DIRR_CONSTRUCTED}) &&
           mode != UI_DIRR_TOOLKIT_BLOCK;
}

static bool UI_DIRR__type_not_allowed_in_current_state(const Frame* frame, Method method) {
    // Depends on state that can change after the menu was built, which is why
    // UI_DIRR__hide_unused_types asks it again for rows that already exist. A direction across the
    // plane is of no use when only planar ones are wanted, and the view's horizontal and vertical
    // need a plane in use.
    if (is_among(method, {UI_DIRR_ZC, UI_DIRR_NEG_ZC, UI_DIRR_VIEW_DIRECTION})) return frame->options.planar_only;
    if (is_among(method, {UI_DIRR_VIEW_HORIZONTAL, UI_DIRR_VIEW_VERTICAL})) return !frame->use_plane;
    return is_among(method, {UI_DIRR_FACE_NORMAL, UI_DIRR_PLANE_NORMAL, UI_DIRR_DATUM_AXIS}) &&
           UI_DIRR__makes_axis(frame);
}

static Method ask_row_method(Method method) {  // three share the row of another
    if (method == UI_DIRR_DATUM_AXIS) return UI_DIRR_CURVE_AXIS;
    // The methods mapped here get no row of their own: UI_DIRR__method_hidden drops any method
    // whose row method differs from itself. UI_DIRR_PLANE_NORMAL, for instance, is found in the
    // row of UI_DIRR_FACE_NORMAL.
    return is_among(method, {UI_DIRR_PLANE_NORMAL, UI_DIRR_ON_SURFACE}) ? UI_DIRR_FACE_NORMAL : method;
}

static bool UI_DIRR__method_hidden(const Frame* frame, Method method) {
    if (UI_DIRR__not_allowed_in_menu(method, frame->toolkit_mode) || ask_row_method(method) != method) return true;
    // In block mode the state does not keep a method out of the list, and UI_DIRR_FIXED stays even
    // while no fixed vector is available. UI_DIRR__hide_unused_types can still hide such a row
    // later without renumbering the others.
    if (frame->toolkit_mode == UI_DIRR_TOOLKIT_BLOCK) return false;
    return UI_DIRR__type_not_allowed_in_current_state(frame, method) ||
           (method == UI_DIRR_FIXED && !frame->fixed_available);
}

static std::vector<Method> choose_methods(const Frame* frame) {
    std::vector<Method> menu;
    for (const Method method : list(frame->options.methods, frame->options.num_methods))
        if (is_method(method) && !UI_DIRR__method_hidden(frame, method)) menu.push_back(method);
    // Reached when the host gave no list and also when nothing in its list may be shown. The menu
    // is then filled with all methods that are not hidden, in the order of their values.
    if (menu.empty()) {
        for (int method = 0; method < UI_DIRR_NUM_MENU_OPTIONS; ++method)
            if (!UI_DIRR__method_hidden(frame, Method{method})) menu.push_back(Method{method});
    } else if (frame->toolkit_mode != UI_DIRR_TOOLKIT_MENU && frame->fixed_available &&
               !std::ranges::count(menu, UI_DIRR_FIXED)) {
        // A host's list that lacks the fixed method gets it appended while a fixed vector is
        // available. The default list above needs no such step, since it has already considered
        // every method.
        menu.push_back(UI_DIRR_FIXED);
    }
    return menu;
}

void UI_DIRR__configure_menu(Frame* frame, MT_options_s* menu_options) {
    UI_DIRR__trace("UI_DIRR__configure_menu, vector frame = %p\n", static_cast<void*>(frame));
    // A reference, so the exclusions below edit the frame's own list and not a copy.
    std::vector<Method>& menu = frame->menu_methods = choose_methods(frame);
    // Asked before the exclusions are applied, so a menu from which two points was excluded still
    // gets its point frame.
    const bool needs_points = std::ranges::count(menu, UI_DIRR_TWO_POINTS);
    if (const auto excluded = list(frame->options.excluded, frame->options.num_excluded); !excluded.empty()) {
        for (const Method method : excluded) std::erase(menu, method);
        // Exclusions also put the menu in the order of the method values and drop duplicates. A
        // host's list of ZC, XC, XC with YC excluded becomes XC, ZC; without any exclusion the
        // host's order and repeats would stay.
        std::ranges::sort(menu);
        menu.erase(std::unique(menu.begin(), menu.end()), menu.end());
    }

    // The labels, the icons and menu_methods run in parallel, so a row number is valid for all
    // three. They are rebuilt together for that reason.
    frame->menu_labels.clear();
    frame->menu_icons.clear();
    for (const Method method : menu) {
        // The number of labels so far is the row about to be added: for the third row it is 2. If
        // the current method is not in the menu, menu_option keeps its earlier value.
        if (method == frame->options.method) frame->menu_option = static_cast<int>(frame->menu_labels.size());
        frame->menu_labels.push_back(nat110(texts[method].label));
        frame->menu_icons.push_back(texts[method].icon);
    }
    if (menu_options) *menu_options = {frame->menu_labels, frame->menu_icons};
    // In dialog mode the point frame is left until UI_DIRR__two_points_option first needs it.
    if (needs_points && frame->toolkit_mode != UI_DIRR_TOOLKIT_DIALOG) UI_DIRR__prepare_point_frame(frame);
}

// ---- Rows ----
static int find_row(const Frame* frame, Method method) {  // or -1
    const auto found = std::ranges::find(frame->menu_methods, method);
    return found == frame->menu_methods.end() ? -1 : static_cast<int>(found - frame->menu_methods.begin());
}

int UI_DIRR_ask_index_of_method(const Frame* frame, Method method) {
    // A method without a row gives 0, which a caller can't tell from the first row.
    return std::max(find_row(frame, ask_row_method(method)), 0);
}

Method UI_DIRR_ask_method(const Frame* frame) {
    UI_DIRR__trace("UI_DIRR_ask_method\n");
    // menu_option is a row and not a method. When it lies outside the menu, as it must when the
    // menu is empty, the method in the options answers instead.
    const bool in_menu = frame->menu_option >= 0 && frame->menu_option < std::ssize(frame->menu_methods);
    return in_menu ? frame->menu_methods[frame->menu_option] : frame->options.method;
}

void UI_DIRR_set_method(Frame* frame, Method method) {
    const int found = find_row(frame, method), row = std::max(found, 0);
    const bool own_dialog = frame->toolkit_mode == UI_DIRR_TOOLKIT_DIALOG;
    // A method without a row is accepted only outside the dialog, and only if the toolkit mode
    // bars it; row 0 is then chosen. Any other absence is reported and leaves the frame as it was.
    if (ERROR_check(found >= 0 || (!own_dialog && UI_DIRR__not_allowed_in_menu(method, frame->toolkit_mode)),
                    UI_DIRR__source, "FALSE")) {
        if (frame->dialog_data && frame->menu_index >= 0 && !own_dialog)
            mtSetItemValue(frame->dialog_data, frame->menu_index, &row);
        frame->menu_option = row;
        // Read back through the row, so after a fallback the options hold what row 0 stands for.
        // Setting UI_DIRR_AT_ANGLE in block mode on a menu that begins with the inferred method
        // stores UI_DIRR_INFERRED.
        frame->options.method = UI_DIRR_ask_method(frame);
    }
    UI_DIRR__trace("UI_DIRR_set_method, method = %d, indx = %d\n", method, row);
}

void UI_DIRR_set_menu_options(DLG_cb_data_s* dialog, const Method* methods, int num_methods, Frame* frame) {
    UI_DIRR__trace("UI_DIRR_set_menu_options\n");
    if (!ERROR_check(num_methods >= 0, UI_DIRR__source, "num_methods >= 0")) return;
    // Walks the methods the host configured, not the rows. Without such a list nothing changes,
    // and an empty new list hides every row that belongs to a configured method. The options keep
    // their list, so a later call can show the rows again.
    for (const Method method : list(frame->options.methods, frame->options.num_methods))
        if (const int row = find_row(frame, method); row >= 0)
            MT_change_opt_menu_visibility(dialog, frame->menu_index, row,
                                          std::ranges::count(list(methods, num_methods), method));
}

static void UI_DIRR__hide_unused_types(DLG_cb_data_s* dialog, const Frame* frame) {
    // Rows are hidden in place and menu_methods is left alone, so the row numbers held in
    // menu_option stay right. The counter has to advance for hidden rows too.
    for (int row = 0; const Method method : frame->menu_methods)
        MT_change_opt_menu_visibility(dialog, frame->menu_index, row++,
                                      !UI_DIRR__type_not_allowed_in_current_state(frame, method));
}

void UI_DIRR_change_type(DLG_cb_data_s* dialog, Frame* frame, UI_DIRR_type_t type) {
    UI_DIRR__trace("UI_DIRR_change_type\n");
    // Stored before the rows are judged, because the judging reads the frame.
    frame->options.type = type;
    if (dialog && frame->toolkit_mode != UI_DIRR_TOOLKIT_DIALOG) UI_DIRR__hide_unused_types(dialog, frame);
}

// ---- The user chooses a row ----
const char* UI_DIRR_ask_callback_name() { return "UI_DIRR_option_menu_cb"; }

static void run_subdialog(Frame* frame, Method method) {
    // The callbacks of the point constructor cast their client data back to a frame, so it must be
    // this one before a dialog opens.
    if (frame->point_frame) UI_POINT_set_client_data(frame->point_frame, frame);
    int response = 0;
    // The angle dialog works on the whole frame, the constructor on its options alone. The
    // response is not looked at: the callback runs with whatever vector came back.
    frame->vector =
        method == UI_DIRR_AT_ANGLE ? UI_DIRR_create(frame, &response) : UI_DIRR_construct(&frame->options, &response);
    UI_DIRR__invoke_vector_callback(frame);
}

int UI_DIRR_option_menu_cb(DLG_cb_data_s* dialog, Frame* frame, QDUI_value_cb_s* value) {
    // Lives until the function ends, so it spans every return below.
    const UI_DIRR_inside inside(frame);
    UI_DIRR__dump_frame(frame);
    frame->dialog_data = dialog;
    // Must come before UI_DIRR_ask_method, which derives the method from this row.
    frame->menu_option = value->integer;
    mtSetItemValue(dialog, frame->menu_index, nullptr);
    // Without a vector callback the choice of the row is recorded and nothing is started.
    if (!frame->vector_cb) return 0;

    const Method method = UI_DIRR_ask_method(frame);
    if (is_among(method, {UI_DIRR_AT_ANGLE, UI_DIRR_VECTOR_CONSTRUCTOR})) {
        // Point picking has to stop before another dialog takes over or the event loop ends. If
        // the host has not asked for subdialogs to be launched here, ending the loop hands the
        // choice back to whoever runs it.
        UI_DIRR__end_point_selection(frame);
        if (frame->options.launch_subdialogs)
            run_subdialog(frame, method);
        else
            mtEndEventLoop(dialog, frame->menu_index);
        return 0;
    }
    UI_DIRR_erase_temp_display(frame);
    // The old vector's display and data go first, so that the new method starts from a reset
    // frame.
    UI_DIRR__reinitialize_data(frame, true);
    UI_DIRR__set_base_mode(frame, method);
    // Adds the host's selection options to those already set instead of replacing them.
    if (frame->selection) frame->selection->options |= frame->options.selection_options;
    return 0;
}

// ---- Prompts ----
static const char* ask_prompt(const Frame* frame, Method method) {
    if (!is_method(method)) return "";
    const bool with_plane = frame->use_plane && frame->plane_xform;
    // With a plane and its transform, View Direction asks for the plane's Z-axis. XC-axis has no
    // such wording and keeps its ordinary prompt.
    return with_plane && texts[method].prompt_with_plane ? texts[method].prompt_with_plane : texts[method].prompt;
}

void UI_DIRR__set_prompt(Frame* frame, Method method) {
    const char* prompt = nat110(ask_prompt(frame, method));
    // The cue is kept in the frame even when it isn't displayed here, as in dialog mode or with
    // no_cue set. A host's prompt is combined with the method's own.
    frame->cue = frame->options.prompt.empty() ? prompt : qdUIbuildCue(frame->options.prompt, prompt);
    if (frame->dialog_data && !frame->options.no_cue && frame->toolkit_mode != UI_DIRR_TOOLKIT_DIALOG)
        mtPromptArea(frame->cue);
}

void UI_DIRR__update_cue(Frame* frame) {
    if (UI_DIRR_ask_method(frame) == UI_DIRR_INFERRED) UI_DIRR__set_prompt(frame, UI_DIRR_INFERRED);
}
