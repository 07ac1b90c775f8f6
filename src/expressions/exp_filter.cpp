/*
 * Builds lists of expressions, chosen by kind, feature, filter or pattern.
 * EXP_get_filtered_expressions works in two steps: find_base_list supplies the starting set, and
 * then a single pass erases what fails the conditions or the test in passes. Starting sets that
 * depend on features go through exps_of_feature, which has separate ways for part modules,
 * instances and smart objects. Functions with a count and an array as outputs build a vector first
 * and give it to EXP__hand_over. Feature filters come from an interface that is looked up at each
 * use and may be missing.
 */
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/internals.h"
#include "featurecore/frec_parameters.h"
#include "featurecore/fset.h"
#include "featureops/browse.h"
#include "filterdesk/partnav.h"
#include "gaugework/measure.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "qdutilsint/expressions/exp_checks.h"
#include "spacework/so.h"
#include "src/expressions/exp_private.h"
#include "toolshelf/wildcard.h"

using namespace QDS;
using Expressions = std::vector<EXP_generic*>;

static const char* const source = "exp_ui_int_utils";

// ---- Filters of features ----
static System::ILibFilterdesk* filterdesk() {
    return System::GetInterface<System::ILibFilterdesk>(System::ILibFilterdesk::library);
}

void EXP__GetFeatureTypes(tag_t part, std::vector<UString>& types) {
    types.clear();
    // Without a part or the library the list stays empty, as it was cleared first, and keeps
    // nothing from an earlier call.
    if (part && filterdesk()) std::ranges::copy(filterdesk()->GetFeatureTypes(part), back_inserter(types));
}

void EXP__GetFeatureTypes(tag_t part, int* count, char*** types) {
    std::vector<UString> names;
    EXP__GetFeatureTypes(part, names);
    std::vector<char*> copies;
    // The names end with this function, so the array handed over needs copies of its own.
    for (const UString& name : names) copies.push_back(SM_string_copy(name.c_str()));
    EXP__hand_over(copies, count, types);
}

// The caller has to delete the new set, as find_base_list does with OM_delete_object. A set from
// EXP__GetSavedFilter is not deleted there.
PARTNAV_filter_set* EXP__CreateFeatureTypeFilterSet(const UString& type) {
    return filterdesk() ? filterdesk()->CreateFeatureTypeFilterSet(type.to_locale()) : nullptr;
}

int EXP__GetNumSavedFilters() { return filterdesk() ? static_cast<int>(filterdesk()->GetSavedFilters().size()) : 0; }

PARTNAV_filter_set* EXP__GetSavedFilter(int index) {
    // The range check covers a missing library too, since the count is then 0 and no index passes.
    // With three saved filters, 0 to 2 are valid, while -1 and 3 give null.
    return index >= 0 && index < EXP__GetNumSavedFilters() ? filterdesk()->GetSavedFilters()[index] : nullptr;
}

// ---- The expressions of features ----
static void append(Expressions& list, const Expressions& more) { list.insert(list.end(), more.begin(), more.end()); }

static Expressions exps_of_module(const FEATURE_RECORD* module) {
    const FREC_parameter_facts_s& facts = FREC_ask_parameter_facts(module);
    Expressions exps;
    // An output stands for the whole module; the members are gone through only when there is none.
    // Either way the loop runs over a temporary vector that lives until it ends.
    for (const tag_t member : facts.module_output ? std::vector{facts.module_output} : facts.module_members)
        append(exps, FREC_ask_all_exps_of_frec(TAG_ask<FEATURE_RECORD>(member)));
    return exps;
}

// A smart point has its expressions through scalars and offsets.
static void add_ancestors(tag_t object, OM::Set& tags) {
    if (!SO_is_so(object)) return;
    for (const tag_t parent : SO_ask_parents(object)) {
        if (!parent || tags.contains(parent)) continue;
        // Inserted before going further up, so an ancestor reached by two ways is followed once
        // and a cycle could not recurse without end.
        tags.insert(parent);
        add_ancestors(parent, tags);
    }
}

static Expressions with_parents_of_smart_objects(const FEATURE_RECORD* feature, const Expressions& own) {
    // Collects the feature's own expressions, except cached ones, together with the ancestors of
    // its references, which can be scalars or offsets as well. The set removes duplicates, and
    // only the expressions are taken out of it below.
    OM::Set tags;
    for (const EXP_generic* exp : own)
        if (!EXP_is_a_cached_exp(exp)) tags.insert(exp->tag());
    for (const CMCP_parent_select_c& used : FREC_facts(feature).references) add_ancestors(used.parent, tags);
    Expressions exps = tags.all<EXP_generic>();
    // Applies to the feature's own expressions as well as to those found through references.
    std::erase_if(exps, [&](const EXP_generic* exp) { return exp->GetPart() != feature->GetPart(); });
    return exps;
}

