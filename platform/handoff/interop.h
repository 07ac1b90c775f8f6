// What another program hands to the session: options, of which every handler sees all and picks its own, and files,
// each of which goes to the handler of its type. Handlers last for the session: undo doesn't take them away.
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

class INTEROP_handler : public OM::MethodicObject {
public:
    void init_object(INTEROP* interop) { m_interop = interop; }

protected:
    INTEROP* m_interop = nullptr;
};

class INTEROP_option_handler : public INTEROP_handler {
public:
    void init_object(INTEROP* interop);  // which hands it options from now on
    virtual void process_options() = 0;

protected:
    int ask_num_options() const { return static_cast<int>(m_interop->m_options.size()); }
    const char* ask_nth_option(int n, const char** name) const;  // its value; null when it has none
};

class INTEROP_filename_handler : public INTEROP_handler {
public:
    virtual void process_filename(const char* file_name) = 0;  // raises its errors
};

}  // namespace QDS

template <class Handler> void INTEROP_register_option_handler(QDS::INTEROP* interop) {
    OM_create_object<Handler>()->init_object(interop);
}

void INTEROP_register_filename_handler(int file_type, QDS::INTEROP_filename_handler* handler);  // the latest one counts
bool INTEROP_process_filename(const std::string& file);  // false: nobody takes files of its type
