/*
 * Keeps a registry of collectors by object type, and asks those that match a container's type for
 * its contents. The registry is never destroyed, so listeners can still be removed during
 * shutdown.
 */
#include "widgetry/selection/sel_container.h"

#include "corebase/listeners.h"

namespace {
struct Container {
    int type;
    SEL_CON_collect_t collect;
};
}  // namespace
static auto& containers = *new QDS::Listeners<Container>;

int SEL_CON_register_ctx(int type, SEL_CON_collect_t collect) { return containers.add({type, collect}); }
void SEL_CON_unregister_container_ctx(int id) { containers.remove(id); }

std::vector<SEL_selected_object_s> SEL_CON_ask_contents(QDUI_selection_s* selection, tag_t container) {
    const auto accepts = [selection](tag_t object, SEL_selected_object_s* entry) {
        *entry = SEL_make_selected_object(object);
        return SEL_ask_refusal(selection, entry).empty();
    };
    const int type = SEL_make_selected_object(container).type;
    std::vector<SEL_selected_object_s> contents;
    containers.for_each([&](const Container& one) {
        // Only the type is compared, not the subtype. Several collectors may serve one type; their
        // results are joined without removing duplicates.
        if (one.type != type) return;
        const auto found = one.collect(selection, container, accepts);
        contents.insert(contents.end(), found.begin(), found.end());
    });
    return contents;
}
