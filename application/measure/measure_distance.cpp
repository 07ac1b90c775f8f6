// The command that measures distances, lengths, radii and diameters.
#include <algorithm>

#include "application/command.h"
#include "application/measure/left_out.h"
#include "application/measure/measure_dialog.h"
#include "application/measure/picked_points.h"
#include "application/start.h"
#include "gaugework/inputs.h"
#include "gaugework/measure.h"
#include "gaugework/overlap.h"
#include "gaugework/single_measure.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_info.h"
#include "userwords/user.h"
#include "viewkit/dss_temp.h"

namespace {

constexpr std::size_t any_number = SIZE_MAX;
const struct {
    const char* name;
    int method, mode;
} kinds[] = {{"Minimum", JA_DISTANCE_OBJECTS, JA_MINIMUM},
             {"Local Minimum", JA_DISTANCE_OBJECTS, JA_LOCAL_MINIMUM},
             {"Maximum", JA_DISTANCE_OBJECTS, JA_MAXIMUM},
             {"Projected", JA_DISTANCE_PROJECTED, JA_MINIMUM},
             {"Projected Minimum", JA_DISTANCE_PROJECTED, JA_PROJECTED_MINIMUM},
             {"Projected Maximum", JA_DISTANCE_PROJECTED, JA_PROJECTED_MAXIMUM},
             {"Projected Farthest", JA_DISTANCE_PROJECTED, JA_MAXIMUM},
             {"Length", JA_DISTANCE_LENGTH, JA_MINIMUM},
             {"Radius", JA_DISTANCE_RADIUS, JA_MINIMUM},
             {"Diameter", JA_DISTANCE_DIAMETER, JA_MINIMUM},
             {"On Screen", JA_DISTANCE_SCREEN, JA_MINIMUM},
             {"Path between Points", JA_DISTANCE_PATH_BETWEEN_POINTS, JA_MINIMUM},
             {"Path along Curves", JA_DISTANCE_PATH_ALONG_OBJECTS, JA_MINIMUM}};

bool shows_direction(tag_t object) {
    QDS::Math::Vector3 direction;
    return !JAUTL_ask_direction(object, &direction);
}

bool is_round(tag_t object) {
    QDS::Math::Point3 rim, centre;
    return JAUTL_SINGLE_MEASURE_ask_radius(object, {}, &rim, &centre) != QDS::Zelt::unsuitable;
}

class MeasureDistance final : public MeasureDialog {
public:
    explicit MeasureDistance(const UIFW_start_s& start);
    int run();

private:
    enum Step { first, second, direction };

    const MEASURE_way_s& way() const { return MEASURE_ask_way(kinds[m_kind].method); }
    bool takes(MEASURE_takes_e what) const { return way().takes == what; }
    bool projects() const { return way().projects; }
    bool is_of_curves() const { return takes(MEASURE_takes_curves) || takes(MEASURE_takes_path); }
    std::size_t most_picks() const {
        return is_of_curves() ? any_number : takes(MEASURE_takes_round) ? 1 : projects() ? 3 : 2;
    }
    bool takes_sets() const { return measures_sets() && m_step != direction; }
    bool measures_path_between_points() const { return takes(MEASURE_takes_its_ends); }
    bool measures_along_curves() const { return is_of_curves() || measures_path_between_points(); }
    bool takes_points() const {  // or objects
        return takes(MEASURE_takes_two) && !measures_sets();
    }
    int count_objects() const { return !m_given[first].empty() + !m_given[second].empty(); }  // that come before points
    bool takes_places() const { return is_on_screen() || measures_path_between_points(); }
    bool may_measure_sets() const;
    bool measures_sets() const { return m_between_sets && may_measure_sets(); }
    std::string ask_refusal(tag_t object, std::size_t place) const;
    void change_kind(DLG_cb_data_s* dialog);
    void arrange_picks();
    void choose_kind();
    void begin_kind();
    void load();
    void take_point_or_object();
    void take_objects();
    void give_inputs();
    void give_places();
    void measure_path();
    MQC_overlap_e ask_overlap() const;
    std::string describe_hidden_ends() const;
    std::string describe_overlap() const;

