// Another source of a link has some of its faces at another angle: which one succeeds which.
#include <gmock/gmock.h>

#include <cmath>

#include "shapeops/extract_source.h"

using namespace QDS;

namespace {

struct Corner {  // of a plate's outline, and the side that begins there
    std::string side;
    double x, y;
};
using Outline = std::vector<Corner>;

Zelt::Body plate(const Outline& outline) {
    Zelt::Profile profile;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Corner &from = outline[i], &to = outline[(i + 1) % outline.size()];
        profile.push_back({from.side, *Zelt::line({from.x, from.y, 0}, {to.x, to.y, 0})});
    }
    return *Zelt::extrude(1, profile, {0, 0, 40});
}

Outline turned(Outline outline, double degrees) {
    const double angle = degrees * std::acos(-1) / 180, c = std::cos(angle), s = std::sin(angle);
    for (Corner& corner : outline) corner = {corner.side, c * corner.x - s * corner.y, s * corner.x + c * corner.y};
    return outline;
}

// Those of the sides that have a successor, which may be no other than themselves.
std::vector<std::string> ask_known(const Outline& now, const Outline& before, const Zelt::Frame& as_linked) {
    const auto copy = [&](const Zelt::Body& body) {
        std::vector<Zelt::Shape> faces;
        for (const Zelt::Element& face : body.faces) faces.push_back(face.shape);
        return *Zelt::copy(body.shape, faces, as_linked);
    };
    const Zelt::Body body = plate(now), former = plate(before);
    std::vector<std::string> known;
    for (const auto& [face, its_former] : EXTRACT_match_places(copy(body), copy(former))) {
        EXPECT_EQ(body.faces[face].id, former.faces[its_former].id);
        known.push_back(body.faces[face].id.substr(2));
    }
    return known;
}

const Outline block{{"front", 0, 0}, {"end 2", 60, 0}, {"back", 60, 30}, {"end 1", 0, 30}},
    chamfered{{"front", 0, 0}, {"low", 50, 0}, {"high", 57, 4}, {"end 2", 60, 12}, {"back", 60, 30}, {"end 1", 0, 30}},
    dovetail{{"land 1", 0, 0},    {"flank 1", 17.5, 0}, {"floor", 11.9, 8}, {"flank 2", 48.1, 8},
             {"land 2", 42.5, 0}, {"end 2", 60, 0},     {"back", 60, 18},   {"end 1", 0, 18}},
    notched{{"land 1", 0, 0}, {"in 1", 30, 0},   {"out 1", 33, 3}, {"land 2", 36, 0}, {"in 2", 44, 0},
            {"out 2", 47, 3}, {"land 3", 50, 0}, {"end 2", 60, 0}, {"back", 60, 18},  {"end 1", 0, 18}};

TEST(TiltedFaces, AreKnownByTheirNeighboursOrNotAtAll) {
    using testing::Contains, testing::IsSupersetOf, testing::Not;
    Outline wide = dovetail, steep = dovetail, halved = dovetail, blunt = chamfered, one_notch = notched;
    wide[2].x = 12.9, wide[3].x = 47.1;    // 60 degrees for 55
    steep[2].x = 14.6, steep[3].x = 45.4;  // 70 degrees
    halved.insert(halved.begin() + 2, {"more", 14, 3});
    blunt[2] = {"high", 56, 5}, blunt[3] = {"end 2", 60, 14};
    one_notch.erase(one_notch.begin() + 1, one_notch.begin() + 4);
    one_notch[2].y = 4.5;
    const struct {
        const char* what;
        Outline before, now;
        std::vector<std::string> known, lost;
    } cases[] = {
        {"both flanks", dovetail, wide, {"flank 1", "flank 2", "floor"}, {}},
        {"one beside the other", chamfered, blunt, {"low", "high", "end 2"}, {}},
        {"one whose axes would turn", dovetail, steep, {"flank 2", "floor"}, {"flank 1"}},
        {"one in two halves", dovetail, halved, {"flank 2", "floor"}, {"flank 1", "more"}},
        {"one notch of two is left", notched, one_notch, {"back"}, {}},
        {"the body has turned", block, turned(block, 12), {"top", "bottom"}, {"front", "back", "end 1", "end 2"}},
    };
    const Zelt::Frame as_it_is, mirrored{{}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}};
    for (const auto& [what, before, now, known, lost] : cases)
        for (const Zelt::Frame& as_linked : {as_it_is, mirrored}) {
            SCOPED_TRACE(what);
            const std::vector<std::string> found = ask_known(now, before, as_linked);
            EXPECT_THAT(found, IsSupersetOf(known));
            for (const std::string& side : lost) EXPECT_THAT(found, Not(Contains(side)));
        }
}

}  // namespace
