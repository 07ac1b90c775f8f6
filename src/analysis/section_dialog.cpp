#include "src/analysis/section_dialog.h"

#include <algorithm>
#include <cmath>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/tags_of.h"
#include "modelstore/context.h"
#include "modelstore/update.h"
#include "navpanel/partnav_relations.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/services/edited_list.h"
#include "scriptrec/jam.h"
#include "shapeaid/face_picks.h"
#include "shapeaid/named_planes.h"
#include "shapeaid/show_through.h"
#include "shapeaid/smrt_sld.h"
#include "shapeaid/unit_label.h"
#include "shapeops/ao_draw.h"
#include "src/analysis/section_handles.h"
#include "src/analysis/section_outline.h"
#include "src/analysis/section_picks.h"
#include "undoledger/undo.h"
#include "viewkit/dss_attr.h"
#include "widgetry/dyn_pop.h"
#include "widgetry/frame.h"
#include "widgetry/interlocks.h"
#include "widgetry/pscm.h"
#include "widgetry/uifw.h"

using namespace QDS;
using namespace ModlAOUI;
using namespace SectionGrid;

namespace {

struct Remembered {  // from one run to the next
    Parms parms = [] {
        Parms parms = make_defaults(parallel);
        parms.shows_combs = true;
        return parms;
    }();
    bool has_plane = false;  // else the next analysis has one that fits its targets
    bool highlights = true;
    bool is_micro = false;
    int micro_step = 0;
    tag_t last = NULL_TAG;  // made by a run that may be gone on with
};
const MT_rows micro_steps{"0.5", "0.2", "0.1", "0.01", "0.001", "0.0001", "0.00001"};

Remembered& remembered() {
    static auto& settings = *new Remembered;
    return settings;
}

class SectionDialog {
public:
    SectionDialog(bool is_embedded, bool reuses_last);
    SectionDialog(const SectionDialog&) = delete;
    ~SectionDialog();
    int run();

private:
    // ---- Items, in groups ----
    MT_items items();
    void add_methods(MT_items* items);
    void add_planes(MT_items* items);
    void add_grid_spacing(MT_items* items, int direction);
    void add_family_spacing(MT_items* items, int family);
    void add_anchor(MT_items* items);
    void add_display(MT_items* items);
    MT_on on_change(void (SectionDialog::*act)()) {
        return {MT_CHANGED, [=, this](auto*, auto*) { (this->*act)(); }};
    }
    MT_on on_change(void (SectionDialog::*act)(int), int index) {
        return {MT_CHANGED, [=, this](auto*, auto*) { (this->*act)(index); }};
    }

    // ---- What the user does ----
    void start(DLG_cb_data_s* dialog);
    void take_targets();
    void take_curves();
    void end_curve_picking();
    void choose_method(int method);
    void choose_type();
    void choose_plane();
    void choose_projection();
    void reset();
    void lock_interval(int direction);
    void choose_spacing(int family);
    void place_anchor();
    void slide();
    void slide_to_typed();
    void follow_handles(const Parms& parms);
    DYN_POP_manager_list_s* make_anchor_menu(tag_t handle);
    void align_to_faces();
    void show_curvature();
    void show_radius();
    void scale_automatically();
    void highlight();
    void create_curves();
    bool finish();
    void apply();

    // ---- The analysis ----
    AO* analysis() const { return TAG_ask<AO>(m_analysis); }
    tag_t find_existing();
    void take_analysis(tag_t object);
    void make_analysis(const std::vector<tag_t>& targets);
    void fit();
    void change();  // what the items hold goes to the analysis
    void show();
    SectionGround ask_ground() const;
    double ask_drag_scale(int modifier) const;
    void show_handles();

    Method method() const { return method_of(m_parms); }
    bool is_one_family() const { return m_parms.grid_type == along_one_axis; }
    bool has_slider() const { return method() == across_curve || is_one_family(); }
    bool has_count(int direction) const;
    bool has_interval(int direction) const;
    std::string name_direction_of_grid(int direction) const;

    const bool m_is_embedded, m_reuses_last;
    std::optional<UNDO_change> m_change;  // since the last Apply
    bool m_has_applied = false;
    DLG_cb_data_s* m_dialog = nullptr;
    std::optional<SectionOutline> m_outline;
    std::optional<SectionHandles> m_handles;  // they would take the outline's gestures, so they are made after it
    Method m_handled = method_count;          // whose handles these are

    tag_t m_analysis = NULL_TAG;
    Parms m_parms = remembered().parms;
    bool m_fits_targets = !remembered().has_plane;  // until the user places the plane
    Parms m_methods[method_count];                  // as the user left each of them
    bool m_is_fitted[method_count] = {};

