// "x" and "y" of a hole or boss say where it stands on what it stands on, wherever that is.
#include "featureops/datum.h"
#include "featureops/history.h"
#include "featureops/hole.h"
#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "tests/support/two_parts.h"

using namespace QDS;
using Zelt::Vec3;

namespace {

// As seen from the plate's corner, by the plate's size.
struct Standing {
    const char* face;
    double x, y;
    Vec3 (*place)(Vec3 size);
    bool is_boss = false;
    const char* name = nullptr;  // for those that stand on it
};
constexpr Standing standing[] = {
    {"Plate top", 30, 10,
     [](Vec3 size) {
         return Vec3{30, 10, size.z};
     },
     true, "Boss"},
    {"Plate top", 10, 10,
     [](Vec3 size) {
         return Vec3{10, 10, size.z};
     },
     false, "Pocket"},
    {"Plate bottom", 8, 5,
     [](Vec3) {
         return Vec3{8, 5};
     }},
    {"Plate side 1", 8, 5,
     [](Vec3) {
         return Vec3{8, 0, 5};
     }},
    {"Plate side 2", 8, 5,
     [](Vec3 size) {
         return Vec3{size.x, 8, 5};
     },
     true},
    {"Plate side 3", 8, 5,
     [](Vec3 size) {
         return Vec3{8, size.y, 5};
     }},
    {"Plate side 4", 8, 5,
     [](Vec3) {
         return Vec3{0, 8, 5};
     },
     true},
    {"Boss top", 1, -2,
     [](Vec3 size) {
         return Vec3{31, 8, size.z + 2};
     },
     true},
    {"Pocket bottom", 0, 0,
     [](Vec3 size) {
         return Vec3{10, 10, size.z - 2};
     }},
};

struct Change {
    const char* what;
    double x, angle;
    Vec3 size;
};
constexpr Change changes[] = {{"as it was made", 200, 0, {40, 20, 10}},
                              {"moved", 260, 0, {40, 20, 10}},
                              {"grown", 260, 0, {70, 35, 14}},
                              {"turned", 260, 130, {70, 35, 14}},
                              {"as before", 200, 0, {40, 20, 10}}};

struct Carrier {
    const char* what;
    std::function<Vec3(Vec3)> place;  // of a spot on the plate
    std::vector<MODL_feature*> features;
};

class XAndY : public TwoParts, public testing::WithParamInterface<std::tuple<PART_units_t, bool>> {
protected:
    XAndY() : TwoParts(std::get<PART_units_t>(GetParam())) {
        plate->SetOrigin(origin);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }

