// Inside an assembly, an object of the work part has two tags: its own, and its occurrence's in the work component.
#pragma once
#include "widgetry/selection/sel_list.h"

// The one of them that the list holds; where it holds neither, the one that is given.
tag_t SEL_ask_tag_as_listed(const SEL_list_s& list, tag_t object);
