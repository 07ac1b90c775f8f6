// Dimensions that position a feature: each ties a piece of the feature (the tool) to one of the model (the target). The
// feature finds its place in its own turn of the update, on the bodies as they were just before.
//
//   auto* dimension = RPO_dimension::Create(hole, RPO_perpendicular, {edge}, {rim, RPO_centre});
//   dimension->Drive(expression);  // from now on the hole stands so far from the edge
//
// What they hold of its "x" and "y" a feature hasn't itself; that comes back as a number once none holds it. A
// dimension goes with its feature and its target. While the target is out of the model, it holds nothing.
#pragma once
#include "corebase/listeners.h"
#include "featurecore/references.h"
#include "featureops/position_solver.h"
#include "modelstore/figure.h"

enum RPO_spot_e {  // what counts of a piece
    RPO_whole = 0,
    RPO_end = 1,
    RPO_centre = 2,
    RPO_tangent = 3  // the side that is nearer to the other piece
};
constexpr RPO_spot_e last_of(RPO_spot_e) { return RPO_tangent; }

// How a point, curve, face or datum counts in a plane. Throws a Zelt::Failure for what nothing can be measured from.
// A line runs in the given sense of its own, without one in the usual direction of the plane.
RPO_piece_s RPO_flatten(const QDS::Zelt::Shape& shape, RPO_spot_e spot, bool at_far_end, const QDS::Zelt::Frame& plane,
                        int sense = 0);
// Which way a reference of that shape (a line, an axis or a face) runs in the plane: from its x axis, in radians. None
// for what is across it.
std::optional<double> RPO_ask_course_of(const QDS::RM_entity* reference, const QDS::Zelt::Shape& shape,
                                        const QDS::Zelt::Frame& plane);

struct RPO_reference_s {
    QDS::RM_entity* piece;
    RPO_spot_e spot = RPO_whole;
    bool at_far_end = false;  // of a line's two ends
    int sense = 0;            // 1 where a line is meant towards its far end, -1 towards the near one, 0 either way
};
// With the end that is nearer to the place, in the piece's part. For a dimension of a feature it is that of the edge
// from which this will count, mostly the whole one where bores divide it; without a feature the piece's own.
RPO_reference_s RPO_refer(MODL_feature* feature, QDS::RM_entity* piece, RPO_spot_e spot,
                          const QDS::Math::Point3& place);
// Whether the whole closed rim of which that is a piece counts for a dimension of the feature, and so none of the ends
// that the user sees.
bool RPO_loses_ends(MODL_feature* feature, const QDS::RM_entity* piece);

class MODL_builder;
class MODL_digest;
class MODL_placement;
class MODL_update;
namespace QDS {

class RPO_dimension final : public RM_drawn, public CM_helper {
public:
    // Nothing moves before it has an expression. Null when the feature can't be positioned or is of another part.
    static RPO_dimension* Create(MODL_feature* feature, RPO_method_e method, const RPO_reference_s& target,
                                 const RPO_reference_s& tool);
    // In the part. Later dimensions of the feature take it over. Without it, the plane's x axis is horizontal. It turns
    // with the reference, if there is one.
    void SetHorizontal(const QDS::Math::Vector3& direction, RM_entity* reference = nullptr);
    void Drive(EXP_generic* expression);  // which the feature then owns
    // The same between pieces of a copied feature.
    void CopyTo(MODL_feature* copy, RM_entity* target, RM_entity* tool, RM_entity* reference,
                EXP_generic* expression) const;

    MODL_feature* GetPositioned() const { return m_feature; }
    FEATURE_RECORD* GetFeature() const override { return m_feature; }
    RPO_method_e GetMethod() const { return m_method; }
    EXP_generic* GetExpression() const { return m_expression; }  // null while it drives nothing
    bool LacksTarget() const { return m_lacks_target; }
    RM_entity* GetTarget() const { return m_target; }
    RM_entity* GetTool() const { return m_tool; }
    RM_entity* GetReference() const { return m_reference; }  // of what is horizontal; may be null
    bool IsAngle() const { return m_method == RPO_angular; }
    // What it is measured from, and the feature's piece that is held, in that plane. Both throw a Zelt::Failure.
    RPO_piece_s FlattenTarget(const Zelt::Shape& target, const Zelt::Frame& plane) const;
    RPO_piece_s FlattenTool(const Zelt::Shape& curve, const Zelt::Frame& plane) const {
        return RPO_flatten(curve, m_tool_spot, m_tool_at_far_end, plane, m_tool_sense);
    }
    Zelt::Result<double> Measure() const;  // as the next update will have it, in the part's own unit, or in degrees
    // The way in which the feature goes in its part as the value grows; of an angle, the axis round which it turns. 0
    // where that may be any. It is quick enough for lists.
    Math::Vector3 GetDirection() const;
    Math::Vector3 GetXAxisAtZero() const;  // of an angle: where the feature's own x axis points at 0; else 0
    // Of an edge or a curve, that end which counts; none where its centre or the whole line does. That of the feature
    // as the next update will have it.
    std::optional<Math::Point3> GetTargetEnd() const, GetToolEnd() const;
    std::string GetHeldName() const;  // what of the feature: "Boss(6)", "Groove(7) top", "Sketch(3) side 1"
    bool IsHeldAtTop() const;         // of a groove, whose other end is its bottom

