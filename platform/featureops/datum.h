// Datum planes at a distance from a flat face or from another datum plane, which they follow, or from a place that
// stays. Along its face, one goes with the corner at which the face's body begins, whatever the other end does: so the
// same sizes always give the same place.
#pragma once
#include "featureops/given.h"

class DATUM_offset_plane final : public MODL_feature, public MODL_follower {
public:
    // As the last feature of the base's part, with its plane at once. The distance is a formula in the part's unit for
    // lengths; it counts along the normal, which points out of a face's body. Null and the reason, when the caller has
    // to undo to its mark.
    static DATUM_offset_plane* Create(const QDS::RM_entity* base, const std::string& distance, std::string* reason);
    static DATUM_offset_plane* Create(tag_t part, const QDS::Zelt::Frame& place, const std::string& distance,
                                      std::string* reason);

    QDS::Zelt::Result<QDS::Zelt::Frame> FindPlace(const ShapeOf& shape_of) const override;
    std::vector<MODL_reference_s> GetReferences() const override;
    const MODL_given_s* GetGiven() const override { return &m_given.get(); }

private:
    static DATUM_offset_plane* Create(tag_t part, const QDS::RM_entity* base, const QDS::Zelt::Frame& place,
                                      const std::string& distance, std::string* reason);
    int TakeGivenOf(const MODL_feature& original, const QDS::Zelt::Frame& to) override;
    void FollowCopies(const MODL_feature& original, const CopyOf& copy_of) override;

    QDS::OM::Ref<QDS::RM_entity> m_base{40, "datum_base"};
    QDS::OM::Value<MODL_given_s> m_given{41, "datum_given"};  // whose place is the base's plane as it was
};
