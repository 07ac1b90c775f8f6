// Where a feature stands in its plane: what it finds there, and what its dimensions say.
#include <algorithm>
#include <cmath>

#include "featureops/placement.h"
#include "numerix/to_zelt.h"
#include "zelt/copies.h"
#include "zelt/lineage.h"
#include "zelt/snaps.h"

using namespace QDS;
using Zelt::Failure;

void MODL_placement::find_ground(const MODL_feature* feature, MODL_source* source) {
    find_plane(feature, source);
    find_face(feature, source);
    follow(feature, source);
}
void MODL_placement::find_face(const MODL_feature* feature, MODL_source* source) {
    if (MODL_ask_rules(feature).stands_on != MODL_on_face || source->edges.empty()) return;
    const std::string face(Zelt::whole(source->edges.front()));  // any piece of a divided one tells where it lies
    const auto body = m_model.body_before(feature->m_target, feature, face);
    const Zelt::Element* piece = body ? Zelt::find(*body, face) : nullptr;
    if (!piece) throw Failure{Zelt::nothing_there, "Its face is not there any more."};
    const Zelt::Result<Zelt::Frame> on = MODL_ask_frame_on(feature->GetType(), piece->shape, source->carried);
    if (!on) throw on.error;
    source->face = *on;
    source->ground = Zelt::shape_of(*body, face);
    source->reach = std::max(source->reach, ask_reach(body->shape));
}
// As its maker leaves it, whatever others do to it and whether it is in the model or not.
static Zelt::Shape ask_made_piece(const MODL_feature* maker, const MODL_step& step, const std::string& id) {
    for (const Zelt::Curve& curve : step.shown)
        if (RM_make_id(*maker, curve.name) == id) return curve.shape;
    if (!step.body) return nullptr;
    return Zelt::shape_of(MODL_ask_rules(maker).cuts ? Zelt::inside_out(*step.body) : *step.body,
                          std::string(Zelt::whole(id)));
}
Zelt::Shape MODL_placement::shape_to_follow(const RM_entity* entity, const MODL_feature* feature) {
    auto* maker = dynamic_cast<MODL_feature*>(entity->GetFeature());
    const Zelt::Shape made = maker && FREC_earlier()(maker, feature)
                                 ? ask_made_piece(maker, m_model.step_of(maker), entity->GetId())
                                 : nullptr;
    const Zelt::Kind kind = made ? Zelt::form(made)->kind : Zelt::a_cylinder;
    if (kind == Zelt::a_plane || Zelt::is_curve(kind)) return made;
    const Zelt::Shape found = shape_before(entity, feature);  // a bore's tool may be longer than the bore
    return found ? found : made;
}
// A datum finds what it follows as a dimension finds its target, in its own turn. So whatever stands on it never meets
// dimensions that have turned without it.
void MODL_placement::follow(const MODL_feature* feature, MODL_source* source) {
    const auto* follower = dynamic_cast<const MODL_follower*>(feature);
    if (!follower) return;
    const auto as_carried = [&](const RM_entity* entity) -> Zelt::Shape {
        const Zelt::Shape shape = entity ? shape_to_follow(entity, feature) : nullptr;
        return shape ? *Zelt::moved(shape, to_zelt(source->carried.inverse())) : nullptr;
    };
    const auto place = follower->FindPlace(as_carried);
    source->face = place ? MODL_placed(*place, to_zelt(source->carried)) : MODL_ask_last_place(*feature);
}
double MODL_placement::ask_reach(const Zelt::Shape& body) {
    if (body != m_measured) {
        const Zelt::Ruler box = *Zelt::box(body);
        m_reach = Zelt::length(box.b - box.a);
        m_measured = body;
    }
    return m_reach;
}

void MODL_placement::find_plane(const MODL_feature* feature, MODL_source* source) {
    if (!MODL_ask_rules(feature).imprints) return;
    for (MODL_feature* parent : MODL_ask_parents(feature))
        if (MODL_ask_role(parent->GetType()) == MODL_shows)
            source->ground = m_model.step_of(parent).shown.front().shape;
}

Zelt::Shape MODL_placement::shape_before(const RM_entity* entity, const MODL_feature* feature) {
    if (const RM_entity* whole = entity->GetWhole()) {
        const auto body =
            m_model.body_before(dynamic_cast<MODL_feature*>(whole->GetFeature()), feature, entity->GetId());
        return body ? Zelt::shape_of(*body, entity->GetId()) : nullptr;
    }
    auto* maker = dynamic_cast<MODL_feature*>(entity->GetFeature());
    if (!maker) return entity->GetShape();
    return maker->IsSuppressed() ? nullptr : ask_made_piece(maker, m_model.step_of(maker), entity->GetId());
}

std::vector<RPO_dimension*> MODL_placement::ask_driving(const MODL_feature* feature) {
    std::vector<RPO_dimension*> dimensions = RPO_ask_dimensions(feature);
    std::erase_if(dimensions, [](const RPO_dimension* dimension) { return !dimension->GetExpression(); });
    return dimensions;
}

