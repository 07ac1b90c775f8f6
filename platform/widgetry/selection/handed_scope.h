// A constructor's dialog starts with the scope of the dialog that opens it, which has it back afterwards.
#pragma once
#include <vector>

#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_scope.h"

class UIFW_handed_scope {
public:
    UIFW_handed_scope() { UIFW_set_block_scope(m_scope, m_list); }
    UIFW_handed_scope(const UIFW_handed_scope&) = delete;
    ~UIFW_handed_scope() { SEL_set_scope_and_list(m_scope, m_list); }

private:
    const int m_scope = SEL_ask_dialog_scope();
    const std::vector<int> m_list = SEL_ask_current_scope_list();
};
