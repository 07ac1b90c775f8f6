#include <algorithm>
#include <array>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "featurecore/delete_cm.h"
#include "modelstore/update.h"
#include "qdutilsint/update/bui_update.h"
#include "scriptrec/modeling.h"
#include "undoledger/undo.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_update.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/windows/frame.h"

using OrvaneOpen::SessionModeling;
using QDS::OM::TaggedObject;

static const char source[] = "bui_update_failure";
static edu_dialog_data_s edu;

edu_dialog_data_s* bui_Update_ask_edu_dialog_data() { return &edu; }
int bui_Update_ask_reason() { return edu.end_reason; }

CALLBACK_registered_fn_s* bui_Update_RegisterEndCallback(CALLBACK_fn_t function, void* data) {
    if (!edu.end_reason) edu.end_reason = CALLBACK_add_reason("QDII: update failure dialog");
    return CALLBACK_add_function(edu.end_reason, function, data);
}

// ---- The wrap ----
void BUI_UPDATE__begin_edu_ui_wrap() {
    if (!edu.wrap_enabled || edu.entered_mode == edu.interface_mode) return;
    if (edu.interface_mode == BUI_UPDATE_exception_mode) qdUIbeginException();
    if (edu.interface_mode == BUI_UPDATE_special_mode) qdUIbeginSpecial();
    edu.entered_mode = edu.interface_mode;
}

// Only what was entered is left, since nested wraps enter once.
void BUI_UPDATE__end_edu_ui_wrap() {
    if (!edu.wrap_enabled) return;
    const int entered = std::exchange(edu.entered_mode, BUI_UPDATE_no_mode);
    if (entered == BUI_UPDATE_exception_mode) qdUIendException();
    if (entered == BUI_UPDATE_special_mode) qdUIendSpecial();
}

int BUI_UPDATE__protected_display_regeneration() {
    const int error = ERROR_catch(source, [] {
        DSS_regenerate_display(DSS_regenerate_for_update);
        return 0;
    });
    if (!error) return 0;
    if (const std::string text = ERROR_decode(error); text != "Error " + std::to_string(error))  // it is known
        ERROR_lprintf("Display regeneration failed, %s\n", text.c_str());
    else
        ERROR_lprintf("Display regeneration failed, with error code = %d\n", error);
    mtWarningDialog(nat110("Regenerate Display"),
                    {nat110("Display regeneration failed."),
                     nat110("Do not perform selection in the graphics window while\nits display is being regenerated."),
                     nat110("Display will be correct when the regenerate completes.")},
                    {{"OK"}});
    return error;
}

