// Blocks that ask the user to pick objects; selection_step.h tells how to get at those. A press of one of their buttons
// is reported as MT_ACTIVATED. Of their options, they act on those that show an item, when a dialog is built, on
// a section's selection types, and on the rules of selection intent. The others are kept for the owner, who may put
// SEL_rule_menu beside the block to let the user choose among its rules.
#pragma once
#include "qdutilsint/blocks/selection_step.h"
#include "tracer/intent.h"

struct BLK_SelectObject : BLK_type<BLK_SelectObject> {
    static constexpr const char* name = "SelectObject";
    static constexpr Id<BLK_text> label{7}, bitmap{0}, tooltip{1}, cue{8};
    static constexpr Id<bool> use_class_selection{2}, use_snap_point{3}, spare_flag{4};
    static constexpr Id<bool> use_curve_intent{5}, use_face_intent{6}, show_list_button{10};
    static constexpr Id<BLK_bits> snap_points{9};  // of INFER_PT_method_e
    enum { class_selection_item = 1, list_item };  // a callback's inner_item
};

struct BLK_SelectBody : BLK_type<BLK_SelectBody> {
    static constexpr const char* name = "SelectBody";
    static constexpr Id<BLK_text> label{1}, bitmap{2}, tooltip{3}, cue{4};
    static constexpr Id<bool> show_reverse_direction{0};
    enum { list_item = 1, reverse_direction_item };
};

struct BLK_SelectComponent : BLK_type<BLK_SelectComponent> {
    static constexpr const char* name = "SelectComponent";
    static constexpr Id<BLK_text> label{0}, tooltip{1}, bitmap{2}, cue{3};
};

struct BLK_SelectSheetBody : BLK_type<BLK_SelectSheetBody> {
    static constexpr const char* name = "SelectSheetBody";
    static constexpr Id<BLK_text> label{0}, tooltip{1}, bitmap{2}, cue{3};
};

struct BLK_SelectTransform : BLK_type<BLK_SelectTransform> {
    static constexpr const char* name = "SelectTransform";
    static constexpr Id<BLK_text> label{0}, tooltip{1}, bitmap{2}, cue{3};
};

struct BLK_SelectFeature : BLK_type<BLK_SelectFeature> {
    static constexpr const char* name = "SelectFeature";
    enum Kind { curve_feature = 1, sketch = 2, feature = 4, datum = 8 };
    static constexpr Id<BLK_text> label{0}, bitmap{1}, tooltip{2}, cue{3};
    static constexpr Id<bool> show_add_dependents{4}, show_add_all_in_body{5}, show_feature_list{6};
    static constexpr Id<BLK_bits> kinds{7};
    enum { list_item = 1 };
};

// ---- Curves and edges. Rules of intent (widgetry/selection/sel_intent.h) say what else is meant by one pick. ----
struct BLK_SelectCurve : BLK_type<BLK_SelectCurve> {
    static constexpr const char* name = "SelectCurve";
    enum Option { stop_at_intersection = 1, follow_fillet = 2, chain_between = 4 };
    static constexpr Id<BLK_text> label{0}, tooltip{1}, bitmap{2}, cue{3};
    static constexpr Id<bool> use_intent{4};
    static constexpr Id<BLK_bits> intent_rules{5}, intent_options{6};
    static constexpr Id<int> default_rule{7};
    enum { list_item = 1 };
};

struct BLK_CurveCollector : BLK_type<BLK_CurveCollector> {
    static constexpr const char* name = "CurveCollector";
    static constexpr Id<BLK_text> label{2}, bitmap{3}, tooltip{4}, cue{5};
    static constexpr Id<bool> use_intent{1};
    static constexpr Id<BLK_bits> intent_rules{6};
    static constexpr Id<int> default_rule{7};
    enum { list_item = 2 };
};

struct BLK_SectionBuilder : BLK_type<BLK_SectionBuilder> {
    static constexpr const char* name = "SectionBuilder";
    enum Types { curves, edges, curves_and_edges, single_face };
    static constexpr Id<BLK_text> label{0}, tooltip{1}, bitmap{2}, cue{3};
    static constexpr Id<int> selection_types{4};
    static constexpr Id<bool> use_intent{5};
    enum { list_item = 2 };
};

struct BLK_SuperSection : BLK_type<BLK_SuperSection> {
    static constexpr const char* name = "SuperSection";
    static constexpr Id<BLK_text> sketch_text{0}, sketch_bitmap{1}, label{2}, cue{3};
    enum { list_item = 2 };
};

// ---- Faces ----
struct BLK_FaceCollector : BLK_type<BLK_FaceCollector> {
    static constexpr const char* name = "FaceCollector";
    static constexpr Id<BLK_text> label{3}, bitmap{4}, tooltip{5}, cue{6};
    static constexpr Id<bool> show_reverse_direction{0}, use_intent{2};
    static constexpr Id<BLK_bits> intent_rules{7};
    static constexpr Id<int> default_rule{8};
    enum { list_item = 2, reverse_direction_item };
};
