// What each type of feature builds.
#pragma once
#include <functional>
#include <map>
#include <optional>

#include "featureops/given.h"
#include "featureops/position.h"
#include "featureops/type_rules.h"

// The frame in which a feature of that type counts on a face. Its origin is that of the carrier, dropped onto the face,
// and what is round counts along the carrier's axes, never against them. A groove does so along its cylinder.
QDS::Zelt::Result<QDS::Zelt::Frame> MODL_ask_frame_on(const std::string& type, const QDS::Zelt::Shape& face,
                                                      const QDS::Math::Transform& carrier = {});
bool MODL_runs_back(QDS::Zelt::Vec3 axis);  // against the axes of its space

QDS::Math::Transform MODL_to_transform(const QDS::Zelt::Frame& at);

struct MODL_step {  // what a feature comes to by itself
    MODL_digest_t digest = 0;
    std::optional<MODL_place_s> found;  // by its dimensions
    std::optional<double> turn;         // from the plane's x axis to what is horizontal, where that follows something
    bool lacks_target = false;          // a dimension had nothing to measure from
    bool is_held_by_end = false;        // of a curve, which may get another one
    double reach = 0;                   // of a tool that has to go through the whole body
    std::optional<QDS::Math::Transform> carrier;  // where that stands with which it turns and moves
    QDS::Zelt::Frame start;                       // where it begins: its faces turn and move with that
    QDS::Zelt::Frame place;                       // where the features that stand on it begin
    std::vector<QDS::Zelt::Curve> shown;          // curves, points and datums, by their roles
    std::optional<QDS::Zelt::Body> body;          // the one that it begins, or its own tool to cut with

    // How it changes a body: by an operation with tools, or in a way of its own.
    QDS::Zelt::Operation operation = QDS::Zelt::cut;
    std::function<QDS::Zelt::Result<QDS::Zelt::Body>(const QDS::Zelt::Body&)> change;
};

struct MODL_stage {  // a body as a feature left it
    MODL_digest_t digest;
    QDS::Zelt::Body body;
};

struct MODL_source {
    int feature;                            // its number, for the names of faces
    std::map<std::string, double> lengths;  // by name; "angle" is in radians
    std::vector<std::string> edges;         // or faces, by their ids
    QDS::Zelt::Shape shape;
    std::shared_ptr<const MODL_step> base;  // of its first parent; may be null
    QDS::Zelt::Frame origin{};              // where it begins without one
    const MODL_given_s* given = nullptr;
    const SIMPL_del_faces_parms* kept = nullptr;
    std::optional<QDS::Zelt::Frame> face{};  // where it begins on a face; none: it stands on none
    QDS::Zelt::Shape ground{};               // the face that it stands on, or the plane that it imprints
    QDS::Math::Transform carried{};          // since it was put on its face
    double reach = 0;                        // how far it has to go to leave the body
};

// What there is to position a feature by.
struct MODL_situation_s {
    QDS::Zelt::Frame plane;
    bool is_round = true;  // so that turning it changes nothing
    std::vector<RPO_constraint_s> constraints;
    std::optional<double> turn{};  // from the plane's x axis to what is horizontal, where that follows something
    bool lacks_target = false;     // a constraint has none
};
// By those that drive it; or by a given one alone, whether that drives it or not. A target that is out of the model
// gives no constraint. Throws a Zelt::Failure.
MODL_situation_s MODL_ask_situation(MODL_feature* feature, QDS::RPO_dimension* alone = nullptr);
// What dimensions of the feature are measured from, also before there are any; null where it isn't there.
QDS::Zelt::Shape MODL_ask_target(MODL_feature* feature, const QDS::RM_entity* target);
MODL_step MODL_ask_coming_step(MODL_feature* feature);  // as the next update will build it; throws a Zelt::Failure

QDS::Zelt::Frame MODL_ask_start(const MODL_source& source);                     // before it is moved in that
MODL_step MODL_build_step(const std::string& type, const MODL_source& source);  // throws a Zelt::Failure
