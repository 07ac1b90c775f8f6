#include "application/measure/measure_dialog.h"

#include <algorithm>

#include "application/start.h"
#include "corebase/error.h"
#include "gaugework/measure.h"
#include "modelstore/collector.h"
#include "numerix/acom.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "scriptrec/update.h"
#include "spacework/so_point.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/pscm.h"
#include "widgetry/sel_refusal.h"
#include "widgetry/user.h"

namespace {
enum { picks_item, objects_item, result_item, keep_item, information_item };
}

// ---- The dialog ----
MeasureDialog::MeasureDialog(const UIFW_start_s& start, DLOG_measurement_types type) : m_edits(start.edits) {
    DLOG_measurement_types asked;
    int flags;
    DLOG_measurement_data_t* caller = DLOG__measure_ask_parameters(&asked, &flags);
    DLOG__initialize_measurement_data(asked == DLOG_MEASURE_GENERIC ? type : asked, flags, caller, &m_record);
    if (const SCALAR_so* edited = SCALAR_ask(caller->feature ? caller->feature->tag() : caller->measure)) {
        std::ranges::copy(edited->GetDefinition().collectors, m_collectors);
        for (const tag_t input : edited->GetDefinition().inputs)
            if (TAG_ask<SO_point>(input)) m_points.push_back(input);
    }
}
MeasureDialog::~MeasureDialog() {
    DLOG__clear_graphics_objects(&m_record);
    DSS_HILT_unhighlight_all();
    SEL_highlight_list(&SEL_ask_persistent_context()->selected);
    if (m_record.value_box) MT_gwif_delete(m_record.value_box);
}

int MeasureDialog::run(const char* title, MT_items items) {
    DLOG__initialize_distance_conversion(&m_record);
    DLOG__create_dyn_gwif(&m_record);
    DLOG__create_root_disp_obj(&m_record);
    m_picks.filter = {{RM_point},      {RM_line},        {RM_arc},       {RM_conic},         {RM_spline},    {RM_solid},
                      {RM_datum_axis}, {RM_datum_plane}, {RM_component}, {RM_component_set}, {RM_facet_body}};
    m_picks.filter_procedure = [this](SEL_selected_object_s* object, auto*) {
        const std::string refusal = m_picks.selected.find(object->tag) ? "" : ask_refusal(object->tag);
        return refusal.empty() || SEL_refuse(refusal);
    };
    m_picks.callback = [this](DLG_cb_data_s* dialog, auto*) {
        take_gesture();
        measure(dialog);
    };
    m_first_item = static_cast<int>(items.size());
    const auto shown = [this](DLG_cb_data_s* dialog, auto*) { show(dialog); };
    items.insert(items.end(), {{MT_SELECTION, "", &m_picks},
                               {MT_LABEL},
                               {MT_LABEL},
                               {MT_TOGGLE, "Associative", &m_keep, MT_on(MT_CHANGED, shown)},
                               {MT_BUTTON, "Information", MT_on(MT_ACTIVATED, [this](auto*, auto*) { list(); })},
                               {MT_START_CB, [this](DLG_cb_data_s* dialog, auto*) { measure(dialog); }},
                               {MT_OK_CB, [this](DLG_cb_data_s* dialog, auto*) { return finish(dialog); }}});
    return mtDialogExtended("", title, items);
}

void MeasureDialog::measure(DLG_cb_data_s* dialog) {
    m_record.caller->value = m_record.error_code = 0;
    DSS_HILT_unhighlight_all();
    compute();
    SEL_highlight_list(&m_picks.selected);
    if (m_record.error_code)
        DLOG__hide_dynamic_gwif(&m_record);
    else
        DLOG__manage_dynamic_gwif(&m_record);
    DLOG__make_display_current(&m_record);
    show(dialog);
}

void MeasureDialog::show(DLG_cb_data_s* dialog) {
    dialog->cue = prompt();
    show_items(dialog);
    std::string objects;
    for (const SEL_selected_object_s& picked : m_picks.selected)
        objects += (objects.empty() ? "" : ", ") + OM_ask_user_name(picked.tag);
    mtChangeItemLabel(dialog, m_first_item + objects_item, objects);
    const int error = m_record.error_code;
    mtChangeItemLabel(dialog, m_first_item + result_item, error ? ERROR_decode(error) : has_result() ? describe() : "");

    const bool uses_ok = DLOG__measure_uses_ok(&m_record), keepable = can_be_kept();
    mtChangeItemVisibility(dialog, m_first_item + keep_item, !uses_ok && !m_edits && !m_record.display_only);
    mtChangeItemSensitivity(dialog, m_first_item + keep_item, m_keep || keepable);
    mtChangeItemVisibility(dialog, m_first_item + information_item, m_list && has_result());
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, !uses_ok || keepable);
}

// ---- The result ----
bool MeasureDialog::has_result() const { return DLOG__measure_data_is_available(&m_record) && !m_record.error_code; }

