#include "application/measure/measure_distance.h"

#include <algorithm>

#include "application/command.h"
#include "application/start.h"
#include "corebase/error.h"
#include "modelstore/solid.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "scriptrec/update.h"
#include "spacework/dfo.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/pscm.h"
#include "widgetry/uifw.h"
#include "widgetry/user.h"

namespace {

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
             {"Length", JA_DISTANCE_LENGTH, JA_MINIMUM, 1000},
             {"Radius", JA_DISTANCE_RADIUS, JA_MINIMUM, 1},
             {"Diameter", JA_DISTANCE_DIAMETER, JA_MINIMUM, 1}};

void highlight_only(const SEL_list_s& objects) {
    DSS_HILT_unhighlight_all();
    SEL_highlight_list(&objects);
}

class MeasureDistance {
public:
    explicit MeasureDistance(const UIFW_start_s& start);
    ~MeasureDistance();
    MeasureDistance(const MeasureDistance&) = delete;
    int run();

private:
    enum { kind_item, picks_item, objects_item, result_item, keep_item };
    void choose_kind();
    void load();
    void give_inputs();
    void measure(DLG_cb_data_s* dialog);
    void show(DLG_cb_data_s* dialog) const;
    bool finish(DLG_cb_data_s* dialog);
    bool measures_length() const { return kinds[m_kind].method == JA_DISTANCE_LENGTH; }

    DLOG__measurement_data_s m_record;
    QDUI_selection_s m_picks;  // the objects and, behind them, what shows the direction
    int m_kind = 0;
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
    DLOG__initialize_distance_conversion(&m_record);
    DLOG__create_dyn_gwif(&m_record);
    DLOG__create_root_disp_obj(&m_record);
}
MeasureDistance::~MeasureDistance() {
    DLOG__clear_graphics_objects(&m_record);
    highlight_only(SEL_ask_persistent_context()->selected);
    MT_gwif_delete(m_record.value_box);
}

int MeasureDistance::run() {
    MT_rows names;
    for (const auto& kind : kinds) names.push_back(kind.name);
    m_picks.filter = {{RM_point},  {RM_line},  {RM_arc},        {RM_conic},
                      {RM_spline}, {RM_solid}, {RM_datum_axis}, {RM_datum_plane}};
    m_picks.callback = [this](DLG_cb_data_s* dialog, auto*) {
        if (m_picks.selected.size() > kinds[m_kind].picks) m_picks.selected = {m_picks.selected.back()};  // begins anew
        measure(dialog);
    };
    const auto changed = [this](DLG_cb_data_s* dialog, auto*) { measure(dialog); };
    const auto check = [this](DLG_cb_data_s* dialog, auto*) { return finish(dialog); };
    return mtDialogExtended("", "Measure Distance",
                            {{MT_OPTION_MENU, "Type", &m_kind, names, MT_on(MT_CHANGED, changed)},
                             {MT_SELECTION, "", &m_picks},
                             {MT_LABEL},
                             {MT_LABEL},
                             {MT_TOGGLE, "Associative", &m_keep},
                             {MT_START_CB, changed},
                             {MT_OK_CB, check}});
}

void MeasureDistance::show(DLG_cb_data_s* dialog) const {
    static const char* const prompts[] = {"Select the first object", "Select the second object",
                                          "Select the direction"};
    const std::size_t count = m_picks.selected.size(), wanted = kinds[m_kind].picks;
    dialog->cue = measures_length() ? nat110("Select curves") : count < wanted ? nat110(prompts[count]) : "";
    std::string objects;
    for (const SEL_selected_object_s& picked : m_picks.selected)
        objects += (objects.empty() ? "" : ", ") + OM_ask_user_name(picked.tag);
    mtChangeItemLabel(dialog, objects_item, objects);

    QDS::UString result;
    if (DLOG__measure_data_is_available(&m_record) && !m_record.error_code)
        DLOG__format_result_text(&result, nullptr, m_record.type, m_record.caller->unit_type, m_record.result_kind,
                                 m_record.method, m_record.caller->value, m_record.inputs[0], m_record.inputs[1]);
    if (const auto& [start, end, third] = m_record.points; !result.empty() && !measures_length())
        result += QDS::UString::format(nat110(", from %s to %s"), UI_write_point(start), UI_write_point(end));
    mtChangeItemLabel(dialog, result_item, result.to_locale());

    mtChangeItemVisibility(dialog, keep_item, !DLOG__measure_uses_ok(&m_record) && !m_edits);
    mtChangeItemSensitivity(dialog, keep_item, DLOG__get_dist_save_sensitivity(&m_record));
    mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, DLOG__get_dist_ok_sensitivity(&m_record));
}

