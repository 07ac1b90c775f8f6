// For features that are handed their geometry in place of building it, and for whoever takes that from other features.
#pragma once
#include <functional>
#include <map>
#include <set>

#include "featureops/modl.h"
#include "spacework/face_span.h"
#include "spacework/round_count.h"

// Of a copied face with places on it. They count on what the copy was when the first was put there, so they stay when
// the source is cut.
struct MODL_made_face_s {
    POINT_span_s part{};       // that, of the face as the source's own feature made it
    QDS::Zelt::Shape shape{};  // the same as that is now, as the copy lies
    void fields(auto& archive) { archive(part, shape); }
};

using MODL_made_faces_t = std::map<std::string, MODL_made_face_s>;  // by their roles

struct MODL_given_s {
    struct Piece {
        std::string role;  // "face 2"
        QDS::Zelt::Shape shape;
        void fields(auto& archive) { archive(role, shape); }
    };
    int revision = 0;             // the feature is built again when this changes
    QDS::Zelt::Shape body{};      // null for what only shows something
    std::vector<Piece> pieces{};  // the body's faces and edges, or the curves, points and datums
    QDS::Zelt::Frame place{};     // where the features that stand on those begin
    // Of a body: where the feature that began its source stands. What is built on it counts from there, or where the
    // second is known from where that has gone since: in links to what has no features.
    std::optional<QDS::Zelt::Frame> start{}, first_start{};
    MODL_made_faces_t made_faces{};
    std::vector<Piece> lost{};                    // what it had before; its role waits for what lies there again
    std::map<std::string, POINT_bore_s> bores{};  // by the roles of their walls and rims
    std::set<std::string> turned_edges{};         // those that run against the source's, as the first one's did
    void fields(auto& archive) {
        archive(revision, body, pieces, place, start, first_start, made_faces, lost, bores, turned_edges);
    }
    QDS::Math::Transform begin() const;

    std::vector<QDS::Zelt::Curve> as_curves() const {
        std::vector<QDS::Zelt::Curve> curves;
        for (const auto& [role, shape] : pieces) curves.push_back({role, shape});
        return curves;
    }
};

class MODL_follower {  // a datum that follows what it was made on, and so does its copy
public:
    // By the shapes of what it follows, which are null for what isn't there. Without one of them it stays.
    using ShapeOf = std::function<QDS::Zelt::Shape(const QDS::RM_entity*)>;
    virtual QDS::Zelt::Result<QDS::Zelt::Frame> FindPlace(const ShapeOf& shape_of) const = 0;

    using CopyOf = std::function<QDS::RM_entity*(const QDS::RM_entity*)>;  // null where that isn't copied
    virtual void FollowCopies(const MODL_feature& original, const CopyOf& copy_of) = 0;

protected:
    ~MODL_follower() = default;
};

// A frame as the transform leaves it, with axes of length 1.
inline QDS::Zelt::Frame MODL_placed(const QDS::Zelt::Frame& frame, const QDS::Zelt::Frame& transform) {
    const QDS::Zelt::Frame turn{{}, transform.x, transform.y, transform.z};
    const double shrink = 1 / QDS::Zelt::length(transform.x);
    return {transform(frame.origin), shrink * turn(frame.x), shrink * turn(frame.y), shrink * turn(frame.z)};
}

// What a datum follows, as it finds that in its turn; null for what isn't there.
QDS::Zelt::Shape MODL_ask_followed(const MODL_feature& datum, const QDS::RM_entity* piece);
// Of a datum that is given its place at first, as it was last built.
QDS::Zelt::Frame MODL_ask_last_place(const MODL_feature& datum);

// A new feature has its entities at once, without an update. 0, or an error code.
[[nodiscard]] int MODL_build_now(MODL_feature* feature);
QDS::Zelt::Frame MODL_ask_place(MODL_feature* feature);  // where those that stand on it begin
// Where it begins itself, if it can be built.
std::optional<QDS::Zelt::Frame> MODL_ask_own_start(MODL_feature* feature);
// With its faces and edges by their ids, as the features before this one have left it; null: as it is now.
std::optional<QDS::Zelt::Body> MODL_ask_body_before(const QDS::RM_entity* body, const FEATURE_RECORD* feature);
// What a trial has made of the feature's body needs no building in the next update, unless something changes.
void MODL_take_trial(MODL_feature* feature, QDS::Zelt::Body body);
// The body without the features after a time stamp. None when there are no such features, or only such.
std::optional<QDS::Zelt::Body> MODL_ask_earlier_body(const QDS::RM_entity* body, int timestamp);
