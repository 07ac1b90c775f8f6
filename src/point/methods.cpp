// The methods: their names, and which of them a menu offers.
#include <algorithm>
#include <span>

#include "modelaid/look_facts.h"
#include "modelstore/context.h"
#include "spacework/point_methods.h"
#include "src/point/common.h"
#include "toolshelf/ap.h"

using Methods = std::vector<UI_POINT_base_method_t>;

static constexpr struct {
    const char *key, *name, *bitmap;
} descriptions[UI_POINT_NUM_MODE_OPTIONS] = {{"PNTInferredType", "Inferred Point", "inferpoint"},
                                             {"PNTCursorLocType", "Cursor Location", "cursorlocation"},
                                             {"PNTExistingType", "Existing Point", "point"},
                                             {"PNTEndType", "End Point", "endpoint"},
                                             {"PNTControlType", "Control Point", "controlpoint"},
                                             {"PNTIntersectionType", "Intersection Point", "intersectionpt"},
                                             {"PNTCenerType", "Arc/Ellipse/Sphere Center", "arccenter"},
                                             {"PNTArcAngleType", "Angle on Arc/Ellipse", "anglepoint"},
                                             {"PNTQuadrandType", "Quadrant Point", "quadrantpoint"},
                                             {"PNTOnCurveType", "Point on Curve/Edge", "point_infer_near_curve"},
                                             {"PNTOnFaceType", "Point on Face", "pointonsurface"},
                                             {"PNTBetweenType", "Between Two Points", "point_between_two_points"},
                                             {"PNTPoleType", "Spline Pole", "spline_poles"},
                                             {"PNTDefType", "Spline Defining Point", "spline_points"},
                                             {"PNTExpType", "By Expression", "expressions_icon"},
                                             {"PNTCsysType", "Point using CSYS coordinates", "csys"},
                                             {"PNTProjectedType", "Projected Point", "projectpoint"},
                                             {"PNTPointDialogType", "Point Constructor", "topointdialog"},
                                             {"PNTFixedType", "Fixed", "constraint_fixed"},
                                             {"PNTConstructedType", "Constructed", "point_constructed"}};

static bool is_method(int number) { return number >= 0 && number < UI_POINT_NUM_MODE_OPTIONS; }

const char* UI_POINT_ask_method_name(int method) {
    static const auto& names = *[] {
        auto* localized = new std::vector<QDS::UString>;
        for (const auto& description : descriptions)
            localized->push_back(UI_POINT__localize(description.key, description.name));
        return localized;
    }();
    return is_method(method) ? names[method].c_str() : "";
}

bool UI_POINT__not_allowed_in_menu(UI_POINT_base_method_t method) {
    return method == UI_POINT_ANGLE_PT || method == UI_POINT_BETWEEN_PT ||
           (method >= UI_POINT_EXPRESSION_PT && method <= UI_POINT_PROJECT_PT);
}

// ---- What the session allows ----
static bool can_project() {
    const tag_t part = CONTEXT_ask_work_part();
    return AP_is_type(part, AP_mesh) || AP_is_type(part, AP_simulation);
}
bool UI_POINT__is_analysis_part() { return can_project() || AP_is_type(CONTEXT_ask_work_part(), AP_mesh_assembly); }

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
    return method <= UI_POINT_PROJECT_PT;
}

// ---- Lists of methods ----
static std::span<const UI_POINT_base_method_t> as_span(const UI_POINT_base_method_t* methods, int count) {
    return {methods, methods && count > 0 ? static_cast<std::size_t>(count) : 0};
}

static Methods all_up_to(UI_POINT_base_method_t last) {
    Methods methods;
    for (int method = 0; method <= last; ++method) methods.push_back(static_cast<UI_POINT_base_method_t>(method));
    return methods;
}

static Methods without_excluded(Methods methods, const UI_POINT_frame_s& frame) {
    for (const auto excluded : as_span(frame.excluded, frame.num_excluded)) std::erase(methods, excluded);
    return methods;
}

static Methods ask_enabled(const UI_POINT_frame_s& frame, const std::function<bool(UI_POINT_base_method_t)>& fits) {
    Methods methods;
    for (const auto method : as_span(frame.methods, frame.num_methods))
        if (is_method(method) && fits(method)) methods.push_back(method);
    if (methods.size() > UI_POINT_NUM_MODE_OPTIONS)
        ERROR_internal("ui_point", __LINE__, "Too many menu choices in UI_POINT__configure_menu");
    return methods;
}

