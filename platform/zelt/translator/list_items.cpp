// From the kernel's document to items.
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib.hxx>
#include <Bnd_Box.hxx>
#include <TDF_LabelSequence.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Solid.hxx>
#include <algorithm>

#include "document.h"

namespace QDS::Zelt::Translator {

namespace {

struct Style {
    std::string name;
    std::optional<Colour> colour;
};
using Styles = NCollection_DataMap<TopoDS_Shape, Style, TopTools_ShapeMapHasher>;

class Collector {
public:
    Collector(Document& document, bool sews) : m_document(document), m_sews(sews) {}
    void add_root(const TDF_Label& label);
    std::vector<Item> finish();

private:
    void add(const TDF_Label& label, const TopLoc_Location& place, const Style& above);
    Style ask_style(const TDF_Label& label, const Style& above) const;
    void add_simple(const TDF_Label& label, const TopLoc_Location& place, const Style& style);
    void sew();

    Document& m_document;
    const bool m_sews;
    std::vector<Item> m_items;
    std::vector<std::pair<TopoDS_Shape, Style>> m_loose_faces;
};

}  // namespace

std::string to_utf8(const TCollection_ExtendedString& text) {
    std::string bytes(text.LengthOfCString(), '\0');
    Standard_PCharacter start = bytes.data();
    text.ToUTF8CString(start);
    return bytes;
}

Style Collector::ask_style(const TDF_Label& label, const Style& above) const {
    Style style = above;
    if (Handle(TDataStd_Name) name; label.FindAttribute(TDataStd_Name::GetID(), name) && name->Get().Length())
        style.name = to_utf8(name->Get());
    for (const auto type : {XCAFDoc_ColorCurv, XCAFDoc_ColorGen, XCAFDoc_ColorSurf})  // the last one counts
        if (Quantity_Color colour; m_document.colours->GetColor(label, type, colour)) {
            Colour& found = style.colour.emplace();
            colour.Values(found.x, found.y, found.z, Quantity_TOC_sRGB);
        }
    return style;
}

void Collector::add(const TDF_Label& label, const TopLoc_Location& place, const Style& above) {
    const Style style = ask_style(label, above);
    if (TDF_Label referred; XCAFDoc_ShapeTool::GetReferredShape(label, referred))
        return add(referred, place * XCAFDoc_ShapeTool::GetLocation(label), style);
    if (!XCAFDoc_ShapeTool::IsAssembly(label)) return add_simple(label, place, style);
    TDF_LabelSequence components;
    XCAFDoc_ShapeTool::GetComponents(label, components);
    for (const TDF_Label& component : components) add(component, place, style);
}

static bool is_same(Colour a, Colour b) { return dot(a - b, a - b) == 0; }

// One of several that bears the name of the whole has none of its own.
void Collector::add_root(const TDF_Label& label) {
    const std::size_t before = m_items.size();
    add(label, {}, {});
    if (m_items.size() == before + 1) return;
    const std::string whole = ask_style(label, {}).name;
    for (std::size_t i = before; i < m_items.size(); ++i)
        if (m_items[i].name == whole) m_items[i].name.clear();
}

// Many systems colour each face, and none the body.
static void settle_colours(Item& item, std::size_t number_of_faces) {
    if (!item.colour && item.faces.size() == number_of_faces && number_of_faces) {
        const auto count = [&](const auto& entry) {
            return std::ranges::count_if(item.faces,
                                         [&](const auto& other) { return is_same(other.second, entry.second); });
        };
        item.colour = std::ranges::max_element(item.faces, {}, count)->second;
    }
    std::erase_if(item.faces, [&](const auto& face) { return item.colour && is_same(face.second, *item.colour); });
}

static Item make_item(const TopoDS_Shape& shape, const Style& above, const Styles& styles) {
    const Style* own = styles.Seek(shape);
    Item item{wrap(shape), own && !own->name.empty() ? own->name : above.name,
              own && own->colour ? own->colour : above.colour};
    const std::vector<TopoDS_Shape> faces = parts(shape, TopAbs_FACE);
    for (std::size_t i = 0; i < faces.size(); ++i)
        if (const Style* style = styles.Seek(faces[i]); style && style->colour)
            item.faces[static_cast<int>(i) + 1] = *style->colour;
    settle_colours(item, faces.size());
    return item;
}

void Collector::add_simple(const TDF_Label& label, const TopLoc_Location& place, const Style& style) {
    constexpr std::pair<TopAbs_ShapeEnum, TopAbs_ShapeEnum> outside_of[] = {{TopAbs_SOLID, TopAbs_SHAPE},
                                                                            {TopAbs_SHELL, TopAbs_SOLID},
                                                                            {TopAbs_FACE, TopAbs_SHELL},
                                                                            {TopAbs_EDGE, TopAbs_FACE},
                                                                            {TopAbs_VERTEX, TopAbs_EDGE}};
    Styles styles;
    TDF_LabelSequence pieces;
    XCAFDoc_ShapeTool::GetSubShapes(label, pieces);
    for (const TDF_Label& piece : pieces) styles.Bind(XCAFDoc_ShapeTool::GetShape(piece), ask_style(piece, {}));
    const TopoDS_Shape whole = XCAFDoc_ShapeTool::GetShape(label);
    const std::size_t before = m_items.size();
    for (const auto& [type, outside] : outside_of)
        for (TopExp_Explorer found(whole, type, outside); found.More(); found.Next()) {
            Item item = make_item(found.Current(), style, styles);
            if (const std::string* name = m_document.names.Seek(found.Current().Located({}))) item.name = *name;
            const TopoDS_Shape placed = found.Current().Moved(place);
            item.shape = wrap(placed);
            if (type == TopAbs_FACE && m_sews)
                m_loose_faces.push_back({placed, {item.name, item.colour}});
            else
                m_items.push_back(item);
        }
    if (m_document.is_own) return;
    // Elsewhere solids are called "NONE" or "PartBody", products after what they are.
    const std::string product = ask_style(label, {}).name;
    if (m_items.size() == before + 1 && !product.empty()) m_items.back().name = product;
}

// ---- Surface models ----
static TopoDS_Shape closed(const TopoDS_Shape& shell) {
    if (!BRep_Tool::IsClosed(shell)) return shell;
    TopoDS_Solid solid;
    BRep_Builder().MakeSolid(solid);
    BRep_Builder().Add(solid, shell);
    return BRepLib::OrientClosedSolid(solid) ? TopoDS_Shape(solid) : shell;
}

void Collector::sew() {
    constexpr double least_gap = 1e-6, share_of_size = 2e-5;
    Bnd_Box bounds;
    for (const auto& [face, style] : m_loose_faces) BRepBndLib::Add(face, bounds);
    const double size = bounds.IsVoid() ? 0 : std::sqrt(bounds.SquareExtent());
    BRepBuilderAPI_Sewing sewing(std::max(least_gap, share_of_size * size));
    for (const auto& [face, style] : m_loose_faces) sewing.Add(face);
    sewing.Perform();
    Styles styles;
    for (const auto& [face, style] : m_loose_faces) styles.Bind(sewing.Modified(face), style);
    const auto add_sewn = [&](const TopoDS_Shape& sheet) {
        Item item = make_item(sheet, {}, styles);
        const std::vector<TopoDS_Shape> faces = parts(sheet, TopAbs_FACE);
        const auto name_of = [&](const TopoDS_Shape& face) {
            return styles.IsBound(face) ? styles(face).name : std::string();
        };
        const std::string name = name_of(faces.front());
        if (std::ranges::all_of(faces, [&](const TopoDS_Shape& face) { return name_of(face) == name; }))
            item.name = name;
        m_items.push_back(item);
    };
    for (TopExp_Explorer shell(sewing.SewedShape(), TopAbs_SHELL); shell.More(); shell.Next())
        add_sewn(closed(shell.Current()));
    for (TopExp_Explorer face(sewing.SewedShape(), TopAbs_FACE, TopAbs_SHELL); face.More(); face.Next())
        add_sewn(face.Current());
}

std::vector<Item> Collector::finish() {
    if (!m_loose_faces.empty()) sew();
    return m_items;
}

std::vector<Item> list_items(Document& document, bool sews) {
    Collector collector(document, sews);
    TDF_LabelSequence roots;
    document.shapes->GetFreeShapes(roots);
    for (const TDF_Label& root : roots) collector.add_root(root);
    return collector.finish();
}

}  // namespace QDS::Zelt::Translator
