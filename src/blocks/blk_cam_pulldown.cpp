// The lock before a value, whose menu makes that local or inherited.
#include "qdutilsint/blocks/manufacturing.h"
#include "src/blocks/blk_definition.h"
#include "widgetry/menus/dyn_pop.h"

namespace {

// Shows a lock as a button whose popup menu offers Local and Inherited. The choice lives in the
// bool behind value, while shown_local remembers which bitmap the button has. A choice from the
// menu writes the value, changes the bitmap and then tells the listeners.
const char* bitmap_of(bool local) { return local ? "unlocked_sc.bmp" : "lock_sc.bmp"; }

struct CamPulldown final : BLK_record<BLK_CamPulldown> {
    BLK_text tooltip;
    // Can differ from *value, since set_value changes only what is shown; refresh brings it back
    // to the value.
    bool shown_local;

    explicit CamPulldown(Value* value) : BLK_record(value), shown_local(*value) {}
    static BLK_properties<CamPulldown> properties() { return {{Type::tooltip, &CamPulldown::tooltip}}; }

    MT_items items() override {
        return {{MT_PULLDOWN, tooltip.str(), BLK_bitmap(bitmap_of(shown_local)), BLK_no_margin(),
                 MT_on(MT_ACTIVATED, [this](auto*, auto*) { open_menu(); })}};
    }
    void refresh() override { show(*value); }
    void set_value(const MT_data_t& from) override {
        if (bool local; MT_write(&local, MT_read(from))) show(local);
    }
    void show(bool local) {
        // Recorded even without a dialog, so that items() starts with the right bitmap later.
        shown_local = local;
        if (dialog()) MT_change_pixmap(dialog(), 0, bitmap_of(local));
    }

    void open_menu() {
        DYN_POP_manager_list_s* menu = DYN_POP_init_list();
        // The ids are the negated flags, 0 for Local and 1 for Inherited. Each callback captures
        // its own copy of the flag, as it runs after the loop has ended.
        for (const bool local : {true, false})
            DYN_POP_add_item(menu, {.flags = local == *value ? DYN_POP_checked : DYN_POP_unchecked,
                                    .id = !local,
                                    .label = local ? "Local" : "Inherited",
                                    .bitmap = bitmap_of(local),
                                    .callback = [this, local](int) { choose(local); }});
        MT_show_popup_menu(menu);
    }
    void choose(bool local) {
        *value = local;
        show(local);
        const QDUI_value_cb_s told{.kind = MT_TOGGLE, .integer = local};
        // Comes last, because listeners such as lock_changed of the manufacturing numbers read the
        // flag through their own variable and need the new state.
        MT_dispatch_component_callback(this, MT_CHANGED, &told);
    }
};
const BLK_definition<CamPulldown> definition;

}  // namespace
