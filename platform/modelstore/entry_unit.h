// Numbers are typed in the unit that a part prefers, which need not be the one that its geometry is in.
#pragma once
#include "modelstore/context.h"
#include "modelstore/unit.h"

namespace QDS::Part::Unit {

inline bool PrefersAnotherType(tag_t part, MeasureRef measure) {
    return GetDefaultType(part, measure) != GetBaseType(part, measure);
}
inline double ToEntryUnit(tag_t part, MeasureRef measure, double stored) {
    if (!PrefersAnotherType(part, measure)) return stored;
    return Convert(GetBaseType(part, measure), GetDefaultType(part, measure), stored);
}
// The unit of a number that the user types about the space of `part`. Its expression is made in the work part, so only
// that one's preference counts.
inline TypeRef GetTypedType(tag_t part, MeasureRef measure) {
    const tag_t work_part = CONTEXT_ask_work_part();
    return PrefersAnotherType(work_part, measure) ? GetDefaultType(work_part, measure) : GetBaseType(part, measure);
}
inline double ToTypedUnit(tag_t part, MeasureRef measure, double stored) {
    const TypeRef own = GetBaseType(part, measure), typed = GetTypedType(part, measure);
    return own.IsValid() && typed.IsValid() ? Convert(own, typed, stored) : stored;
}
// Does the user take a bare number for one in this unit? So it is what both the displayed part and the work part offer.
bool IsUsualType(TypeRef unit);
// Of a number that has this power of the unit: "1/in" for a curvature.
std::string GetSymbolOfPower(TypeRef unit, int power);
// The name of a field that takes numbers in this unit, "Depth (in)" where that isn't usual.
std::string NameWithUnit(const std::string& name, TypeRef unit);
inline std::string NameWithOwnUnit(tag_t part, MeasureRef measure, const std::string& name) {
    return NameWithUnit(name, GetBaseType(part, measure));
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
