// Lines for the listing window about what refers to an expression. Each function answers how many it has written.
#pragma once
#include <map>

#include "modelstore/exp_queries.h"

int INFO_EXP_report_features(const std::vector<QDS::OM::MethodicObject*>& references);  // sketches are features too
// Those of one kind, in their own words. Smart objects count as scalars, and are named by what hangs on them.
int INFO_EXP_report_clients(QDS::ExpJq::IExpInformationClient::Kind kind,
                            const std::vector<QDS::OM::MethodicObject*>& references);

std::string INFO_EXP_write(const QDS::EXP_generic* expression);  // "span=4[in] / 2  50.8 mm  (Width of the plate)"

// ---- Expressions by what refers to them ----
struct INFO_EXP_references_s {
    struct Object {
        int timestamp;  // of a feature, which stands in its place among the others
        tag_t tag;
        auto operator<=>(const Object&) const = default;
    };
    using Expressions = std::map<Object, std::vector<const QDS::EXP_generic*>>;
    Expressions features, sketches, user_defined, materials;
    bool empty() const { return features.empty() && sketches.empty() && user_defined.empty() && materials.empty(); }
};
void INFO_EXP_add_references(const QDS::EXP_generic* expression, INFO_EXP_references_s* references);
void INFO_EXP_list_references(const INFO_EXP_references_s& references);
