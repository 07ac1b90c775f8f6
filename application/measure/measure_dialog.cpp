#include "application/measure/measure_dialog.h"

#include <algorithm>
#include <functional>

#include "application/measure/left_out.h"
#include "application/part_files/overtaken.h"
#include "application/start.h"
#include "corebase/error.h"
#include "corebase/scope.h"
#include "featurecore/update_marks.h"
#include "gaugework/inputs.h"
#include "gaugework/measure.h"
#include "modelstore/collector.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "qdutilsint/measure/dlog_measure_label.h"
#include "qdutilsint/measure/dlog_measure_requirement.h"
#include "scriptrec/update.h"
#include "spacework/so.h"
#include "toolshelf/listed_value.h"
#include "userwords/user.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"
#include "widgetry/gestures/git.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/selection/sel_refusal.h"
#include "widgetry/session/ui_app.h"

// ---- The dialog ----
MeasureDialog::MeasureDialog(const UIFW_start_s& start, DLOG_measurement_types type) : m_edits(start.edits) {
    DLOG_measurement_types asked;
    int flags;
    DLOG_measurement_data_t* caller = DLOG__measure_ask_parameters(&asked, &flags);
    DLOG__initialize_measurement_data(asked == DLOG_MEASURE_GENERIC ? type : asked, flags, caller, &m_record);
    if (const SCALAR_so* edited = SCALAR_ask(ask_stored_measure())) {
        m_requirements.load(edited->tag());
        std::ranges::copy(edited->GetDefinition().collectors, m_collectors);
        std::ranges::copy_if(edited->GetDefinition().objects, back_inserter(m_unloaded),
                             std::not_fn(MEASURE_is_all_loaded));
        m_rules = MEASURE_ask_pick_rules(edited);
        for (const tag_t input : edited->GetDefinition().inputs)
            if (SO_IsSoInternal(input)) m_points.push_back(input);
    }
}
MeasureDialog::~MeasureDialog() {
    DLOG__clear_graphics_objects(&m_record);
    DSS_HILT_unhighlight_all();
    if (m_record.value_box) MT_gwif_delete(m_record.value_box);
}

void MeasureDialog::set_up_picks() {
    m_picks.filter = {{RM_point},      {RM_line},       {RM_arc},         {RM_conic},     {RM_spline},
                      {RM_solid},      {RM_datum_axis}, {RM_datum_plane}, {RM_component}, {RM_component_set},
                      {RM_facet_body}, {RM_csys},       {RM_direction}};
    m_picks.filter_procedure = [this](SEL_selected_object_s* object, auto*) {
        if (m_picks.selected.find(object->tag)) return 1;
        if (SO_is_out_of_date(OCC_ask_original(object->tag))) return SEL_refuse("it is out of date");
        const std::string refusal = ask_refusal(object->tag);
        return refusal.empty() ? 1 : SEL_refuse(refusal);
    };
    m_picks.mask |= GIT_GCB_HANDLE_DRAG;
    m_picks.drag_filter = [](SEL_selected_object_s* object, QDUI_selection_s* selection) {
        return DLOG__feedback_drag_filter_cb(object, selection, nullptr, nullptr);
    };
    m_picks.callback = [this](DLG_cb_data_s* dialog, auto*) {
        if (GIT_ask_drag_handle(&m_picks)) {
            DLOG__process_drag_position(&m_picks);
            return;
        }
        note_rules();
        take_gesture();
        if (!m_is_starting) measure(dialog);
    };
    if (m_record.associative && (gives_number() || !CONTEXT_ask_in_context()))  // an assembly follows its components
        m_picks.scope = SEL_SCOPE_ANY_PART;  // also where the caller's own picks stay in the work part
}

int MeasureDialog::run(const char* title, MT_items items) {
    tell_of_newly_overtaken_parts();
    DLOG__initialize_distance_conversion(&m_record);
    DLOG__create_dyn_gwif(&m_record);
    DLOG__create_root_disp_obj(&m_record);
    set_up_picks();
    std::erase_if(m_unloaded, [this](tag_t object) {  // a component that is partly loaded can be unpicked
        return m_picks.selected.find(JAUTL_MEASURE_MANAGER_ask_occurrence(object));
    });
    const bool has_label = m_edits && DLOG__is_feedback_persistent(DLOG_find_feature(m_record.caller->feature));
    m_wanted_annotation = m_edits                ? (has_label ? DLOG_SHOW_LABEL : 0)
                          : m_record.feedback_on ? m_record.feedback_choice
                                                 : 0;
    const QDS::AtEnd restored([before = cdUIaskInterpart()] { cdUIsetInterpart(before); });
    if (m_record.associative && gives_number()) cdUIsetInterpart(true);
    const MT_items shared = make_items();
    items.insert(items.end(), shared.begin(), shared.end());
    return mtDialogExtended("", title, items);
}

