// Finds the pieces of divided faces and edges again. Whoever refers to one means what that was, whatever has its name
// now. For this folder only.
#pragma once
#include <map>
#include <optional>
#include <unordered_map>

#include "modelstore/solid.h"
#include "zelt/division.h"

void RM_forget_neighbours();  // a body may get back a shape that it had, with new faces and edges

class RM_piece_follower {
public:
    explicit RM_piece_follower(const std::vector<QDS::RM_entity*>& objects);  // all that a body had, also those asleep
    // What the body is now, for as long as this lives. Its faces and edges have the caller's own numbers, from the
    // first face on.
    void add(const QDS::Zelt::Body& body, std::size_t first);

    struct Followed {
        QDS::RM_entity* piece;
        QDS::RM_piece_before_s before{};
        std::vector<std::size_t> now{};  // what has something of it
        bool is_one = false;             // that is all of it, and nothing else
        double way = 0;                  // then, squared: of several the nearest is it
    };
    // Of those that are as near the largest first: one that was divided goes before its pieces, and so has its name
    // again when it is healed.
    std::vector<Followed> follow();
    const std::vector<QDS::RM_entity*>& ask_forgotten() const { return m_forgotten; }  // nobody needs them any more

private:
    struct Time {  // all pieces of a face or an edge as they were, and what has become of each
        QDS::Zelt::Shape all;
        std::vector<QDS::Zelt::Shape> pieces;
        std::vector<QDS::Zelt::Successors> now;
    };
    struct Family {  // what bears the name of one face or edge
        std::vector<QDS::RM_entity*> needed;
        std::vector<QDS::Zelt::Element> former, present;
        std::vector<std::size_t> numbers;            // of the present
        std::vector<QDS::Zelt::Places> unchanged{};  // of the former
        QDS::Zelt::Shape all{};                      // the former, as a group
        std::vector<Time> times{};
        const QDS::Zelt::Body* body = nullptr;                       // that has the present
        bool are_edges = false;                                      // of that, else faces
        QDS::Zelt::Places places{};                                  // of the present among these
        std::shared_ptr<const QDS::Zelt::Division> before{}, now{};  // null where cuts can't tell
        bool is_piece(std::size_t place) const;                      // which never becomes the whole
        bool has_changed() const;
        bool is_there_again() const;
        bool is_told_by_names() const;
    };
    const QDS::Zelt::Body& ask_former_body();
    void divide(Family& family);
    static QDS::RM_piece_before_s remember(const QDS::RM_entity* piece, const Family& family);
    static bool follow_cuts(Followed& followed, const Family& family);
    static Followed follow_name(QDS::RM_entity* piece, const Family& family);
    static Followed follow_place(QDS::RM_entity* piece, Family& family);
    static QDS::Zelt::Kept ask_kept(const QDS::RM_entity* piece, const Family& family);
    static const Time& ask_time(const QDS::RM_piece_before_s& before, Family& family);

    std::unordered_map<std::string_view, Family> m_families;
    std::vector<QDS::RM_entity*> m_forgotten;
    std::vector<const QDS::RM_entity*> m_listed;  // the bodies, faces and edges before
    std::optional<QDS::Zelt::Body> m_former_body;
};
