// What the launchers share.
#pragma once
#include "qdutilsint/analysis/launchers.h"
#include "shapeops/ao.h"

namespace QDS::ModlAOUI {

struct Launched {  // afterwards nothing is selected any more, whatever happens
    Launched() = default;
    Launched(const Launched&) = delete;
    ~Launched();
};

void run_command(const char* command, AO* object, bool with_undo);  // without an object it makes one

}  // namespace QDS::ModlAOUI
