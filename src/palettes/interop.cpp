/*
 * Takes the names of palette files that arrive from outside the session and opens what they stand
 * for. PAL_init_interop registers one handler for the palette file type, and each name then goes
 * to its process_filename. There the name is compared with a table of special texts, which lead to
 * the roles palette, the history palette, manufacturing or drafting; any other name is opened as
 * an ordinary palette tab. If the chosen way reports failure, an error is raised to the caller.
 */
#include "qdutilsint/palettes/interop.h"

#include <algorithm>
#include <utility>

#include "corebase/callback.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "handoff/interop.h"
#include "qdutilsint/palettes/history.h"
#include "qdutilsint/palettes/roles.h"
#include "src/palettes/loading.h"

namespace QDS {
namespace {

constexpr char source[] = "pal_interop_handler_definitions";

// Other subsystems answer null when nobody there takes the file.
bool hand_to(const char* reason, const char* file) {
    // The callback's answer turns into the result: null means false, which process_filename
    // reports as a failure. The cast is only there to fit the parameter of the list.
    return CALLBACK_call_list(CALLBACK_add_reason(reason), const_cast<char*>(file));
}
bool hand_to_manufacturing(const char* file) { return hand_to("ORVANE_BRISKO_CAM", file); }
bool hand_to_drafting(const char* file) { return hand_to("ORVANE_DRAFTING", file); }

bool open_tab(const char* file) {
    PAL__window_info_s* window = PAL__open_address(file);
    PAL_activate_window(window);
    return window;
}

// Palettes that stand for something else. The first text that occurs anywhere in the name counts.
constexpr struct {
    // Order decides when several texts occur: a name with both CAM_TU_ and DRF_TU_ goes to
    // manufacturing, as that row comes first. The comparison heeds upper and lower case.
    std::string_view text;
    bool (*open)(const char* file);
} special_names[] = {{"ORVANE_SYSTEM_ROLES.pax", [](const char*) { return ROLE_PAL_activate_roles_palette(); }},
                     {"ORVANE_HISTORY_PALETTE.pax", [](const char*) { return HIST_PAL_activate_history_palette(); }},
                     {"ORVANE_QCAM_EXIST_SETUP.pax", hand_to_manufacturing},
                     {"ORVANE_QCAM_NEW_SETUP.pax", hand_to_manufacturing},
                     {"ORVANE_QCAM_ORVANE_MACH_PART.pax", hand_to_manufacturing},
                     {"ORVANE_QCAM_OTHER_PART_SETUP.pax", hand_to_manufacturing},
                     {"ORVANE_QCAM_FX_MACH_PART.pax", hand_to_manufacturing},
                     {"ORVANE_QCAM_SW_MACH_PART.pax", hand_to_manufacturing},
                     {"CAM_TU_", hand_to_manufacturing},
                     {"ORVANE_DRAFTING_STANDARD.pax", hand_to_drafting},
                     {"DRF_TU_", hand_to_drafting},
                     {"LINK_QDDOC_", hand_to_drafting}};

class PAL_interop_handler final : public INTEROP_filename_handler {
public:
    void process_filename(const char* file_name) override {
        // A null name is treated as an empty one. It contains none of the special texts, and
        // PAL__open_address has no window for it.
        const std::string name = file_name ? file_name : "";
        ERROR_lprintf("QDINTEROP: Opening pax %s\n", name.c_str());
        const auto occurs = [&](const auto& special) { return name.find(special.text) != std::string::npos; };
        const auto* special = std::ranges::find_if(special_names, occurs);
        const auto open = special == std::end(special_names) ? open_tab : special->open;
        if (!open(name.c_str())) ERROR_raise(PAL_not_opened, source, __LINE__, "Failed to input pax file");
        ERROR_lprintf("QDINTEROP: Received pax.\n");
    }
};
const OM::Class<PAL_interop_handler, INTEROP_filename_handler> handler_class{"QDS::PAL_interop_handler", "QDS::PAL", 1,
                                                                             OM::window};

}  // namespace
}  // namespace QDS

void PAL_init_interop(QDS::INTEROP* interop) {
    static bool done = false;
    // The flag is set before the work begins, so later calls return at once, and a first call that
    // failed isn't repeated.
    if (std::exchange(done, true)) return;
    auto* handler = OM_create_object<QDS::PAL_interop_handler>();
    // The handler is initialised before it is registered, so it is ready when the first name
    // arrives.
    handler->init_object(interop);
    INTEROP_register_filename_handler(CFI_palette, handler);
}
