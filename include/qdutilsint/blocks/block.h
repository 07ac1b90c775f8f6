// Blocks: the pieces that dialogs are made of. The other headers of this folder list the types and their properties.
//
//   BLK_block<BLK_Integer> copies;
//   copies.set(BLK_Integer::label, "Copies");
//   copies.set(BLK_Integer::minimum, 1);
//   int count = 0;
//   const auto take = [&](auto* d, auto*) { return mtAskItemValue(d, MT_find_item(d, copies.component()), &count); };
//   if (mtDialogExtended("", "Pattern", {copies.item(), {MT_OK_CB, take}}) == MT_OK) …
//
// A block's value record holds the value that it starts with. What the user enters lives in the dialog: the callbacks
// of the block's item are told it, and mtAskItemValue gives it.
#pragma once
#include <span>
#include <type_traits>

#include "qdutilsint/export.h"
#include "widgetry/dialogs/mt.h"

// Once, before the first block is made; a Session does it. Dimensions need DLOG_register_ui_component too.
QDUTILSINT_EXPORT void BLK_register_components();

// ---- Types ----
struct BLK_type_s {
    const char* name;
    const char* class_id;      // for MT_ask_component_type
    const char* designer_key;  // without the prefix that all share
    const char* display_name;  // in generated code
    int kind;                  // of the item whose value the block stands for
    const char* description;
    const char* bitmap;  // in the designer's palette
};
QDUTILSINT_EXPORT std::span<const BLK_type_s> BLK_ask_types();  // in the order of their registration
QDUTILSINT_EXPORT MT_TYPE BLK_ask_type(std::string_view name);  // 0 when it isn't registered

// ---- The values of properties: bool, int, enumerations, double, pointers, and these ----
class BLK_text {  // may be unset, which is empty too
public:
    BLK_text() = default;
    BLK_text(const char* text) : m_text(text ? text : ""), m_set(text) {}
    BLK_text(std::string text) : m_text(std::move(text)), m_set(true) {}
    const std::string& str() const { return m_text; }
    const char* c_str() const { return m_set ? m_text.c_str() : nullptr; }
    bool empty() const { return m_text.empty(); }
    friend bool operator==(const BLK_text&, const BLK_text&) = default;

private:
    std::string m_text;
    bool m_set = false;
};
using BLK_texts = std::vector<std::string>;
using BLK_bits = unsigned;

template <class Type, class T> struct BLK_id {  // of a property of that type of block, whose value is a T
    int number;
};
template <class Type> struct BLK_type {  // what the declarations of the types derive from
    template <class T> using Id = BLK_id<Type, T>;
    using Value = void;  // its value record, unless it names one
};

// What MT_ask_component_property has answered, as a value; a copy made for the caller is freed.
template <class T> T BLK_take_property(void* answer) { return answer ? *static_cast<T*>(answer) : T{}; }
template <> QDUTILSINT_EXPORT BLK_text BLK_take_property<BLK_text>(void* answer);
template <> QDUTILSINT_EXPORT BLK_texts BLK_take_property<BLK_texts>(void* answer);

template <class T> void BLK_set_property(MT_component_s* block, int id, const T& value) {
    if constexpr (std::is_pointer_v<T>)
        MT_set_component_property(block, id, value);
    else
        MT_set_component_property(block, id, &value);
}
QDUTILSINT_EXPORT void BLK_set_property(MT_component_s* block, int id, const BLK_text& value);
QDUTILSINT_EXPORT void BLK_set_property(MT_component_s* block, int id, const BLK_texts& value);

// ---- Owners. A block must outlive the dialogs that show it, and stands in one at a time ----
class QDUTILSINT_EXPORT BLK_any_block {
public:
    explicit BLK_any_block(MT_TYPE type);          // with a value record of its own
    BLK_any_block(MT_TYPE type, MT_data_t value);  // on the caller's, which must outlive it
    BLK_any_block(const BLK_any_block&) = delete;
    ~BLK_any_block();

    MT_component_s* component() const { return m_component; }
    template <class... Parts> MT_item_s item(Parts... callbacks_and_attributes) const {
        return {MT_COMPONENT, "", m_component, callbacks_and_attributes...};
    }

private:
    MT_TYPE m_type;
    void* m_own_value = nullptr;
    MT_component_s* m_component;
};

template <class Type> class BLK_block : public BLK_any_block {
public:
    BLK_block() : BLK_any_block(BLK_ask_type(Type::name)) {}
    BLK_block(MT_TYPE type, typename Type::Value* value)
        : BLK_any_block(type, static_cast<void*>(value)) {}  // for a component that is no block
    explicit BLK_block(typename Type::Value* value)
        : BLK_any_block(BLK_ask_type(Type::name), static_cast<void*>(value)) {}

    template <class T> T ask(BLK_id<Type, T> id) const {
        return BLK_take_property<T>(MT_ask_component_property(component(), id.number));
    }
    template <class T> void set(BLK_id<Type, T> id, const std::type_identity_t<T>& value) {
        BLK_set_property(component(), id.number, value);
    }
};
