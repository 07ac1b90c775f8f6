#include "zelt/shared_space.h"

#include <BOPAlgo_Alerts.hxx>
#include <BRepAlgoAPI_Common.hxx>

#include "kernel.h"
#include "tolerances.h"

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

Result<SharedSpace> shared_space(const Shape& one, const Shape& other) {
    return guarded([&]() -> SharedSpace {
        const TopTools_ListOfShape first = need_solid(one), second = need_solid(other);
        const auto common = ask_most_tolerances(
            [&](double tolerance) { return find_common(first, second, tolerance); },
            [](const Common& found) { return found.shape ? mass(found.shape, its_faces)->amount : 0; });
        return {common.found.volume, common.surface};
    });
}

}  // namespace QDS::Zelt