std::string MeasureDialog::write_value() const {
    QDS::UString text;
    DLOG__format_result_text(&text, nullptr, m_record.type, TAG_ask<QDS::Part::Unit::Type>(m_record.display_unit_type),
                             m_record.result_kind, m_record.method, m_record.caller->value, m_record.inputs[0],
                             m_record.inputs[1]);
    return text.to_locale();
}
std::string MeasureDialog::write_point(const QDS::Math::Point3& point) const {
    return UI_write_point(point) + " " + m_record.unit_symbol;
}

std::string MeasureDialog::write_result(const char* label, double value, tag_t unit) {
    return DLOG__format_label_value(nat110(label), value, ask_symbol(unit), acom.decimal_places);
}
std::string MeasureDialog::ask_symbol(tag_t unit) {
    return GetLocalizedSymbol(TAG_ask<QDS::Part::Unit::Type>(unit)->GetRef());
}

void MeasureDialog::list() {
    const UNDO_change trial("", UNDO_hidden);  // listing leaves the part as it is
    const DLOG__ja_data_t given = m_record;
    JAM_log_failure(prepare());  // the listing does without
    m_list(&m_record);
    static_cast<DLOG__ja_data_t&>(m_record) = given;
}

// ---- Keeping ----
std::string MeasureDialog::ask_obstacle() const {
    if (m_record.error_code) return ERROR_decode(m_record.error_code);
    if (!has_result()) return prompt() + ".";
    return nat110("This can be measured, but the work part can't follow it.");
}

// The one that the edited measure has, or a new one.
void MeasureDialog::give_collector(int set, const std::vector<tag_t>& members) {
    tag_t& collector = m_record.collectors[set] = m_collectors[set];
    if (!collector) collector = QDS::SC_create_collector(CONTEXT_ask_work_part(), {});
    QDS::SC_set_members(collector, members);
}

int MeasureDialog::delete_unused_helpers() const {
    std::vector<tag_t> helpers = m_points;
    helpers.insert(helpers.end(), std::begin(m_collectors), std::end(m_collectors));
    for (const tag_t helper : helpers)
        if (TAG_ask_pointer_of_tag(helper) && SCALAR_ask_affected(helper).empty())
            if (const int error = OrvaneOpen::Update.AddToDeleteList.journalled(helper)) return error;
    return 0;
}

// All or nothing. Answers why nothing was kept.
std::string MeasureDialog::keep(DLG_cb_data_s* dialog) {
    if (!can_be_kept()) return ask_obstacle();
    // What is measured for an expression is undone with what the expression is part of.
    UNDO_change change(dialog->title.c_str(), m_record.associative ? UNDO_hidden : UNDO_visible);
    if (const int error = m_record.display_only ? 0 : prepare()) return ERROR_decode(error);
    if (!commit(dialog)) return ERROR_decode(m_record.commit_error);
    if (const int error = delete_unused_helpers()) return ERROR_decode(error);
    if (const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark())) return ERROR_decode(error);
    const DLOG_measurement_data_t& caller = *m_record.caller;
    const bool is_plain_number =
        m_record.associative && !MEASURE_ask_of_variable(CONTEXT_ask_work_part(), caller.formula) && !caller.measure;
    if (!m_record.display_only && !is_plain_number) change.keep();
    return "";
}

bool MeasureDialog::finish(DLG_cb_data_s* dialog) {
    if (!m_keep && !DLOG__measure_uses_ok(&m_record)) {
        DLOG__remember_measure_choices(&m_record);
        return true;
    }
    const DLOG_measurement_data_t before = *m_record.caller;
    const DLOG__ja_data_t given = m_record;
    const std::string reason = keep(dialog);
    if (reason.empty()) return true;
    *m_record.caller = before;
    static_cast<DLOG__ja_data_t&>(m_record) = given;
    mtErrorDialog(dialog->title, {nat110("The measurement could not be kept."), reason});
    DLOG__make_display_current(&m_record);
    return false;
}

// ---- Starting ----
void edit_measure(FEATURE_RECORD* feature) {
    DLOG_measurement_data_t data;
    data.feature = feature;
    DLOG_measure(DLOG_MEASURE_FROM_MEASURE, 0, &data);
}

static int measure_for_expression(const UIFW_start_s& start) {
    DLOG_measurement_types type;
    int flags;
    DLOG__measure_ask_parameters(&type, &flags);
    const char* name =
        flags & DLOG_GENERIC_ANGLE ? "QDS::DlogUI::UICompMeasureAngle" : "QDS::DlogUI::UICompMeasureDistance";
    return start.edits ? UIFW_edit_command(name, start.feature) : UIFW_create_command(name);
}

static const SessionStep step{{.name = "measure for an expression", .start = [] {
                                   UIFW_register_command("QDS::DlogUI::UICompMeasureManager", measure_for_expression);
                               }}};
