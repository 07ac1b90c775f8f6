// What the formula of a hole's, boss's or groove's "x" or "y" means: a place in the part, or one in the body. Nobody
// says so. It is settled by what the formula uses when it is written, and is kept with the feature from then on.
//
// One that uses the number of another hole in the same face says how far from that this one stands. One that uses
// anything that moves the body as it is written, or a number that says where a hole elsewhere stands, says where this
// one does, and from then on only what lies below all that takes it along. So does half the width of what a shelf is
// fitted into, "(wide - shelf) / 2" from its end, and one that goes by measured coordinates, which nothing takes along.
// Where one uses the angle by which the body leans, so does a formula for the other one; in a side of the body, the
// angle only says how far the pivot lies along that. Any other formula is a place in the body, such as its middle, or
// half the depth of a drawer that is shut. The user may have meant the other, and is told where the hole leaves its
// place in the body by that (MODL_when_left_body), or goes along with a body that is fitted between others, or out of a
// place in another part (MODL_when_taken_along).
#pragma once
#include "featureops/placement.h"

class MODL_meaning {
public:
    static void note_formula(MODL_feature* feature, const QDS::EXP_generic* written);  // of its place, anew

    // ---- As it was written ----
    // As a place in the part: it used what moved the body then.
    static bool is_place_in_part(const MODL_feature* feature, const std::string& role);
    // Or as one in the body, though it shares a size with what moves that: it had no effect.
    static bool is_place_in_body(const MODL_feature* feature, const std::string& role);
    // In the part, and the formula counts on all that moves the body along it.
    static bool is_place_on_ground(const MODL_feature* feature, const std::string& role);
    // Or as one that goes along with the pivot of a leaning body: the feature stays in its place there.
    static bool is_place_from_pivot(const MODL_feature* feature, const std::string& role);
    // Or by a number that says where something stands in another part. While that is closed, only this tells.
    static bool is_place_of_closed_part(const MODL_feature* feature, const std::string& role);

    // ---- As it is now ----
    // Whether the running update has it from a formula of now. One that uses nothing of what moves the body is no such
    // place, but one in the body, as the middle of that is.
    static bool is_new_place(const MODL_feature* feature, const std::string& role, const QDS::Math::Vector3& axis);
    // By its formula. Where one uses the angle by which the body leans, both do so.
    static bool is_held_in_part(const MODL_feature* feature, const std::string& role, const QDS::Math::Vector3& axis,
                                const MODL_feature* carrying);
    // by_sizes: also by one from which the angle is worked out.
    static bool counts_on_angle(const MODL_feature* feature, const std::string& role, const MODL_feature* carrying,
                                bool by_sizes = true);

private:
    using PlaceNumber = MODL_placement::PlaceNumber;

    static bool is_noted(const MODL_feature* feature, const std::string& meaning);
    static void note(MODL_feature* feature, const std::string& meaning, bool holds);
    static void note_place_of_another_part(MODL_feature* feature, const std::string& role);
    static void note_formula_for(MODL_feature* feature, const PlaceNumber& place, const MODL_feature* carrying);
    // In the part or in the body: it counts from no neighbours.
    static void note_place(MODL_feature* feature, const PlaceNumber& place, const MODL_feature* carrying,
                           const QDS::Math::Vector3& turned, const QDS::Math::Vector3& axis);
    static void note_meaning(MODL_feature* feature, const std::string& role, const QDS::Math::Vector3& axis,
                             bool may_begin_to_stand);
    static void note_follower(MODL_feature* feature, const PlaceNumber& place);
    static void note_angle(MODL_feature* feature, const MODL_feature* carrying);
    static void begin_to_count_in_part(MODL_feature* feature, const MODL_feature* carrying);
    static void tell_if_not_there(const MODL_feature* feature, const std::string& role);
    static bool says_place_in_face(const MODL_feature* feature, const std::string& role);
    static bool has_been_carried(const MODL_feature* feature, const MODL_feature* carrying,
                                 const QDS::Math::Vector3& axis);  // along that, since it was put there
    static void leave_what_is_held(MODL_feature* feature, const MODL_feature* carrying, double MODL_place_s::*number,
                                   const QDS::Math::Vector3& axis);
    static bool leave_carrier(MODL_feature* feature, const std::string& role, const MODL_feature* carrying,
                              const QDS::Math::Vector3& axis);  // false where the way isn't clear
};
