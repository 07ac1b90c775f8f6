// The methods: their names, and which of them a menu offers.
#include <algorithm>
#include <span>

#include "modelaid/look_facts.h"
#include "modelstore/context.h"
#include "spacework/point_methods.h"
#include "src/point/common.h"
#include "src/point/methods.h"
#include "toolshelf/ap.h"

using Methods = std::vector<UI_POINT_base_method_t>;

// Keeps one row of facts for a point method and builds the menus of a point frame from those rows.
// A menu starts from the methods its caller named; when none of them fits, the usual list for that
// place is taken from the offers flags. The result is stored in the frame as parallel lists of
// methods, labels and bitmaps, and menu_option is an index into them. UI_POINT_ask_method turns
// that index back into a method, so the lists have to be filled before it is asked.
static constexpr unsigned everywhere = UI_POINT__in_constructor | UI_POINT__in_block | UI_POINT__in_menu |
                                       UI_POINT__in_edit | UI_POINT__by_name | UI_POINT__embeds | UI_POINT__gives_point;
// The position of a row is the number of its method, so a new row goes where its enumerator
// stands. The two location request numbers are separate series and must not be mixed: By
// Expression is asked for as 14 but answered as 16, while 14 as an answer means Spline Pole. The
// order of rows is also the order in which the usual menus list their methods.
static constexpr UI_POINT__method_s rows[] = {
    {UI_POINT_INFERRED_PT, "PNTInferredType", "Inferred Point", "inferpoint", nullptr, 0, 2, 2, everywhere},
    {UI_POINT_CURSOR_PT, "PNTCursorLocType", "Cursor Location", "cursorlocation", UI_POINT__cursor_pt_option,
     INFER_PT_cursor_locations, 3, 3, everywhere},
    {UI_POINT_EXISTING_PT, "PNTExistingType", "Existing Point", "point", UI_POINT__exist_pt_option,
     INFER_PT_existing_points, 4, 4, everywhere},
    {UI_POINT_END_PT, "PNTEndType", "End Point", "endpoint", UI_POINT__end_pt_option, INFER_PT_end_points, 5, 5,
     everywhere},
    {UI_POINT_CONTROL_PT, "PNTControlType", "Control Point", "controlpoint", UI_POINT__control_pt_option,
     INFER_PT_control_points | INFER_PT_mid_points, 6, 6, everywhere},
    {UI_POINT_INTERSECT_PT, "PNTIntersectionType", "Intersection Point", "intersectionpt",
     UI_POINT__intersect_pt_option, INFER_PT_crossings, 7, 7, everywhere},
    {UI_POINT_CENTER_PT, "PNTCenerType", "Arc/Ellipse/Sphere Center", "arccenter", UI_POINT__center_pt_option,
     INFER_PT_centres, 8, 8, everywhere},
    {UI_POINT_ANGLE_PT, "PNTArcAngleType", "Angle on Arc/Ellipse", "anglepoint", UI_POINT__angle_pt_option, 0, 9, 9,
     everywhere & ~(UI_POINT__in_menu | UI_POINT__embeds)},
    {UI_POINT_QUADRANT_PT, "PNTQuadrandType", "Quadrant Point", "quadrantpoint", UI_POINT__quad_pt_option,
     INFER_PT_quadrants, 10, 10, everywhere},
    {UI_POINT_ON_CURVE_PT, "PNTOnCurveType", "Point on Curve/Edge", "point_infer_near_curve", UI_POINT__on_curve_option,
     INFER_PT_points_on_curves, 11, 11, everywhere},
    {UI_POINT_ON_SURFACE_PT, "PNTOnFaceType", "Point on Face", "pointonsurface", UI_POINT__on_surface_option,
     INFER_PT_points_on_faces, 12, 12, everywhere},
    {UI_POINT_BETWEEN_PT, "PNTBetweenType", "Between Two Points", "point_between_two_points", nullptr, 0, 13, 13,
     UI_POINT__in_constructor | UI_POINT__in_block | UI_POINT__in_edit | UI_POINT__gives_point},
    {UI_POINT_SPLINE_POLE_PT, "PNTPoleType", "Spline Pole", "spline_poles", nullptr, 0, -1, 14,
     UI_POINT__in_constructor | UI_POINT__in_block | UI_POINT__embeds | UI_POINT__gives_point},
    {UI_POINT_SPLINE_DEFPT_PT, "PNTDefType", "Spline Defining Point", "spline_points", nullptr, 0, -1, 15,
     UI_POINT__in_constructor | UI_POINT__in_block | UI_POINT__embeds | UI_POINT__gives_point},
    {UI_POINT_EXPRESSION_PT, "PNTExpType", "By Expression", "expressions_icon", nullptr, 0, 14, 16,
     UI_POINT__in_block | UI_POINT__in_edit | UI_POINT__gives_point},
    {UI_POINT_OFFSET_CSYS_PT, "PNTCsysType", "Point using CSYS coordinates", "csys", UI_POINT__csys_pt_option, 0, 15, 0,
     UI_POINT__by_name | UI_POINT__gives_point},
    {UI_POINT_PROJECT_PT, "PNTProjectedType", "Projected Point", "projectpoint", UI_POINT__project_pt_option, 0, 16, 0,
     UI_POINT__in_edit | UI_POINT__by_name | UI_POINT__gives_point},
    {UI_POINT_DIALOG_PT, "PNTPointDialogType", "Point Constructor", "topointdialog", nullptr,
     INFER_PT_constructor_button, -1, 2, UI_POINT__in_menu | UI_POINT__by_name | UI_POINT__embeds},
    {UI_POINT_FIXED_PT, "PNTFixedType", "Fixed", "constraint_fixed", nullptr, 0, -1, 2,
     UI_POINT__by_name | UI_POINT__embeds},
    {UI_POINT_CONSTRUCTED_PT, "PNTConstructedType", "Constructed", "point_constructed", nullptr, 0, -1, 2,
     UI_POINT__by_name | UI_POINT__embeds},
    {UI_POINT_FIRST_ENABLED_PT, "", "", "", nullptr, 0, -1, 1, 0},  // no method, but a number that is taken
};
// Lookup indexes the table directly by method number, so a row out of place would give one method
// the name and flags of another. The build stops instead. The size test makes sure that the
// numbers below UI_POINT_NUM_MODE_OPTIONS have a row.
static_assert(std::ranges::all_of(rows, [](const auto& row) { return &row == rows + row.method; }) &&
              std::size(rows) >= UI_POINT_NUM_MODE_OPTIONS);

