// What the files of MODL_placement share: how far a body has gone since something was put on it, and where that stands
// in its face.
#pragma once
#include "featureops/placement.h"

namespace QDS::Placing {

inline constexpr double noise_of_places = 1e-8;
// Of those that were written: they are rounded, in inches, too, and a formula may multiply that.
inline constexpr double noise_of_numbers = 1e-6;

inline constexpr auto& place_numbers = MODL_placement::place_numbers;
using PlaceNumber = MODL_placement::PlaceNumber;
void set_number(OM::Value<MODL_place_s>* place, double MODL_place_s::*number, double length);

// ---- In its face ----
// In which its numbers count by the part's axes, or as the original's do by those of its own part. None where it stands
// on no face.
std::optional<Zelt::Frame> ask_plane(const MODL_feature* feature, const Math::Transform& origin);
std::optional<Zelt::Frame> ask_plane_in_part(const MODL_feature* feature);
MODL_place_s ask_spot(Zelt::Vec3 point, const Zelt::Frame& plane);

// ---- With its body ----
bool are_parallel(const Math::Matrix3& a, const Math::Matrix3& b);
// What turns about an axis doesn't move along it by that, whatever its pivot is.
bool turns_about(const Math::Vector3& axis, const Math::Transform& then, const Math::Transform& now);
// As the axis lay when the feature was put there, as seen from its origin. Its formulas count so, however the body has
// turned since.
Math::Vector3 ask_unturned(const MODL_feature* feature, const Math::Vector3& axis, const Math::Transform& carrier,
                           const Math::Transform& noted);
// Where it would begin if what carries the feature still lay as it did when that was put there.
Math::Point3 ask_unturned_origin(const Math::Transform& start, const std::optional<Math::Point3>& pivot,
                                 const Math::Transform& carrier, const Math::Transform& noted);
// How far it has gone since then, beside turning. None where that isn't clear. In what has no steady point, the place
// of what stands there tells.
std::optional<double> ask_gone(const MODL_feature* carrying, const Math::Vector3& axis, const Math::Transform& now,
                               const Math::Transform& then, MODL_placement::Model* model = nullptr,
                               const std::optional<Math::Point3>& standing = {});

}  // namespace QDS::Placing
