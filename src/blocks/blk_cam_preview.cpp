// A preview in the words of manufacturing.
#include "qdutilsint/blocks/buttons.h"
#include "qdutilsint/blocks/manufacturing.h"
#include "src/blocks/blk_definition.h"

namespace {

// Wraps the general preview block and gives its result button another label and bitmap. The
// wrapped block is the only item, and the one property is forwarded to it, so this record keeps no
// copy of the flag.
struct CamPreview final : BLK_record<BLK_CamPreview> {
    BLK_block<BLK_Preview> preview;

    CamPreview() {
        preview.set(BLK_Preview::show_result_label, "Display");
        preview.set(BLK_Preview::show_result_bitmap, "flashlight");
    }
    static BLK_properties<CamPreview> properties() {
        return {{Type::dynamic_preview,
                 "Dynamic Preview",
                 "Presentation",
                 {&CamPreview::preview, BLK_Preview::dynamic_preview}}};
    }

    MT_items items() override { return {preview.item(BLK_fill())}; }
};
const BLK_definition<CamPreview> definition;

}  // namespace
