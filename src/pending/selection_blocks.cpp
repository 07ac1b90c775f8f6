/*
 * Builds a block of the requested type or, where BLK_ask_type knows no such type, a label saying
 * that it is not available.
 */
#include "src/pending/selection_blocks.h"

#include "qdutilsint/blocks/texts.h"

BLK_selection_block::BLK_selection_block(const char* type)
    : BLK_any_block(BLK_ask_type(BLK_ask_type(type) ? type : BLK_Label::name)), m_stands_in(!BLK_ask_type(type)) {
    if (m_stands_in)
        BLK_set_property(component(), BLK_Label::label.number, BLK_text(std::string(type) + " is not available."));
}

void BLK_selection_block::set(int property, bool value) {
    // Property numbers are meant for the requested type, so a label in its place must not receive
    // them.
    if (!m_stands_in) BLK_set_property(component(), property, value);
}
