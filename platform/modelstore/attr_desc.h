// A user attribute, named without an object that has it.
#pragma once
#include "corebase/text.h"

namespace QDS::Attr {
struct Desc {
    UString title;
};
}  // namespace QDS::Attr
