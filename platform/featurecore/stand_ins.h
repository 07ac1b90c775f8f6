#pragma once
#include "modelstore/part.h"

// Whatever only stands in for what it refers to, as stubs, occurrences and methods do; CM_ask_users looks through it.
bool CM_stands_in(const PART_member* user);
