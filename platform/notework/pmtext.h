// What a drafting application knows about the parametric texts of annotations, and this one only asks. It holds for the
// session.
#pragma once
#include "corebase/archive.h"

struct PMTEXT_facts_s {
    int texts = 0;               // that show the object's value
    bool is_text_value = false;  // a scalar that is itself part of such a text
};
PMTEXT_facts_s& PMTEXT_facts(tag_t object);  // to set them
const PMTEXT_facts_s& PMTEXT_ask_facts(tag_t object);