// ---- Measuring ----
void MeasureDistance::choose_kind() {
    const auto suits = [this](const auto& kind) {
        return kind.method == m_record.method && (kind.mode == m_record.result_kind || kind.picks != 2);
    };
    const auto found = std::ranges::find_if(kinds, suits);
    if (found != std::end(kinds)) m_kind = found - kinds;
}

void MeasureDistance::load() {
    const int loaded = DLOG__initialize_edit_distance(&m_record, true, true);
    if (loaded == DLOG_LOADED_LENGTH) m_picks.selected = m_record.selection;
    if (loaded != DLOG_LOADED_DISTANCE) return;
    for (int i = 0; i < 2; ++i)
        if (m_record.inputs[i])
            m_picks.selected.push_back({.tag = m_record.inputs[i], .point = m_record.input_points[i]});
    if (m_record.direction_object) m_picks.selected.push_back({.tag = m_record.direction_object});
}

void MeasureDistance::give_inputs() {
    const std::vector picks(m_picks.selected.begin(), m_picks.selected.end());
    m_record.type = measures_length() ? DLOG_MEASURE_LENGTH : DLOG_MEASURE_DISTANCE;
    m_record.method = kinds[m_kind].method;
    m_record.result_kind = kinds[m_kind].mode;
    m_record.selection = m_picks.selected;
    for (std::size_t i = 0; i < 2; ++i) {
        const bool given = i < picks.size() && !measures_length();
        m_record.inputs[i] = given ? picks[i].tag : NULL_TAG;
        m_record.input_kind[i] = given ? JA_OBJECT_INPUT : JA_NO_INPUT;
        m_record.input_points[i] = given ? picks[i].point : QDS::Math::Point3();
    }
    m_record.direction_object = picks.size() > 2 && !measures_length() ? picks[2].tag : NULL_TAG;
    QDS::Math::Point3 origin;
    DFO_util_ask_point_and_normal(m_record.direction_object, &origin, &m_record.direction);
}

void MeasureDistance::measure(DLG_cb_data_s* dialog) {
    for (const SEL_selected_object_s& picked : std::exchange(m_picks.selected, {})) {
        const bool suits = !measures_length() || JAUTL_MEASURE_MANAGER_is_a_curve(picked.tag);
        if (suits && m_picks.selected.size() < kinds[m_kind].picks) m_picks.selected.push_back(picked);
    }
    highlight_only(m_picks.selected);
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

bool MeasureDistance::finish(DLG_cb_data_s* dialog) {
    if (!m_keep && !DLOG__measure_uses_ok(&m_record)) {
        DLOG__remember_measure_choices(&m_record);
        return true;
    }
    const DLOG_measurement_data_t before = *m_record.caller;
    // What is measured for an expression is undone with what the expression is part of.
    UNDO_change change("Measure Distance", m_record.associative ? UNDO_hidden : UNDO_visible);
    if (DLOG__process_dist_ok(dialog, &m_record)) {
        const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark());
        if (!error) {
            change.keep();
            return true;
        }
        mtErrorDialog(dialog->title, {ERROR_decode(error)});
    } else {
        mtErrorDialog(dialog->title, {"The measurement could not be kept."});
    }
    *m_record.caller = before;  // what was made is undone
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
