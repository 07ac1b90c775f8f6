#include "zelt/lineage.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <IntTools_Context.hxx>
#include <Precision.hxx>
#include <string_view>
#include <unordered_set>

#include "zelt/kernel.h"

namespace QDS::Zelt {

std::vector<Shape> members(const Shape& group) {
    if (!is_group(group)) return {group};
    std::vector<Shape> members;
    for (TopoDS_Iterator member(group->shape); member.More(); member.Next()) members.push_back(wrap(member.Value()));
    return members;
}

// By a place in its middle. That of a face is one on its surface, which takes it along when the body moves.
static bool lies_in(const Element& piece, const Element& other) {
    if (in(piece.shape).ShapeType() != TopAbs_FACE) {
        const BRepAdaptor_Curve curve(edge_in(piece.shape));
        const gp_Pnt middle = curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
        const BRepExtrema_DistShapeShape gap(BRepBuilderAPI_MakeVertex(middle).Vertex(), in(other.shape));
        return gap.IsDone() && gap.Value() < Precision::Confusion();
    }
    gp_Pnt point;
    gp_Pnt2d middle;
    const Handle(IntTools_Context) context = new IntTools_Context;
    if (BOPTools_AlgoTools3D::PointInFace(face_in(piece.shape), point, middle, context)) return false;
    return BRepClass_FaceClassifier(face_in(other.shape), middle, Precision::Confusion()).State() == TopAbs_IN;
}

Result<Remains> find_remains(const std::vector<Element>& own, const std::vector<Element>& others,
                             const std::vector<Element>& present) {
    return guarded([&] {
        std::unordered_set<std::string_view> former_names, present_names;
        for (const auto* pieces : {&own, &others})
            for (const Element& piece : *pieces) former_names.insert(piece.id);
        for (const Element& piece : present) present_names.insert(piece.id);

        // A piece whose name is still there has gone nowhere else.
        const auto has_become = [&](const Element& former, const Element& now) {
            return former.id == now.id || (!present_names.contains(former.id) && lies_in(former, now));
        };
        Remains remains;
        std::vector<bool> is_found(own.size());
        bool has_more = false;
        for (std::size_t i = 0; i < present.size(); ++i) {
            const Element& now = present[i];
            bool is_its = false;
            for (std::size_t j = 0; j < own.size(); ++j)
                if (has_become(own[j], now) || (!former_names.contains(now.id) && lies_in(now, own[j])))
                    is_found[j] = is_its = true;
            if (!is_its) continue;
            remains.pieces.push_back(i);
            has_more |= std::ranges::any_of(others, [&](const Element& other) { return has_become(other, now); });
        }
        remains.are_all = !has_more && std::ranges::count(is_found, false) == 0;
        return remains;
    });
}

}  // namespace QDS::Zelt
