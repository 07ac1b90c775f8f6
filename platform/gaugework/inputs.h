// The objects that a measurement is given: whether they can be measured, and what they stand for.
#pragma once
#include "spacework/ja_data.h"
#include "zelt/geometry.h"

enum MEASURE_error_e {  // beside the kernel's; ERROR_decode knows them
    MEASURE_radius_too_small = 16,
    MEASURE_curve_too_short = 1057,
    MEASURE_items_too_close = 670368,
    MEASURE_no_bodies = 670422,
    MEASURE_input_lost = 670430,
    MEASURE_in_other_part = 670431,
    MEASURE_no_direction = 670432,
    MEASURE_along_axis = 670433,
    MEASURE_around_axis = 670434,
    MEASURE_not_flat = 670435,
    MEASURE_no_angle = 670436,
    MEASURE_results_in_use = 670438,
    MEASURE_not_loaded = 670439,
    MEASURE_not_in_work_plane = 670440,
    MEASURE_no_path = 670441
};

// ---- What an object is ----
bool MEASURE_is_live(tag_t object);  // it is there, loaded and awake; and so are the parents of a smart point
// Above 0 when it is live, and in no suppressed component.
int JAUTL_MEASURE_MANAGER_tag_ok(tag_t object);
bool JAUTL_MEASURE_MANAGER_is_a_curve(tag_t object);  // or an edge
// It is seen coarser than it is: by facets, or in a lightweight component.
bool JAUTL_SINGLE_MEASURE_IsApproximateObject(tag_t object);
bool MEASURE_is_component_or_set(tag_t object);

// Of the object's component and, where it is one itself, of all below that. What is suppressed doesn't count, nor
// what has left the assembly.
bool MEASURE_is_all_loaded(tag_t object);

// ---- What it stands for ----
// What is in one of the two sets: the members of its collector or, without one, its objects. Lost ones are left out.
std::vector<tag_t> JAUTL_ask_objects(const DLOG__ja_data_t* data, int set = 0);
// Each face and edge once, as its body has it now: pieces that were picked one by one may have grown together since.
std::vector<tag_t> MEASURE_ask_present(const std::vector<tag_t>& objects);
// The bodies in a component, or in all members of a set of them. Anything else has none. Faces that were linked into a
// part with solids in it or below don't count: they serve to drill by, and lie on the component they were copied from.
std::vector<tag_t> MEASURE__find_solids_in_component(tag_t component);
std::vector<tag_t> MEASURE_ask_solid_bodies(tag_t object);  // those, or the object itself; none that is a sheet
std::vector<tag_t> MEASURE_ask_solid_bodies(const std::vector<tag_t>& objects);
// For a distance to what is opposite. A component into which a body of that was linked, beside solids of its own, only
// stands for the rest. A copy that was built on is such a solid.
std::vector<tag_t> MEASURE_leave_out_copies(const std::vector<tag_t>& objects, const std::vector<tag_t>& opposite);
// The error, or that one of them isn't loaded, which explains it.
int MEASURE_explain(const std::vector<tag_t>& objects, int error);
// As one shape in the displayed part; an error when there is none, or one of them can't be measured.
QDS::Zelt::Result<QDS::Zelt::Shape> JAUTL_ask_shape(const std::vector<tag_t>& objects);
// Of length 1, in the displayed part. 0, or an error code when the object shows none.
int JAUTL_ask_direction(tag_t object, QDS::Math::Vector3* direction);

// ---- Between the work part, where measures are kept, and the displayed part, where objects are picked ----
// The object that the user sees for one of the work part; none when it is not in what is displayed.
tag_t JAUTL_MEASURE_MANAGER_ask_occurrence(tag_t object);
// The way back; none for what lies outside the work part and its components.
tag_t JAUTL_MEASURE_MANAGER_map_possible_occurrence(tag_t object);
void JAUTL_MEASURE_MANAGER_ensure_parts_fully_loaded(const std::vector<tag_t>& objects);
