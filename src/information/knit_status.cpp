/*
 * Marks the open edges of a sheet body in the graphics and reports how many sheets were left
 * unknitted; a body that is not a sheet draws nothing.
 */
#include "qdutilsint/information/knit_status.h"

#include "modelaid/neighbours.h"
#include "modelaid/px.h"
#include "viewkit/dss_zelt.h"
#include "widgetry/gestures/gt.h"
#include "zelt/face_facts.h"

using namespace QDS;

static void draw_open_edges(tag_t sheet) {
    const auto edges = Zelt::open_edges(PX_ask_seen_shape(sheet));
    pxerr(edges.error.code, "display_knit_status");
    for (const Zelt::Shape& edge : *edges) {
        DSS_TEMP_display_zelt(edge);
        const Zelt::Form form = *Zelt::form(edge);
        // Draws a point at both ends of the edge's parameter range.
        for (const double end : {form.u0, form.u1})
            DSS_TEMP_display_zelt(*Zelt::point(Zelt::evaluate(edge, end)->point));
    }
}

void display_knit_status(tag_t body, int disjoint_sheets) {
    if (ES_solid_is_a_sheet_body(body)) draw_open_edges(body);
    if (disjoint_sheets >= 1) gt112(nledit("%I Sheets Disjoint From Target;(Not Knitted)", disjoint_sheets));
}
