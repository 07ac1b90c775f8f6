// From a parcel to the kernel's document.
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <algorithm>
#include <sstream>

#include "document.h"

namespace QDS::Zelt::Translator {

namespace {

class Filler {
public:
    Filler(Document& document, bool is_iges) : m_document(document), m_is_iges(is_iges) {}
    void fill(const Parcel& parcel);

private:
    void add_single(const Item& item, const std::string& name);
    void add_product(const Parcel& parcel);
    void add_assembly(const Parcel& parcel);
    void set_name(const TDF_Label& label, const std::string& name) const;
    void set_look(const TDF_Label& label, const TDF_Label& product, const TopoDS_Shape& shape, const Item& item) const;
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

// Both labels may be the same: that of the item, and that of the product which holds it.
void Filler::set_look(const TDF_Label& label, const TDF_Label& product, const TopoDS_Shape& shape,
                      const Item& item) const {
    const auto type = shape.ShapeType() >= TopAbs_WIRE ? XCAFDoc_ColorCurv : XCAFDoc_ColorSurf;
    if (item.colour) m_document.colours->SetColor(label, to_kernel(*item.colour), type);
    const std::vector<TopoDS_Shape> faces = parts(shape, TopAbs_FACE);
    for (const auto& [number, colour] : item.faces)
        m_document.colours->SetColor(m_document.shapes->AddSubShape(product, faces.at(number - 1)), to_kernel(colour),
                                     XCAFDoc_ColorSurf);
}

// A point is a product only inside of something.
static TopoDS_Shape as_product(const TopoDS_Shape& shape) {
    if (shape.ShapeType() != TopAbs_VERTEX) return shape;
    TopoDS_Compound compound;
    BRep_Builder().MakeCompound(compound);
    BRep_Builder().Add(compound, shape);
    return compound;
}

// Of a shape that lies elsewhere than where it was made, the document keeps a place and a product, which alone has
// faces.
static TopoDS_Shape in_place(const TopoDS_Shape& shape) {
    return BRepBuilderAPI_Transform(shape.Located({}), shape.Location(), true);
}

TopoDS_Shape Filler::take(const Item& item) {
    const TopoDS_Shape& shape = in(item.shape);
    // The writer of IGES mixes up the names and colours of what stands in several places. That of STEP writes it once,
    // which is only right where it looks the same everywhere.
    if (m_is_iges) return in_place(shape);
    std::ostringstream look;
    send_look(look, item);
    const TopoDS_Shape itself = shape.Located({});
    if (!m_looks.IsBound(itself)) m_looks.Bind(itself, look.str());
    return m_looks(itself) == look.str() ? shape : BRepBuilderAPI_Copy(shape, false).Shape();
}

void Filler::add_single(const Item& item, const std::string& name) {
    const TDF_Label label = m_document.shapes->AddShape(as_product(in_place(in(item.shape))), false);
    set_name(label, name);
    set_look(label, label, XCAFDoc_ShapeTool::GetShape(label), item);
}

// The writer knows no names of compounds, and a body that was cut is one.
static std::vector<TopoDS_Shape> pieces(const TopoDS_Shape& shape) {
    if (shape.ShapeType() != TopAbs_COMPOUND) return {shape};
    std::vector<TopoDS_Shape> all;
    for (TopoDS_Iterator child(shape); child.More(); child.Next())
        std::ranges::copy(pieces(child.Value()), back_inserter(all));
    return all;
}

void Filler::add_product(const Parcel& parcel) {
    TopoDS_Compound all;
    BRep_Builder().MakeCompound(all);
    std::vector<TopoDS_Shape> shapes;
    for (const Item& item : parcel.items) BRep_Builder().Add(all, shapes.emplace_back(take(item)));
    const TDF_Label product = m_document.shapes->AddShape(all, false);
    set_name(product, parcel.name);
    for (std::size_t i = 0; i < shapes.size(); ++i) {
        for (const TopoDS_Shape& piece : pieces(shapes[i]))
            set_name(m_document.shapes->AddSubShape(product, piece), parcel.items[i].name);
        set_look(m_document.shapes->AddSubShape(product, shapes[i]), product, shapes[i], parcel.items[i]);
    }
}

void Filler::add_assembly(const Parcel& parcel) {
    const TDF_Label assembly = m_document.shapes->NewShape();
    set_name(assembly, parcel.name);
    for (const Item& item : parcel.items) {
        TDF_Label label;
        XCAFDoc_ShapeTool::GetReferredShape(m_document.shapes->AddComponent(assembly, as_product(take(item))), label);
        set_name(label, item.name.empty() ? parcel.name : item.name);
        set_look(label, label, XCAFDoc_ShapeTool::GetShape(label), item);
    }
    m_document.shapes->UpdateAssemblies();
}

void Filler::fill(const Parcel& parcel) {
    const bool is_alone = parcel.items.size() == 1, is_named = !parcel.items.front().name.empty();
    if (is_alone && !is_named) return add_single(parcel.items.front(), parcel.name);
    if (m_is_iges)
        for (const Item& item : parcel.items) add_single(item, item.name);
    else  // the name of a product's only body would be lost
        parcel.is_assembly || is_alone ? add_assembly(parcel) : add_product(parcel);
}

void fill(Document& document, const Parcel& parcel, Format format) { Filler(document, format == iges).fill(parcel); }

}  // namespace QDS::Zelt::Translator
