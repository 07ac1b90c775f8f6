#include "gaugework/measure.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "featurecore/update_marks.h"
#include "gaugework/properties.h"
#include "gaugework/rules.h"
#include "gaugework/spots.h"
#include "modelstore/collector.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/unit.h"
#include "modelstore/update.h"
#include "modelstore/update_failure.h"
#include "modelstore/update_rounds.h"
#include "modelstore/update_undone.h"
#include "occtree/occ.h"

using QDS::EXP_generic;
using QDS::Math::Point3;
using QDS::Math::Vector3;
using namespace QDS::Part::Unit;

namespace {
// It stands on the features of what it measures, but outlives them: the user may want to measure something else.
class MEASURE_feature final : public FEATURE_RECORD {
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced,
                              int* action) override {
        PART_member::on_reference_deleted(holder, attribute, referenced, action);
        if (!dynamic_cast<FEATURE_RECORD*>(referenced)) return;
        const std::vector<FEATURE_RECORD*> parents = GetParents();
        RemoveParents();  // with the suppression that came from the one that goes
        for (FEATURE_RECORD* parent : parents)
            if (parent != referenced) AddParent(parent);
    }
};
}  // namespace
static const QDS::OM::Class<MEASURE_feature, FEATURE_RECORD> feature_class{"MEASURE_feature", "QDS::MEASURE", 1};

using Definition = SCALAR_definition_s;
using Results = SCALAR_result_s;

// ---- Measuring ----
static TypeRef ask_unit(const SCALAR_so* scalar, MeasureRef measure) {
    const Definition& data = scalar->GetDefinition();
    for (const tag_t wanted :
         {data.unit_type, data.area_unit, data.volume_unit, data.mass_unit, data.length_unit, data.weight_unit})
        if (const auto* unit = TAG_ask<Type>(wanted); unit && GetMeasure(unit->GetRef()) == measure)
            return unit->GetRef();
    return GetInfoType(OM_ask_object_tag(scalar->GetPart()), measure);
}

// The rest of the bodies, without those of a closed component, would pass for all.
static bool is_all_loaded(const Definition& definition) {
    return std::ranges::all_of(definition.all_inputs(), [](tag_t input) {
        return MEASURE_is_all_loaded(input) && std::ranges::all_of(QDS::SC_ask_members(input), MEASURE_is_all_loaded);
    });
}

int MEASURE_take(const SCALAR_so* scalar, Definition definition, Results* results) {
    if (!is_all_loaded(definition)) return MEASURE_not_loaded;
    const CONTEXT_quiet_scope context;
    CONTEXT_set_root_part_quiet(scalar->GetPart()->tag());
    MEASURE_follow_spots(definition);
    for (int i = 0; i < 2; ++i) results->places[i] = OCC_ask_transform_of_occurrence(definition.inputs[i]);
    for (const tag_t object : definition.objects) results->places.push_back(OCC_ask_transform_of_occurrence(object));
    if (const int error = MEASURE_compute(definition, results)) return error;
    const bool is_number = std::ranges::all_of(results->values, [](double value) { return std::isfinite(value); });
    return is_number ? 0 : QDS::Zelt::unsuitable;  // no expression could hold it
}

static std::string write(const SCALAR_so* scalar, int output, TypeRef unit) {
    const TypeRef base = GetBaseType(scalar->GetPart()->tag(), GetMeasure(unit));
    return QDS::Formula::to_text(QDS::Formula::Number{Convert(base, unit, scalar->GetResult().values.at(output))});
}

static void store(SCALAR_so* scalar, Results results) {
    if (results.values == scalar->GetResult().values) results.doubled = scalar->GetResult().doubled;  // no change
    if (results == scalar->GetResult()) return;
    if (results.error != scalar->GetResult().error && scalar->GetFeature()) scalar->GetFeature()->report_change();
    scalar->SetResult(results);
    if (results.values.empty()) return;  // it was never taken
    int output = scalar->GetFeature() ? 0 : scalar->GetDefinition().output;
    for (EXP_generic* expression : scalar->GetExpressions()) {
        if (expression) {
            EXP_edit(expression, EXP_with_comment(write(scalar, output, expression->GetUnit()),
                                                  QDS::ExpJq::ExtractComment(expression)));
            if (!EXP_ask_direct_users(expression).empty()) UPDATE_allow_another_round(expression->tag());
        }
        ++output;
    }
}

// A single result may be the area or the volume, which know no density.
static bool is_weighed(const SCALAR_so* scalar) {
    constexpr int volume = 1;
    return scalar->GetFeature() || scalar->GetDefinition().output > volume;
}

