// Features that miss their body, such as a hole that changes nothing, or a boss that stands beside it, those that cut
// it apart or come to lie closed in it, and those that lose what they are measured from.
#pragma once
#include <set>

#include "corebase/listeners.h"
#include "corebase/om.h"
#include "zelt/lineage.h"

// Told at the end of the update.
QDS::Listeners<std::function<void(tag_t feature)>>& MODL_when_missed();
QDS::Listeners<std::function<void(tag_t feature)>>& MODL_when_cut_apart();
QDS::Listeners<std::function<void(tag_t feature)>>& MODL_when_closed();  // a bore that leaves a hollow
QDS::Listeners<std::function<void(tag_t feature)>>& MODL_when_target_lost();

// By each round of an update. The body may follow another part only after the feature's formula has.
void MODL_note_missed(tag_t feature, bool misses);
// Before its body is shown as it now is. It's told where that ends in more pieces than the user knows.
void MODL_note_cut_apart(tag_t feature, bool cuts_apart);
// Of the feature that began the body, before that is shown as it now is: whatever has closed a bore, it's told once.
void MODL_note_hollows(tag_t feature);
void MODL_note_lost_target(tag_t feature, bool lacks_target);

// Those of the features, by their numbers, that have left the body no face which is joined to it, if only by way of
// each other, nor one that has gone into another. What cuts needs only a face.
std::set<int> MODL_find_missed(const QDS::Zelt::Body& body, const QDS::Zelt::Merging& merging,
                               const std::set<int>& features, bool cuts);

// Those of the features that have left faces on several pieces of the body, where there were fewer pieces before.
std::set<int> MODL_find_cutting_apart(const QDS::Zelt::Body& before, const QDS::Zelt::Merging& merging,
                                      const std::set<int>& features);
