// The selection blocks that other blocks embed. Until a type is registered, a label with its name stands in its place.
#pragma once
#include "qdutilsint/blocks/block.h"

class BLK_selection_block : public BLK_any_block {
public:
    explicit BLK_selection_block(const char* type);
    void set(int property, bool value);

private:
    bool m_stands_in;
};