MT_items MeasureDialog::make_items() {
    const auto shown = [this](DLG_cb_data_s* dialog, auto*) { show(dialog); };
    const auto annotation_chosen = [this](auto*, auto*) {  // for the next measurement, too
        m_wanted_annotation = m_annotation;
        m_labels_requirement = false;
        m_record.feedback_on = m_annotation;
        if (m_annotation) m_record.feedback_choice = m_annotation;
    };
    const auto offers_keeping = [this] {
        return !DLOG__measure_uses_ok(&m_record) && !m_edits && !m_record.display_only;
    };
    const auto may_keep = [this] { return (m_keep || can_be_kept()) && !m_requirements.has_new(); };
    const auto changed = [this](DLG_cb_data_s* dialog, auto*) {
        m_requirements.change();
        show(dialog);
    };
    const auto withdrawn = [this](DLG_cb_data_s* dialog, auto*) {
        m_requirements.withdraw();
        m_labels_requirement = m_labels_requirement && m_requirements.has_new();
        show(dialog);
    };
    const auto is_required = [this] { return !m_requirements.empty(); };
    m_intent.curves = SEL_offer_rules(SEL_edge_rules);
    m_intent.curves.apply = {[this] { return takes_curves(); }};
    m_intent.faces = SEL_offer_rules(SEL_face_rules);
    m_intent.faces.apply = {[this] { return takes_faces(); }};
    return {{MT_SELECTION, "", &m_picks},
            SEL_rule_menu(&m_intent.curves),
            SEL_rule_menu(&m_intent.faces),
            {MT_LABEL, MT_text_of([this] { return name_objects(); })},
            {MT_LABEL, MT_text_of([this] { return write_outcome(); })},
            {MT_TOGGLE, "Associative", &m_keep, MT_on(MT_CHANGED, shown), MT_shown_if(offers_keeping),
             MT_enabled_if(may_keep)},
            {MT_LABEL, MT_text_of([this] { return m_keep ? describe_keeping() : ""; })},
            {MT_OPTION_MENU, "Annotation", &m_annotation, MT_rows{"None", "Label", "Line", "Both"},
             MT_on(MT_CHANGED, annotation_chosen),
             MT_shown_if([this] { return !DLOG__measure_uses_ok(&m_record) && has_label(); })},
            {MT_LABEL, MT_text_of([this] {
                 return m_annotation & DLOG_CREATE_LINE ? nat110("The line doesn't follow what is measured.") : "";
             })},
            {MT_BUTTON, "Information", MT_on(MT_ACTIVATED, [this](auto*, auto*) { list(); }),
             MT_shown_if([this] { return m_list && has_result(); })},
            requirement_button("New Requirement", false),
            requirement_button("Existing Requirement", true),
            {MT_LABEL, MT_text_of([this] { return m_requirements.list_names(); })},
            {MT_BUTTON, "Change Requirement", MT_on(MT_ACTIVATED, changed), MT_shown_if(is_required)},
            {MT_BUTTON, "Withdraw Requirement", MT_on(MT_ACTIVATED, withdrawn), MT_shown_if(is_required)},
            {MT_START_CB,
             [this](DLG_cb_data_s* dialog, auto*) {
                 if (!DLOG__measure_uses_ok(&m_record) && !has_stored_measure()) {
                     const QDS::Meanwhile all_at_once(m_is_starting, true);
                     SEL_pick_preselected(dialog, &m_picks);
                 }
                 measure(dialog);
                 m_touched = false;
             }},
            {MT_OK_CB, [this](DLG_cb_data_s* dialog, auto*) { return finish(dialog); }}};
}

