// The requirements library: the dialogs in which limits are given or chosen, and the checks made of them.
#include "application/measure/requirement.h"

#include <algorithm>
#include <map>

#include "application/command.h"
#include "application/console/object_names.h"
#include "application/console/values.h"
#include "application/measure/left_out.h"
#include "application/measure/measure_name.h"
#include "application/part_files/overtaken.h"
#include "application/start.h"
#include "corebase/libraries.h"
#include "corebase/om_referrers.h"
#include "corebase/om_set.h"
#include "corebase/scope.h"
#include "featurecore/update_marks.h"
#include "gaugework/measure.h"
#include "gaugework/overlap.h"
#include "gaugework/sequencing.h"
#include "modelstore/behind.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_order.h"
#include "modelstore/part_file.h"
#include "modelstore/stub.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"
#include "qdutilsint/measure/dlog_measure_label.h"
#include "scriptrec/update.h"
#include "spacework/scalar.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/session/evt.h"

using namespace QDS::Part::Unit;
using QDS::EXP_generic;
using QDS::VALIDATION;

// Outlives the dialog, because define and select_existing hand out its address as
// requirement_result. The next OK overwrites it, so whoever wants to keep the content copies it,
// as MeasureRequirements::add does.
static WantedRequirement answer;                // by the last dialog
static std::vector<std::string> names_to_come;  // of requirements that the open dialog has yet to make

constexpr const char* title = "Requirement";
static const MQC_requirement_s unlimited;

static std::vector<VALIDATION*> ask_checks() { return MQC_ask_checks_of_part(CONTEXT_ask_work_part()); }

// The choice is stored as 0, 1 or 2 and later serves as an index into the measure's expressions.
// Where the menu is hidden, the caller's 0 stays.
static MT_item_s coordinate_item(const DLOG__requirement_s* exchange, int* coordinate) {
    return {MT_OPTION_MENU, "Coordinate", coordinate, MT_rows{"X", "Y", "Z"},
            MT_attribute(MT_VISIBLE, exchange->requirement_kind == DLOG_point_requirement)};
}

// ---- Giving the limits ----
static std::string propose_name() {
    std::vector<std::string> taken = names_to_come;
    for (const VALIDATION* check : ask_checks()) taken.push_back(check->GetUserObjectName());
    std::string name;
    // The number of names taken is only a first guess. With Gap and Requirement 3 taken,
    // Requirement 3 is tried first and the loop moves on to Requirement 4. Gaps below aren't
    // filled.
    std::size_t number = taken.size();
    do name = "Requirement " + std::to_string(++number);
    while (std::ranges::find(taken, name) != taken.end());
    return name;
}

