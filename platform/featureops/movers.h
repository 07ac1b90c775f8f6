// What moves a body along an axis or turns it, and whether the formula of a hole's or boss's place counts on that. If
// it does, the body doesn't carry the feature along that axis, but what lies below whatever it moves by that. An angle
// is such a size, too, for what is measured from the end of what it turns.
#pragma once
#include <functional>
#include <set>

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
// Whether it uses that of any other, or anything that moves the body along the axis or turns it. with_effect: but for
// what has none on that as things stand, as a drawer's depth while it is shut. The width of what a shelf is fitted in
// counts all the same, though the shelf may be as much wider, and begin where it did.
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

// ---- For who tells the user (moved_twice.cpp) ----
namespace QDS::Movers {

inline constexpr double noise = 1e-6;
using Expressions = std::set<const EXP_generic*>;

struct Support {  // what holds another feature up
    const MODL_feature* feature;
    std::optional<Math::Point3> end{};        // where the other begins; none where the sizes don't matter to that
    const RPO_dimension* measured = nullptr;  // from it to the other
};
Support ask_support(const MODL_anchor_s& anchor);
Expressions ask_sizes(const Support& on, const Math::Vector3& axis);
// Of all that is held by its far side, down from the feature. Only told: a linked body takes its holes along by these.
Expressions ask_sizes_to_held_sides(const MODL_feature* feature, const Math::Vector3& axis,
                                    const MODL_feature* lowest = nullptr);
// All that moves what stands on the feature, as far as it is known.
Expressions ask_all_movers(const MODL_feature* feature, const Math::Vector3& axis,
                           const MODL_feature* lowest = nullptr);
Expressions ask_lengths(const MODL_feature* body, const Math::Vector3& axis);  // all that makes it as long as it is
bool moves_now(const EXP_generic* size, const MODL_feature* body, const Math::Vector3& axis);
// Whether it moves the body where nothing has let that slide. A drawer at "rim + open * (deep - 2 * rim)" is fitted in
// by its rim, though with another one it stays where it is while it is half open.
bool moves_while_shut(const EXP_generic* size, const MODL_feature* body, const Math::Vector3& axis);
// Of what carries a feature that has the anchor.
Expressions ask_movers_of(const MODL_anchor_s& anchor, const Math::Vector3& axis);

Expressions with_all_used(const Expressions& expressions, const Expressions& without = {});
bool have_common(const Expressions& some, const Expressions& others);
bool use_closed_part(const Expressions& expressions);                         // or what an open one has lost
bool use_another_part(const Expressions& expressions, const PART_part* own);  // closed or not

Math::Vector3 as_source_lies(const MODL_feature* link, const MODL_feature* source, const Math::Vector3& axis);
// The axis along which its "x" or "y" counts: as that lay when the feature was put there, however its body has turned.
Math::Vector3 ask_axis_as_put(const MODL_feature* feature, const std::string& role);
bool is_measured_place(const MODL_feature* feature, const std::string& role);
// Whether the formula uses a number that says where such a feature stands along that axis.
using Accepts = std::function<bool(const MODL_feature* other, const EXP_generic* used)>;
bool counts_on_any(const MODL_feature* feature, const std::string& role, const Accepts& accepts);

}  // namespace QDS::Movers
