// What the data management keeps of a design beside its parts, such as a weld. Applications derive the kinds from it.
#pragma once
#include "corebase/om.h"

namespace QDS::Part {

class PdmDesignFeature : public OM::TaggedObject {
public:
    virtual void InvokeDelete() { OM_delete_object(this); }
};

}  // namespace QDS::Part
