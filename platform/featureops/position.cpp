#include "featureops/position.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>

#include "featureops/digest.h"
#include "featureops/directions.h"
#include "featureops/feature_types.h"
#include "featureops/history.h"
#include "featureops/placement.h"
#include "featureops/sizes.h"
#include "modelstore/exp_text.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/unit.h"
#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "zelt/snaps.h"

using namespace QDS;
using Math::degree;
using Zelt::Failure, Zelt::Frame, Zelt::Vec3;

static const OM::Class<RPO_dimension, RM_drawn> dimension_class{"QDS::RPO_dimension", "QDS::RPO", 1};

// ---- Pieces in the plane ----
RPO_piece_s RPO_flatten(const Zelt::Shape& shape, RPO_spot_e spot, bool at_far_end, const Frame& plane, int sense) {
    constexpr double steep = 1e-9;
    const auto down = [&](Vec3 point) {
        return Vec3{dot(point - plane.origin, plane.x), dot(point - plane.origin, plane.y)};
    };
    const auto line = [&](Vec3 point, Vec3 direction, double radius = 0) -> RPO_piece_s {
        const Vec3 flat{dot(direction, plane.x), dot(direction, plane.y)};
        if (length(flat) <= steep) return {point, {}, radius};
        const Vec3 usual = RPO_ask_line_direction(flat);
        const int its_sense = dot(usual, flat) > 0 ? 1 : -1;
        if (sense && sense != its_sense) return {point, -1 * usual, radius, sense};
        return {point, usual, radius, its_sense};
    };
    if (spot == RPO_centre)
        if (const auto centre = Zelt::centre(shape)) return {down(*centre), {}};
    const Zelt::Form form = *Zelt::form(shape);
    const double radius = spot == RPO_tangent ? form.radius : 0;
    switch (form.kind) {
        case Zelt::a_point:
            return {.point = down(form.at.origin), .along = {}};
        case Zelt::a_plane: {
            const Vec3 flat = form.at.z - dot(form.at.z, plane.z) * plane.z;
            if (length(flat) < steep) throw Failure{Zelt::unsuitable, "It is parallel to the plane of the feature."};
            const double off = dot(form.at.origin - plane.origin, form.at.z) / dot(flat, form.at.z);
            return line(down(plane.origin + off * flat), cross(plane.z, form.at.z));
        }
        case Zelt::a_cylinder:
        case Zelt::a_cone:
            return line(down(form.at.origin), form.at.z, form.kind == Zelt::a_cylinder ? radius : 0);
        case Zelt::a_line:
            if (form.endless) return line(down(form.at.origin), form.at.z);
            break;
        case Zelt::a_circle:
            if (spot != RPO_end) return {down(form.at.origin), {}, radius};
            break;
        default:
            if (form.kind > Zelt::a_plane) throw Failure{Zelt::unsuitable, "Nothing can be measured from it."};
    }
    const Zelt::Result<Zelt::Spot> end = Zelt::evaluate(shape, at_far_end ? form.u1 : form.u0);
    if (!end) throw end.error;
    return form.kind == Zelt::a_line ? line(down(end->point), end->along_u) : RPO_piece_s{down(end->point), {}};
}

std::optional<double> RPO_ask_course_of(const RM_entity* reference, const Zelt::Shape& shape, const Frame& plane) try {
    const RPO_piece_s piece = RPO_flatten(shape, RPO_whole, false, plane);
    if (length(piece.along) == 0) return {};
    const double course = std::atan2(piece.sense * piece.along.y, piece.sense * piece.along.x);
    return MODL_is_axis_turned(reference) ? course + std::numbers::pi : course;  // by another source
} catch (const Failure&) { return {}; }

// None of what has no ends, or is out of the model.
static std::optional<Zelt::Form> ask_form_with_ends(const Zelt::Shape& shape) {
    const Zelt::Result<Zelt::Form> form = Zelt::form(shape);
    return form && !form->endless && Zelt::is_curve(form->kind) ? std::optional(*form) : std::nullopt;
}

