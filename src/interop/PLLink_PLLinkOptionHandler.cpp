#include "corebase/callback.h"
#include "corebase/cfi.h"
#include "corebase/l10n.h"
#include "corebase/libraries.h"
#include "corebase/raise_if.h"
#include "corebase/text_class.h"
#include "handoff/interop.h"
#include "qdutilsint/interop/link_callback.h"
#include "qdutilsint/interop/option_handlers.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/notice.h"

namespace QDS::PLLink {

LinkCallbackData::LinkCallbackData(UString address, Segments segments)
    : m_address(std::move(address)), m_segments(std::move(segments)) {}

Parameters LinkCallbackData::GetSegment(const UString& name) { return m_segments[TEXT_to_upper(name)]; }

LinkCallbackReasons::LinkCallbackReasons() : m_open_link(CALLBACK_add_reason("Orvane PLLink: On Open Link")) {}

LinkCallbackReasons& LinkCallbackReasons::GetInstance() {
    static LinkCallbackReasons reasons;
    return reasons;
}

namespace {

constexpr char source[] = "PLLink_PLLinkOptionHandler";

// The link is handed out before it is resolved: after a failure it knows what it has done.
void follow(const UString& address, std::unique_ptr<ILink>& link) {
    const auto factory = SYS_find_entry<ILinkFactory*()>(INTEROP_link_library, "PLLink_GetLinkFactoryInstance");
    if (!factory) return ERROR_lprintf("PLLINK INTEROP HANDLER: The link library is not installed.\n");
    if (const auto init = SYS_find_entry<void()>(INTEROP_link_library, "PLLINK_init_error_table")) init();
    link = factory()->CreateLink(address);
    link->Resolve();
    LinkCallbackData data(link->GetUri(), link->GetSegments());
    CALLBACK_call_list(LinkCallbackReasons::GetInstance().GetOpenLinkCallbackReason(), &data);
}

void follow_or_warn(const UString& address, int mark) {
    std::unique_ptr<ILink> link;
    try {
        follow(address, link);
    } catch (const Error::Exception& error) {
        const int code = error.GetCode();
        ERROR_lprintf("PLLINK INTEROP HANDLER: Error Resolving PL link: Error %d - %s in file %s at line number %d\n",
                      code, error.what(), source, __LINE__);
        const std::string message =
            code == error_with_own_message && link ? link->GetErrorMessage().to_locale() : ERROR_decode(code);
        if (link && link->HasChangedModel())
            if (const int failure = UNDO_QD_undo_to_mark(mark))
                ERROR_raise(failure, source, __LINE__, "Failed to undo to mark");
        const UString title = System::L10N::Localize(source, "PLLinkOpenFailedDialogTitle", "Orvane Link", "PLLink");
        MT_notice(MT_warning_notice, title.to_locale(), {message});
    }
}

void open_link(const UString& address) {
    const UString name = System::L10N::Localize(source, "OpenOrvaneLinkUndoMarkName", "Open Orvane Link", "OrvaneLink");
    int error = 0;
    const int mark = UNDO_QD_set_mark(UNDO_visible, name.c_str(), &error);
    if (error) ERROR_raise(error, source, __LINE__);
    try {
        follow_or_warn(address, mark);
    } catch (...) {
        UNDO_QD_delete_mark(mark);
        ERROR_rethrow_severe(source);
    }
    ERROR_raise_if(UNDO_QD_delete_mark(mark), "Failed to delete mark");
}

class PLLinkOptionHandler final : public INTEROP_option_handler {
    void process_options() override {
        const CFI_character_checking any_name(false);
        for (int n = 0; n < ask_num_options(); ++n) {
            const char* name = nullptr;
            const char* address = ask_nth_option(n, &name);
            if (const std::string_view word = name; word != "-pllink" && word != "\"-pllink") return;
            open_link(address);
        }
    }
};
const OM::Class<PLLinkOptionHandler, INTEROP_option_handler> handler_class{"QDS::PLLink::PLLinkOptionHandler",
                                                                           "QDS::PLLink::PLLinkInterop", 1};

}  // namespace
}  // namespace QDS::PLLink

void QDUTILSINT_init_pllink_interop(QDS::INTEROP* interop) {
    static bool done = false;
    if (!std::exchange(done, true)) INTEROP_register_option_handler<QDS::PLLink::PLLinkOptionHandler>(interop);
}