// Takes numbers straight from callers, so both ends of the range are tested before indexing. The
// fallback row is static because a reference to it is returned; its empty strings and zero offers
// let callers use it without a test of their own.
const UI_POINT__method_s& UI_POINT__describe_method(UI_POINT_base_method_t method) {
    static constexpr UI_POINT__method_s none{UI_POINT_NUM_MODE_OPTIONS, "", "", "", nullptr, 0, -1, 2, 0};
    return method >= 0 && method < std::ssize(rows) ? rows[method] : none;
}
// Being inside the table is not enough: the row of UI_POINT_FIRST_ENABLED_PT is there to fill its
// number, has no offers and so counts as no method.
static bool is_method(int number) {
    return UI_POINT__describe_method(static_cast<UI_POINT_base_method_t>(number)).offers;
}
// Searches by the number used in requests, not by the method's own. For instance 13 gives Between
// Two Points, while 0 and 1 stand in no row and give the inferred point.
UI_POINT_base_method_t UI_POINT__find_method_asked_as(int number) {
    const auto found = std::ranges::find(rows, number, &UI_POINT__method_s::asked);
    // The test for negative numbers is needed because -1 marks the rows that can't be asked for: a
    // search for -1 would stop at Spline Pole.
    return number < 0 || found == std::end(rows) ? UI_POINT_INFERRED_PT : found->method;
}

// The returned pointer belongs to this function and stays valid until the program ends; callers
// must not free it. A number that is no method gives an empty string, not null.
const char* UI_POINT_ask_method_name(int method) {
    // The names are localized once, at the first call, in the order of the rows. The vector is
    // deliberately left on the heap, so no destructor at exit can pull the strings away from
    // someone who still holds a pointer.
    static const auto& names = *[] {
        auto* localized = new std::vector<QDS::UString>;
        for (const auto& row : rows) localized->push_back(UI_POINT__localize(row.key, row.name));
        return localized;
    }();
    return is_method(method) ? names[method].c_str() : "";
}

// True for the methods without UI_POINT__embeds, such as Angle on Arc/Ellipse, Between Two Points
// and Projected Point, and also for numbers that name no method.
bool UI_POINT__not_allowed_in_menu(UI_POINT_base_method_t method) {
    return !UI_POINT__offers(method, UI_POINT__embeds);
}

