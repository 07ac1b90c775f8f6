// What was found out about a shape, kept for as long as that lives.
#pragma once
#include <memory>
#include <unordered_map>

#include "zelt/geometry.h"

namespace QDS::Zelt {

template <class Found> class KeptByShape {
public:
    const Found* find(const Shape& shape) const {
        const auto entry = m_entries.find(shape.get());
        return entry != m_entries.end() && !entry->second.shape.expired() ? &entry->second.found : nullptr;
    }
    const Found& keep(const Shape& shape, Found found) {
        forget_the_dead();
        return (m_entries[shape.get()] = {shape, std::move(found)}).found;
    }

private:
    struct Entry {
        std::weak_ptr<const Kernel> shape;
        Found found;
    };
    void forget_the_dead() {  // now and then, so that it costs each entry the same
        if (m_entries.size() < m_next_time) return;
        std::erase_if(m_entries, [](const auto& entry) { return entry.second.shape.expired(); });
        m_next_time = 2 * m_entries.size() + 1;
    }
    std::unordered_map<const Kernel*, Entry> m_entries;
    std::size_t m_next_time = 0;
};

}  // namespace QDS::Zelt
