/*
 * Draws overlay lines as temporary graphics under a label of their own, by which OGP_erase finds
 * them again.
 */
#include "viewkit/ogp.h"

#include "viewkit/dss_temp.h"
#include "viewkit/dss_view.h"

static int ask_label() {
    static const int label = DSS_TEMP_new_label();
    return label;
}

void OGP_polyline(int vseq, const std::vector<QDS::Math::Point3>& points) {
    const DSS_TEMP_label label(ask_label());
    DSS_TEMP_display_polyline(points);
    // The polyline just added is the last in the picture, so nothing may be drawn in between.
    DSS_ask_picture().back().view = DISPLAY_ask_tag_of_active_vseq(vseq);
}
void OGP_erase() { DSS_TEMP_delete_by_label(ask_label()); }