// ---- What the session allows ----
static bool can_project() {
    // The work part is asked at each call, so the answer follows a change of work part; menus
    // built earlier do not.
    const tag_t part = CONTEXT_ask_work_part();
    return AP_is_type(part, AP_mesh) || AP_is_type(part, AP_simulation);
}
// Wider than can_project by one type: a mesh assembly counts as an analysis part here.
bool UI_POINT__is_analysis_part() { return can_project() || AP_is_type(CONTEXT_ask_work_part(), AP_mesh_assembly); }

// Judges a method that a caller named for a dialog. Two methods depend on the session and are
// turned down with a line in the log; entries that give no point, such as Fixed or Constructed,
// are dropped silently at the end. The usual lists do not pass through here, so they cause no log
// lines.
static bool fits_dialog(UI_POINT_base_method_t method) {
    if (method == UI_POINT_OFFSET_CSYS_PT && !LOOK_session_facts().active_sketch) {
        ERROR_lprintf(
            "Don't enable point method UI_POINT_OFFSET_CSYS_PT if your function is not active in the Sketcher\n");
        return false;
    }
    if (method == UI_POINT_PROJECT_PT && !can_project()) {
        ERROR_lprintf("Don't enable point method UI_POINT_PROJECT_PT if part opened is not of FEM type\n");
        return false;
    }
    return UI_POINT__offers(method, UI_POINT__gives_point);
}

// ---- Lists of methods ----
static std::span<const UI_POINT_base_method_t> as_span(const UI_POINT_base_method_t* methods, int count) {
    // A null array or a count of zero or less gives an empty span. Without the test a negative
    // count would turn into a huge unsigned size.
    return {methods, methods && count > 0 ? static_cast<std::size_t>(count) : 0};
}

// Gives the methods whose row has the flag, in table order, without looking at the session. What
// depends on the part or the point is added or erased by the callers.
static Methods offered(UI_POINT__offers_t where) {
    Methods methods;
    for (const auto& row : rows)
        if (row.offers & where) methods.push_back(row.method);
    return methods;
}

// Works on its own copy of the list. Excluding a method that is not in it, or excluding one twice,
// changes nothing.
static Methods without_excluded(Methods methods, const UI_POINT_frame_s& frame) {
    for (const auto excluded : as_span(frame.excluded, frame.num_excluded)) std::erase(methods, excluded);
    return methods;
}

// Keeps the caller's order and also its duplicates. An empty result is meaningful: the callers
// then fall back to the usual list, so naming nothing but unfit methods has the same effect as
// naming none.
static Methods ask_enabled(const UI_POINT_frame_s& frame, const std::function<bool(UI_POINT_base_method_t)>& fits) {
    Methods methods;
    for (const auto method : as_span(frame.methods, frame.num_methods))
        if (is_method(method) && fits(method)) methods.push_back(method);
    // Duplicates are not removed, so a caller that repeats methods can exceed the limit even
    // though the methods themselves are few.
    if (methods.size() > UI_POINT_NUM_MODE_OPTIONS)
        ERROR_internal("ui_point", __LINE__, "Too many menu choices in UI_POINT__configure_menu");
    return methods;
}

// Chooses by where the frame is shown: the constructor's dialog first, then a point block with
// exclusions, then a menu in a host's dialog, which also serves a block without exclusions.
static Methods ask_usual(const UI_POINT_frame_s& frame) {
    if (frame.in_dialog) {
        Methods methods = offered(UI_POINT__in_constructor);
        if (UI_POINT__is_analysis_part()) methods.push_back(UI_POINT_PROJECT_PT);
        return methods;
    }
    if (frame.in_point_block && frame.num_excluded > 0) return without_excluded(offered(UI_POINT__in_block), frame);
    Methods methods = offered(UI_POINT__in_menu);
    if (frame.in_point_block) {
        // The four methods added for a block have no UI_POINT__in_menu flag, so none of them can
        // be in the list already.
        std::erase(methods, UI_POINT_DIALOG_PT);
        methods.insert(methods.end(),
                       {UI_POINT_FIXED_PT, UI_POINT_CONSTRUCTED_PT, UI_POINT_SPLINE_POLE_PT, UI_POINT_SPLINE_DEFPT_PT});
    }
    // A cursor location and a fixed point depend on no object, so an associative point can't use
    // them. This has to follow the insertion above, which is what brings Fixed in.
    if (UI_POINT_requires_associative(frame.point_type)) {
        std::erase(methods, UI_POINT_CURSOR_PT);
        std::erase(methods, UI_POINT_FIXED_PT);
    }
    return methods;
}

