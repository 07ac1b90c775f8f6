#include "application/measure/measure_distance.h"

#include <algorithm>
#include <cstdint>

#include "application/command.h"
#include "application/start.h"
#include "corebase/error.h"
#include "gaugework/measure.h"
#include "modelstore/collector.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/pscm.h"
#include "widgetry/uifw.h"
#include "widgetry/user.h"

namespace {

constexpr std::size_t any_number = SIZE_MAX;
const struct {
    const char* name;
    int method, mode;
    std::size_t picks;  // how many objects it takes
} kinds[] = {{"Minimum", JA_DISTANCE_OBJECTS, JA_MINIMUM, 2},
             {"Local Minimum", JA_DISTANCE_OBJECTS, JA_LOCAL_MINIMUM, 2},
             {"Maximum", JA_DISTANCE_OBJECTS, JA_MAXIMUM, 2},
             {"Projected", JA_DISTANCE_PROJECTED, JA_MINIMUM, 3},
             {"Projected Minimum", JA_DISTANCE_PROJECTED, JA_PROJECTED_MINIMUM, 3},
             {"Projected Maximum", JA_DISTANCE_PROJECTED, JA_PROJECTED_MAXIMUM, 3},
             {"Projected Farthest", JA_DISTANCE_PROJECTED, JA_MAXIMUM, 3},
             {"Length", JA_DISTANCE_LENGTH, JA_MINIMUM, any_number},
             {"Radius", JA_DISTANCE_RADIUS, JA_MINIMUM, 1},
             {"Diameter", JA_DISTANCE_DIAMETER, JA_MINIMUM, 1}};

bool shows_direction(tag_t object) {
    QDS::Math::Vector3 direction;
    return !JAUTL_ask_direction(object, &direction);
}

class MeasureDistance {
public:
    explicit MeasureDistance(const UIFW_start_s& start);
    ~MeasureDistance();
    MeasureDistance(const MeasureDistance&) = delete;
    int run();

private:
    enum { kind_item, sets_item, step_item, picks_item, objects_item, result_item, keep_item };
    enum Step { first, second, direction };

    bool measures_length() const { return kinds[m_kind].method == JA_DISTANCE_LENGTH; }
    bool projects() const { return kinds[m_kind].method == JA_DISTANCE_PROJECTED; }
    bool may_measure_sets() const;
    bool measures_sets() const { return m_between_sets && may_measure_sets(); }
    bool takes(tag_t object, std::size_t place) const;
    void change_kind(DLG_cb_data_s* dialog);
    void take_picks(DLG_cb_data_s* dialog);
    void arrange_picks();
    std::string prompt() const;
    void show(DLG_cb_data_s* dialog) const;

    void choose_kind();
    void load();
    void give_inputs();
    void measure(DLG_cb_data_s* dialog);

    std::string ask_obstacle() const;
    void give_collectors();
    std::string keep(DLG_cb_data_s* dialog);
    bool finish(DLG_cb_data_s* dialog);