static Zelt::Shape ask_counted(MODL_feature* feature, const RM_entity* piece) {
    const Zelt::Shape target = feature && piece->GetWhole() ? MODL_ask_target(feature, piece) : nullptr;
    return target ? target : piece->GetShape();  // the feature's own isn't there before it
}

static bool is_closed(const Zelt::Shape& shape) {
    const std::optional<Zelt::Form> form = ask_form_with_ends(shape);
    if (!form) return false;
    const Zelt::Result<Zelt::Spot> start = Zelt::evaluate(shape, form->u0), end = Zelt::evaluate(shape, form->u1);
    constexpr double noise = 1e-6;
    return start && end && Zelt::length(end->point - start->point) < noise;
}
bool RPO_loses_ends(MODL_feature* feature, const RM_entity* piece) {
    if (is_closed(piece->GetShape())) return false;
    const bool is_round = MODL_ask_rules(feature).positioned == MODL_by_centre;
    const bool is_own_rim = is_round && std::ranges::count(RM_ask_makers(piece), feature) > 0;
    return is_own_rim || is_closed(ask_counted(feature, piece));
}

RPO_reference_s RPO_refer(MODL_feature* feature, RM_entity* piece, RPO_spot_e spot, const Math::Point3& place) {
    const Zelt::Shape shape = ask_counted(feature, piece);
    const std::optional<Zelt::Form> form = ask_form_with_ends(shape);
    if (!form) return {piece, spot};
    const auto distance = [&](double u) {
        const Zelt::Result<Zelt::Spot> end = Zelt::evaluate(shape, u);
        return end ? Zelt::length(end->point - Math::to_zelt(place)) : 0;
    };
    const double from_start = distance(form->u0), from_end = distance(form->u1);
    const double lead = from_start - from_end, both = from_start + from_end;
    constexpr double noise = 1e-6;  // in a pick of the middle, which means the start
    const bool at_far_end = lead > noise * both;
    constexpr double middle = 0.01;  // where no way along it is meant
    const bool has_sense = form->kind == Zelt::a_line && std::abs(lead) > middle * both;
    return {piece, spot, at_far_end, !has_sense ? 0 : at_far_end ? 1 : -1};
}

// Where the last update has left it.
static MODL_place_s ask_last_place(const MODL_feature* feature) {
    if (RPO_is_positioned(feature)) return feature->GetPlace();
    const EXP_generic* angle = feature->GetExpression("angle");
    const auto* degrees = angle ? std::get_if<Formula::Number>(&angle->GetValue()) : nullptr;
    return {feature->GetParameter("x").value_or(0), feature->GetParameter("y").value_or(0),
            degrees ? degrees->value * degrees->scale.factor * degree : 0};
}

// Along what is horizontal, or at right angles to it.
static bool is_level(RPO_method_e method) { return method == RPO_horizontal || method == RPO_vertical; }

// ---- Making ----
bool RPO_can_be_positioned(const FEATURE_RECORD* feature) {
    return feature && MODL_ask_rules(feature).positioned && dynamic_cast<const MODL_feature*>(feature);
}

RPO_dimension* RPO_dimension::Create(MODL_feature* feature, RPO_method_e method, const RPO_reference_s& target,
                                     const RPO_reference_s& tool) {
    const bool fits = RPO_can_be_positioned(feature) && target.piece && tool.piece &&
                      target.piece->GetPart() == feature->GetPart() && tool.piece->GetPart() == feature->GetPart();
    if (!fits) return nullptr;
    const RPO_dimension* horizontal = is_level(method) ? RPO_ask_horizontal(feature) : nullptr;
    auto* dimension = OM_create_object<RPO_dimension>();
    dimension->InitDisplayable(feature->GetPart());
    dimension->m_feature = feature;
    dimension->m_method = method;
    dimension->m_target = target.piece;
    dimension->m_target_spot = target.spot;
    dimension->m_target_at_far_end = target.at_far_end;
    dimension->m_tool = tool.piece;
    dimension->m_tool_spot = tool.spot;
    dimension->m_tool_at_far_end = tool.at_far_end;
    if (method == RPO_angular) {  // between the ends that were picked
        dimension->m_sense = target.sense;
        dimension->m_tool_sense = tool.sense;
    }
    constexpr int angular = 6;
    dimension->put({RM_dimension, method == RPO_angular ? angular : method + 1}, nullptr);
    if (horizontal) dimension->take_horizontal(*horizontal, horizontal->m_reference);
    dimension->find_side();
    return dimension;
}

