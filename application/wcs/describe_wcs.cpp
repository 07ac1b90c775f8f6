#include "application/wcs/describe_wcs.h"

#include "application/features/place_axes.h"
#include "numerix/wcs.h"
#include "widgetry/session/answer.h"

std::string describe_system(const QDS::Math::Transform& seen) {
    std::vector<std::string> turned;
    for (const auto& [name, axis] : {std::pair{"X", seen.axes.x}, {"Y", seen.axes.y}, {"Z", seen.axes.z}})
        if (const std::string direction = describe_direction(axis); direction != name)
            turned.push_back(std::string(name) + " along " + direction);
    return UI_write_place(seen.origin) + (turned.empty() ? "" : ", " + UI_list(turned));
}

std::string describe_wcs() { return "the WCS: " + describe_system({wcs.origin, wcs.axes}); }