    DLOG__measurement_data_s m_record;
    int m_kind = 0;
    bool m_between_sets = false;
    int m_step = first;          // of a measurement between sets: which one the user picks for
    SEL_list_s m_given[3];       // by step; the curves of a length are all in the first
    QDUI_selection_s m_picks;    // those of the step between sets, else all in their order
    tag_t m_collectors[2] = {};  // that the edited measure has
    const bool m_edits;
    bool m_keep = m_edits;  // in the part, where it follows the model
};

// ---- The dialog ----
MeasureDistance::MeasureDistance(const UIFW_start_s& start) : m_edits(start.edits) {
    DLOG_measurement_types type;
    int flags;
    DLOG_measurement_data_t* caller = DLOG__measure_ask_parameters(&type, &flags);
    if (type == DLOG_MEASURE_GENERIC) type = DLOG_MEASURE_DISTANCE;
    DLOG__initialize_measurement_data(type, flags, caller, &m_record);
    if (m_edits || caller->measure) load();
    choose_kind();
    arrange_picks();
    DLOG__initialize_distance_conversion(&m_record);
    DLOG__create_dyn_gwif(&m_record);
    DLOG__create_root_disp_obj(&m_record);
}
MeasureDistance::~MeasureDistance() {
    DLOG__clear_graphics_objects(&m_record);
    DSS_HILT_unhighlight_all();
    SEL_highlight_list(&SEL_ask_persistent_context()->selected);
    MT_gwif_delete(m_record.value_box);
}

int MeasureDistance::run() {
    MT_rows names;
    for (const auto& kind : kinds) names.push_back(kind.name);
    m_picks.filter = {{RM_point},      {RM_line},        {RM_arc},       {RM_conic},         {RM_spline},    {RM_solid},
                      {RM_datum_axis}, {RM_datum_plane}, {RM_component}, {RM_component_set}, {RM_facet_body}};
    m_picks.filter_procedure = [this](SEL_selected_object_s* object, auto*) {
        return m_picks.selected.find(object->tag) ||
               takes(object->tag, measures_sets() ? m_step : m_picks.selected.size());
    };
    m_picks.callback = [this](DLG_cb_data_s* dialog, auto*) { take_picks(dialog); };
    const auto changed = [this](DLG_cb_data_s* dialog, auto*) { change_kind(dialog); };
    const auto shown = [this](DLG_cb_data_s* dialog, auto*) { show(dialog); };
    const auto stepped = [this](DLG_cb_data_s* dialog, auto*) {
        arrange_picks();
        show(dialog);
    };
    const auto check = [this](DLG_cb_data_s* dialog, auto*) { return finish(dialog); };
    return mtDialogExtended(
        "", "Measure Distance",
        {{MT_OPTION_MENU, "Type", &m_kind, names, MT_on(MT_CHANGED, changed)},
         {MT_TOGGLE, "Between Sets", &m_between_sets, MT_on(MT_CHANGED, changed)},
         {MT_OPTION_MENU, "Step", &m_step, MT_rows{"First Set", "Second Set", "Direction"}, MT_on(MT_CHANGED, stepped)},
         {MT_SELECTION, "", &m_picks},
         {MT_LABEL},
         {MT_LABEL},
         {MT_TOGGLE, "Associative", &m_keep, MT_on(MT_CHANGED, shown)},
         {MT_START_CB, changed},
         {MT_OK_CB, check}});
}

std::string MeasureDistance::prompt() const {
    static const char* const of_objects[] = {"Select the first object", "Select the second object",
                                             "Select the direction"};
    static const char* const of_sets[] = {"Select the first set", "Select the second set", "Select the direction"};
    if (measures_length()) return nat110("Select curves");
    for (std::size_t step = first; step < kinds[m_kind].picks; ++step)
        if (m_given[step].empty()) return nat110((measures_sets() ? of_sets : of_objects)[step]);
    return "";
}

void MeasureDistance::show(DLG_cb_data_s* dialog) const {
    dialog->cue = prompt();
    mtChangeItemVisibility(dialog, sets_item, may_measure_sets());
    mtChangeItemVisibility(dialog, step_item, measures_sets());
    std::string objects;
    for (const SEL_selected_object_s& picked : m_picks.selected)
        objects += (objects.empty() ? "" : ", ") + OM_ask_user_name(picked.tag);
    mtChangeItemLabel(dialog, objects_item, objects);

    QDS::UString result;
    if (DLOG__measure_data_is_available(&m_record) && !m_record.error_code)
        DLOG__format_result_text(&result, nullptr, m_record.type,
                                 TAG_ask<QDS::Part::Unit::Type>(m_record.display_unit_type), m_record.result_kind,
                                 m_record.method, m_record.caller->value, m_record.inputs[0], m_record.inputs[1]);
    if (const auto& [start, end, third] = m_record.points; !result.empty() && !measures_length())
        result += QDS::UString::format(nat110(", from %s to %s"), UI_write_point(start), UI_write_point(end));
    mtChangeItemLabel(dialog, result_item, result.to_locale());

    mtChangeItemVisibility(dialog, keep_item, !DLOG__measure_uses_ok(&m_record) && !m_edits && !m_record.display_only);
    mtChangeItemSensitivity(dialog, keep_item, m_keep || DLOG__get_dist_save_sensitivity(&m_record));
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, DLOG__get_dist_ok_sensitivity(&m_record));
}

// ---- Picking ----
bool MeasureDistance::may_measure_sets() const {
    return projects() || (kinds[m_kind].method == JA_DISTANCE_OBJECTS && kinds[m_kind].mode != JA_LOCAL_MINIMUM);
}

bool MeasureDistance::takes(tag_t object, std::size_t place) const {
    if (measures_length()) return JAUTL_MEASURE_MANAGER_is_a_curve(object);
    if (place != direction) return true;
    return projects() ? shows_direction(object) : !measures_sets();
}

// What the selection holds, from what was given for each step.
void MeasureDistance::arrange_picks() {
    if (measures_sets()) {
        m_picks.selected = m_given[m_step];
        return;
    }
    m_picks.selected.clear();
    for (const SEL_list_s& given : m_given)
        for (const SEL_selected_object_s& object : given)
            if (const std::size_t place = m_picks.selected.size();
                place < kinds[m_kind].picks && takes(object.tag, place))
                m_picks.selected.push_back(object);
}

