/*
 * Finds the one short text that describes how an object stands. Its own trouble, as a feature or
 * an analysis, comes first, then its update state, and last a position without a target; the texts
 * are translated only in INFO_describe_state.
 */
#include "toolshelf/object_state.h"

#include "corebase/l10n.h"
#include "featureops/position.h"
#include "modelstore/behind.h"
#include "shapeops/ao.h"
#include "shapeops/extract.h"

static std::string describe_feature(const FEATURE_RECORD& feature) {
    // Failure is one of the reasons for suppression, so it must be tested first; otherwise a
    // failed feature would read "Suppressed".
    if (feature.IsSuppressed(SUP_by_failure)) return "Failed";
    if (feature.IsSuppressed()) return "Suppressed";
    const auto* link = dynamic_cast<const EXTRACT_link*>(&feature);
    return link ? link->GetTroubleText() : "";
}

static std::string describe_analysis(const QDS::AO& analysis) {
    if (analysis.IsIncomplete()) return "Incomplete";
    return analysis.IsAsleep() ? "Suppressed" : "";  // with all that it is of
}

// The object must not be null: the casts would bear it, but its tag is asked for when they yield
// no text.
std::string INFO_describe_state(const PART_member* object) {
    const auto* feature = dynamic_cast<const FEATURE_RECORD*>(object);
    const auto* analysis = dynamic_cast<const QDS::AO*>(object);
    const std::string own = feature ? describe_feature(*feature) : analysis ? describe_analysis(*analysis) : "";
    if (!own.empty()) return nat110(own.c_str());
    if (const DUC_state state = DUC_ask_state(object->tag())) return nat110(DUC_name_state(state).c_str());
    return feature && RPO_lacks_target(feature) ? nat110("Lacks What It Is Measured From") : "";
}