    // ---- What items show beside that ----
    QDUI_selection_s m_targets, m_curves;
    bool m_picks_curves = false, m_highlights = remembered().highlights;
    bool m_is_micro = remembered().is_micro;  // drags are shortened
    int m_micro_step = remembered().micro_step;
    bool m_is_method[method_count] = {};
    int m_types[method_count] = {}, m_plane = 0, m_projection = 0;
    Math::Point3 m_anchor;  // in work coordinates
    double m_position = 0;
    SMRT_SLD_s m_slider;
};

constexpr const char* title = "Section Analysis";
constexpr const char* cue = "Select faces, facet bodies, or section analysis object";

// ---- A run ----
SectionDialog::SectionDialog(bool is_embedded, bool reuses_last)
    : m_is_embedded(is_embedded), m_reuses_last(reuses_last) {
    for (int i = 0; i < method_count; ++i) m_methods[i] = make_defaults(static_cast<Method>(i));
    constexpr int several = GIT_GCB_CLASS_LIKE_SELECTION;
    m_targets.mask = m_curves.mask = several;
    m_targets.scope = m_curves.scope = SEL_SCOPE_WORK_PART;
    m_targets.filter = UI_filter_for_faces({{RM_facet_body}, {RM_analysis, AO_grid}, {RM_analysis, AO_old_section}});
    m_targets.filter_procedure = UI_unpick_faces;
    m_targets.callback = [this](auto*, auto*) { take_targets(); };
    m_targets.popup_callback = [this](const SEL_selected_object_s& handle) { return make_anchor_menu(handle.tag); };
    m_curves.filter = filter_for_profile();
    m_curves.callback = [this](auto*, auto*) { take_curves(); };
}

SectionDialog::~SectionDialog() {
    SEL_free_list(&m_targets.selected);
    SEL_free_list(&m_curves.selected);
}

int SectionDialog::run() {
    const UNDO_button_lock lock;
    const HELP_context help("SHP_surf_section_analysis");
    std::optional<QDUI_special> special;
    if (!m_is_embedded) special.emplace();
    if (!m_reuses_last) remembered().last = NULL_TAG;
    m_change.emplace("MSAO_ui_undo_mark", UNDO_hidden);
    const int response = mtDialogExtended(nat110(cue), nat110(title), items());
    m_dialog = nullptr;
    m_handles.reset();
    m_outline.reset();
    if (response == MT_OK) m_change->keep();
    m_change.reset();
    PSCM_remove_all_objects(-1);
    DSS_ATTR_set_show_through_by_entity_type(RM_analysis, AO_grid, AO_ask_show_through_state());
    return m_has_applied ? MT_OK : response;
}

void SectionDialog::start(DLG_cb_data_s* dialog) {
    m_dialog = dialog;
    SMRT_SLD_init(&m_slider, dialog, MT_find_item(dialog, &m_position), MT_find_item(dialog, &m_slider.on_scale),
                  &m_position, {-100, 100}, SMRT_SLD_no_limits);
    if (const tag_t existing = find_existing()) return take_analysis(existing);
    SEL_inherit_persistent_list(&m_targets);
    std::vector<const SEL_list_s*> lists{ask_edit_list()};
    if (*ask_extra_list_flag()) lists.push_back(ask_extra_edit_list());
    for (const SEL_list_s* list : lists)
        for (SEL_selected_object_s object : *list)
            if (SEL_ask_refusal(&m_targets, &object).empty()) SEL_add_to_list(&m_targets.selected, &object);
    take_targets();
}

bool SectionDialog::finish() {
    if (!analysis()) return true;
    if (method() == across_curve && !AO_is_profile(OM_tags_of(analysis()->GetGuides()))) {
        mtErrorDialog(nat110(title), {nat110("Select Curves or Edges")});
        return false;
    }
    PN_refresh_for_objects({m_analysis});
    JAM_log_failure(UPDATE_do_update());
    remembered().parms = m_parms;
    remembered().has_plane = true;
    remembered().highlights = m_highlights;
    remembered().is_micro = m_is_micro;
    remembered().micro_step = m_micro_step;
    if (m_reuses_last) remembered().last = m_analysis;
    return true;
}

void SectionDialog::apply() {
    if (!analysis() || !finish()) return;
    m_has_applied = true;
    m_change->keep();
    m_change.emplace("MSAO_ui_undo_mark", UNDO_hidden);
    if (m_is_embedded) return;
    m_analysis = NULL_TAG;
    m_fits_targets = false;
    m_picks_curves = false;
    SEL_free_list(&m_targets.selected);
    SEL_free_list(&m_curves.selected);
    show();
}

// ---- The analysis ----
bool is_sections(tag_t object) {
    const auto* analysis = PART_ask_shown<AO>(object);
    return analysis && (analysis->GetKind() == AO_grid || analysis->GetKind() == AO_old_section);
}

tag_t SectionDialog::find_existing() {
    if (m_reuses_last && TAG_ask<AO>(remembered().last)) return remembered().last;
    for (const SEL_list_s* list :
         std::initializer_list<const SEL_list_s*>{ask_edit_list(), &SEL_ask_persistent_context()->selected})
        for (const SEL_selected_object_s& entry : *list)
            if (is_sections(entry.tag)) return entry.tag;
    return NULL_TAG;
}

void SectionDialog::take_analysis(tag_t object) {
    AO* taken = PART_ask_shown<AO>(object);
    if (taken->GetKind() == AO_old_section) {
        AO* former = taken;
        taken = MSAOFactory::from_ssao(former);
        if (!taken) return;
        UPDATE_log_entity_to_delete(former->tag());
        JAM_log_failure(UPDATE_do_update());
    }
    m_analysis = taken->tag();
    m_parms = taken->GetParms<Parms>();
    m_fits_targets = false;
    m_is_fitted[method()] = true;
    m_picks_curves = false;
    select(taken->GetTargets(), m_highlights, &m_targets);
    select(taken->GetGuides(), false, &m_curves);
    show();
}

void SectionDialog::make_analysis(const std::vector<tag_t>& targets) {
    // The remembered planes go through these targets' middle, unless their interval tells where they stand.
    if (!m_fits_targets && method() == parallel && m_parms.by_number[ask_family(m_parms)]) {
        Plane middle;
        MSAO_calc_plane_n_size(true, targets, &middle);
        put_anchor(middle.origin, &m_parms);
    }
    AO* made = MSAOFactory::from_struct(targets, m_parms);
    if (!made) return;
    m_analysis = made->tag();
    // A remembered grid may miss what is picked now.
    if (!m_fits_targets && method() != across_curve) m_fits_targets = AO_ask_sections(*made).empty();
    if (m_fits_targets) fit();
    made->SetParms(m_parms);
    if (m_parms.scale <= 0) scale_automatically();
}

void SectionDialog::fit() {
    fit_to_targets(SEL_ask_tags_in_list(&m_targets.selected), &m_parms);
    m_is_fitted[method()] = true;
}

void SectionDialog::change() {
    for (int& count : m_parms.counts) count = std::clamp(count, 0, 200);
    m_parms.density = std::clamp(m_parms.density, 10, 400);
    if (AO* changed = analysis()) changed->SetParms(m_parms);
    show();
}

void SectionDialog::scale_automatically() {
    const AO* scaled = analysis();
    if (!scaled) return;
    AO_needles_s needles;
    needles.density = m_parms.density;
    const double scale = AO_suggest_scale(AO_ask_sections(*scaled), needles);
    if (scale > 0) m_parms.scale = scale;
    change();
}

// ---- What is shown ----
void SectionDialog::show() {
    if (!m_dialog) return;
    for (int i = 0; i < method_count; ++i) m_is_method[i] = i == method();
    m_types[method()] = m_parms.grid_type % 10;
    const int family = ask_family(m_parms);
    m_plane = UI_name_plane(is_one_family() ? ask_axis(m_parms.plane, family) : ask_normal(m_parms.plane));
    if (is_one_family() && m_plane <= UI_z_plane) m_plane = family;
    m_projection = m_parms.grid_type == across_curve_itself ? 5 : m_parms.grid_type - across_curve_itself - 1;
    m_anchor = to_work_coordinates(ask_anchor(m_parms));
    for (double* coordinate : {&m_anchor.x, &m_anchor.y, &m_anchor.z}) *coordinate = rounded(*coordinate);

    SMRT_SLD_range_s range{0, 100};
    if (method() == across_curve) {
        m_position = m_parms.anchor.u;
    } else if (is_one_family()) {
        const Math::Vector3 axis = ask_axis(m_parms.plane, family);
        m_position = rounded(VEC3_dot(ask_anchor(m_parms) - Math::Point3(), axis));
        Plane unused;
        const MSAO_size_s size = MSAO_calc_plane_n_size(true, SEL_ask_tags_in_list(&m_targets.selected), &unused);
        const double along[] = {axis.x, axis.y, axis.z};
        range = {};
        for (int i = 0; i < 3; ++i) {
            range.low += std::min(along[i] * size.lower[i], along[i] * size.upper[i]);
            range.high += std::max(along[i] * size.lower[i], along[i] * size.upper[i]);
        }
        if (m_targets.selected.empty()) range = {-100, 100};
    }
    MT_show_values(m_dialog);
    SMRT_SLD_set_allowedRange(&m_slider, range);

    const bool can_end = analysis() && !m_picks_curves;
    mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON, can_end);
    mtChangeNavButtonSensitivity(m_dialog, MT_APPLY_BUTTON, can_end);

