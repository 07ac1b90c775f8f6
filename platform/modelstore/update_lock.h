// While the update is locked, asking for one does nothing: the changes wait for the first one after.
#pragma once

bool UPDATE_lock();  // answers whether it was locked before
void UPDATE_set_lock_state(bool locked);
bool UPDATE_is_locked();

class UPDATE_locked {  // for as long as it lives
public:
    UPDATE_locked() = default;
    ~UPDATE_locked() { UPDATE_set_lock_state(m_before); }
    UPDATE_locked(const UPDATE_locked&) = delete;

private:
    const bool m_before = UPDATE_lock();
};