// The module test comes first and returns by itself. An instance is replaced by its initial master
// before the null test, which therefore covers both a null argument and an instance without a
// master. Measure features give only their own expressions, even with with_parents.
static Expressions exps_of_feature(const FEATURE_RECORD* feature, bool with_parents) {
    if (feature && FSET_IsPartModuleFeature(feature)) return exps_of_module(feature);
    if (feature && ISET_is_an_instance_frec(feature)) feature = ISET_ask_initial_master_of_ins(feature);
    if (!feature) return {};
    const Expressions own = FREC_ask_all_exps_of_frec(feature);
    return with_parents && !MEASURE_is_measure_frec(feature) ? with_parents_of_smart_objects(feature, own) : own;
}

// Unlike add_feature, this leaves out the suppression expression.
void EXP__ask_exps_of_tag(tag_t object, int* count, EXP_generic*** exps) {
    EXP__hand_over(exps_of_feature(kq_ask_feature_of_eid(object), true), count, exps);
}

static void add_feature(Expressions& list, const FEATURE_RECORD* feature, bool with_parents) {
    append(list, exps_of_feature(feature, with_parents));
    if (EXP_generic* suppression = FREC_ask_suppress_exp(feature)) list.push_back(suppression);
}

static Expressions exps_of_features(tag_t part, const PARTNAV_filter_set& filter) {
    Expressions list;
    // Parents of smart objects are left out here; only the list of an object's parameters asks for
    // them.
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (FREC_is_browseable_with_insert_mode(feature) && filter.Accepts(feature)) add_feature(list, feature, false);
    return list;
}

// ---- What a kind of list begins with ----
static Expressions find_base_list(tag_t part, int kind, int class_id, const UString& feature_type, int saved_filter,
                                  tag_t object, EXP_sort_t order, bool all_generic) {
    const auto sorted = [&] {
        return EXP_ask_sorted_exps_w_gexp(part, all_generic ? EXP_generic_c : EXP_expression_c, order);
    };
    // Without a filter, the result is the whole sorted list and not an empty one. That is the case
    // for an empty feature type, a missing library or an index of no saved filter.
    const auto filtered = [&](const PARTNAV_filter_set* filter) {
        return filter ? exps_of_features(part, *filter) : sorted();
    };
    switch (kind) {
        case EXP_list_user_defined:
            return EXP_ask_user_and_geometric_exps(part, order);
        case EXP_list_by_type:
            return EXP_ask_sorted_exps_w_gexp(part, class_id, order);
        case EXP_list_by_feature_type: {
            // The set has to last until filtered has built its list, and is deleted on return. A
            // unique_ptr does not call its deleter for null, so an empty type needs no extra test.
            const std::unique_ptr<PARTNAV_filter_set, void (*)(OM::Object*)> filter(
                feature_type.empty() ? nullptr : EXP__CreateFeatureTypeFilterSet(feature_type), OM_delete_object);
            return filtered(filter.get());
        }
        case EXP_list_by_navigator_filter:
            return filtered(EXP__GetSavedFilter(saved_filter));
        case EXP_list_unused:
            return EXP__make_unused_exp_list(part);
        case EXP_list_object_parameters: {
            Expressions list;
            if (const FEATURE_RECORD* feature = kq_ask_feature_of_eid(object)) add_feature(list, feature, true);
            return list;
        }
        // Stays empty to the end, since the later pass only erases.
        case EXP_list_current_feature:
            return {};
    }
    // Kinds without a case above, such as those by name, value or formula, start with everything
    // and are narrowed down in passes. A number outside the range of kinds gives an empty list.
    return kind >= 0 && kind < EXP_list_kind_count ? sorted() : Expressions();
}

// ---- What it keeps ----
static bool is_system_name(const std::string& name) {  // "p12", "p12'"
    // The search starts after the "p", so "p12" finds no other character and is a system name,
    // while "p12a" stops at the "a" and is not.
    return name.starts_with('p') && name.find_first_not_of("0123456789'", 1) == std::string::npos;
}

static bool is_users_own(const EXP_generic* exp) {
    return EXP_is_user_defined(exp) && !EXP_jq_is_attribute_exp(exp) && !EXP_jq_is_interpart_exp(exp);
}

