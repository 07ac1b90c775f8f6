#include "qdutilsint/services/mom_tcl_ui_tclex.h"

#include <cctype>

#include "millpost/mom_tcl.h"
#include "toolshelf/listwin.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/session/evt.h"

using Arguments = std::vector<std::string>;

namespace {
class WorkprocsOff {
public:
    WorkprocsOff() = default;
    WorkprocsOff(const WorkprocsOff&) = delete;
    ~WorkprocsOff() { EVT_enable_workprocs(m_before); }

private:
    const bool m_before = EVT_enable_workprocs(false);
};
}  // namespace

static int refuse(MOM_TCL* scripting, const char* message) {
    MOM_TCL_va_set_err_msg(scripting, message);
    return TCL_ERROR;
}

static QDUI_MESSAGE_BOX_TYPE box_type(const std::string& word) {
    const int letter = std::toupper(static_cast<unsigned char>(word[0]));
    if (letter == 'E') return QDUI_error_box;
    if (letter == 'W') return QDUI_warning_box;
    return letter == 'Q' ? QDUI_question_box : QDUI_information_box;
}

static int display_message(MOM_TCL* scripting, const Arguments& arguments) {
    enum : std::size_t { text, title, type, first_button, most = first_button + 3 };
    if (arguments.size() > most)
        return refuse(scripting, "MOM: MOM_display_message cannot be called with more than 6 arguments.");
    const auto argument = [&](std::size_t place, const char* usual) {
        return place < arguments.size() ? arguments[place] : usual;
    };
    std::vector<MT_button_s> buttons{{argument(first_button, "&Ok"), 1}};
    for (std::size_t place = first_button + 1; place < arguments.size(); ++place)
        buttons.push_back({arguments[place], buttons.back().response + 1});
    const WorkprocsOff waiting;
    const int pressed = mtMessageDialog(argument(title, "Feedmark Message"), {argument(text, "")},
                                        box_type(argument(type, "")), buttons);
    MOM_TCL_set_result(scripting, std::to_string(pressed));
    return TCL_OK;
}

static int output_to_listing_device(MOM_TCL* scripting, const Arguments& arguments) {
    if (arguments.size() != 1)
        return refuse(scripting, "MOM: MOM_output_to_listing_device called with wrong # of arguments.");
    listUIaddLine(arguments[0]);
    return TCL_OK;
}

// No exception may pass through the interpreter.
template <int command(MOM_TCL*, const Arguments&)> static int guarded(void* client, const Arguments& arguments) {
    auto* scripting = static_cast<MOM_TCL*>(client);
    try {
        try {
            return command(scripting, arguments);
        } catch (...) { ERROR_rethrow_severe("mom_tcl_ui_tclex"); }
    } catch (const QDS::Error::Severe& error) {
        MOM_TCL_set_qd_err_in_interp(scripting, error);
        return TCL_ERROR;
    }
}

void MOM_TCL_add_ui_funcs_to_tcl(MOM_TCL* scripting) {
    Tcl_Interp* interpreter = MOM_TCL_ask_interp(scripting);
    pvtbl_tcl::create_command(interpreter, "MOM_display_message", guarded<display_message>, scripting);
    pvtbl_tcl::create_command(interpreter, "MOM_output_to_listing_device", guarded<output_to_listing_device>,
                              scripting);
}
