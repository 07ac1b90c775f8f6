/*
 * Passes options and files from another program to registered handlers. Option handlers enter
 * themselves in their INTEROP when initialised, and read the current options back through it when
 * called. File handlers stand in a table of their own, by file type, and one at most is called for
 * a file.
 */
#include "handoff/interop.h"

#include <map>

#include "corebase/cfi.h"

namespace QDS {

static const OM::Class<INTEROP_handler, OM::MethodicObject> handler_class{"QDS::INTEROP_handler", "QDS::INTEROP", 1,
                                                                          OM::window};
static const OM::Class<INTEROP_option_handler, INTEROP_handler> option_handler_class{"QDS::INTEROP_option_handler",
                                                                                     "QDS::INTEROP", 1, OM::window};
static const OM::Class<INTEROP_filename_handler, INTEROP_handler> filename_handler_class{
    "QDS::INTEROP_filename_handler", "QDS::INTEROP", 1, OM::window};

// ---- Options ----
void INTEROP::process_options(std::vector<Option> options) {
    // Stored before any handler runs, since handlers read them from here.
    m_options = std::move(options);
    for (INTEROP_option_handler* handler : m_handlers) handler->process_options();
}

void INTEROP_option_handler::init_object(INTEROP* interop) {
    // Sets the link through which the handler later asks for its options.
    INTEROP_handler::init_object(interop);
    interop->m_handlers.push_back(this);
}

const char* INTEROP_option_handler::ask_nth_option(int n, const char** name) const {
    // An index out of range raises an exception. The pointers handed out belong to the stored
    // options and last until the next options come.
    const INTEROP::Option& option = m_interop->m_options.at(n);
    *name = option.name.c_str();
    // Null means no value was given, which differs from an empty one.
    return option.value ? option.value->c_str() : nullptr;
}

}  // namespace QDS

// ---- Files ----
static std::map<int, QDS::INTEROP_filename_handler*> filename_handlers;  // by the type of file

void INTEROP_register_filename_handler(int file_type, QDS::INTEROP_filename_handler* handler) {
    // Replaces an earlier handler of the type.
    filename_handlers[file_type] = handler;
}
bool INTEROP_process_filename(const std::string& file) {
    const auto handler = filename_handlers.find(CFI_get_file_type(file));
    if (handler == filename_handlers.end()) return false;
    handler->second->process_filename(file.c_str());
    return true;
}
