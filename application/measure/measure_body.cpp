// The command that measures the volume, the mass, the weight, the centre and the moments of bodies.
#include "application/command.h"
#include "application/measure/left_out.h"
#include "application/measure/measure_dialog.h"
#include "application/start.h"
#include "corebase/om_set.h"
#include "modelaid/wcs_set.h"
#include "modelstore/collector.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "qdutilsint/measure/dlog_measure_info.h"
#include "qdutilsint/measure/dlog_measure_props.h"
#include "toolshelf/listed_value.h"
#include "userwords/user.h"

namespace {

class MeasureBody final : public MeasureDialog {
public:
    explicit MeasureBody(const UIFW_start_s& start) : MeasureDialog(start, DLOG_MEASURE_MASS_PROPS) {
        const auto* wanted = TAG_ask<QDS::Part::Unit::Type>(m_record.unit_type);
        if (wanted && GetMeasure(wanted->GetRef()) == MEASURE_FORCE) m_record.result_kind = DLOG_WEIGHT;
        if (has_stored_measure()) DLOG__initialize_edit_volume(&m_record, true, true);
        m_picks.mask |= GIT_GCB_CLASS_LIKE_SELECTION;
        m_picks.takes_whole_part = true;
        m_picks.selected = m_record.selection;
        const tag_t collector = std::exchange(m_record.collectors[0], NULL_TAG);  // the user's picks take its place
        if (collector) m_picks.selected.clear();
        for (const tag_t member : QDS::SC_ask_members(collector))
            if (const tag_t seen = JAUTL_MEASURE_MANAGER_ask_occurrence(member); ask_refusal(seen).empty())
                SEL_add_tag_to_list(&m_picks.selected, seen);
        m_list = DLOG__output_mass_prop_info;
    }
    int run() { return MeasureDialog::run("Measure Body", {}); }

private:
    std::string ask_refusal(tag_t object) const override {
        if (!MEASURE_ask_solid_bodies(object).empty()) return "";
        if (!MEASURE_is_all_loaded(object)) return "not all of it is loaded; \"Work Part\" loads a picked component";
        if (MEASURE_is_component_or_set(object)) return "it has no solid bodies";
        return ES_solid_is_a_sheet_body(object) ? "a sheet has no volume" : "it is no solid body";
    }
    std::string prompt() const override { return nat110("Select bodies or components"); }
    std::string describe() const override {
        const double* results = m_record.results;
        const std::string length = ask_symbol(m_record.length_unit);
        const auto moment = [](double value) { return LISTWIN_write_number(value, MEASURE_MOMENT_OF_INERTIA); };
        const auto& [x, y, z] = m_record.moments;
        return write_result("Volume", results[DLOG_VOLUME], m_record.volume_unit) + ", " +
               write_result("Surface Area", results[DLOG_SURFACE_AREA], m_record.area_unit) + "\n" +
               write_result("Mass", results[DLOG_MASS], m_record.mass_unit) + ", " +
               write_result("Weight", results[DLOG_WEIGHT], m_record.weight_unit) + "\n" + nat110("Centroid") + "=" +
               UI_write_point(m_record.centroid) + " " + length +
               (WCS_is_absolute() ? "" : std::string(" ") + nat110("(absolute)")) + ", " +
               write_result("Radius of Gyration", results[DLOG_GYRATION], m_record.length_unit) + "\n" +
               nat110("Principal Moments") + "=(" + moment(x) + ", " + moment(y) + ", " + moment(z) + ") " +
               ask_symbol(m_record.mass_unit) + "*" + length + "^2" +
               write_below(describe_doubts_of_mass(SEL_ask_tags_in_list(&m_picks.selected)));
    }
    // All there is, picked one by one, lacks what comes.
    std::string describe_keeping() const override {
        const tag_t whole = JAUTL_MEASURE_MANAGER_ask_occurrence(OCC_ask_whole_part(CONTEXT_ask_work_part()));
        if (m_picks.selected.size() < 2 || m_picks.selected.find(whole) || !MEASURE_is_all_loaded(whole)) return "";
        QDS::OM::Set picked, all;
        picked.add(MEASURE_ask_solid_bodies(SEL_ask_tags_in_list(&m_picks.selected)));
        all.add(MEASURE_ask_solid_bodies(whole));
        if (picked != all) return "";
        const char* text = nat110("These are all bodies that are there now. Pick %s to count later ones, too.");
        return QDS::UString::format(text, OM_ask_user_name(whole)).to_locale();
    }
    void compute() override {
        m_record.selection.clear();
        for (const SEL_selected_object_s& picked : m_picks.selected)
            for (const tag_t body : MEASURE_ask_solid_bodies(picked.tag))
                SEL_add_tag_to_list(&m_record.selection, body);
        DLOG__calculate_mass_props(&m_record, &m_record.selection, false);
    }
    bool can_be_kept() override {
        return has_result() &&
               (DLOG__measure_uses_ok(&m_record) ? DLOG__is_body_ok : DLOG__is_mass_prop_save_ok)(&m_record);
    }
    // A component is followed as a whole: with the bodies that it will have.
    bool commit(DLG_cb_data_s* dialog) override {
        const std::vector<tag_t> picked = SEL_ask_tags_in_list(&m_picks.selected);
        keep_unloaded();
        if (!m_record.collectors[0] && std::ranges::any_of(picked, MEASURE_is_component_or_set))
            m_record.collectors[0] = QDS::SC_create_collector(CONTEXT_ask_work_part(), picked);
        return DLOG__process_mass_ok(dialog, &m_record);
    }
};

}  // namespace

static const SessionStep step{
    {.name = "measure body", .start = [] { register_measure_command<MeasureBody>("QDS::DlogUI::UICompMeasureBody"); }}};
static const Command command{
    {.name = "Measure Body",
     .menu = "Analysis",
     .help = "Measures the volume, the mass, the weight, the centre and the moments of bodies. Associative "
             "keeps them in the part; they count later bodies, too, if you pick the part by its name.",
     .obstacle = needs_work_part,
     .run = [] { MEASURE_volume_create_ui(); }}};
