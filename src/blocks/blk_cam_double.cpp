// A real number that may be inherited.
#include "corebase/error.h"
#include "src/blocks/blk_cam_number.h"

namespace {

struct CamDouble final : BLK_cam_number_record<BLK_CamDouble, BLK_Double> {
    using BLK_cam_number_record::BLK_cam_number_record;
    static BLK_properties<CamDouble> properties() { return number_properties<CamDouble>(); }

    // Adds only a line to the log, with the state after the change. The base's version must still
    // be called, since this one replaces it and does nothing to the field itself.
    void lock_changed() override {
        ERROR_lprintf("pulldown_changed_cb: use_local_value = %d => setting text to be %s\n", local,
                      local ? "editable" : "read only");
        BLK_cam_number_record::lock_changed();
    }
};
const BLK_definition<CamDouble> definition;

}  // namespace
