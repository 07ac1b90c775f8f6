// The methods, and which of them a run offers.
#include <span>

#include "modelstore/context.h"
#include "src/csys/internal.h"
#include "toolshelf/ap.h"
#include "viewkit/dss_temp.h"

using namespace csys;

namespace {
// Decides which construction methods a frame offers, in what order, and which one is current. A
// fixed table supplies the key, name and bitmap of a method. UI_XFORM__configure_menu builds the
// frame's lists from the caller's choice or, when that yields nothing, from the usual menu. The
// lists of methods, names and bitmaps run in parallel and menu_option indexes them, so they must
// be rebuilt together. The functions at the end find, read and change the present method through
// menu_option and options.method.
struct Row {
    Method method;
    const char *key, *name, *bitmap;
};
}  // namespace

// The enumerator's spelling also becomes the localization key: ROW(ZX, ...) yields
// UI_XFORM_METHOD_ZX and the text "UI_XFORM_METHOD_ZX". Renaming an enumerator therefore changes
// the key that is looked up.
#define ROW(method, name, bitmap) \
    { UI_XFORM_METHOD_##method, "UI_XFORM_METHOD_" #method, name, bitmap }
// The order of the rows is the order in which the usual menu shows them.
static constexpr Row full_menu[UI_XFORM_NUM_METHODS] = {
    ROW(Dynamic, "Dynamic", "csys"),
    ROW(Inferred, "Inferred", "infercsys"),
    ROW(OriginXY, "Origin, X-point, Y-point", "csys_threepoints"),
    ROW(XY, "X-axis, Y-axis", "csys_twovectors"),
    ROW(XYOrigin, "X-axis, Y-axis, Origin", "csys_pointyx"),
    ROW(ZXOrigin, "Z-axis, X-axis, Origin", "csys_pointzx"),
    ROW(ZYOrigin, "Z-axis, Y-axis, Origin", "csys_pointzy"),
    ROW(ZX, "Z-axis, X-point", "csys_zaxis_xpoint"),
    ROW(CSYS, "CSYS of Object", "csys_object"),
    ROW(PointCurve, "Point, Perpendicular Curve", "csys_perppoint"),
    ROW(PlaneVector, "Plane and Vector", "csys_planevector"),
    ROW(PlaneXPoint, "Plane, X-axis, Point", "csys_plane_xaxis_proj_point"),
    ROW(PlaneYaxisPoint, "Plane, Y-axis, Point", "csys_plane_yaxis_proj_point"),
    ROW(ThreePlanes, "Three Planes", "csys_threeplanes"),
    ROW(AbsoluteCSYS, "Absolute CSYS", "csys_absolute"),
    ROW(CSYSView, "CSYS of Current View", "csys_view"),
    ROW(OffsetCSYS, "Offset CSYS", "csys_offsetexisting"),
    ROW(PQR, "PQR", "csys_prq"),
    ROW(EulerTaitBryanAngles, "Euler/Tait-Bryan Angles", "csys_euler_tait"),
    ROW(Fixed, "Fixed", "constraint_fixed"),
    ROW(Constructed, "Constructed", "csys_constructed")};
#undef ROW

static constexpr Method simulation_menu[] = {UI_XFORM_METHOD_Dynamic,      UI_XFORM_METHOD_Inferred,
                                             UI_XFORM_METHOD_OriginXY,     UI_XFORM_METHOD_XYOrigin,
                                             UI_XFORM_METHOD_ZXOrigin,     UI_XFORM_METHOD_ZYOrigin,
                                             UI_XFORM_METHOD_CSYS,         UI_XFORM_METHOD_PlaneVector,
                                             UI_XFORM_METHOD_ThreePlanes,  UI_XFORM_METHOD_OffsetCSYS,
                                             UI_XFORM_METHOD_AbsoluteCSYS, UI_XFORM_METHOD_CSYSView,
                                             UI_XFORM_METHOD_PQR,          UI_XFORM_METHOD_EulerTaitBryanAngles};

static bool is_method(int number) { return number >= 0 && number < UI_XFORM_NUM_METHODS; }
// The search result is dereferenced unchecked, so the method must have a row in full_menu. Callers
// pass methods that went through is_method or came from the tables here.
static const Row& ask_row(Method method) { return *std::ranges::find(full_menu, method, &Row::method); }

std::string csys::ask_method_name(Method method) {
    return is_method(method) ? localize(ask_row(method).key, ask_row(method).name) : "";
}

// The index is a row of full_menu, not a position in a frame's own menu, which may be shorter or
// ordered differently.
UI_XFORM_base_method_t UI_XFORM__ask_base_method(int index) {
    if (!ERROR_check(is_method(index), source, "index < UI_XFORM_NUM_METHODS")) return UI_XFORM_METHOD_Inferred;
    return full_menu[index].method;
}

// ---- Building the menu ----
bool csys::is_simulation_part(tag_t part) {
    return AP_is_type(part, AP_mesh) || AP_is_type(part, AP_simulation) || AP_is_type(part, AP_mesh_assembly);
}

// Outside block mode the methods by numbers are withheld, and Dynamic too if the frame asks for
// that. In block mode Fixed and Constructed are withheld, and plane_only also takes away Inferred
// and the methods by numbers.
static bool is_available(const Frame* frame, Method method) {
    const bool by_numbers = is_any_of(method, UI_XFORM_METHOD_PQR, UI_XFORM_METHOD_EulerTaitBryanAngles);
    if (!frame->block_mode) return !by_numbers && !(method == UI_XFORM_METHOD_Dynamic && frame->withhold_dynamic);
    if (is_any_of(method, UI_XFORM_METHOD_Fixed, UI_XFORM_METHOD_Constructed)) return false;
    return !frame->options.plane_only || !(by_numbers || method == UI_XFORM_METHOD_Inferred);
}

// A null pointer or a count of zero or less gives an empty list, so callers can loop without
// checking either.
static std::span<const int> as_list(const int* methods, int count) {
    return {methods, methods && count > 0 ? static_cast<std::size_t>(count) : 0};
}
static bool is_excluded(const Frame* frame, Method method) {
    return std::ranges::count(as_list(frame->options.excluded_methods, frame->options.num_excluded_methods), method);
}

// Appends to menu_methods, so the list must be empty on entry; the caller clears it first.
static void fill_usual_menu(Frame* frame) {
    std::vector<Method>& menu = frame->menu_methods;
    UI_XFORM_options_s& options = frame->options;
    if (is_simulation_part(CONTEXT_ask_work_part())) {
        menu.assign(std::begin(simulation_menu), std::end(simulation_menu));
        // This branch returns before the steps below, so these rows are not filtered and
        // options.method stays as it was.
        if (!frame->block_mode) menu.insert(menu.end(), {UI_XFORM_METHOD_Fixed, UI_XFORM_METHOD_Constructed});
        return;
    }
    for (const Row& row : full_menu)
        if (is_available(frame, row.method)) menu.push_back(row.method);
    // This must come before UI_XFORM__configure_menu looks for options.method among the rows,
    // because the changed method decides which row becomes the present one.
    if (frame->block_mode && options.method == UI_XFORM_METHOD_Inferred && !options.keep_inferred)
        options.method = UI_XFORM_METHOD_Dynamic;
    // Without exclusions the menu keeps the row order of full_menu; the sort below, by enumerator
    // value, is for a shortened menu.
    if (as_list(options.excluded_methods, options.num_excluded_methods).empty()) return;
    std::erase_if(menu, [&](Method method) { return is_excluded(frame, method); });
    std::ranges::sort(menu);
}

void UI_XFORM__configure_menu(UI_XFORM_frame_s* frame) {
    trace("UI_XFORM__configure_menu, xform frame = %p\n", static_cast<void*>(frame));
    frame->menu_methods.clear();
    // The caller's order and any duplicates are kept. The range check comes first because the
    // conversion to Method is meaningful just for valid numbers.
    for (const int method : as_list(frame->options.menu_methods, frame->options.num_menu_methods))
        if (is_method(method) && is_available(frame, Method(method)) && !is_excluded(frame, Method(method)))
            frame->menu_methods.push_back(Method(method));
    if (frame->menu_methods.empty()) fill_usual_menu(frame);

    frame->menu_names.clear();
    frame->menu_bitmaps.clear();
    for (const Method method : frame->menu_methods) {
        // The size before the push is the index of the row about to be added: with two names
        // already present, the third row gives 2. If no row matches, menu_option keeps its earlier
        // value.
        if (method == frame->options.method) frame->menu_option = std::ssize(frame->menu_names);
        frame->menu_names.push_back(ask_method_name(method));
        frame->menu_bitmaps.push_back(ask_row(method).bitmap);
    }
}

// ---- The present method ----
int UI_XFORM_ask_index_of_method(UI_XFORM_frame_s* frame, UI_XFORM_base_method_t method) {
    trace("UI_XFORM_ask_index_of_method -- base method is %d\n", method);
    const auto found = std::ranges::find(frame->menu_methods, method);
    return found == frame->menu_methods.end() ? -1 : static_cast<int>(found - frame->menu_methods.begin());
}

// An empty menu means no restriction yet, so before the menu is configured just the exclusions
// count.
bool UI_XFORM__method_is_enabled(UI_XFORM_frame_s* frame, UI_XFORM_base_method_t method) {
    return (frame->menu_methods.empty() || std::ranges::count(frame->menu_methods, method)) &&
           !is_excluded(frame, method);
}

// The menu row wins over options.method, which serves as the fallback while menu_option lies
// outside the menu.
UI_XFORM_base_method_t UI_XFORM_ask_method(UI_XFORM_frame_s* frame) {
    const bool in_menu = frame->menu_option >= 0 && frame->menu_option < std::ssize(frame->menu_methods);
    return in_menu ? frame->menu_methods[frame->menu_option] : frame->options.method;
}

void UI_XFORM_set_method(UI_XFORM_frame_s* frame, UI_XFORM_base_method_t method) {
    const int index = UI_XFORM_ask_index_of_method(frame, method);
    trace("UI_XFORM_set_method, method = %d, indx = %d\n", method, index);
    // A method that isn't in the menu changes nothing, so menu_option and options.method stay in
    // step.
    if (!ERROR_check(index >= 0, source, "FALSE")) return;
    frame->menu_option = index;
    frame->options.method = method;
}

void UI_XFORM__set_base_mode(UI_XFORM_frame_s* frame, UI_XFORM_base_method_t method) {
    constexpr int row_of_inferred = 1;  // in the usual menus
    trace("UI_XFORM__set_base_mode, new mode is %d\n", method);
    ERROR_check(is_method(method), source, "new_mode < UI_XFORM_NUM_METHODS");
    const int index = UI_XFORM_ask_index_of_method(frame, method);
    // Unlike UI_XFORM_set_method, a method that the menu lacks falls back to Inferred here. Row 1
    // is Inferred in both full_menu and simulation_menu.
    frame->menu_option = index < 0 ? row_of_inferred : index;
    frame->options.method = index < 0 ? UI_XFORM_METHOD_Inferred : method;
    frame->point_prompt.clear();
    frame->vector_prompt.clear();
    frame->show_prompts = true;
    frame->temp_group_label = DSS_TEMP_new_label();
}