// A rule of which nothing is selected any more is given up: what is picked from now on is meant by itself.
void MeasureDialog::note_rules() {
    const int set = ask_set();
    if (const auto pick = std::exchange(m_intent.latest, {}))
        m_rules.push_back({.pick = *pick, .set = set, .members = INTENT_ask_members(*pick).objects});
    const auto is_selected = [this](tag_t member) { return m_picks.selected.find(member); };
    std::erase_if(m_rules, [&](const SCALAR_rule_s& rule) {
        return rule.set == set && std::ranges::none_of(rule.members, is_selected);
    });
}

static bool is_outside(tag_t object) { return !JAUTL_MEASURE_MANAGER_map_possible_occurrence(object); }

void MeasureDialog::measure(DLG_cb_data_s* dialog) {
    m_touched = true;
    m_record.caller->value = m_record.error_code = 0;
    DSS_HILT_unhighlight_all();
    compute();
    if (const tag_t other = gives_number() ? ask_other() : NULL_TAG)
        DLOG__validate_associative_measure(&m_record, other);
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
    show_annotation(dialog);
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, !DLOG__measure_uses_ok(&m_record) || can_be_kept());
}

std::string MeasureDialog::name_objects() const {
    std::string objects;
    for (const SEL_selected_object_s& picked : m_picks.selected)
        objects += (objects.empty() ? "" : ", ") + OM_ask_user_name(picked.tag);
    return objects;
}

// Also in steps other than that whose objects are selected now.
std::vector<tag_t> MeasureDialog::ask_measured() const {
    std::vector<tag_t> measured(std::begin(m_record.inputs), std::end(m_record.inputs));
    for (const auto& set : {m_record.objects, m_record.objects2})
        measured.insert(measured.end(), set.begin(), set.end());
    std::erase(measured, NULL_TAG);
    return measured;
}

tag_t MeasureDialog::ask_other() const {
    const std::vector<tag_t> measured = ask_measured();
    // While the work part is seen in an assembly, an expression doesn't follow components of its own either.
    const bool follows_no_component = m_record.associative && CONTEXT_ask_in_context();
    const auto other = std::ranges::find_if(measured, [=](tag_t object) {
        return follows_no_component ? OCC_is_occurrence(OCC_ask_own_of_work_part(object)) : is_outside(object);
    });
    return other == measured.end() ? NULL_TAG : *other;
}

std::string MeasureDialog::write_outcome() {
    if (m_record.error_code) return ERROR_decode(m_record.error_code);
    if (!has_result()) return "";
    std::string result = describe();
    const std::string obstacle = can_be_kept() ? "" : ask_obstacle();
    if (m_keep || DLOG__measure_uses_ok(&m_record)) result += write_below(describe_loose_curves(ask_measured()));
    if (const std::string doubt = FREC_ask_doubt(SEL_ask_tags_in_list(&m_picks.selected)); !doubt.empty())
        result += "\n" + doubt;
    // A lost body is told when the dialog opens, but a collector has forgotten its lost component. OK accepts that.
    if (!m_touched && m_collectors[0] && MEASURE_lacks_only_deleted(ask_stored_measure()))
        result += "\n" + std::string(nat110("Something that it measured is gone."));
    return obstacle.empty() || obstacle == result ? result : result + "\n" + obstacle;
}

