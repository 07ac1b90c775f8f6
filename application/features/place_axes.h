// Where the "X" and "Y" of a hole, boss or groove count from: in words, and as two axes in the graphics window.
#pragma once
#include "featureops/modl.h"
#include "viewkit/dss_temp.h"

// "X and Y from the corner of Extrude(3) at 0,0,12, along X and Y"; empty where dimensions hold it, or it has no face.
std::string describe_beginning(const FEATURE_RECORD* feature);

class PlaceAxes {  // as long as this lives
public:
    explicit PlaceAxes(const FEATURE_RECORD* feature = nullptr);
    ~PlaceAxes() { DSS_TEMP_delete_by_label(m_drawn); }
    PlaceAxes(const PlaceAxes&) = delete;
    void show(tag_t face, const char* type) const;  // of a new feature there; null: none

private:
    void draw(const QDS::Math::Transform& place, bool has_y) const;
    const int m_drawn = DSS_TEMP_new_label();
};