    show_handles();
}

SectionGround SectionDialog::ask_ground() const {
    if (method() == across_curve) {
        const auto profile = AO_ask_profile(*analysis());
        return profile ? SectionGround::profile(*profile) : SectionGround();
    }
    return method() == isoparametric ? SectionGround::face(m_targets.selected.front().tag)
                                     : SectionGround::plane(m_parms);
}

double SectionDialog::ask_drag_scale(int modifier) const {
    double scale = 1;
    if (m_is_micro || modifier == GIT_shift) MT_write(&scale, micro_steps[m_micro_step]);
    return scale;
}

void SectionDialog::show_handles() {
    if (!analysis() || m_handled != method()) {
        m_handles.reset();
        m_outline.reset();
    }
    m_handled = method();
    if (!analysis()) return;
    const auto owner = [this](auto let_others_go) {
        return SectionHandlesOwner{[this](const Parms& parms) { follow_handles(parms); },
                                   [this](int modifier) { return ask_drag_scale(modifier); }, let_others_go};
    };
    if (m_outline)
        m_outline->show(m_parms, ask_ground());
    else if (method() != parallel)
        m_outline.emplace(m_dialog, m_parms, ask_ground(), owner([this] {
                              if (m_handles) m_handles->show(m_parms);
                          }));
    if (m_handles)
        m_handles->show(m_parms);
    else if (method() != isoparametric && method() != across_curve)
        m_handles.emplace(m_dialog, m_parms, owner([this] {
                              if (m_outline) m_outline->let_go();
                          }));
}

