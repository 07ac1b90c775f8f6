// A block on a sketch that turns and moves, with what is put onto its faces.
#pragma once
#include "featureops/given.h"
#include "featureops/hole.h"
#include "featureops/position.h"
#include "featureops/way_back.h"
#include "numerix/to_zelt.h"
#include "tests/support/model.h"
#include "tests/support/save_and_open.h"

namespace QDS {

struct Pose {
    double turn, x, y, height;
};
inline constexpr Pose poses[] = {{26, 0, 0, 20},  {135, 30, -12, 33}, {-100, -7, 40, 15},
                                 {180, 5, 3, 20}, {0, 5, 3, 20},      {90, 5, 3, 20}};

inline Math::Transform to_transform(const Zelt::Frame& at) { return {Math::to_point(at.origin), Math::to_matrix(at)}; }

MATCHER_P(LiesLike, before, "") {
    constexpr double noise = 1e-5;
    return VEC3_mag(arg.origin - before.origin) < noise && VEC3_mag(arg.axes.x - before.axes.x) < noise &&
           VEC3_mag(arg.axes.z - before.axes.z) < noise;
}

class Carried : public Model {
protected:
    Carried() { EXPECT_EQ(UPDATE_do_update(), 0); }

    void put(const Pose& pose) {
        enum { angle, depth, width, x, y };  // of the sketch, by the alphabet
        edit(sketch, angle, std::to_string(pose.turn));
        edit(sketch, x, std::to_string(pose.x));
        edit(sketch, y, std::to_string(pose.y));
        ASSERT_EQ(set(body, 0, std::to_string(pose.height)), 0);
    }
    Math::Point3 middle(const std::string& face) const {
        return Math::to_point(mass(find(face)->GetShape())->axes.origin);
    }
    MODL_feature* last() const { return static_cast<MODL_feature*>(FREC_ask_features_of_part(part).back()); }
    MODL_feature* add(const std::string& face, const Math::Point3& at, const char* diameter,
                      const std::optional<std::string>& height, bool is_boss) {
        const auto made = MODL_create_hole({find(face), at, diameter, height, is_boss});
        EXPECT_TRUE(made);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return *made;
    }
    RPO_dimension* hold(MODL_feature* feature, RPO_method_e method, const RPO_reference_s& target,
                        const RPO_reference_s& tool, double value) {
        auto* dimension = RPO_dimension::Create(feature, method, target, tool);
        dimension->Drive(EXP_create(part, "d" + std::to_string(++m_last), std::to_string(value)));
        EXPECT_EQ(UPDATE_do_update(), 0);
        return dimension;
    }
    // As the sketch sees it.
    Math::Transform place_of(MODL_feature* feature) const {
        return to_transform(MODL_ask_place(sketch)).inverse()(to_transform(MODL_ask_place(feature)));
    }
    void expect_all_stay(const std::vector<MODL_feature*>& features) {
        std::vector<Math::Transform> before;
        for (MODL_feature* feature : features) before.push_back(place_of(feature));
        for (const Pose& pose : poses) {
            put(pose);
            for (std::size_t i = 0; i < features.size(); ++i) {
                Math::Transform wanted = before[i];
                if (rises(features[i])) wanted.origin.z += pose.height - 20;
                EXPECT_THAT(place_of(features[i]), LiesLike(wanted))
                    << features[i]->GetUserObjectName() << " at " << pose.turn << " degrees";
            }
        }
    }
    MODL_feature* named(const std::string& name) const {
        for (FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
            if (feature->GetUserObjectName() == name) return static_cast<MODL_feature*>(feature);
        return nullptr;
    }
    bool rises(const MODL_feature* feature) const {
        const std::vector<MODL_reference_s> on = feature->GetReferences();
        if (on.empty()) return false;
        const auto* face = static_cast<const RM_entity*>(on.front().object);
        if (face->GetFeature() == body) return face->GetUserObjectName() == "Body top";
        return rises(dynamic_cast<const MODL_feature*>(face->GetFeature()));
    }

    MODL_feature* const sketch =
        make("Sketch", {}, {{"angle", 0}, {"depth", 40}, {"width", 60}, {"x", 5}, {"y", 3}}, "Base");
    MODL_feature* const body = make("Extrude", {sketch}, {{"height", 20}}, "Body");

private:
    int m_last = 0;
};

}  // namespace QDS
