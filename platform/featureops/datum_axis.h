// Datum axes that begin at a point of an edge, a curve or another datum, which they follow. On the rim of a bore they
// keep their angle round that, whatever cuts it open.
#pragma once
#include "featureops/given.h"
#include "spacework/point_methods.h"

struct DATUM_start_s {
    double share = 0;                    // of the base's parameters up to the point where the axis begins
    QDS::Zelt::Vec3 direction{0, 0, 1};  // along the base, towards its centre of curvature, and across both
    POINT_count_t count{};               // of a rim, whose parameters go all the way round
    std::optional<bool> into_wall{};     // of one whose cylinder isn't known: POINT_leads_into_wall
    void fields(auto& archive) { archive(share, direction, into_wall, count); }
};

class DATUM_following_axis final : public MODL_feature, public MODL_follower {
public:
    // As the last feature of the base's part, with its axis at once. The point lies on the base; both are in the part.
    // With a target the axis leads there, the shortest way, and the direction doesn't count. Null and the reason, when
    // the caller has to undo to its mark.
    static DATUM_following_axis* Create(const QDS::RM_entity* base, QDS::Zelt::Vec3 point, QDS::Zelt::Vec3 direction,
                                        const QDS::RM_entity* target, std::string* reason);

    QDS::Zelt::Result<QDS::Zelt::Frame> FindPlace(const ShapeOf& shape_of) const override;
    std::vector<MODL_reference_s> GetReferences() const override;
    const MODL_given_s* GetGiven() const override { return &m_given.get(); }

private:
    QDS::Zelt::Shape ask_path(const QDS::Zelt::Shape& base) const;
    QDS::Zelt::Result<QDS::Zelt::Frame> begin_at(QDS::Zelt::Vec3 point, QDS::Zelt::Vec3 direction);
    int TakeGivenOf(const MODL_feature& original, const QDS::Zelt::Frame& to) override;
    void FollowCopies(const MODL_feature& original, const CopyOf& copy_of) override;

    QDS::OM::Ref<QDS::RM_entity> m_base{40, "axis_base"}, m_target{41, "axis_target"};
    QDS::OM::Value<bool> m_has_target{42, "has_axis_target"};  // also once that is gone
    QDS::OM::Value<DATUM_start_s> m_start{43, "axis_start"};
    QDS::OM::Value<MODL_given_s> m_given{44, "axis_given"};  // whose place has the axis as z, as it was
};