// Edits a copy of the requirement and writes it back only on OK, so a caller may ignore the
// response and still hold the former limits after a cancel.
static int ask_limits(WantedRequirement* wanted, MT_item_s coordinate) {
    enum Limits { at_least, at_most, between };
    // This list and Limits must keep the order of their menu rows, since the menus work on the
    // index.
    constexpr JA_VALIDATION_result severities[] = {JA_VALIDATION_failed, JA_VALIDATION_warning,
                                                   JA_VALIDATION_information};
    MQC_requirement_s required = wanted->requirement;
    // A requirement with neither limit opens as At Least, because the maximum is looked at first.
    // One from define has a minimum of 0 and no maximum, so it does as well.
    int limits = required.most == unlimited.most ? at_least : required.least == unlimited.least ? at_most : between;
    int severity = std::ranges::find(severities, required.severity) - severities;
    // The side without a limit gets 0, so that a user who switches the menu finds a plain number
    // in the field that appears. After OK the mark for no limit is put back, by the menu's final
    // choice.
    if (limits == at_least) required.most = 0;
    if (limits == at_most) required.least = 0;

    const auto check = [&](auto*, auto*) {
        // The limits are compared only for Between: with At Least 15 the hidden maximum is 0, and
        // comparing them would refuse a good entry. Equal limits are accepted.
        const char* complaint = required.name.empty() ? "Give the requirement a name."
                                : limits == between && required.least > required.most
                                    ? "The minimum is above the maximum."
                                    : nullptr;
        if (complaint) mtErrorDialog(title, {nat110(complaint)});
        return !complaint;
    };
    const std::string symbol = wanted->unit.IsValid() ? GetLocalizedSymbol(wanted->unit) : "";
    const std::string unit = symbol.empty() ? "" : " (" + symbol + ")";
    const int response =
        mtDialogExtended("Give the limits", title,
                         {{MT_TEXT, "Name", &required.name},
                          {MT_OPTION_MENU, "Limits", &limits, MT_rows{"At Least", "At Most", "Between"}},
                          {MT_REAL, "Minimum" + unit, &required.least, MT_shown_if([&] { return limits != at_most; })},
                          {MT_REAL, "Maximum" + unit, &required.most, MT_shown_if([&] { return limits != at_least; })},
                          {MT_OPTION_MENU, "Severity", &severity, MT_rows{"Error", "Warning", "Information"}},
                          std::move(coordinate),
                          {MT_OK_CB, check}});
    if (response != MT_OK) return response;

    if (limits == at_least) required.most = unlimited.most;
    if (limits == at_most) required.least = unlimited.least;
    required.severity = severities[severity];
    wanted->requirement = required;
    return response;
}

// A null requirement_unit leaves the unit empty, which create_check accepts for any kind of value.
// On a cancel, neither answer nor the exchange gets a new result.
static int define(DLOG__requirement_s* exchange) {
    WantedRequirement given{{.name = propose_name(), .least = 0}};
    if (exchange->requirement_unit) given.unit = exchange->requirement_unit->GetRef();
    const int response = ask_limits(&given, coordinate_item(exchange, &given.coordinate));
    if (response == MT_OK) exchange->requirement_result = &(answer = given);
    return response;
}

// ---- One that another measure has ----
static int select_existing(DLOG__requirement_s* exchange, int) {
    std::vector<VALIDATION*> checks;  // one for each requirement
    for (VALIDATION* check : ask_checks())
        if (std::ranges::none_of(checks, [check](auto* other) { return other->SharesRequirement(check); }))
            checks.push_back(check);
    if (checks.empty()) {
        mtErrorDialog(title, {nat110("The work part has no requirement yet.")});
        return MT_CANCEL;
    }
    MT_rows names;
    for (const VALIDATION* check : checks) names.push_back(check->GetUserObjectName());
    int row = 0, coordinate = 0;
    const int response = mtDialogExtended(
        "Choose a requirement", title, {{MT_OPTION_MENU, "Name", &row, names}, coordinate_item(exchange, &coordinate)});
    if (response != MT_OK) return response;
    // The limits are in the unit of the expression that was checked, so that unit goes with them.
    // The tag lets later changes in MeasureRequirements reach the same requirement.
    answer = {checks[row]->GetRequirement(), checks[row]->GetExpression()->GetUnit(), coordinate, checks[row]->tag()};
    exchange->requirement_result = &answer;
    return response;
}

