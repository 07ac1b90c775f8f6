// Sections: curves and edges that were collected by rules, sorted into loops; and the one curve that runs along a loop.
// Both are smart objects.
#pragma once
#include "spacework/so_method.h"

struct SC_loops_s {
    std::vector<std::vector<int>> loops{};  // open or closed chains, by the places of their curves among the members
    bool operator==(const SC_loops_s&) const = default;
    void fields(auto& archive) { archive(loops); }
};
SO_description_s SO_describe(const SC_loops_s& section);
namespace QDS {
using SC_section = SO_valued<SC_loops_s>;
}

struct SC_section_parms {
    std::vector<std::vector<tag_t>> rules;  // the curves that each has collected
    double tolerance;                       // the widest gap in a loop
    std::vector<int> reversed{};            // the loops that run against their curves (section_mapping.h)
    std::vector<tag_t> members() const;     // each once
    SC_loops_s compute() const;
    void fields(auto& archive) { archive(rules, tolerance, reversed); }
};
struct CURVE_composite_parms {
    tag_t section;  // of one loop
    double tolerance;
    QDS::Zelt::Shape compute() const;
    void fields(auto& archive) { archive(section, tolerance); }
};
constexpr int SC_invalid_section = 670242;

// These answer nothing for what is no section.
inline bool SC_is_section(tag_t object) { return TAG_ask<QDS::SC_section>(object); }
std::vector<std::vector<tag_t>> SC_ask_loops(tag_t section);
double SC_ask_distance_tolerance(tag_t section);
int SC_count_rules(tag_t section);

tag_t SC_ask_section_of_curve(tag_t composite);  // none for any other curve
tag_t SC_ask_as_picked(tag_t curve);             // the section that it joins; any other curve itself
// An internal curve without a method, along a loop as it is now. 0, or an error code.
[[nodiscard]] int kcrvev(tag_t section, const std::vector<tag_t>& loop, tag_t* curve);

// For whoever places things along a path, which may be a curve or a section.
namespace QDS {
class COMP_path_evaluator : public OM::TaggedObject {
public:
    void InitCreate(tag_t path) { m_path = TAG_ask_pointer_of_tag(path); }
    tag_t GetPath();  // the curve itself, or the one for a section
    virtual tag_t GetPathFromSection(SC_section* section) = 0;

private:
    OM::Ref<Object> m_path{1, "path"};
};
}  // namespace QDS