// A user's own expression counts as named even if it is called "p12", unless it has a left-hand
// interpart expression. The others are judged by the name on display, which can depend on
// current_name.
static bool is_named(const EXP_generic* exp, const UString& current_name) {
    if (EXP_jq_is_lhs_interpart_exp(exp)) return false;
    if (is_users_own(exp) && !EXP_jq_ask_lhs_interpart_exp(exp)) return true;
    return !is_system_name(EXP__display_name_of_exp(exp, current_name).to_locale());
}

// Kinds that find_base_list has already settled, such as by type or unused, reach the final true.
// The user-defined kind is tested again because its base list has geometric expressions too.
static bool passes(EXP_generic* exp, int kind, const UString& current_name, const auto& matches) {
    switch (kind) {
        case EXP_list_user_defined:
            return is_users_own(exp);
        case EXP_list_named:
            return is_named(exp, current_name);
        case EXP_list_by_name:
            return matches(EXP_GetLhsString(exp));
        case EXP_list_by_value:
            return matches(EXP_UI_get_value_string_for_exp(exp).to_locale());
        case EXP_list_by_formula:
            return matches(EXP_GetRhsString(exp));
        case EXP_list_by_string:
            // Joined so that one pattern can span both sides, such as "width=2*p0".
            return matches(EXP_GetLhsString(exp) + "=" + EXP_GetRhsString(exp));
        case EXP_list_by_comment:
            return matches(ExpJq::ExtractComment(exp));
        case EXP_list_measurements:
            return EXP_jq_is_measure_exp(exp);
        case EXP_list_attributes:
            return EXP_jq_is_attribute_exp(exp);
        case EXP_list_interpart:
            return EXP_jq_is_interpart_exp(exp);
        case EXP_list_checked:
            return !EXP_GetCheckList(exp, nullptr).empty();
    }
    return true;
}

static tag_t ask_active_module() {
    using ModlFeature::IPartModuleUtils;
    auto* modules = System::GetInterface<IPartModuleUtils>(IPartModuleUtils::library);
    return modules ? modules->AskActiveModule() : NULL_TAG;
}

void EXP_get_filtered_expressions(tag_t part, int list_kind, int class_id, const UString& feature_type,
                                  int saved_filter, tag_t object, EXP_sort_t order, bool all_generic,
                                  const UString& pattern, bool plain_pattern, const REXP_compiled_pattern_s* compiled,
                                  const UString& current_name, bool exclude_current_name, bool show_locked,
                                  bool active_module_only, int* count, EXP_generic*** exps) {
    const auto matches = [&](const std::string& text) {
        // With plain_pattern set, compiled is ignored. Otherwise a null compiled means no pattern,
        // and every text matches.
        return plain_pattern ? l1021a_text(pattern.to_locale(), text) : !compiled || REXP_match(*compiled, text);
    };
    // NULL_TAG turns the module test off, so if no module is active the toggle hides nothing.
    const tag_t module = active_module_only ? ask_active_module() : NULL_TAG;
    Expressions list =
        find_base_list(part, list_kind, class_id, feature_type, saved_filter, object, order, all_generic);
    std::erase_if(list, [&](EXP_generic* exp) {
        // One true condition is enough to remove an expression. The test in passes stands last, so
        // its strings are built only for expressions that the others let through.
        return (!show_locked && EXP_is_rhs_locked(exp)) || (module && EXP_ask_facts(exp).part_module != module) ||
               (exclude_current_name && exp->GetVarName() == current_name.to_locale()) ||
               !passes(exp, list_kind, current_name, matches);
    });
    EXP__hand_over(list, count, exps);
}

Expressions EXP_sort_group_exps(tag_t, int class_id, EXP_sort_t order, ExpJq::ExpGroup* group) {
    // The upper bound is exclusive: the class id that belongs to EXP_type_count is itself out of
    // range.
    ERROR_check(class_id >= EXP_generic_c && class_id < EXP_generic_map_type_index_to_class_id(EXP_type_count), source,
                "OM_is_subclass ( class_id, EXP_generic_c )");
    if (order != EXP_by_name && order != EXP_oldest_first && order != EXP_newest_first)
        ERROR_internal(source, __LINE__, "Unexpected option %d", order);
    Expressions exps = group->GetExpressions();
    // Sorts the local vector, so the group keeps its own order.
    EXP_sort(exps, order);
    return exps;
}