// ---- Checks ----
static int create_check(DLOG__requirement_s* exchange) {
    // Needs a requirement_result that points to a WantedRequirement, as define, select_existing
    // and MeasureRequirements::apply set it.
    const auto& [required, unit, coordinate, shared] =
        *static_cast<const WantedRequirement*>(exchange->requirement_result);
    EXP_generic* expression = EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), exchange->requirement_text);
    // The text names one expression of the measure. Coordinate 0 keeps that one, while 1 or 2
    // takes another from the measure's list. Where the list is too short, as for 2 in a list of
    // one, nothing is left and the first complaint below applies.
    if (const SCALAR_so* scalar = SCALAR_ask_of_expression(expression); scalar && coordinate)
        expression = coordinate < std::ssize(scalar->GetExpressions()) ? scalar->GetExpressions()[coordinate] : nullptr;
    // The missing expression is tested first, as the second test reads its unit. An empty unit
    // passes, and so does another unit of the same measure, such as inches for millimetres.
    const char* complaint = !expression ? "The part keeps no such value."
                            : unit != TypeRef() && GetMeasure(unit) != GetMeasure(expression->GetUnit())
                                ? "Its limits are for another kind of value."
                                : nullptr;
    if (complaint) {
        mtErrorDialog(title, {nat110("The requirement could not be put on the measurement."), nat110(complaint)});
        return MT_CANCEL;
    }
    // The limits go into the check in the expression's own unit: at least 2 cm on a value in
    // millimetres becomes at least 20.
    MQC_create_check(expression, MQC_convert(required, unit, expression->GetUnit()));
    return MT_OK;
}

// ---- Those of one measure ----
void MeasureRequirements::load(tag_t measure) {
    const SCALAR_so* scalar = SCALAR_ask(measure);
    if (!scalar) return;
    for (const VALIDATION* check : ask_checks()) {
        // Lets load run again while the dialog is open. Checks already listed stay as the user has
        // changed them, and withdrawn ones, which the part still has until apply, don't come back.
        const bool is_known = std::ranges::find(m_all, check->tag(), &One::check) != m_all.end() ||
                              std::ranges::find(m_withdrawn, check->tag()) != m_withdrawn.end();
        // The check's own tag goes in twice: as check it marks the entry as existing, and as
        // shared it lets adapt and apply find the requirement.
        if (!is_known && SCALAR_ask_of_expression(check->GetExpression()) == scalar)
            m_all.push_back(
                {{check->GetRequirement(), check->GetExpression()->GetUnit(), 0, check->tag()}, check->tag()});
    }
}

// Several values of the measure may have one requirement. What the user has changed of it here counts for all of them.
static void adapt(WantedRequirement* wanted, const WantedRequirement& changed) {
    // A requirement that was newly defined has no shared check, so it neither changes others nor
    // is changed by them. The coordinate and the tag stay as they are, since they belong to the
    // single value.
    const auto *check = TAG_ask<VALIDATION>(wanted->shared), *its = TAG_ask<VALIDATION>(changed.shared);
    if (!check || !its || !check->SharesRequirement(its)) return;
    wanted->requirement = changed.requirement;
    wanted->unit = changed.unit;
}

void MeasureRequirements::add(DLG_cb_data_s* dialog, DLOG__measurement_data_s* record) {
    const QDS::Meanwhile names(names_to_come);
    for (const One& one : m_all)
        if (!one.check) names_to_come.push_back(one.wanted.requirement.name);
    DLOG__req_dialog(dialog, record);
    // The flag is taken back at once, because the check is to be made in apply, which raises it
    // again for each new requirement.
    if (!std::exchange(record->requirement_pending, false)) return;
    One added{*static_cast<WantedRequirement*>(record->requirement.requirement_result)};
    // A requirement chosen from the part still has the limits stored there. If it was changed here
    // before, say from 10 to 12, the new entry takes the 12 as well.
    for (const One& one : m_all) adapt(&added.wanted, one.wanted);
    m_all.push_back(std::move(added));
}

std::vector<MeasureRequirements::One>::iterator MeasureRequirements::choose() {
    int row = 0;
    MT_rows names;
    for (const One& one : m_all) names.push_back(one.wanted.requirement.name);
    const bool is_chosen = names.size() == 1 || mtDialogExtended("Choose a requirement", title,
                                                                 {{MT_OPTION_MENU, "Name", &row, names}}) == MT_OK;
    return is_chosen ? m_all.begin() + row : m_all.end();
}

