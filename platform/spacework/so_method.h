// Methods of smart objects. One is a record of its parents and settings, which computes a value of so_values.h:
//
//   struct POINT_between_points_parms {
//       tag_t point1, point2, fraction;
//       Point3 compute() const;                                            // throws when it can't: SO_fail
//       void fields(auto& archive) { archive(point1, point2, fraction); }  // every tag in here is a parent
//   };
//   static const SO_method<POINT_between_points_parms> method{"POINT_between_points_parms"};  // in its source file
//
//   error = SO_create(part, POINT_between_points_parms{a, b, half}, SO_after_modeling, &point);
//   if (const auto between = SO_ask_parms<POINT_between_points_parms>(point)) highlight(between->point1);
//
// A parent may be any object, also an occurrence or one of another part, or null where the method does without.
// compute() runs only when all the others are there and up to date, and depends on nothing else: not on the context.
#pragma once
#include <any>
#include <functional>
#include <iterator>
#include <optional>

#include "spacework/so_values.h"

// Visits the tags among a record's fields.
struct SO_tag_visitor {
    std::function<void(tag_t&)> visit;

    template <class... Fields> void operator()(Fields&... fields) { (look_into(fields), ...); }
    template <class... Fields> void added(Fields&... fields) { (look_into(fields), ...); }
    template <class Field> void look_into(Field& field) {
        if constexpr (std::is_same_v<Field, tag_t>)
            visit(field);
        else if constexpr (requires { field.fields(*this); })
            field.fields(*this);
        else if constexpr (requires { std::begin(field); })
            for (auto& element : field) look_into(element);
    }
};

// A method as it is stored with its object. Only the update cycle and the functions below need it.
class SO_parms : public PART_member {
public:
    static SO_parms* Of(tag_t object);  // null for a fixed one
    QDS::RM_entity* GetObject() const { return m_object; }
    std::vector<Object*> GetParents() const { return m_parents.get(); }  // by PART_refer; null where deleted
    SO_update_option_t GetUpdateOption() const { return m_update_option; }
    int GetError() const { return m_error; }

    void Attach(QDS::RM_entity* object);
    void SetUpdateOption(SO_update_option_t option) { m_update_option = option; }
    // With others in place of its parents, in any part; attached to nothing yet.
    using Replacement = std::function<tag_t(tag_t parent)>;
    virtual SO_parms* CopyWith(PART_part* part, const Replacement& in_place_of) const = 0;
    // With successors of those parents that are gone; null unless all of these have one.
    virtual SO_parms* Restore(const Replacement& successor_of) const = 0;
    void Evaluate();          // the object gets its value, or is out of date
    virtual void Follow() {}  // keeps what it has to know of its parents as they are now
    // What its value would be now, with nothing changed; throws as its method does.
    virtual std::any Compute() const = 0;

    bool is_kept_for_itself() const override { return false; }

protected:
    void Init(PART_part* part, SO_update_option_t option, const std::vector<Object*>& parents);

private:
    virtual void compute_into(QDS::RM_entity& object) const = 0;
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced, int* action) override;
    void cascade_destroy() override;
    void loaded() override;

    QDS::OM::Ref<QDS::RM_entity> m_object{1, "smart_object"};
    QDS::OM::RefArray<Object> m_parents{2, "smart_parents"};
    QDS::OM::Value<SO_update_option_t> m_update_option{3, "update_option", SO_after_modeling};
    QDS::OM::Value<int> m_error{4, "error"};
};

// For the templates.
void SO_check_parent(tag_t parent);                         // throws unless it is null, or there and up to date
QDS::OM::Object* SO_refer(PART_part* part, tag_t& parent);  // turns the tag into what the part stores for it
void SO_resolve(tag_t& parent);                             // the way back; null when it is missing
int SO_try(const std::function<void()>& action);            // 0, or the code of what it throws