void RPO_dimension::find_sense() try {
    if (m_sense) return;
    const MODL_situation_s situation = MODL_ask_situation(m_feature, this);
    if (!situation.constraints.empty()) m_sense = situation.constraints[0].target.sense < 0 ? -1 : 1;
} catch (const Failure&) {}

// Where the user sees it, whatever other new dimensions are about to do with it.
void RPO_dimension::find_side() {
    find_sense();
    // What was rounded, as a link in a turned component is, mustn't choose. Beside lines it does, and recorded macros
    // rely on that.
    const double noise = is_level(m_method) ? 5e-7 : 0;
    m_side = 1;
    if (const auto value = measure(ask_last_place(m_feature)); value && *value < -noise && !IsAngle()) m_side = -1;
}

void RPO_dimension::SetHorizontal(const Math::Vector3& direction, RM_entity* reference) {
    const Zelt::Result<Frame> plane = RPO_ask_plane(m_feature);
    if (!plane) return;
    const Vec3 flat = Math::to_zelt(direction);
    m_turn = std::atan2(dot(flat, plane->y), dot(flat, plane->x));
    const bool is_own = reference && reference->GetPart() == GetPart();
    if (const auto course = is_own ? RPO_ask_course_of(reference, reference->GetShape(), *plane) : std::nullopt) {
        m_reference = reference;
        m_beside_reference = m_turn - *course;
    }
    find_side();
}
void RPO_dimension::take_horizontal(const RPO_dimension& other, RM_entity* reference) {
    m_turn = other.m_turn.get();
    m_reference = reference;
    m_beside_reference = other.m_beside_reference.get();
}

// It has to come after what it is measured from, but stays when that goes.
static void follow_targets(MODL_feature* feature, const RPO_dimension* going = nullptr) {
    std::vector<FEATURE_RECORD*> makers;
    for (const RPO_dimension* dimension : RPO_ask_dimensions(feature)) {
        if (dimension == going || !dimension->GetExpression()) continue;
        for (const RM_entity* piece : {dimension->GetTarget(), dimension->GetReference()}) {
            if (!piece) continue;
            const auto makers_of_it =
                piece->GetWhole() ? RM_ask_makers(piece) : std::vector<PART_member*>{piece->GetFeature()};
            for (PART_member* maker : makers_of_it)
                if (auto* record = dynamic_cast<FEATURE_RECORD*>(maker); record && record != feature)
                    makers.push_back(record);
        }
    }
    feature->SetOutlivedParents(makers);
}

void RPO_dimension::Drive(EXP_generic* expression) {
    if (!RPO_is_positioned(m_feature)) m_feature->m_place = ask_last_place(m_feature);
    m_feature->choose_anew();
    m_expression = expression;
    m_feature->AddExpression(expression);
    m_feature->leave_place_to_dimensions();
    follow_targets(m_feature);
}

void RPO_dimension::CopyTo(MODL_feature* feature, RM_entity* target, RM_entity* tool, RM_entity* reference,
                           EXP_generic* expression) const {
    auto* copy = OM_create_object<RPO_dimension>();
    copy->InitDisplayable(feature->GetPart());
    copy->m_feature = feature;
    copy->m_method = m_method.get();
    copy->m_target = target;
    copy->m_target_spot = m_target_spot.get();
    copy->m_target_at_far_end = m_target_at_far_end.get();
    copy->m_tool = tool;
    copy->m_tool_spot = m_tool_spot.get();
    copy->m_tool_at_far_end = m_tool_at_far_end.get();
    copy->m_side = m_side.get();
    copy->take_horizontal(*this, reference);
    copy->m_sense = m_sense.get();
    copy->m_tool_sense = m_tool_sense.get();
    copy->put(GetEntityKind(), nullptr);
    copy->m_expression = expression;
    feature->AddExpression(expression);
    follow_targets(feature);
}

