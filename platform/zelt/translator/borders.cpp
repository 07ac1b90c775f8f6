// What the kernel makes of the borders of faces that it reads.
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <ShapeAlgo.hxx>
#include <ShapeAlgo_AlgoContainer.hxx>
#include <ShapeAlgo_ToolContainer.hxx>
#include <ShapeAnalysis_Shell.hxx>
#include <ShapeFix_Face.hxx>
#include <ShapeFix_Shape.hxx>
#include <ShapeFix_Wire.hxx>
#include <XSAlgo.hxx>
#include <XSAlgo_AlgoContainer.hxx>

#include "document.h"

namespace QDS::Zelt::Translator {

namespace {

struct TrustingTools : ShapeAlgo_ToolContainer {
    bool keeps_sides = false;  // of borders that have the face on either side
    Handle(ShapeFix_Shape) FixShape() const override {
        const Handle(ShapeFix_Shape) fix = ShapeAlgo_ToolContainer::FixShape();
        // The kernel mends faces whose borders cross. It takes those for faulty that only touch, as where a bore
        // touches a side, and makes another body of them; so it does where another system's rounding lets them cross.
        fix->FixFaceTool()->FixIntersectingWiresMode() = false;
        if (keeps_sides) {
            fix->FixFaceTool()->FixAddNaturalBoundMode() = true;
            fix->FixWireTool()->FixDegeneratedMode() = false;  // poles are there by now; once more spoils what is near
        }
        return fix;
    }
};

bool is_round_all_over(const TopoDS_Shape& face) {
    const auto type = BRepAdaptor_Surface(TopoDS::Face(face), false).GetType();
    return type == GeomAbs_Sphere || type == GeomAbs_Torus;
}

bool neighbours_agree(const TopoDS_Shape& shape) {
    ShapeAnalysis_Shell shells;
    shells.CheckOrientedShells(shape);
    return !shells.HasBadEdges();
}

// A pole or a seam borders nothing, but keeps the kernel from adding the whole border of the surface, or comes twice.
void drop_idle_borders(TopoDS_Face face) {
    const auto is_idle = [&](const TopoDS_Shape& edge) {
        return BRep_Tool::Degenerated(TopoDS::Edge(edge)) || BRep_Tool::IsClosed(TopoDS::Edge(edge), face);
    };
    face.Free(true);  // to be changed
    for (const TopoDS_Shape& border : parts(face, TopAbs_WIRE))
        if (std::ranges::all_of(parts(border, TopAbs_EDGE), is_idle)) BRep_Builder().Remove(face, border);
    face.Free(false);
}

// A border on a ball or a ring has two sides that could be the face. The kernel takes the smaller one, and a ball on a
// rod is gone. The side that the file tells counts, unless neighbours contradict each other.
struct TrustingReader : XSAlgo_AlgoContainer {
    Handle(TrustingTools) tools = new TrustingTools;
    TopoDS_Shape ProcessShape(const TopoDS_Shape& shape, double precision, double most, const char* resource,
                              const char* sequence, Handle(Standard_Transient) & changes,
                              const Message_ProgressRange& progress, bool is_loose) const override {
        const std::vector<TopoDS_Shape> faces = parts(shape, TopAbs_FACE);
        tools->keeps_sides = std::ranges::any_of(faces, is_round_all_over) && neighbours_agree(shape);
        if (tools->keeps_sides)
            for (const TopoDS_Shape& face : faces) drop_idle_borders(TopoDS::Face(face));
        return XSAlgo_AlgoContainer::ProcessShape(shape, precision, most, resource, sequence, changes, progress,
                                                  is_loose);
    }
};

}  // namespace

void trust_borders(Format format) {
    const Handle(TrustingReader) reader = new TrustingReader;
    ShapeAlgo::AlgoContainer()->SetToolContainer(reader->tools);
    if (format != iges) XSAlgo::SetAlgoContainer(reader);  // trimmed surfaces there don't tell the side
}

}  // namespace QDS::Zelt::Translator
