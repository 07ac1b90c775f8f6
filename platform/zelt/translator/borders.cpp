// What the kernel makes of the borders of faces that it reads.
#include <BRepAdaptor_Surface.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <ShapeAlgo.hxx>
#include <ShapeAlgo_AlgoContainer.hxx>
#include <ShapeAlgo_ToolContainer.hxx>
#include <ShapeFix_Face.hxx>
#include <ShapeFix_Shape.hxx>
#include <ShapeFix_Wire.hxx>
#include <XSAlgo.hxx>
#include <XSAlgo_AlgoContainer.hxx>

#include "document.h"

namespace QDS::Zelt::Translator {

namespace {

// A border on a ball or a ring has two sides that could be the face. The kernel takes the smaller one, and a ball on a
// rod is gone. To keep to the side that the file tells suits most bodies, and later cuts, if the kernel doesn't mend
// the poles; none of the ways suits all.
enum Way { as_told, as_told_with_poles, as_the_kernel_likes };
Way way = as_the_kernel_likes;

// The kernel mends faces whose borders cross. It takes those for faulty that only touch, as where a bore touches a
// side, and makes another body of them; so it does where another system's rounding lets them cross.
struct TrustingTools : ShapeAlgo_ToolContainer {
    Handle(ShapeFix_Shape) FixShape() const override {
        const Handle(ShapeFix_Shape) fix = ShapeAlgo_ToolContainer::FixShape();
        fix->FixFaceTool()->FixIntersectingWiresMode() = false;
        if (way != as_the_kernel_likes) fix->FixFaceTool()->FixAddNaturalBoundMode() = true;
        if (way == as_told) fix->FixWireTool()->FixDegeneratedMode() = false;
        return fix;
    }
};

bool is_round_all_over(const TopoDS_Shape& face) {
    const auto type = BRepAdaptor_Surface(TopoDS::Face(face), false).GetType();
    return type == GeomAbs_Sphere || type == GeomAbs_Torus;
}

struct TrustingReader : XSAlgo_AlgoContainer {
    TopoDS_Shape ProcessShape(const TopoDS_Shape& shape, double precision, double most, const char* resource,
                              const char* sequence, Handle(Standard_Transient) & changes,
                              const Message_ProgressRange& progress, bool is_loose) const override {
        const auto process = [&](Way next) {
            way = next;
            return XSAlgo_AlgoContainer::ProcessShape(shape, precision, most, resource, sequence, changes, progress,
                                                      is_loose);
        };
        if (std::ranges::any_of(parts(shape, TopAbs_FACE), is_round_all_over))
            for (const Way next : {as_told, as_told_with_poles})
                if (const TopoDS_Shape result = process(next); BRepCheck_Analyzer(result).IsValid()) return result;
        return process(as_the_kernel_likes);
    }
};

}  // namespace

void trust_borders() {
    ShapeAlgo::AlgoContainer()->SetToolContainer(new TrustingTools);
    XSAlgo::SetAlgoContainer(new TrustingReader);
}

}  // namespace QDS::Zelt::Translator
