/*
 * Writes facts about splines, spline faces and section lines as labelled lines. The shapes come
 * from PX_ask_seen_shape; where no spline facts can be had from them, nothing is written.
 */
#include "toolshelf/geometry_info.h"

#include "corebase/l10n.h"
#include "modelaid/px.h"
#include "sheetwork/sx.h"
#include "toolshelf/listwin.h"
#include "zelt/face_facts.h"

using namespace QDS;

// The suffix tells the two directions of a face apart, as in "Degree - U"; a curve has none.
static void list(const Zelt::Spline& spline, const std::string& suffix = "") {
    base_ListWin_OutputInteger(nat110("Degree") + suffix, spline.degree);
    base_ListWin_OutputInteger(nat110("Number of Poles") + suffix, spline.poles);
    base_ListWin_OutputInteger(nat110("Number of Segments") + suffix, spline.segments);
    base_ListWin_OutputString(nat110("Rational") + suffix, nat110(spline.rational ? "Yes" : "No"));
    base_ListWin_OutputString(nat110("Periodic") + suffix, nat110(spline.periodic ? "Yes" : "No"));
}

void INFO_spline(tag_t curve) {
    if (const auto spline = Zelt::spline_facts(PX_ask_seen_shape(curve))) list(*spline);
}
void INFO_bsurf(tag_t face) {
    const auto splines = Zelt::spline_face_facts(PX_ask_seen_shape(face));
    if (!splines) return;
    // The first set of facts is for U and the second for V; both come together or not at all.
    list(splines->at(0), " - U");
    list(splines->at(1), " - V");
}

void INFO_section_line(tag_t curve) {
    // A curve without a section line still gets its line, saying "None".
    const tag_t line = SX_ask_line_of_curve(curve);
    base_ListWin_OutputString("Section Line", line ? OM_ask_user_name(line) : nat110("None"));
}
