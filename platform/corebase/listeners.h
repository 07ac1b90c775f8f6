// Those who want to hear of something. They may come and go while they are told: one that has gone hears no more, one
// that has come hears from the next time on.
//
//   QDS::Listeners<std::function<void(tag_t)>> closing;
//   const QDS::Connection connection = closing.connect([&](tag_t part) { forget(part); });  // as long as this lives
//   closing.tell(part);
#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace QDS {

// Keeps a listener on its list. It may outlive the list.
class [[nodiscard]] Connection {
public:
    Connection() = default;
    explicit Connection(std::function<void()> disconnect) : m_disconnect(std::move(disconnect)) {}
    Connection(Connection&& other) noexcept : m_disconnect(std::exchange(other.m_disconnect, nullptr)) {}
    Connection& operator=(Connection other) noexcept {
        m_disconnect.swap(other.m_disconnect);
        return *this;
    }
    ~Connection() {
        if (m_disconnect) m_disconnect();
    }

private:
    std::function<void()> m_disconnect;
};

// A listener is a function, or any record that for_each() knows how to tell.
template <class Listener> class Listeners {
public:
    Listeners() = default;
    Listeners(const Listeners&) = delete;

    // Lower levels are told first, equal ones in the order of their coming.
    Connection connect(Listener listener, int level = 0) {
        return Connection([this, place = std::weak_ptr(insert(std::move(listener), level))] {
            if (const auto entry = place.lock(); entry && !entry->gone) remove(entry->id);
        });
    }

    // For interfaces whose callers remove their listeners themselves. Ids are above 0; unknown ones are ignored.
    int add(Listener listener, int level = 0) { return insert(std::move(listener), level)->id; }
    void remove(int id) {
        erase([&](const Entry& entry) { return entry.id == id; });
    }
    template <class Predicate> void remove_if(Predicate is_to_go) {
        erase([&](const Entry& entry) { return is_to_go(entry.listener); });
    }

    template <class Visit> void for_each(Visit visit) const {
        const auto entries = m_entries;
        for (const auto& entry : *entries)
            if (!entry->gone) visit(entry->listener);
    }
    template <class... Arguments> void tell(Arguments&&... arguments) const {
        for_each([&](Listener& listener) { listener(arguments...); });
    }
    std::size_t size() const { return m_entries->size(); }

private:
    struct Entry {
        Listener listener;
        int id, level;
        bool gone = false;
    };
    using Entries = std::vector<std::shared_ptr<Entry>>;
    Entries& entries_to_change() {  // whoever is just going through them goes on with the former ones
        if (m_entries.use_count() > 1) m_entries = std::make_shared<Entries>(*m_entries);
        return *m_entries;
    }
    std::shared_ptr<Entry> insert(Listener listener, int level) {
        Entries& entries = entries_to_change();
        const auto place = std::ranges::upper_bound(entries, level, {}, &Entry::level);
        return *entries.insert(place, std::make_shared<Entry>(Entry{std::move(listener), ++m_last_id, level}));
    }
    template <class Predicate> void erase(Predicate is_to_go) {
        const auto before = m_entries;  // a listener may own connections, so it must not die while we are erasing
        for (const auto& entry : *before) entry->gone = is_to_go(*entry);
        std::erase_if(entries_to_change(), [](const auto& entry) { return entry->gone; });
    }

    std::shared_ptr<Entries> m_entries = std::make_shared<Entries>();
    int m_last_id = 0;
};

}  // namespace QDS
