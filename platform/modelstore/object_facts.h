// What other applications know about an object, and this one only asks. They hold for the session.
#pragma once
#include <optional>
#include <vector>

#include "modelstore/displayable.h"

struct RM_facts_s {
    std::optional<RM_kind_s> kind{};  // in place of its own: a body that stands for facets, a collector of components
    bool transient = false;           // a preview, which is never saved

    // ---- Of a facet body ----
    double facet_accuracy = 0;    // how far its facets may lie off what they show
    tag_t definition = NULL_TAG;  // the object that it shows
    bool sub_body = false;        // it is a piece of one

    // ---- Of a curve or a surface ----
    bool extracted = false;                 // a curve or a sketch that was taken from an annotated view
    tag_t axis_face = NULL_TAG;             // of a line that is the axis of a face
    bool reversed = false;                  // a surface whose normal points the other way
    std::vector<double> defining_points{};  // of a spline that remembers them: their coordinates in a row
    int defining_dimension = 3;             // how many coordinates each of these points has

    // ---- Of an annotation ----
    tag_t parts_list = NULL_TAG;     // of a note that belongs to one
    bool bound_annotation = false;   // inherited, a callout, or stacked with one
    std::vector<tag_t> annotated{};  // the geometry of a dimension

    // ---- Of a feature ----
    bool undeletable = false;
    std::string rule_name{};  // what the rule that has made it calls it

    // ---- Of a smart object ----
    bool smart = false;  // it is one: it follows its parents
    std::vector<tag_t> parents{}, sketches{};
    int update_option = 0;   // an SO_update_option_t
    bool interpart = false;  // a parent is in another part
};
RM_facts_s& RM_facts(tag_t object);            // to set them
const RM_facts_s& RM_ask_facts(tag_t object);  // an occurrence has those of what it shows

inline bool RM_is_transient(tag_t object) { return RM_ask_facts(object).transient; }
inline bool FACET_is_subbody(tag_t object) { return RM_ask_facts(object).sub_body; }
inline tag_t LINE_ask_face_axis(tag_t line) { return RM_ask_facts(line).axis_face; }
inline bool LINE_is_axis_line(tag_t line) { return LINE_ask_face_axis(line); }
inline bool SKET_is_extracted_sketch(tag_t sketch) { return RM_ask_facts(sketch).extracted; }
inline const std::vector<tag_t>& SKET_ask_sketch_of_anything(tag_t object) { return RM_ask_facts(object).sketches; }