MT_item_s MeasureDialog::requirement_button(const char* label, bool existing) {
    const auto require = [this, existing](DLG_cb_data_s* dialog, auto*) {
        m_record.requirement_requested = true;
        m_record.requirement_choice = existing;
        const bool had_one = m_requirements.has_new();
        // Where the measure is stored, the check is made at once.
        if (!m_checks && DLOG__measure_uses_ok(&m_record) && has_stored_measure()) m_checks.emplace("", UNDO_hidden);
        m_requirements.add(dialog, &m_record);
        m_requirements.load(ask_stored_measure());
        m_labels_requirement |= m_requirements.has_new() && !had_one;
        show(dialog);
    };
    const auto may_require = [this, existing] {
        return (m_keep || DLOG__measure_uses_ok(&m_record)) && can_be_checked() && !ask_other() &&
               !m_record.display_only && !(existing && MQC_ask_checks_of_part(CONTEXT_ask_work_part()).empty());
    };
    return {MT_BUTTON, label, MT_on(MT_ACTIVATED, require), MT_shown_if(may_require)};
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
// The results beside it may have another unit: that of a component, or one that the user prefers.
std::string MeasureDialog::write_place(const QDS::Math::Point3& place) {
    using namespace QDS::Part::Unit;
    const std::string unit = GetLocalizedSymbol(GetBaseType(CONTEXT_ask_root_part(), MeasureRef(MEASURE_LENGTH)));
    const TypeRef shown = GetInfoType(CONTEXT_ask_work_part(), MeasureRef(MEASURE_LENGTH));
    return UI_write_point(place) + (unit == GetLocalizedSymbol(shown) ? "" : " " + unit);
}

std::string MeasureDialog::write_result(const char* label, double value, tag_t unit) {
    const auto measure = GetMeasure(TAG_ask<QDS::Part::Unit::Type>(unit)->GetRef());
    return std::string(nat110(label)) + "=" + LISTWIN_write_number(value, measure) + " " + ask_symbol(unit);
}
std::string MeasureDialog::write_below(const std::vector<std::string>& remarks) {
    std::string text;
    for (const std::string& remark : remarks) text += "\n" + remark;
    return text;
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

bool MeasureDialog::is_only_a_direction(tag_t object) {
    const int type = RM_ask_entity_type(object);
    return type == RM_csys || type == RM_direction;
}

// ---- What stays in the graphics window ----
// Labels stand in the model, where a sheet's places mean nothing.
bool MeasureDialog::has_label() const { return !is_on_screen() || !DSS_LYT_is_drawing(); }

void MeasureDialog::show_annotation(DLG_cb_data_s* dialog) {
    const int item = MT_find_item(dialog, &m_annotation);
    const bool is_point = has_result() && m_record.caller->value == 0;
    const bool is_length = !has_result() && can_be_kept();  // of a curve that is alone so far
    const bool has_line =
        has_ruler() && !is_point && !is_length && !m_record.display_only && DLOG__get_line_sensitivity(&m_record);
    const int possible = (has_label() ? DLOG_SHOW_LABEL : 0) | (has_line ? DLOG_CREATE_LINE : 0);
    m_annotation = (m_wanted_annotation | (m_labels_requirement ? DLOG_SHOW_LABEL : 0)) & possible;
    mtSetItemValue(dialog, item, nullptr);
    for (const int row : {+DLOG_CREATE_LINE, DLOG_CREATE_LINE | DLOG_SHOW_LABEL})
        MT_change_opt_menu_visibility(dialog, item, row, has_line);
}

int MeasureDialog::annotate() {
    if (DLOG__measure_uses_ok(&m_record) || !has_result()) return 0;
    DLOG_measurement_data_t& caller = *m_record.caller;
    if (!caller.feature) caller.feature = MEASURE_ask_frec(caller.measure);
    const int label = DLOG_find_feature(caller.feature);
    if (!(m_annotation & DLOG_SHOW_LABEL) && DLOG__is_feedback_persistent(label)) {
        DLOG_remove_feedback(label);
        if (PSCM_is_on_list(caller.feature->tag()))  // then it shows one anyway
            DLOG__measure_highlight_dimensions(caller.feature, true);
    }
    const QDS::Meanwhile choice(m_record.feedback_choice, m_annotation);
    const QDS::Meanwhile on(m_record.feedback_on, m_annotation != 0);
    const int error = DLOG__process_feedback_choices(&m_record);
    if (error && !caller.feature) DLOG_remove_feedback(m_record.label_id);  // an undo sees to that of a feature
    return error;
}

// Without keeping the measure. A line is the only change that this makes.
std::string MeasureDialog::only_annotate(DLG_cb_data_s* dialog) {
    DLOG__remember_measure_choices(&m_record);
    const bool has_line = m_annotation & DLOG_CREATE_LINE && has_result();
    UNDO_change change(dialog->title.c_str(), m_edits || has_line ? UNDO_visible : UNDO_hidden);
    if (const int error = m_requirements.apply(&m_record)) return ERROR_decode(error);
    if (const int error = annotate()) return ERROR_decode(error);
    change.keep();
    return "";
}

// ---- Keeping ----
std::string MeasureDialog::ask_obstacle() const {
    if (m_record.error_code) return ERROR_decode(m_record.error_code);
    if (!has_result()) return prompt() + ".";
    if (std::ranges::any_of(m_picks.selected, is_outside, &SEL_selected_object_s::tag))
        return ERROR_decode(MEASURE_in_other_part);
    return nat110("This can be measured, but the work part can't follow it.");
}

std::vector<tag_t> MeasureDialog::ask_away(std::vector<tag_t> objects) {
    std::erase_if(objects, [](tag_t object) { return !TAG_ask_pointer_of_tag(object) || MEASURE_is_live(object); });
    return objects;
}

// The one that the edited measure has, or a new one. What it has that is away for now stays.
void MeasureDialog::give_collector(int set, std::vector<tag_t> members) {
    tag_t& collector = m_record.collectors[set] = m_collectors[set];
    if (!collector) collector = QDS::SC_create_collector(CONTEXT_ask_work_part(), {});
    std::ranges::copy(ask_away(QDS::SC_ask_members(collector)), back_inserter(members));
    QDS::SC_set_members(collector, members);
}

// Who has only some of the parts at hand edits a measure of all: the others count on.
void MeasureDialog::keep_unloaded() {
    if (m_unloaded.empty()) return;
    std::vector<tag_t> members = SEL_ask_tags_in_list(&m_picks.selected);
    std::ranges::copy(m_unloaded, back_inserter(members));
    m_record.collectors[0] = QDS::SC_create_collector(CONTEXT_ask_work_part(), members);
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
    if (!m_requirements.suit(TAG_ask<QDS::Part::Unit::Type>(m_record.display_unit_type)))
        return nat110("The limits of the requirement are for another kind of value.");
    // What is measured for an expression is undone with what the expression is part of.
    UNDO_change change(dialog->title.c_str(), m_record.associative ? UNDO_hidden : UNDO_visible);
    if (const int error = m_record.display_only ? 0 : prepare()) return ERROR_decode(error);
    if (m_requirements.has_new()) DLOG__name_expression_to_check(&m_record);
    if (!commit(dialog)) return ERROR_decode(m_record.commit_error);
    const DLOG_measurement_data_t& caller = *m_record.caller;
    SCALAR_so* in_formula = MEASURE_ask_of_variable(CONTEXT_ask_work_part(), caller.formula);
    const bool is_plain_number = m_record.associative && !in_formula && !caller.measure;
    SCALAR_so* stored = SCALAR_ask(ask_stored_measure());
    if (SCALAR_so* kept = stored ? stored : in_formula) MEASURE_set_pick_rules(kept, m_rules);
    if (!is_plain_number)
        if (const int error = m_requirements.apply(&m_record)) return ERROR_decode(error);
    if (const int error = delete_unused_helpers()) return ERROR_decode(error);
    if (const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark())) return ERROR_decode(error);
    if (const int error = annotate()) return ERROR_decode(error);
    if (!m_record.display_only && !is_plain_number) change.keep();
    return "";
}

bool MeasureDialog::finish(DLG_cb_data_s* dialog) {
    const DLOG_measurement_data_t before = *m_record.caller;
    const DLOG__ja_data_t given = m_record;
    // A stored measure that the user leaves alone stays as it is: some of its objects may be away for now.
    const bool is_stored = (before.feature || before.measure) && !m_record.display_only;
    const tag_t stored = before.feature ? before.feature->tag() : before.measure;
    const bool stays = is_stored && !m_touched && !m_requirements.has_new() && !MEASURE_lacks_only_deleted(stored);
    const bool keeps = !stays && (m_keep || DLOG__measure_uses_ok(&m_record));
    const bool has_begun = !m_picks.selected.empty() || !ask_measured().empty() || m_record.input_kind[0];  // a place
    if (!keeps && !is_stored && has_begun && !DLOG__measure_data_is_available(&m_record)) {
        mtErrorDialog(dialog->title, {nat110("Nothing is measured yet."), prompt() + "."});
        return false;
    }
    const std::string reason = keeps ? keep(dialog) : only_annotate(dialog);
    if (stays && DLOG__measure_uses_ok(&m_record)) {  // the caller learns of it what he learns of a new one
        m_record.caller->unit_type = TAG_ask<QDS::Part::Unit::Type>(m_record.display_unit_type);
        DLOG__name_expression_to_check(&m_record);
    }
    if (reason.empty()) {
        if (m_checks) m_checks->keep();
        return true;
    }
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
