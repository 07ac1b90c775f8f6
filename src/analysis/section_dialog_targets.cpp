// What the dialog analyses: the faces and bodies that the user picks, or an analysis that there is already, and the
// curves that sections stand across.
#include "corebase/l10n.h"
#include "corebase/tags_of.h"
#include "modelstore/update.h"
#include "scriptrec/jam.h"
#include "shapeaid/face_picks.h"
#include "shapeops/ao_draw.h"
#include "src/analysis/find_edited.h"
#include "src/analysis/section_dialog.h"
#include "src/analysis/section_picks.h"
#include "widgetry/dialogs/message.h"

namespace QDS::ModlAOUI {

using namespace SectionGrid;

// ---- An analysis that there is ----
tag_t SectionDialog::find_existing() {
    // The remembered tag may belong to an object that is gone or is no analysis by now, so it is
    // looked up before it is used.
    if (m_reuses_last && TAG_ask<AO>(remembered().last)) return remembered().last;
    return OM_ask_object_tag(find_edited_sections());
}

void SectionDialog::take_analysis(tag_t object) {
    AO* taken = PART_ask_shown<AO>(object);
    if (taken->GetKind() == AO_old_section) {
        AO* former = taken;
        // The new analysis is made before the old section is marked for deletion. If the
        // conversion fails, the old one and the dialog's state stay as they were.
        taken = MSAOFactory::from_ssao(former);
        if (!taken) return;
        UPDATE_log_entity_to_delete(former->tag());
        JAM_log_failure(UPDATE_do_update());
    }
    taken->ForgetGone();
    m_analysis = taken->tag();
    m_parms = taken->GetParms<Parms>();
    m_ground = OM_ask_object_tag(taken->GetGround());
    // The grid of an existing analysis is kept as it is: with this off and its method marked as
    // fitted, later picks do not lay a new outline over it.
    m_fits_targets = false;
    m_is_fitted[method()] = true;
    m_picks_curves = false;
    select(taken->GetTargets(), m_highlights, &m_targets);
    select(taken->GetGuides(), false, &m_curves);
    // Measures m_targets, so it must follow the select that fills that list.
    measure_targets();
    show();
}

// ---- A new one ----
void SectionDialog::make_analysis(const std::vector<tag_t>& targets) {
    // The remembered planes go through these targets' middle, unless their interval tells where they stand.
    const bool is_remembered = !m_fits_targets && !m_chosen_plane;
    if (is_remembered && method() == parallel && m_parms.by_number[ask_family(m_parms)]) {
        Plane middle;
        MSAO_calc_plane_n_size(true, targets, &middle);
        // Shifts the plane along its normal into the middle of the targets and leaves its axes
        // alone.
        put_anchor(middle.origin, &m_parms);
        m_ground = NULL_TAG;
    }
    AO* made = MSAOFactory::from_struct(targets, m_parms);
    if (!made) return;
    // Must be set before meet_first_targets, which asks analysis() for its sections.
    m_analysis = made->tag();
    meet_first_targets();
    // Parameters go in once more, since fitting may have changed m_parms after from_struct read
    // them.
    made->SetParms(m_parms);
}

// A former grid may miss what is picked now.
void SectionDialog::meet_first_targets() {
    // Needs an analysis that has its targets already. Sections across curves are left out, as
    // fit_to_targets does nothing for them.
    if (!m_fits_targets && method() != across_curve) m_fits_targets = AO_ask_sections(*analysis()).empty();
    if (m_fits_targets || !m_is_fitted[method()]) fit();
    // A chosen plane counts for one set of first targets, then it is dropped.
    m_chosen_plane.reset();
}

void SectionDialog::fit() {
    if (m_targets.selected.empty()) return;  // the next ones will do
    fit_to_targets(SEL_ask_tags_in_list(&m_targets.selected), &m_parms);
    m_is_fitted[method()] = true;
    if (!m_chosen_plane) return forget_plane();
    // Comes after the fit, which sets a plane of its own. Turning m_fits_targets off then keeps
    // the next picks from replacing the chosen plane.
    put_plane(*m_chosen_plane);
    m_fits_targets = false;
}

// ---- Picks ----
void SectionDialog::take_targets() {
    // An analysis among the picks wins over faces: the first one found is taken and the rest of
    // this method is skipped.
    for (const SEL_selected_object_s& object : m_targets.selected)
        if (PART_ask_shown<AO>(object.tag)) return take_analysis(object.tag);
    // Rewrites the list in place, so the tags are read after it.
    UI_replace_by_faces(&m_targets.selected);
    const std::vector<tag_t> targets = SEL_ask_tags_in_list(&m_targets.selected);
    if (!m_highlights) SEL_unhighlight_list(&m_targets.selected);
    measure_targets();
    if (AO* changed = analysis()) {
        // Asked before SetTargets, which would hide that these are the first targets.
        const bool had_none = changed->GetTargets().empty();
        changed->SetTargets(targets);
        if (had_none && !targets.empty())
            meet_first_targets();
        else if (m_fits_targets && !targets.empty())
            fit();
    } else if (!targets.empty()) {
        make_analysis(targets);
    }
    change();
}

// Keeps the size and drops the plane, so measuring does not disturb m_parms.
void SectionDialog::measure_targets() {
    Plane unused;
    m_size = MSAO_calc_plane_n_size(true, SEL_ask_tags_in_list(&m_targets.selected), &unused);
}

void SectionDialog::take_curves() {
    if (AO* changed = analysis()) changed->SetGuides(SEL_ask_tags_in_list(&m_curves.selected));
    change();
}

void SectionDialog::end_curve_picking() {
    // Checked once picking has ended; one curve or none passes unasked. On failure the dialog goes
    // back to picking, and this must precede ask_for_picks, which reads m_picks_curves.
    if (!m_picks_curves && m_curves.selected.size() > 1 && !AO_is_profile(SEL_ask_tags_in_list(&m_curves.selected))) {
        mtErrorDialog(nat110(title), {nat110("Unable to create single profile from selected curves.")});
        m_picks_curves = true;
    }
    ask_for_picks();
    show();
}

void SectionDialog::ask_for_picks() {
    mtPromptArea(nat110(m_picks_curves ? "Select Curves or Edges" : cue));
    (m_picks_curves ? SEL_highlight_list : SEL_unhighlight_list)(&m_curves.selected);
    highlight();
}

// Targets go dark while curves are picked, even with highlighting on, so that the curves stand
// out.
void SectionDialog::highlight() {
    (m_highlights && !m_picks_curves ? SEL_highlight_list : SEL_unhighlight_list)(&m_targets.selected);
}

}  // namespace QDS::ModlAOUI
