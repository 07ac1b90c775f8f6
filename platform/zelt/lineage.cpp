#include "zelt/lineage.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <IntTools_Context.hxx>
#include <Precision.hxx>
#include <set>
#include <string_view>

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

using Ids = std::set<std::string_view>;
static Ids ids_of(const std::vector<Element>& pieces, Ids ids = {}) {
    for (const Element& piece : pieces) ids.insert(piece.id);
    return ids;
}
static Ids without(Ids ids, const Ids& others) {
    std::erase_if(ids, [&](std::string_view id) { return others.contains(id); });
    return ids;
}

Result<Remains> find_remains(const std::vector<Element>& own, const std::vector<Element>& others,
                             const std::vector<Element>& present) {
    return guarded([&] {
        const Ids before = ids_of(others, ids_of(own)), after = ids_of(present);
        const Ids gone = without(before, after), come = without(after, before);
        // What lay between two cuts still does when these have changed places. Several pieces were one: places tell.
        const bool is_renamed = own.size() == 1 && gone.size() == 1 && come.size() == 1 && !gone.contains("");
        // A piece whose name is still there has gone nowhere else.
        const auto has_become = [&](const Element& former, const Element& now) {
            if (former.id == now.id) return true;
            if (!gone.contains(former.id)) return false;
            return is_renamed ? come.contains(now.id) : lies_in(former, now);
        };
        const auto was_in = [&](const Element& now, const Element& former) {
            return !is_renamed && come.contains(now.id) && lies_in(now, former);
        };

        Remains remains;
        std::vector<bool> is_found(own.size());
        bool has_more = false;
        for (std::size_t i = 0; i < present.size(); ++i) {
            const Element& now = present[i];
            bool is_its = false;
            for (std::size_t j = 0; j < own.size(); ++j)
                if (has_become(own[j], now) || was_in(now, own[j])) is_found[j] = is_its = true;
            if (!is_its) continue;
            remains.pieces.push_back(i);
            has_more |= std::ranges::any_of(others, [&](const Element& other) { return has_become(other, now); });
        }
        remains.are_all = !has_more && std::ranges::count(is_found, false) == 0;
        return remains;
    });
}

}  // namespace QDS::Zelt
