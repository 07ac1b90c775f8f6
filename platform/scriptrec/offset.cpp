#include "scriptrec/offset.h"

#include "scriptrec/smart_creator.h"
#include "spacework/offset_methods.h"

namespace OrvaneOpen {

using QDS::Math::Point3;

const OffsetCollectionClass OffsetCollection{
    {"OrvaneOpen.OffsetCollection.CreateDirectionDistanceOffset",
     JAM_by_method<OFFSET_dir_dist_parms>::from<tag_t, tag_t>},
    {"OrvaneOpen.OffsetCollection.CreateOffsetFromVector",
     [](tag_t part, Point3 from, Point3 to, SO_update_option_t, tag_t* made) {
         return SO_create_fixed(part, to - from, made);
     }},
    {"OrvaneOpen.OffsetCollection.CreateRectangularOffset",
     JAM_by_method<OFFSET_three_scalars_parms>::from<tag_t, tag_t, tag_t>},
    {"OrvaneOpen.OffsetCollection.CreateCylindricalOffset",
     JAM_by_method<OFFSET_cylindrical_parms>::from<tag_t, tag_t, tag_t>},
    {"OrvaneOpen.OffsetCollection.CreateSphericalOffset",
     JAM_by_method<OFFSET_spherical_parms>::from<tag_t, tag_t, tag_t>},
    {"OrvaneOpen.OffsetCollection.ApplyTransform", JAM_by_method<OFFSET_extract_parms>::from<tag_t, tag_t>},
};

}  // namespace OrvaneOpen