// ---- For the update ----
// A point has no direction of its own.
static double ask_turn(const Zelt::Form& form, const Frame& plane) {
    if (form.kind == Zelt::a_point) return 0;
    const Vec3 own = form.kind == Zelt::a_line ? form.at.z : form.at.x;
    const double x = dot(own, plane.x), y = dot(own, plane.y);
    constexpr double steep = 1e-6;
    return std::hypot(x, y) < steep ? 0 : std::atan2(y, x);
}
// A link may have got other geometry to follow. A line that stands upright on the plane is one still.
RPO_piece_s RPO_dimension::FlattenTarget(const Zelt::Shape& target, const Frame& plane) const {
    const Zelt::Form form = *Zelt::form(target);
    const Zelt::Kind kind = form.kind;
    const bool needs_line = RPO_needs_line(m_method), is_curve = kind >= Zelt::a_line && kind < Zelt::a_plane;
    if (is_curve && needs_line && kind != Zelt::a_line && m_target_spot <= RPO_end)
        throw Failure{Zelt::unsuitable, "It is measured from what is no line any more."};
    if (is_curve && !needs_line && m_target_spot == RPO_centre && !Zelt::centre(target))
        throw Failure{Zelt::unsuitable, "It is centred on what isn't round any more."};
    const int way = MODL_is_axis_turned(m_target) ? -1 : 1;
    RPO_piece_s piece = RPO_flatten(target, m_target_spot, m_target_at_far_end, plane, way * m_sense);
    piece.sense *= way;
    piece.turn = ask_turn(form, plane);
    return piece;
}
double RPO_dimension::ask_value() const {
    return IsAngle() ? MODL_ask_angle(*m_expression) : MODL_ask_length(*m_expression);
}

void RPO_dimension::add_to(MODL_digest* digest) const {
    for (const int number : {int(m_method), int(m_target_spot), int(m_tool_spot), int(m_target_at_far_end),
                             int(m_tool_at_far_end), int(m_side), m_target->GetNumber(), m_tool->GetNumber()})
        digest->add(number);
    if (IsAngle())
        for (const int sense : {m_sense.get(), m_tool_sense.get()}) digest->add(sense);
    digest->add(m_reference ? m_beside_reference.get() : m_turn.get());
    digest->add_presence(*m_target);
    try {
        digest->add(ask_value());
    } catch (const Failure&) { digest->add("unreadable"); }
    digest->add_form(*m_target);
    if (!m_reference) return;
    digest->add(m_reference->GetNumber());
    digest->add_presence(*m_reference);
    digest->add_form(*m_reference);
}

// ---- Its feature's own place ----
Frame RPO_ask_built_plane(const MODL_feature* feature) {
    return MODL_placement::ask_built_plane(feature, ask_last_place(feature));
}

// What no dimension holds of it is the feature's own number.
static bool is_held(const std::string& number, const std::vector<RPO_dimension*>& by) {
    const auto holds = [&](const RPO_dimension* dimension) {
        if (number == "angle") return RPO_joins_lines(dimension->GetMethod());
        if (dimension->IsAngle()) return false;
        const Frame plane = RPO_ask_built_plane(dimension->GetPositioned());
        const Vec3 way = Math::to_zelt(dimension->GetDirection());
        constexpr double across = 1e-6;
        return length(way) == 0 || std::abs(dot(way, number == "x" ? plane.x : plane.y)) > across;
    };
    return std::ranges::any_of(by, holds);
}

Listeners<std::function<void(const FEATURE_RECORD*, const EXP_generic*)>>& RPO_when_place_is_left() {
    static auto& listeners = *new Listeners<std::function<void(const FEATURE_RECORD*, const EXP_generic*)>>;
    return listeners;
}

