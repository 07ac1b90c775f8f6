// STEP and IGES. A program of its own translates them (translator/): its libraries are large, it chatters, and a
// damaged file may crash it or keep it busy for ever. Shapes are in millimetres, and so are the files written.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string_view>

#include "zelt/geometry.h"

namespace QDS::Zelt {

enum Format { step_203, step_214, iges, step_242 };  // each kind of STEP reads them all
enum ExchangeCode {
    no_translator = 820003,
    unreadable_file,
    untranslatable,
    incomplete_file,
    interrupted,
    unfaithful
};  // ERROR_decode() knows them

using Colour = Vec3;  // red, green and blue, from 0 to 1

struct Component {     // of an assembly that is written
    std::string name;  // as none beside it has
    std::string part{};
    Frame place{};  // in the whole
    bool operator==(const Component& other) const { return name == other.name; }
    auto operator<=>(const Component& other) const { return name <=> other.name; }
};

struct Item {  // a solid, sheet, curve or point
    Shape shape;
    std::string name{};  // empty where it has none of its own
    std::optional<Colour> colour{};
    std::map<int, Colour> faces{};       // those with a colour of their own, by number_faces()
    std::vector<Component> component{};  // for writing: the one that has it, after those above from the top on
};

// What a file holds. Bodies of an assembly stand where it has placed them, and loose faces that meet are one sheet.
// Where it refers to what it lacks, the geometry is incomplete; the gaps have a line for each such place.
Result<std::vector<Item>> read(Format format, std::string_view contents, std::vector<std::string>* gaps = nullptr);
// Anything but datums, as one product of that name; or as an assembly, in which each component is a product, whose
// items follow each other. IGES has no products. Refused where the file would be read as something else.
Result<std::string> write(Format format, const std::string& name, const std::vector<Item>& items,
                          bool is_assembly = false);

// Told each second for how long one of these has been waiting for the translator. Ctrl-C at the terminal ends that.
void tell_while_translating(std::function<void(int seconds)> tell);

// As adopt() counts them, from 1; 0 for what is no face of the body.
Result<std::vector<int>> number_faces(const Shape& body, const std::vector<Shape>& faces);

}  // namespace QDS::Zelt
