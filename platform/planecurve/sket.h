// What a sketcher knows about its curves, and this application only asks. Facts hold for the session.
#pragma once
#include "corebase/om.h"
#include "numerix/mtx3.h"

struct SKET_curve_facts_s {
    tag_t sketch = NULL_TAG;
    bool deletable = true;          // without taking constraints along
    bool hidden_projected = false;  // it stands for the curves that were extracted into its sketch
};
SKET_curve_facts_s& SKET_curve_facts(tag_t curve);  // to set them
const SKET_curve_facts_s& SKET_ask_curve_facts(tag_t curve);
tag_t SKET_ask_sketch_of_member(tag_t curve);
std::vector<tag_t> SKET_ask_members(tag_t sketch);

struct SKET_plane_s {  // that of the first two axes; usually the part's own
    QDS::Math::Point3 origin{};
    QDS::Math::Matrix3 axes{};
};
SKET_plane_s& SKET_plane(tag_t sketch);

std::vector<std::vector<tag_t>>& SKET_extracted_objects(tag_t sketch);  // the curves of each

// The dimension of the sketch that an expression drives; none where there is none.
tag_t SKET_ask_con_of_exp(tag_t sketch, tag_t expression);
void SKET_set_con_of_exp(tag_t sketch, tag_t expression, tag_t constraint);

bool SKET__ask_list_dialog_active();  // the sketcher's list of sketches is open
void SKET_set_list_dialog_active(bool active);
