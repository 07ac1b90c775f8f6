#include "src/palettes/drops.h"

#include <map>
#include <sstream>

#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "qdutilsint/palettes/palette_file.h"
#include "qdutilsint/palettes/palette_module.h"
#include "src/palettes/entry.h"
#include "src/palettes/entry_class.h"
#include "src/palettes/file_names.h"
#include "src/palettes/loading.h"
#include "src/palettes/module.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/palettes/ddm.h"
#include "widgetry/selection/sel_filter.h"

using Window = PAL__window_info_s;
constexpr char mime_type[] = "application/x-qd-palette";

// ---- Addresses of entries ----
std::string PAL__ask_entry_url(const Window* window, const XERCES_DOM_node* entry) {
    const std::string& palette = PAL__is_dynamic_address(window->url) ? window->cached_filename : window->url;
    return (PAL__is_web_address(palette) ? "" : "file:///") + palette + "#" + pvtbl_qdxml::ask_attribute(entry, "id");
}

namespace {
struct Dropped {
    Window* window = nullptr;
    XERCES_DOM_node* entry = nullptr;                 // null: nothing that can be used
    const PAL__entry_class_s* entry_class = nullptr;  // null: it has no data, which is told when it is dropped
};
}  // namespace

static Dropped find_dropped(const std::string& url) {
    for (const std::string& text : {url, PAL__without_escapes(url)}) {  // a file may really have a "%20" in its name
        Window* window = PAL__find_window_by_entry_url(text);
        if (!window || !window->ctx) continue;
        XERCES_DOM_node* entry = PAL_ask_entry(window->ctx.get(), text.substr(text.rfind('#') + 1).c_str());
        if (!entry) continue;
        const PAL__entry_class_s* entry_class = PAL__ask_entry_class(PAL__class_of(entry));
        if (!PAL_ask_entry_object_data(entry) || (entry_class && PAL__is_entry_usable(window, entry)))
            return {window, entry, entry_class};
    }
    return {};
}

// Palettes that aren't open are read for the drop alone.
static std::string guess_mime_type(const std::string& url) {
    const std::string text = PAL__without_escapes(url);
    if (PAL__find_window_by_entry_url(url) || PAL__find_window_by_entry_url(text)) return mime_type;
    const std::string address = PAL__ask_address_in_url(text.substr(0, text.rfind('#')));
    return !address.empty() && PAL__open_external_palette(address) ? mime_type : "";
}

// ---- What an entry may fall on ----
namespace {
struct Kind {
    std::vector<std::string_view> filters;
    bool is_body = false;
};
}  // namespace
static const std::map<std::string, Kind>& ask_kinds() {
    static const std::map<std::string, Kind> kinds{
        {"PlanarFace", {{"ORVANE_FE_PLANAR_FACE"}}},
        {"CylindricalFace", {{"ORVANE_FE_CYLINDRICAL_FACE"}}},
        {"ConicalFace", {{"ORVANE_FE_CONICAL_FACE"}}},
        {"ToroidalFace", {{"ORVANE_FE_TOROIDAL_FACE"}}},
        {"SphericalFace", {{"ORVANE_FE_SPHERICAL_FACE"}}},
        {"Face", {{"ORVANE_FE_FACE_ALL"}}},
        {"LinearEdge", {{"ORVANE_FE_LINEAR_EDGE"}}},
        {"CircularEdge", {{"ORVANE_FE_CIRCULAR_EDGE"}}},
        {"DatumPlane", {{"ORVANE_FE_DATUM_PLANE"}}},
        {"DatumAxis", {{"ORVANE_FE_DATUM_AXIS"}}},
        {"CSYS", {{"ORVANE_FE_COORDINATE_SYSTEM"}}},
        {"Point", {{"ORVANE_FE_POINT"}}},
        {"Line", {{"ORVANE_FE_LINE"}}},
        {"Component", {{"ORVANE_FE_COMPONENT"}}},
        {"Circle", {{"ORVANE_FE_CIRCLE"}}},
        {"Spline", {{"ORVANE_FE_SPLINE", "ORVANE_FE_POLYLINE"}}},
        {"Port", {{"ORVANE_FE_ROUTE_PORT"}}},
        {"ExactBody", {{"ORVANE_FE_BODY_ALL"}, true}},
        {"FacetBodies", {{"ORVANE_FE_FACET_MODEL_NORMAL"}, true}},
        {"ExactPSMBodies", {{"ORVANE_FE_BODY_ALL", "ORVANE_FE_FACET_SHEET_BODY", "ORVANE_FE_FACET_SOLID_BODY"}, true}},
        {"AllBodies",
         {{"ORVANE_FE_BODY_ALL", "ORVANE_FE_FACET_MODEL_NORMAL", "ORVANE_FE_FACET_SHEET_BODY",
           "ORVANE_FE_FACET_SOLID_BODY"},
          true}},
        {"FacesBodies",
         {{"ORVANE_FE_BODY_ALL", "ORVANE_FE_FACE_ALL", "ORVANE_FE_FACET_MODEL_NORMAL", "ORVANE_FE_FACET_SHEET_BODY",
           "ORVANE_FE_FACET_SOLID_BODY", "ORVANE_FE_FACET_FACE"},
          true}}};
    return kinds;
}