// While a motion is played, components stand elsewhere without an update. What a smart object would be there; of any
// other, and at any other time, nothing.
std::any SO_compute_in_motion(tag_t object);
template <class Value> Value SO_ask_value_now(tag_t object) {  // of an occurrence, its prototype's
    const std::any moved = SO_compute_in_motion(object);
    const auto* value = std::any_cast<Value>(&moved);
    return value ? *value : SO_ask_own_value<Value>(object);
}

// What has lost parents gets their successors, where all of them have one. The next update computes it.
void SO_restore(tag_t part, const SO_parms::Replacement& successor_of);

template <class Method> class SO_parms_of final : public SO_parms {
public:
    static SO_parms_of* Create(PART_part* part, Method method, SO_update_option_t option) {
        std::vector<Object*> parents;
        SO_tag_visitor{[&](tag_t& parent) {
            if (parent) parents.push_back(SO_refer(part, parent));
        }}(method);
        auto* parms = OM_create_object<SO_parms_of>();
        parms->Init(part, option, parents);
        parms->m_method = std::move(method);
        return parms;
    }
    Method GetMethod() const {
        Method method = m_method;
        SO_tag_visitor{SO_resolve}(method);
        return method;
    }
    SO_parms* CopyWith(PART_part* part, const Replacement& in_place_of) const override {
        Method method = GetMethod();
        if constexpr (requires { method.renumber(in_place_of); }) method.renumber(in_place_of);
        SO_tag_visitor{[&](tag_t& parent) { parent = in_place_of(parent); }}(method);
        return Create(part, std::move(method), GetUpdateOption());
    }
    SO_parms* Restore(const Replacement& successor_of) const override {
        Method method = m_method;
        bool is_complete = true;
        SO_tag_visitor{[&](tag_t& parent) {
            if (!parent || TAG_ask_pointer_of_tag(parent)) return;
            parent = successor_of(parent);
            is_complete &= parent != NULL_TAG;
        }}(method);
        return is_complete ? Create(GetPart(), std::move(method), GetUpdateOption()) : nullptr;
    }
    void Follow() override {
        Method method = m_method;
        if constexpr (requires { method.follow(method); })
            if (method.follow(GetMethod())) m_method = std::move(method);
    }
    std::any Compute() const override { return GetMethod().compute(); }

private:
    void compute_into(QDS::RM_entity& object) const override { SO_put(object, GetMethod().compute()); }
    QDS::OM::Value<Method> m_method{10, "method"};
};

template <class Method> struct SO_method : QDS::OM::Class<SO_parms_of<Method>, SO_parms> {
    explicit SO_method(const char* name) : QDS::OM::Class<SO_parms_of<Method>, SO_parms>(name, "QDS::SO", 1) {}
};

// These make an internal object. 0, or an error code, with the tag null and nothing made.
template <class Value> [[nodiscard]] int SO_create_fixed(tag_t part, const Value& value, tag_t* object) {
    *object = NULL_TAG;
    auto* owner = TAG_ask<PART_part>(part);
    if (!owner) return SO_wrong_parent;
    return SO_try([&] {
        QDS::RM_entity* entity = SO_make(owner, value);
        entity->SetInternal(true);
        *object = entity->tag();
    });
}
template <class Method>
[[nodiscard]] int SO_create(tag_t part, Method method, SO_update_option_t option, tag_t* object) {
    *object = NULL_TAG;
    return SO_try([&] {
        SO_tag_visitor{SO_check_parent}(method);
        if (const int error = SO_create_fixed(part, method.compute(), object)) SO_fail(error);
        SO_parms_of<Method>::Create(TAG_ask<PART_part>(part), method, option)->Attach(TAG_ask<QDS::RM_entity>(*object));
    });
}

// The object's method, if it is of that kind. A parent that is missing is null in it.
template <class Method> std::optional<Method> SO_ask_parms(tag_t object) {
    const auto* parms = dynamic_cast<const SO_parms_of<Method>*>(SO_parms::Of(object));
    return parms ? std::optional(parms->GetMethod()) : std::nullopt;
}
