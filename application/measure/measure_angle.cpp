// The command that measures angles: between objects, or through three points.
#include <algorithm>

#include "application/command.h"
#include "application/features/place_axes.h"
#include "application/measure/measure_dialog.h"
#include "application/measure/picked_points.h"
#include "application/start.h"
#include "gaugework/angles.h"
#include "gaugework/inputs.h"
#include "modelaid/px.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "qdutilsint/measure/dlog_measure_ang.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_info.h"
#include "userwords/user.h"
#include "viewkit/dss_temp.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

namespace {

const struct {
    const char* name;
    int method, mode;
} kinds[] = {{"Objects", JA_ANGLE_OBJECTS, JA_ANGLE_3D},
             {"True Angle", JA_ANGLE_OBJECTS, JA_TRUE_ANGLE},
             {"Objects in Work Plane", JA_ANGLE_OBJECTS, JA_ANGLE_IN_WCS_PLANE},
             {"Three Points", JA_ANGLE_POINTS, JA_ANGLE_3D},
             {"Points in Work Plane", JA_ANGLE_POINTS, JA_ANGLE_IN_WCS_PLANE},
             {"On Screen", JA_ANGLE_SCREEN, JA_ANGLE_3D}};

class MeasureAngle final : public MeasureDialog {
public:
    explicit MeasureAngle(const UIFW_start_s& start) : MeasureDialog(start, DLOG_MEASURE_ANGLE) {
        if (has_stored_measure() && DLOG__initialize_edit_angle(&m_record, true, true)) take_loaded();
        const auto found = std::ranges::find_if(kinds, [this](const auto& kind) {
            return kind.method == m_record.method && kind.mode == m_record.result_kind;
        });
        const auto* of_method = std::ranges::find(kinds, m_record.method, [](const auto& kind) { return kind.method; });
        m_kind = (found != std::end(kinds) ? found : of_method) - kinds;
        m_reflex = m_record.create_option;
        m_list = DLOG__output_angle_info;
    }
    int run() {
        MT_rows names;
        for (const auto& kind : kinds) names.push_back(kind.name);
        return MeasureDialog::run("Measure Angle", {{MT_OPTION_MENU, "Type", &m_kind, names, on_change()},
                                                    {MT_TOGGLE, "Reflex", &m_reflex, on_change()}});
    }

private:
    bool of_objects() const { return kinds[m_kind].method == JA_ANGLE_OBJECTS; }

    void take_loaded() {
        for (int i = 0; i < 3; ++i) {
            if (m_record.input_kind[i] == JA_POINT_INPUT) m_points.load(m_record.inputs[i]);
            if (m_record.input_kind[i] == JA_OBJECT_INPUT)
                m_objects.push_back({.tag = m_record.inputs[i], .point = m_record.input_points[i]});
        }
    }

    std::string ask_refusal(tag_t object) const override {
        if (!of_objects()) return PickedPoints::ask_refusal(object);
        Point3 point;
        Vector3 direction;
        const bool has_arm = JAUTL_MEASURE_MANAGER_is_a_curve(object) || !MEASURE_ask_axis(object, &point, &direction);
        return has_arm ? "" : "it shows no direction";
    }

    void take_gesture() override {
        m_record.edit_loaded = false;
        const auto space = is_on_screen() ? PickedPoints::Space::screen : PickedPoints::Space::model;
        if (!of_objects()) return m_points.take(m_picks, 3, space);
        m_objects = m_picks.selected.size() > 2 ? SEL_list_s{m_picks.selected.back()} : m_picks.selected;
    }

    std::string prompt() const override {
        static const char* const objects[] = {"Select the first object", "Select the second object", ""};
        static const char* const points[] = {"Select a point on the first arm", "Select the vertex",
                                             "Select a point on the second arm", ""};
        return nat110(of_objects() ? objects[m_objects.size()] : points[m_points.size()]);
    }
    // A line or an axis has two ways: what is 30 degrees by one of them is 150 by the other. Flat ones count by the
    // normal, which not everybody expects.
    std::string describe_arm(int i) const {
        Vector3 arm = m_record.points[2 * i] - m_record.points[1];
        VEC3_unitize(arm);
        const bool is_normal =
            m_record.result_kind != JA_TRUE_ANGLE && MEASURE_UTILS_is_planar(m_record.inputs[i], m_record.exact);
        return (is_normal ? nat110("normal ") : "") + describe_direction(arm);
    }
    std::string describe() const override {
        const std::string arms =
            of_objects() ? nat110(" from ") + describe_arm(0) + nat110(" to ") + describe_arm(1) : "";
        return write_value() + arms + nat110(", at ") + write_place(m_record.points[1]);
    }

    // ---- Measuring ----
    void give_points() {
        m_points.give(&m_record, 3);
        m_points.add_existing_to(&m_picks.selected);
        m_picks.mask |= PickedPoints::gestures;
        m_record.angle_state = m_points.size() == 3 ? DLOG_THREE_POINTS_GIVEN : 0;
        for (int i = 0; i < 3; ++i) {
            m_record.angle_points[i] = m_record.input_points[i];
            DLOG__convert_point_to_vdc(&m_record.input_points[i], &m_record.vdc_points[i]);
        }
    }

