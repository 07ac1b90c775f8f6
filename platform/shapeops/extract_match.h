// What becomes of a link's copy when it gets another source.
#pragma once
#include <map>

#include "zelt/copies.h"

struct EXTRACT_former_s {
    std::size_t number;
    bool is_sure;
};
struct EXTRACT_match_s {
    std::map<std::size_t, EXTRACT_former_s> formers{};  // by the numbers of those that succeed them
    // How far the whole lies from where it was, as when it is drawn about another origin: 0 along an axis where it has
    // only grown, to one end or to both.
    QDS::Zelt::Vec3 way{};
    bool turns = false;  // or is mirrored, as far as can be seen
};
// Which former piece each one succeeds: what went along with the whole or an end of it, and else the nearest that is
// parallel, so that like pieces stay in order. Some succeed none. The first of the former were lost before, and are
// found again only where they lay: elsewhere is something new.
// Surely the same is what went along, what lies outside as before, and what has as many like pieces as before, in the
// same order, none of them larger while another is smaller. Where the whole fits better turned or mirrored, nothing is.
EXTRACT_match_s EXTRACT_match_places(const QDS::Zelt::Copy& now, const QDS::Zelt::Copy& before, std::size_t lost);
