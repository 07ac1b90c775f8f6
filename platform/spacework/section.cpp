/*
 * Sorts the curves that a section's rules have collected into chains, and joins a chain into a
 * single curve. The section's value stores places in the list that members() gives, not tags, so
 * SC_ask_loops has to bring value and method together to answer with curves. A composite curve is
 * computed from a section of exactly one loop, while kcrvev makes a fixed curve along whichever
 * loop it is given. Reversal is applied after joining.
 */
#include "spacework/section.h"

#include <deque>
#include <list>
#include <set>

#include "corebase/error_texts.h"
#include "zelt/curve_tools.h"
#include "zelt/snaps.h"

using namespace QDS;

static const SO_value_class<SC_loops_s> section_class{"QDS::SC_section", "QDS::SO", 1};
static const SO_method<SC_section_parms> by_rules{"SC_section_parms"};
static const SO_method<CURVE_composite_parms> composite{"CURVE_composite_parms"};
static const OM::Class<COMP_path_evaluator, OM::TaggedObject> evaluator_class{"QDS::COMP_path_evaluator", "QDS::SO", 1,
                                                                              OM::abstract_class};

static const ERROR_texts texts{{SC_invalid_section, "The section is not a single chain of curves."}};

SO_description_s SO_describe(const SC_loops_s&) {
    constexpr int section_type = 65;
    return {{section_type}, "Section"};
}

// ---- Sorting into loops ----
std::vector<tag_t> SC_section_parms::members() const {
    std::vector<tag_t> all;
    std::set<tag_t> seen;
    // A curve that several rules collect counts once, at its first place, but every null is kept
    // and takes up a place. Rules {a, b} and {b, null, c} give a, b, null, c.
    for (const std::vector<tag_t>& rule : rules)
        std::ranges::copy_if(rule, back_inserter(all),
                             [&](tag_t curve) { return !curve || seen.insert(curve).second; });
    return all;
}

namespace {
struct Piece {
    int place;
    Zelt::Vec3 start, end;
};
}  // namespace

// Takes a piece that touches the tip out of those left, and moves the tip to its other end.
static std::optional<int> take_next(std::list<Piece>& left, Zelt::Vec3& tip, double tolerance) {
    const auto touches = [&](const Zelt::Vec3& point) { return length(point - tip) <= tolerance; };
    // The first piece within the tolerance wins, not the nearest, so the order of the members
    // decides where several curves meet.
    const auto next = std::ranges::find_if(left, [&](const Piece& it) { return touches(it.start) || touches(it.end); });
    if (next == left.end()) return std::nullopt;
    // Copied before the erase, which makes the iterator invalid.
    const Piece piece = *next;
    left.erase(next);
    // A piece that touches with both ends counts as entered at its start, and the tip goes to its
    // end.
    tip = touches(piece.start) ? piece.end : piece.start;
    return piece.place;
}

SC_loops_s SC_section_parms::compute() const {
    std::list<Piece> left;
    for (const tag_t member : members()) {
        const Zelt::Shape curve = SO_ask_shape(member);
        // The size before the insertion is the member's place, as nothing is taken out until all
        // pieces are in.
        left.push_back(
            {static_cast<int>(left.size()), SO_checked(Zelt::along(curve, 0)), SO_checked(Zelt::along(curve, 1))});
    }
    SC_loops_s section;
    while (!left.empty()) {
        auto [first, start, end] = left.front();
        left.pop_front();
        std::deque loop{first};
        // Grows the chain at its end first, and at its start once nothing more fits. Pieces 0 from
        // 0 to 1, 1 from 2 to 1 and 2 from 0 to -1 give the loop 2, 0, 1. Growth stops as soon as
        // both tips lie within the tolerance, so a closed loop takes no further curve, and neither
        // does a first curve whose own ends meet.
        for (std::optional<int> next; length(end - start) > tolerance && (next = take_next(left, end, tolerance));)
            loop.push_back(*next);
        for (std::optional<int> next; length(end - start) > tolerance && (next = take_next(left, start, tolerance));)
            loop.push_front(*next);
        section.loops.emplace_back(loop.begin(), loop.end());
    }
    return section;
}

// ---- Asking ----
std::vector<std::vector<tag_t>> SC_ask_loops(tag_t tag) {
    const auto* section = TAG_ask<SC_section>(tag);
    const auto parms = SO_ask_parms<SC_section_parms>(tag);
    if (!section || !parms) return {};
    const std::vector<tag_t> members = parms->members();
    std::vector<std::vector<tag_t>> loops;
    for (const std::vector<int>& places : section->GetValue().loops) {
        std::vector<tag_t>& loop = loops.emplace_back();
        // The places come from the stored value, the members from the method. A place beyond the
        // members gives a null instead of reading past their end.
        for (const std::size_t place : places) loop.push_back(place < members.size() ? members[place] : NULL_TAG);
    }
    return loops;
}
double SC_ask_distance_tolerance(tag_t section) {
    const auto parms = SO_ask_parms<SC_section_parms>(section);
    return parms ? parms->tolerance : 0;
}
int SC_count_rules(tag_t section) {
    const auto parms = SO_ask_parms<SC_section_parms>(section);
    return parms ? static_cast<int>(parms->rules.size()) : 0;
}
tag_t SC_ask_section_of_curve(tag_t curve) {
    const auto parms = SO_ask_parms<CURVE_composite_parms>(curve);
    return parms ? parms->section : NULL_TAG;
}
tag_t SC_ask_as_picked(tag_t curve) {
    const tag_t section = SC_ask_section_of_curve(curve);
    return section ? section : curve;
}

// ---- One curve ----
static bool is_reversed(tag_t section, const std::vector<tag_t>& loop) {
    const auto parms = SO_ask_parms<SC_section_parms>(section);
    const auto loops = SC_ask_loops(section);
    // The method names reversed loops by index, so the loop is looked up by its curves to get that
    // index.
    return parms && std::ranges::count(parms->reversed, std::ranges::find(loops, loop) - loops.begin());
}

static Zelt::Shape join(tag_t section, const std::vector<tag_t>& loop, double tolerance) {
    std::vector<Zelt::Shape> chain;
    std::ranges::transform(loop, back_inserter(chain), SO_ask_shape);
    const Zelt::Shape whole = SO_checked(Zelt::joined(chain, tolerance));
    return is_reversed(section, loop) ? SO_checked(Zelt::reversed(whole)) : whole;
}

Zelt::Shape CURVE_composite_parms::compute() const {
    const auto loops = SC_ask_loops(section);
    // No loop at all, as for a section without a method, fails just as two loops do.
    if (loops.size() != 1) SO_fail(SC_invalid_section);
    return join(section, loops.front(), tolerance);
}

int kcrvev(tag_t section, const std::vector<tag_t>& loop, tag_t* curve) {
    *curve = NULL_TAG;
    Zelt::Shape shape;
    // A failure in joining becomes the returned code, and the curve stays null. The tolerance is
    // the section's own, whereas a composite curve uses the one in its parameters.
    const int error = SO_try([&] { shape = join(section, loop, SC_ask_distance_tolerance(section)); });
    return error ? error : SO_create_fixed(PART_ask_part_of_object(section), shape, curve);
}

tag_t COMP_path_evaluator::GetPath() {
    // A section goes to the derived class, which has to supply the curve for it; other paths
    // answer with their own tag.
    auto* section = dynamic_cast<SC_section*>(m_path.get());
    return section ? GetPathFromSection(section) : OM_ask_object_tag(m_path);
}
