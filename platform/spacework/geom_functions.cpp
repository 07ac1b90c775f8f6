#include "spacework/geom_functions.h"

#include <map>

#include "modelaid/px_forms.h"
#include "tracer/em.h"

namespace QDS::Geometry {

// ---- Handlers ----
using TypeAndSubtype = std::pair<int, int>;
static std::map<TypeAndSubtype, IEdgeHandler*> edge_handlers;
static std::map<TypeAndSubtype, IFaceHandler*> face_handlers;
static std::map<TypeAndSubtype, IPointHandler*> point_handlers;
static std::map<tag_t, IPointHandler*> makers_of_points;

template <class Key, class Handler> static Handler* find(const std::map<Key, Handler*>& handlers, const Key& key) {
    const auto found = handlers.find(key);
    return found == handlers.end() ? nullptr : found->second;
}
static TypeAndSubtype kind_of(tag_t object) { return {RM_ask_entity_type(object), RM_ask_entity_subtype(object)}; }

void GeomFunctionsFactory::RegisterEdgeHandler(int type, int subtype, IEdgeHandler* handler) {
    edge_handlers[{type, subtype}] = handler;
}
void GeomFunctionsFactory::RegisterFaceHandler(int type, int subtype, IFaceHandler* handler) {
    face_handlers[{type, subtype}] = handler;
}
void GeomFunctionsFactory::RegisterPointHandler(int type, int subtype, IPointHandler* handler) {
    point_handlers[{type, subtype}] = handler;
}
void GeomFunctionsFactory::RegisterPointHandler(tag_t point, IPointHandler* handler) {
    makers_of_points[point] = handler;
}

IEdgeHandler* GeomFunctionsFactory::GetEdgeHandlerForTypeAndSubtype(int type, int subtype) {
    return find(edge_handlers, {type, subtype});
}
IFaceHandler* GeomFunctionsFactory::GetFaceHandlerForTypeAndSubtype(int type, int subtype) {
    return find(face_handlers, {type, subtype});
}
IPointHandler* GeomFunctionsFactory::GetPointHandlerForTypeAndSubtype(int type, int subtype) {
    return find(point_handlers, {type, subtype});
}
IEdgeHandler* GeomFunctionsFactory::GetEdgeHandlerForTag(tag_t edge) { return find(edge_handlers, kind_of(edge)); }
IFaceHandler* GeomFunctionsFactory::GetFaceHandlerForTag(tag_t face) { return find(face_handlers, kind_of(face)); }
IPointHandler* GeomFunctionsFactory::GetPointHandlerForTag(tag_t point) {
    IPointHandler* maker = find(makers_of_points, point);
    return maker ? maker : find(point_handlers, kind_of(point));
}

// ---- Edges and faces ----
bool Factory::IsEdge(tag_t object) {
    return kind_of(object) == TypeAndSubtype(RM_solid, RM_edge) ||
           kind_of(object) == TypeAndSubtype(RM_facet_body, RM_facet_edge);
}
bool Factory::IsFace(tag_t object) {
    return kind_of(object) == TypeAndSubtype(RM_solid, RM_face) ||
           kind_of(object) == TypeAndSubtype(RM_facet_body, RM_facet_face);
}

std::optional<Factory::Edge> Factory::GetEdge(tag_t edge) {
    if (!IsEdge(edge)) return std::nullopt;
    const int form = PX_curve_ask_type(edge);
    const Edge::Kind kind = form == Zelt::a_line       ? Edge::line
                            : form == Zelt::a_circle   ? Edge::circle
                            : form == Zelt::an_ellipse ? Edge::ellipse
                                                       : Edge::other;
    return Edge{kind, em0210(edge), em05(edge) == EM_closed};
}
std::optional<Factory::Face> Factory::GetFace(tag_t face) {
    if (!IsFace(face)) return std::nullopt;
    return Face{PX_face_ask_type(face) == Zelt::a_plane ? Face::plane : Face::other,
                RM_ask_entity_type(face) == RM_solid};
}

}  // namespace QDS::Geometry
