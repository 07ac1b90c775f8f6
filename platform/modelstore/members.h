// Who wants to hear of each member of a part that is made, but for those that a file brings, and of each that goes.
// Undo takes members away and brings them back without a word. Take note only: a new one isn't filled in yet.
#pragma once
#include "corebase/listeners.h"
#include "modelstore/part.h"

using PART_member_listeners = QDS::Listeners<std::function<void(const PART_member* member)>>;
PART_member_listeners& PART_when_member_made();
PART_member_listeners& PART_when_member_goes();