static Methods ask_usual(const UI_POINT_frame_s& frame) {
    if (frame.in_dialog) {
        Methods methods = all_up_to(UI_POINT_SPLINE_DEFPT_PT);
        if (UI_POINT__is_analysis_part()) methods.push_back(UI_POINT_PROJECT_PT);
        return methods;
    }
    if (frame.in_point_block && frame.num_excluded > 0)
        return without_excluded(all_up_to(UI_POINT_EXPRESSION_PT), frame);
    Methods methods = all_up_to(UI_POINT_ON_SURFACE_PT);
    std::erase(methods, UI_POINT_ANGLE_PT);
    if (frame.in_point_block)
        methods.insert(methods.end(),
                       {UI_POINT_FIXED_PT, UI_POINT_CONSTRUCTED_PT, UI_POINT_SPLINE_POLE_PT, UI_POINT_SPLINE_DEFPT_PT});
    else
        methods.push_back(UI_POINT_DIALOG_PT);
    if (UI_POINT_requires_associative(frame.point_type)) {
        std::erase(methods, UI_POINT_CURSOR_PT);
        std::erase(methods, UI_POINT_FIXED_PT);
    }
    return methods;
}

// ---- The frame's menu ----
static void fill_menu(UI_POINT_frame_s* frame, Methods methods) {
    frame->menu_methods = std::move(methods);
    frame->object_required = !UI_POINT__allows_cursor(frame);
    frame->menu_labels.clear();
    frame->menu_bitmaps.clear();
    for (const auto method : frame->menu_methods) {
        frame->menu_labels.push_back(UI_POINT_ask_method_name(method));
        frame->menu_bitmaps.push_back(descriptions[method].bitmap);
    }
    if (const int row = UI_POINT_ask_index_of_method(frame, frame->method); row >= 0) frame->menu_option = row;
}

void UI_POINT__configure_menu(UI_POINT_frame_s* frame, MT_options_s* menu) {
    UI_POINT__trace("UI_POINT__configure_menu, point frame = %p\n", static_cast<void*>(frame));
    const Methods enabled = ask_enabled(*frame, [frame](UI_POINT_base_method_t method) {
        if (method >= UI_POINT_BETWEEN_PT && method <= UI_POINT_EXPRESSION_PT) return false;
        if (frame->in_dialog) return fits_dialog(method);
        return !(method == UI_POINT_DIALOG_PT && frame->in_point_block) && !UI_POINT__not_allowed_in_menu(method);
    });
    fill_menu(frame, enabled.empty() ? ask_usual(*frame) : enabled);
    if (menu) *menu = {frame->menu_labels, frame->menu_bitmaps};
}

void UI_POINT__configure_block_menu(UI_POINT_frame_s* frame) {
    const Methods enabled = ask_enabled(*frame, fits_dialog);
    Methods usual = all_up_to(UI_POINT_EXPRESSION_PT);
    if (can_project()) usual.push_back(UI_POINT_PROJECT_PT);
    fill_menu(frame, enabled.empty() ? without_excluded(usual, *frame) : enabled);
}

UI_POINT_base_method_t UI_POINT_ask_method(UI_POINT_frame_s* frame) {
    const bool has_row = frame->menu_option >= 0 && frame->menu_option < std::ssize(frame->menu_methods);
    return has_row ? frame->menu_methods[frame->menu_option] : UI_POINT_INFERRED_PT;
}
int UI_POINT_ask_index_of_method(UI_POINT_frame_s* frame, UI_POINT_base_method_t method) {
    const auto found = std::ranges::find(frame->menu_methods, method);
    return found == frame->menu_methods.end() ? -1 : static_cast<int>(found - frame->menu_methods.begin());
}

void UI_POINT_init_base_methods(const tag_t& point, Methods& methods) {
    const auto offset = SO_ask_parms<POINT_offset_parms>(point);
    const bool keeps_existing =
        point && UI_POINT__is_analysis_part() && SO_ask_parms<POINT_extract_parms>(offset ? offset->point : point);
    methods = all_up_to(UI_POINT_BETWEEN_PT);
    methods.insert(methods.end(), {UI_POINT_EXPRESSION_PT, UI_POINT_PROJECT_PT});
    if (!keeps_existing) std::erase(methods, UI_POINT_EXISTING_PT);
}
