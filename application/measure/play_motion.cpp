// Moves components of the displayed assembly step by step, with the requirements checked on the way.
#include "application/command.h"
#include "application/measure/requirement.h"
#include "application/part_files/overtaken.h"
#include "application/start.h"
#include "corebase/error.h"
#include "corebase/scope.h"
#include "gaugework/sequencing.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/unit.h"
#include "motionseq/mseq.h"
#include "occtree/occ.h"
#include "qdutilsint/measure/dlog_measure_asmo.h"
#include "userwords/user.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/menus/mb.h"
#include "widgetry/selection/sel_command.h"
#include "widgetry/session/ui_app.h"

namespace {

// Where the motion rests, nothing shows any more what has failed on the way.
class MotionFailures final : public QDS::MOTO_event_listener {
public:
    // Without this call the listener hears of no steps; PlayMotion makes it once, in its
    // constructor.
    void watch(QDS::MSEQ_sequence* sequence) { init_create_for_sequence(MOTO_ask_manager(), sequence); }
    // Failures of an earlier run would otherwise be told again after the next one.
    void on_start_sequence(QDS::MSEQ_sequence*) override { m_first.clear(); }
    void on_end_step(const QDS::MSEQ_motion*) override;
    void tell() const;

private:
    std::vector<std::pair<const QDS::VALIDATION*, std::string>> m_first;  // of each requirement, and what it was
};
const QDS::OM::Class<MotionFailures, QDS::MOTO_event_listener> failures_class{"MotionFailures", "QDS::Application", 1};

void MotionFailures::on_end_step(const QDS::MSEQ_motion*) {
    const auto* constraint = DLOG__ask_current_constraint();
    // A step without computed measures is passed over, so a failure that occurs only there is not
    // recorded.
    if (!constraint || !constraint->GetIsComputed()) return;
    const std::string step =
        QDS::UString::format(nat110("On the way, first at step %d"), MSEQ_ask_player()->GetShownIndex() + 1)
            .to_locale();
    for (const QDS::VALIDATION* check : MQC_ask_checks_of_part(CONTEXT_ask_work_part())) {
        // Only the first failure of a requirement is kept. If it fails at steps 4 and 7, the text
        // names step 4.
        const bool is_known = std::ranges::count(m_first, check, &decltype(m_first)::value_type::first);
        // The description is taken now, because a later step can change what the requirement
        // reports.
        if (!is_known && is_broken_now(check)) m_first.emplace_back(check, step + ": " + describe_check(check));
    }
}

void MotionFailures::tell() const {
    // Requirements still broken are left out, since report has just listed them with their present
    // state.
    for (const auto& [check, text] : m_first)
        if (!is_broken_now(check)) UI_print("  " + text);
}

// Holds the sequence, its player and the dialog's values for one run of the command. The
// constructor switches the session to sequencing and the destructor switches it back, so the
// object has to live as long as the dialog.
class PlayMotion {
public:
    PlayMotion();
    ~PlayMotion();
    // A copy would delete the same listener twice, and its player would still point to the first
    // object's sequence.
    PlayMotion(const PlayMotion&) = delete;
    void run();

private:
    void add_motion();
    void play_to(int index);
    void report(int refusal) const;
    std::string ask_position() const;

