// What smart objects hold, in the space and unit of their part. Points and curves are plain entities (Point3,
// Zelt::Shape); every other value stands in an SO_valued.
#pragma once
#include "modelstore/solid.h"
#include "spacework/so.h"

enum { RM_xform = 214, RM_scalar = 215, RM_axis = 218 };  // beside RM_offset and RM_direction

struct DIRR_value_s {
    QDS::Math::Point3 origin{};          // where it is shown
    QDS::Math::Vector3 vector{0, 0, 1};  // of length 1
    bool operator==(const DIRR_value_s&) const = default;
    void fields(auto& archive) { archive(origin, vector); }
};
struct AXIS_value_s {
    QDS::Math::Point3 point{};
    QDS::Math::Vector3 direction{0, 0, 1};  // of length 1
    bool operator==(const AXIS_value_s&) const = default;
    void fields(auto& archive) { archive(point, direction); }
};

// ---- The classes ----
// A new kind of value is a comparable, storable type, with an SO_describe beside it and a registered SO_valued.
struct SO_description_s {
    RM_kind_s kind;
    const char* word;          // "Scalar"
    QDS::Zelt::Shape shape{};  // by which it is drawn and picked
};
SO_description_s SO_describe(double scalar);
SO_description_s SO_describe(const QDS::Math::Vector3& offset);
SO_description_s SO_describe(const DIRR_value_s& direction);
SO_description_s SO_describe(const AXIS_value_s& axis);
SO_description_s SO_describe(const QDS::Math::Transform& xform);

template <class Value> class SO_valued final : public QDS::RM_entity {
public:
    const char* GetKindName() const override { return SO_describe(GetValue()).word; }
    bool IsAsleep() const override { return false; }
    void TakeValueOf(const RM_entity& other) override { SetValue(dynamic_cast<const SO_valued&>(other).GetValue()); }

    const Value& GetValue() const { return m_value; }
    void SetValue(const Value& value) {
        if (GetType() != RM_no_type && GetValue() == value) return;
        const SO_description_s description = SO_describe(value);
        m_value = value;
        put(description.kind, description.shape);
    }
    static SO_valued* Create(PART_part* part, const Value& value) {
        auto* object = OM_create_object<SO_valued>();
        object->InitDisplayable(part);
        object->SetValue(value);
        return object;
    }

private:
    QDS::OM::Value<Value> m_value{20, "value"};
};
template <class Value> using SO_value_class = QDS::OM::Class<SO_valued<Value>, QDS::RM_entity>;

using SO_scalar = SO_valued<double>;  // a length in the part's unit, or a plain number
using SO_offset = SO_valued<QDS::Math::Vector3>;
using SO_direction = SO_valued<DIRR_value_s>;
using SO_axis = SO_valued<AXIS_value_s>;
using SO_xform = SO_valued<QDS::Math::Transform>;

// ---- Making and setting one, whatever the value. These throw for what the kernel refuses. ----
template <class Value> QDS::RM_entity* SO_make(PART_part* part, const Value& value) {
    return SO_valued<Value>::Create(part, value);
}
QDS::RM_entity* SO_make(PART_part* part, const QDS::Math::Point3& point);
QDS::RM_entity* SO_make(PART_part* part, const QDS::Zelt::Shape& curve_or_datum);

template <class Value> void SO_put(QDS::RM_entity& object, const Value& value) {
    auto* holder = dynamic_cast<SO_valued<Value>*>(&object);
    if (!holder) SO_fail(SO_wrong_parent);
    holder->SetValue(value);
}
void SO_put(QDS::RM_entity& object, const QDS::Math::Point3& point);
void SO_put(QDS::RM_entity& object, const QDS::Zelt::Shape& curve_or_datum);

// ---- Reading ----
// In the space of the object's own part; an occurrence's is that of its assembly. They throw SO_parent_missing or
// SO_wrong_parent. What is out of date answers its last value.
const QDS::RM_entity& SO_ask_entity(tag_t object);                    // of an occurrence, its prototype
template <class Value> const Value& SO_ask_own_value(tag_t object) {  // of an occurrence, its prototype's
    const auto* holder = dynamic_cast<const SO_valued<Value>*>(&SO_ask_entity(object));
    if (!holder) SO_fail(SO_wrong_parent);
    return holder->GetValue();
}
QDS::Zelt::Shape SO_ask_shape(tag_t object);
double SCALAR_ask_double(tag_t scalar);
QDS::Math::Point3 ES_ask_coordinates_of_point(tag_t point);
QDS::Math::Vector3 OFFSET_ask_vector(tag_t offset);
DIRR_value_s DIRR_ask_value(tag_t direction);
AXIS_value_s AXIS_ask_value(tag_t axis);
QDS::Math::Transform XFORM_ask_value(tag_t xform);

// The kernel's answer; throws its error.
template <class T> T SO_checked(QDS::Zelt::Result<T> result) {
    if (!result) SO_fail(result.error.code == QDS::Zelt::unsuitable ? int{SO_wrong_parent} : result.error.code);
    return *std::move(result);
}
