// From a parcel to the kernel's document.
#include <BRepBuilderAPI_Copy.hxx>
#include <sstream>

#include "document.h"

namespace QDS::Zelt::Translator {

namespace {

class Filler {
public:
    Filler(Document& document, bool as_utf8) : m_document(document), m_as_utf8(as_utf8) {}
    void fill(const Parcel& parcel);

private:
    void set_name(const TDF_Label& label, const std::string& name) const;
    void set_look(const TDF_Label& label, const Item& item) const;
    TopoDS_Shape take(const Item& item);

    Document& m_document;
    const bool m_as_utf8;
    NCollection_DataMap<TopoDS_Shape, std::string, TopTools_ShapeMapHasher> m_looks;
};

}  // namespace

void Filler::set_name(const TDF_Label& label, const std::string& name) const {
    if (!name.empty()) TDataStd_Name::Set(label, TCollection_ExtendedString(name.c_str(), m_as_utf8));
}

static Quantity_Color to_kernel(const Colour& colour) { return {colour.x, colour.y, colour.z, Quantity_TOC_sRGB}; }

void Filler::set_look(const TDF_Label& label, const Item& item) const {
    const TopoDS_Shape shape = XCAFDoc_ShapeTool::GetShape(label);
    const auto type = shape.ShapeType() >= TopAbs_WIRE ? XCAFDoc_ColorCurv : XCAFDoc_ColorSurf;
    if (item.colour) m_document.colours->SetColor(label, to_kernel(*item.colour), type);
    const std::vector<TopoDS_Shape> faces = parts(shape, TopAbs_FACE);
    for (const auto& [number, colour] : item.faces)
        m_document.colours->SetColor(m_document.shapes->AddSubShape(label, faces.at(number - 1)), to_kernel(colour),
                                     XCAFDoc_ColorSurf);
}

// What stands in several places is written once, unless it looks different there.
TopoDS_Shape Filler::take(const Item& item) {
    std::ostringstream look;
    send_look(look, item);
    TopoDS_Shape shape = in(item.shape);
    if (shape.ShapeType() == TopAbs_VERTEX) {  // only what holds something can have a name
        TopoDS_Compound compound;
        BRep_Builder().MakeCompound(compound);
        BRep_Builder().Add(compound, shape);
        return compound;
    }
    const TopoDS_Shape itself = shape.Located({});
    if (!m_looks.IsBound(itself)) m_looks.Bind(itself, look.str());
    return m_looks(itself) == look.str() ? shape : BRepBuilderAPI_Copy(shape, false).Shape();
}

void Filler::fill(const Parcel& parcel) {
    const bool is_assembly = parcel.items.size() != 1 || !parcel.items.front().name.empty();
    const TDF_Label assembly = is_assembly ? m_document.shapes->NewShape() : TDF_Label();
    if (is_assembly) set_name(assembly, parcel.name);
    for (const Item& item : parcel.items) {
        const std::string name = item.name.empty() ? parcel.name : item.name;
        TDF_Label label;
        if (is_assembly) {
            const TDF_Label place = m_document.shapes->AddComponent(assembly, take(item));
            set_name(place, name);  // without one, the writer of IGES crashes
            XCAFDoc_ShapeTool::GetReferredShape(place, label);
        } else {
            label = m_document.shapes->AddShape(take(item), false);
        }
        set_name(label, name);
        set_look(label, item);
    }
    if (is_assembly) m_document.shapes->UpdateAssemblies();
}

void fill(Document& document, const Parcel& parcel, bool as_utf8) { Filler(document, as_utf8).fill(parcel); }

}  // namespace QDS::Zelt::Translator
