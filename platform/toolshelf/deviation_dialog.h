// The dialog of a single deviation analysis.
#pragma once
#include "corebase/om.h"

namespace QDS {

class DDAOUI_SDLG final : public OM::TaggedObject {
public:
    OM::Value<tag_t> leftover{1, "leftover"};  // an object that it made on its way, and that nobody needs after it
};

}  // namespace QDS