static void dismiss(EXP_generic* expression, const FEATURE_RECORD* feature) {
    if (expression->GetUsers().empty())
        OM_delete_object(expression);
    else
        RPO_when_place_is_left().tell(feature, expression);
}

void MODL_feature::leave_place_to_dimensions() {
    const std::vector<RPO_dimension*> driving = MODL_placement::ask_driving(this);
    for (const char* role : {"x", "y", "angle"}) {
        EXP_generic* expression = GetExpression(role);
        if (!expression || !is_held(role, driving)) continue;
        std::erase_if(m_parameters.edit(), [&](const Parameter& one) { return one.first == role; });
        RemoveExpression(expression);
        const bool is_own = expression->GetOrigin() == EXP_generic::by_system;
        if (!is_own || EXP_is_formula(expression)) RPO_when_place_is_left().tell(this, expression);
        if (is_own) dismiss(expression, this);
    }
}

// With other dimensions, it goes to the nearest of the places that they allow.
void MODL_feature::choose_anew() { m_place = MODL_place_s{m_place->x, m_place->y, m_place->angle}; }

void MODL_feature::take_place_back(const std::vector<RPO_dimension*>& still_held_by) {
    const tag_t part = OM_ask_object_tag(GetPart());
    const auto add = [&](const char* role, double value, Part::Unit::MeasureRef measure) {
        if (GetExpression(role) || is_held(role, still_held_by)) return;
        MODL_add_parameter(this, MODL_ask_stem(this), role, EXP_format_value(value),
                           Part::Unit::GetBaseType(part, measure));
    };
    add("x", m_place->x, MEASURE_LENGTH);
    if (MODL_ask_rules(this).positioned != MODL_by_rims) add("y", m_place->y, MEASURE_LENGTH);
    if (m_place->angle != 0) add("angle", m_place->angle / degree, MEASURE_ANGLE);
}

// ---- Going ----
void RPO_dimension::cascade_destroy() {
    RM_drawn::cascade_destroy();
    EXP_generic* expression = m_expression;
    if (!expression || !m_feature || m_feature->is_being_deleted()) return;
    m_feature->RemoveExpression(expression);
    m_feature->choose_anew();
    follow_targets(m_feature, this);
    std::vector<RPO_dimension*> others = MODL_placement::ask_driving(m_feature);
    std::erase_if(others, [this](const RPO_dimension* one) { return one == this || !one->GetTarget(); });
    m_feature->take_place_back(others);
    UPDATE_log_entity_to_update(m_feature->tag());
    if (!expression->is_being_deleted()) dismiss(expression, m_feature);
}

void RPO_dimension::on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) {
    RM_drawn::on_reference_deleted(holder, attribute, referenced, action);
    for (const OM::AttributeId needed : {m_feature.id(), m_expression.id(), m_target.id(), m_tool.id()})
        if (attribute == needed) return OM_delete_object(this);
}

void RPO_dimension::loaded() {
    RM_drawn::loaded();
    if (!RPO_can_be_positioned(m_feature) || !m_target || !m_tool)
        OM::Archive::refuse("a positioning dimension lacks one of its ends");
}

// ---- Showing ----
static auto& shown_features = *new std::set<tag_t>;
void RPO_show_dimensions(const FEATURE_RECORD* feature, bool shown) {
    if (shown)
        shown_features.insert(feature->tag());
    else
        shown_features.erase(feature->tag());
}
bool RPO_are_dimensions_shown(const FEATURE_RECORD* feature) {
    return shown_features.contains(OM_ask_object_tag(feature));
}
bool RPO_dimension::IsAsleep() const { return !RPO_are_dimensions_shown(m_feature) && m_expression; }

std::string RPO_dimension::GetUserObjectName() const {
    constexpr const char* words[] = {"Horizontal", "Vertical",         "Parallel",        "Perpendicular", "Distance",
                                     "Angular",    "Point onto Point", "Point onto Line", "Line onto Line"};
    const std::string word = words[m_method];
    return m_expression ? word + " " + m_expression->GetVarName() : word + " Dimension";
}

