// The automation class for deleting, and the update cycle.
#pragma once
#include "scriptrec/jam.h"

constexpr int JA_UPDATE_goes_with_feature = 720091;  // a face, an edge, or whatever else a feature makes
constexpr int JA_UPDATE_is_part = 720092;

namespace OrvaneOpen {

extern const struct UpdateClass {
    JAM_operation<int(tag_t)> DeleteObject;     // at once; those that used it hear of it at the next update
    JAM_operation<int(tag_t)> AddToDeleteList;  // refuses what the codes above name
    JAM_operation<int(int)> DoUpdate;           // the mark to which the caller undoes a failure
    JAM_operation<int(bool)> SetDeleteChildFeatures;
    JAM_operation<int()> StartLocalUpdate, EndLocalUpdate;  // modelstore/local_update.h
    // Brings them up to date, even in a part that is not fully loaded yet.
    JAM_operation<int(const std::vector<tag_t>& objects, int mark)> UpdateObjects;
} Update;

}  // namespace OrvaneOpen
