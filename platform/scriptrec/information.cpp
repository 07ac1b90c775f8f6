/*
 * Lists objects, points, features and parts for the user. Lists of objects go to the function that
 * a higher library puts into INFO_list_objects; the other operations hold a listing device for the
 * length of the call. Each operation answers 0, even when there was nothing to list.
 */
#include "scriptrec/information.h"

#include "numerix/wcs.h"
#include "toolshelf/feature_info.h"
#include "toolshelf/listwin.h"

void (*INFO_list_objects)(tag_t* objects, int count) = nullptr;

static int list_objects(const std::vector<tag_t>& objects) {
    // A copy, since the function may change the array while the caller's list is const.
    std::vector<tag_t> listed = objects;
    if (INFO_list_objects) INFO_list_objects(listed.data(), static_cast<int>(listed.size()));
    return 0;
}

static int list_point(const QDS::Math::Point3& absolute) {
    const BASE_LISTWIN_device device;
    base_ListWin_OutputPoint(CONTEXT_ask_work_part(), "Point", map13(absolute), absolute);
    return 0;
}

static int list_feature(tag_t object, int mode) {
    const BASE_LISTWIN_device device;
    if (auto* feature = PART_ask_shown<FEATURE_RECORD>(object)) JAUTL_FEATURE_INFO_output_feature_info(feature, mode);
    return 0;
}

// The lister is a template argument, so each one becomes a plain function of the type that the
// operation table needs.
template <void (*list)(tag_t)> static int list_part(tag_t part) {
    const BASE_LISTWIN_device device;
    list(part);
    return 0;
}

const OrvaneOpen::InformationClass OrvaneOpen::Information{
    {"OrvaneOpen.Information.DisplayObjectsDetails", list_objects},
    {"OrvaneOpen.Information.DisplayPointDetails", list_point},
    {"OrvaneOpen.Information.DisplayFeatureDetails", list_feature},
    {"OrvaneOpen.Information.DisplayChildParts", list_part<INFO_list_child_parts>},
    {"OrvaneOpen.Information.DisplayParentParts", list_part<INFO_list_parent_parts>},
    {"OrvaneOpen.Information.DisplayFeatureUpdateStatus", list_part<INFO_list_feature_update_status>}};
