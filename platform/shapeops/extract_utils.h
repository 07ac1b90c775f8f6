// What commands need around the making of links. An occurrence goes by its prototype, and answers are prototypes.
#pragma once
#include <set>

#include "shapeops/extract.h"
#include "shapeops/link_facts.h"

inline bool EXTRACT_is_thread_curve(tag_t object) { return IP_ask_facts(object).thread_curve; }

// ---- Objects that are linked together ----
bool EXTRACT_is_sketch(tag_t object);                // the feature of one
tag_t ES_find_sketch_of_member_no_adj(tag_t curve);  // none for what is in no sketch
std::vector<tag_t> SC_CURVE_ask_feature_curves(tag_t feature);
bool EXTRACT_string_is_linkable_string(tag_t object);             // a curve of a feature that is no sketch
std::vector<tag_t> EXTRACT_ask_bodies_of_feature(tag_t feature);  // those that it began

// ---- Reflected components (link_facts.h), also those inside one ----
bool EXTRACT_UTILS_IsGivenOccPartOccurrenceReflected(tag_t component);
constexpr int EXTRACT_reflected_csys = 670709;

// ---- Duplicates ----
// The links that copy just these, unmirrored and placed so.
std::vector<EXTRACT_link*> EXTRACT_ask_links_of_sources(const std::vector<tag_t>& sources, const IP_xform& xform);
class IP_distinct_extracts {  // the links that a part has now; those made later don't count
public:
    explicit IP_distinct_extracts(tag_t part) : m_last_number(TAG_ask<PART_part>(part)->GetLastNumber()) {}
    bool Contains(const std::vector<tag_t>& sources, const IP_xform& xform) const;

private:
    int m_last_number;
};

// ---- Product interfaces, by their entries ----
enum { EXTRACT_interface_asleep = 674162, EXTRACT_interface_without_geometry = 674163 };
// The code says why not; it is 0 where there is no entry at all.
bool EXTRACT_UTILS_IsValidProdIntObject(tag_t entry, int* code);
// For a body: the entry of the first feature that has a hand in it and is offered. None for anything else.
tag_t EXTRACT_UTILS_InferPIForGivenEntBackupMethod(tag_t object);

// ---- A new link takes after its source ----
void EXTRACT_apply_user_name_if_present(tag_t source, EXTRACT_link* link);
void EXTRACT_set_color_and_layer(const EXTRACT_link& link, tag_t source);  // each output after its own original
void EXTRACT_copy_face_colors(const EXTRACT_link& link, tag_t source);  // where the user sees another than the body's

// A routing segment along a curve, with a control point at each end. Errors are raised.
void ROUTE_create_segment_on_follow(tag_t curve);
