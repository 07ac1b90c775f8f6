// What is kept beside the parts, by their tags, and forgotten once no undo can bring a part back.
#pragma once
#include <unordered_map>

#include "corebase/archive.h"

class PART_forgetful {
public:
    PART_forgetful();
    PART_forgetful(const PART_forgetful&) = delete;
    virtual void forget(tag_t part) = 0;

protected:
    ~PART_forgetful() = default;  // they last as long as the session
};

template <class T> class PART_table final : PART_forgetful {
public:
    T& operator[](tag_t part) { return m_entries[part]; }
    const T* find(tag_t part) const {  // null when nothing is known
        const auto found = m_entries.find(part);
        return found == m_entries.end() ? nullptr : &found->second;
    }

private:
    void forget(tag_t part) override { m_entries.erase(part); }
    std::unordered_map<tag_t, T> m_entries;
};