void MeasureDistance::change_kind(DLG_cb_data_s* dialog) {
    if (measures_sets() && !projects()) m_given[direction].clear();
    arrange_picks();
    take_picks(dialog);
}

void MeasureDistance::take_picks(DLG_cb_data_s* dialog) {
    SEL_list_s& picks = m_picks.selected;
    const std::size_t most = !measures_sets() ? kinds[m_kind].picks : m_step == direction ? 1 : any_number;
    if (picks.size() > most) picks = {picks.back()};  // begins anew
    if (measures_sets()) {
        m_given[m_step] = picks;
    } else {
        std::ranges::for_each(m_given, &SEL_list_s::clear);
        int step = first;
        for (const SEL_selected_object_s& picked : picks) m_given[measures_length() ? first : step++].push_back(picked);
    }
    DSS_HILT_unhighlight_all();
    for (const SEL_list_s& given : m_given) SEL_highlight_list(&given);
    measure(dialog);
}

// ---- Measuring ----
void MeasureDistance::choose_kind() {
    const bool of_projected_sets = m_record.method == JA_DISTANCE_PROJECTED_COLLECTORS;
    m_between_sets = of_projected_sets || m_record.method == JA_DISTANCE_COLLECTORS;
    const int method = of_projected_sets ? JA_DISTANCE_PROJECTED
                       : m_between_sets  ? JA_DISTANCE_OBJECTS
                                         : m_record.method;
    const auto suits = [&](const auto& kind) {
        const bool has_modes = method == JA_DISTANCE_OBJECTS || method == JA_DISTANCE_PROJECTED;
        return kind.method == method && (!has_modes || kind.mode == m_record.result_kind);
    };
    const auto found = std::ranges::find_if(kinds, suits);
    if (found != std::end(kinds)) m_kind = found - kinds;
}

void MeasureDistance::load() {
    const int loaded = DLOG__initialize_edit_distance(&m_record, true, true);
    std::ranges::copy(m_record.collectors, m_collectors);
    if (loaded == DLOG_LOADED_LENGTH) m_given[first] = m_record.selection;
    if (loaded != DLOG_LOADED_DISTANCE) return;
    for (const Step step : {first, second}) {
        for (const tag_t member : step == first ? m_record.objects : m_record.objects2)
            SEL_add_tag_to_list(&m_given[step], member);
        if (m_record.input_kind[step])
            m_given[step].push_back({.tag = m_record.inputs[step], .point = m_record.input_points[step]});
    }
    if (const tag_t seen = JAUTL_MEASURE_MANAGER_ask_occurrence(m_record.direction_object))
        SEL_add_tag_to_list(&m_given[direction], seen);
}

void MeasureDistance::give_inputs() {
    m_record.type = measures_length() ? DLOG_MEASURE_LENGTH : DLOG_MEASURE_DISTANCE;
    m_record.method = !measures_sets() ? kinds[m_kind].method
                      : projects()     ? JA_DISTANCE_PROJECTED_COLLECTORS
                                       : JA_DISTANCE_COLLECTORS;
    m_record.result_kind = kinds[m_kind].mode;
    m_record.selection = m_given[first];
    m_record.objects = measures_sets() ? SEL_ask_tags_in_list(&m_given[first]) : std::vector<tag_t>();
    m_record.objects2 = measures_sets() ? SEL_ask_tags_in_list(&m_given[second]) : std::vector<tag_t>();
    for (const Step step : {first, second}) {
        const bool given = !m_given[step].empty() && !measures_length() && !measures_sets();
        const SEL_selected_object_s picked = given ? m_given[step].front() : SEL_selected_object_s();
        double transform[16];
        m_record.inputs[step] = picked.tag;
        m_record.input_kind[step] = given ? JA_OBJECT_INPUT : JA_NO_INPUT;
        m_record.input_points[step] = picked.point;
        m_record.transformed[step] = given && DLOG__check_geom(&m_record, picked.tag, transform);
        m_record.collectors[step] = NULL_TAG;
    }
    m_record.direction_object = m_given[direction].empty() ? NULL_TAG : m_given[direction].front().tag;
    if (JAUTL_ask_direction(m_record.direction_object, &m_record.direction)) m_record.direction_object = NULL_TAG;
    m_record.caller->value = m_record.error_code = 0;
}

