// Names of faces and edges that follow them through the kernel's modelling history.
#pragma once
#include <BRepBuilderAPI_MakeShape.hxx>

#include "kernel.h"

namespace QDS::Zelt {

// Of faces, and of edges that aren't only where faces meet: those stay, also between two halves of a face.
using Names = NCollection_DataMap<TopoDS_Shape, std::string, TopTools_ShapeMapHasher>;

Names names_of(const Body& body);
void name(Names& names, const TopoDS_Shape& face, const std::string& id);  // where faces merge, the oldest name stays
bool is_older(const std::string& id, const std::string& other);
void follow(BRepBuilderAPI_MakeShape& maker, const Body& body, Names& names);
Body named(const TopoDS_Shape& shape, const Names& names, const std::string& unnamed = "");

}  // namespace QDS::Zelt
