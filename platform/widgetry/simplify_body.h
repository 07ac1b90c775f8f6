// What the application's command "Simplify Body" brings to the dialogs that it opens.
#pragma once
#include <functional>

namespace QDS {

struct UICOMP_simplify_body {
    // By which recorded macros tell the expression field from others; null for none.
    std::function<void*(int field)> ask_field_context{};
};

}  // namespace QDS
