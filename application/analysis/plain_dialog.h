// The dialog of an analysis object: what it is of, and the settings of its kind. A kind registers its own under the
// name of its command, and says in one function what the settings' items are:
//
//   static const AnalysisDialog<LRAO_PARM_s> radius{{.command = "QDS::ModlAOUI::LocalRadiusAnalysis",
//                                                    .title = "Local Radius",
//                                                    .targets = {"Face", {{RM_solid, -1, SEL_any_face}}},
//                                                    .add_items = [](AnalysisItems& items, LRAO_PARM_s& parms) {
//                                                        items.toggle("Least Radius", &parms.shows_least);
//                                                    }}};
#pragma once
#include <array>

#include "application/analysis/editors.h"
#include "shapeops/ao.h"
#include "shapeops/ao_lengths.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel.h"

struct AnalysisPicks {
    const char* label = nullptr;  // null: it has none of these
    SEL_filter_s filter{};
};

class AnalysisItems {  // each item changes the analysis at once
public:
    using Rule = std::function<bool()>;  // none: the item always shows
    using Ask = std::function<const QDS::AO*()>;
    AnalysisItems(MT_items& items, MT_on on_change, Ask ask_analysis, tag_t& ground)
        : ask_analysis(std::move(ask_analysis)), m_items(items), m_on_change(std::move(on_change)), m_ground(ground) {}
    const Ask ask_analysis;  // null while nothing is picked

    void toggle(const char* label, bool* value, Rule shown = {});
    void menu(const char* label, int* value, MT_rows rows, Rule shown = {});  // rows without a text aren't offered
    void integer(const char* label, int* value, int least, int most, Rule shown = {});
    void real(const char* label, double* value, Rule shown = {});
    void percent(const char* label, double* value);
    // In the part's own unit, which the label tells where the user sees or prefers another one. The power is that of
    // the length in it: -1 for a curvature, 0 for an angle.
    void length(const char* label, double* value, Rule shown = {});
    void measure(const char* label, std::function<int()> ask_power, double* value, Rule shown = {});
    void color(const char* label, int* value, Rule shown = {});
    void angle(const char* label, std::string* formula, Rule shown = {});  // it may be empty
    void button(const char* label, std::function<void()> act, Rule shown = {});
    // The user chooses a plane by the work coordinate system, the view or an object, which it then follows; it is told
    // in the part's space.
    void plane(const char* label, std::function<QDS::Math::Vector3()> ask_normal,
               std::function<void(const QDS::Math::Transform&)> set, Rule shown = {});
    void also(std::function<void()> act);  // the last item does this first
    void need_picks();                     // for the last item: before there are any, its value isn't known

private:
    template <class... Parts> void add(int kind, std::string label, Rule shown, Parts... parts);

    MT_items& m_items;
    MT_on m_on_change;
    tag_t& m_ground;
};

// What curves and faces may be off where they meet, and how far apart they don't count as meeting.
inline bool measures_product(const SCAO_PARM_s& parms) { return parms.curvature == SCAO_PARM_s::gaussian; }
inline bool measures_product(const CCAO_PARM_s&) { return false; }
template <class Parms> void add_joint_limits(AnalysisItems& items, Parms& parms, bool* marks) {
    items.toggle("Mark Out Of Tolerance", marks);
    items.toggle("Only Out Of Tolerance", &parms.shows_out_of_tolerance);
    const auto needs_tolerance = [&parms, marks] { return *marks || parms.shows_out_of_tolerance; };
    for (int i = 0; i < 4; ++i)
        items.measure(
            std::array{"G0 Tolerance", "G1 Tolerance", "G2 Tolerance", "G3 Tolerance"}[i],
            [&parms, i] { return AO_ask_power_of_joint(i, measures_product(parms)); }, &parms.tolerances[i],
            needs_tolerance);
    items.length("Distance Threshold", &parms.distance_threshold);
    items.real("Angular Threshold", &parms.angular_threshold);
}

struct AnalysisPick {  // what the user has just picked, and where, in the space of its part
    const QDS::RM_entity& target;
    QDS::Math::Point3 at;
};

struct AnalysisObjects {
    std::vector<tag_t> targets, guides;
};

struct AnalysisRun {  // of a dialog whose settings somebody else holds
    const char* title;
    const AnalysisPicks &targets, &guides;
    std::function<void(AnalysisItems&)> add_items{};
    std::function<void(const QDS::AO&)> load{};
    std::function<void(QDS::AO*, tag_t ground)> store{};
    std::function<QDS::AO*(const std::vector<tag_t>& targets)> create{};
    std::function<void(const std::vector<tag_t>& targets)> fit{};  // these three may be missing
    std::function<void(const AnalysisPick&)> take_pick{};
    std::function<AnalysisObjects(const AnalysisObjects& picked)> arrange{};
    std::function<bool()> takes_guides{};  // missing: always
};
int run_analysis_dialog(const AnalysisRun& run, const UIFW_start_s& start);

template <class Parms> struct AnalysisDialog_s {
    const char *command, *title;
    AnalysisPicks targets{}, guides{};
    std::function<void(AnalysisItems& items, Parms& parms)> add_items{};
    std::function<void(Parms& parms)> begin{};  // where a new analysis departs from the record's own defaults
    std::function<void(Parms& parms)> open{};   // also when it is edited
    std::function<void(Parms& parms, const std::vector<tag_t>& targets)> fit{};  // a new one
    std::function<void(Parms& parms, const AnalysisPick& pick)> take_pick{};
    std::function<AnalysisObjects(const Parms& parms, const AnalysisObjects& picked)>
        arrange{};                                           // what is meant by them
    std::function<bool(const Parms& parms)> takes_guides{};  // where only some settings use them
    std::function<bool(const Parms& parms)> edits{};         // where several dialogs share a kind
};

template <class Parms> struct AnalysisDialog {
    explicit AnalysisDialog(AnalysisDialog_s<Parms> dialog) {
        UIFW_register_command(dialog.command, [dialog](const UIFW_start_s& start) {
            Parms parms;
            AO_take_to_work_part(&parms, PART_metric);  // a new record is in millimetres
            if (dialog.begin) dialog.begin(parms);
            if (dialog.open) dialog.open(parms);
            AnalysisRun run{dialog.title, dialog.targets, dialog.guides};
            run.add_items = [&](AnalysisItems& items) { dialog.add_items(items, parms); };
            run.load = [&](const QDS::AO& analysis) {
                parms = analysis.GetParms<Parms>();
                if (dialog.open) dialog.open(parms);
            };
            run.store = [&](QDS::AO* analysis, tag_t ground) { analysis->SetParms(parms, ground); };
            run.create = [&](const std::vector<tag_t>& targets) { return QDS::AO::Create(targets, parms); };
            if (dialog.fit) run.fit = [&](const std::vector<tag_t>& targets) { dialog.fit(parms, targets); };
            if (dialog.take_pick) run.take_pick = [&](const AnalysisPick& pick) { dialog.take_pick(parms, pick); };
            if (dialog.arrange)
                run.arrange = [&](const AnalysisObjects& picked) { return dialog.arrange(parms, picked); };
            if (dialog.takes_guides) run.takes_guides = [&] { return dialog.takes_guides(parms); };
            return run_analysis_dialog(run, start);
        });
        AnalysisEditor(dialog.command, [edits = dialog.edits](const QDS::AO& analysis) {
            return analysis.GetKind() == Parms::kind && (!edits || edits(analysis.GetParms<Parms>()));
        });
    }
};
