#include "occtree/cset.h"

static auto& current = *new std::set<tag_t>;

void OCC_add_to_current_cset(tag_t component) { current.insert(component); }
const std::set<tag_t>& OCC_ask_current_cset() { return current; }
