// The command that measures the area and the perimeter of faces.
#include "application/command.h"
#include "application/measure/measure_dialog.h"
#include "application/start.h"
#include "modelstore/displayable.h"
#include "modelstore/solid_kinds.h"
#include "qdutilsint/measure/dlog_measure_info.h"
#include "qdutilsint/measure/dlog_measure_props.h"

namespace {

// Measures the area and the perimeter of the picked faces and can keep them in the part. The
// constructor takes the faces of a stored measure into m_picks, which is the source from then on.
// Each compute copies the picks into m_record before it calculates, and the description, the check
// and the commit work on that record.
class MeasureFace final : public MeasureDialog {
public:
    explicit MeasureFace(const UIFW_start_s& start) : MeasureDialog(start, DLOG_MEASURE_FACE_PROPS) {
        if (has_stored_measure()) DLOG__initialize_edit_face(&m_record, true, true);
        // Has to follow the loading above, which may fill the record's selection.
        m_picks.selected = m_record.selection;
        m_record.collectors[0] = NULL_TAG;  // the user's picks take its place
        m_list = DLOG__output_face_prop_info;
    }
    int run() { return MeasureDialog::run("Measure Face", {}); }

private:
    // An empty text accepts the object.
    std::string ask_refusal(tag_t object) const override { return RM_is_solid(object, RM_face) ? "" : "it is no face"; }
    bool takes_faces() const override { return true; }
    std::string prompt() const override { return nat110("Select faces"); }
    std::string describe() const override {
        return write_result("Area", m_record.results[DLOG_FACE_AREA], m_record.area_unit) + ", " +
               write_result("Perimeter", m_record.results[DLOG_FACE_PERIMETER], m_record.length_unit);
    }
    void compute() override {
        m_record.selection = m_picks.selected;
        // Gets the record's own selection, so the copy above must come first.
        DLOG__calculate_face_props(&m_record, &m_record.selection, false);
    }
    bool can_be_kept() override {
        // The rule for keeping depends on whether the uses chosen in the record are in order;
        // without a result neither is asked.
        return has_result() && (DLOG__measure_uses_ok(&m_record) ? DLOG__is_face_ok : DLOG__is_face_save_ok)(&m_record);
    }
    bool commit(DLG_cb_data_s* dialog) override {
        keep_unloaded();
        return DLOG__process_face_ok(dialog, &m_record);
    }
};

}  // namespace

static const SessionStep step{
    {.name = "measure face", .start = [] { register_measure_command<MeasureFace>("QDS::DlogUI::UICompMeasureFace"); }}};
static const Command command{
    {.name = "Measure Face",
     .menu = "Analysis",
     .help = "Measures the area and the perimeter of faces. Associative keeps them in the part.",
     .obstacle = needs_work_part,
     .run = [] { MEASURE_area_create_ui(); }}};