// ---- Picks ----
void SectionDialog::take_targets() {
    for (const SEL_selected_object_s& object : m_targets.selected)
        if (is_sections(object.tag)) return take_analysis(object.tag);
    UI_replace_by_faces(&m_targets.selected);
    const std::vector<tag_t> targets = SEL_ask_tags_in_list(&m_targets.selected);
    if (!m_highlights) SEL_unhighlight_list(&m_targets.selected);
    if (targets.empty() && analysis()) {
        UPDATE_log_entity_to_delete(std::exchange(m_analysis, NULL_TAG));
        JAM_log_failure(UPDATE_do_update());
    } else if (analysis()) {
        analysis()->SetTargets(targets);
        if (m_fits_targets) fit();
    } else if (!targets.empty()) {
        make_analysis(targets);
    }
    change();
}

void SectionDialog::take_curves() {
    if (AO* changed = analysis()) changed->SetGuides(SEL_ask_tags_in_list(&m_curves.selected));
    show();
}

void SectionDialog::end_curve_picking() {
    if (!m_picks_curves && m_curves.selected.size() > 1 && !AO_is_profile(SEL_ask_tags_in_list(&m_curves.selected))) {
        mtErrorDialog(nat110(title), {nat110("Unable to create single profile from selected curves.")});
        m_picks_curves = true;
    }
    (m_picks_curves ? SEL_highlight_list : SEL_unhighlight_list)(&m_curves.selected);
    highlight();
    show();
}

void SectionDialog::highlight() {
    (m_highlights && !m_picks_curves ? SEL_highlight_list : SEL_unhighlight_list)(&m_targets.selected);
}

// ---- Methods and types ----
void SectionDialog::choose_method(int chosen) {
    copy_grid(m_parms, &m_methods[method()]);
    copy_grid(m_methods[chosen], &m_parms);
    if (analysis() && !m_is_fitted[chosen]) fit();
    if (std::exchange(m_picks_curves, false)) end_curve_picking();
    change();
}

void SectionDialog::choose_type() {
    m_parms.grid_type = 10 * method() + m_types[method()];
    if (method() == parallel)
        for (int i = 0; i < 3; ++i) m_parms.families[i] = i == 0;
    if (method() == parallel || method() == quadrilateral)
        for (double& interval : m_parms.intervals)
            if (interval >= 1) interval = std::trunc(interval);
    keep_type(opposite_the_first, &m_parms);
    change();
}

void SectionDialog::reset() {
    copy_grid(make_defaults(method()), &m_parms);
    m_fits_targets = true;
    if (analysis()) fit();
    change();
}