// Bodies that have been read from their files come to the same but for rounding. Opening a part doesn't change it.
static void leave_out_rounding(Results* taken, const Results& kept) {
    const auto is_same = [](double a, double b) {
        return std::abs(a - b) <= 1e-12 * std::max(std::abs(a), std::abs(b));
    };
    const auto is_same_place = [](const Point3& a, const Point3& b) { return VEC3_mag(a - b) < 1e-9; };
    if (!std::ranges::equal(taken->values, kept.values, is_same)) return;
    taken->values = kept.values;
    if (std::ranges::equal(taken->points, kept.points, is_same_place)) std::ranges::copy(kept.points, taken->points);
}

// A measure that can't be taken any more keeps what was measured last, and is out of date.
static void update(SCALAR_so* scalar) {
    Results results;
    if (const int error = MEASURE_take(scalar, scalar->GetDefinition(), &results)) {
        results = scalar->GetResult();
        if (!results.error && scalar->GetFeature())
            UPDATE_warn(scalar->GetFeature()->tag(), "It can't be measured any more, and keeps its last value.");
        results.error = error;
    }
    leave_out_rounding(&results, scalar->GetResult());
    const Results before = scalar->GetResult();
    store(scalar, results);
    MEASURE_note_spots(scalar);
    FREC_ask_state_anew(scalar->tag());
    if (before.as_steel && results.as_steel > before.as_steel && is_weighed(scalar))
        MEASURE_when_density_lost().tell(scalar->tag());
    if (scalar->GetResult().doubled > before.doubled) MEASURE_when_doubled().tell(scalar->tag());
}
QDS::Listeners<std::function<void(tag_t)>>& MEASURE_when_density_lost() {
    static auto& listeners = *new QDS::Listeners<std::function<void(tag_t)>>;
    return listeners;
}
QDS::Listeners<std::function<void(tag_t)>>& MEASURE_when_doubled() {
    static auto& listeners = *new QDS::Listeners<std::function<void(tag_t)>>;
    return listeners;
}
QDS::Listeners<std::function<void(tag_t, const std::vector<tag_t>&)>>& MEASURE_when_chosen_again() {
    static auto& listeners = *new QDS::Listeners<std::function<void(tag_t, const std::vector<tag_t>&)>>;
    return listeners;
}

static void find_parents(const SCALAR_so* scalar) {
    FEATURE_RECORD* feature = scalar->GetFeature();
    if (!feature) return;
    feature->RemoveParents();
    for (const QDS::OM::Object* used : scalar->GetUsed())
        if (const auto* entity = dynamic_cast<const QDS::RM_entity*>(used))
            if (auto* parent = dynamic_cast<FEATURE_RECORD*>(entity->GetFeature())) feature->AddParent(parent);
}

static int follow_model(const std::vector<tag_t>& changed) {
    std::set<tag_t> choosing, affected;
    for (const tag_t tag : changed) {
        if (UPDATE_is_only_brought_back(tag)) continue;
        for (const SCALAR_so* scalar : SCALAR_ask_choosing(tag)) choosing.insert(scalar->tag());
        for (const SCALAR_so* scalar : SCALAR_ask_affected(tag)) affected.insert(scalar->tag());
    }
    for (const tag_t tag : choosing) {
        auto* scalar = TAG_ask<SCALAR_so>(tag);
        std::vector<tag_t> before = JAUTL_ask_objects(&scalar->GetDefinition());
        std::ranges::copy(JAUTL_ask_objects(&scalar->GetDefinition(), 1), back_inserter(before));
        for (const SCALAR_rule_s& rule : scalar->GetDefinition().rules)
            std::ranges::copy(rule.members, back_inserter(before));
        if (!scalar->SetDefinition(MEASURE_choose_again(scalar))) continue;
        MEASURE_when_chosen_again().tell(tag, before);
        find_parents(scalar);
        affected.insert(tag);
    }
    for (const tag_t tag : affected)
        if (auto* scalar = TAG_ask<SCALAR_so>(tag); !scalar->GetExpressions().empty()) update(scalar);
    return 0;
}
[[maybe_unused]] static const bool registered = (UPDATE_register_evaluator(UPDATE_measures, follow_model), true);

