// Units as objects, which a tag can stand for.
#pragma once
#include "corebase/om.h"
#include "numerix/units.h"

namespace QDS::Part::Unit {

class Type final : public OM::TaggedObject {
public:
    std::string GetUserObjectName() const override { return GetName(m_unit); }
    TypeRef GetRef() const { return m_unit; }

private:
    friend Type* AskObject(TypeRef unit);
    TypeRef m_unit;
};

Type* AskObject(TypeRef unit);  // always the same one for a unit; null for an empty reference

// What a part stores the values of a measure in, shows them in, and offers for entry.
TypeRef GetBaseType(tag_t part, MeasureRef measure);
TypeRef GetInfoType(tag_t part, MeasureRef measure);
TypeRef GetDefaultType(tag_t part, MeasureRef measure);

}  // namespace QDS::Part::Unit

double UNIT_convert_value(tag_t from, tag_t to, double value);  // unchanged when one of them is no unit
