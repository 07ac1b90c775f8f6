// Types of objects that only other applications make, beside those of modelstore/entity_types.h. Filters name them.
#pragma once

enum RM_foreign_type_e {
    RM_pattern = 10,
    RM_node = 34,  // of an analysis
    RM_tolerance_feature = 158,
    RM_tabular_note = 165,
    RM_routing_point = 220,
    RM_routing_segment = 222,
    RM_routing_anchor = 225,
    RM_product_definition = 248
};
constexpr int RM_unloaded_solid =
    41;  // a subtype of RM_drafting_symbol: facets that stand for a solid until it is needed
