// What the application's command "Simplify Body" brings to the dialogs that it opens.
#pragma once
#include <functional>

namespace QDS {

struct UICOMP_simplify_body {
    // By what name recorded macros know the expression field. It outlives the dialog; null for the usual one.
    std::function<const char*(int field)> ask_field_context{};
    // Asked once an edited feature is redefined. After a no it is as it was, and the dialog goes on.
    std::function<bool()> accepts_edit{};
};

}  // namespace QDS