    const char* GetKindName() const override { return "Positioning Dimension"; }
    std::string GetUserObjectName() const override;  // "Horizontal p12"
    const RM_figure_s& GetFigure() const override;
    bool IsAsleep() const override;  // unless its feature's dimensions are shown

private:
    friend ::MODL_builder;
    friend ::MODL_placement;
    friend ::MODL_update;
    void cascade_destroy() override;
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override;
    void loaded() override;
    void find_side();
    QDS::Zelt::Result<double> measure(const MODL_place_s& place) const;
    void find_sense();
    double ask_value() const;                              // of its expression; throws a Zelt::Failure
    RPO_piece_s ask_line(const Zelt::Frame& plane) const;  // of its target, also where that is cut away; may throw, too
    void add_to(::MODL_digest* digest) const;              // all by which it places its feature
    void take_horizontal(const RPO_dimension& other, RM_entity* reference);

    OM::Ref<MODL_feature> m_feature{20, "positioned"};
    OM::Ref<EXP_generic> m_expression{21, "driven_by"};
    OM::Ref<RM_entity> m_target{22, "position_target"}, m_tool{23, "position_tool"};
    OM::Value<RPO_method_e> m_method{24, "method", RPO_horizontal};
    OM::Value<RPO_spot_e> m_target_spot{25, "target_spot", RPO_whole}, m_tool_spot{26, "tool_spot", RPO_whole};
    OM::Value<bool> m_target_at_far_end{27, "target_at_far_end"}, m_tool_at_far_end{28, "tool_at_far_end"};
    OM::Value<int> m_side{29, "side", 1};
    OM::Value<double> m_turn{30, "turn"};  // from the plane's x axis to what is horizontal
    OM::Value<int> m_sense{31, "sense"};   // of a target's line (RPO_piece_s)
    OM::Ref<RM_entity> m_reference{32, "horizontal_reference"};
    OM::Value<double> m_beside_reference{33, "beside_reference"};  // from that to what is horizontal
    OM::Value<int> m_tool_sense{34, "tool_sense"};                 // of an angle's line
    OM::Value<bool> m_lacks_target{35, "lacks_target"};            // that has gone out of the model
    mutable RM_figure_s m_figure;
    // To find what later features have cut away takes a while. It lies as it did until the feature is built anew.
    mutable struct {
        MODL_digest_t feature = 0;
        RPO_piece_s line;
    } m_cut_away;
};

}  // namespace QDS

bool RPO_can_be_positioned(const FEATURE_RECORD* feature);
std::vector<QDS::RPO_dimension*> RPO_ask_dimensions(const FEATURE_RECORD* feature);  // the oldest first
QDS::RPO_dimension* RPO_ask_driven_by(const QDS::EXP_generic* expression);           // null unless it is just one

bool RPO_is_positioned(const FEATURE_RECORD* feature);  // by at least one
bool RPO_lacks_target(const FEATURE_RECORD* feature);   // so it stays where it was
// A formula, an expression of the user's, or one on which others count said where a feature stands, and does so no
// longer. The feature's own goes after that, unless others count on it.
QDS::Listeners<std::function<void(const FEATURE_RECORD* feature, const QDS::EXP_generic* former)>>&
RPO_when_place_is_left();
// The first that knows which way is horizontal, or null.
const QDS::RPO_dimension* RPO_ask_horizontal(const FEATURE_RECORD* feature);

// How well they fix the feature; a failure as the text of the error.
QDS::Zelt::Result<RPO_solution_s> RPO_ask_solution(MODL_feature* feature);
// The plane in which the feature is positioned, in its part.
QDS::Zelt::Result<QDS::Zelt::Frame> RPO_ask_plane(MODL_feature* feature);
QDS::Zelt::Frame RPO_ask_built_plane(
    const MODL_feature* feature);  // as the last update left it, quick enough for lists
// Where the next update will put it: in that plane, by its dimensions or its own "x" and "y"; and GetStart() after it.
MODL_place_s RPO_ask_coming_place(MODL_feature* feature);
QDS::Zelt::Result<QDS::Zelt::Frame> RPO_ask_coming_start(MODL_feature* feature);

// Whether the user sees the feature's dimensions. That is the session's affair and changes no part.
void RPO_show_dimensions(const FEATURE_RECORD* feature, bool shown);
bool RPO_are_dimensions_shown(const FEATURE_RECORD* feature);