void MeasureRequirements::change() {
    const auto chosen = choose();
    if (chosen == m_all.end()) return;
    const auto* known = TAG_ask<VALIDATION>(chosen->wanted.shared);
    // A new entry has no check of its own, so the one it was chosen from counts as another value,
    // and the notice appears even if nothing else shares the requirement.
    const bool is_shared = known && std::ranges::any_of(ask_checks(), [&](const VALIDATION* check) {
                               return check->tag() != chosen->check && known->SharesRequirement(check);
                           });
    ask_limits(&chosen->wanted,
               {MT_LABEL, is_shared ? nat110("A change counts for all values that have this requirement.") : ""});
    // Brings the other entries of the same requirement in line, so that apply doesn't set the old
    // limits again through one of them.
    for (One& one : m_all) adapt(&one.wanted, chosen->wanted);
}

void MeasureRequirements::withdraw() {
    const auto chosen = choose();
    if (chosen == m_all.end()) return;
    if (chosen->check) m_withdrawn.push_back(chosen->check);
    m_all.erase(chosen);
}

bool MeasureRequirements::has_new() const { return std::ranges::find(m_all, NULL_TAG, &One::check) != m_all.end(); }

// Existing checks are passed over, as they already sit on their expression. What counts is the
// kind of measure and not the unit: limits in inches suit a length in millimetres but not an
// angle. A null unit suits them all.
bool MeasureRequirements::suit(const Type* unit) const {
    return std::ranges::all_of(m_all, [unit](const One& one) {
        const TypeRef given = one.wanted.unit;
        return one.check || given == TypeRef() || !unit || GetMeasure(given) == GetMeasure(unit->GetRef());
    });
}

std::string MeasureRequirements::list_names() const {
    std::string names;
    for (const One& one : m_all) names += (names.empty() ? "Required: " : ", ") + one.wanted.requirement.name;
    return names;
}

int MeasureRequirements::apply(DLOG__measurement_data_s* record) const {
    bool has_changed = !m_withdrawn.empty();
    for (const tag_t check : m_withdrawn)
        if (const int error = OrvaneOpen::Update.AddToDeleteList.journalled(check)) return error;
    for (One one : m_all) {
        // Setting only what differs spares an update when nothing was changed. It also serves a
        // new entry chosen from an existing check: its changed limits go to the requirement that
        // is there.
        if (auto* check = TAG_ask<VALIDATION>(one.wanted.shared);
            check && check->GetRequirement() != one.wanted.requirement) {
            check->SetRequirement(one.wanted.requirement, one.wanted.unit);
            has_changed = true;
        }
        if (one.check) continue;
        // The record is pointed at the loop's copy, which create_check reads and which is gone
        // after this turn.
        const QDS::Meanwhile wanted(record->requirement.requirement_result, &one.wanted);
        record->requirement_pending = true;
        DLOG__create_requirement_check(record);
    }
    return has_changed ? OrvaneOpen::Update.DoUpdate.journalled(UNDO_QD_ask_latest_mark()) : 0;
}

// ---- Results ----
static std::vector<const EXP_generic*> ask_grounds(const EXP_generic* expression) {
    return EXP_follow(std::vector{expression}, EXP_ask_directly_used);
}
static bool rests_on(const EXP_generic* expression, bool (*is_so)(const EXP_generic*)) {
    return std::ranges::any_of(ask_grounds(expression), is_so);
}
static bool is_in_overlap(const EXP_generic* result) { return MEASURE_ask_overlap(result->tag()) == MQC_overlap; }
static bool may_overlap(const EXP_generic* result) { return MEASURE_ask_overlap(result->tag()) == MQC_overlap_unknown; }

// What it measured is gone, or what it took from another part. One that only waits, for a delayed model or a closed
// part, is not lost.
static bool is_lost(const EXP_generic* result) { return EXP_has_broken_link(result) || MEASURE_is_lost(result->tag()); }