// ---- The plane ----
void SectionDialog::choose_plane() {
    if (is_one_family() && m_plane <= UI_z_plane) {
        for (int i = 0; i < 3; ++i) m_parms.families[i] = i == m_plane;
        return change();
    }
    const auto chosen = UI_ask_named_plane(m_plane);
    if (!chosen) return show();
    m_fits_targets = false;
    const auto& [x, y, normal] = chosen->axes;
    if (method() == parallel) {
        // The family that stands for the normal's work axis is the one that stays on.
        const int named = UI_name_plane(normal), family = m_plane == UI_view_plane ? 1 : std::min(named, 2);
        for (int i = 0; i < 3; ++i) m_parms.families[i] = i == family;
        const Math::Point3 through = m_plane == UI_view_plane ? ask_anchor(m_parms) : chosen->origin;
        m_parms.plane = {through,
                         family == 0   ? normal
                         : family == 1 ? y
                                       : x,
                         family == 0   ? x
                         : family == 1 ? normal
                                       : y};
        m_parms.anchor = {};
    } else {  // the outline stays before the targets
        const Math::Vector3 way = chosen->origin - m_parms.plane.origin;
        const double distance = m_plane == UI_general_plane ? VEC3_dot(way, normal) : 0;
        m_parms.plane = {m_parms.plane.origin + distance * normal, x, y};
    }
    change();
}

void SectionDialog::choose_projection() {
    constexpr int across_curve_entry = 5;
    if (m_projection != across_curve_entry) {
        const auto chosen = UI_ask_named_plane(m_projection);
        if (!chosen) return show();
        m_parms.plane = {chosen->origin, chosen->axes.x, chosen->axes.y};
    }
    m_parms.grid_type =
        m_projection == across_curve_entry ? across_curve_itself : across_curve_itself + 1 + m_projection;
    change();
}

void SectionDialog::place_anchor() {
    put_anchor(from_work_coordinates(m_anchor), &m_parms);
    m_fits_targets = false;
    change();
}

void SectionDialog::slide_to_typed() {
    SMRT_SLD_update_from_numeric(&m_slider);
    slide();
}
void SectionDialog::slide() {
    SMRT_SLD_update_from_slider(&m_slider);
    if (method() == across_curve) {
        m_parms.anchor.u = std::clamp(m_position, 0., 100.);
    } else {
        const Math::Vector3 axis = ask_axis(m_parms.plane, ask_family(m_parms));
        const Math::Point3 anchor = ask_anchor(m_parms);
        put_anchor(anchor + (m_position - VEC3_dot(anchor - Math::Point3(), axis)) * axis, &m_parms);
        m_fits_targets = false;
    }
    change();
}

void SectionDialog::follow_handles(const Parms& parms) {
    m_parms = parms;
    m_fits_targets = false;
    change();
}

DYN_POP_manager_list_s* SectionDialog::make_anchor_menu(tag_t handle) {
    const bool is_on_plane = m_handles && m_handles->is_anchor(handle);
    const bool has_corners = method() == quadrilateral || method() == triangular || method() == isoparametric;
    if (!is_on_plane && !(m_outline && m_outline->is_anchor(handle) && has_corners)) return nullptr;
    DYN_POP_manager_list_s* menu = DYN_POP_init_list();
    if (is_on_plane)
        DYN_POP_add_item(menu, {.label = "Allign Surface Normal", .callback = [this](int) { align_to_faces(); }});
    if (!has_corners) return menu;
    if (is_on_plane) DYN_POP_add_item(menu, {.kind = DYN_POP_separator});
    const char* const locations[] = {"Center", "Vertex 1", "Vertex 2", "Vertex 3", "Vertex 4"};
    for (int location = 1; location <= 1 + ask_corner_count(m_parms); ++location)
        DYN_POP_add_item(menu, {.flags = location == m_parms.anchor_location ? DYN_POP_checked : DYN_POP_unchecked,
                                .id = location,
                                .label = locations[location - 1],
                                .callback = [this](int chosen) {
                                    tie_anchor(chosen, &m_parms);
                                    change();
                                }});
    return menu;
}

void SectionDialog::align_to_faces() {
    Math::Vector3 normal;
    for (const RM_entity* face : analysis()->GetTargets())
        if (const auto spot = Zelt::project(face->GetShape(), Math::to_zelt(m_parms.plane.origin)))
            normal = normal + Math::to_vector(spot->normal);
    if (!VEC3_unitize(normal)) return;
    turn_to(normal, &m_parms);
    m_fits_targets = false;
    change();
}

