// From a parcel to the kernel's document.
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <algorithm>
#include <gp_Ax3.hxx>
#include <set>
#include <span>
#include <sstream>

#include "document.h"

namespace QDS::Zelt::Translator {

namespace {

using Path = std::vector<Component>;  // from the top on

class Filler {
public:
    Filler(Document& document, bool is_iges) : m_document(document), m_is_iges(is_iges) {}
    void fill(const Parcel& parcel);

private:
    void add_single(const Item& item, const std::string& name);
    void add_product(const Parcel& parcel);
    void add_assembly(const Parcel& parcel);
    void add_component(const Path& above, std::span<const Item> items, const std::string& name);
    TDF_Label ask_assembly(const Path& path);
    void dress_pieces(const TDF_Label& product, const std::vector<TopoDS_Shape>& shapes, std::span<const Item> items);
    void set_name(const TDF_Label& label, const std::string& name) const;
    void set_look(const TDF_Label& label, const TDF_Label& product, const TopoDS_Shape& shape, const Item& item) const;
    TopoDS_Shape take(const Item& item, std::size_t product);

    Document& m_document;
    const bool m_is_iges;
    using Looks = std::map<std::string, TopoDS_Shape>;  // itself in the first one, and a copy for each other
    NCollection_DataMap<TopoDS_Shape, Looks, TopTools_ShapeMapHasher> m_looks;
    std::map<std::string, TopoDS_Shape> m_parts;  // by their names and contents
    std::map<Path, std::string> m_contents;       // of each assembly below the whole
    std::map<std::string, TDF_Label> m_products;  // by their names and contents
    std::map<Path, TDF_Label> m_assemblies;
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

TopoDS_Shape Filler::take(const Item& item, std::size_t product) {
    const TopoDS_Shape& shape = in(item.shape);
    // The writer of IGES mixes up the names and colours of what stands in several places. That of STEP writes it once,
    // which is only right where it looks the same everywhere. It loses its colours where two products have it.
    if (m_is_iges) return in_place(shape);
    std::ostringstream look;
    look << product << ' ';
    send_look(look, item);
    const TopoDS_Shape itself = shape.Located({});
    if (!m_looks.IsBound(itself)) m_looks.Bind(itself, {{look.str(), itself}});
    TopoDS_Shape& dressed = m_looks(itself)[look.str()];
    if (dressed.IsNull()) dressed = BRepBuilderAPI_Copy(itself, false).Shape();
    return dressed.Located(shape.Location()).Oriented(shape.Orientation());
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

static TopoDS_Compound make_compound(const std::vector<TopoDS_Shape>& shapes) {
    TopoDS_Compound all;
    BRep_Builder().MakeCompound(all);
    for (const TopoDS_Shape& shape : shapes) BRep_Builder().Add(all, shape);
    return all;
}

void Filler::dress_pieces(const TDF_Label& product, const std::vector<TopoDS_Shape>& shapes,
                          std::span<const Item> items) {
    for (std::size_t i = 0; i < shapes.size(); ++i) {
        for (const TopoDS_Shape& piece : pieces(shapes[i]))
            set_name(m_document.shapes->AddSubShape(product, piece), items[i].name);
        set_look(m_document.shapes->AddSubShape(product, shapes[i]), product, shapes[i], items[i]);
    }
}

void Filler::add_product(const Parcel& parcel) {
    std::vector<TopoDS_Shape> shapes;
    for (const Item& item : parcel.items) shapes.push_back(take(item, 0));
    const TDF_Label product = m_document.shapes->AddShape(make_compound(shapes), false);
    set_name(product, parcel.name);
    dress_pieces(product, shapes, parcel.items);
}

// ---- Assemblies ----
constexpr double noise = 1e-9;

// The kernel compares only where places come from.
static bool is_same_place(const gp_Trsf& a, const gp_Trsf& b) {
    bool is_same = true;
    for (int row = 1; row <= 3; ++row)
        for (int column = 1; column <= 4; ++column)
            is_same &= std::abs(a.Value(row, column) - b.Value(row, column)) <= noise;
    return is_same;
}

static gp_Trsf to_kernel(const Frame& place) {
    const auto to_direction = [](Vec3 a) { return gp_Dir(a.x, a.y, a.z); };
    const gp_Pnt origin(place.origin.x, place.origin.y, place.origin.z);
    gp_Trsf transform;
    transform.SetDisplacement(gp_Ax3(), {origin, to_direction(place.z), to_direction(place.x)});
    return transform;
}
static gp_Trsf place_of(const Path& path) { return path.empty() ? gp_Trsf() : to_kernel(path.back().place); }

// As the component's part has it, whose numbers others go by.
static TopLoc_Location seen_from(const Path& path, const gp_Trsf& place) {
    const gp_Trsf there = place_of(path).Inverted() * place;
    return is_same_place(there, {}) ? TopLoc_Location() : TopLoc_Location(there);
}

// The same for what is the same in another place.
static std::string describe(const Item& item, const Path& above) {
    std::ostringstream text;
    text.precision(std::numeric_limits<double>::max_digits10);
    for (std::size_t level = above.size(); level < item.component.size(); ++level)
        text << std::quoted(item.component[level].name) << std::quoted(item.component[level].part);
    const TopoDS_Shape& shape = in(item.shape);
    const gp_Trsf place = seen_from(above, shape.Location().Transformation()).Transformation();
    text << shape.TShape().get() << ' ' << shape.Orientation();
    for (int row = 1; row <= 3; ++row)
        for (int column = 1; column <= 4; ++column)
            text << ' ' << std::round(place.Value(row, column) / noise) + 0.0;  // there are two zeros
    send_look(text, item);
    return text.str();
}

// A part is one product, wherever its components stand, if it looks the same there.
void Filler::add_component(const Path& above, std::span<const Item> items, const std::string& name) {
    const TDF_Label assembly = ask_assembly(above);
    if (assembly.IsNull()) return;
    const Item& first = items.front();
    const auto place_in_part = [&](const Item& item) {
        return seen_from(first.component, in(item.shape).Location().Transformation());
    };
    // A component is called as its part, so that its only body needs a place of its own for its name. One that was
    // moved in its part needs it, too.
    const bool is_alone =
        items.size() == 1 && (first.component.empty() || first.name.empty()) && place_in_part(first).IsIdentity();
    const std::string product_name = is_alone && !first.name.empty() ? first.name : name;
    std::string contents = product_name;
    for (const Item& item : items) contents += describe(item, first.component);
    TopoDS_Shape& part = m_parts[contents];
    const bool is_new = part.IsNull();
    std::vector<TopoDS_Shape> shapes;
    if (is_new) {
        for (const Item& item : items) shapes.push_back(take(item, m_parts.size()).Located(place_in_part(item)));
        part = is_alone ? as_product(shapes.front()) : make_compound(shapes);
    }
    const TopLoc_Location place = seen_from(above, place_of(first.component));
    TDF_Label product;
    XCAFDoc_ShapeTool::GetReferredShape(m_document.shapes->AddComponent(assembly, part.Moved(place)), product);
    if (!is_new) return;
    set_name(product, product_name);
    if (is_alone)
        set_look(product, product, XCAFDoc_ShapeTool::GetShape(product), first);
    else
        dress_pieces(product, shapes, items);
}

// Null for what is there already: like a part, an assembly is one product, wherever it stands.
TDF_Label Filler::ask_assembly(const Path& path) {
    if (const auto known = m_assemblies.find(path); known != m_assemblies.end()) return known->second;
    const Path path_above(path.begin(), path.end() - 1);
    const TDF_Label above = ask_assembly(path_above);
    TDF_Label& assembly = m_assemblies[path];
    if (above.IsNull()) return assembly;
    TDF_Label& product = m_products[path.back().part + m_contents[path]];
    if (product.IsNull()) {
        assembly = product = m_document.shapes->NewShape();
        set_name(product, path.back().part);
    }
    m_document.shapes->AddComponent(above, product, seen_from(path_above, place_of(path)));
    return assembly;
}

void Filler::add_assembly(const Parcel& parcel) {
    const TDF_Label top = m_assemblies[{}] = m_document.shapes->NewShape();
    set_name(top, parcel.name);
    std::set<Path> assemblies{{}};
    for (const Item& item : parcel.items)
        for (Path above = item.component; !above.empty(); assemblies.insert(above)) above.pop_back();
    for (const Item& item : parcel.items)
        for (Path above = item.component; !above.empty(); above.pop_back())
            if (assemblies.contains(above)) m_contents[above] += describe(item, above);
    const std::span<const Item> all = parcel.items;
    for (std::size_t next = 0, end = 0; next < all.size(); next = end) {
        Path path = all[next].component;
        while (end < all.size() && all[end].component == path) ++end;
        const std::string name = path.empty() ? parcel.name : path.back().part;
        if (!assemblies.contains(path)) path.pop_back();  // else it has components beside its own bodies
        add_component(path, all.subspan(next, end - next), name);
    }
    m_document.shapes->UpdateAssemblies();
}

static std::string ask_name(const Item& item) {
    return item.name.empty() && !item.component.empty() ? item.component.back().part : item.name;
}

void Filler::fill(const Parcel& parcel) {
    const bool is_alone = parcel.items.size() == 1, is_named = !ask_name(parcel.items.front()).empty();
    if (is_alone && !is_named) return add_single(parcel.items.front(), parcel.name);
    if (m_is_iges)
        for (const Item& item : parcel.items) add_single(item, ask_name(item));
    else  // the name of a product's only body would be lost
        parcel.is_assembly || is_alone ? add_assembly(parcel) : add_product(parcel);
}

void fill(Document& document, const Parcel& parcel, Format format) { Filler(document, format == iges).fill(parcel); }

}  // namespace QDS::Zelt::Translator
