// Measures outlive what they measure. Where that was cut and is pasted again, they go on with it.
#include "clipkit/clipboard.h"
#include "gaugework/measure.h"
#include "spacework/so_method.h"

static void measure_again(const CLIP_return_s& back) {
    for (SCALAR_so* scalar : OM_ask_referrers<SCALAR_so>(TAG_ask_pointer_of_tag(back.part), "part")) {
        if (!MEASURE_is_out_of_date(scalar->tag()) && !MEASURE_is_incomplete(scalar->tag())) continue;
        SCALAR_definition_s definition = scalar->GetDefinition();
        SO_tag_visitor{[&](tag_t& used) {
            if (const tag_t successor = back.successor_of(used)) used = successor;
        }}(definition);
        std::ignore = MEASURE_redefine(scalar, std::move(definition));  // refused while it lacks more than that
    }
}
[[maybe_unused]] static const int listens = CLIP_when_returned().add(measure_again);