namespace {

// ---- Whether to interrupt ----
struct Verdict {
    int answer = 0;            // without a dialog; 0: the user is asked
    bool may_abandon = false;  // in that dialog
};

Verdict judge(const TaggedObject* failed, int error, int warning_count, int flags) {
    if (UPDATE_ask_step_mode()) return {};
    const bool on_error = SessionModeling.InterruptUpdateOnError.IsOn();
    const bool on_warning = SessionModeling.InterruptUpdateOnWarning.IsOn();
    const bool abandons = (flags & UPDATE_abandon) && SessionModeling.AbandonOnError.IsOn();
    if (failed && PART_ask_part_of_object(failed->tag()) == CONTEXT_ask_work_part()) {
        const auto [makes_current, being_made_current] = CM_edit_state();
        if (failed->tag() == being_made_current) return {UPDATE_accept_remaining};
        if (abandons && error && !makes_current && !being_made_current) return {on_error ? 0 : UPDATE_abandon, true};
    }
    const bool interrupts = (on_error && error) || (on_warning && warning_count > 0);
    return {interrupts ? 0 : UPDATE_accept_remaining};
}

// ---- Edit During Update ----
struct Button {
    int code;
    const char* bitmap;
};
constexpr std::array<Button, 15> buttons{{{UPDATE_undo, "undo"},
                                          {UPDATE_go_to_start, "vcr_goto_start"},
                                          {UPDATE_step_back, "vcr_previous"},
                                          {UPDATE_step_forward, "vcr_next"},
                                          {UPDATE_go_to_end, "vcr_goto_end"},
                                          {UPDATE_continue, "vcr_play"},
                                          {UPDATE_accept, "check"},
                                          {UPDATE_accept_remaining, "checkall"},
                                          {UPDATE_delete, "deletefeat"},
                                          {UPDATE_delete_remaining, "deleteallfeat"},
                                          {UPDATE_suppress, "suppress"},
                                          {UPDATE_suppress_remaining, "suppress_remaining"},
                                          {UPDATE_review, "reviewmodel"},
                                          {UPDATE_edit, "editfeatparams"},
                                          {UPDATE_debug, "debug"}}};
constexpr std::size_t most_options = std::size(edu.available);
bool& ok_is_available = edu.available[most_options - 1];

class EditDuringUpdate {
public:
    EditDuringUpdate(tag_t failed, UPDATE_edu_text_s text, bool may_abandon) : m_lines(std::move(text.lines)) {
        if (text.options.empty())
            ERROR_raise(UPDATE_failed, source, __LINE__, "Error recovery options are not available");
        std::ranges::fill(edu.available, false);
        edu.failed = failed;
        std::size_t next_extra = buttons.size();
        for (const auto& [code, label] : text.options) {
            std::size_t place = std::ranges::find(buttons, code, &Button::code) - buttons.begin();
            if (place == buttons.size() || !is_shown(code)) place = next_extra++;
            if (place >= most_options || text.options.size() > most_options)
                ERROR_internal(source, __LINE__, "Invalid number of options: %d",
                               static_cast<int>(text.options.size()));
            m_labels[place] = label;
            edu.available[place] = true;
        }
        ok_is_available |= may_abandon;
        edu.interrupt_on_error = SessionModeling.InterruptUpdateOnError.IsOn();
        edu.interrupt_on_warning = SessionModeling.InterruptUpdateOnWarning.IsOn();
        UPDATE_set_step_mode(m_pauses);
    }
    ~EditDuringUpdate() { std::ranges::for_each(m_lit, DSS_HILT_unhighlight_object); }

    int run() {
        const bool was_updating = smUI_is_in(smUI_updating);
        int response = MT_CANCEL;
        {
            const BUI_UPDATE__edu_ui_wrap wrap;
            while (response == MT_CANCEL && !m_user_is_gone)
                response = mtDialogExtended(nat110("Define playback steps or recovery action"),
                                            nat110("Edit During Update"), items());
        }
        if (was_updating) smUIenterState(MB_ask_main_menubar(), smUI_updating);
        if (response <= 0) return UPDATE_abandon;
        UNDO_QD_enable_redo_for_command(0);
        return response;
    }

private:
    static bool is_shown(int code) {  // where deletes propagate, the remaining features go anyway
        return code != UPDATE_delete_remaining || !DELETE_CM_propagate_delete(CONTEXT_ask_work_part());
    }

    MT_items items() {
        const bool has_display = QDS::Display::StateApi::IsDisplayReady(PART_ask_part_of_object(edu.failed));
        MT_items items;
        for (const std::string& line : m_lines) items.emplace_back(MT_LABEL, line);
        items.insert(items.end(),
                     {{MT_BUTTON, "Show Failure Area", MT_on(MT_ACTIVATED, [this](auto*, auto*) { show_failure(); })},
                      {MT_BUTTON, "Show Current Model", MT_attribute(MT_SENSITIVE, has_display),
                       MT_on(MT_ACTIVATED, [](auto*, auto*) { BUI_UPDATE__protected_display_regeneration(); })},
                      {MT_SEPARATOR},
                      {MT_RADIO_BOX, "Post Recovery Update Status", &m_pauses, MT_rows{"Continue", "Pause"},
                       MT_on(MT_CHANGED, [this](auto*, auto*) { UPDATE_set_step_mode(m_pauses); })},
                      {MT_SEPARATOR}});
        for (std::size_t place = 0; place < buttons.size(); ++place) items.push_back(make_button(place));
        items.insert(items.end(), {{MT_SEPARATOR},
                                   {MT_GROUP, "Update Options"},
                                   make_toggle("Interrupt Update on Error", &edu.interrupt_on_error,
                                               SessionModeling.InterruptUpdateOnError),
                                   make_toggle("Interrupt Update on Warning", &edu.interrupt_on_warning,
                                               SessionModeling.InterruptUpdateOnWarning),
                                   {MT_GROUP_END},
                                   {MT_PANIC_CB, [this](auto*, auto*) { m_user_is_gone = true; }},
                                   {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, ok_is_available, 0, 0, 0)}});
        return items;
    }

