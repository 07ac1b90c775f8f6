// Finds the pieces of divided faces and edges again. Whoever refers to one means what that was, whatever has its name
// now. For this folder only.
#pragma once
#include <unordered_map>

#include "modelstore/solid.h"

bool RM_is_needed(const QDS::RM_entity* entity);  // others use it, or the user has worked on it

class RM_piece_follower {
public:
    explicit RM_piece_follower(const std::vector<QDS::RM_entity*>& objects);  // all that a body had, also those asleep
    // A face or an edge that the body has now. The number is the caller's own.
    void add(const std::string& id, const QDS::Zelt::Shape& shape, std::size_t number);

    struct Followed {
        QDS::RM_entity* piece;
        std::vector<std::size_t> now{};  // what has something of it; where there is none, its name has to tell
        bool is_one = false;             // that is all of it, and nothing else
        QDS::RM_piece_before_s before{};
    };
    // The largest first: one that was divided goes before its pieces, and so has its name again when it is healed.
    std::vector<Followed> follow() const;

private:
    struct Family {  // what bears the name of one face or edge
        std::vector<QDS::RM_entity*> needed;
        std::vector<QDS::Zelt::Element> former, present;
        std::vector<std::size_t> numbers;  // of the present
    };
    static Followed follow_name(QDS::RM_entity* piece, const Family& family);
    static Followed follow_place(QDS::RM_entity* piece, const Family& family);

    std::unordered_map<std::string_view, Family> m_families;
};