static bool is_beyond(JA_VALIDATION_result result) {
    // Relies on the order in which describe_check names the results: information, warning and
    // failed lie beyond the limits, while unknown and skipped, which come after failed, don't.
    return result != JA_VALIDATION_passed && result <= JA_VALIDATION_failed;
}
bool is_broken_now(const VALIDATION* check) {
    const EXP_generic* expression = check->GetExpression();
    // Without a value for the step the answer is no, even if the stored result is a failure. The
    // value is handed over by address, so that the check is judged by it and not by the stored
    // one.
    std::optional<double> value = MEASURE_ask_asmo_value(expression);
    if (!value) return false;
    return is_beyond(DLOG_evaluate_requirements(check, expression, &*value));
}

// A measure keeps its unit when the part comes to prefer another, but its label doesn't.
static TypeRef ask_shown_unit(const EXP_generic* expression) {
    const TypeRef own = expression->GetUnit();
    const SCALAR_so* measured = own.IsValid() ? SCALAR_ask_of_expression(expression) : nullptr;
    const bool has_label = measured && measured->GetFeature();
    return has_label ? GetInfoType(OM_ask_object_tag(expression->GetPart()), GetMeasure(own)) : own;
}

// Why the value can't be relied upon, or nothing.
static std::string describe_doubt(const EXP_generic* expression) {
    // The first reason found is the only one given: a state of the expression itself, then a
    // certain overlap in what it is computed from, then a possible one.
    const std::string state = DUC_describe_state(expression->tag());
    if (!state.empty()) return state;
    if (rests_on(expression, is_in_overlap)) return "they overlap";
    return rests_on(expression, may_overlap) ? "they may overlap" : "";
}

std::string describe_check(const VALIDATION* check) {
    // Indexed by the result, so the order must follow JA_VALIDATION_result.
    static constexpr const char* results[] = {"passed", "information", "warning", "failed", "unknown", "skipped"};
    const EXP_generic* expression = check->GetExpression();
    const MQC_requirement_s required = check->GetRequirement();
    const std::string name = name_requirement(check);
    // Only a number can be converted and compared, so any other value ends here as unknown.
    const auto* stored = std::get_if<QDS::Formula::Number>(&expression->GetValue());
    if (!stored) return name + ": " + results[JA_VALIDATION_unknown];

    const TypeRef own = expression->GetUnit(), shown = ask_shown_unit(expression);
    // Value and limits are in the expression's unit and go through the same conversion. Where
    // labels are in inches, a value of 25.4 mm with at least 50.8 mm reads as 1 and at least 2.
    const auto write = [&](double value) { return write_value(Convert(own, shown, value), shown); };
    const std::optional<double> in_motion = MEASURE_ask_asmo_value(expression);
    double value = in_motion.value_or(stored->value);
    std::string text = name + ": " + write(value);
    if (required.least != unlimited.least) text += ", at least " + write(required.least);
    if (required.most != unlimited.most) text += ", at most " + write(required.most);
    text += std::string(", ") + results[DLOG_evaluate_requirements(check, expression, &value)];
    const std::string doubt = describe_doubt(expression);
    return doubt.empty() ? text : text + " (" + doubt + ")";
}

void show_labels_of_checks() {
    std::vector<FEATURE_RECORD*> measures;
    for (const VALIDATION* check : ask_checks())
        if (const SCALAR_so* scalar = SCALAR_ask_of_expression(check->GetExpression()))
            if (scalar->GetFeature() && !SUP_is_feature_suppressed(scalar->GetFeature()))
                measures.push_back(scalar->GetFeature());
    DLOG__inquire_measure_features(measures);
}

static std::vector<tag_t> ask_weighed() {
    // The measures are looked for below the checked expression, too, so a limit on a formula that
    // adds up masses reaches the objects of them all. The set keeps an object used twice from
    // being listed twice.
    QDS::OM::Set weighed;
    for (const VALIDATION* check : ask_checks())
        for (const EXP_generic* result : ask_grounds(check->GetExpression()))
            if (const SCALAR_so* scalar = SCALAR_ask_of_expression(result);
                scalar && MEASURE_ask_rules(scalar->GetKind()).is_weighed)
                for (const QDS::OM::Object* used : scalar->GetUsed()) weighed.insert(used->tag());
    return {weighed.begin(), weighed.end()};
}

