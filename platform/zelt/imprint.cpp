#include "zelt/imprint.h"

#include <BOPTools_AlgoTools.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRep_Builder.hxx>
#include <IntTools_Context.hxx>
#include <algorithm>
#include <functional>

#include "names.h"

namespace QDS::Zelt {

using Shapes = std::vector<TopoDS_Shape>;

static gp_Pnt middle_of(const TopoDS_Shape& edge) {
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
    return curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
}

static TopTools_ListOfShape loops_of(const Shapes& curves) {  // connected curves
    TopoDS_Compound all;
    BRep_Builder().MakeCompound(all);
    for (const TopoDS_Shape& curve : curves) BRep_Builder().Add(all, curve);
    TopTools_ListOfShape loops;
    BOPTools_AlgoTools::MakeConnexityBlocks(all, TopAbs_VERTEX, TopAbs_EDGE, loops);
    return loops;
}

static Shapes find_curves(const Body& body, const std::set<int>& faces, const Frame& plane, ImprintReach reach) {
    const Result<std::vector<Shape>> section = Zelt::section(body.shape, *datum_plane(plane.origin, plane.z));
    if (!section) throw section.error;
    const Handle(IntTools_Context) context = new IntTools_Context;
    const auto crosses = [&](const TopoDS_Shape& curve) {
        return std::ranges::any_of(faces, [&](int face) {
            return context->IsValidPointForFace(middle_of(curve), face_in(body.faces[face].shape),
                                                Precision::Confusion());
        });
    };
    Shapes curves;
    for (const Shape& curve : *section) curves.push_back(in(curve));
    if (reach == on_faces_alone) {
        std::erase_if(curves, std::not_fn(crosses));
        return curves;
    }
    Shapes around;
    for (const TopoDS_Shape& loop : loops_of(curves))
        if (const Shapes edges = parts(loop, TopAbs_EDGE); std::ranges::any_of(edges, crosses))
            std::ranges::copy(edges, back_inserter(around));
    return around;
}

Result<Imprinted> imprint(int feature, const Body& body, const std::set<int>& faces, const Frame& plane,
                          ImprintReach reach) {
    return guarded([&] {
        const Shapes curves = find_curves(body, faces, plane, reach);
        TopTools_ListOfShape whole_body, tools;
        whole_body.Append(in(body.shape));
        for (const TopoDS_Shape& curve : curves) tools.Append(curve);
        BRepAlgoAPI_Splitter maker;
        maker.SetNonDestructive(true);  // bodies are shared
        maker.SetArguments(whole_body);
        maker.SetTools(tools);
        if (!curves.empty()) maker.Build();
        if (curves.empty() || maker.HasErrors()) throw Failure{nothing_there, "The plane doesn't cross the faces."};

        const Shapes solids = parts(maker.Shape(), TopAbs_SOLID);
        if (solids.empty()) throw Failure{unsuitable, "A solid body is needed."};
        const TopoDS_Shape& split = solids.size() == 1 ? solids.front() : maker.Shape();
        Names names;
        follow(maker, body, names);
        TopTools_IndexedDataMapOfShapeListOfShape beside;
        TopExp::MapShapesAndUniqueAncestors(split, TopAbs_EDGE, TopAbs_FACE, beside);
        TopTools_IndexedMapOfShape loop;
        bool is_new = false;
        for (const TopoDS_Shape& curve : curves) {
            const TopTools_ListOfShape& images = maker.Modified(curve);
            for (const TopoDS_Shape& edge : images.IsEmpty() ? Shapes{curve} : Shapes(images.begin(), images.end())) {
                if (!beside.Contains(edge)) continue;
                loop.Add(edge);
                const TopTools_ListOfShape& sides = beside.FindFromKey(edge);
                if (sides.Extent() != 2 || names(sides.First()) != names(sides.Last())) continue;  // of old
                if (!names.IsBound(edge)) is_new = true;
                name(names, edge, std::to_string(feature) + ":(" + names(sides.First()) + ")");
            }
        }
        if (!is_new) throw Failure{nothing_there, "The plane doesn't split the faces."};

        Imprinted imprinted{named(split, names), {}};
        for (int i = 0; i < std::ssize(imprinted.body.edges); ++i)
            if (loop.Contains(parts(in(imprinted.body.edges[i].shape), TopAbs_EDGE).front())) imprinted.loop.insert(i);
        return imprinted;
    });
}

}  // namespace QDS::Zelt
