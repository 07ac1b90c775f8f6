#include <cstdlib>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/libraries.h"
#include "corebase/xml.h"
#include "handoff/interop.h"
#include "handoff/partners.h"
#include "modelstore/udobj.h"
#include "qdutilsint/interop/option_handlers.h"
#include "scriptrec/part.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/datasets.h"

namespace QDS::Tooling {
namespace {

namespace xml = pvtbl_qdxml;
constexpr char option[] = "-wxpcm_parameters";

// ---- The request ----
struct InputXMLData {
    std::string analysis_folder, part_folder;  // each ends in a delimiter
    std::string geometry_path;                 // the part, as a file
    QDMGR_part_id_s item;                      // the part, in managed mode
    std::string startup_mode;
    Math::Point3 start{0, 0, 0}, end{0, 0, 1};  // of the direction in which the tool is pulled
};

bool is_named(const XERCES_DOM_node* node, std::string_view name) { return !STR_compare_i(xml::ask_name(node), name); }

Math::Point3 read_point(const XERCES_DOM_node* node) {
    const auto number = [&](const char* name) { return std::strtod(xml::ask_attribute(node, name), nullptr); };
    return {number("X"), number("Y"), number("Z")};
}

void read_text(const XERCES_DOM_node* element, const std::string& text, InputXMLData& data) {
    if (is_named(element, "StartupMode")) data.startup_mode = text;
    if (is_named(element, "WexaItemId")) data.item.number = text;
    if (is_named(element, "WexaItemRevision")) data.item.revision = text;
    if (is_named(element, "Path")) data.geometry_path = text;
    if (is_named(element, "DefaultPartFileFolder") && !text.empty()) data.part_folder = CFI_append_delimiter(text);
    if (!is_named(element, "AnalysisDataPath")) return;
    if (const std::string folder = CFI_split_filespec(text).directory; !folder.empty())
        data.analysis_folder = CFI_append_delimiter(folder);
}

// Elements count wherever they stand, the last of a name most. No recursion, since the file says how deep it goes.
InputXMLData read_request(const XERCES_DOM_node* root) {
    struct Place {
        const XERCES_DOM_node *parent, *node;
    };
    InputXMLData data;
    std::vector<Place> waiting{{root, xml::ask_first_child(root)}};
    while (!waiting.empty()) {
        const auto [parent, node] = waiting.back();
        waiting.pop_back();
        if (!node) continue;
        if (xml::ask_type(node) == xml::text) read_text(parent, xml::ask_value(node), data);
        if (is_named(node, "StartPoint")) data.start = read_point(node);
        if (is_named(node, "EndPoint")) data.end = read_point(node);
        waiting.push_back({parent, xml::ask_next_sibling(node)});
        waiting.push_back({node, xml::ask_first_child(node)});
    }
    return data;
}

// ---- Its part ----
std::string find_managed_part(const QDMGR_part_id_s& item) {  // empty: none
    std::string file, name;
    if (!QDMGR_ask_datasets(item, "DOXA_specification", "QDMASTER").empty())
        file = QDMGR_encode_part_filename(item, "", "");
    else if (const auto models = QDMGR_ask_datasets(item, "Rendering", "DirectModel"); !models.empty())
        file = QDMGR_encode_part_filename(item, "multi-CAD", models.front());
    return QDMGR_convert_name_to_cli(file, &name) ? "" : name;
}

tag_t open_part(const InputXMLData& data) {
    const std::string file = RTENV_ask_qdmanager_active() ? find_managed_part(data.item) : data.geometry_path;
    if (file.empty()) {
        ERROR_lprintf("%s: The request names no part that is there.\n", option);
        return NULL_TAG;
    }
    tag_t part = NULL_TAG;
    KQ_PART_load_status_s status;
    const int error = OrvaneOpen::PartCollection.OpenBase.journalled(file, &part, &status);
    if (error) ERROR_lprintf("%s: Can't open %s: %s\n", option, file.c_str(), ERROR_decode(error).c_str());
    return error ? NULL_TAG : part;
}

// ---- The part's cost analysis ----
struct Mode {
    const char* name;
    int type, subtype;  // of the mould-design library's objects
};
constexpr Mode modes[] = {{"Inject/Cast Mode", 0, 8}, {"Stamping Mode", 1, 5}};

UDOBJ* find_or_create_analysis(tag_t part, const Mode& mode) {
    const auto ask = SYS_find_entry<std::vector<tag_t>(tag_t part, int type, int subtype)>(
        INTEROP_mould_library, "ToolingCost_AskUdosFromObjectType");
    const std::vector<tag_t> analyses = ask ? ask(part, mode.type, mode.subtype) : std::vector<tag_t>();
    if (!analyses.empty()) return TAG_ask<UDOBJ>(analyses.front());
    const auto create_class = SYS_find_entry<int(int type, int subtype, int* class_id)>(
        INTEROP_mould_library, "ToolingCost_CreateCostAnalysisUDOClassId");
    int class_id = 0;
    if (!create_class || create_class(mode.type, mode.subtype, &class_id)) return nullptr;
    return UDOBJ::Create(part, class_id);
}

void store(const InputXMLData& data, UDOBJ& analysis) {
    analysis.SetUserAttribute("OutputXMLPath", data.analysis_folder);
    analysis.SetUserAttribute("DefaultPartFileFolder", data.part_folder);
    analysis.SetUserAttribute("InputGeometryPath", data.geometry_path);
    analysis.SetUserAttribute("PullVectorX", data.end.x - data.start.x);
    analysis.SetUserAttribute("PullVectorY", data.end.y - data.start.y);
    analysis.SetUserAttribute("PullVectorZ", data.end.z - data.start.z);
}

void prepare_costing(const std::string& request) {
    XERCES_DOM_ctx context;
    if (xml::parse_file(&context, request))
        return ERROR_lprintf("%s: Can't read %s: %s\n", option, request.c_str(), context.error.c_str());
    const InputXMLData data = read_request(xml::ask_root(&context));
    const tag_t part = open_part(data);
    if (!part) return;
    if (const auto start =
            SYS_find_entry<void(int hidden)>(INTEROP_startup_library, "ToolingCosting_StartHideApplication"))
        start(true);
    for (const Mode& mode : modes)
        if (!STR_compare_i(data.startup_mode, mode.name))
            if (UDOBJ* analysis = find_or_create_analysis(part, mode)) store(data, *analysis);
}

class UIToolingCostOptionHandler final : public INTEROP_option_handler {
    void process_options() override try {
        const CFI_character_checking any_name(false);
        for (int n = 0; n < ask_num_options(); ++n) {
            const char* name = nullptr;
            const char* request = ask_nth_option(n, &name);
            if (!request || STR_compare_i(name, option)) continue;
            if (*request) prepare_costing(request);
            return;
        }
    } catch (...) { ERROR_rethrow_severe("Tooling_UIToolingCostOptionHandler"); }
};
const OM::Class<UIToolingCostOptionHandler, INTEROP_option_handler> handler_class{
    "QDS::Tooling::UIToolingCostOptionHandler", "QDS::Tooling::UIToolingCostOptionHandler", 1};

}  // namespace
}  // namespace QDS::Tooling

void QDUTILSINT_init_tooling_cost_interop(QDS::INTEROP* interop) {
    static bool done = false;
    if (!std::exchange(done, true)) INTEROP_register_option_handler<QDS::Tooling::UIToolingCostOptionHandler>(interop);
}
