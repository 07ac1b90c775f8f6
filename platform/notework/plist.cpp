#include "notework/plist.h"

PLIST_s& PLIST_get_single_plist(tag_t part) {
    static std::map<tag_t, PLIST_s> lists;
    return lists[part];
}
