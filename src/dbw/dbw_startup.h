#pragma once
#include "qdutilsint/dbw/dbw_module_root.h"

QDS::DBW_module_root& DBW__ask_module_root();  // the session's, made at the first call