    // One that isn't offered has no text, and a bitmap alone says nothing at the console.
    MT_item_s make_button(std::size_t place) const {
        const Button button = buttons[place];
        const bool offered = edu.available[place];
        return {MT_BUTTON,
                m_labels[place],
                MT_attribute(MT_BITMAP, button.bitmap),
                MT_attribute(MT_SENSITIVE, offered),
                MT_attribute(MT_VISIBLE, offered),
                MT_on(MT_ACTIVATED, [button](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, button.code); })};
    }

    static MT_item_s make_toggle(const char* label, bool* value, const OrvaneOpen::Switch& preference) {
        const auto store = [=, &preference](DLG_cb_data_s* dialog, QDUI_value_cb_s* change) {
            const int error = preference.Set.journalled(*value);
            if (!error) return;
            const bool former = !*value;
            mtSetItemValue(dialog, change->item, &former);
            mtErrorDialog(dialog->title, {ERROR_decode(error)});
        };
        return {MT_TOGGLE, label, value, MT_on(MT_CHANGED, store)};
    }

    void show_failure() {
        if (!TAG_ask_pointer_of_tag(edu.failed)) return;
        for (const tag_t object : UPDATE_hilite_failed_entity(edu.failed)) m_lit.push_back(object);
        UPDATE_display_failed_entity(edu.failed);
    }

    const std::vector<std::string> m_lines;
    std::array<std::string, most_options> m_labels;
    int m_pauses = UPDATE_ask_def_edu_pause();  // the row of that choice
    bool m_user_is_gone = false;
    std::vector<tag_t> m_lit;
};

}  // namespace

int BUI_UPDATE__new_error_recovery_dlg(TaggedObject* failed, int error, const UPDATE_failure_s* failure,
                                       int warning_count, void* extra, int flags) {
    const auto [answer, may_abandon] = judge(failed, error, warning_count, flags);
    if (answer) return answer;
    return EditDuringUpdate(OM_ask_object_tag(failed),
                            UPDATE_get_edu_dialog_text(failed, error, failure, warning_count, extra, flags),
                            may_abandon)
        .run();
}

int BUI_UPDATE__old_error_recovery_dlg(TaggedObject* failed, int error, const UPDATE_failure_s* failure,
                                       int warning_count, void* extra, int flags) {
    if (const int answer = judge(failed, error, warning_count, flags).answer) return answer;
    constexpr int known = UPDATE_undo | UPDATE_continue | UPDATE_suppress | UPDATE_suppress_remaining | UPDATE_accept |
                          UPDATE_accept_remaining;
    constexpr int most_buttons = 3, show_again = 99;
    auto [lines, options] = UPDATE_get_edu_dialog_text(failed, error, failure, warning_count, extra, flags & known);
    if (options.empty()) options = {{0, "&Ignore"}, {0, "&Suppress"}, {0, "&Delete"}};
    const int count = std::min(static_cast<int>(options.size()), most_buttons);
    MT_BUTTONS_t choices;
    for (int i = 0; i < count; ++i) choices.push_back({options[i].text, i + 1});

    const BUI_UPDATE__edu_ui_wrap wrap;
    int response = show_again;
    while (response == show_again)
        response = !error && warning_count > 0 ? mtWarningDialog(nat110("Update"), lines, choices)
                                               : mtErrorDialog(nat110("Update"), lines, choices);
    if (response == MT_CANCEL) return UPDATE_abandon;  // closed, or nobody is there
    if (response < 1 || response > count)
        ERROR_internal(source, __LINE__, "Invalid response %d from mtQuestionDialog", response);
    UNDO_QD_enable_redo_for_command(0);
    return options[response - 1].code;
}
