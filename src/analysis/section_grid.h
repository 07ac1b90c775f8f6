// The methods of the "Section Analysis" dialog: what each begins with, and where its planes stand. Without a dialog;
// all is in the space of the work part.
#pragma once
#include "shapeops/ao.h"

namespace QDS::ModlAOUI::SectionGrid {

using Parms = MSAO_PARM_s;
using Plane = MSAO_PARM_s::Plane;

using Method = MSAO_PARM_s::Method;
using enum MSAO_PARM_s::Method;
using enum MSAO_PARM_s::GridType;

Parms make_defaults(Method method);            // in the work part's unit
void copy_grid(const Parms& from, Parms* to);  // all but what is shown
// The reference plane, and an outline as large as the targets.
void fit_to_targets(const std::vector<tag_t>& targets, Parms* parms);
// The rest of the outline follows the handle that has moved, so that a square stays one, and a half circle too. So does
// an anchor that is tied to the outline.
void keep_type(int moved_handle, Parms* parms);
void begin_type(Parms* parms);             // where no handle has moved: from the first corner, or the start angle
bool is_upright(const Parms& parms);       // a rectangle, whose sides move across themselves only
int ask_corner_count(const Parms& parms);  // of the outline; a profile has two ends
Parms::Pair ask_ends(const Parms& parms);  // of the part of a profile that has sections, in percent
void put_ends(double from, double to, Parms* parms);
void move_side(int side, const Parms::Pair& middle, Parms* parms);

// ---- The reference plane ----
Math::Vector3 ask_normal(const Plane& plane);
Math::Vector3 ask_axis(const Plane& plane, int family);  // across which the family's planes stand
int ask_family(const Parms& parms);                      // the first that is on
Math::Point3 ask_anchor(const Parms& parms);
void put_anchor(const Math::Point3& point, Parms* parms);  // the plane goes along
void turn_to(Math::Vector3 normal, Parms* parms);          // the shortest way
// The axes of the plane become those of the work coordinate system; the anchor stays where it is.
void align_with_work_axes(Parms* parms);
// To the middle of the outline, or from 2 on to a corner. The outline stays where it is, as far as a profile reaches.
// Again: the anchor is free.
void tie_anchor(int location, Parms* parms);
void take_anchor_along(Parms* parms);  // to where it is tied, or where this method can have it

// ---- Work coordinates, which the user reads ----
Math::Point3 to_work_coordinates(const Math::Point3& point);
Math::Point3 from_work_coordinates(const Math::Point3& point);
double rounded(double length);  // free of what computing leaves

}  // namespace QDS::ModlAOUI::SectionGrid
