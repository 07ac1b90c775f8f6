/*
 * Finds block types by name, carries texts into and out of the properties of components, and holds
 * the component behind a block. Answers taken from a component are owned by the taker, who turns
 * them into values and frees them. Values to be set stay with the caller. A block creates its
 * component when it is made and destroys it at its end, together with the data if it made them
 * itself.
 */
#include <algorithm>
#include <memory>

#include "corebase/sm.h"
#include "qdutilsint/blocks/block.h"
#include "widgetry/dialogs/mt_property.h"

MT_TYPE BLK_ask_type(std::string_view name) {
    const std::span<const BLK_type_s> types = BLK_ask_types();
    const auto found = std::ranges::find_if(types, [name](const BLK_type_s& type) { return type.name == name; });
    // Zero stands for a name that no type has.
    return found == types.end() ? 0 : MT_ask_component_type(found->class_id);
}

template <> BLK_text BLK_take_property<BLK_text>(void* answer) {
    // Frees the answer on leaving, after the text has been made from it.
    const std::unique_ptr<void, decltype(&SM_free)> copy(answer, SM_free);
    return static_cast<const char*>(answer);
}
template <> BLK_texts BLK_take_property<BLK_texts>(void* answer) {
    const std::unique_ptr<QDS::MTComp::PropertyValue, decltype(&MT_delete_comp_prop)> list(
        static_cast<QDS::MTComp::PropertyValue*>(answer), MT_delete_comp_prop);
    // The texts are moved out before the list is deleted; a null answer gives no texts.
    return list ? std::move(list->texts) : BLK_texts();
}

void BLK_set_property(MT_component_s* block, int id, const BLK_text& value) {
    MT_set_component_property(block, id, value.c_str());
}
void BLK_set_property(MT_component_s* block, int id, const BLK_texts& value) {
    const QDS::MTComp::PropertyValue list{value};
    MT_set_component_property(block, id, &list);
}

BLK_any_block::BLK_any_block(MT_TYPE type)
    : m_type(type), m_own_value(MT_create_component_data(type)), m_component(MT_create_component(type, m_own_value)) {}
// Data passed in stay with the caller: they are not put in m_own_value, which is what the
// destructor destroys.
BLK_any_block::BLK_any_block(MT_TYPE type, MT_data_t value)
    : m_type(type), m_component(MT_create_component(type, value)) {}
BLK_any_block::~BLK_any_block() {
    // The component goes first, as it was created with the data destroyed next.
    MT_destroy_component(m_component);
    MT_destroy_component_data(m_type, m_own_value);
}