    std::string ask_refusal(tag_t object) const override {
        if (measures_sets()) return ask_refusal(object, m_step);
        return ask_refusal(object, (m_picks.selected.size() + m_places.size()) % most_picks());
    }
    void take_gesture() override;
    bool takes_curves() const override { return is_of_curves() || takes_sets(); }
    bool takes_faces() const override { return takes_sets(); }
    int ask_set() const override { return measures_sets() ? m_step : first; }
    void compute() override;
    std::string prompt() const override;
    std::string describe() const override;
    bool has_ruler() const override { return !measures_along_curves(); }
    bool is_on_screen() const override { return takes(MEASURE_takes_places); }
    bool has_label() const override { return !takes(MEASURE_takes_path) && MeasureDialog::has_label(); }
    bool gives_number() const override { return true; }
    tag_t ask_other() const override {
        const tag_t other = takes_points() ? m_places.ask_other() : NULL_TAG;
        return other ? other : MeasureDialog::ask_other();
    }
    bool can_be_kept() override;
    bool can_be_checked() override { return !is_on_screen() && can_be_kept(); }
    std::string ask_obstacle() const override;
    int prepare() override;
    bool commit(DLG_cb_data_s* dialog) override;

    int m_kind = 0;
    bool m_between_sets = false;
    int m_step = first;         // between sets: the one whose objects the selection holds; else it holds all, in order
    SEL_list_s m_given[3];      // by step; the curves of a length are all in the first
    std::vector<tag_t> m_away;  // those of an edited length that aren't there for now, and stay
    bool m_has_points = false;  // the type that m_places was filled for takes points or objects
    MQC_overlap_e m_overlap = MQC_no_overlap;  // of what is 0 apart
    std::string m_hidden;                      // tells where it begins or ends at what the user doesn't see
    PickedPoints m_places;                     // on the screen, at the ends of a path, or after the objects in m_given
};

// ---- The dialog ----
MeasureDistance::MeasureDistance(const UIFW_start_s& start) : MeasureDialog(start, DLOG_MEASURE_DISTANCE) {
    if (has_stored_measure()) load();
    choose_kind();
    begin_kind();
}

int MeasureDistance::run() {
    MT_rows names;
    for (const auto& kind : kinds) names.push_back(kind.name);
    const auto changed = [this](DLG_cb_data_s* dialog, auto*) { change_kind(dialog); };
    const auto stepped = [this](DLG_cb_data_s* dialog, auto*) {
        arrange_picks();
        show(dialog);
    };
    return MeasureDialog::run("Measure Distance",
                              {{MT_OPTION_MENU, "Type", &m_kind, names, MT_on(MT_CHANGED, changed)},
                               {MT_TOGGLE, "Between Sets", &m_between_sets, MT_on(MT_CHANGED, changed),
                                MT_shown_if([this] { return may_measure_sets(); })},
                               {MT_OPTION_MENU, "Step", &m_step, MT_rows{"First Set", "Second Set", "Direction"},
                                MT_on(MT_CHANGED, stepped), MT_shown_if([this] { return measures_sets(); })}});
}

std::string MeasureDistance::prompt() const {
    static const char* const of_objects[] = {"Select the first object", "Select the second object",
                                             "Select the direction"};
    static const char* const of_points[] = {"Select the first point", "Select the second point", ""};
    static const char* const of_sets[] = {"Select the first set", "Select the second set", "Select the direction"};
    static const char* const other_sets[] = {"Choose the step First Set", "Choose the step Second Set",
                                             "Choose the step Direction"};
    if (is_of_curves()) return nat110("Select curves");
    if (takes_places()) return nat110(of_points[m_places.size()]);
    if (measures_sets() && (m_step != direction || projects()) && m_given[m_step].empty())
        return nat110(of_sets[m_step]);
    std::size_t points = takes_points() ? m_places.size() : 0;
    for (std::size_t step = first; step < most_picks(); ++step) {
        if (!m_given[step].empty()) continue;
        if (points-- == 0) return nat110((measures_sets() ? other_sets : of_objects)[step]);
    }
    return "";
}

std::string MeasureDistance::describe_overlap() const {
    switch (m_overlap) {
        case MQC_no_overlap:
            return "";
        case MQC_overlap:
            return std::string("\n") + nat110("They stand in one another.");
        case MQC_overlap_unknown:
            break;
    }
    return std::string("\n") + nat110("They may stand in one another.");
}

std::string MeasureDistance::describe() const {
    if (measures_along_curves()) return write_value();
    const auto& [start, end, third] = m_record.points;
    return write_value() +
           QDS::UString::format(nat110(", from %s to %s"), write_place(start), write_place(end)).to_locale() +
           describe_overlap() + m_hidden;
}

// ---- Picking ----
bool MeasureDistance::may_measure_sets() const {
    return takes(MEASURE_takes_two) && kinds[m_kind].mode != JA_LOCAL_MINIMUM;
}

std::string MeasureDistance::ask_refusal(tag_t object, std::size_t place) const {
    if (is_of_curves()) return JAUTL_MEASURE_MANAGER_is_a_curve(object) ? "" : "it is no curve or edge";
    if (takes_places()) return PickedPoints::ask_refusal(object);
    if (place != direction) return is_only_a_direction(object) ? "it can only be a direction" : "";
    if (projects()) return shows_direction(object) ? "" : "it shows no direction";
    return measures_sets() ? "this distance has no direction" : "";
}

// What the selection holds, from what was given for each step, as far as it suits the type.
void MeasureDistance::arrange_picks() {
    if (measures_sets()) {
        m_picks.selected = m_given[m_step];
        return;
    }
    m_picks.selected.clear();
    const bool needs_round = takes(MEASURE_takes_round);
    const auto suits = [&](tag_t object) {
        const std::size_t place = m_picks.selected.size() + m_places.size();
        return place < most_picks() && ask_refusal(object, place).empty() && (!needs_round || is_round(object));
    };
    for (const SEL_list_s& given : m_given)
        for (const SEL_selected_object_s& object : given)
            if (suits(object.tag)) m_picks.selected.push_back(object);
}

void MeasureDistance::begin_kind() {
    m_picks.mask &= ~PickedPoints::gestures;
    m_picks.mask |= takes_places() ? PickedPoints::gestures : takes_points() ? GIT_GCB_SNAP : 0;
    if (measures_path_between_points()) {
        m_places.clear();
        for (const SEL_list_s& given : m_given)
            for (const tag_t object : SEL_ask_tags_in_list(&given))
                if (ask_refusal(object, first).empty()) m_places.load(object);
    }
    const bool had_points = std::exchange(m_has_points, takes_points());
    if (takes_places()) return;
    if (!had_points || !takes_points()) m_places.clear();
    if (measures_sets() && !projects()) m_given[direction].clear();
    arrange_picks();
    take_objects();
}

void MeasureDistance::change_kind(DLG_cb_data_s* dialog) {
    DSS_TEMP_erase();
    begin_kind();
    measure(dialog);
}

void MeasureDistance::take_gesture() {
    if (takes_places())
        return m_places.take(m_picks, 2, is_on_screen() ? PickedPoints::Space::screen : PickedPoints::Space::model);
    if (takes_points()) take_point_or_object();
    take_objects();
}

// Two of them in all, and where it projects an object for the direction; one more begins anew.
void MeasureDistance::take_point_or_object() {
    const SEL_gesture_s& gesture = m_picks.gesture;
    SEL_list_s& objects = m_picks.selected;
    const bool is_snap = gesture.code == SEL_SNAPPED_POSITION;
    if (is_snap && gesture.snap.type != INFER_PT_existing) {
        if (count_objects() + m_places.size() >= 2) {
            objects.clear();
            m_places.clear();
        }
        return m_places.take(m_picks, 2);
    }
    if (is_snap) SEL_add_tag_to_list(&objects, gesture.snap.objects[0]);
    if (objects.size() + m_places.size() <= most_picks()) return;
    objects = {objects.back()};
    m_places.clear();
}

void MeasureDistance::take_objects() {
    SEL_list_s& picks = m_picks.selected;
    const std::size_t most = !measures_sets() ? most_picks() : m_step == direction ? 1 : any_number;
    if (picks.size() > most) picks = {picks.back()};  // begins anew
    if (measures_sets()) {
        m_given[m_step] = picks;
    } else {
        std::ranges::for_each(m_given, &SEL_list_s::clear);
        std::size_t step = first;
        for (const SEL_selected_object_s& picked : picks) {
            if (step + m_places.size() >= direction) step = direction;
            m_given[step].push_back(picked);
            if (!is_of_curves()) ++step;
        }
    }
}

// ---- Measuring ----
void MeasureDistance::choose_kind() {
    const MEASURE_way_s& way = MEASURE_ask_way(&m_record);
    m_between_sets = way.takes == MEASURE_takes_sets;
    const int method = !m_between_sets ? m_record.method : way.projects ? JA_DISTANCE_PROJECTED : JA_DISTANCE_OBJECTS;
    const auto suits = [&](const auto& kind) {
        const bool has_modes = MEASURE_ask_way(method).takes == MEASURE_takes_two;
        return kind.method == method && (!has_modes || kind.mode == m_record.result_kind);
    };
    const auto found = std::ranges::find_if(kinds, suits);
    if (found != std::end(kinds)) m_kind = found - kinds;
}

void MeasureDistance::load() {
    const int loaded = DLOG__initialize_edit_distance(&m_record, true, true);
    if (loaded == DLOG_LOADED_LENGTH) {
        const DLOG_measurement_data_t& caller = *m_record.caller;
        m_given[first] = m_record.selection;
        m_away = ask_away(SCALAR_ask(caller.feature ? caller.feature->tag() : caller.measure)->GetDefinition().objects);
    }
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
    if (!takes(MEASURE_takes_curves)) m_record.type = DLOG_MEASURE_DISTANCE;  // else it may be what was asked for
    m_record.method = !measures_sets() ? kinds[m_kind].method
                      : projects()     ? JA_DISTANCE_PROJECTED_COLLECTORS
                                       : JA_DISTANCE_COLLECTORS;
    m_record.result_kind = kinds[m_kind].mode;
    m_record.selection = m_given[first];
    m_record.objects = measures_sets() || is_of_curves() ? SEL_ask_tags_in_list(&m_given[first]) : std::vector<tag_t>();
    m_record.objects2 = measures_sets() ? SEL_ask_tags_in_list(&m_given[second]) : std::vector<tag_t>();
    for (const Step step : {first, second}) {
        const bool given = !m_given[step].empty() && !is_of_curves() && !measures_sets();
        const SEL_selected_object_s picked = given ? m_given[step].front() : SEL_selected_object_s();
        double transform[16];
        m_record.inputs[step] = picked.tag;
        m_record.input_kind[step] = given ? JA_OBJECT_INPUT : JA_NO_INPUT;
        m_record.input_points[step] = picked.point;
        m_record.transformed[step] = given && DLOG__check_geom(&m_record, picked.tag, transform);
        m_record.collectors[step] = NULL_TAG;
    }
    if (takes_points()) m_places.give(&m_record, 2, count_objects());
    m_record.direction_object = m_given[direction].empty() ? NULL_TAG : m_given[direction].front().tag;
    if (JAUTL_ask_direction(m_record.direction_object, &m_record.direction)) m_record.direction_object = NULL_TAG;
}

void MeasureDistance::give_places() {
    m_places.give(&m_record, 2);
    m_picks.selected.clear();
    m_places.add_existing_to(&m_picks.selected);
    for (const Step step : {first, second})
        DLOG__convert_point_to_vdc(&m_record.input_points[step], &m_record.vdc_points[step]);
}

// Its curves are what is labelled and listed.
void MeasureDistance::measure_path() {
    DSS_TEMP_erase();
    m_record.measured_count = 0;
    if (is_of_curves()) {
        DLOG__compute_routing_path_length(&m_record);
    } else if (DLOG__measure_data_is_available(&m_record)) {
        const UNDO_change trial("", UNDO_hidden);  // a clicked place has a point only while the path is looked for
        m_record.error_code = m_places.make_smart_points(&m_record);
        if (!m_record.error_code) DLOG__compute_arc_length_between_points(&m_record, nullptr);
        m_places.give(&m_record, 2);
    }
    m_record.selection.clear();
    for (const tag_t curve : m_record.objects) SEL_add_tag_to_list(&m_record.selection, curve);
}

MQC_overlap_e MeasureDistance::ask_overlap() const {
    constexpr double noise = 1e-6;
    if (!takes(MEASURE_takes_two) || projects() || kinds[m_kind].mode == JA_MAXIMUM) return MQC_no_overlap;
    if (!has_result() || m_record.caller->value > noise) return MQC_no_overlap;
    return MEASURE_ask_overlap_of_solids(SEL_ask_tags_in_list(&m_given[first]), SEL_ask_tags_in_list(&m_given[second]));
}

std::string MeasureDistance::describe_hidden_ends() const {
    if (!has_result() || is_on_screen() || measures_along_curves()) return "";
    const auto& [start, projected_end, end] = m_record.points;
    std::vector<tag_t> measured = SEL_ask_tags_in_list(&m_given[first]);
    std::ranges::copy(SEL_ask_tags_in_list(&m_given[second]), back_inserter(measured));
    return write_below(describe_hidden(measured, lies_at({start, end})));
}

void MeasureDistance::compute() {
    if (!takes_places())
        for (const SEL_list_s& given : m_given) SEL_highlight_list(&given);
    give_inputs();
    if (takes_places()) give_places();
    m_list = measures_along_curves() ? DLOG__output_arclength_info : DLOG__output_distance_info;
    if (takes(MEASURE_takes_curves))
        DLOG__compute_arc_length(&m_record, &m_record.selection);
    else if (measures_along_curves())
        measure_path();
    else if (DLOG__measure_data_is_available(&m_record))
        DLOG__update_math_and_geometry(true, false, &m_record);
    m_overlap = ask_overlap();
    m_hidden = describe_hidden_ends();
}

// ---- Keeping ----
bool MeasureDistance::can_be_kept() {
    return DLOG__measure_uses_ok(&m_record)
               ? PickedPoints::passes(m_record, DLOG__get_dist_ok_sensitivity) && (!is_on_screen() || has_result())
               : PickedPoints::passes(m_record, DLOG__get_dist_save_sensitivity) && !is_on_screen();
}

std::string MeasureDistance::ask_obstacle() const {
    const auto components =
        std::ranges::count_if(m_picks.selected, MEASURE_is_component_or_set, &SEL_selected_object_s::tag);
    if (!takes(MEASURE_takes_two) || projects() || !has_result() || components != 1 || ask_other())
        return MeasureDialog::ask_obstacle();
    return nat110("The work part can only follow a component to a whole body, a datum plane or another component.");
}

int MeasureDistance::prepare() {
    for (const Step step : {first, second})
        if (measures_sets()) give_collector(step, SEL_ask_tags_in_list(&m_given[step]));
    if (takes(MEASURE_takes_curves))
        for (const tag_t curve : m_away) SEL_add_tag_to_list(&m_record.selection, curve);
    return takes_points() ? m_places.make_smart_points(&m_record, count_objects()) : 0;
}

bool MeasureDistance::commit(DLG_cb_data_s* dialog) {
    m_record.unit_type = m_record.display_unit_type;  // measuring has left that of the displayed part
    return DLOG__process_dist_ok(dialog, &m_record);
}

}  // namespace

static const SessionStep step{{.name = "measure distance", .start = [] {
                                   register_measure_command<MeasureDistance>("QDS::DlogUI::UICompMeasureDistance");
                               }}};
static const Command command{
    {.name = "Measure Distance",
     .menu = "Analysis",
     .help =
         "Measures distances, gaps, lengths, radii and diameters of what you pick. Associative keeps them in the part. "
         "Like any measure that is kept, they can get a requirement: limits to meet.",
     .obstacle = needs_work_part,
     .run = [] { MEASURE_distance_create_ui(); }}};