// ---- Spacing ----
bool SectionDialog::has_count(int direction) const {
    constexpr int only_u = 31, only_v = 32;
    if (method() == across_curve) return direction == 0;
    return m_parms.grid_type != (direction ? only_u : only_v);
}
bool SectionDialog::has_interval(int direction) const {  // else the outline's form decides
    constexpr int arbitrary = 0, square = 3, arbitrary_arc = 20;
    if (method() == triangular || m_parms.grid_type == arbitrary || m_parms.grid_type == square) return false;
    if (method() == circular && m_parms.grid_type != arbitrary_arc && direction == 0) return false;
    return has_count(direction);
}
std::string SectionDialog::name_direction_of_grid(int direction) const {
    const bool has_parameters = method() == isoparametric || method() == across_curve;
    if (method() == circular) return direction ? "Radius" : "Angle";
    return has_parameters ? direction ? "V" : "U" : direction ? "V" : "H";
}

void SectionDialog::lock_interval(int direction) {
    m_parms.locked[direction] = true;
    change();
}
void SectionDialog::choose_spacing(int family) {
    m_parms.locked[family] = !m_parms.by_number[family];
    change();
}

// ---- Display ----
void SectionDialog::show_curvature() {
    if (m_parms.shows_curvature) m_parms.shows_radius = false;
    change();
}
void SectionDialog::show_radius() {
    if (m_parms.shows_radius) m_parms.shows_curvature = false;
    change();
}

void SectionDialog::create_curves() {
    AO_create_section_curves(*analysis());
    JAM_log_failure(UPDATE_do_update());
}

// ---- Items ----
MT_item_s with_bitmap(MT_item_s item, const char* bitmap) {
    item.bitmap = bitmap;
    return item;
}
MT_item_s with_range(MT_item_s item, const MT_spin_options_s& spin) {
    item.spin = spin;
    return item;
}
constexpr MT_spin_options_s spacing_range{0, 200, 1};

void SectionDialog::add_methods(MT_items* items) {
    static constexpr struct {
        Method method;
        const char *label, *bitmap;
    } methods[] = {{parallel, "Parallel Planes", "plane_center"},
                   {isoparametric, "Isoparametric Grid", "grid_u_constant"},
                   {across_curve, "Perpendicular To Curve", "planes_thru_curve"},
                   {quadrilateral, "Quadrilateral Grid", "square_large"},
                   {triangular, "Triangular Grid", "triangleup"},
                   {circular, "Circular Grid", "circularity"}};
    items->push_back({MT_FRAME, "Section Method"});
    for (const auto& [method, label, bitmap] : methods)
        items->push_back(with_bitmap(
            {MT_TOGGLE, label, &m_is_method[method], on_change(&SectionDialog::choose_method, method)}, bitmap));
    items->push_back({MT_FRAME_END});

    static const std::pair<Method, MT_rows> types[] = {
        {parallel, {"XYZ Planes", "Parallel Plane"}},
        {quadrilateral, {"Arbitrary", "##04Parallel", "Rectangle", "##18Square"}},
        {triangular, {"Arbitrary", "Isosceles", "Equilateral", "##06Right Angle"}},
        {circular, {"Arbitrary", "Half Circle", "Quarter Circle", "Full Circle"}},
        {isoparametric, {"U & V", "U", "V"}}};
    for (const auto& [method, rows] : types)
        items->push_back({MT_OPTION_MENU, "##299Type", &m_types[method], rows, on_change(&SectionDialog::choose_type),
                          MT_shown_if([=, this, its = method] { return this->method() == its; })});
    items->push_back(
        with_bitmap({MT_TOGGLE, "Select Curve", &m_picks_curves, on_change(&SectionDialog::end_curve_picking),
                     MT_shown_if([this] { return method() == across_curve; }),
                     MT_enabled_if([this] { return analysis() != nullptr; })},
                    "spline"));
}

void SectionDialog::add_planes(MT_items* items) {
    items->push_back(
        {MT_OPTION_MENU, "Plane", &m_plane, MT_rows(UI_ask_plane_names()), on_change(&SectionDialog::choose_plane),
         MT_shown_if([this] { return method() != across_curve; }),
         MT_enabled_if([this] { return method() != isoparametric && m_parms.grid_type != along_all_axes; })});
    items->push_back({MT_OPTION_MENU, "Projection", &m_projection,
                      MT_rows{"Parallel to YC-ZC Plane", "Parallel to XC-ZC Plane", "Parallel to XC-YC Plane",
                              "Parallel to General Plane", "Parallel to View Plane", "Perpendicular To Curve"},
                      on_change(&SectionDialog::choose_projection),
                      MT_shown_if([this] { return method() == across_curve; })});
    items->push_back(
        with_bitmap({MT_BUTTON, "Reset", MT_on(MT_ACTIVATED, [this](auto*, auto*) { reset(); })}, "reset"));
}

