// The components of the displayed part at the console. One is named by its path, "STACK 2/SPACER", and an object of
// it by both, "STACK 2/SPACER: Hole(2) wall".
#pragma once
#include "corebase/om.h"
#include "userwords/names.h"

void print_components();
// What a component shows, the faces and edges of its body, or a single one of these. False for anything else.
bool print_occurrences(tag_t owner);

// A feature of a component can't be picked, but what it shows there can. So only lists know "STACK/SPACER: Hole(2)".
struct ComponentFeature {
    tag_t component, feature;
};
std::optional<UI_names<ComponentFeature>::Found> match_component_feature(const UI_words& words, std::size_t from);
void print_occurrences(const ComponentFeature& owner);
