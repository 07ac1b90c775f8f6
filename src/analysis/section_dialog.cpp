/*
 * Runs a dialog in which the user picks faces or an existing analysis, sets a grid of sections
 * over them and keeps or drops the result. The items write into m_parms; change() bounds these,
 * hands them to the analysis and calls show(), which refreshes the items and the handles. A run
 * that finishes stores its settings in one static object, from which the members of the next
 * dialog are initialised. Model changes stand under an undo mark that Apply renews, so a cancel
 * takes back just what came after the last Apply.
 */
#include "src/analysis/section_dialog.h"

#include <algorithm>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/tags_of.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/services/edited_list.h"
#include "shapeaid/face_picks.h"
#include "shapeaid/show_through.h"
#include "shapeaid/update.h"
#include "shapeops/ao_draw.h"
#include "shapeops/ao_lengths.h"
#include "src/analysis/section_picks.h"
#include "viewkit/dss_attr.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/windows/frame.h"

namespace QDS::ModlAOUI {

using namespace SectionGrid;

// ---- A run ----
SectionDialog::Remembered& SectionDialog::remembered() {
    // Made on the first call and never deleted, so no destructor runs for it at program exit.
    static auto& settings = *new Remembered;
    return settings;
}

SectionDialog::SectionDialog(bool is_embedded, bool reuses_last)
    : m_is_embedded(is_embedded), m_reuses_last(reuses_last) {
    // The remembered lengths are in the unit of the work part at the last finish(), which may
    // differ from that of the present one.
    AO_take_to_work_part(&m_parms, remembered().unit);
    AO_take_to_work_part(&m_snaps, remembered().unit);
    for (int i = 0; i < method_count; ++i) m_methods[i] = make_defaults(static_cast<Method>(i));
    // This has to stand before the next line: where the current method is one of the two that lie
    // on no plane, that line must have the last word. Methods left at false are fitted when
    // choose_method() first brings them up.
    m_is_fitted[method()] = remembered().has_plane;
    m_is_fitted[isoparametric] = m_is_fitted[across_curve] = true;  // they lie on no plane
    constexpr int several = GIT_GCB_CLASS_LIKE_SELECTION;
    m_targets.mask = m_curves.mask = several;
    m_targets.scope = m_curves.scope = SEL_SCOPE_WORK_PART;
    m_targets.filter = UI_filter_for_faces({{RM_facet_body}, {RM_analysis, AO_grid}, {RM_analysis, AO_old_section}});
    m_targets.filter_procedure = UI_unpick_faces;
    m_targets.callback = [this](auto*, auto*) { take_targets(); };
    m_targets.popup_callback = [this](const SEL_selected_object_s& handle) { return make_anchor_menu(handle.tag); };
    m_curves.filter = UI_filter_for_curves();
    m_curves.callback = [this](auto*, auto*) { take_curves(); };
    // There are no handles yet, so this reaches the two selections alone; show_handles() repeats
    // it when there are more.
    share_snap_toolbar();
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
    // Set before the dialog opens, because start() may already take targets and change the model.
    m_change.emplace("MSAO_ui_undo_mark", UNDO_hidden);
    const int response = mtDialogExtended(nat110(cue), nat110(title), items());
    // From here on show() returns at once, so nothing touches the closed dialog.
    m_dialog = nullptr;
    remove_handles();
    if (response == MT_OK) m_change->keep();
    m_change.reset();
    PSCM_remove_all_objects(-1);
    DSS_ATTR_set_show_through_by_entity_type(RM_analysis, AO_grid, AO_ask_show_through_state());
    // After an Apply followed by a cancel this is MT_OK, without which msao_ui_run_command() would
    // not keep the applied analysis.
    return m_has_applied ? MT_OK : response;
}

void SectionDialog::start(DLG_cb_data_s* dialog) {
    m_dialog = dialog;
    // The slider finds its two items by the addresses of their variables, so these must be the
    // ones that add_anchor() gives to the items.
    SMRT_SLD_init(&m_slider, dialog, MT_find_item(dialog, &m_position), MT_find_item(dialog, &m_slider.on_scale),
                  &m_position, {-100, 100}, SMRT_SLD_no_limits);
    if (const tag_t existing = find_existing()) return take_analysis(existing);
    SEL_inherit_persistent_list(&m_targets);
    std::vector<const SEL_list_s*> lists{ask_edit_list()};
    if (*ask_extra_list_flag()) lists.push_back(ask_extra_edit_list());
    // An empty refusal means that the targets' own filter accepts the object. Each one is copied,
    // so the edit lists stay as they are.
    for (const SEL_list_s* list : lists)
        for (SEL_selected_object_s object : *list)
            if (SEL_ask_refusal(&m_targets, &object).empty()) SEL_add_to_list(&m_targets.selected, &object);
    take_targets();
}

// Serves OK and Apply alike. The settings are remembered only after UI_finish_analysis() has
// succeeded, so a failure leaves those of the former run in place. Having no analysis counts as
// success, but nothing is remembered then.
bool SectionDialog::finish() {
    if (!analysis()) return true;
    if (method() == across_curve && !AO_is_profile(OM_tags_of(analysis()->GetGuides()))) {
        mtErrorDialog(nat110(title), {nat110("Select Curves or Edges")});
        return false;
    }
    if (!UI_finish_analysis(*analysis(), nat110(title))) return false;
    remembered().parms = m_parms;
    remembered().unit = PART_ask_units(CONTEXT_ask_work_part());
    remembered().has_plane = true;
    remembered().highlights = m_highlights;
    remembered().is_micro = m_is_micro;
    remembered().micro_step = m_micro_step;
    remembered().snaps = ask_snaps();
    remembered().snap_methods = m_snap_methods;
    if (m_reuses_last) remembered().last = m_analysis;
    return true;
}

void SectionDialog::apply() {
    if (!analysis() || !finish()) return;
    m_has_applied = true;
    // Keeping must come first: emplace() destroys the old change, and one that was not kept would
    // take the applied analysis with it.
    m_change->keep();
    m_change.emplace("MSAO_ui_undo_mark", UNDO_hidden);
    if (m_is_embedded) return;
    m_analysis = NULL_TAG;
    // The next analysis goes on with the plane of this one instead of fitting its own targets.
    m_fits_targets = false;
    m_picks_curves = false;
    SEL_free_list(&m_targets.selected);
    SEL_free_list(&m_curves.selected);
    show();
}

// ---- Items ----
MT_items SectionDialog::items() {
    MT_items items{{MT_SELECTION, "Select Objects", &m_targets, MT_shown_if([this] { return !m_picks_curves; })},
                   {MT_SELECTION, "Select Curves", &m_curves, MT_shown_if([this] { return m_picks_curves; })}};
    add_methods(&items);
    add_planes(&items);
    items.push_back(with_bitmap({MT_BUTTON, "Reset", MT_on(MT_ACTIVATED, [this](auto*, auto*) { reset(); })}, "reset"));
    items.push_back({MT_FRAME, "Section Spacing"});
    for (int direction = 0; direction < 2; ++direction) add_grid_spacing(&items, direction);
    for (int family = 0; family < 3; ++family) add_family_spacing(&items, family);
    items.push_back({MT_FRAME_END});
    add_anchor(&items);
    add_display(&items);
    items.push_back({MT_BUTTON, "Create Section Curves", MT_on(MT_ACTIVATED, [this](auto*, auto*) { create_curves(); }),
                     MT_enabled_if([this] { return has_targets(); })});
    add_micro_position(&items);
    // This sets m_dialog; until then show() does nothing.
    items.push_back({MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { start(dialog); }});
    items.push_back({MT_OK_CB, [this](auto*, auto*) { return finish(); }});
    items.push_back({MT_APPLY_CB, [this](auto*, auto*) { apply(); }});
    return items;
}

void SectionDialog::reset() {
    m_fits_targets = true;
    forget_plane();
    if (!analysis()) {  // the next one fits its targets, whenever it is made
        remembered().has_plane = false;
        return;
    }
    copy_grid(make_defaults(method()), &m_parms);
    fit();
    change();
}

void SectionDialog::create_curves() {
    UNDO_change change(title, UNDO_hidden);
    // The analysis is not tested here, since the button is enabled only while has_targets() holds.
    // Where there are no sections or the update fails, the change ends without being kept.
    if (AO_create_section_curves(*analysis()).empty())
        return mtStatusAreaImmediate(nat110("The analysis has no sections."));
    if (UI_update_model(nat110(title))) change.keep();
}

// ---- After each change ----
void SectionDialog::change() {
    // Out-of-range entries are pulled back and show() puts the corrected number into the item: a
    // density of 0, which its field allows, becomes 10.
    for (int& count : m_parms.counts) count = std::clamp(count, 0, 200);
    m_parms.density = std::clamp(m_parms.density, 10, 400);
    if (AO* changed = analysis()) {
        changed->SetParms(m_parms, m_ground);
        // The suggestion is read from the sections, so the new parameters must be set before it. A
        // typed scale of 0 gets a suggested one too, though automatic scaling stays off.
        if (m_parms.is_scale_automatic || m_parms.scale <= 0) take_suggested_scale(changed);
    }
    show();
}

void SectionDialog::show() {
    if (!m_dialog) return;
    // The toggles act as one choice: they are worked out anew from the method, so clicking the
    // active one leaves it on.
    for (int i = 0; i < method_count; ++i) m_is_method[i] = i == method();
    // The last digit of grid_type is the row in the method's type menu; choose_type() puts the two
    // together again.
    m_types[method()] = m_parms.grid_type % 10;
    // Must come before MT_show_values(), as it fills the variables that the plane, anchor and
    // position items display.
    read_position();
    MT_show_values(m_dialog);
    SMRT_SLD_set_allowedRange(&m_slider, ask_slider_range());

    const bool can_end = has_targets() && !m_picks_curves;
    mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON, can_end);
    mtChangeNavButtonSensitivity(m_dialog, MT_APPLY_BUTTON, can_end);

    show_handles();
}

}  // namespace QDS::ModlAOUI

using namespace QDS;

int msao_ui__dialog_loop(bool embedded, bool reuse_last) try {
    // The handler below returns no value, so it relies on ERROR_rethrow_severe() leaving by an
    // exception.
    return ModlAOUI::SectionDialog(embedded, reuse_last).run();
} catch (...) { ERROR_rethrow_severe("msao_ui_int"); }

void msao_ui_main_dialog() { msao_ui__dialog_loop(false, false); }

void msao_ui_begin_dlg(tag_t object) {
    EDITED_LIST_refresh(EDITED_LIST_edit);
    if (object) EDITED_LIST_add_to_list(EDITED_LIST_edit, object);
}
void msao_ui_end_dlg() { EDITED_LIST_refresh(EDITED_LIST_edit); }

namespace {
// Pairs the two calls, so that the list is refreshed also when the dialog throws. The analysis
// must not be null, as its tag is read at once; a copy would end the edit twice.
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
    // Encloses the hidden changes of the dialog, which makes the whole command one step that stays
    // only if the answer is MT_OK.
    UNDO_change change("Section Analysis");
    const int response = msao_ui__dialog_loop(false, false);
    if (response == MT_OK) change.keep();
    return response;
}
