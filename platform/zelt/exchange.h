// STEP and IGES. A program of its own translates them (translator/): its libraries are large, it chatters, and a
// damaged file may crash it or keep it busy for ever. Shapes are in millimetres, and so are the files written.
#pragma once
#include <string_view>

#include "zelt/geometry.h"

namespace QDS::Zelt {

enum Format { step_203, step_214, iges, step_242 };                             // each kind of STEP reads them all
enum ExchangeCode { no_translator = 820003, unreadable_file, untranslatable };  // ERROR_decode() knows them

// The solids, sheets, curves and points of a file. Those of an assembly stand where it has placed them.
Result<std::vector<Shape>> read(Format format, std::string_view contents);
Result<std::string> write(Format format, const std::vector<Shape>& shapes);  // anything but datums

}  // namespace QDS::Zelt
