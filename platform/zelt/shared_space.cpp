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
// be turned, so that hardly anything comes by there.
static void turn_ball(TopoDS_Shape& solid) {
    const std::vector<TopoDS_Shape> faces = parts(solid, TopAbs_FACE);
    const BRepAdaptor_Surface surface(TopoDS::Face(faces.front()));
    if (faces.size() > 1 || surface.GetType() != GeomAbs_Sphere) return;
    gp_Trsf turn;
    turn.SetRotation({surface.Sphere().Location(), {0.48, 0.6, 0.64}}, 1);
    solid.Move(turn);
}

static SharedSpace measure(const TopoDS_Shape& common) {
    if (parts(common, TopAbs_SOLID).empty()) return {};
    const auto volume = mass(wrap(common)), surface = mass(wrap(common), its_faces);
    if (!volume) throw volume.error;
    return {volume->amount, surface->amount};
}

Result<SharedSpace> shared_space(const Shape& one, const Shape& other) {
    return guarded([&] {
        TopTools_ListOfShape first = need_solid(one), second = need_solid(other);
        for (const bool turns_balls : {false, true}) {
            for (TopTools_ListOfShape* solid : {&first, &second})
                if (turns_balls) turn_ball(solid->First());
            for (const double tolerance : {0.0, 3e-6, 1.5e-5, 7e-5})  // faces may lie nearly on each other
                if (const auto maker = combine_as_told(common, first, second, tolerance))
                    return measure(maker->Shape());
        }
        throw Failure{kernel_failed, "The bodies touch in a way that cannot be resolved."};
    });
}

}  // namespace QDS::Zelt
