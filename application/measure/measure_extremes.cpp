// The command that measures extremes: the farthest point in directions, and radius, angle and circle about an axis.
#include <algorithm>

#include "application/command.h"
#include "application/features/place_axes.h"
#include "application/measure/left_out.h"
#include "application/measure/measure_dialog.h"
#include "application/start.h"
#include "gaugework/angles.h"
#include "modelaid/wcs_set.h"
#include "qdutilsint/measure/dlog_measure_info.h"
#include "qdutilsint/measure/dlog_measure_point.h"
#include "userwords/user.h"

namespace {

// Finds how far the picked objects reach: the farthest point along up to three directions, the
// largest or smallest radius or angle about an axis, or an enclosing circle. A row of kinds sets
// the method, the mode and how many directions count. Gestures land in m_given, one list for
// objects and one for directions; compute copies both into m_record, calculates, and sets the
// selection from the list of the current step. The texts and can_be_kept read the result from
// m_record, so they are right only after compute.
const struct Kind {
    const char* name;
    int method, mode;
    std::vector<const char*> directions;  // how the user is asked for each
} kinds[] = {{"Point",
              JA_EXTREME_POINT,
              JA_GREATEST,
              {"Select the first direction", "Select the second direction", "Select the third direction"}},
             {"Largest Radius", JA_EXTREME_RADIUS, JA_GREATEST, {"Select the axis"}},
             {"Smallest Radius", JA_EXTREME_RADIUS, JA_LEAST, {"Select the axis"}},
             {"Largest Angle", JA_EXTREME_ANGLE, JA_GREATEST, {"Select the axis", "Select the direction of zero"}},
             {"Smallest Angle", JA_EXTREME_ANGLE, JA_LEAST, {"Select the axis", "Select the direction of zero"}},
             {"Enclosing Circle", JA_EXTREME_AREA, JA_GREATEST, {}}};

class MeasureExtreme final : public MeasureDialog {
public:
    explicit MeasureExtreme(const UIFW_start_s& start) : MeasureDialog(start, DLOG_MEASURE_EXTREMES) {
        // Comes before the loop below, which matches rows by the method that this may set.
        resolve_type();
        if (has_stored_measure() && DLOG__initialize_edit_extreme(&m_record, true, true)) take_loaded();
        // A row of the right method replaces one of another method; after that, only a row whose
        // mode fits as well does. For JA_EXTREME_RADIUS with JA_LEAST, row 2 replaces the initial
        // 0 and row 1 is turned down for its mode; with JA_GREATEST, row 1 then replaces row 2. If
        // no method fits, m_kind stays 0.
        for (int kind = std::ssize(kinds) - 1; kind >= 0; --kind) {
            const bool is_better = kinds[m_kind].method != m_record.method || kinds[kind].mode == m_record.result_kind;
            if (kinds[kind].method == m_record.method && is_better) m_kind = kind;
        }
    }
    int run() {
        MT_rows names;
        for (const Kind& kind : kinds) names.push_back(kind.name);
        return MeasureDialog::run("Measure Extremes",
                                  {{MT_OPTION_MENU, "Type", &m_kind, names, on_change()},
                                   {MT_OPTION_MENU, "Step", &m_step, MT_rows{"Objects", "Directions"},
                                    MT_on(MT_CHANGED,
                                          [this](DLG_cb_data_s* dialog, auto*) {
                                              // Both steps share one selection, so a change of
                                              // step swaps in the list of the new one. The other
                                              // list stays in m_given.
                                              m_picks.selected = m_given[step()];
                                              show(dialog);
                                          }),
                                    MT_shown_if([this] { return most_directions() > 0; })}});
    }

private:
    enum { objects, directions };

    std::size_t most_directions() const { return kinds[m_kind].directions.size(); }
    // Without directions the Step menu is hidden, so an m_step left at directions by an earlier
    // type must not count. It is kept for the next type that has them.
    int step() const { return most_directions() ? m_step : objects; }

    // A caller may name the method by the type.
    void resolve_type() {
        static constexpr int methods[] = {JA_EXTREME_RADIUS, JA_EXTREME_ANGLE, JA_EXTREME_POINT, JA_EXTREME_AREA};
        if (m_record.type == DLOG_MEASURE_EXTREMES) return;
        // The old type is read and replaced at once, and its distance from
        // DLOG_MEASURE_POLAR_RADIUS is the index: the next value after that gives 1,
        // JA_EXTREME_ANGLE. The type must therefore be one of four consecutive values, in the
        // order of the array.
        m_record.method = methods[std::exchange(m_record.type, DLOG_MEASURE_EXTREMES) - DLOG_MEASURE_POLAR_RADIUS];
        m_record.result_kind = JA_GREATEST;
    }

    void take_loaded() {
        const auto add = [this](int step, tag_t object) {
            const tag_t seen = JAUTL_MEASURE_MANAGER_ask_occurrence(object);
            if (JAUTL_MEASURE_MANAGER_tag_ok(seen)) SEL_add_tag_to_list(&m_given[step], seen);
        };
        for (const tag_t member : m_record.objects) add(objects, member);
        for (const tag_t input : m_record.inputs) add(directions, input);
    }

