// How smooth a face has to be, in micrometres: a user attribute of the face.
#pragma once
#include <modelstore/solid.h>

constexpr char roughness_title[] = "Roughness";

inline std::optional<double> ask_roughness(const QDS::OM::Object* object) {
    const auto* face = dynamic_cast<const QDS::RM_entity*>(object);
    const auto value = face ? face->GetUserAttribute(roughness_title) : std::nullopt;
    const auto* number = value ? std::get_if<double>(&*value) : nullptr;  // the user may have one of that title, too
    return number ? std::optional(*number) : std::nullopt;
}