static void enable(SEL_filter_s* filter, const Kind& kind) {
    for (const std::string_view name : kind.filters) SEL_enable_named_filter(filter, name);
}

static std::string ask_body_prompt() {
    return QDS::System::L10N::Localize("pal_dnd", "dropPrompt", "Drop on Body",
                                       "Gateway:Render->Visualization->DropMaterial -> Prompt Label on status Bar")
        .to_locale();
}

// As the entry's references say. A filter without any kind takes everything.
static void set_default_filter(const XERCES_DOM_node* entry, SEL_filter_s* filter) {
    SEL_clear_filter(filter);
    const XERCES_DOM_node* references = PAL_ask_entry_references(entry);
    if (!references) {
        enable(filter, {{"ORVANE_FE_PLANAR_FACE", "ORVANE_FE_DATUM_PLANE"}});
        return mtPromptArea(nat110("Drop on face or datum plane"));
    }
    const XERCES_DOM_node* reference = PAL_ask_subnode(references, "GeometricReference");
    std::string prompt = nat110("Drop palette entry anywhere on graphics window");
    std::istringstream names(pvtbl_qdxml::ask_attribute(reference, "selection"));
    bool is_any = false;
    for (std::string name; names >> name;) {
        const auto kind = ask_kinds().find(name);
        if (kind == ask_kinds().end()) continue;
        enable(filter, kind->second);
        if (!std::exchange(is_any, true)) prompt.clear();
        if (kind->second.is_body) prompt = ask_body_prompt();
    }
    const std::string description = pvtbl_qdxml::ask_attribute(reference, "description");
    mtPromptArea(description.empty() ? prompt : description);
}

// ---- Receiving ----
static DDM_droptype_t set_filter(const std::string&, const std::string& url, SEL_filter_s* filter) {
    const Dropped dropped = find_dropped(url);
    if (!dropped.entry) return DDM_no_drop;
    if (!dropped.entry_class) return DDM_drop;
    if (const auto ask = dropped.entry_class->drop_filter) return DDM_droptype_t(ask(dropped.entry, filter, nullptr));
    if (!dropped.entry_class->handler) return DDM_no_drop;
    set_default_filter(dropped.entry, filter);
    return DDM_drop;
}

static DDM_droptype_t check(const std::string&, const std::string& url, const SEL_selected_object_s& target) {
    const Dropped dropped = find_dropped(url);
    if (!dropped.entry) return DDM_no_drop;
    if (!dropped.entry_class) return DDM_drop;
    const double point[]{target.point.x, target.point.y, target.point.z};
    if (const auto ask = dropped.entry_class->drop_check)
        return DDM_droptype_t(ask(dropped.entry, target.tag, point, nullptr));
    return dropped.entry_class->handler ? DDM_drop : DDM_no_drop;
}

static DDM_droptype_t drop(const std::string& text, const std::string& url, const SEL_selected_object_s& target) {
    const Dropped dropped = find_dropped(url);
    if (!dropped.entry) return DDM_no_drop;
    const auto use = [&](XERCES_DOM_node* data) -> int {
        double point[]{target.point.x, target.point.y, target.point.z};
        const auto& [window, entry, entry_class] = dropped;
        if (entry_class->drop) return entry_class->drop(entry, target.tag, point, nullptr);
        return entry_class->handler &&
               entry_class->handler->Callback2(data, target.tag, point, CONTEXT_ask_work_part());
    };
    return DDM_droptype_t(PAL__use_entry(dropped.window, dropped.entry, text, use));
}

static DDM_droptype_t check_on_canvas(const std::string&, const std::string& url) {
    const Dropped dropped = find_dropped(url);
    const bool has_handler = !dropped.entry_class || dropped.entry_class->handler;
    return dropped.entry && has_handler ? DDM_drop : DDM_no_drop;
}
static DDM_droptype_t drop_on_canvas(const std::string& text, const std::string& url) {
    const Dropped dropped = find_dropped(url);
    if (!check_on_canvas(text, url)) return DDM_no_drop;
    const auto use = [&](XERCES_DOM_node* data) {
        double point[3]{};
        return dropped.entry_class->handler->Callback2(data, NULL_TAG, point, NULL_TAG);
    };
    return DDM_droptype_t(PAL__use_entry(dropped.window, dropped.entry, text, use));
}

void PAL_initialize_dnd() {
    DDM_register_guess_mime_type(guess_mime_type);
    DDM_GW_register_url_drop_handler(mime_type, {set_filter, check, drop});
    DDM_CW_register_url_drop_handler(mime_type, {check_on_canvas, drop_on_canvas});
}
