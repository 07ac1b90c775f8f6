// What the dialogs share that slide a point.
#pragma once
#include <optional>
#include <string>

#include "modelstore/unit.h"
#include "numerix/vec3.h"

namespace slide {

// Where the point would be, and a direction there. They stay until the next ones take their place.
void show_marker(const QDS::Math::Point3& at);
void erase_marker();
void show_normal(const QDS::Math::Point3& at, const QDS::Math::Vector3& normal);
void erase_normal();

// A formula of the work part. Nothing, after the user was told, for one that gives no number between 0 and `most`.
std::optional<double> read(const std::string& formula, double most, const char* complaint,
                           QDS::Part::Unit::TypeRef unit = {});

}  // namespace slide