// Names its part, unless the user works there.
static std::string describe_in_part(const VALIDATION* check) {
    const tag_t part = OM_ask_object_tag(check->GetPart());
    return (part == CONTEXT_ask_work_part() ? "" : OM_ask_user_name(part) + ": ") + describe_check(check);
}

// Its value may be missing, or the last one that is known.
static bool is_surely_met(const VALIDATION* check) {
    return check->GetResult() == JA_VALIDATION_passed && describe_doubt(check->GetExpression()).empty();
}

// What was promised of a component counts for the whole, also where the change that broke it is long past.
static void list_doubts_of_components() {
    const tag_t assembly = CONTEXT_ask_work_part(), component = CONTEXT_ask_work_occ();
    for (const tag_t part : OCC_ask_parts_in_assembly(assembly)) {
        if (part == assembly) continue;
        for (const VALIDATION* check : MQC_ask_checks_of_part(part))
            if (!is_surely_met(check)) UI_print(describe_in_part(check));
    }
    if (const tag_t top = component ? component : OCC_ask_root_of_occ_part(assembly))
        std::ranges::for_each(describe_not_loaded({top}), UI_print);
}

static void list_checks() {
    show_labels_of_checks();
    for (const VALIDATION* check : ask_checks()) UI_print(describe_check(check));
    if (ask_checks().empty()) {
        UI_print("The work part has no requirement yet.");
    } else {
        const tag_t part = CONTEXT_ask_work_part();
        if (!FREC_ask_parts_out_of_date(part).empty()) UI_print(FREC_measured_out_of_date);
        std::ranges::for_each(describe_failed(OCC_ask_parts_in_assembly(part)), UI_print);
        std::ranges::for_each(describe_sheets(ask_weighed()), UI_print);
    }
    list_doubts_of_components();
    tell_of_overtaken_parts();
}

// ---- What a change breaks ----
// Checks that the present step has opened or changed, be it by an undo, and under which mark.
static auto& touched = *new std::map<tag_t, QDS::OM::mark_t>;

namespace {
enum class Standing {
    // Must stay first: a check that known doesn't hold yet comes out of the map as met, so a new
    // check is told of when it is broken but not when it is met.
    met,
    broken,
    lost,     // it rests on something that is
    waiting,  // as for a delayed model: nobody knows yet whether it is met
    opened    // with its part: whoever opens that is told of its measures themselves
};
}  // namespace
static auto& known = *new std::map<tag_t, Standing>;  // of checks, as the user was told last

static Standing ask_standing(const VALIDATION* check) {
    const EXP_generic* expression = check->GetExpression();
    if (DUC_is_behind(expression->tag())) return rests_on(expression, is_lost) ? Standing::lost : Standing::waiting;
    return is_beyond(check->GetResult()) ? Standing::broken : Standing::met;
}

