// Copying objects into a part. Copies have no link to their originals. Features stay features when all that they stand
// on comes along and nothing is scaled; else a body becomes a "Body" feature, a face a sheet, an edge a curve. They
// keep their look, their names and their user attributes, and what defines them (companions.h). A component stays a
// component of the same part. An expression brings those along that it uses, under other names where theirs are taken;
// one that has failed stays so, whatever the target has.
#pragma once
#include <set>

#include "corebase/om.h"
#include "featureops/history.h"
#include "numerix/transform.h"

constexpr int ASSY_cannot_copy = 720051, ASSY_cannot_scale_component = 720052;

struct ASSY_copy_options_s {
    QDS::Math::Transform place{};  // in the target's unit, after lengths have been converted to that
    bool original_layers = false;  // else the target's work layer
    MODL_ground_s ground{};        // with one, all objects are features that can be copied onto it
    // Originals with what the target has in their place: that is used, and not copied.
    std::map<tag_t, tag_t> present{};
    std::map<tag_t, tag_t>* pairs = nullptr;  // gets all originals with their copies
    // To where they were cut: formulas that have lost them there find them again by name. Copies of others would be
    // strangers to these, and get other names.
    bool returning = false;
    std::set<tag_t> left_behind{};  // expressions that no copy may bring along: it is fixed instead
    bool only_shapes = false;       // are wanted, in whatever state they are
};

// Of a feature: what it shows, or the body that it makes. Occurrences are copied from where they stand.
bool ASSY_is_transferable(tag_t object);
// All of a part: its components, features, bodies, curves, points and datums, and the expressions of no feature.
std::vector<tag_t> ASSY_ask_contents_of_part(tag_t part);

// Updates the target. The copies are bodies, curves, components and so on: of a feature, what it shows or begins.
// 0, or an error code with nothing changed.
[[nodiscard]] int ASSY_copy_objects(const std::vector<tag_t>& objects, tag_t target,
                                    const ASSY_copy_options_s& options = {}, std::vector<tag_t>* copies = nullptr);