// ---- Keeping ----
template <class Taken> static std::string free_name(const char* name, std::size_t number, Taken taken) {
    for (;; ++number)
        if (const std::string full = QDS::UString::format(name, number).to_locale(); !taken(full)) return full;
}
static EXP_generic* add_expression(SCALAR_so* scalar, int output) {
    const tag_t part = OM_ask_object_tag(scalar->GetPart());
    const MEASURE_output_s& kept = MEASURE_ask_outputs(scalar->GetKind())[output];
    const std::string variable = free_name("p%d", EXP_ask_sorted_exps(part).size(),
                                           [part](const std::string& name) { return !EXP_is_free_name(part, name); });
    const TypeRef unit = ask_unit(scalar, kept.measure);
    EXP_generic* expression = EXP_create(part, variable, write(scalar, output, unit), EXP_generic::Number, unit);
    expression->SetDescription(kept.name);
    expression->SetOrigin(EXP_generic::by_measure);
    expression->SetLock(EXP_generic::locked_by_user);  // what is typed would be measured away
    return expression;
}

static void add_expressions(SCALAR_so* scalar) {
    std::vector<EXP_generic*> expressions;
    for (std::size_t i = 0; i < MEASURE_ask_outputs(scalar->GetKind()).size(); ++i) {
        expressions.push_back(add_expression(scalar, i));
        scalar->GetFeature()->AddExpression(expressions.back());
    }
    scalar->SetExpressions(expressions);
}

// Whether the measure's expressions can hold what the definition results in.
static bool fits_expressions(const SCALAR_so* scalar, const Definition& definition) {
    const auto& outputs = MEASURE_ask_outputs(definition.kind);
    const auto expressions = scalar->GetExpressions();
    const std::size_t first = scalar->GetFeature() ? 0 : definition.output;
    if (expressions.empty()) return true;
    if (scalar->GetFeature() ? expressions.size() != outputs.size() : first >= outputs.size()) return false;
    for (std::size_t i = 0; i < expressions.size(); ++i)
        if (expressions[i] && GetMeasure(expressions[i]->GetUnit()) != MeasureRef(outputs.at(first + i).measure))
            return false;
    return true;
}

static bool are_results_in_use(const SCALAR_so* scalar) {
    const auto is_other = [scalar](const QDS::OM::Object* user) {
        return user != scalar && user != scalar->GetFeature();
    };
    return std::ranges::any_of(scalar->GetExpressions(), [&](const EXP_generic* result) {
        return result &&
               (EXP_ask_facts(result).are_uses() || std::ranges::any_of(EXP_ask_referencing_objects(result), is_other));
    });
}

int MEASURE_redefine(SCALAR_so* scalar, SCALAR_definition_s definition) {
    Results results;
    const bool needs_others = !fits_expressions(scalar, definition);
    if (const int error = MEASURE_take(scalar, definition, &results)) {
        if (error != MEASURE_not_loaded || needs_others || scalar->GetExpressions().empty()) return error;
        results = scalar->GetResult();  // the last value, until all parts are there
        results.error = error;
    }
    if (needs_others && (!scalar->GetFeature() || are_results_in_use(scalar))) return MEASURE_results_in_use;
    const auto former = needs_others ? scalar->GetExpressions() : std::vector<EXP_generic*>();
    if (needs_others) scalar->SetExpressions({});
    for (EXP_generic* expression : former) OM_delete_object(expression);
    if (scalar->SetDefinition(std::move(definition))) find_parents(scalar);
    store(scalar, results);
    MEASURE_note_spots(scalar);
    if (needs_others) add_expressions(scalar);
    return 0;
}

int MEASURE_create_expression(SCALAR_so* scalar, int result_kind) {
    if (!scalar->GetExpressions().empty()) return QDS::Zelt::unsuitable;  // those would follow no more
    const std::size_t output = MEASURE_ask_output(scalar->GetKind(), result_kind);
    if (output == MEASURE_ask_outputs(scalar->GetKind()).size()) return QDS::Zelt::unsuitable;
    Definition definition = scalar->GetDefinition();
    definition.output = static_cast<int>(output);
    if (const int error = MEASURE_redefine(scalar, definition)) return error;
    scalar->SetExpressions({add_expression(scalar, definition.output)});
    return 0;
}

int MEASURE_create_feature(SCALAR_so* scalar) {
    if (!scalar->GetExpressions().empty()) return QDS::Zelt::unsuitable;
    if (const int error = MEASURE_redefine(scalar, scalar->GetDefinition())) return error;
    const tag_t part = OM_ask_object_tag(scalar->GetPart());
    const auto others = FREC_ask_features_of_part(part);
    const std::string type = MEASURE_ask_title(scalar->GetKind());
    const std::string name = free_name((type + "(%d)").c_str(), others.size() + 1, [&](const auto& name) {
        return std::ranges::count(others, name, &FEATURE_RECORD::GetUserObjectName);
    });
    auto* feature = OM_create_object<MEASURE_feature>();
    feature->InitCreate(part, type.c_str(), name.c_str());
    scalar->SetFeature(feature);
    add_expressions(scalar);
    find_parents(scalar);
    return 0;
}

