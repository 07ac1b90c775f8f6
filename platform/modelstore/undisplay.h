// A part leaves the display for good: it is being closed.
#pragma once
#include "modelstore/context.h"

namespace QDS::Part::Context {

struct PartUndisplayEvent {
    tag_t root_part;
    bool post;  // the part is gone; else it is still there
};

// A context listener of this kind hears of that too.
class IPartDisplayListener : public IContextEventListener {
public:
    virtual void OnPartDisplayEvent(const PartUndisplayEvent* event) = 0;
};
void TellOfUndisplay(const PartUndisplayEvent& event);

}  // namespace QDS::Part::Context
