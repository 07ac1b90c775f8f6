// What a section remembers while its curves are replaced, so that what stood on the old ones can go over to the new:
//
//   SC_prepare_mapping_data(section);  SO_redefine(section, other);  SC_replace_curves_from_map(section, pairs, …);
//
// That memory is undone, but not saved. What is no section has none.
#pragma once
#include <map>

#include "corebase/om_set.h"
#include "numerix/vec3.h"

using SC_curve_map = std::map<tag_t, tag_t>;  // by the old curve

// These answer 0, or an error code.
[[nodiscard]] int SC_prepare_mapping_data(tag_t section);  // in place of what it remembered before
[[nodiscard]] int SC_clean_mapping_data(tag_t section);

// Adds those that it has lost since, those that it has gained, and the rest.
void SC_classify_curves(tag_t section, QDS::OM::Set* old_curves, QDS::OM::Set* new_curves, QDS::OM::Set* unchanged);
SC_curve_map SC_propose_mapping(tag_t section);                       // pairs curves that end in the same places
std::vector<std::vector<tag_t>> SC_ask_former_inputs(tag_t section);  // the curves that each rule had collected

// Of each curve there is an internal copy as it was, called "old" and its name. Entries that are there stay.
void SC_populate_old_to_copied_map(tag_t section, SC_curve_map* copies);
void SC_set_state_of_section_output_curve(tag_t curve, bool inside);  // false brings an internal one to light

// Of the pairs, it takes those that are its own. The smart objects of its part that stand on an old curve go over to
// the new one, unless they are sections of several curves, or the new curve stands on them.
using SC_replace_references_t = void (*)(int count, tag_t* new_curves, tag_t* old_curves, void* client_data);
void SC_replace_curves_from_map(tag_t section, const SC_curve_map& pairs, SC_replace_references_t callback,
                                void* client_data);

// ---- Directions of loops: in the middle of the first curve, in the space of the section's part ----
[[nodiscard]] int SC_ask_loop_direction(tag_t section, int loop, QDS::Math::Point3* point,
                                        QDS::Math::Vector3* direction);
[[nodiscard]] int SC_reverse_loop(tag_t section, int loop);

namespace QDS::SI {

struct OldLoopDirectionData {
    Math::Point3 point;
    Math::Vector3 direction;
    int loop;
};
std::vector<OldLoopDirectionData> AskOldLoops(tag_t section);
bool IsMappingRequired(int count, const tag_t* sections);  // one has lost or gained a curve

// ---- What selection keeps of a chain that the user has picked ----
class ICSSeed : public OM::TaggedObject {
public:
    OM::Ref<Object> curve{1, "curve"};
};
class TagObjectPair : public OM::TaggedObject {
public:
    OM::Ref<Object> curve{1, "curve"};
};
class ICSInferredCurves : public OM::TaggedObject {
public:
    void ReplaceReference(tag_t by, tag_t curve);
    OM::RefArray<Object> curves{1, "curves"};
};

}  // namespace QDS::SI

// ---- What applications that build features on sections know about one. Facts of the session. ----
struct SC_section_facts_s {
    struct User {
        tag_t object;
        bool follows_curves = true;  // what it makes is known by the section's curves
    };
    tag_t owner = NULL_TAG;  // a feature
    std::vector<User> users{};
    bool no_journal = false;
    bool edited = false;  // within the edit of a greater section
};
SC_section_facts_s& SC_section_facts(tag_t section);  // to set them
const SC_section_facts_s& SC_ask_section_facts(tag_t section);
std::vector<tag_t> SC_ask_sections_of_feature(tag_t feature);

namespace QDS::ModlUtilsJA {
inline void SetInSectionMappingReplacementAssistantEnvironment(bool) {}  // sections behave alike everywhere
}  // namespace QDS::ModlUtilsJA
