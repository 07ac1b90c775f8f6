/*
 * Reports a text that was never freed, to the user in the list window and to the log. The text's
 * bytes are checked first, because only a valid text is shown to the user, while the contents of
 * an invalid one go to the log alone. After that come advice on getting a traceback, unless its
 * flag is already on, and the place of creation if the tracker knows one.
 */
#include "qdutilsint/services/unfreed_text.h"

#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "toolshelf/listwin.h"

static const RDEBUG_token traces_back{"Text_memory_leak", "Texts", 1};

// A byte that belongs to no character stands alone.
static bool is_valid(std::string_view text) {
    while (!text.empty()) {
        const std::size_t length = STR_cut(text, text.size(), 1).size();
        // Plain ASCII such as 0x41 has the top bit clear and passes; a lone 0xE9 has it set and
        // fails the whole text.
        if (length == 1 && text.front() & 0x80) return false;
        text.remove_prefix(length);
    }
    return true;
}

static void tell(const QDS::UString& line) {
    listUIaddLine(line);
    ERROR_lprintf("%s", line.c_str());
}

void TEXT_list_unfreed(const RSRCTRK_pool_struct_s* pool, const TEXT_s* text, bool* flag) {
    *flag = false;
    // Below checking level 1 nothing is reported, but the flag has been cleared by then, so the
    // caller finds it false on each way out.
    if (ERROR_ask_checking_level() < 1) return;
    const BASE_LISTWIN_device device;
    tell("The following unfreed TEXT_p_t indicates a memory leak and should be reported as a bug.\n");
    if (is_valid(*text)) {
        tell(QDS::UString::format("String value of Unfreed TEXT_p_t: \"%T\"\n", *text));
    } else {
        tell("Unfreed TEXT_p_t had invalid contents, see syslog for more information.\n");
        ERROR_lprintf("%s\n", text->c_str());
    }
    if (!traces_back.is_on())
        listUIaddLine(
            "To get a traceback set the runtime debugging flag \"Text_memory_leak\" and repeat the operation.");
    if (const std::string site = RSRCTRK_ask_creation_site(pool, text); !site.empty())
        tell(QDS::UString::format("Unfreed TEXT_p_t created at:\n%s\n", site));
}
