// What a view shows of its part and of the components below it: what is awake and not blanked, lies on a visible
// layer, and is not kept out of this view.
#pragma once
#include <functional>
#include <optional>

#include "modelstore/solid.h"
#include "viewkit/disp_obj.h"
#include "zelt/mesh.h"

// An object as one component has it; without an object, the component; without a component, the part's own object.
struct DSS_spot_s {
    tag_t component = NULL_TAG, object = NULL_TAG;
    auto operator<=>(const DSS_spot_s&) const = default;
};
DSS_spot_s DSS_locate(tag_t object);  // an object of the work part is meant in the work component
tag_t DSS_ask_object_at(const DSS_spot_s& spot);
tag_t DSS_ask_component_above(tag_t component);  // none for those of the displayed part itself

// A body, a curve, a point or a datum, at one of its places. Asking for these makes no occurrences of objects.
struct DSS_shown_s {
    const QDS::RM_entity* object;
    tag_t component;                 // none for the part's own
    QDS::Math::Transform transform;  // from the object's part to the view's
};
std::vector<DSS_shown_s> DSS_VIEW_ask_shown(tag_t view);  // a sheet shows nothing itself

// These take objects, components and objects of components. What has no place in the window, such as a feature, is
// always shown.
bool DSS_VIEW_shows(tag_t view, tag_t object);
bool DSS_is_on_selectable_layer(tag_t object);
// Switches a body, a curve, a point or a datum off in one view, or on again, without a change to the part. False, where
// the view doesn't show it in any case.
bool DSS_IIF_set_visibility(tag_t view, tag_t object, bool on);

// In the view's own space; of a sheet, its paper. None when it shows nothing. The exact box needs the meshes with which
// things are painted, and those may take long.
std::optional<DISP_OBJ_box_s> DSS_VIEW_ask_box_of_shown(tag_t view, bool exactly = true);

// Least and most x, then y: of a sheet its paper; of a view on one what it shows by now, with a margin, in its space.
std::array<double, 4> DSS_VIEW_ask_bounds(tag_t view);

// The points by which something is painted, in its part: of a datum, the corners of its symbol. A face or an edge is
// looked up in its body's mesh.
void DSS_for_all_points(const QDS::RM_entity& object, const std::function<void(const QDS::Math::Point3&)>& visit);
// Of a box around these points, which needs no mesh.
void DSS_for_all_corners(const QDS::RM_entity& object, const std::function<void(const QDS::Math::Point3&)>& visit);
std::vector<QDS::Math::Point3> DSS_ask_datum_symbol(const QDS::RM_entity& object);  // none for what is no datum
