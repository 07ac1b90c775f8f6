#include "modelstore/unit.h"

#include <cstdlib>
#include <map>

#include "modelstore/entry_unit.h"
#include "modelstore/part.h"
#include "modelstore/unit_table.h"

namespace QDS::Part::Unit {

// Undo leaves them as they are: somebody may hold their tags since.
static const OM::Class<Type, OM::TaggedObject> type_class{"QDS::Part::Unit::Type", "QDS::UNIT", 1, OM::window};

Type* AskObject(TypeRef unit) {
    static auto& objects = *new std::map<const TypeData*, Type*>;
    if (!unit.IsValid()) return nullptr;
    Type*& object = objects[&unit.data()];
    if (!object) {
        object = OM_create_object<Type>();
        object->m_unit = unit;
    }
    return object;
}

static System system_of(tag_t part) { return static_cast<System>(PART_ask_units(part)); }
TypeRef GetBaseType(tag_t part, MeasureRef measure) { return GetBaseType(system_of(part), measure); }
TypeRef GetInfoType(tag_t part, MeasureRef measure) {
    const TypeRef chosen = GetInfoTypeOverride(part, measure);
    return chosen.IsValid() ? chosen : GetSystemInfoType(part, measure);
}

static std::vector<const EntryUnit*> entry_units;  // the latest first
EntryUnit::EntryUnit(tag_t part, TypeRef unit) : part(part), unit(unit) {
    entry_units.insert(entry_units.begin(), this);
}
EntryUnit::~EntryUnit() { std::erase(entry_units, this); }

TypeRef GetDefaultType(tag_t part, MeasureRef measure) {
    for (const EntryUnit* entry : entry_units)
        if (entry->part == part && entry->unit.IsValid() && GetMeasure(entry->unit) == measure) return entry->unit;
    const TypeRef chosen = GetDefaultTypeOverride(part, measure);
    return chosen.IsValid() ? chosen : GetSystemDefaultType(part, measure);
}

bool IsUsualType(TypeRef unit) {
    const auto offers = [unit](tag_t part) {
        return !part || GetLocalizedSymbol(GetDefaultType(part, GetMeasure(unit))) == GetLocalizedSymbol(unit);
    };
    return !unit.IsValid() || (offers(CONTEXT_ask_work_part()) && offers(CONTEXT_ask_root_part()));
}
std::string GetSymbolOfPower(TypeRef unit, int power) {
    std::string symbol(GetLocalizedSymbol(unit));
    if (power < 0) symbol = "1/" + symbol;
    if (std::abs(power) > 1) symbol += "^" + std::to_string(std::abs(power));
    return symbol;
}
std::string NameWithUnit(const std::string& name, TypeRef unit) {
    return IsUsualType(unit) ? name : name + " (" + GetLocalizedSymbol(unit) + ")";
}

}  // namespace QDS::Part::Unit

double UNIT_convert_value(tag_t from, tag_t to, double value) {
    using QDS::Part::Unit::Type;
    const Type *old_unit = TAG_ask<Type>(from), *unit = TAG_ask<Type>(to);
    return old_unit && unit ? QDS::Part::Unit::Convert(old_unit->GetRef(), unit->GetRef(), value) : value;
}
