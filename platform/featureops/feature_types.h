// What each type of feature builds.
#pragma once
#include <functional>
#include <map>
#include <optional>

#include "featureops/given.h"

enum MODL_role_e { MODL_unknown, MODL_shows, MODL_begins_body, MODL_changes_body, MODL_joins_bodies };
MODL_role_e MODL_ask_role(const std::string& type);

struct MODL_step {  // what a feature comes to by itself
    MODL_digest_t digest = 0;
    QDS::Zelt::Frame place;               // where the features that stand on it begin
    std::vector<QDS::Zelt::Curve> shown;  // curves, points and datums, by their roles
    std::optional<QDS::Zelt::Body> body;  // the one that it begins, or its own tool to cut with

    // How it changes a body: by an operation with tools, or in a way of its own.
    QDS::Zelt::Operation operation = QDS::Zelt::cut;
    std::function<QDS::Zelt::Result<QDS::Zelt::Body>(const QDS::Zelt::Body&)> change;
};

struct MODL_stage {  // a body as a feature left it
    MODL_digest_t digest;
    QDS::Zelt::Body body;
};

struct MODL_source {
    int feature;  // its number, for the names of faces
    std::map<std::string, double> lengths;
    std::vector<std::string> edges;
    QDS::Zelt::Shape shape;
    const MODL_step* base;      // of its first parent; may be null
    QDS::Zelt::Frame origin{};  // where it begins without one
    const MODL_given_s* given = nullptr;
    const SIMPL_del_faces_parms* kept = nullptr;
};
MODL_step MODL_build_step(const std::string& type, const MODL_source& source);  // throws a Zelt::Failure
