// orvane-translator DIRECTION FORMAT, each a number, translates the file that is its standard input. It ends with
// 0 when it has written all of the result. What isn't STEP or IGES is a parcel: the name of the whole, what the file
// lacks, a line for each item, and their shapes as one compound in the kernel's binary form.
#pragma once
#include <BRep_Builder.hxx>
#include <BinTools.hxx>
#include <TopoDS_Compound.hxx>
#include <TopoDS_Iterator.hxx>
#include <iomanip>
#include <istream>
#include <limits>

#include "zelt/exchange.h"
#include "zelt/kernel.h"

namespace QDS::Zelt::Translator {

enum Direction { reading, writing };  // the foreign format
constexpr int output_descriptor = 3;  // the standard output is full of the kernel's chatter

struct Parcel {
    std::string name;
    std::vector<Item> items;
    bool is_assembly = false;
    std::vector<std::string> gaps{};  // in the file that it was read from, a line for each
};

inline std::ostream& operator<<(std::ostream& to, const Vec3& a) {  // also a colour
    return to << ' ' << a.x << ' ' << a.y << ' ' << a.z;
}
inline std::istream& operator>>(std::istream& from, Vec3& a) { return from >> a.x >> a.y >> a.z; }

inline void send_look(std::ostream& to, const Item& item) {
    to << std::quoted(item.name) << ' ' << item.colour.has_value();
    if (item.colour) to << *item.colour;
    to << ' ' << item.faces.size();
    for (const auto& [face, colour] : item.faces) to << ' ' << face << colour;
    to << '\n';
}

inline void send(std::ostream& to, const Parcel& parcel) {
    TopoDS_Compound all;
    BRep_Builder().MakeCompound(all);
    to << std::quoted(parcel.name) << ' ' << parcel.is_assembly << ' ' << parcel.items.size() << '\n';
    to << parcel.gaps.size() << '\n';
    for (const std::string& gap : parcel.gaps) to << std::quoted(gap) << '\n';
    for (const Item& item : parcel.items) {
        send_look(to, item);
        const std::streamsize usual = to.precision(std::numeric_limits<double>::max_digits10);
        to << item.component.size();
        for (const auto& [name, part, place] : item.component)
            to << ' ' << std::quoted(name) << std::quoted(part) << place.origin << place.x << place.y << place.z;
        to << '\n';
        to.precision(usual);
        BRep_Builder().Add(all, in(item.shape));
    }
    BinTools::Write(all, to);
}

inline Parcel receive(std::istream& from) {
    Parcel parcel;
    std::size_t count = 0, gaps = 0;
    from >> std::quoted(parcel.name) >> parcel.is_assembly >> count >> gaps;
    for (std::string gap; parcel.gaps.size() < gaps && from >> std::quoted(gap);) parcel.gaps.push_back(gap);
    for (Item item; parcel.items.size() < count && from >> std::quoted(item.name); item = {}) {
        bool has_colour = false;
        from >> has_colour;
        if (has_colour) from >> item.colour.emplace();
        std::size_t faces = 0;
        for (from >> faces; item.faces.size() < faces && from;) {
            int face = 0;
            from >> face;
            from >> item.faces[face];
        }
        std::size_t depth = 0;
        from >> depth;
        while (item.component.size() < depth && from) {
            auto& [name, part, place] = item.component.emplace_back();
            from >> std::quoted(name) >> std::quoted(part) >> place.origin >> place.x >> place.y >> place.z;
        }
        parcel.items.push_back(item);
    }
    from.ignore();
    TopoDS_Shape all;
    BinTools::Read(all, from);
    TopoDS_Iterator shape(all);
    for (Item& item : parcel.items) {
        item.shape = wrap(shape.Value());
        shape.Next();
    }
    return parcel;
}

}  // namespace QDS::Zelt::Translator
