#include "scriptrec/parts_list.h"

#include "modelstore/part.h"
#include "notework/plist.h"

namespace OrvaneOpen::Annotations {

const PartsListClass PartsList{
    {"OrvaneOpen.Annotations.PartsList.RemoveFromBalloonGroups", [](tag_t list, const std::vector<tag_t>& balloons) {
         std::set<tag_t>& grouped = PLIST_get_single_plist(PART_ask_part_of_object(list)).in_balloon_groups;
         for (const tag_t balloon : balloons) {
             QDS::OM::log_member(grouped, balloon);
             grouped.erase(balloon);
         }
         return 0;
     }}};

}  // namespace OrvaneOpen::Annotations
