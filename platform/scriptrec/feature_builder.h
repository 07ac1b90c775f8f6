// What the blocks of a dialog know about the feature that it makes or edits.
#pragma once
#include "corebase/om.h"

namespace QDS {

class JAX_BUILDER final : public OM::TaggedObject {
public:
    OM::Ref<Object> edited{1, "edited"};  // the feature, or something that it has made; null for a new one
    OM::Value<tag_t> view{2, "view"};     // in which what it makes is to lie; none for the model
};

}  // namespace QDS
