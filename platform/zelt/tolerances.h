// Answers of the kernel that don't hang on its tolerance.
#pragma once
#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

#include "zelt/geometry.h"

namespace QDS::Zelt {

template <class T> struct Answer {
    T found;             // has a volume
    double surface = 0;  // which the tolerance may shift
    int count = 1;       // of the tolerances that lead to it
};

// Faces that lie on each other but for a little more than the tolerance count now as one and now as two. Then the
// kernel finds nothing in common, or a whole body, and seldom says so. With another tolerance these are other faces, so
// what the first two agree on is right. Where places were rounded to four or five decimals, several may go wrong: then
// most of them decide.
template <class Find, class Surface> auto ask_most_tolerances(Find find, Surface surface_of, int needed = 2) {
    using Found = decltype(find(0.0).value);
    constexpr double tolerances[] = {0, 3e-6, 1.5e-5, 1e-6, 7e-5};  // beyond those of the bodies
    std::vector<Answer<Found>> answers;
    for (const double tolerance : tolerances) {
        const Result<Found> found = find(tolerance);
        if (!found) continue;
        const auto agrees = [&](const Answer<Found>& before) {
            return std::abs(found->volume - before.found.volume) <= 2 * tolerance * before.surface;
        };
        const auto same = std::ranges::find_if(answers, agrees);
        if (same == answers.end())
            answers.push_back({*found, surface_of(*found)});
        else if (++same->count; answers.size() == 1)
            return *same;
    }
    std::ranges::stable_sort(answers, std::greater(), &Answer<Found>::count);
    const int most = answers.empty() ? 0 : answers[0].count, next = answers.size() < 2 ? 0 : answers[1].count;
    if (most <= next || most < needed)
        throw Failure{kernel_failed, "The bodies touch in a way that cannot be resolved."};
    return answers[0];
}

}  // namespace QDS::Zelt
