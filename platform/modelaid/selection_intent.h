// Selection intent: rules that say what a section or a face collector is to hold.
#pragma once
#include <optional>
#include <vector>

#include "corebase/archive.h"
#include "numerix/vec3.h"

enum SC_rule_type_e {
    SC_edges_rule = 0,
    SC_faces_rule = 13,
    SC_feature_rule = 18,
    SC_curves_rule = 30,
    SC_body_rule = 41
};

struct KQ_SC_input_data_s {
    std::vector<tag_t> objects{};  // that the rule names, as they were picked
};

struct SC_rule_s {
    int type;  // an SC_rule_type_e, or one of another application's
    KQ_SC_input_data_s input;
};
// Of one type, and naming the same objects in any order. Some types are not told apart by their objects.
bool SC_are_rules_equal(const SC_rule_s& a, const SC_rule_s& b);

// What rules collect, each once. A feature stands for what it has made, a body for its faces or edges, and among curves
// a face for its edges.
std::vector<tag_t> SC_collect_curves(const std::vector<SC_rule_s>& rules);
std::vector<tag_t> SC_collect_faces(const std::vector<SC_rule_s>& rules);
std::vector<tag_t> SC_collect_bodies(const std::vector<SC_rule_s>& rules);

struct SC_selection_s {  // what one pick has given
    std::vector<SC_rule_s> rules{};
    tag_t seed = NULL_TAG;                                       // the picked object
    tag_t start_connector = NULL_TAG, end_connector = NULL_TAG;  // where a chain is to end
    std::optional<QDS::Math::Point3> help_point{};
    bool chain_flag = false;
    bool ics_rule = false;  // its chains stop at intersections
};

struct UI_SC_tbr_data_s {  // the toolbar of a section
    bool stop_at_intersection = false;
    bool chain_flag = false;
    bool skip_duplicate_check = false;
    int setting = 1;  // for a link's builder
    int mode = 0;
};
