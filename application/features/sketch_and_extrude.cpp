// "Sketch" and "Extrude": as much of the two as it takes to build on linked geometry.
#include "application/command.h"
#include "application/features/place_axes.h"
#include "application/start.h"
#include "application/units/typed_lengths.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "featureops/feature_types.h"
#include "featureops/history.h"
#include "modelaid/px.h"
#include "modelstore/unit.h"
#include "qdutilsint/links/ui_dc.h"
#include "qdutilsint/links/ui_extract.h"
#include "qdutilsint/links/ui_plexa_copy.h"
#include "undoledger/undo.h"
#include "widgetry/menus/mb.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_refusal.h"

using namespace QDS;

namespace {

struct Length {
    const char *label, *role;
    std::string formula{};
};

// The feature that was picked, itself or by something that it shows; null unless the work part has it, and it serves
// as that type does, be it linked or not.
MODL_feature* ask_base(tag_t picked, const std::string& type) {
    const auto* entity = PART_ask_shown<RM_entity>(picked);
    auto* feature = entity ? dynamic_cast<MODL_feature*>(entity->GetFeature()) : TAG_ask<MODL_feature>(picked);
    if (!feature || PART_ask_part_of_object(feature->tag()) != CONTEXT_ask_work_part()) return nullptr;
    return MODL_ask_rules(feature).serves == MODL_ask_rules(type).serves ? feature : nullptr;
}

class FeatureDialog {
public:
    FeatureDialog(const char* type, const char* base_type, const char* stem, std::vector<Length> lengths);
    ~FeatureDialog() {
        UI_DC_disable();
        SEL_free_list(&m_base.selected);
    }
    FeatureDialog(const FeatureDialog&) = delete;
    void offer_links(int flags) { UI_DC_enable_with_auto_submit(&m_base, nullptr, flags, nullptr, false); }
    void run();

private:
    MODL_feature* ask_picked_base() const;                 // null without one
    std::optional<Math::Transform> ask_beginning() const;  // on that, as the user sees it
    std::string make() const;                              // answers why it has made nothing

    const char *const m_type, *const m_base_type, *const m_stem;  // of its parameters' names
    std::vector<Length> m_lengths;
    QDUI_selection_s m_base;
};

FeatureDialog::FeatureDialog(const char* type, const char* base_type, const char* stem, std::vector<Length> lengths)
    : m_type(type), m_base_type(base_type), m_stem(stem), m_lengths(std::move(lengths)) {
    for (Length& length : m_lengths) length.formula = propose_length(10, 0.5);
    const std::vector<tag_t> picked = SEL_PSCM_ask_tags_in_persistent_list();
    PSCM_remove_all_objects(-1);
    if (!picked.empty() && ask_base(picked.back(), base_type)) SEL_add_tag_to_list(&m_base.selected, picked.back());
    SEL_highlight_list(&m_base.selected);
    SEL_enable_rm_types(&m_base.filter, {RM_feature, RM_datum_plane, RM_line, RM_arc, RM_conic, RM_spline});
    m_base.filter_procedure = [base_type](SEL_selected_object_s* object, QDUI_selection_s* selection) {
        return SEL_filter_work_part(object, selection) &&
               (ask_base(object->tag, base_type) || SEL_refuse("the feature can't stand on it"));
    };
    m_base.callback = [this](auto*, auto*) { SEL_keep_latest(&m_base); };
}

MODL_feature* FeatureDialog::ask_picked_base() const {
    return m_base.selected.empty() ? nullptr : ask_base(m_base.selected.back().tag, m_base_type);
}
std::optional<Math::Transform> FeatureDialog::ask_beginning() const {
    MODL_feature* base = ask_picked_base();
    if (!base) return {};
    return PX_ask_seen_transform(m_base.selected.back().tag)(MODL_to_transform(MODL_ask_place(base)));
}

void FeatureDialog::run() {
    MT_items items{{MT_SELECTION, m_base_type, &m_base}};
    if (MB_menubar_s* menubar = MB_ask_main_menubar(); MB_ask_sensitivity(menubar, UI_DC_button))
        items.emplace_back(MT_BUTTON, "Create Linked Geometry",
                           MT_on(MT_ACTIVATED, [menubar](auto*, auto*) { MB_activate_button(menubar, UI_DC_button); }));
    for (Length& length : m_lengths) items.emplace_back(MT_TEXT, label_of_length(length.label), &length.formula);
    items.emplace_back(MT_LABEL, MT_text_of([this] { return describe_beginning(m_type, ask_beginning()); }));
    items.emplace_back(MT_OK_CB, [this](auto*, auto*) {
        const std::string refusal = make();
        if (!refusal.empty()) mtErrorDialog(m_type, {refusal});
        return refusal.empty();
    });
    mtDialogExtended("Select what it stands on, in the work part", m_type, items);
}

std::string FeatureDialog::make() const {
    MODL_feature* base = ask_picked_base();
    if (!base) return "Select a " + std::string(m_base_type) + " of the work part.";
    const tag_t part = CONTEXT_ask_work_part();
    const auto unit = Part::Unit::GetDefaultType(part, Part::Unit::MeasureRef(MEASURE_LENGTH));
    UNDO_change change(m_type);
    const std::string number = std::to_string(MODL_feature_names(part).next_number()), type = m_type;
    MODL_feature* feature = MODL_create_feature(part, m_type, (type + "(" + number + ")").c_str(), {base});
    for (const auto& [label, role, formula] : m_lengths) {
        const std::string refusal = MODL_add_parameter(feature, m_stem + number + "_", role, formula, unit);
        if (!refusal.empty()) return label + (": " + refusal);
    }
    if (const int error = UPDATE_do_update_no_message()) return ERROR_decode(error);
    change.keep();
    return "";
}

void sketch() {
    FeatureDialog dialog("Sketch", "Datum Plane", "sketch", {{"Width", "width"}, {"Depth", "depth"}});
    dialog.offer_links(UI_PLEXA_copy_datums);
    dialog.run();
}

void extrude() { FeatureDialog("Extrude", "Sketch", "extrude", {{"Height", "height"}}).run(); }

const Command commands[] = {Command{{.name = "Sketch",
                                     .menu = "Insert",
                                     .help = "Draws a rectangle on a datum plane.",
                                     .obstacle = needs_work_part,
                                     .run = sketch,
                                     .id = UI_EXTRACT_sketch_button}},
                            Command{{.name = "Extrude",
                                     .menu = "Insert",
                                     .help = "Raises a sketch to a body.",
                                     .obstacle = needs_work_part,
                                     .run = extrude,
                                     .id = UI_EXTRACT_extrude_button}}};

void allow_design_in_context() {  // unless the site has decided
    if (!ENV_translate_variable("QDII_DESIGN_IN_CONTEXT")) ENV_set_variable("QDII_DESIGN_IN_CONTEXT", "1");
}
const SessionStep step{{.name = "design in context", .start = allow_design_in_context}};

}  // namespace
