// The automation class that lists objects in the listing and information windows.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {
extern const struct InformationClass {
    JAM_operation<int(const std::vector<tag_t>& objects)> DisplayObjectsDetails;
    JAM_operation<int(const QDS::Math::Point3& absolute)> DisplayPointDetails;
    JAM_operation<int(tag_t feature, int mode)> DisplayFeatureDetails;  // an INFO_feature_mode_e (feature_info.h)
    JAM_operation<int(tag_t part)> DisplayChildParts, DisplayParentParts, DisplayFeatureUpdateStatus;
} Information;
}  // namespace OrvaneOpen

// Who lists objects: a higher library, which may change the array.
extern void (*INFO_list_objects)(tag_t* objects, int count);
