// What the templates need of the library with the assembly commands, which may not be installed.
#pragma once
#include "corebase/om.h"

namespace QDS::KHC {

struct IAssemblyCommands {
    virtual ~IAssemblyCommands() = default;
    virtual void RedefineConstraints(tag_t component) = 0;
    virtual int CountRememberedConstraints(tag_t part) = 0;
    virtual int UpdatePartFamily() = 0;  // an error code, or 0
};

}  // namespace QDS::KHC
