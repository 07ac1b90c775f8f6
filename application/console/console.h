// Who sits at the screen: a person; or a file, whose commands are echoed and whose first mistake ends the session with
// a failure.
#pragma once
#include <istream>

#include "widgetry/user.h"

class Console final : public UI_source {
public:
    Console(std::istream& in, bool recorded) : m_in(in), m_recorded(recorded) {}
    bool step() override;
    bool failed() const { return m_failed; }

private:
    std::istream& m_in;
    bool m_recorded, m_failed = false;
    std::vector<std::string> m_shown;
    std::string m_status;
};