// ---- The frame's menu ----
static void fill_menu(UI_POINT_frame_s* frame, Methods methods) {
    // The list goes into the frame first because the row lookup at the end reads it from there.
    frame->menu_methods = std::move(methods);
    frame->object_required = !UI_POINT__allows_cursor(frame);
    frame->menu_labels.clear();
    frame->menu_bitmaps.clear();
    // Labels and bitmaps are pushed in step with the methods, since one row number serves the
    // three lists.
    for (const auto method : frame->menu_methods) {
        frame->menu_labels.push_back(UI_POINT_ask_method_name(method));
        frame->menu_bitmaps.push_back(UI_POINT__describe_method(method).bitmap);
    }
    // When the frame's method is not in the new menu, the lookup gives -1 and menu_option keeps
    // its earlier number.
    if (const int row = UI_POINT_ask_index_of_method(frame, frame->method); row >= 0) frame->menu_option = row;
}

// Can be called again when the frame changes, since fill_menu replaces the earlier lists. The
// second argument is optional: with null the frame is still filled, but no menu options are handed
// out.
void UI_POINT__configure_menu(UI_POINT_frame_s* frame, MT_options_s* menu) {
    UI_POINT__trace("UI_POINT__configure_menu, point frame = %p\n", static_cast<void*>(frame));
    // A method must first be one that may be named for a menu. After that a dialog applies the
    // session's rules, while a host's menu takes what embeds and refuses the Point Constructor
    // entry inside a point block.
    const Methods enabled = ask_enabled(*frame, [frame](UI_POINT_base_method_t method) {
        if (!UI_POINT__offers(method, UI_POINT__by_name)) return false;
        if (frame->in_dialog) return fits_dialog(method);
        return !(method == UI_POINT_DIALOG_PT && frame->in_point_block) && !UI_POINT__not_allowed_in_menu(method);
    });
    fill_menu(frame, enabled.empty() ? ask_usual(*frame) : enabled);
    if (menu) *menu = {frame->menu_labels, frame->menu_bitmaps};
}

// Exclusions apply to the usual list alone; methods that the caller named are taken as they are.
void UI_POINT__configure_block_menu(UI_POINT_frame_s* frame) {
    // Here UI_POINT__by_name is not required, so a block can name methods that a menu can't, such
    // as Between Two Points or By Expression.
    const Methods enabled = ask_enabled(*frame, fits_dialog);
    Methods usual = offered(UI_POINT__in_block);
    // Projected Point is appended before the exclusions are applied, so a caller can still exclude
    // it.
    if (can_project()) usual.push_back(UI_POINT_PROJECT_PT);
    fill_menu(frame, enabled.empty() ? without_excluded(usual, *frame) : enabled);
}

// Reads the method from the chosen row. An empty menu or a row outside it gives the inferred
// point, so the result is usable before any menu has been configured.
UI_POINT_base_method_t UI_POINT_ask_method(UI_POINT_frame_s* frame) {
    const bool has_row = frame->menu_option >= 0 && frame->menu_option < std::ssize(frame->menu_methods);
    return has_row ? frame->menu_methods[frame->menu_option] : UI_POINT_INFERRED_PT;
}
// The inverse of UI_POINT_ask_method for methods in the menu. With duplicates the first row is
// found; -1 means that the menu lacks the method.
int UI_POINT_ask_index_of_method(UI_POINT_frame_s* frame, UI_POINT_base_method_t method) {
    const auto found = std::ranges::find(frame->menu_methods, method);
    return found == frame->menu_methods.end() ? -1 : static_cast<int>(found - frame->menu_methods.begin());
}

void UI_POINT_init_base_methods(const tag_t& point, Methods& methods) {
    // For an offset point the question below concerns its base, so the offset's parameters are
    // looked up first and the base is used where there are any.
    const auto offset = SO_ask_parms<POINT_offset_parms>(point);
    const bool keeps_existing =
        point && UI_POINT__is_analysis_part() && SO_ask_parms<POINT_extract_parms>(offset ? offset->point : point);
    // Replaces whatever the caller's list held. Existing Point then stays only for an extracted
    // point in an analysis part.
    methods = offered(UI_POINT__in_edit);
    if (!keeps_existing) std::erase(methods, UI_POINT_EXISTING_PT);
}
