// What stands on a face, which it follows when the part changes.
#pragma once
#include <map>
#include <optional>

#include "featureops/modl.h"
#include "numerix/vec3.h"

struct MODL_hole_s {
    const QDS::RM_entity* face;
    QDS::Math::Point3 centre;  // in the face's part; it is dropped onto the face's plane, and must meet the face
    std::string diameter;      // formulas, in the part's unit for lengths
    std::optional<std::string> depth;  // none: through the body
    bool is_boss = false;              // then the depth is its height
};

struct MODL_groove_s {  // around a shaft, or in the wall of a hole
    const QDS::RM_entity* face;
    QDS::Math::Point3 place;   // in the face's part: where it begins, along the axis
    std::string width, depth;  // formulas
};

struct MODL_size_s {
    const char* role;     // what the type calls it: "height"
    std::string formula;  // in the part's unit for lengths
};

// Adds the feature and its expressions, for the next update to build. Answers what is wrong, or nothing; after a
// refusal the caller undoes to its mark.
[[nodiscard]] std::string MODL_create_hole(const MODL_hole_s& hole);
[[nodiscard]] std::string MODL_create_groove(const MODL_groove_s& groove);
// Of any type that stands on a face. The place, in the face's part, is dropped onto that, and gives "x" and "y".
[[nodiscard]] std::string MODL_create_on_face(const std::string& type, const QDS::RM_entity* face,
                                              const QDS::Math::Point3& place, const std::vector<MODL_size_s>& sizes);
// By which the "x" and "y" of the next hole there would count: in a body that has turned, as the first one's do. A
// feature has made the face.
QDS::Zelt::Result<QDS::Zelt::Frame> MODL_ask_plane_of_next(const QDS::RM_entity* face, const QDS::Math::Point3& place);
// For what was copied onto another body: its "x" and "y" are those of a feature that was made there.
void MODL_count_on_new_body(const std::vector<MODL_feature*>& copies);
// Faces that the feature made, by their ids, are about to get other shapes. What stands on them stays where it is.
void MODL_stay_on_faces(const MODL_feature* maker, const std::map<std::string, QDS::Zelt::Shape>& before,
                        const std::map<std::string, QDS::Zelt::Shape>& now);
