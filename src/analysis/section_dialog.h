// The "Section Analysis" dialog.
#pragma once
#include "modelstore/context.h"
#include "qdutilsint/analysis/section_dialog.h"
#include "shapeaid/smrt_sld.h"
#include "src/analysis/section_handles.h"
#include "src/analysis/section_outline.h"
#include "undoledger/undo.h"
#include "widgetry/menus/dyn_pop.h"

// Answers MT_OK also where an analysis was applied before the user cancelled. An embedded one runs inside a command
// that sees to the state around it, and keeps its analysis at Apply. One that reuses the last goes on with what the
// former run of that kind has made.
QDUTILSINT_EXPORT int msao_ui__dialog_loop(bool embedded, bool reuse_last);

namespace QDS::ModlAOUI {

class SectionDialog {
public:
    SectionDialog(bool is_embedded, bool reuses_last);
    SectionDialog(const SectionDialog&) = delete;
    ~SectionDialog();
    int run();

private:
    using Parms = SectionGrid::Parms;
    using Method = SectionGrid::Method;

    struct Remembered {  // from one run to the next
        Parms parms = [] {
            Parms parms = SectionGrid::make_defaults(SectionGrid::parallel);
            parms.shows_combs = true;
            return parms;
        }();
        int unit = PART_ask_units(CONTEXT_ask_work_part());  // of its lengths
        bool has_plane = false;                              // else the next analysis has one that fits its targets
        bool highlights = false;
        bool is_micro = false;
        int micro_step = 0;
        SectionSnaps snaps{};
        int snap_methods = INFER_PT_all_switches;
        tag_t last = NULL_TAG;  // made by a run that may be gone on with
    };
    static Remembered& remembered();
    struct ChosenPlane {
        int name;  // in the plane menu
        Math::Transform plane;
    };
    static constexpr const char *title = "Section Analysis",
                                *cue = "Select faces, facet bodies, or section analysis object";

    // ---- section_dialog.cpp ----
    void start(DLG_cb_data_s* dialog);
    bool finish();
    void apply();
    MT_items items();
    void reset();
    void create_curves();
    void change();  // what the items hold goes to the analysis
    void show();

    // ---- section_dialog_targets.cpp ----
    AO* analysis() const { return TAG_ask<AO>(m_analysis); }
    bool has_targets() const { return analysis() && !m_targets.selected.empty(); }
    tag_t find_existing();
    void take_analysis(tag_t object);
    void make_analysis(const std::vector<tag_t>& targets);
    void meet_first_targets();
    void fit();
    void take_targets();
    void measure_targets();
    void take_curves();
    void end_curve_picking();
    void ask_for_picks();
    void highlight();

    // ---- section_dialog_method.cpp ----
    void add_methods(MT_items* items);
    void choose_method(int method);
    void choose_type();
    Method method() const { return m_parms.ask_method(); }
    bool is_one_family() const { return m_parms.grid_type == SectionGrid::along_one_axis; }

    // ---- section_dialog_spacing.cpp ----
    void add_grid_spacing(MT_items* items, int direction);
    bool has_count(int direction) const;
    bool has_interval(int direction) const;
    std::string name_direction_of_grid(int direction) const;
    void lock_interval(int direction);
    void add_family_spacing(MT_items* items, int family);
    void choose_spacing(int family);

    // ---- section_dialog_position.cpp ----
    void add_planes(MT_items* items);
    void choose_plane();
    void put_plane(const ChosenPlane& chosen);
    void forget_plane() {
        m_chosen_plane.reset();
        m_ground = NULL_TAG;
    }
    void choose_family(int family);  // of planes across the axes of the work coordinate system
    void choose_projection();
    void add_anchor(MT_items* items);
    void place_anchor();
    void hold_planes();
    void slide_to_typed();
    void slide();
    void read_position();  // into the items' variables
    bool has_slider() const { return method() == SectionGrid::across_curve || is_one_family(); }
    SMRT_SLD_range_s ask_slider_range() const;
    void add_micro_position(MT_items* items);
    void show_handles();
    void remove_handles();
    void share_snap_toolbar();
    SectionSnaps ask_snaps() const { return m_handles ? m_handles->ask_snaps() : m_snaps; }
    SectionGround ask_ground() const;
    double ask_drag_scale(int modifier) const;
    void follow_handles(const Parms& parms);
    DYN_POP_manager_list_s* make_anchor_menu(tag_t handle);
    void align_to_faces();

    // ---- section_dialog_display.cpp ----
    void add_display(MT_items* items);
    void show_curvature();
    void show_radius();
    void take_scale();
    bool step_scale(int direction);  // false: it goes no further
    void take_suggested_scale(AO* of);

    // ---- Of all items ----
    MT_on on_change(void (SectionDialog::*act)()) {
        return {MT_CHANGED, [=, this](auto*, auto*) { (this->*act)(); }};
    }
    MT_on on_change(void (SectionDialog::*act)(int), int index) {
        return {MT_CHANGED, [=, this](auto*, auto*) { (this->*act)(index); }};
    }
    static MT_item_s with_bitmap(MT_item_s item, const char* bitmap) {
        item.bitmap = bitmap;
        return item;
    }

    const bool m_is_embedded, m_reuses_last;
    std::optional<UNDO_change> m_change;  // since the last Apply
    bool m_has_applied = false;
    DLG_cb_data_s* m_dialog = nullptr;
    std::optional<SectionOutline> m_outline;
    std::optional<SectionHandles> m_handles;       // they would take the outline's gestures, so they are made after it
    Method m_handled = SectionGrid::method_count;  // whose handles the present ones are

    tag_t m_analysis = NULL_TAG;
    Parms m_parms = remembered().parms;
    bool m_fits_targets = !remembered().has_plane;  // until the user places the plane
    std::optional<ChosenPlane> m_chosen_plane;      // before there were targets to fit
    tag_t m_ground = NULL_TAG;                      // the face or plane that the user has chosen for it
    Parms m_methods[SectionGrid::method_count];     // as the user left each of them
    bool m_is_fitted[SectionGrid::method_count] = {};

    // ---- What items show beside that ----
    QDUI_selection_s m_targets, m_curves;
    MSAO_size_s m_size;  // of the targets, along the axes of the part
    bool m_picks_curves = false, m_highlights = remembered().highlights;
    bool m_is_micro = remembered().is_micro;  // drags are shortened
    int m_micro_step = remembered().micro_step;
    SectionSnaps m_snaps = remembered().snaps;  // while there are no handles
    int m_snap_methods = remembered().snap_methods;
    bool m_is_method[SectionGrid::method_count] = {};
    int m_types[SectionGrid::method_count] = {}, m_plane = 0, m_projection = 0;
    Math::Point3 m_anchor;  // in work coordinates
    double m_position = 0;
    SMRT_SLD_s m_slider;
};

}  // namespace QDS::ModlAOUI
