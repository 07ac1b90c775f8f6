/*
 * Prompts for a name through gt109 until the text passes the checks or the user leaves the prompt.
 */
#include <algorithm>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "defaultset/names.h"
#include "qdutilsint/legacy/lists.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/gestures/gt.h"

void at110(const C_MSG_PTR* cue, const int* kind, const int* flags, const int* most_characters, std::string* name,
           int* length, int* response) {
    constexpr int longest_name = 3444, entry_modes = 0x3, old_object_name = 1;
    const int most = std::clamp(*most_characters, 0, longest_name);
    // Must be read before the loop, because gt109 overwrites *response with the user's answer.
    const bool may_be_empty = *response == AT_may_be_empty;
    // A negative length starts the prompt with an empty text.
    const std::string before = ERROR_check(*length >= 0, "at110", "length >= 0") ? name->substr(0, *length) : "";
    for (;;) {
        // After a rejected entry the prompt starts again from the original name.
        std::string text = before;
        gt109(*cue, most, *flags & entry_modes, response, &text);
        // Leaves *name and *length as the caller passed them.
        if (*response < RESPONSE_OK || *response == RESPONSE_EXTRA) return;
        if (text.empty() && !may_be_empty) {
            mtMessage("Message", {nat110("No characters specified for Name")});
        } else if (!uu332(text, *kind == old_object_name ? UU_object_name : *kind)) {
            mtMessage("Message", {nat110("Invalid character in Name.")});
        } else {
            *name = text;
            *length = static_cast<int>(name->size());
            return;
        }
    }
}