void SectionDialog::add_grid_spacing(MT_items* items, int direction) {
    const auto named = [=, this](const char* what) {
        return MT_text_of([=, this] { return name_direction_of_grid(direction) + " " + nat110(what); });
    };
    const MT_shown_if is_shown([=, this] { return method() != parallel && (method() != across_curve || !direction); });
    const MT_enabled_if can_count([=, this] { return has_count(direction); });
    const MT_enabled_if can_lock([=, this] { return has_interval(direction); });
    items->push_back(with_range({MT_INTEGER, named("Number"), &m_parms.counts[direction],
                                 on_change(&SectionDialog::change), is_shown, can_count},
                                spacing_range));
    items->push_back({MT_TOGGLE, MT_text_of([=, this] {
                          return std::string(nat110(m_parms.locked[direction] ? "Unlock Interval" : "Lock Interval")) +
                                 " " + name_direction_of_grid(direction);
                      }),
                      &m_parms.locked[direction], on_change(&SectionDialog::change), is_shown, can_lock});
    const MT_text_of interval([=, this] {  // of an isoparametric grid in percent, of angles in degrees
        const bool is_length = method() != isoparametric && !(method() == circular && !direction);
        return UI_label_length(named("Interval").ask(), is_length);
    });
    items->push_back(with_range({MT_REAL, interval, &m_parms.intervals[direction],
                                 on_change(&SectionDialog::lock_interval, direction), is_shown, can_lock},
                                spacing_range));
    items->push_back({MT_TOGGLE, named("Bounded"), &m_parms.bounded[direction], on_change(&SectionDialog::change),
                      MT_shown_if([this] { return method() != parallel && method() != across_curve; }), can_count});
}

void SectionDialog::add_family_spacing(MT_items* items, int family) {
    const std::string name(1, "XYZ"[family]);
    const MT_shown_if is_shown([=, this] {
        return m_parms.grid_type == along_all_axes || (is_one_family() && ask_family(m_parms) == family);
    });
    items->push_back({MT_TOGGLE, name, &m_parms.families[family], on_change(&SectionDialog::change),
                      MT_shown_if([this] { return m_parms.grid_type == along_all_axes; })});
    items->push_back({MT_TOGGLE, name + " " + nat110("Specify Number"), &m_parms.by_number[family],
                      on_change(&SectionDialog::choose_spacing, family), is_shown});
    items->push_back(with_range(
        {MT_INTEGER, name + " " + nat110("Number"), &m_parms.counts[family], on_change(&SectionDialog::change),
         is_shown, MT_enabled_if([=, this] { return m_parms.by_number[family]; })},
        spacing_range));
    items->push_back(with_range(
        {MT_REAL, UI_label_length(name + " " + nat110("Interval")), &m_parms.intervals[family],
         on_change(&SectionDialog::change), is_shown, MT_enabled_if([=, this] { return !m_parms.by_number[family]; })},
        spacing_range));
}

void SectionDialog::add_anchor(MT_items* items) {
    const MT_shown_if has_point([this] { return !has_slider() && method() != isoparametric; });
    const MT_shown_if has_scale([this] { return has_slider(); });
    items->push_back({MT_REAL, "Xc", &m_anchor.x, on_change(&SectionDialog::place_anchor), has_point});
    items->push_back({MT_REAL, "Yc", &m_anchor.y, on_change(&SectionDialog::place_anchor), has_point});
    items->push_back({MT_REAL, "Zc", &m_anchor.z, on_change(&SectionDialog::place_anchor), has_point});
    items->push_back({MT_REAL, MT_text_of([this] { return UI_label_length("##37Position", method() != across_curve); }),
                      &m_position, on_change(&SectionDialog::slide_to_typed), has_scale});
    MT_item_s scale{MT_SCALE, "Anchor Slider", &m_slider.on_scale, on_change(&SectionDialog::slide), has_scale};
    scale.scale = MT_scale_options_s{-100, 100};
    items->push_back(std::move(scale));
}