void MeasureDistance::measure(DLG_cb_data_s* dialog) {
    give_inputs();
    if (measures_length()) DLOG__compute_arc_length(&m_record, &m_record.selection);
    if (!measures_length() && DLOG__measure_data_is_available(&m_record)) {
        DLOG__update_math_and_geometry(true, true, &m_record);
    } else {
        DLOG__manage_dynamic_gwif(&m_record);
        DLOG__make_display_current(&m_record);
    }
    show(dialog);
}

// ---- Keeping ----
// Why what the user wants kept can't be; nothing when it can.
std::string MeasureDistance::ask_obstacle() const {
    if (DLOG__measure_uses_ok(&m_record) || DLOG__get_dist_save_sensitivity(&m_record)) return "";
    if (!DLOG__measure_data_is_available(&m_record)) return prompt() + ".";
    if (m_record.error_code) return nat110("It has failed.");
    return nat110("This can be measured, but the work part can't follow it.");
}

// Sets are kept in collectors: those that the edited measure has, or new ones.
void MeasureDistance::give_collectors() {
    for (const Step step : {first, second}) {
        tag_t& collector = m_record.collectors[step] = m_collectors[step];
        if (!collector) collector = QDS::SC_create_collector(CONTEXT_ask_work_part(), {});
        QDS::SC_set_members(collector, SEL_ask_tags_in_list(&m_given[step]));
    }
}

// All or nothing. Answers why nothing was kept.
std::string MeasureDistance::keep(DLG_cb_data_s* dialog) {
    // What is measured for an expression is undone with what the expression is part of.
    UNDO_change change("Measure Distance", m_record.associative ? UNDO_hidden : UNDO_visible);
    if (measures_sets()) give_collectors();
    if (!DLOG__process_dist_ok(dialog, &m_record)) return ERROR_decode(m_record.commit_error);
    for (const tag_t collector : m_collectors)
        if (collector && TAG_ask_pointer_of_tag(collector) && SCALAR_ask_affected(collector).empty())
            if (const int error = OrvaneOpen::Update.AddToDeleteList.journalled(collector)) return ERROR_decode(error);
    if (const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark())) return ERROR_decode(error);
    const DLOG_measurement_data_t& caller = *m_record.caller;
    const bool is_plain_number =
        m_record.associative && !MEASURE_ask_of_variable(CONTEXT_ask_work_part(), caller.formula) && !caller.measure;
    if (!m_record.display_only && !is_plain_number) change.keep();
    return "";
}

bool MeasureDistance::finish(DLG_cb_data_s* dialog) {
    if (!m_keep && !DLOG__measure_uses_ok(&m_record)) {
        DLOG__remember_measure_choices(&m_record);
        return true;
    }
    if (!measures_length() && !DLOG__measure_data_is_available(&m_record) && DLOG__measure_uses_ok(&m_record))
        DLOG__compute_arc_length(&m_record, &m_record.selection);  // of one curve alone
    const DLOG_measurement_data_t before = *m_record.caller;
    std::string reason = ask_obstacle();
    if (reason.empty()) reason = keep(dialog);
    if (reason.empty()) return true;
    *m_record.caller = before;
    std::ranges::fill(m_record.collectors, NULL_TAG);
    mtErrorDialog(dialog->title, {nat110("The measurement could not be kept."), reason});
    DLOG__make_display_current(&m_record);
    return false;
}

}  // namespace

static int measure_for_expression(const UIFW_start_s& start) {
    DLOG_measurement_types type;
    int flags;
    DLOG__measure_ask_parameters(&type, &flags);
    if (!(flags & DLOG_GENERIC_ANGLE)) return MeasureDistance(start).run();
    mtErrorDialog("Measure", {"Angles can't be measured yet."});
    return MT_CANCEL;
}

static void register_measure_distance() {
    UIFW_register_command("QDS::DlogUI::UICompMeasureDistance",
                          [](const UIFW_start_s& start) { return MeasureDistance(start).run(); });
    UIFW_register_command("QDS::DlogUI::UICompMeasureManager", measure_for_expression);
}

void edit_measure(FEATURE_RECORD* feature) {
    DLOG_measurement_data_t data;
    data.feature = feature;
    DLOG_measure(DLOG_MEASURE_FROM_MEASURE, 0, &data);
}

static const SessionStep step{{.name = "measure distance", .start = register_measure_distance}};
static const Command command{{.name = "Measure Distance",
                              .menu = "Analysis",
                              .help = "Measures distances, lengths, radii and diameters of what you pick.",
                              .obstacle = needs_work_part,
                              .run = [] { MEASURE_distance_create_ui(); }}};
