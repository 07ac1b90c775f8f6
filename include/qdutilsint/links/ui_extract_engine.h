// Turning selected geometry into links. An object that can't be linked is rolled back alone, and the user is told; any
// other error is raised.
#pragma once
#include "corebase/om_set.h"
#include "qdutilsint/export.h"
#include "spacework/so_update_option.h"

class FEATURE_RECORD;
class IP_distinct_extracts;
class SEL_list_s;
struct QDUI_selection_s;
struct SEL_selected_object_s;

// ---- A whole selection, into several targets ----
// A null occurrence means the part itself. Position independent links go into the work part, whatever the targets.
// Curves of the string set (which may be null) are linked with all others of their feature. What goes into the work
// part is recorded. Afterwards the selection holds prototypes. An error takes the whole run back, "No to All" what the
// present target has got.
QDUTILSINT_EXPORT void UI_EXTRACT__extract_selected_objects(const tag_t* target_parts, const tag_t* target_occurrences,
                                                            int target_count, QDUI_selection_s* selection,
                                                            const QDS::OM::Set* string_set, bool position_independent,
                                                            bool at_timestamp, bool target_is_work_part,
                                                            bool body_option);

// ---- The objects of one kind, into the work part ----
struct UI_EXTRACT_options_s {
    bool linked = true;  // else plain copies; datums, sketches, strings and points are always linked
    bool hide_source = false;
    SO_update_option_t update_option = SO_after_modeling;  // SO_within_modeling: at timestamp
    bool position_independent = false;
    bool record_outputs = false;
    bool show_progress = false;
    bool body_option = false;  // faces of a body keep their own colours
};
struct UI_EXTRACT_run_s {   // lasts for all the builders of one command
    bool skip_all = false;  // the user wants no more duplicates, and no more links
    std::set<int> reported_errors{};
};
// Answers how many links it has made. The slot for the first object may be null.
using UI_EXTRACT_builder_t = int(const SEL_list_s* list, const UI_EXTRACT_options_s& options,
                                 const IP_distinct_extracts& existing, UI_EXTRACT_run_s* run, tag_t* first_created);
QDUTILSINT_EXPORT UI_EXTRACT_builder_t UI_EXTRACT__extract_faces;
QDUTILSINT_EXPORT UI_EXTRACT_builder_t UI_EXTRACT__extract_bodies;
QDUTILSINT_EXPORT UI_EXTRACT_builder_t UI_EXTRACT__extract_datums;
QDUTILSINT_EXPORT UI_EXTRACT_builder_t UI_EXTRACT__extract_sketches_and_strings;  // all of them, or none
QDUTILSINT_EXPORT UI_EXTRACT_builder_t UI_EXTRACT__extract_curves;
QDUTILSINT_EXPORT UI_EXTRACT_builder_t UI_EXTRACT__extract_points;
QDUTILSINT_EXPORT UI_EXTRACT_builder_t UI_EXTRACT__extract_routing_objects;

// ---- Single steps ----
// The IP_xform of the work part for a link to the object. The slot for the prototype may be null.
QDUTILSINT_EXPORT tag_t UI_EXTRACT__create_link_transform(tag_t object, SO_update_option_t option, tag_t* prototype,
                                                          bool placed_by_assembly, bool refer_to_prototype);
QDUTILSINT_EXPORT void UI_EXTRACT__extract_point_at(tag_t point, tag_t link_transform, bool record);
// Where the latest recorded link and its face, body, datum or point are written. Two nulls end that.
QDUTILSINT_EXPORT void UI_EXTRACT__set_output_recorder(FEATURE_RECORD** feature, tag_t* object);
