// The functions by which the files of this folder call each other.
#pragma once
#include "qdutilsint/expressions/exp_ui_services.h"
#include "src/pending/expression_list.h"
