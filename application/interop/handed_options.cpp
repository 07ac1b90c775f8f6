// The options by which other programs start a session.
#include "application/options.h"
#include "application/start.h"
#include "corebase/error.h"
#include "handoff/interop.h"
#include "modelstore/part.h"
#include "qdutilsint/interop/option_handlers.h"
#include "userwords/user.h"

static std::vector<QDS::INTEROP::Option> handed;

static Option_s hand_over(const char* name, const char* value, const char* help) {
    return {name, value, help, [name](const std::string& text) { handed.push_back({name, text}); }};
}
static const Option options[] = {
    Option(hand_over("-pllink", "ADDRESS", "Opens what a link names; needs the link library.")),
    Option(hand_over("-wxpcm_parameters", "FILE", "Opens the part of a tooling-cost request.")),
    Option(hand_over("-cam_fx", "PART", "Connects a Ferrox part or a managed one, for manufacturing."))};

// Each by itself, since a handler may stop at an option that isn't its own.
static void process(QDS::INTEROP& interop, const QDS::INTEROP::Option& option) {
    const std::size_t logged = ERROR_ask_log().size();
    const int parts = PART_ask_num_parts();
    ERROR_contain([&] { interop.process_options({option}); });
    if (PART_ask_num_parts() == parts) {
        UI_print(option.name + " has opened no part.");
        if (ERROR_ask_log().size() > logged) UI_print(ERROR_ask_log().back());
        return;
    }
    if (!CONTEXT_ask_root_part()) CONTEXT_set_root_part(PART_ask_parts().at(parts));
    UI_print(PART_name_for_display(CONTEXT_ask_root_part()) + " is displayed.");
}

static void process_options() {
    if (handed.empty()) return;
    static QDS::INTEROP interop;
    QDUTILSINT_init_pllink_interop(&interop);
    QDUTILSINT_init_tooling_cost_interop(&interop);
    QDUTILSINT_init_cam_interop(&interop);
    for (const auto& option : handed) process(interop, option);
}
static const SessionStep step{{.name = "handed options", .phase = Phase::parts, .start = process_options}};
