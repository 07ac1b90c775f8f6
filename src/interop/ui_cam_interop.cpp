#include "corebase/callback.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "handoff/interop.h"
#include "handoff/partners.h"
#include "qdutilsint/interop/option_handlers.h"
#include "qdutilsint/menus/part_utilities.h"

namespace {

void connect(const std::string& path) {
    constexpr std::size_t longest_path = 3468;
    if (path.size() > longest_path) return ERROR_lprintf("-cam_fx: The path is too long.\n");
    if (CFI_get_file_type(path) != CFI_ferrox_part && path.find("@DB") == std::string::npos) return;
    if (const int error = QDUTILSINT_connect_foreign_part(QDUTILSINT_ferrox_part, path.c_str()))
        ERROR_lprintf("-cam_fx: Can't connect %s: %s\n", path.c_str(), ERROR_decode(error).c_str());
}

class UI_CAM_option_handler final : public QDS::INTEROP_option_handler {
    void process_options() override try {
        constexpr std::string_view option = "-cam_fx";
        const CFI_character_checking any_name(false);
        for (int n = 0; n < ask_num_options(); ++n) {
            const char* name = nullptr;
            const char* value = ask_nth_option(n, &name);
            const std::string_view word = name;
            const bool quoted = word.size() == option.size() + 1 && word.ends_with(option);  // with its value
            if (!quoted && word != option) continue;
            if (!value || !*value) return;
            std::string path = value;
            if (quoted && (path.back() == '"' || path.back() == '\'')) path.pop_back();
            connect(path);
        }
    } catch (...) { ERROR_rethrow_severe("ui_cam_interop"); }
};
const QDS::OM::Class<UI_CAM_option_handler, QDS::INTEROP_option_handler> handler_class{"QDS::UI_CAM_option_handler",
                                                                                       "QDS::UI_CAM_INTEROP", 1};

void* tell_manufacturing(int reason, void* data, void* client) {
    auto* manufacturing = QDS::System::GetInterface<QDS::System::Cutworkint>("mach");
    return manufacturing ? manufacturing->OnForeignPartReason(reason, data, client) : nullptr;
}

}  // namespace

void QDUTILSINT_init_cam_interop(QDS::INTEROP* interop) {
    static bool done = false;
    if (std::exchange(done, true)) return;
    if (const int reason = CALLBACK_add_reason("ORVANE_BRISKO_CAM"); reason > 0)
        CALLBACK_add_function(reason, tell_manufacturing, nullptr);
    INTEROP_register_option_handler<UI_CAM_option_handler>(interop);
}
