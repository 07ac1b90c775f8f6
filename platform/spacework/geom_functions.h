// Edges, faces and points that other libraries have, such as those of an analysis: these answer for them through
// handlers. The part's own need none. Parameters run from 0 to 1; places are in the object's own part.
#pragma once
#include <array>
#include <optional>
#include <vector>

#include "corebase/om.h"
#include "numerix/mtx3.h"

struct UI_POINT_frame_s;

namespace QDS::Geometry {

// What the point constructor asks of any handler. One that leaves an operation as it is here can't do it.
class IHandler {
public:
    virtual ~IHandler() = default;
    virtual int Filter(tag_t /*object*/) const { return 1; }  // 1: it has a centre, or can be gone round by an angle
    // By a UI_POINT_base_method_t, into the frame's `pt_tag` and `point`; the second object is that of an intersection
    // or a projection. False when there is none.
    virtual bool MakePoint(int /*method*/, UI_POINT_frame_s*, tag_t /*object*/, tag_t /*second*/, int* /*status*/) {
        return false;
    }
};

class IEdgeHandler : public IHandler {
public:
    enum Kind { line = 1, circle = 2, other = 3 };
    virtual Kind GetKind(tag_t edge) const = 0;
    virtual Math::Point3 GetMiddle(tag_t edge) const = 0;
    // Seen along the view's third axis. Nothing: as for the part's own edges.
    virtual std::optional<bool> IsNearerToStart(tag_t /*edge*/, const Math::Point3& /*pick*/,
                                                const Math::Matrix3& /*view*/) const {
        return std::nullopt;
    }

    virtual double GetLength(tag_t /*edge*/) const { return 0; }
    virtual Math::Point3 Evaluate(tag_t edge, double /*parameter*/) const { return GetMiddle(edge); }
    std::array<Math::Point3, 2> GetEnds(tag_t edge) const { return {Evaluate(edge, 0), Evaluate(edge, 1)}; }
    virtual Math::Vector3 GetTangent(tag_t /*edge*/, double /*parameter*/) const { return {}; }
    virtual Math::Vector3 GetNormal(tag_t /*edge*/, double /*parameter*/) const { return {}; }
    // Nearest to the point: as a view shows it, or without one in space.
    virtual double GetParameter(tag_t /*edge*/, const Math::Point3&, tag_t /*view*/) const { return 0; }

    virtual tag_t CreatePointAt(tag_t /*part*/, tag_t /*edge*/, tag_t /*scalar*/) { return NULL_TAG; }  // a parameter
    // Offsets along the frame's `offset_guide`: making one, and measuring the one that is edited.
    virtual void MakeOffsetPoint(UI_POINT_frame_s*, int /*sense*/, double /*distance*/, double /*percent*/,
                                 int* /*status*/) {}
    virtual void LoadOffset(UI_POINT_frame_s*, tag_t /*edge*/) {}
};

class IFaceHandler : public IHandler {
public:
    enum Kind { other = 0, plane = 2, cylinder = 3, revolution = 5 };
    virtual Kind GetKind(tag_t face) const = 0;
    virtual Math::Point3 Evaluate(tag_t /*face*/, double /*u*/, double /*v*/) const { return {}; }
    virtual std::array<double, 2> GetParameters(tag_t /*face*/, const Math::Point3&,
                                                const Math::Matrix3& /*view*/) const {
        return {};
    }
};

class IPointHandler : public IHandler {
public:
    virtual int GetType(tag_t point) const = 0;  // as POINT_get_point_type answers
    virtual std::vector<tag_t> GetParents(tag_t /*point*/) const { return {}; }
    virtual std::vector<tag_t> GetScalars(tag_t /*point*/) const { return {}; }  // its parameters, or its angle
};

// Each answers null where none is registered.
class GeomFunctionsFactory {
public:
    static void RegisterEdgeHandler(int type, int subtype, IEdgeHandler* handler);
    static void RegisterFaceHandler(int type, int subtype, IFaceHandler* handler);
    static void RegisterPointHandler(int type, int subtype, IPointHandler* handler);
    static void RegisterPointHandler(tag_t point, IPointHandler* handler);  // for one that a handler has made

    static IEdgeHandler* GetEdgeHandlerForTypeAndSubtype(int type, int subtype);
    static IFaceHandler* GetFaceHandlerForTypeAndSubtype(int type, int subtype);
    static IPointHandler* GetPointHandlerForTypeAndSubtype(int type, int subtype);
    static IEdgeHandler* GetEdgeHandlerForTag(tag_t edge);
    static IFaceHandler* GetFaceHandlerForTag(tag_t face);
    static IPointHandler* GetPointHandlerForTag(tag_t point);
};

// Edges and faces of solids and of facet bodies alike, as the user sees them in the displayed part.
namespace Factory {
bool IsEdge(tag_t object);
bool IsFace(tag_t object);
inline bool IsEdgeOrFace(tag_t object) { return IsEdge(object) || IsFace(object); }

struct Edge {
    enum Kind { line, circle, ellipse, other } kind;
    Math::Point3 centre;  // of a circle or an ellipse
    bool closed;
};
struct Face {
    enum Kind { other, plane } kind;
    bool has_parameters;  // facets have none
};
std::optional<Edge> GetEdge(tag_t edge);
std::optional<Face> GetFace(tag_t face);
}  // namespace Factory

}  // namespace QDS::Geometry
