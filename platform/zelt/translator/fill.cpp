// From a parcel to the kernel's document.
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <sstream>

#include "document.h"

namespace QDS::Zelt::Translator {

namespace {

class Filler {
public:
    Filler(Document& document, bool is_iges) : m_document(document), m_is_iges(is_iges) {}
    void add_items(const Parcel& parcel);
    void add_assembly(const Parcel& parcel);

private:
    void set_name(const TDF_Label& label, const std::string& name) const;
    void set_look(const TDF_Label& label, const Item& item) const;
    TopoDS_Shape take(const Item& item);

    Document& m_document;
    const bool m_is_iges;
    NCollection_DataMap<TopoDS_Shape, std::string, TopTools_ShapeMapHasher> m_looks;
};

}  // namespace

void Filler::set_name(const TDF_Label& label, const std::string& name) const {
    const bool is_utf8 = !m_is_iges;  // there the writer takes single bytes, and the reader puts them together again
    if (!name.empty()) TDataStd_Name::Set(label, TCollection_ExtendedString(name.c_str(), is_utf8));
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

TopoDS_Shape Filler::take(const Item& item) {
    TopoDS_Shape shape = in(item.shape);
    if (shape.ShapeType() == TopAbs_VERTEX) {  // only what holds something can have a name
        TopoDS_Compound compound;
        BRep_Builder().MakeCompound(compound);
        BRep_Builder().Add(compound, shape);
        return compound;
    }
    // The writer of IGES mixes up the names and colours of what stands in several places. That of STEP writes it once,
    // which is only right where it looks the same everywhere.
    if (m_is_iges) return BRepBuilderAPI_Transform(shape.Located({}), shape.Location(), true);
    std::ostringstream look;
    send_look(look, item);
    const TopoDS_Shape itself = shape.Located({});
    if (!m_looks.IsBound(itself)) m_looks.Bind(itself, look.str());
    return m_looks(itself) == look.str() ? shape : BRepBuilderAPI_Copy(shape, false).Shape();
}

void Filler::add_items(const Parcel& parcel) {
    for (const Item& item : parcel.items) {
        const TDF_Label label = m_document.shapes->AddShape(take(item), false);
        set_name(label, item.name.empty() && parcel.items.size() == 1 ? parcel.name : item.name);
        set_look(label, item);
    }
}

void Filler::add_assembly(const Parcel& parcel) {
    const TDF_Label assembly = m_document.shapes->NewShape();
    set_name(assembly, parcel.name);
    for (const Item& item : parcel.items) {
        TDF_Label label;
        XCAFDoc_ShapeTool::GetReferredShape(m_document.shapes->AddComponent(assembly, take(item)), label);
        set_name(label, item.name.empty() ? parcel.name : item.name);
        set_look(label, item);
    }
    m_document.shapes->UpdateAssemblies();
}

void fill(Document& document, const Parcel& parcel, Format format) {
    Filler filler(document, format == iges);
    const bool is_one_product = parcel.items.size() == 1 && parcel.items.front().name.empty();
    is_one_product || format == iges ? filler.add_items(parcel) : filler.add_assembly(parcel);
}

}  // namespace QDS::Zelt::Translator
