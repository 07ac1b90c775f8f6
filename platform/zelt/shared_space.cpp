#include "zelt/shared_space.h"

#include <BRepAdaptor_Surface.hxx>

#include "kernel.h"
#include "outcome.h"

namespace QDS::Zelt {

static TopTools_ListOfShape need_solid(const Shape& solid) {
    if (parts(in(solid), TopAbs_SOLID).empty()) throw Failure{unsuitable, "A solid body is needed."};
    TopTools_ListOfShape list;
    list.Append(in(solid));
    return list;
}

// At the poles of a sphere, and close to them, the kernel loses the lines where other faces cross it. A whole ball can
// be turned, so that hardly anything comes by there. False where it is none.
static bool turn_ball(TopoDS_Shape& solid) {
    const std::vector<TopoDS_Shape> faces = parts(solid, TopAbs_FACE);
    const BRepAdaptor_Surface surface(TopoDS::Face(faces.front()));
    if (faces.size() > 1 || surface.GetType() != GeomAbs_Sphere) return false;
    gp_Trsf turn;
    turn.SetRotation({surface.Sphere().Location(), {0.48, 0.6, 0.64}}, 1);
    solid.Move(turn);
    return true;
}

static SharedSpace measure(const TopoDS_Shape& common) {
    if (parts(common, TopAbs_SOLID).empty()) return {};
    const auto volume = mass(wrap(common)), surface = mass(wrap(common), its_faces);
    if (!volume) throw volume.error;
    return {volume->amount, surface->amount};
}

static std::shared_ptr<BRepAlgoAPI_BooleanOperation> find_common(const TopTools_ListOfShape& one,
                                                                 const TopTools_ListOfShape& other) {
    for (const double tolerance : {0.0, 3e-6, 1.5e-5, 7e-5})  // faces may lie nearly on each other
        if (auto maker = combine_as_told(common, one, other, tolerance)) return maker;
    return nullptr;
}

Result<SharedSpace> shared_space(const Shape& one, const Shape& other) {
    return guarded([&] {
        TopTools_ListOfShape first = need_solid(one), second = need_solid(other);
        auto found = find_common(first, second);
        if (!found) {
            const bool is_ball = turn_ball(first.First()), is_other_ball = turn_ball(second.First());
            if (is_ball || is_other_ball) found = find_common(first, second);
        }
        if (!found) throw Failure{kernel_failed, "The bodies touch in a way that cannot be resolved."};
        return measure(found->Shape());
    });
}

}  // namespace QDS::Zelt
