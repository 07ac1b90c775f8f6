// From where a feature's numbers count, and to which side: in words, and for X and Y as two axes in the graphics
// window.
#pragma once
#include <optional>

#include "featureops/modl.h"
#include "viewkit/dss_temp.h"

// Which way a feature of that type goes as its sizes grow, where it begins there: "From 5,0,0, Width along X and Depth
// along Z", "Height along Z". Nothing of those where that is plain.
std::string describe_sizes(const std::string& type, const std::vector<std::string>& sizes,
                           const std::optional<QDS::Math::Transform>& seen);
// Where X and Y of a new one on that face are 0, as the user sees it.
std::optional<QDS::Math::Transform> ask_zero_on(tag_t seen_face, const std::string& type);
// "Boss(6) from Extrude(3) side 4 / top, along X": where the boss goes as the value grows. An angle counts "round Z",
// and a Parallel distance "in any direction".
std::string describe_dimension(const QDS::RPO_dimension& dimension);
// Its sizes, "X and Y from the corner of Extrude(3) at 0,0,12, along X and Y", and a line for each dimension,
// "p2: Boss(6) from ...".
std::vector<std::string> describe_place(const FEATURE_RECORD* feature);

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
