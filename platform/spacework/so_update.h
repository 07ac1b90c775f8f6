// How smart objects follow their parents in the update cycle. Private to this library.
#pragma once
#include "spacework/so_method.h"

bool SO_hangs_on(const SO_parms& method, const QDS::OM::Object& ancestor);  // by any number of steps, in any part
