// Features that miss their body, such as a hole that changes nothing, or a boss that stands beside it.
#pragma once
#include <set>

#include "corebase/listeners.h"
#include "corebase/om.h"
#include "zelt/geometry.h"

QDS::Listeners<std::function<void(tag_t feature)>>& MODL_when_missed();  // told at the end of the update

// By each round of an update. The body may follow another part only after the feature's formula has.
void MODL_note_missed(tag_t feature, bool misses);

// Those of the features, by their numbers, that have left the body no face which is joined to it, if only by way of
// each other, nor one that has gone into another.
std::set<int> MODL_find_missed(const QDS::Zelt::Body& body, const std::vector<std::string>& merged_faces,
                               const std::set<int>& features);
