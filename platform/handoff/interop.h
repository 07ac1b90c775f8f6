// Options that another program hands to the session. Every handler sees all of them, and picks its own.
#pragma once
#include <optional>

#include "corebase/om.h"

namespace QDS {

class INTEROP_option_handler;

class INTEROP {
public:
    struct Option {
        std::string name;
        std::optional<std::string> value{};
    };
    void process_options(std::vector<Option> options);  // in the order of registration; a handler's error ends it

private:
    friend class INTEROP_option_handler;
    std::vector<Option> m_options;
    std::vector<INTEROP_option_handler*> m_handlers;
};

// Lasts for the session: undo doesn't take it away.
class INTEROP_option_handler : public OM::MethodicObject {
public:
    void init_object(INTEROP* interop);  // which hands it options from now on
    virtual void process_options() = 0;

protected:
    int ask_num_options() const { return static_cast<int>(m_interop->m_options.size()); }
    const char* ask_nth_option(int n, const char** name) const;  // its value; null when it has none

private:
    INTEROP* m_interop = nullptr;
};

}  // namespace QDS

template <class Handler> void INTEROP_register_option_handler(QDS::INTEROP* interop) {
    OM_create_object<Handler>()->init_object(interop);
}