static void touch(tag_t check) {
    const QDS::OM::mark_t mark = QDS::OM::current_mark;
    // The entry is new or from another mark, so a follower is added, which notes the check again
    // when the step is undone. A second touch under the same mark adds none.
    if (std::exchange(touched[check], mark) != mark) QDS::OM::add_follower([check] { touched.try_emplace(check); });
}
static void touch_checks_of(const EXP_generic* expression) {
    OM_for_each_referrer<VALIDATION>(expression, "checked", [](const VALIDATION* check) { touch(check->tag()); });
}
// No formula changes when a measure or another part's size is lost, which keeps its number, or when solids begin to
// overlap: a gap stays 0.
static void* note_changed(int, void*, void*) {
    std::vector<const EXP_generic*> behind;
    for (const tag_t changed : UPDATE_ask_logged_objects()) {
        if (OM_cast_tag<VALIDATION>(changed)) touch(changed);
        touch_checks_of(OM_cast_tag<EXP_generic>(changed));
        for (const SCALAR_so* scalar : SCALAR_ask_affected(changed))
            std::ranges::copy(scalar->GetExpressions(), back_inserter(behind));
        if (const auto* source = OM_cast_tag<PART_stub>(changed))
            std::ranges::copy(OM_ask_referrers<EXP_generic>(source, "sources"), back_inserter(behind));
    }
    // Follows the users at any distance, so that a check on a total is noted when one of its
    // masses is lost.
    std::ranges::for_each(EXP_follow(behind, EXP_ask_direct_users), touch_checks_of);
    return nullptr;
}
static void* note_opened(int, void* part, void*) {
    for (const VALIDATION* check : MQC_ask_checks_of_part(*static_cast<tag_t*>(part))) {
        touch(check->tag());
        // With this entry tell_what_has_turned reports the check only if it is broken. One that is
        // met or lost goes into known silently.
        known[check->tag()] = Standing::opened;
    }
    return nullptr;
}

using Checks = std::map<tag_t, std::vector<const VALIDATION*>>;  // by part

static void tell_of_checks(const Checks& all, const char* how_many_are) {
    constexpr std::size_t most = 5;  // that are told one by one
    for (const auto& [part, checks] : all)
        if (checks.size() > most)
            UI_print(std::to_string(checks.size()) + " requirements of " + OM_ask_user_name(part) + how_many_are +
                     " Check Requirements lists them there.");
        else
            for (const VALIDATION* check : checks) UI_print(describe_in_part(check));
}

// When it is met again, too: so whoever mends a size and reads nothing knows that it isn't enough.
static void tell_what_has_turned() {
    // Leaves touched as it is, so the checks are looked at once the dialog has closed.
    if (EVT_loop_ask_modal_level()) return;  // a dialog may still take back what it has changed
    Checks broken, met;
    for (const auto& [tag, mark] : std::exchange(touched, {})) {
        const auto* check = TAG_ask<VALIDATION>(tag);
        if (!check) continue;
        const Standing now = ask_standing(check);
        // Nothing is stored, so the standing before the wait is what counts later: met, waiting,
        // broken is told, while broken, waiting, broken isn't.
        if (now == Standing::waiting) continue;
        const Standing before = std::exchange(known[tag], now);
        if (now == before || (before == Standing::opened && now != Standing::broken)) continue;
        (now == Standing::met ? met : broken)[OM_ask_object_tag(check->GetPart())].push_back(check);
    }
    tell_of_checks(broken, " are broken or out of date.");
    tell_of_checks(met, " are met again.");
}

static void offer_library() {
    for (const char* library : {"Reqtwerkint", "Reqdeskint"}) {  // as measuring knows it, and the expressions dialog
        SYS_offer_entry(library, "REQT_launch_AdHocRequirement_dialog", std::function(define));
        SYS_offer_entry(library, "REQT_select_existing_requirement", std::function(select_existing));
        SYS_offer_entry(library, "REQT_create_check_from_outside_gadget", std::function(create_check));
    }
}

static const ObjectNames names{[](UI_names<tag_t>& all) {
    for (const VALIDATION* check : ask_checks()) all.add(check->GetUserObjectName(), check->tag(), 1);
}};
static const SessionStep step{{.name = "requirements", .start = [] {
                                   offer_library();
                                   UPDATE_add_end_cb(note_changed, nullptr);
                                   PART_add_open_part_cb(note_opened, nullptr);
                                   // The two callbacks above only gather. The user is told from
                                   // here, so a check touched several times in between is judged
                                   // once, by its final standing.
                                   EVT_add_event_cb(tell_what_has_turned);
                               }}};
static const Command command{{.name = "Check Requirements",
                              .menu = "Analysis",
                              .help = "Lists the requirements on measures, and shows their labels.",
                              .obstacle = needs_work_part,
                              .run = list_checks}};
