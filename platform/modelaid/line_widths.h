// Line widths: the nine of a part, the three of old parts, and the numbers that other libraries have for them.
#pragma once
#include <climits>
#include <string>

#include "modelstore/displayable.h"

constexpr int RM_width_no_change = -1, RM_width_default = INT_MAX;
enum RM_legacy_width_e { RM_legacy_normal, RM_legacy_thick, RM_legacy_thin };

constexpr bool RM_is_legacy_width(int width) { return width >= RM_legacy_normal && width <= RM_legacy_thin; }
constexpr bool RM_is_width(int width) {
    return RM_is_legacy_width(width) || (width >= RM_thinnest && width <= RM_thickest);
}

namespace QDS::Part {

// All parts have the same table, whichever object is named. What is not of the kind to be mapped stays as it is.
namespace LineWidthTable {
std::string GetLineWidthName(int width);  // "0.25 mm"; of one of the nine
int MapLegacyToNewLineWidth(const OM::Object* object, int width);
int MapNewToLegacyLineWidth(const OM::Object* object, int width);

constexpr int default_view_width = 0;
constexpr int MapPartWidthToViewWidth(int width) { return width + 1; }
constexpr int MapViewWidthToPartWidth(int width) { return width - 1; }
}  // namespace LineWidthTable

class ILineWidthTranslator {
public:
    virtual ~ILineWidthTranslator() = default;
    // False: it has no such width. The option tells widths from "no change" and "default".
    virtual bool TranslateToNativeWidth(int width, int* native, int* option) const = 0;
    virtual int TranslateToPartObjectWidth(int native) const = 0;
};
enum { LineWidthOption_no_change, LineWidthOption_default, LineWidthOption_width };

// Counts from 1, and has 0 for the default.
class CountingLineWidthTranslator : public ILineWidthTranslator {
public:
    bool TranslateToNativeWidth(int width, int* native, int* option) const override;
    int TranslateToPartObjectWidth(int native) const override;
};
using VdeLineWidthTranslator = CountingLineWidthTranslator;
using EdgeLineWidthTranslator = CountingLineWidthTranslator;

}  // namespace QDS::Part

namespace QDS::Annot {
using AnnotLineWidthTranslator = Part::CountingLineWidthTranslator;
}