    // Read before the constructor's body enters the other environment, so it holds the one to
    // return to.
    const std::string m_former_environment = UI_APP_ask_task_environment_name();
    QDS::MSEQ_sequence m_sequence{CONTEXT_ask_root_part()};
    // Keeps the address of m_sequence, so it has to be declared after it: members are built in
    // this order and destroyed in reverse.
    QDS::MSEQ_player m_player{&m_sequence};
    // Owned here, and deleted in the destructor's body, while the sequence it watches still
    // exists.
    MotionFailures* const m_failures = OM_create_object<MotionFailures>();
    QDUI_selection_s m_picks;
    QDS::MSEQ_motion m_motion{.step_count = 10};
    bool m_measures_on_the_way = true;
};

PlayMotion::PlayMotion() {
    m_failures->watch(&m_sequence);
    show_labels_of_checks();
    UI_APP_enter_task_environment("QD_ASSY_SEQ_MOT");
    MEASURE_switch_sequencing(true);
}

PlayMotion::~PlayMotion() {
    SEL_free_list(&m_picks.selected);
    OM_delete_object(m_failures);
    // Contained, so that an error neither escapes the destructor nor keeps the former environment
    // from being restored.
    ERROR_contain([] { MEASURE_switch_sequencing(false); });
    UI_APP_enter_task_environment(m_former_environment);
}

// A subassembly has its parts where they are in itself, and so have its measures, and the formulas that count on them.
static void tell_what_does_not_follow(tag_t component) {
    const std::vector<EXP_referenced_part_s> counted_on = EXP_ask_referenced_parts(CONTEXT_ask_work_part());
    std::vector<std::string> names;
    // Walks up from the component's parent and stops below the root. For a component in B, which
    // is in A under the root, it looks at B and A; for one directly under the root it looks at
    // nothing.
    for (component = OCC_ask_parent_of_part_occ(component); OCC_ask_parent_of_part_occ(component);
         component = OCC_ask_parent_of_part_occ(component)) {
        const tag_t part = OCC_ask_prototype_of_occ(component);
        // A subassembly is named only if the work part's expressions refer to it or it has
        // requirements of its own.
        if (std::ranges::count(counted_on, part, &EXP_referenced_part_s::part) || !MQC_ask_checks_of_part(part).empty())
            names.push_back(PART_name_for_display(part));
    }
    if (!names.empty()) UI_print("The motion doesn't change what is measured in " + UI_list(names) + ".");
}

void PlayMotion::add_motion() {
    constexpr int most_steps = 10000;
    // The first complaint that applies wins, so a missing component is told before a wrong step
    // count. The limit also stands in the message, and both must be changed together.
    const char* complaint = m_picks.selected.empty() ? "Select the component to move."
                            : m_motion.step_count < 1 || m_motion.step_count > most_steps
                                ? "A motion has from 1 to 10000 steps."
                                : nullptr;
    if (complaint) {
        mtErrorDialog("Play Motion", {nat110(complaint)});
        return;
    }
    m_motion.component = m_picks.selected.back().tag;
    // The values stay in m_motion, so pressing the button again adds one more motion with the same
    // numbers.
    m_sequence.AddMotion(m_motion);
    tell_what_does_not_follow(m_motion.component);
}

std::string PlayMotion::ask_position() const {
    // Shown indices count from 0 and the text from 1: index 9 of 30 steps reads "Step 10 of 30".
    return QDS::UString::format(nat110("Step %d of %d"), m_player.GetShownIndex() + 1, m_player.GetStepCount())
        .to_locale();
}

void PlayMotion::report(int refusal) const {
    UI_print(ask_position() + "." + (refusal ? " " + ERROR_decode(refusal) : ""));
    DLOG__set_playback(true);  // else the components stand where the assembly has them
    // Turns playback off however the function is left, and only after the listener has told its
    // failures, which also have to be judged with playback on.
    const QDS::AtEnd rests([] { DLOG__set_playback(false); });
    for (const QDS::VALIDATION* check : MQC_ask_checks_of_part(CONTEXT_ask_work_part()))
        UI_print("  " + describe_check(check));
    m_failures->tell();
}

void PlayMotion::play_to(int index) {
    // Set before each play, so a change of the toggle counts from the next one.
    MEASURE_switch_asmo_feedback(m_measures_on_the_way);
    const int from = m_player.GetShownIndex();
    // The index is passed on unclamped, as the buttons compute it; a refusal by the player comes
    // back as a code that report prints.
    report(m_player.PlayTo(index));
    const int frequency = DLOG__ask_frame_frequency();
    // Compares the positions really reached, in either direction. With a frequency of 5, going
    // from index 0 to 20 brings the note, while a single step never does.
    const bool left_some_out = m_measures_on_the_way && frequency > 1 && std::abs(m_player.GetShownIndex() - from) > 1;
    if (!left_some_out || MQC_ask_checks_of_part(CONTEXT_ask_work_part()).empty()) return;
    UI_print("  " + QDS::UString::format(nat110("One step in %d was measured; the toolbar's %s changes that."),
                                         frequency, nat110("Measurement Update Frequency"))
                        .to_locale());
}

static std::string describe_values() {
    using namespace QDS::Part::Unit;
    // The unit is that of the root part, the same part the sequence is made for.
    const auto unit = GetLocalizedSymbol(GetBaseType(CONTEXT_ask_root_part(), MeasureRef(MEASURE_LENGTH)));
    return QDS::UString::format(nat110("X, Y and Z in %s, Turn in degrees about Z at its origin"), unit).to_locale();
}

void PlayMotion::run() {
    tell_of_newly_overtaken_parts();
    m_picks.filter = {{RM_component}};
    // Keeps one component selected at most, the one add_motion takes.
    m_picks.callback = [this](auto*, auto*) { SEL_keep_latest(&m_picks); };
    // The action is captured by value, because the item is used after this call has returned.
    const auto button = [](const char* label, const std::function<void()>& act, const MT_enabled_if& enabled_if = {}) {
        return MT_item_s{MT_BUTTON, label, MT_on(MT_ACTIVATED, [=](auto*, auto*) { act(); }), enabled_if};
    };
    // Presses the main menu bar's own button, and may_ignore asks for that button's obstacle, so
    // both follow the same rule.
    const auto ignore = [] { MB_activate_button(MB_ask_main_menubar(), DLOG_ignore_violations_button); };
    const auto may_ignore = [] {
        return MB_ask_obstacle(MB_ask_main_menubar(), DLOG_ignore_violations_button).empty();
    };
    const auto rewind = [this] {
        m_player.Rewind();
        report(0);
    };
    // The fields write straight into this object's members, so the buttons find the current values
    // there without reading the dialog.
    mtDialogExtended("Select a component, and add its motion", "Play Motion",
                     {{MT_LABEL, MT_text_of([this] { return ask_position(); })},
                      button("Ignore Violations", ignore, MT_enabled_if(may_ignore)),
                      {MT_SELECTION, "", &m_picks},
                      SEL_start_with_preselected(&m_picks),
                      {MT_LABEL, describe_values()},
                      {MT_REAL, "X", &m_motion.shift.x},
                      {MT_REAL, "Y", &m_motion.shift.y},
                      {MT_REAL, "Z", &m_motion.shift.z},
                      {MT_REAL, "Turn", &m_motion.turn},
                      {MT_INTEGER, "Steps", &m_motion.step_count},
                      button("Add Motion", [this] { add_motion(); }),
                      {MT_TOGGLE, "Measure on the Way", &m_measures_on_the_way},
                      button("Play", [this] { play_to(m_player.GetStepCount() - 1); }),
                      button("Next Step", [this] { play_to(m_player.GetShownIndex() + 1); }),
                      button("Previous Step", [this] { play_to(m_player.GetShownIndex() - 1); }),
                      button("Rewind", rewind)});
}

}  // namespace

static std::string needs_assembly() {
    if (!OCC_ask_root_of_occ_part(CONTEXT_ask_root_part())) return "Display an assembly first.";
    // The sequence is made for the root part while the requirements come from the work part, so
    // the two have to be the same. An empty text means that nothing stands in the way.
    return CONTEXT_ask_in_context() ? "Make the displayed assembly the work part first." : "";
}

static void register_checking() {
    DLOG_measure_init_for_asmo_playback();
    DLOG_register_validate_ui();
}

static const SessionStep step{{.name = "motion", .start = register_checking}};
// The temporary PlayMotion lives until run returns; its destructor then ends sequencing, also when
// run is left by an exception that is caught further up.
static const Command command{{.name = "Play Motion",
                              .menu = "Analysis",
                              .help = "Moves components step by step, and checks the requirements on the way.",
                              .obstacle = needs_assembly,
                              .run = [] { PlayMotion().run(); }}};
