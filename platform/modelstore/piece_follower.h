// Finds the pieces of divided faces and edges again. Whoever refers to one means what that was, whatever has its name
// now. For this folder only.
#pragma once
#include <map>
#include <optional>
#include <unordered_map>

#include "modelstore/solid.h"

bool RM_is_needed(const QDS::RM_entity* entity);  // others use it, or the user has worked on it

void RM_forget_neighbours();  // a body may get back a shape that it had, with new faces and edges

// A face or an edge of a body. Parts from before have plain entities instead, which remember less.
class RM_piece final : public QDS::RM_entity {
public:
    // Which of all the pieces of a divided face it was at a time: when all of them are back, it is those again,
    // whatever has happened in between.
    struct Then {
        std::vector<std::string> ids;
        bool are_all = false;  // they were all of it, and nothing else
        void fields(auto& archive) { archive(ids, are_all); }
        bool operator==(const Then&) const = default;
    };
    using History = std::map<std::uint64_t, Then>;  // by a number for the names of all pieces and of those around
    const History& GetHistory() const { return m_history; }
    void Remember(const History::value_type& then) {
        if (!m_history->contains(then.first)) m_history.edit().insert(then);
    }
    // What was called so in GetBefore(): itself, then the others.
    const std::vector<std::string>& GetNamesBefore() const { return m_names_before; }
    void SetNamesBefore(const std::vector<std::string>& names) {
        if (m_names_before.get() != names) m_names_before = names;
    }

private:
    QDS::OM::Value<History> m_history{20, "history"};
    QDS::OM::Value<std::vector<std::string>> m_names_before{21, "names_before"};
};

class RM_piece_follower {
public:
    explicit RM_piece_follower(const std::vector<QDS::RM_entity*>& objects);  // all that a body had, also those asleep
    // What the body is now, for as long as this lives. Its faces and edges have the caller's own numbers, from the
    // first face on.
    void add(const QDS::Zelt::Body& body, std::size_t first);

    struct Followed {
        QDS::RM_entity* piece;
        std::vector<std::size_t> now{};  // what has something of it; where there is none, its name has to tell
        bool is_one = false;             // that is all of it, and nothing else
        QDS::RM_piece_before_s before{};
        std::vector<std::string> names_before{};
        std::optional<RM_piece::History::value_type> left{};  // what it was until now, for its history
    };
    // The largest first: one that was divided goes before its pieces, and so has its name again when it is healed.
    std::vector<Followed> follow();

private:
    struct Place {
        const QDS::Zelt::Body* body;
        const QDS::Zelt::Element* element;
        bool is_face;
    };
    struct Family {  // what bears the name of one face or edge
        std::vector<QDS::RM_entity*> needed;
        std::vector<QDS::Zelt::Element> former, present;
        std::vector<std::size_t> numbers;  // of the present
        std::vector<Place> places;         // of the present, too
        std::vector<const QDS::RM_entity*> former_objects;
        std::uint64_t former_state = 0, present_state = 0;  // all the names, and those of the edges around
    };
    static Followed follow_name(QDS::RM_entity* piece, const Family& family);
    static Followed follow_place(QDS::RM_entity* piece, const Family& family);
    static bool find_again(Followed& followed, const std::vector<QDS::Zelt::Element>& own,
                           const std::vector<QDS::Zelt::Element>& others, const Family& family);

    std::unordered_map<std::string_view, Family> m_families;
};
