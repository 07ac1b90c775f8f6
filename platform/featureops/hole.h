// What stands on a face, which it follows when the part changes.
#pragma once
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

// Adds the feature and its expressions, for the next update to build, and answers it. After an error the caller undoes
// to its mark.
[[nodiscard]] QDS::Zelt::Result<MODL_feature*> MODL_create_hole(const MODL_hole_s& hole);
[[nodiscard]] QDS::Zelt::Result<MODL_feature*> MODL_create_groove(const MODL_groove_s& groove);
// Of any type that stands on a face. The place, in the face's part, is dropped onto that, and gives "x" and "y".
[[nodiscard]] QDS::Zelt::Result<MODL_feature*> MODL_create_on_face(const std::string& type, const QDS::RM_entity* face,
                                                                   const QDS::Math::Point3& place,
                                                                   const std::vector<MODL_size_s>& sizes);
// In which a feature of that type would count on the face: from where what carries it begins. Without a type, it isn't
// mirrored, whatever side that is.
QDS::Zelt::Result<QDS::Zelt::Frame> MODL_ask_plane_on(const QDS::RM_entity* face, const std::string& type = "");
// For copies that were dropped on another body: a mere number says where they stand, as a new one's does. A formula
// stays as it is, and counts from where that is true.
void MODL_write_places(const std::vector<MODL_feature*>& copies);
