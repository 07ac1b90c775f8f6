// How a block type is written: a record with its items, and a table of its properties.
//
//   struct Label final : BLK_record<BLK_Label> {
//       BLK_text label = "<Label>";
//       MT_items items() override { return {{MT_LABEL, label.str()}}; }
//       static BLK_properties<Label> properties() { return {{Type::label, "Label", "Presentation", &Label::label}}; }
//   };
//   const BLK_definition<Label> definition;
//
// A record may also override what MT_component_s offers, and property_set.
#pragma once
#include <source_location>

#include "corebase/text.h"
#include "qdutilsint/blocks/blk_init.h"
#include "src/blocks/blk_items.h"
#include "widgetry/dialogs/mt_component_type.h"

// ---- Values on their way through the toolkit ----
void* BLK__answer(const BLK_text& text);
void* BLK__answer(const BLK_texts& texts);
template <class T> constexpr bool BLK__is_copied = std::is_same_v<T, BLK_text> || std::is_same_v<T, BLK_texts>;
template <class T> constexpr bool BLK__may_be_null = std::is_same_v<T, BLK_text> || std::is_pointer_v<T>;

template <class T> T BLK__given(const void* value) {
    if constexpr (std::is_same_v<T, BLK_text>)
        return static_cast<const char*>(value);
    else if constexpr (std::is_same_v<T, BLK_texts>)
        return static_cast<const QDS::MTComp::PropertyValue*>(value)->texts;
    else if constexpr (std::is_pointer_v<T>)
        return static_cast<T>(const_cast<void*>(value));
    else
        return *static_cast<const T*>(value);
}

template <class T> constexpr MT_property_type BLK__property_type(bool has_options) {
    if (std::is_same_v<T, BLK_text>) return MT_prop_text;
    if (std::is_same_v<T, BLK_texts>) return MT_prop_texts;
    if (std::is_same_v<T, BLK_bits>) return MT_prop_bits;
    if (std::is_same_v<T, bool>) return MT_prop_logical;
    if (std::is_same_v<T, double>) return MT_prop_real;
    if (std::is_pointer_v<T>) return MT_prop_pointer;
    return has_options ? MT_prop_choice : MT_prop_integer;
}

// ---- Where a property lives: one of these three ----
template <class Record, class T> struct BLK_place {
    std::function<void*(Record&)> ask;
    std::function<void(Record&, const T&)> set;

    // A field of the record, or a function of it that answers a reference.
    template <class Place>
    requires std::is_same_v<std::invoke_result_t<Place, Record&>, T&> BLK_place(Place place)
        : BLK_place(place, [place](Record& record, const T& value) { std::invoke(place, record) = value; }) {}

    // What asks and what sets. Only texts may be answered by value.
    template <std::invocable<Record&> Ask, std::invocable<Record&, const T&> Set>
    BLK_place(Ask asker, Set setter) : set(setter) {
        ask = [asker](Record& record) -> void* {
            if constexpr (BLK__is_copied<T>)
                return BLK__answer(static_cast<const T&>(std::invoke(asker, record)));
            else
                return static_cast<T*>(&std::invoke(asker, record));
        };
    }

    // A property of an embedded block.
    template <class Type, class Owner>
    BLK_place(BLK_block<Type> Owner::*block, BLK_id<Type, T> id)
        : ask([=](Record& record) { return MT_ask_component_property((record.*block).component(), id.number); }),
          set([=](Record& record, const T& value) { (record.*block).set(id, value); }) {}
};

// ---- The table ----
struct BLK__property {
    MT_component_property_s entry;  // without a name, designers don't see it
    bool may_be_null;
    std::function<void*(MT_component_s&)> ask;
    std::function<void(MT_component_s&, const void*)> set;
};

// {id, name, category, place, options}, or {id, place} for one that designers don't see.
template <class Record> struct BLK_property : BLK__property {
    template <class T>
    BLK_property(BLK_id<typename Record::Type, T> id, const char* name, const char* category,
                 std::type_identity_t<BLK_place<Record, T>> place, const MT_property_option_s* options = nullptr)
        : BLK__property{{id.number, name, category, BLK__property_type<T>(options), 0, options},
                        BLK__may_be_null<T>,
                        [ask = place.ask](MT_component_s& record) { return ask(static_cast<Record&>(record)); },
                        [set = place.set](MT_component_s& record, const void* value) {
                            set(static_cast<Record&>(record), BLK__given<T>(value));
                        }} {}
    template <class T>
    BLK_property(BLK_id<typename Record::Type, T> id, std::type_identity_t<BLK_place<Record, T>> place)
        : BLK_property(id, nullptr, nullptr, place) {}
};
template <class Record> using BLK_properties = std::vector<BLK_property<Record>>;  // in the designer's order

// ---- The record ----
class BLK__record : public MT_component_s {
public:
    void* ask_property(int id) override;
    void set_property(int id, const void* value) override;
    virtual void property_set(int /*id*/) {}  // after each one
};

template <class Declared> struct BLK_record : BLK__record {
    using Type = Declared;
    using Value = typename Type::Value;
    Value* const value;  // the value record

    explicit BLK_record(Value* value = nullptr) : value(value) {}
    template <class V = Value> V& initial_value() { return *value; }
    static bool answer_question(bool flag) { return !flag; }  // the toolkit's; a type may hide it with its own
};

// For the store of a block around others: what was entered in one of them is what that starts with the next time.
template <class Type> void BLK_keep_entry(const BLK_block<Type>& block, BLK_id<Type, typename Type::Value> value) {
    int item = 0;
    DLG_cb_data_s* dialog = MT_ask_component_parent_data(block.component(), &item);
    void* record = MT_ask_component_property(block.component(), value.number);
    if (dialog) mtAskItemValue(dialog, item, static_cast<typename Type::Value*>(record));
}

// ---- The definition: a constant at file level, whose file names the type in failed assertions ----
struct BLK__definition {
    std::source_location where;
    MT_component_functions functions;
    std::vector<BLK__property> (*ask_properties)();  // called at registration, when earlier types have their numbers
};
void BLK__define(const char* name, BLK__definition definition);

// A text object is made empty. Other pointers are only ever lent by an enclosing block.
template <class Value> void* BLK__create_value() {
    if constexpr (std::is_same_v<Value, TEXT_s*>)
        return new Value(TEXT_create_string(""));
    else if constexpr (std::is_void_v<Value> || std::is_pointer_v<Value>)
        return nullptr;
    else
        return new Value{};
}
template <class Value> void BLK__destroy_value([[maybe_unused]] Value* value) {
    if constexpr (std::is_same_v<Value, TEXT_s*>) delete *value;
    if constexpr (std::is_same_v<Value, TEXT_s*> || !(std::is_void_v<Value> || std::is_pointer_v<Value>)) delete value;
}

template <class Record> struct BLK_definition {
    explicit BLK_definition(std::source_location where = std::source_location::current()) {
        MT_component_functions functions = MT_make_component_functions<Record>();
        functions.insert(functions.end(), {{MT_fn_question, Record::answer_question},
                                           {MT_fn_create_data, BLK__create_value<typename Record::Value>},
                                           {MT_fn_destroy_data, BLK__destroy_value<typename Record::Value>}});
        BLK__define(Record::Type::name, {where, functions, ask_properties});
    }

private:
    static std::vector<BLK__property> ask_properties() {
        if constexpr (requires { Record::properties; }) {
            const BLK_properties<Record> properties = Record::properties();
            return {properties.begin(), properties.end()};
        } else {
            return {};
        }
    }
};
