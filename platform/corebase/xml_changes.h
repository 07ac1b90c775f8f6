// What somebody has changed in his copy of an XML element, put into the element as others have left it meanwhile.
#pragma once
#include "corebase/xml.h"

namespace pvtbl_qdxml {

// `before` is the element as he saw it first, `after` as he wants it. Children are the same by their name and "id", or
// else by their order. Where both have changed one value, his counts; where both have added a child under one id, his
// gets another. What one has deleted and the other changed stays.
void carry_changes(const XERCES_DOM_node* before, const XERCES_DOM_node* after, XERCES_DOM_node* present);

}  // namespace pvtbl_qdxml