Zelt::Result<double> RPO_dimension::Measure() const { return measure(RPO_ask_coming_place(m_feature)); }
Zelt::Result<double> RPO_dimension::measure(const MODL_place_s& place) const try {
    const MODL_situation_s situation = MODL_ask_situation(m_feature, const_cast<RPO_dimension*>(this));
    if (situation.constraints.empty()) return {{}, {Zelt::nothing_there, "Its target is out of the model."}};
    const double value = RPO_measure(situation.constraints[0], place);
    return {IsAngle() ? value / degree : value};
} catch (const Failure& failure) { return {{}, failure}; }

Math::Vector3 RPO_dimension::GetDirection() const try {
    if (!m_feature->GetStart().scale) return {};
    const Frame plane = RPO_ask_built_plane(m_feature);
    if (IsAngle()) return Math::to_vector(cross(plane.x, plane.y));  // also in a mirrored one
    const RPO_piece_s target = RPO_needs_line(m_method) ? ask_line(plane) : RPO_piece_s();
    const Vec3 way =
        RPO_ask_measured_direction({.method = m_method, .target = target, .tool = {}, .side = m_side, .turn = m_turn});
    return Math::to_vector(way.x * plane.x + way.y * plane.y);
} catch (const Failure&) { return {}; }

Math::Vector3 RPO_dimension::GetXAxisAtZero() const try {
    if (!IsAngle()) return {};
    const MODL_situation_s situation = MODL_ask_situation(m_feature, const_cast<RPO_dimension*>(this));
    if (situation.constraints.empty()) return {};
    const double angle = -RPO_measure(situation.constraints[0], {});
    return Math::to_vector(std::cos(angle) * situation.plane.x + std::sin(angle) * situation.plane.y);
} catch (const Failure&) { return {}; }

static std::optional<Math::Point3> ask_end(const Zelt::Shape& shape, RPO_spot_e spot, bool at_far_end) {
    const std::optional<Zelt::Form> form = ask_form_with_ends(shape);
    if (!form || (form->kind != Zelt::a_line && spot != RPO_end)) return {};
    const Zelt::Result<Zelt::Spot> end = Zelt::evaluate(shape, at_far_end ? form->u1 : form->u0);
    return end ? std::optional(Math::to_point(end->point)) : std::nullopt;
}
std::optional<Math::Point3> RPO_dimension::GetTargetEnd() const {
    if (RPO_needs_line(m_method)) return {};
    return ask_end(MODL_ask_target(m_feature, m_target), m_target_spot, m_target_at_far_end);
}
std::optional<Math::Point3> RPO_dimension::GetToolEnd() const try {
    if (MODL_ask_rules(m_feature).positioned != MODL_by_curves || RPO_joins_lines(m_method)) return {};
    for (const Zelt::Curve& curve : MODL_ask_coming_step(m_feature).shown)
        if (RM_make_id(*m_feature, curve.name) == m_tool->GetId())
            return ask_end(curve.shape, m_tool_spot, m_tool_at_far_end);
    return {};
} catch (const Failure&) { return ask_end(m_tool->GetShape(), m_tool_spot, m_tool_at_far_end); }

RPO_piece_s RPO_dimension::ask_line(const Frame& plane) const {
    if (const Zelt::Shape target = m_target->GetShape()) return FlattenTarget(target, plane);
    if (m_cut_away.feature == m_feature->m_digest) return m_cut_away.line;
    m_cut_away = {m_feature->m_digest, {}};
    const MODL_situation_s then = MODL_ask_situation(m_feature, const_cast<RPO_dimension*>(this));
    if (!then.constraints.empty()) m_cut_away.line = then.constraints[0].target;
    return m_cut_away.line;
}