Zelt::Frame MODL_placement::ask_built_plane(const MODL_feature* feature, const MODL_place_s& place) {
    const auto [start, x, y, z] = Math::to_zelt(feature->GetStart());
    const double cosine = std::cos(place.angle), sine = std::sin(place.angle);
    Zelt::Frame plane{start, cosine * x - sine * y, sine * x + cosine * y, z};
    plane.origin = plane({-place.x, -place.y});
    return plane;
}

MODL_situation_s MODL_placement::ask_situation(const MODL_feature* feature, const MODL_source& source,
                                               RPO_dimension* alone) {
    const MODL_positioning_e positioned = MODL_ask_rules(feature).positioned;
    MODL_situation_s situation{
        .plane = MODL_ask_start(source), .is_round = positioned != MODL_by_curves, .constraints = {}};
    for (const RPO_dimension* dimension : alone ? std::vector{alone} : ask_driving(feature)) {
        if (dimension->GetReference()) find_turn(*dimension, feature, &situation);
        if (const Zelt::Shape target = shape_before(dimension->GetTarget(), feature))
            situation.constraints.push_back({dimension->m_method, dimension->FlattenTarget(target, situation.plane),
                                             tool_of(*dimension, feature, source, situation.plane), dimension->m_side,
                                             dimension->GetExpression() ? dimension->ask_value() : 0,
                                             dimension->GetUserObjectName(),
                                             situation.turn.value_or(dimension->m_turn)});
        else
            situation.lacks_target = true;
    }
    if (positioned == MODL_by_rims && !alone)
        situation.constraints.push_back({RPO_vertical, {}, {}});  // it can't leave the axis
    return situation;
}
// All dimensions of a feature have the same reference.
void MODL_placement::find_turn(const RPO_dimension& dimension, const MODL_feature* feature,
                               MODL_situation_s* situation) {
    const Zelt::Shape reference = shape_before(dimension.GetReference(), feature);
    const auto course =
        reference ? RPO_ask_course_of(dimension.GetReference(), reference, situation->plane) : std::nullopt;
    if (course) situation->turn = *course + dimension.m_beside_reference;
    situation->lacks_target |= !reference;
}
// Such an end may go to a blend, and the dimension then finds another one.
bool MODL_placement::is_measured_from_end(const RPO_dimension* dimension) {
    return !RPO_needs_line(dimension->m_method) && dimension->m_target_spot <= RPO_end;
}
RPO_piece_s MODL_placement::tool_of(const RPO_dimension& dimension, const MODL_feature* feature, MODL_source source,
                                    const Zelt::Frame& plane) {
    const MODL_positioning_e positioned = MODL_ask_rules(feature).positioned;
    if (positioned == MODL_by_rims) return {{dimension.IsHeldAtTop() ? source.lengths["width"] : 0}, {}, 0};
    if (positioned != MODL_by_curves) {
        const double radius = source.lengths["diameter"] / 2;
        return {dimension.m_tool_spot == RPO_end ? Zelt::Vec3{radius} : Zelt::Vec3{},
                {},
                dimension.m_tool_spot == RPO_tangent ? radius : 0};
    }
    for (const char* role : {"x", "y", "angle"}) source.lengths[role] = 0;
    for (const Zelt::Curve& curve : MODL_build_step(feature->GetType(), source).shown)
        if (RM_make_id(*feature, curve.name) == dimension.GetTool()->GetId())
            return dimension.FlattenTool(curve.shape, plane);
    throw Failure{Zelt::nothing_there, dimension.GetUserObjectName() + " has lost its piece of the feature."};
}

MODL_placement::Found MODL_placement::find_place(const MODL_feature* feature, MODL_source* source,
                                                 MODL_place_s former) {
    const std::vector<RPO_dimension*> driving = ask_driving(feature);
    if (driving.empty()) return {};
    const MODL_situation_s situation = ask_situation(feature, *source);
    for (const auto& [role, number] :
         {std::pair("x", &former.x), std::pair("y", &former.y), std::pair("angle", &former.angle)})
        if (const auto own = source->lengths.find(role); own != source->lengths.end()) *number = own->second;
    const MODL_place_s found = RPO_solve(situation.constraints, former, situation.is_round).place;
    source->lengths["x"] = found.x;
    source->lengths["y"] = found.y;
    source->lengths["angle"] = found.angle;
    return {found, situation.turn, situation.lacks_target, std::ranges::any_of(driving, is_measured_from_end)};
}

bool MODL_placement::note_targets(const MODL_feature* feature) {
    bool is_news = false;
    for (RPO_dimension* dimension : ask_driving(feature)) {
        const bool lacks_target = feature->m_step->lacks_target && !shape_before(dimension->GetTarget(), feature);
        if (lacks_target == dimension->m_lacks_target) continue;
        dimension->m_lacks_target = lacks_target;
        is_news |= lacks_target;
    }
    return is_news;
}
