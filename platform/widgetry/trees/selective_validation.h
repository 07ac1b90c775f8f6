// Whether only the selected nodes of a tree are to print their test data; qdtl.h has the switch for their cells.
#pragma once

namespace QDS {
void GetSelectiveNodeValidation(bool* validate);
void SetSelectiveNodeValidation(bool validate);
}  // namespace QDS
