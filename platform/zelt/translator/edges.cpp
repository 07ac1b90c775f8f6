// Edges that nothing needs, left where a bore touches another wall.
#include <BRepTools.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <ShapeFix_Wireframe.hxx>

#include "document.h"

namespace QDS::Zelt::Translator {

void change_shapes(std::vector<Item>& items, const std::function<TopoDS_Shape(const TopoDS_Shape& all)>& change) {
    TopoDS_Compound all;  // in which a body that stands in several places stays one
    BRep_Builder().MakeCompound(all);
    for (const Item& item : items) BRep_Builder().Add(all, in(item.shape));
    const TopoDS_Shape changed = change(all);
    TopoDS_Iterator shape(changed);
    for (Item& item : items) {
        item.shape = wrap(shape.Value());
        shape.Next();
    }
}

// Those that lie in the midst of a face: the writer of IGES fails at them, and STEP has none.
void drop_inner_edges(std::vector<Item>& items) {
    change_shapes(items, [](TopoDS_Shape all) {
        BRepTools::RemoveInternals(all, true);
        return all;
    });
}

// The readers make them where two corners are nearly one. What is written with them is read as another body.
void drop_tiny_edges(std::vector<Item>& items) {
    change_shapes(items, [](const TopoDS_Shape& all) {
        ShapeFix_Wireframe fix(all);
        fix.ModeDropSmallEdges() = true;
        fix.FixSmallEdges();
        return fix.Shape();
    });
}

}  // namespace QDS::Zelt::Translator
