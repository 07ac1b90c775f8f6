// The session: module initialisation, the menu bar and the sample part; and what is kept for the next one.
#pragma once

class Session {
public:
    Session();
    ~Session();
    Session(const Session&) = delete;
};
