// The panel that lists the work part's features.
#pragma once
#include "qdutilsint/nav/Nav_Navigator.h"

QDS::Nav::Navigator* open_part_navigator();  // the one that is open already, or a new one
void close_part_navigator();