    std::string ask_refusal(tag_t object) const override {
        QDS::Math::Point3 point;
        QDS::Math::Vector3 direction;
        // MEASURE_ask_axis answers nonzero on failure. An empty text lets the object in.
        if (step() == directions) return MEASURE_ask_axis(object, &point, &direction) ? "it shows no direction" : "";
        if (is_only_a_direction(object)) return "it can only be a direction";
        const int type = RM_ask_entity_type(object);
        if (type != RM_datum_axis && type != RM_datum_plane) return "";
        return most_directions() ? "a datum has no end; choose the step Directions for it" : "a datum has no end";
    }
    bool takes_curves() const override { return step() == objects; }
    bool takes_faces() const override { return step() == objects; }
    int ask_set() const override { return step(); }
    void take_gesture() override {
        // One pick too many starts the directions over with itself as the first: a second axis
        // replaces the first, and a fourth direction for Point drops the three before it.
        const bool begins_anew = step() == directions && m_picks.selected.size() > most_directions();
        m_given[step()] = begins_anew ? SEL_list_s{m_picks.selected.back()} : m_picks.selected;
    }

    bool is_unique() const { return DLOG__measure_data_is_valid(&m_record, true); }
    std::string prompt() const override {
        const std::size_t given = m_given[directions].size();
        // Fewer directions than the type takes are enough once the result is unique. If Point has
        // one direction and several points tie, given is 1 and the user is asked for the second;
        // if one point wins, nothing more is asked.
        const bool needs_objects = m_given[objects].empty(),
                   needs_more = given < most_directions() && (!has_result() || !is_unique());
        if (needs_more && step() == directions) return nat110(kinds[m_kind].directions[given]);
        if (needs_objects) return nat110(step() == objects ? "Select the objects" : "Choose the step Objects");
        return needs_more ? nat110("Choose the step Directions") : "";
    }
    // Its coordinates are the work part's, whatever the user sees beside it.
    static std::string remark_on_origin() {
        if (CONTEXT_ask_in_context()) return std::string(" ") + nat110("(in the work part)");
        return WCS_is_absolute() ? "" : std::string(" ") + nat110("(absolute)");
    }
    // An axis has two ways, and so has an angle about it.
    std::string describe_turn() const {
        if (m_record.method != JA_EXTREME_ANGLE) return "";
        QDS::Math::Vector3 zero = m_record.points[2] - m_record.points[1];
        VEC3_unitize(zero);
        return nat110(" from ") + describe_direction(zero) + nat110(" round ") + describe_direction(m_record.direction);
    }
    std::string describe() const override {
        if (m_record.method == JA_EXTREME_POINT)
            return (is_unique() ? "" : nat110("Several points lie as far, such as ")) +
                   write_point(m_record.extreme_point) + remark_on_origin() + m_hidden;
        const bool is_circle = m_record.method == JA_EXTREME_AREA;
        return nat110(is_circle ? "Radius " : "") + write_value() + describe_turn() +
               nat110(is_circle ? ", about " : ", at ") + write_place(ask_place()) + m_hidden;
    }
    // Where the displayed part has it.
    const QDS::Math::Point3& ask_place() const { return m_record.points[m_record.method == JA_EXTREME_RADIUS]; }

    void compute() override {
        m_picks.selected = m_given[step()];
        for (const SEL_list_s& given : m_given) SEL_highlight_list(&given);
        m_record.method = kinds[m_kind].method;
        m_record.result_kind = kinds[m_kind].mode;
        m_record.collectors[0] = NULL_TAG;
        m_record.objects = SEL_ask_tags_in_list(&m_given[objects]);
        m_record.measured_count = static_cast<int>(m_record.objects.size());
        const std::vector<tag_t> given = SEL_ask_tags_in_list(&m_given[directions]);
        std::ranges::fill(m_record.inputs, NULL_TAG);
        // The inputs were emptied first, so none is left from a longer list. After a change from
        // Point with three directions to Largest Radius, only the first is used; the other two
        // stay in m_given and count again if the user goes back.
        std::copy_n(given.begin(), std::min(given.size(), most_directions()), m_record.inputs);
        DLOG__set_result_unit_texts(&m_record);
        m_record.unit_type = m_record.display_unit_type;
        if (DLOG__measure_data_is_available(&m_record)) DLOG__calculate_extremes(&m_record);
        m_list = is_unique() ? DLOG__output_points_on_curve_info : nullptr;
        // Has to follow the calculation, since it reads the place of the result.
        m_hidden = has_result() ? write_below(describe_hidden(m_record.objects, lies_at({ask_place()}))) : "";
    }

    bool can_be_kept() override {
        const auto rule = DLOG__measure_uses_ok(&m_record) ? DLOG__get_extreme_ok_state : DLOG__get_extreme_save_state;
        return has_result() && is_unique() && rule(&m_record);
    }
    // A tie can't be kept, so the description, which says that several points lie as far, serves
    // as the reason.
    std::string ask_obstacle() const override {
        return has_result() && !is_unique() ? describe() : MeasureDialog::ask_obstacle();
    }
    int prepare() override {
        // Compute has emptied this collector, so it is filled from the objects measured last.
        give_collector(0, m_record.objects);
        return 0;
    }
    bool commit(DLG_cb_data_s* dialog) override { return DLOG__process_extreme_ok(dialog, &m_record); }

    int m_kind = 0, m_step = objects;
    // Indexed by the enum above, whose order must match the rows of the Step menu.
    SEL_list_s m_given[2];  // by step
    std::string m_hidden;   // tells where the result rests on what the user doesn't see
};

}  // namespace

// The class is local to this file, so other code can reach it only through this registration. The
// command below doesn't construct it either, but calls MEASURE_extreme_create_ui.
static const SessionStep step{{.name = "measure extreme", .start = [] {
                                   register_measure_command<MeasureExtreme>("QDS::DlogUI::UICompMeasureExtreme");
                               }}};
static const Command command{
    {.name = "Measure Extremes",
     .menu = "Analysis",
     .help = "Finds how far objects reach: along directions, or about an axis. Associative keeps it in the part.",
     .obstacle = needs_work_part,
     .run = [] { MEASURE_extreme_create_ui(); }}};
