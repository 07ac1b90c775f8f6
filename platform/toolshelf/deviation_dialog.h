// The dialog of a single deviation analysis. Whoever began it ends it, after any number of runs.
#pragma once
#include "corebase/om.h"

namespace QDS {

class DDAOUI_SDLG final : public OM::TaggedObject {
public:
    int Run();  // a step of the user's; answers how he left it

    OM::Value<tag_t> analysis{2, "analysis"};
    OM::Value<tag_t> leftover{1, "leftover"};  // an object that it made on its way, and that nobody needs after it
};

namespace DDAOUI_SDLGFactory {
DDAOUI_SDLG* from_data(tag_t analysis);  // null for anything else
}

}  // namespace QDS
