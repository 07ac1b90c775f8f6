// For changes that aren't the user's, as those of a display that are taken back before long.
#pragma once
#include "modelstore/part.h"

class PART_unmodified {  // while it lives, changes don't modify the object's part
public:
    explicit PART_unmodified(tag_t object) : m_part(PART_ask_part_of_object(object)) {}
    PART_unmodified(const PART_unmodified&) = delete;
    ~PART_unmodified() {
        if (!m_was_transient) PART_clear_transient_mod(m_part);
    }

private:
    const tag_t m_part;
    const bool m_was_transient = !m_part || PART_set_transient_mod(m_part);
};