bool RPO_dimension::IsHeldAtTop() const {
    return m_tool->GetId().find(RM_make_id(*m_feature, "top")) != std::string::npos;
}
std::string RPO_dimension::GetHeldName() const {
    switch (MODL_ask_rules(m_feature).positioned) {
        case MODL_by_centre:
            return m_feature->GetUserObjectName();
        case MODL_by_rims:
            return RM_ask_name_of_id(m_feature->GetPart()->tag(),
                                     RM_make_id(*m_feature, IsHeldAtTop() ? "top" : "bottom"));
        default:
            return m_tool->GetUserObjectName();
    }
}

// From the target to the tool, with the value in the middle.
const RM_figure_s& RPO_dimension::GetFigure() const {
    m_figure = {};
    try {
        const MODL_situation_s situation = MODL_ask_situation(m_feature, const_cast<RPO_dimension*>(this));
        if (situation.constraints.empty()) return m_figure;
        const RPO_constraint_s& constraint = situation.constraints.back();
        const auto seen = [&](Vec3 point) { return Math::to_point(situation.plane(point)); };
        const MODL_place_s place = RPO_ask_coming_place(m_feature);
        const Vec3 tool = RPO_ask_tool_point(constraint, place), target = RPO_ask_target_point(constraint, tool);
        Vec3 corner = target;  // the value is measured from there to the tool
        if (is_level(m_method)) {
            const Vec3 axis = RPO_ask_axis(m_method, constraint.turn);
            corner = tool - dot(tool - target, axis) * axis;
        }
        m_figure.lines.push_back({{seen(target), seen(corner), seen(tool)}});
        // The typed value, also before the feature has moved there.
        const double value = m_expression ? constraint.value : RPO_measure(constraint, place);
        m_figure.numbers.push_back({seen(0.5 * (corner + tool)), IsAngle() ? value / degree : value, !IsAngle()});
    } catch (const Failure&) {}  // its target is out of the model
    return m_figure;
}

// ---- Asking ----
std::vector<RPO_dimension*> RPO_ask_dimensions(const FEATURE_RECORD* feature) {
    return OM_ask_referrers<RPO_dimension>(feature, "positioned");
}
RPO_dimension* RPO_ask_driven_by(const EXP_generic* expression) {
    const auto dimensions = OM_ask_referrers<RPO_dimension>(expression, "driven_by");
    return dimensions.size() == 1 ? dimensions.front() : nullptr;
}
bool RPO_is_positioned(const FEATURE_RECORD* feature) {
    return std::ranges::any_of(RPO_ask_dimensions(feature), &RPO_dimension::GetExpression);
}
bool RPO_lacks_target(const FEATURE_RECORD* feature) {
    return !feature->IsSuppressed() && std::ranges::any_of(RPO_ask_dimensions(feature), &RPO_dimension::LacksTarget);
}
const RPO_dimension* RPO_ask_horizontal(const FEATURE_RECORD* feature) {
    const std::vector<RPO_dimension*> dimensions = RPO_ask_dimensions(feature);
    const auto found = std::ranges::find_if(dimensions, is_level, &RPO_dimension::GetMethod);
    return found == dimensions.end() ? nullptr : *found;
}
Zelt::Result<RPO_solution_s> RPO_ask_solution(MODL_feature* feature) try {
    const MODL_situation_s situation = MODL_ask_situation(feature);
    return {RPO_solve(situation.constraints, ask_last_place(feature), situation.is_round)};
} catch (const Failure& failure) { return {{}, failure}; }
MODL_place_s RPO_ask_coming_place(MODL_feature* feature) try {
    return MODL_ask_coming_step(feature).found.value_or(ask_last_place(feature));
} catch (const Failure&) { return ask_last_place(feature); }
Zelt::Result<Frame> RPO_ask_coming_start(MODL_feature* feature) try {
    return {MODL_ask_coming_step(feature).start};
} catch (const Failure& failure) { return {{}, failure}; }
Zelt::Result<Frame> RPO_ask_plane(MODL_feature* feature) try {
    return {MODL_ask_situation(feature).plane};
} catch (const Failure& failure) { return {{}, failure}; }
