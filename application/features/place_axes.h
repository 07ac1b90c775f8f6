// From where a feature's numbers count, and to which side: in words, and for X and Y as two axes in the graphics
// window.
#pragma once
#include <optional>

#include "featureops/modl.h"
#include "viewkit/dss_temp.h"

// Of a sketch that begins there: "From 5,0,0, Width along X and Depth along Z"; of what is raised on one: "Height along
// Z". Nothing for other types.
std::string describe_beginning(const std::string& type, const std::optional<QDS::Math::Transform>& seen);
// "Boss(6) from Extrude(3) side 4 / top at 0,0,12, along X": where the boss goes as the value grows, and which end of a
// line counts. An angle counts "round Z through 0,0,0", and a Parallel distance "in any direction". Lists have it
// without places.
std::string describe_dimension(const QDS::RPO_dimension& dimension, bool in_list = false);
// Which way its sizes go, or "X and Y from the corner of Extrude(3) at 0,0,12, along X and Y", and a line for each
// dimension, "p2: Boss(6) from ...".
std::vector<std::string> describe_place(const FEATURE_RECORD* feature);
std::string describe_direction(const QDS::Math::Vector3& seen);  // "Y", "-X", or its three parts where it leans

class PlaceAxes {  // as long as this lives
public:
    explicit PlaceAxes(const FEATURE_RECORD* feature = nullptr);
    ~PlaceAxes() { DSS_TEMP_delete_by_label(m_drawn); }
    PlaceAxes(const PlaceAxes&) = delete;
    void show(tag_t face, const char* type) const;  // of a new feature there; null: none

private:
    void draw(const char* name, const QDS::Math::Point3& zero, const QDS::Math::Vector3& axis) const;
    const int m_drawn = DSS_TEMP_new_label();
};