// ---- Asking ----
bool MEASURE_is_measure_frec(const FEATURE_RECORD* feature) { return SCALAR_ask(OM_ask_object_tag(feature)); }
static const SCALAR_so* ask_scalar(tag_t object) {
    const auto* expression = TAG_ask<EXP_generic>(object);
    return expression ? SCALAR_ask_of_expression(expression) : SCALAR_ask(object);
}
std::ptrdiff_t MEASURE_count_gone(tag_t object) {
    const SCALAR_so* scalar = ask_scalar(object);
    if (!scalar) return 0;
    const auto count = [](const std::vector<tag_t>& objects) {
        return std::ranges::count(objects, false, MEASURE_is_live);
    };
    return count(scalar->GetDefinition().objects) + count(scalar->GetDefinition().objects2);
}
bool MEASURE_lacks_only_deleted(tag_t object) {
    if (!MEASURE_is_incomplete(object) || MEASURE_is_out_of_date(object)) return false;
    const auto is_away = [](tag_t input) { return TAG_ask_tag_loaded(input) && !JAUTL_MEASURE_MANAGER_tag_ok(input); };
    const Definition& measured = ask_scalar(object)->GetDefinition();
    return std::ranges::none_of(measured.objects, is_away) && std::ranges::none_of(measured.objects2, is_away);
}
bool MEASURE_is_out_of_date(tag_t object) {
    const SCALAR_so* scalar = ask_scalar(object);
    return scalar && (scalar->GetResult().error || !is_all_loaded(scalar->GetDefinition()));
}
bool MEASURE_is_lost(tag_t object) {
    const SCALAR_so* scalar = ask_scalar(object);
    const int error = scalar ? scalar->GetResult().error : 0;
    return error && error != MEASURE_not_loaded;
}
static std::vector<PART_member*> ask_results(const PART_member& scalar) {
    const auto expressions = static_cast<const SCALAR_so&>(scalar).GetExpressions();
    return {expressions.begin(), expressions.end()};
}
static DUC_state ask_state(const PART_member& scalar) {
    if (MEASURE_is_out_of_date(scalar.tag())) return DUC_out_of_date;
    return MEASURE_is_incomplete(scalar.tag()) ? DUC_incomplete : DUC_current;
}
template <bool weigh> static bool are_measures(const PART_member& member) {
    return typeid(member) == typeid(SCALAR_so) &&
           MEASURE_ask_rules(static_cast<const SCALAR_so&>(member).GetKind()).is_weighed == weigh;
}
[[maybe_unused]] static const bool keep_former =
    FREC_register_keepers({are_measures<true>, ask_state, FREC_sees_solids, ask_results}) &&
    FREC_register_keepers({are_measures<false>, ask_state, FREC_sees_bodies, ask_results});

FEATURE_RECORD* MEASURE_ask_frec(tag_t measure) {
    const SCALAR_so* scalar = SCALAR_ask(measure);
    return scalar ? scalar->GetFeature() : nullptr;
}

SCALAR_so* MEASURE_ask_of_variable(tag_t part, const std::string& name) {
    return SCALAR_ask_of_expression(EXP_generic_ask_exp_of_var(part, name));
}
tag_t MEASURE_get_so_of_name(tag_t part, const std::string& name) {
    const SCALAR_so* scalar = MEASURE_ask_of_variable(part, name);
    return scalar && !scalar->GetFeature() ? scalar->tag() : NULL_TAG;
}
bool MEASURE_ask_so_in_formula(tag_t part, const std::string& formula) {
    return std::ranges::any_of(QDS::Formula(formula).names(),
                               [part](const std::string& name) { return MEASURE_ask_of_variable(part, name); });
}

void MEASURE_set_picks(tag_t measure, const Point3 picks[2]) {
    SCALAR_so* scalar = SCALAR_ask(measure);
    if (!scalar) return;
    SCALAR_definition_s definition = scalar->GetDefinition();
    bool moved = false;
    for (const int i : {0, 1}) {
        Point3 pick;
        CONTEXT_adjust_point(CONTEXT_displayed_space, picks[i], CONTEXT_work_space, pick);
        moved |= VEC3_mag(pick - std::exchange(definition.input_points[i], pick)) > VEC3_length_tolerance;
    }
    definition.spots.clear();
    if (moved) scalar->SetDefinition(std::move(definition));
}