void SectionDialog::add_display(MT_items* items) {
    const auto add = [&](const char* label, const char* bitmap, bool* shown, void (SectionDialog::*act)()) {
        items->push_back(with_bitmap({MT_TOGGLE, label, shown, on_change(act)}, bitmap));
    };
    items->push_back({MT_FRAME, title});
    add("Curvature Comb", "analyze_section", &m_parms.shows_combs, &SectionDialog::change);
    add("Auto Scale Factor", "section_comb_auto_scalefact", &m_parms.is_scale_automatic,
        &SectionDialog::scale_automatically);
    add("Normal Direction", "vector", &m_parms.is_along_normal, &SectionDialog::change);
    add("Peak Points", "spline_peak_pt", &m_parms.shows_peaks, &SectionDialog::change);
    add("Inflection Points", "spline_inflection_pt", &m_parms.shows_inflections, &SectionDialog::change);
    add("Section Length", "arclength_dim", &m_parms.shows_length, &SectionDialog::change);
    add("Curvature", "spline_maxcurv", &m_parms.shows_curvature, &SectionDialog::show_curvature);
    add("Radius", "spline_minrad", &m_parms.shows_radius, &SectionDialog::show_radius);
    add("Highlight Faces/Facet Bodies", "select_faceonsheet", &m_highlights, &SectionDialog::highlight);
    items->push_back(
        with_range({MT_REAL, "##44Scale", &m_parms.scale, on_change(&SectionDialog::change)}, {0, 1e8, 1}));
    items->push_back(
        with_range({MT_INTEGER, "Density", &m_parms.density, on_change(&SectionDialog::change)}, {0, 400, 10}));
    const MT_shown_if has_curvature([this] { return m_parms.shows_curvature; });
    const MT_shown_if has_radius([this] { return m_parms.shows_radius; });
    const auto add_extreme = [&](const char* label, bool* shown, const MT_shown_if& rule) {
        items->push_back({MT_TOGGLE, label, shown, on_change(&SectionDialog::change), rule});
    };
    add_extreme("Min Curvature", &m_parms.shows_least_curvature, has_curvature);
    add_extreme("Max Curvature", &m_parms.shows_greatest_curvature, has_curvature);
    add_extreme("Min Radius", &m_parms.shows_least_radius, has_radius);
    add_extreme("Max Radius", &m_parms.shows_greatest_radius, has_radius);
    items->push_back({MT_FRAME_END});
}

MT_items SectionDialog::items() {
    MT_items items{{MT_SELECTION, "Select Objects", &m_targets, MT_shown_if([this] { return !m_picks_curves; })},
                   {MT_SELECTION, "Select Curves", &m_curves, MT_shown_if([this] { return m_picks_curves; })}};
    add_methods(&items);
    add_planes(&items);
    items.push_back({MT_FRAME, "Section Spacing"});
    for (int direction = 0; direction < 2; ++direction) add_grid_spacing(&items, direction);
    for (int family = 0; family < 3; ++family) add_family_spacing(&items, family);
    items.push_back({MT_FRAME_END});
    add_anchor(&items);
    add_display(&items);
    items.push_back({MT_BUTTON, "Create Section Curves", MT_on(MT_ACTIVATED, [this](auto*, auto*) { create_curves(); }),
                     MT_enabled_if([this] { return analysis() != nullptr; })});
    items.push_back(
        {MT_OPTION_MENU, "Micro Step", &m_micro_step, micro_steps, MT_enabled_if([this] { return m_is_micro; })});
    items.push_back({MT_TOGGLE, "Micro Position", &m_is_micro});
    items.push_back({MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }});
    items.push_back({MT_OK_CB, [this](auto*, auto*) { return finish(); }});
    items.push_back({MT_APPLY_CB, [this](auto*, auto*) { apply(); }});
    return items;
}

}  // namespace

int msao_ui__dialog_loop(bool embedded, bool reuse_last) try {
    return SectionDialog(embedded, reuse_last).run();
} catch (...) { ERROR_rethrow_severe("msao_ui_int"); }

void msao_ui_main_dialog() { msao_ui__dialog_loop(false, false); }

void msao_ui_begin_dlg(tag_t object) {
    EDITED_LIST_refresh(EDITED_LIST_edit);
    if (object) EDITED_LIST_add_to_list(EDITED_LIST_edit, object);
}
void msao_ui_end_dlg() { EDITED_LIST_refresh(EDITED_LIST_edit); }

namespace {
struct EditList {
    explicit EditList(const AO* analysis) { msao_ui_begin_dlg(analysis->tag()); }
    ~EditList() { msao_ui_end_dlg(); }
    EditList(const EditList&) = delete;
};
}  // namespace

int msao_ui_run_command(const UIFW_start_s& start) {
    if (start.edits) {  // who edits has a step for undo already
        const EditList edited(static_cast<AO*>(start.object));
        return msao_ui__dialog_loop(false, false);
    }
    UNDO_change change("Section Analysis");
    const int response = msao_ui__dialog_loop(false, false);
    if (response == MT_OK) change.keep();
    return response;
}
