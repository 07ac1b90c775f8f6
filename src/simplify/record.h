// What the dialogs of Simplify Body share: the designer's picks, and the rules that hold while these are made.
#pragma once
#include <array>

#include "featureops/simplify.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/simplify/simplify_body.h"
#include "widgetry/selection/sel.h"

struct UI_SIMPL_data_s {
    enum Step { imprinting = -1, retained_faces, boundary_faces, boundary_edges, faces_to_verify, step_count };
    enum Response { to_preview = 12, to_imprints, to_imprint_faces };  // callers get the last one, too

    UI_SIMPL_data_s(MODL_feature* feature, QDS::UICOMP_simplify_body* command);
    ~UI_SIMPL_data_s();
    UI_SIMPL_data_s(const UI_SIMPL_data_s&) = delete;

    // ---- The dialog ----
    MT_items items();  // those that creating and editing have in common, up to the field for the diameter
    const char* cue() const;
    bool is_verifying() const { return former_step.has_value(); }
    bool has_region() const;  // picks enough to tell which faces stay
    bool can_preview() const { return !reviews_wounds && (has_region() || feature); }
    void set_buttons(DLG_cb_data_s* dialog);  // what no item can say itself
    void highlight(bool on);                  // the picks of the present step
    void review_wounds(DLG_cb_data_s* dialog);

    // ---- For the dialogs that open from it ----
    void prepare(QDUI_selection_s* selection,
                 SEL_callback_t callback);    // before its filter is told what it lets through
    void use_imprint(MODL_feature* imprint);  // its loop bounds what is kept
    void drop_imprint(MODL_feature* imprint);

    // ---- For the modelling operations ----
    SIMPL_definition_s definition() const;
    void refresh();         // drops what is gone from the picks
    void drop_hole_name();  // the text "name = formula" becomes the formula
    void delete_sheets();   // at the next update
    void offer_to_delete_sheets();

    std::array<QDUI_selection_s, step_count> picks;
    int step = retained_faces;
    std::optional<int> former_step{};  // while faces to verify are picked
    MODL_feature* const feature;       // that is edited; null while one is made
    tag_t body = NULL_TAG;             // on which all picks lie; none while there are none

    bool removes_holes = false;
    std::string hole_text = "0.0";
    tag_t hole_diameter = NULL_TAG;  // an expression of the dialog's own
    QDS::OM::Set hole_edges{};       // that holes propose as boundary edges
    QDS::OM::Set imprints{};         // that are used

    std::vector<tag_t> failing_edges{};  // of the last attempt
    std::vector<tag_t> sheets{};         // made by the preview
    bool reviews_wounds = false;

private:
    void load();
    int on_pick(DLG_cb_data_s* dialog, QDUI_DIALOG_PICK_CB_s* pick);
    void take(DLG_cb_data_s* dialog, tag_t object);
    void drop(tag_t object);
    void forget_body_without_picks();
    bool accepts(tag_t object) const;
    bool is_earlier(tag_t piece) const;  // than the edited feature
    int on_ok(DLG_cb_data_s* dialog);
    void on_start(DLG_cb_data_s* dialog);
    void on_verify(DLG_cb_data_s* dialog, bool on);
    void change_step(DLG_cb_data_s* dialog, int to);
    void list(tag_t object, Step in_step);
    void unlist(tag_t object, Step in_step);

    void update_holes(DLG_cb_data_s* dialog);  // the expression, and then the edges
    void take_diameter(DLG_cb_data_s* dialog);
    int store_diameter(const std::string& text);
    void update_hole_diameter(DLG_cb_data_s* dialog);
    void update_hole_edges();
    double ask_hole_radius() const;

    QDS::OM::Set m_excluded{};  // proposals that the edited feature doesn't follow; until the dialog is up
    bool m_was_up = false, m_changed_in_step = false;
    std::array<bool, 3> m_visited{};
    int m_steps_value = retained_faces;
    bool m_verifies = false;
    std::string m_applied_text = hole_text;
    DLOG_data_t m_diameter_field;
};

void UI_SIMPL__report_failure(int error, const std::vector<tag_t>& failing_edges);
tag_t UI_SIMPL__seen(tag_t piece);  // of the work part, as the displayed part has it
// Shows which faces would stay or go, or where the region leaks. Answers the dialog's response.
int UI_SIMPL__preview_dialog(UI_SIMPL_data_s* data);
// Makes imprints and uses them; chooses among those that there are. These answer the same.
int UI_SIMPL__imprint_dialog(UI_SIMPL_data_s* data);
int UI_SIMPL__edit_imprints_dialog(UI_SIMPL_data_s* data);
