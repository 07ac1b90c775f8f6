#include "application/window/graphics.h"

#include "userwords/user.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"

// The finest lines would only hide the others.
void list_graphics() {
    for (const tag_t object : DSS_HILT_ask_highlighted()) UI_print("  highlighted " + OM_ask_user_name(object));
    DISP_OBJ_make_display_current();
    static const char* const kinds[] = {"line", "arrow", "marker", "text", "area", "pipe"};
    constexpr int fine = 2;
    for (const DSS_primitive_s& one : DSS_ask_picture()) {
        if (one.kind == DSS_primitive_s::line && one.style.width == fine) continue;
        if (one.view && one.view != DSS_VIEW_ask_work_view()) continue;
        std::string text = kinds[one.kind];
        if (!one.label.empty()) text += " \"" + one.label + "\"";
        for (const QDS::Math::Point3& point : one.points) text += " " + UI_write_point(point);
        UI_print("  " + text);
    }
}

static void list_highlighted(const UI_dialogs&, const UI_words&) {
    for (const tag_t object : SEL_ask_superhilited()) UI_print("  " + OM_ask_user_name(object));
}

static const UI_verb highlighted_verb{{.name = "highlighted",
                                       .help = "Lists what lights up because you point at it elsewhere.",
                                       .run = list_highlighted}};
