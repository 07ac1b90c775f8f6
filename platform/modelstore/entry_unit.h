// Numbers are typed in the unit that a part prefers, which need not be the one that its geometry is in.
#pragma once
#include "modelstore/unit.h"

namespace QDS::Part::Unit {

inline bool PrefersAnotherType(tag_t part, MeasureRef measure) {
    return GetDefaultType(part, measure) != GetBaseType(part, measure);
}
inline double ToEntryUnit(tag_t part, MeasureRef measure, double stored) {
    if (!PrefersAnotherType(part, measure)) return stored;
    return Convert(GetBaseType(part, measure), GetDefaultType(part, measure), stored);
}
// The name of a field that takes numbers in the part's own unit all the same.
inline std::string NameWithOwnUnit(tag_t part, MeasureRef measure, const std::string& name) {
    if (!PrefersAnotherType(part, measure)) return name;
    return name + " (" + GetLocalizedSymbol(GetBaseType(part, measure)) + ")";
}

// While it lives, the part offers this unit for its measure, and stays unchanged. For a dialog that shows formulas
// which were written under another preference. The empty unit changes nothing.
class EntryUnit {
public:
    EntryUnit(tag_t part, TypeRef unit);
    EntryUnit(const EntryUnit&) = delete;
    ~EntryUnit();

    const tag_t part;
    const TypeRef unit;
};

}  // namespace QDS::Part::Unit
