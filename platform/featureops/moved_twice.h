// Holes and bosses whose place has a formula that counts on what moves their body, too. Along that axis the body
// doesn't carry them, but what lies below whatever it moves by that. An angle is such a size, too, for what is measured
// from the end of what it turns.
#pragma once
#include <set>

#include "corebase/listeners.h"
#include "featureops/modl.h"

// What carries a feature along the axis of its "x" or "y". That is the one which made its face, unless the formula
// counts on what moves that. Null where nothing is left.
struct MODL_anchor_s {
    const MODL_feature* feature;
    const QDS::RPO_dimension* measured = nullptr;           // from a piece of it to the next one
    bool counts_on_sizes = false, counts_on_angle = false;  // the formula does, on those that move that piece
    bool operator==(const MODL_anchor_s&) const = default;
};
MODL_anchor_s MODL_ask_anchor(const MODL_feature* feature, const std::string& role, const QDS::Math::Vector3& axis);
// The same of what stands on the given one.
MODL_anchor_s MODL_ask_anchor(const MODL_feature* feature, const std::string& role, const QDS::Math::Vector3& axis,
                              const MODL_feature* carrier);
struct MODL_leader_s {  // whose "x" or "y" a formula uses
    const MODL_feature* feature;
    const QDS::EXP_generic* number;
    std::string role;
};
std::vector<MODL_leader_s> MODL_ask_leaders(const MODL_feature* feature, const std::string& role);
// Whether the formula uses a number that says where a feature of another body stands, or goes by measured coordinates.
// Then nothing carries it.
bool MODL_counts_on_place(const MODL_feature* feature, const std::string& role);
// Whether the number would be another if all whose coordinates are measured had gone further along the axis, so that
// it is no length between them (measured_place.cpp). counted: all that it is worked out from.
bool MODL_is_measured_place(const QDS::EXP_generic& number, const std::set<const QDS::EXP_generic*>& counted,
                            const QDS::Math::Vector3& axis);
// Whether it is measured from the feature's body to something else, so that it changes as that body goes; turns: or
// where a point stands, which the body may have turned; pushes: or only on others, as the width of the post that pushes
// the body.
bool MODL_follows_body(const QDS::EXP_generic* number, const MODL_feature* feature, bool turns, bool pushes);
// Whether it uses that of any other, or anything that moves the body along the axis or turns it. with_effect: but for
// what has none on that as things stand, as a drawer's depth while it is shut.
bool MODL_counts_on_way(const MODL_feature* feature, const std::string& role, const QDS::Math::Vector3& axis,
                        bool with_effect);
// Nothing moves it along that but what is in the formula.
bool MODL_is_fixed(const MODL_anchor_s& anchor, const QDS::Math::Vector3& axis);

// All from which its angle is worked out, and itself, but for sizes and ratios.
std::set<const QDS::EXP_generic*> MODL_ask_angles(const MODL_feature* turning);
// Whether that is worked out from what the feature's angle is, too. The size may be null.
bool MODL_counts_on_angle(const QDS::EXP_generic* size, const MODL_feature* turning);
// Whether it turns in the plane of its face, so that both its numbers may be places in the part. Else it is in a side.
bool MODL_turns_in_face(const MODL_feature* feature, const MODL_feature* turning);
// Whether the formula of its "x" or "y" says where the angle takes the feature. What it only takes from the sizes of
// what turns doesn't: a strut's length may follow from its angle, and half of that is still a place in the strut.
// by_sizes: also by one from which the angle is worked out.
bool MODL_is_place_by_angle(const MODL_feature* feature, const std::string& role, const MODL_feature* turning,
                            bool by_sizes = true);

// A formula that was there before what moves the body counted on the same, or in an older file, is moved twice by it.
QDS::Listeners<std::function<void(tag_t feature)>>& MODL_when_moved_twice();  // told at the end of the update
// A formula may mean a place in the part or in the body, and nobody knows which. Where that shows, the user is told:
// the body has gone and the feature stays, or that has gone further than its number says. Told at the end of the
// update.
QDS::Listeners<std::function<void(tag_t feature, const QDS::EXP_generic* place, bool stays)>>& MODL_when_left_body();
// Or it goes along, though its formula may be for a place between what its body is fitted in. Told with the number by
// which a new one there would stand. with_body: else only with what lies below that, or it had gone along before. So is
// whoever types a number or a formula that isn't the place.
QDS::Listeners<std::function<void(tag_t feature, const QDS::EXP_generic* place, double stands, bool with_body)>>&
MODL_when_taken_along();
// A mere number has gone along with a corner of its body, and out of the middle of its face. Told at the end of the
// update.
QDS::Listeners<std::function<void(tag_t feature, const QDS::EXP_generic* place)>>& MODL_when_off_middle();

// Before it or what carries it gets its new place; was_built: it wasn't left out until now.
void MODL_watch_moves(const MODL_feature* feature, bool was_built);
// The same for one that is left out, or gets its first formula meanwhile: what happens is told once it is back.
void MODL_note_left_out(MODL_feature* feature, bool was_built);