    std::vector<MODL_feature*> put_all(const std::function<RM_entity*(const std::string&)>& face_named, double unit) {
        std::vector<MODL_feature*> features;
        std::map<std::string, MODL_feature*> named;
        const auto face_of = [&](const std::string& name) {
            const auto below = named.find(name.substr(0, name.find(' ')));
            if (below == named.end()) return face_named(name);
            for (RM_entity* entity : RM_ask_entities_of_feature(below->second->tag()))
                if (entity->GetSubtype() == RM_face && entity->GetId().ends_with(name.substr(name.find(' ') + 1)))
                    return entity;
            return static_cast<RM_entity*>(nullptr);
        };
        for (const Standing& one : standing) {
            RM_entity* face = face_of(one.face);
            const Math::Point3 anywhere = Math::to_point(mass(face->GetShape())->axes.origin);
            const auto in_unit = [&](double length) { return std::to_string(length / unit); };
            const auto made = MODL_create_hole({face, anywhere, in_unit(one.name ? 8 : 1), in_unit(2), one.is_boss});
            EXPECT_TRUE(made);
            features.push_back(*made);
            EXPECT_TRUE(EXP_edit(features.back()->GetExpression("x"), in_unit(one.x)));
            EXPECT_TRUE(EXP_edit(features.back()->GetExpression("y"), in_unit(one.y)));
            if (!one.name) continue;
            EXPECT_EQ(UPDATE_do_update(), 0) << one.face;
            named[one.name] = features.back();
        }
        return features;
    }
    Carrier link_plate(const char* what, tag_t mirror, const std::function<Vec3(Vec3)>& reflect) {
        const EXTRACT_link* copy = link({.sources = {picked("Plate body")}, .mirror_plane = mirror});
        const double unit = std::get<PART_units_t>(GetParam()) == PART_metric ? 1 : 25.4;
        const auto on_copy = [&](const std::string& face) {
            return TAG_ask<RM_entity>(copy->GetOutput(find(face)->tag()));
        };
        return {what,
                [=, this](Vec3 spot) {
                    const Vec3 seen = reflect(ask_place(spot));
                    return 1 / unit * Vec3{100 - seen.y, seen.x, seen.z - 50};  // two_parts.h
                },
                put_all(on_copy, unit)};
    }
    Carrier copy_plate(const std::vector<MODL_feature*>& features) {
        const Zelt::Frame elsewhere{{70, -20, 5}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
        std::vector<tag_t> all{plate->tag()};
        for (const MODL_feature* feature : features) all.push_back(feature->tag());
        MODL_history_copy copy(part);
        copy.copy(MODL_history_copy::ask_copiable(all, part),
                  {Math::to_point(elsewhere.origin), Math::to_matrix(elsewhere)},
                  [](const EXP_generic* shared) { return const_cast<EXP_generic*>(shared); });
        EXPECT_EQ(UPDATE_do_update(), 0);
        Carrier copied{"copied", [=, this](Vec3 spot) { return elsewhere(ask_place(spot)); }, {}};
        for (const MODL_feature* feature : features) copied.features.push_back(copy.ask_copy(feature));
        return copied;
    }
    Vec3 ask_place(Vec3 spot) const {  // by what was typed, whatever the feature says
        const double turn = now.angle * Math::degree, cosine = std::cos(turn), sine = std::sin(turn);
        return to_zelt(origin)({now.x + cosine * spot.x - sine * spot.y, sine * spot.x + cosine * spot.y, spot.z});
    }

    const Math::Transform origin = std::get<bool>(GetParam())
                                       ? Math::Transform{{5, 7, 9}, {{0.6, 0, 0.8}, {0, 1, 0}, {-0.8, 0, 0.6}}}
                                       : Math::Transform();
    Change now = changes[0];
    MODL_feature* const plate =
        make("Block", {}, {{"angle", 0}, {"depth", 20}, {"height", 10}, {"width", 40}, {"x", 200}}, "Plate");
};
INSTANTIATE_TEST_SUITE_P(, XAndY, testing::Values(std::tuple(PART_metric, false), std::tuple(PART_english, true)),
                         [](const auto& info) {
                             return std::get<bool>(info.param) ? "LeaningAndInInches" : "Upright";
                         });

TEST_P(XAndY, SayWhereSomethingStandsOnWhatItStandsOn) {
    std::string reason;
    const auto* plane = DATUM_offset_plane::Create(find("Block side 4"), "30", &reason);  // at x = -30
    ASSERT_TRUE(plane) << reason;
    ASSERT_EQ(UPDATE_do_update(), 0);
    const auto mirrored = [](Vec3 spot) { return Vec3{-60 - spot.x, spot.y, spot.z}; };
    std::vector<Carrier> carriers;
    carriers.push_back(link_plate("linked", NULL_TAG, [](Vec3 spot) { return spot; }));
    carriers.push_back(link_plate("mirrored", picked(plane->GetUserObjectName() + " plane"), mirrored));
    carriers.push_back({"itself", [this](Vec3 spot) { return ask_place(spot); },
                        put_all([this](const std::string& face) { return find(face); }, 1)});
    carriers.push_back(copy_plate(carriers.back().features));

    for (const Change& change : changes) {
        now = change;
        const double parameters[] = {now.angle, now.size.y, now.size.z, now.size.x, now.x};  // by the alphabet
        for (int i = 0; i < std::ssize(parameters); ++i) edit(plate, i, std::to_string(parameters[i]));
        ASSERT_EQ(UPDATE_do_update(), 0);
        for (const auto& [what, place, features] : carriers)
            for (int i = 0; i < std::ssize(standing); ++i)
                EXPECT_NEAR(length(MODL_ask_own_start(features[i])->origin - place(standing[i].place(now.size))), 0,
                            1e-5)
                    << standing[i].face << " of the plate, " << what << ", " << change.what;
    }
}

}  // namespace