    void give_objects() {
        PickedPoints().give(&m_record, 3);
        m_picks.selected = m_objects;
        m_picks.mask &= ~PickedPoints::gestures;
        m_record.angle_state = m_objects.size() == 2 ? DLOG_TWO_OBJECTS_GIVEN : DLOG_ANGLE_INCOMPLETE;
        for (int i = 0; const SEL_selected_object_s& picked : m_objects) {
            m_record.inputs[i] = picked.tag;
            m_record.input_kind[i] = JA_OBJECT_INPUT;
            m_record.input_points[i++] = picked.point;
        }
    }

    // Where an arm may begin: at the end near the pick. One in the middle, as by name, leaves open which.
    std::vector<Point3> ask_ends(const SEL_selected_object_s& picked) const {
        Point3 ends[2];
        if (!JAUTL_MEASURE_MANAGER_is_a_curve(picked.tag) ||
            !JAUTL_SINGLE_MEASURE_ask_coordinates_of_line(picked.tag, m_record.exact, ends))
            return {};
        if (picked.point == PX_ask_point_on(picked.tag)) return {ends[0], ends[1]};
        return {ends[VEC3_mag(picked.point - ends[1]) < VEC3_mag(picked.point - ends[0])]};
    }
    void begin_at_shared_end() {
        for (const Point3& first : ask_ends(m_objects.front()))
            for (const Point3& second : ask_ends(m_objects.back())) {
                if (VEC3_mag(first - second) > JA_exact_enough) continue;
                m_record.input_points[0] = first;
                m_record.input_points[1] = second;
                return;
            }
    }

    bool find_arms() {
        if (!m_record.edit_loaded) {  // stored ends stay
            begin_at_shared_end();
            DLOG__adjust_for_intersection(&m_record, only_the_picks);
        }
        if (m_record.result_kind == JA_TRUE_ANGLE) return DLOG__calculate_true_angle(&m_record);
        Point3 points[2];
        Vector3 arms[2];
        for (int i = 0; i < 2; ++i) {
            if (!DLOG__calculate_point_and_vector(m_record.inputs[i], m_record.input_points[i], m_record.exact,
                                                  &points[i], &arms[i], &m_record.input_kind[i],
                                                  m_record.inputs[1 - i]))
                return false;
            double transform[16];
            m_record.transformed[i] = DLOG__check_geom(&m_record, m_record.inputs[i], transform);
            const auto motion = QDS::Math::Transform::from_4x4(transform);
            points[i] = motion(points[i]);
            arms[i] = motion(arms[i]);
        }
        std::ranges::copy(std::initializer_list{points[0] + arms[0], points[0], points[0] + arms[1]},
                          m_record.angle_points);
        return true;
    }

    void compute() override {
        m_record.method = kinds[m_kind].method;
        m_record.result_kind = kinds[m_kind].mode;
        m_record.create_option = m_reflex;
        std::ranges::fill(m_record.transformed, false);
        m_picks.selected.clear();
        DSS_TEMP_erase();
        of_objects() ? give_objects() : give_points();
        if (!DLOG__measure_data_is_available(&m_record)) return;
        if (of_objects() && !find_arms())
            m_record.error_code = MEASURE_no_angle;
        else
            DLOG__update_angle_geometry(&m_record, true, false);
    }

    // ---- Keeping ----
    bool is_on_screen() const override { return kinds[m_kind].method == JA_ANGLE_SCREEN; }
    bool gives_number() const override { return true; }
    tag_t ask_other() const override {
        if (!of_objects()) return m_points.ask_other();
        // An expression takes the angle of a component's objects as a number, also in the assembly itself.
        const auto* seen = std::ranges::find_if(m_record.inputs, [this](tag_t object) {
            return m_record.associative && object && OCC_is_occurrence(OCC_ask_own_of_work_part(object));
        });
        return seen == std::end(m_record.inputs) ? MeasureDialog::ask_other() : *seen;
    }
    bool can_be_kept() override {
        const auto rule = DLOG__measure_uses_ok(&m_record) ? DLOG__get_angle_ok_state : DLOG__get_angle_save_state;
        return has_result() && PickedPoints::passes(m_record, rule);
    }
    int prepare() override { return of_objects() ? 0 : m_points.make_smart_points(&m_record); }
    bool commit(DLG_cb_data_s* dialog) override { return DLOG__process_ang_ok(dialog, &m_record); }

    static constexpr int only_the_picks = -1;
    int m_kind = 0;
    bool m_reflex = false;
    SEL_list_s m_objects;
    PickedPoints m_points;
};

}  // namespace

static const SessionStep step{{.name = "measure angle", .start = [] {
                                   register_measure_command<MeasureAngle>("QDS::DlogUI::UICompMeasureAngle");
                               }}};
static const Command command{
    {.name = "Measure Angle",
     .menu = "Analysis",
     .help = "Measures the angle between two objects, or through three points. Associative keeps it in the part.",
     .obstacle = needs_work_part,
     .run = [] { MEASURE_angle_create_ui(); }}};
