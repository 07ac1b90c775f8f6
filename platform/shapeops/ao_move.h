// Takes all that settings say of a place or a direction to another one.
#pragma once
#include <string_view>
#include <type_traits>

#include "numerix/transform.h"
#include "shapeops/ao_settings.h"

// Carries a set of settings through a transform: AO_move offers the mover to the settings' rows,
// and the type of a value decides what is done to it. Planes, points, matrices and vectors are
// transformed, other types stay as they are. A vector whose key ends in "Color" is a colour and
// stays too.
class AO_mover {
public:
    explicit AO_mover(const QDS::Math::Transform& way) : m_way(way) {}
    static bool takes_all() { return true; }

    template <class T> void operator()(std::string_view key, T& value, const AO_row_s& = {}) const {
        using Plane = MSAO_PARM_s::Plane;
        const bool is_colour = key.ends_with("Color");
        if constexpr (std::is_same_v<T, Plane>)
            value = {m_way(value.origin), m_way(value.x), m_way(value.y)};
        else if constexpr (std::is_same_v<T, QDS::Math::Point3> || std::is_same_v<T, QDS::Math::Matrix3>)
            value = m_way(value);
        else if constexpr (std::is_same_v<T, QDS::Math::Vector3>)
            value = is_colour ? value : m_way(value);
    }

private:
    const QDS::Math::Transform& m_way;
};

template <class Parms> void AO_move(Parms* parms, const QDS::Math::Transform& way) {
    AO_mover mover(way);
    parms->rows(mover);
}
