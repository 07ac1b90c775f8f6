// The document in which the kernel keeps names and colours beside the shapes.
#pragma once
#include <Quantity_Color.hxx>
#include <TDataStd_Name.hxx>
#include <TDocStd_Document.hxx>
#include <XCAFDoc_ColorTool.hxx>
#include <XCAFDoc_DocumentTool.hxx>
#include <XCAFDoc_ShapeTool.hxx>
#include <functional>

#include "protocol.h"

namespace QDS::Zelt::Translator {

struct Document {
    Document() {
        XCAFDoc_ShapeTool::SetAutoNaming(false);  // "SOLID" and the like are no names
        XCAFDoc_DocumentTool::Set(document->Main(), false);
        shapes = XCAFDoc_DocumentTool::ShapeTool(document->Main());
        colours = XCAFDoc_DocumentTool::ColorTool(document->Main());
    }
    Handle(TDocStd_Document) document = new TDocStd_Document("BinXCAF");
    Handle(XCAFDoc_ShapeTool) shapes;
    Handle(XCAFDoc_ColorTool) colours;
    NCollection_DataMap<TopoDS_Shape, std::string, TopTools_ShapeMapHasher> names;  // of what is no product
    bool is_own = false;                                                            // written by this system
};

std::string to_utf8(const TCollection_ExtendedString& text);

void trust_borders(Format format);  // of faces, where the kernel would change them while it reads

std::vector<Item> list_items(Document& document, bool sews);
void change_shapes(std::vector<Item>& items, const std::function<TopoDS_Shape(const TopoDS_Shape& all)>& change);
void replace_offsets(std::vector<Item>& items);  // curves and surfaces that the writers leave out without a word
void drop_inner_edges(std::vector<Item>& items);
void drop_tiny_edges(std::vector<Item>& items);
void fill(Document& document, const Parcel& parcel, Format format);

}  // namespace QDS::Zelt::Translator
