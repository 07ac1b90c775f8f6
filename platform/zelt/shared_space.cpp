#include "zelt/shared_space.h"

#include <BOPAlgo_Alerts.hxx>
#include <BRepAlgoAPI_Common.hxx>

#include "kernel.h"

namespace QDS::Zelt {

static TopTools_ListOfShape need_solid(const Shape& solid) {
    if (parts(in(solid), TopAbs_SOLID).empty()) throw Failure{unsuitable, "A solid body is needed."};
    TopTools_ListOfShape list;
    list.Append(in(solid));
    return list;
}

namespace {
struct Common {
    Shape shape;  // none where they share nothing
    double volume = 0;
};
}  // namespace

static Result<Common> find_common(const TopTools_ListOfShape& one, const TopTools_ListOfShape& other,
                                  double tolerance) {
    return guarded([&]() -> Common {
        BRepAlgoAPI_Common maker;
        maker.SetNonDestructive(true);  // bodies are shared
        maker.SetArguments(one);
        maker.SetTools(other);
        maker.SetFuzzyValue(tolerance);
        maker.Build();
        if (maker.HasErrors() || maker.HasWarning(STANDARD_TYPE(BOPAlgo_AlertTooSmallEdge)) ||
            maker.HasWarning(STANDARD_TYPE(BOPAlgo_AlertAcquiredSelfIntersection)))
            throw Failure{kernel_failed, "The common part is damaged."};
        if (parts(maker.Shape(), TopAbs_SOLID).empty()) return {};
        const Shape common = wrap(maker.Shape());
        const auto volume = mass(common);
        if (!volume) throw volume.error;
        return {common, volume->amount};
    });
}

namespace {
struct Answer {
    SharedSpace space;
    int count = 1;  // of the tolerances that lead to it
};
}  // namespace

// Faces that lie on each other but for a little more than the tolerance count now as one and now as two. Then the
// kernel finds nothing in common, or a whole body, and seldom says so. With another tolerance these are other faces, so
// what the first two agree on is right. Where places were rounded to four or five decimals, several may go wrong: then
// most of them decide.
Result<SharedSpace> shared_space(const Shape& one, const Shape& other) {
    return guarded([&]() -> SharedSpace {
        constexpr double tolerances[] = {0, 3e-6, 1.5e-5, 1e-6, 7e-5};  // beyond those of the bodies
        const TopTools_ListOfShape first = need_solid(one), second = need_solid(other);
        std::vector<Answer> answers;
        for (const double tolerance : tolerances) {
            const auto common = find_common(first, second, tolerance);
            if (!common) continue;
            const auto agrees = [&](const Answer& before) {
                return std::abs(common->volume - before.space.volume) <= 2 * tolerance * before.space.surface;
            };
            const auto same = std::ranges::find_if(answers, agrees);
            if (same == answers.end())
                answers.push_back({{common->volume, common->shape ? mass(common->shape, its_faces)->amount : 0}});
            else if (++same->count; answers.size() == 1)
                return same->space;
        }
        std::ranges::stable_sort(answers, std::greater(), &Answer::count);
        const int most = answers.empty() ? 0 : answers[0].count, next = answers.size() < 2 ? 1 : answers[1].count;
        if (most <= next) throw Failure{kernel_failed, "The bodies touch in a way that cannot be resolved."};
        return answers[0].space;
    });
}

}  // namespace QDS::Zelt
