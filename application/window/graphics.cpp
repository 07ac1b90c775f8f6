// What the graphics window shows, as text.
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_prim.h"
#include "widgetry/user.h"

// What dialogs show of the model and have drawn beside it. The finest lines would only hide the others.
static void list_graphics(const UI_dialogs&, const UI_words&) {
    for (const tag_t object : DSS_HILT_ask_highlighted()) UI_print("  highlighted " + OM_ask_user_name(object));
    static const char* const kinds[] = {"line", "arrow", "marker", "text", "area"};
    constexpr int fine = 2;
    for (const DSS_primitive_s& one : DSS_ask_picture()) {
        if (one.kind == DSS_primitive_s::line && one.style.width == fine) continue;
        std::string text = kinds[one.kind];
        if (!one.label.empty()) text += " \"" + one.label + "\"";
        for (const QDS::Math::Point3& point : one.points) text += " " + UI_write_point(point);
        UI_print("  " + text);
    }
}

static void list_highlighted(const UI_dialogs&, const UI_words&) {
    for (const tag_t object : SEL_ask_superhilited()) UI_print("  " + OM_ask_user_name(object));
}

static const UI_verb view_verb{
    {.name = "view", .help = "Lists what dialogs have drawn beside the model.", .run = list_graphics}};
static const UI_verb highlighted_verb{{.name = "highlighted",
                                       .help = "Lists what lights up because you point at it elsewhere.",
                                       .run = list_highlighted}};
