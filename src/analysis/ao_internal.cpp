/*
 * Sets the default colours and fonts of the section analysis and registers a listener that, after
 * each change to another root part, carries the show-through state over and loads that part's
 * analysis data.
 */
#include "qdutilsint/analysis/ao_internal.h"

#include "modelstore/context.h"
#include "modelstore/unmodified.h"
#include "prefstore/pman.h"
#include "shapeaid/show_through.h"
#include "shapeops/obj_mod.h"
#include "widgetry/menus/mb.h"

namespace QDS::ModlAO {

namespace {
class AOContextEventListener final : public Part::Context::IContextEventListener {
    void OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) override {
        const tag_t part = event->GetNew().root_part;
        // A change that leaves no root part is skipped, as there is nothing to load from.
        if (!event->IsRootPartChangeEvent() || !event->IsPostNotificationEvent() || !part) return;
        const bool shows_through = AO_ask_show_through_state();
        AO_set_show_through_state(shows_through);  // dialogs change it for single kinds
        MB_main_set_toggle_state(AO_show_through_button, shows_through);
        // It needs a name: it then lasts until the function returns, and so spans the load below.
        const PART_unmodified unmodified(part);
        OBJ_PREFS_init_ao_data_from_part(part);
    }
    const char* GetContextEventListenerName() override { return "AO context event listener in ao_internal.c"; }
};
}  // namespace

}  // namespace QDS::ModlAO

void AO_init_internal() {
    constexpr int listener_level = 2;
    // Static, because it is registered by its address and must outlive this function.
    static QDS::ModlAO::AOContextEventListener listener;
    OBJ_PREFS_customer_default_ao_colors_fonts();
    AddContextEventListener(&listener, listener_level);
    PMAN_add_visibility_cb("QD_Model_Section_Analysis_Show_Base_Curve", [] { return false; });
}
