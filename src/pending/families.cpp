#include "src/pending/families.h"

#include "src/pending/pending.h"
#include "widgetry/message.h"

void UI_PART_fam_report_establish_error(int error, tag_t, int) {
    pending();
    if (error) mtErrorDialog("Part Families", {ERROR_decode(error)});  // the least that the user must know
}
