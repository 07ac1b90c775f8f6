#include "zelt/bytes.h"

#include <BRepBndLib.hxx>
#include <BRep_Builder.hxx>
#include <BinTools.hxx>
#include <Bnd_Box.hxx>
#include <TopoDS_Iterator.hxx>
#include <set>
#include <sstream>

#include "zelt/kernel.h"
#include "zelt/rehearsal.h"

namespace QDS::Zelt {

Result<std::string> to_bytes(const std::vector<Shape>& shapes) {
    if (shapes.empty()) return {};
    return guarded([&] {
        TopoDS_Compound all;
        const BRep_Builder builder;
        builder.MakeCompound(all);
        for (const Shape& shape : shapes) builder.Add(all, in(shape));
        std::ostringstream bytes;
        BinTools::Write(all, bytes, false, false, BinTools_FormatVersion_VERSION_3);  // without meshes
        return std::move(bytes).str();
    });
}

static TopoDS_Shape read_compound(const std::string& bytes) {
    std::istringstream stream(bytes);
    stream.exceptions(std::ios::failbit | std::ios::badbit);  // else the kernel reads on for ever
    TopoDS_Shape all;
    BinTools::Read(all, stream);
    if (all.IsNull()) throw Failure{unsuitable, "There are no shapes."};
    return all;
}

// The kernel reads any number as an orientation, and later looks it up in tables; and it lets anything hold anything.
static bool is_well_formed(const TopoDS_Shape& shape, std::set<const void*>& seen) {
    if (shape.IsNull() || static_cast<unsigned>(shape.Orientation()) > TopAbs_EXTERNAL) return false;
    if (!seen.insert(shape.TShape().get()).second) return true;
    for (TopoDS_Iterator next(shape, false, false); next.More(); next.Next()) {
        if (!is_well_formed(next.Value(), seen)) return false;
        if (shape.ShapeType() != TopAbs_COMPOUND && next.Value().ShapeType() <= shape.ShapeType()) return false;
    }
    return true;
}

static bool is_harmless(const std::string& bytes) {
    constexpr std::size_t megabyte = 1 << 20, least_seconds = 5, least_memory = 1024 * megabyte, growth = 50;
    const auto read = [&] {
        const TopoDS_Shape all = read_compound(bytes);
        if (std::set<const void*> seen; !is_well_formed(all, seen)) return false;
        Bnd_Box box;
        BRepBndLib::Add(all, box);
        return true;
    };
    return goes_well(read, least_seconds + bytes.size() / megabyte, least_memory + growth * bytes.size());
}

Result<std::vector<Shape>> from_bytes(const std::string& bytes) {
    if (bytes.empty()) return {};
    if (!is_harmless(bytes)) return {{}, {unsuitable, "The shapes cannot be read."}};
    return guarded([&] {
        std::vector<Shape> shapes;
        const TopoDS_Shape all = read_compound(bytes);
        for (TopoDS_Iterator next(all); next.More(); next.Next()) shapes.push_back(wrap(next.Value()));
        return shapes;
    });
}

}  // namespace QDS::Zelt
