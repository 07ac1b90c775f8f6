// The command that measures the coordinates of a point.
#include "application/command.h"
#include "application/measure/measure_dialog.h"
#include "application/measure/picked_points.h"
#include "application/start.h"
#include "gaugework/points.h"
#include "qdutilsint/measure/dlog_measure_info.h"
#include "qdutilsint/measure/dlog_measure_point.h"

namespace {

// Measures the coordinates of a point and its distance from the origin, in the work, the absolute
// or a selected coordinate system. A gesture is split into the point, held by m_point, and the
// reference, held by m_system. Compute writes both into m_record, rebuilds the selection from them
// and calculates. An object counts as a reference if a coordinate system can be had from it, for
// which the query answers zero.
bool is_coordinate_system(tag_t object) {
    QDS::Math::Transform system;
    return !MEASURE_ask_coordinate_system(object, &system);
}

class MeasurePoint final : public MeasureDialog {
public:
    explicit MeasurePoint(const UIFW_start_s& start) : MeasureDialog(start, DLOG_MEASURE_POINT) {
        m_picks.mask |= PickedPoints::gestures;
        m_list = DLOG__output_point_info;
        if (!has_stored_measure() || !DLOG__initialize_edit_point(&m_record, true, true)) return;
        m_point.load(m_record.inputs[0]);
        // The second input is taken over only if it still yields a coordinate system; otherwise
        // m_system stays null and the prompt asks for one.
        if (is_coordinate_system(m_record.inputs[1]))
            m_system = JAUTL_MEASURE_MANAGER_ask_occurrence(m_record.inputs[1]);
    }
    int run() {
        // The menu works on result_kind itself, so the order of its rows must match the values of
        // the JA_POINT constants.
        return MeasureDialog::run("Measure Point", {{MT_OPTION_MENU, "Reference", &m_record.result_kind,
                                                     MT_rows{"Work", "Absolute", "Selected"}, on_change()}});
    }

private:
    bool needs_system() const { return m_record.result_kind == JA_POINT_IN_CSYS; }

    std::string ask_refusal(tag_t object) const override {
        return needs_system() && is_coordinate_system(object) ? "" : PickedPoints::ask_refusal(object);
    }
    void take_gesture() override {
        m_point.take(m_picks, 1);
        // Cleared first, so that a reference taken out of the selection is forgotten. If there are
        // several, the last one wins, which lets a new pick replace the one that compute put back.
        if (needs_system()) m_system = NULL_TAG;
        for (const SEL_selected_object_s& picked : m_picks.selected)
            if (is_coordinate_system(picked.tag)) m_system = picked.tag;
    }
    std::string prompt() const override {
        if (!m_point.size()) return nat110("Select the point");
        return needs_system() && !m_system
                   ? nat110("Select a coordinate system, a datum plane or a component as the reference")
                   : "";
    }
    std::string describe() const override {
        return write_point(m_record.point_coordinates) + ", " + write_value() + nat110(" from the origin");
    }

    void compute() override {
        m_point.give(&m_record, 1);
        // Another Reference leaves m_system alone, so it is there again when the user returns to
        // Selected.
        m_record.inputs[1] = needs_system() ? m_system : NULL_TAG;
        m_record.input_kind[1] = m_record.inputs[1] ? JA_OBJECT_INPUT : JA_NO_INPUT;
        // The selection is made anew from what was understood of the gesture, so replaced picks
        // vanish from it.
        m_picks.selected.clear();
        m_point.add_existing_to(&m_picks.selected);
        if (m_record.inputs[1]) SEL_add_tag_to_list(&m_picks.selected, m_system);
        if (DLOG__measure_data_is_available(&m_record)) DLOG__calculate_point_measurement(&m_record);
    }

    bool can_be_kept() override {
        const auto rule = DLOG__measure_uses_ok(&m_record) ? DLOG__get_point_ok_state : DLOG__get_point_save_state;
        return has_result() && PickedPoints::passes(m_record, rule);
    }
    std::string ask_obstacle() const override {
        // Only a result in the work coordinate system has this obstacle of its own.
        if (!has_result() || m_record.result_kind != JA_POINT_IN_WCS) return MeasureDialog::ask_obstacle();
        return nat110("A kept measure doesn't follow the work coordinate system. Choose another Reference.");
    }
    // A nonzero answer from m_point is passed on to the caller.
    int prepare() override { return m_point.make_smart_points(&m_record); }
    bool commit(DLG_cb_data_s* dialog) override { return DLOG__process_point_ok(dialog, &m_record); }

    PickedPoints m_point;
    tag_t m_system = NULL_TAG;
};

}  // namespace

static const SessionStep step{{.name = "measure point", .start = [] {
                                   register_measure_command<MeasurePoint>("QDS::DlogUI::UICompMeasurePoint");
                               }}};
static const Command command{{.name = "Measure Point",
                              .menu = "Analysis",
                              .help = "Measures the coordinates of a point. Associative keeps them in the part.",
                              .obstacle = needs_work_part,
                              .run = [] { MEASURE_point_create_ui(); }}};
