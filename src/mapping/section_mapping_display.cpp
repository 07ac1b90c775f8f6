// The old curves in one view and the new ones in another, in colours that tell which still wait for a partner.
#include "modelstore/color.h"
#include "modelstore/unmodified.h"
#include "secmap.h"
#include "viewkit/vde.h"
#include "viewkit/vdg.h"
#include "views.h"

using namespace QDS;

static void set_colour(tag_t curve, int colour) {
    auto* object = PART_ask_shown<DisplayableObject>(curve);
    if (!object) return;
    const PART_unmodified unmodified(object->tag());
    object->SetColor(colour);
}
void secmap_paint(tag_t curve, secmap_colour_e colour) {
    set_colour(curve, COLOR_ask_closest_color_in_displayed_part(colour));
}

void MappingDisplay::lend(tag_t curve, secmap_colour_e colour) {
    const auto* object = PART_ask_shown<DisplayableObject>(curve);
    if (!object) return;
    const tag_t view = ES_VDG_ask_first_view(curve);
    m_looks.try_emplace(curve, Look{object->HasOwnColor() ? object->GetColor() : RM_inherited, view});
    ES_VDG_remove_dependent_in_view(curve, view);
    if (!m_context.sections.empty()) SC_set_state_of_section_output_curve(curve, false);
    secmap_paint(curve, colour);
    if (colour == secmap_waiting && object->IsBlanked()) DSS_ATTR_unblank_objects({curve});
}

void MappingDisplay::lend_waiting_curves() {
    for (const OM::Set* side : {&m_context.unmapped_old, &m_context.unmapped_new})
        for (const tag_t curve : *side) lend(curve, secmap_waiting);
}

static std::vector<tag_t> as_list(const OM::Set& curves) { return {curves.begin(), curves.end()}; }

void MappingDisplay::prepare_sections() {
    lend_waiting_curves();
    std::vector<tag_t> left = as_list(m_context.unmapped_old), right = as_list(m_context.unmapped_new);
    for (const tag_t curve : m_context.unchanged) {
        const auto copy = m_context.copies.find(curve);
        lend(left.emplace_back(copy == m_context.copies.end() ? curve : copy->second), secmap_unchanged);
        lend(right.emplace_back(curve), secmap_unchanged);
    }
    if (!left.empty() && !right.empty()) split_screen(left, right);
}

void MappingDisplay::prepare_curves() {
    lend_waiting_curves();
    split_screen(as_list(m_context.unmapped_old), as_list(m_context.unmapped_new));
}

void MappingDisplay::split_screen(std::vector<tag_t> left, std::vector<tag_t> right) {
    auto style = JA_VIEW_wireframe;
    ERROR_raise_if(OrvaneOpen::View.GetRenderingStyle(DSS_VIEW_ask_work_view(), &style));
    const JA_VIEW_rendering_style_type styles[] = {style, style};
    std::vector<tag_t> nothing_yet;
    auto* layout = m_context.layout = ModlUtilsUI::LayoutManagerFactory::CreateDualViewLayout(
        "Current Section", nothing_yet, "Replacement Section", nothing_yet, styles);
    layout->SetViewSynchronization(secmap_synchronize_views);

    const std::vector<tag_t>&sections = m_context.sections, &views = layout->GetNewLayoutData()->GetViewsRange();
    if (layout->IsNewLayoutDisplayed() && !sections.empty() && !SI::AskOldLoops(sections.front()).empty()) {
        for (const tag_t section : sections) m_context.markers.add_new_loops(section, views[1], right);
        for (const tag_t section : sections) m_context.markers.add_old_loops(section, views[0], left);
    }
    layout->ReplaceObjectsFromSplitScreen(left, right);
}

void MappingDisplay::restore(bool keep_orientation) {
    for (const auto& [curve, look] : std::exchange(m_looks, {})) {
        set_colour(curve, look.colour);
        SC_set_state_of_section_output_curve(curve, true);
        if (look.view) ES_VDG_make_dependent_in_view(curve, look.view);
    }
    if (!m_context.layout) return;
    m_context.layout->SetSynchViewOnDestroy(keep_orientation);
    OM_delete_object(m_context.layout);
    m_context.layout = nullptr;
}

MappingDisplay::~MappingDisplay() {
    ERROR_contain([this] { restore(false); });
    OM_delete_object(std::exchange(m_context.layout, nullptr));  // one whose deletion has raised an error
}
