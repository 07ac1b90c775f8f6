// The history of a body, and copying it into a part.
#pragma once
#include <functional>
#include <map>
#include <set>

#include "featureops/modl.h"

using MODL_features = std::set<MODL_feature*, FREC_earlier>;

bool MODL_changes_a_body(const MODL_feature* feature);                // which another feature began
MODL_features MODL_ask_features_of_body(const QDS::RM_entity* body);  // those of its tools too
// Adds all that they stand on, and all that has a hand in the bodies which they use up.
// Needed are all but other bodies to which only a hole, a boss or the like keeps its distance.
enum MODL_ancestors_e { MODL_all_ancestors, MODL_needed_ancestors };
void MODL_add_ancestors(MODL_features& features, MODL_ancestors_e which = MODL_all_ancestors);
void MODL_add_descendants(MODL_features& features);

std::string MODL_ask_stem(const MODL_feature* feature);  // "hole4_" of "Hole(4)", also when that is renamed
// Gives a feature a parameter: "hole4_" and "diameter" name its expression, as far as that is free. Answers what is
// wrong with the formula, or nothing.
std::string MODL_add_parameter(MODL_feature* feature, const std::string& stem, const char* role,
                               const std::string& formula, QDS::Part::Unit::TypeRef unit);

// The number in the name of a new feature, "Hole(4)": none that another one has. The first look goes through all
// features of the part, later ones only through what came since, so whoever makes many asks one of these for all.
class MODL_feature_names {
public:
    explicit MODL_feature_names(tag_t part);
    int next_number();  // the same again until a feature has it
    std::string next_name(const std::string& stem) { return stem + "(" + std::to_string(next_number()) + ")"; }

private:
    void add(const FEATURE_RECORD* feature);

    const PART_part* const m_part;
    int m_seen;  // of its members, the last one
    int m_last = 0;
};

// For copying what was done to a body without that body: a face of the target takes the place of a face of the one that
// stays behind. Both are flat.
struct MODL_ground_s {
    const QDS::RM_entity* old_face = nullptr;  // of the feature that began its body
    QDS::RM_entity* new_face = nullptr;
    MODL_feature* feature() const { return old_face ? static_cast<MODL_feature*>(old_face->GetFeature()) : nullptr; }
};

class MODL_history_copy {
public:
    explicit MODL_history_copy(tag_t target, const MODL_ground_s& ground = {});

    // Those features among the objects that are of one part, stand on no others, and would keep their size. One that
    // can't be copied leaves out what is built on it, and the body that it has a hand in.
    // With a ground, they may also stand on its face and change its body, but not refer to anything else of that.
    static MODL_features ask_copiable(const std::vector<tag_t>& objects, tag_t target,
                                      const MODL_ground_s& ground = {});

    // In place of a copy, for what stands on it.
    void use(MODL_feature* original, MODL_feature* present);
    // The place is rigid, and in the target's unit. The copies are built by the next update. Errors are raised.
    // What is to be copied beside them comes before they are linked with each other.
    void copy(
        const MODL_features& features, const QDS::Math::Transform& place,
        const std::function<QDS::EXP_generic*(const QDS::EXP_generic*)>& copy_parameter,
        const std::function<void()>& copy_others = [] {});
    // Of what a copied feature makes, before it is built; null for all others.
    QDS::RM_entity* establish_copy(const QDS::RM_entity* original) const;
    MODL_feature* ask_copy(const MODL_feature* original) const { return copy_of(original); }
    // Whether the copy only keeps the place that dimensions gave to the original.
    bool is_fixed(const MODL_feature* original) const { return m_fixed.contains(original); }
    // Once they are built: what the originals have made, each with its copy. Bodies come before their faces.
    std::vector<std::pair<const QDS::RM_entity*, QDS::RM_entity*>> match_entities() const;

    std::string next_name(const std::string& stem) { return stem + "(" + std::to_string(m_next_name++) + ")"; }

private:
    void create(const MODL_features& features);
    void fill(const MODL_feature& original, const QDS::Math::Transform& place) const;
    void lead_to_copies(const MODL_feature& original, MODL_feature* copy) const;  // of what the original stands on
    void put(const MODL_feature& original, const QDS::Math::Transform& moved, MODL_feature* copy) const;
    // The dimensions that position the original, as far as what they are measured from is copied as well.
    void copy_dimensions(const MODL_feature& original,
                         const std::function<QDS::EXP_generic*(const QDS::EXP_generic*)>& copy_parameter);
    MODL_feature* copy_of(const FEATURE_RECORD* original) const {
        if (original == m_ground.feature()) return static_cast<MODL_feature*>(m_ground.new_face->GetFeature());
        return m_copies.at(original->GetNumber()).second;
    }
    std::string renumbered(const std::string& id) const;

    const tag_t m_target;
    const MODL_ground_s m_ground;
    int m_next_name;
    std::set<const MODL_feature*> m_not_copied;  // those that the target has already
    std::set<const MODL_feature*> m_fixed;
    std::map<int, std::pair<MODL_feature*, MODL_feature*>>
        m_copies;  // originals and copies, by the number of the first
};
