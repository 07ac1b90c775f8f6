#include "handoff/interop.h"

namespace QDS {

static const OM::Class<INTEROP_option_handler, OM::MethodicObject> handler_class{"QDS::INTEROP_option_handler",
                                                                                 "QDS::INTEROP", 1, OM::window};

void INTEROP::process_options(std::vector<Option> options) {
    m_options = std::move(options);
    for (INTEROP_option_handler* handler : m_handlers) handler->process_options();
}

void INTEROP_option_handler::init_object(INTEROP* interop) {
    m_interop = interop;
    interop->m_handlers.push_back(this);
}

const char* INTEROP_option_handler::ask_nth_option(int n, const char** name) const {
    const INTEROP::Option& option = m_interop->m_options.at(n);
    *name = option.name.c_str();
    return option.value ? option.value->c_str() : nullptr;
}

}  // namespace QDS
