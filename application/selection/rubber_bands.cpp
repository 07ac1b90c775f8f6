// Shows the rubber bands, along the axes of the displayed part: "hover" moves the pointer, and "view" tells what is
// drawn.
#include "qdutilsint/selection/rubber_bands.h"

#include "application/command.h"
#include "userwords/user.h"
#include "widgetry/gestures/gt_position.h"

// Six numbers are a point and then a direction: both axes start at the origin.
static constexpr double origin[3] = {}, x_axis[6] = {0, 0, 0, 1, 0, 0}, y_axis[6] = {0, 0, 0, 0, 1, 0};

static void from_origin() {
    gts_wcs_line(origin);
    GIT_register_rub_callback(nullptr, gtcb_wcs_line, nullptr);
}

// Each round asks for a kind of band, switches it on and then asks for its end. The band has to be
// set before the position is asked, since it is drawn while the pointer moves.
static void show_rubber_bands() {
    void (*const bands[])() = {[] { gt_line_end(x_axis); }, [] { gt_bisector(x_axis, y_axis); }, from_origin,
                               [] { gt_wcs_rectangle(origin); }};
    // The entries, parted by asterisks, must stay in the order of the bands above, because the
    // answer is used as an index.
    const C_MSG_PTR menu = C_MSG_make_menu("Along X*Along X or Y*Line from Origin*Rectangle from Origin*");
    for (;;) {
        int response;
        gt101(C_MSG_make("Rubber Bands*Choose one"), menu, 0, 0, &response);
        if (response < RESPONSE_GIVEN) return;
        // The first entry answers RESPONSE_GIVEN and so gives index 0. Lower answers have left
        // already.
        bands[response - RESPONSE_GIVEN]();
        const GT_position_s end = gt131(C_MSG_make("Rubber Band*Indicate its end"), 0);
        if (end.response == RESPONSE_GIVEN) UI_print("You indicated " + UI_write_point(end.point) + ".");
        // Only "back" leads to the menu again; a point given, or another answer, ends the command.
        if (end.response != RESPONSE_BACK) return;
    }
}

static const Command command{{.name = "Rubber Bands",
                              .menu = "Tools",
                              .help = "Shows the lines that can follow the pointer.",
                              .obstacle = needs_work_part,
                              .run = show_rubber_bands}};
