// The automation classes for layers and their categories. Layers are given by their numbers. An operation that fails
// changes nothing.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen::Layer {

using Layers = const std::vector<int>&;
using Objects = const std::vector<tag_t>&;

extern const struct LayerManagerClass {  // each takes the part first
    JAM_operation<int(tag_t, int)> SetWorkLayer;
    JAM_operation<int(tag_t, Layers, int)> ChangeStates;        // of all of them but the work layer
    JAM_operation<int(tag_t, tag_t, Layers)> SetVisibleInView;  // the view shows these and no others
    JAM_operation<int(tag_t, tag_t)> ResetViewVisibilityToGlobal;
    // A group stands for its members. What lies in a component has its layer in its own part: unless that is the work
    // part, only the second of these moves it.
    JAM_operation<int(tag_t, int, Objects)> MoveDisplayableObjects, ApplyMoveToLayerToOwningParts;
    JAM_operation<int(tag_t, int, Objects)> CopyObjects;
} LayerManager;

extern const struct CategoryClass {
    JAM_operation<int(tag_t, std::string*)> GetDescription;
    JAM_operation<int(tag_t, const char*)> SetDescription;
    JAM_operation<int(tag_t, Layers)> SetMemberLayers;
} Category;

extern const struct CategoryCollectionClass {
    JAM_operation<int(tag_t, const char*, const char*, Layers, tag_t*)> CreateCategory;  // part, name, description
} CategoryCollection;

}  // namespace OrvaneOpen::Layer
