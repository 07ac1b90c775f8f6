// Which expressions a list shows.
#pragma once
#include "modelstore/exp_group.h"
#include "qdutilsint/export.h"
#include "qdutilsint/expressions/edit_exp_data.h"

namespace QDS {
class PARTNAV_filter_set;
}

// The class, the feature type, the saved filter and the object each count for their own kind of list only. A plain
// pattern has "*" and "?"; else the compiled one decides, and without one every text passes. The current name is what
// EXP_this_param is shown as. The caller frees the array.
QDUTILSINT_EXPORT void EXP_get_filtered_expressions(tag_t part, int list_kind, int class_id,
                                                    const QDS::UString& feature_type, int saved_filter, tag_t object,
                                                    EXP_sort_t order, bool all_generic, const QDS::UString& pattern,
                                                    bool plain_pattern, const REXP_compiled_pattern_s* compiled,
                                                    const QDS::UString& current_name, bool exclude_current_name,
                                                    bool show_locked, bool active_module_only, int* count,
                                                    QDS::EXP_generic*** exps);

// The expressions of the object's feature, with those that its associative objects follow. The caller frees the array.
QDUTILSINT_EXPORT void EXP__ask_exps_of_tag(tag_t object, int* count, QDS::EXP_generic*** exps);

// The group's own expressions, not those of the groups inside it.
QDUTILSINT_EXPORT std::vector<QDS::EXP_generic*> EXP_sort_group_exps(tag_t part, int class_id, EXP_sort_t order,
                                                                     QDS::ExpJq::ExpGroup* group);

// ---- Filters of features; there are none where their library is missing ----
QDUTILSINT_EXPORT void EXP__GetFeatureTypes(tag_t part, std::vector<QDS::UString>& types);
QDUTILSINT_EXPORT void EXP__GetFeatureTypes(tag_t part, int* count, char*** types);  // the caller frees each, and all
QDUTILSINT_EXPORT QDS::PARTNAV_filter_set* EXP__CreateFeatureTypeFilterSet(const QDS::UString& type);  // to be deleted
QDUTILSINT_EXPORT int EXP__GetNumSavedFilters();
QDUTILSINT_EXPORT QDS::PARTNAV_filter_set* EXP__GetSavedFilter(int index);  // stays the library's
