// What the user is told when opening or saving has gone wrong.
#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/localize.h"
#include "groupwork/load_options.h"
#include "modelstore/part_container.h"
#include "modelstore/part_copy.h"
#include "modelstore/part_file.h"
#include "modelstore/part_foreign.h"
#include "modelstore/part_source.h"
#include "modelstore/part_turns.h"
#include "part_files.h"
#include "toolshelf/ap.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/qdmgr.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using Lines = std::vector<std::string>;
using LoadEntry = KQ_PART_load_status_s::Entry;

constexpr char source[] = "bui_part_errors";
// Full file error codes lie between 1020000 and 1025000, both ends left out. The first 188 also
// have a short form, the negative of their offset, so 1020005 and -5 are the same error.
constexpr int file_errors = 1020000, last_short_error = 188, end_of_file_errors = 1025000;

constexpr System::L10N::Localizer localize{source};
static std::string fill(const char* format, const auto&... arguments) {
    return UString::format(nat110(format), arguments...).to_locale();
}

// Gives the short form where there is one: 1020005 becomes 1020000 - 1020005 = -5. Zero, codes
// above 1020188 and codes already short come back unchanged.
int bui_Part__ShortenError(int error) {
    return error > file_errors && error <= file_errors + last_short_error ? file_errors - error : error;
}
// The inverse: -5 becomes 1020000 + 5 = 1020005, while -189, zero and positive codes are left
// alone, so callers may pass either form.
static int lengthen(int error) { return error < 0 && error >= -last_short_error ? file_errors - error : error; }
// Tests the long form, so -1 counts as 1020001 and is a file error, while 0, 1020000 and 1025000
// are not.
bool bui_Part__IsFileError(int error) { return lengthen(error) > file_errors && lengthen(error) < end_of_file_errors; }
std::string bui_Part__DecodeError(int error) { return ERROR_decode(lengthen(error)); }

void bui_Part__ShowLines(MT_notice_kind kind, const std::string& title, const Lines& lines) {
    // Up to 15 lines go into a plain notice and from 16 on into the list form. Headings and blank
    // lines count too.
    constexpr std::size_t most_in_a_message = 15;
    (lines.size() <= most_in_a_message ? MT_notice : MT_notice_list)(kind, title, lines);
}

void bui_Part__TellOfNativePart(const char* key) {
    MT_notice(MT_information_notice, localize(key, "Save", "File->Save"),
              {nat110("Parts from outside the database cannot be saved in a managed session.")});
}

// ---- The report of an open ----
static bool has_only(const KQ_PART_load_status_s& status, int code) {
    // A second entry makes this false even if it has the same code, so a message that replaces the
    // whole report cannot hide other entries.
    return status.entries.size() == 1 && status.entries[0].code == code;
}

// The clash can come as the error itself or as the sole entry of the status, which is compared
// with the lengthened code.
static bool bui_Part__IsAlreadyOpenError(int error, const KQ_PART_load_status_s& status) {
    return error == bui_Part_name_exists || has_only(status, lengthen(bui_Part_name_exists)) ||
           has_only(status, PART_already_open);
}

// Settles on a file first: that of the part opened from the requested one, or else the requested
// name with its suffix replaced. A tolerant and an exact lookup of that file then decide the
// wording.
static Lines tell_already_open(const std::string& requested) {
    const tag_t open = PART_ask_part_opened_from(requested);
    const std::string file =
        open ? PART_ask_filename_of_part(open) : PART_add_suffix(PART_strip_suffix(requested));  // as translated
    const tag_t loaded = PART_ask_part_of_filename_tol(file), same = PART_ask_part_of_filename(file);
    // The tolerant lookup found a part and the exact one found another or none, so a different
    // version is open. If the tolerant lookup finds nothing, the second wording is used.
    const bool is_other = loaded && loaded != same;
    return {
        is_other ? fill("Version %s of %s is already open.", PART_name_for_display(PART_simple_name, loaded),
                        PART_get_stripped_leaf(file))
                 : fill("A part named %s is already open.", same ? PART_name_for_display(PART_simple_name, same)
                                                                 : PART_name_for_display(PART_simple_name, file)),
        "",
        nat110("This may be because it was automatically loaded as a\ncomponent of an assembly open in this session."),
        nat110("Change your displayed part to access the loaded version of this part.")};
}

static std::string headline(const std::string& file, bool fatal, const KQ_PART_load_status_s& status) {
    std::string name = PART_name_for_display(PART_simple_name, file);
    // The managed name is converted just when that name is the sole complaint; otherwise the
    // display name stays.
    if (QDMGR_is_managed_file_name_string(file) && has_only(status, PART_bad_managed_name))
        QDMGR_convert_name_to_cli(file, &name);
    return fill(fatal ? "Could not open %s." : "Warnings while opening %s.", name);
}

// Where the open goes on, the search method does not matter. Where it fails, the message says
// where the search took place, and methods without a wording here get the general text.
static std::string tell_not_found(bool fatal) {
    const PART_search_e search = ASSY_ask_load_options().search;
    if (!fatal) return nat110("not found, left as an unloaded part");
    if (search == PART_from_load_directory) return nat110("not found in load directory");
    return search == PART_as_saved ? nat110("not found where saved") : ERROR_decode(PART_not_found);
}

// Nothing for an entry that the user doesn't want to hear of.
static std::optional<std::string> describe(const LoadEntry& entry, bool fatal) {
    constexpr int reflection_in_jt = 3141017, wrong_renderer = 925401;
    constexpr int first_site_error = 100000000, any_site_error = 100999999;
    const int code = entry.code;
    if (code == PART_not_found) return tell_not_found(fatal);
    // Without the other name the sentence would have a gap, so such an entry falls through to the
    // general text at the end.
    if (code == PART_is_another && !entry.other.empty())
        return fill("left as an unloaded part, since %s is another one", entry.other);
    if (code == PART_is_elsewhere) return fill("not found, so %s is used in its place", entry.other);
    if (code == PART_is_unused) return fill("the same part is taken from %s", entry.other);
    if (code == PART_too_new && !entry.other.empty())
        return fill("holds what this version does not know: %s", entry.other);
    if (code == PART_source_changed) return fill("made from %s, which has changed since", entry.other);
    // Dropped unless modification messages are switched on and not disabled. If this was the sole
    // entry, list_entries returns false and an open without error stays silent.
    if (code == PART_changed_since &&
        (!ASSY_loading().modification_messages || ASSY_loading().modification_messages_disabled))
        return std::nullopt;
    if (code == reflection_in_jt && CFI_get_file_type(entry.file) == CFI_lightweight_part &&
        PART_foreign_settings().read_jt_assembly_structure)
        return localize("JTReflectionMatrixErrorMessage",
                        "Orvane cannot apply a reflection matrix to the component parts of this JT assembly, so those "
                        "matrices have been replaced with identity matrices to load this assembly part.  If the "
                        "\"Import Assembly Structure from JT Files\" Customer Default is disabled, then this JT "
                        "assembly can be loaded into a single Orvane part file without assembly structure which will "
                        "allow the reflection matrices to be used to properly position the bodies.",
                        "Error Message");
    if (code == wrong_renderer)
        return localize("WrongRTSRendererErrorMessage", "Orvane10.0.2 Ray+ converted part is not supported.",
                        "Error Message");
    // A text of just "Error " and the number means that the code has none of its own. From
    // 100000000 to 100999998 such a code borrows the text of 100999999; one with its own text
    // keeps it.
    const bool has_text = ERROR_decode(code) != "Error " + std::to_string(code);
    return ERROR_decode(code >= first_site_error && code < any_site_error && !has_text ? any_site_error : code);
}

// False when no entry gave a line.
static bool list_entries(const std::vector<LoadEntry>& entries, bool fatal, Lines& lines) {
    constexpr std::size_t around_name = 7;  // the indentation and the dash
    const auto name_of = [](const LoadEntry& entry) {
        return UString(entry.file.empty() ? nat110("Unknown") : entry.file);
    };
    std::size_t width = 0;
    // Entries that describe will drop are measured too, so the width is at least the size of each
    // name and the unsigned width - name.size() below cannot wrap round.
    for (const LoadEntry& entry : entries) width = std::max(width, name_of(entry).size());
    lines.push_back(nat110(fatal ? "The following files could not be loaded, causing this open to fail:"
                                 : "The following warnings were issued while loading."));
    lines.emplace_back();
    const std::size_t heading = lines.size();
    bool told_of_families = false;
    for (const LoadEntry& entry : entries) {
        const std::optional<std::string> message = describe(entry, fatal);
        if (!message) continue;
        if (entry.code == PART_family_member_regenerated && !std::exchange(told_of_families, true))
            lines.insert(lines.end() - 1, localize("PFMRegenLine",
                                                   "Please note that the regeneration of part family members "
                                                   "automatically may affect load performance.",
                                                   "File->Open"));
        const UString name = name_of(entry);
        // Pads to the widest name so that the dashes line up: with a width of 12, a name of 9 gets
        // 3 blanks.
        lines.push_back("    " + name.to_locale() + std::string(width - name.size(), ' ') + " - " + *message);
        if (entry.code == PART_out_of_step)
            lines.push_back(std::string(width + around_name, ' ') +
                            nat110("Try closing the part and reopening it to rectify this."));
    }
    return lines.size() > heading;
}

// Returns whether there was something to tell, which can be true under automation too, though no
// box is shown then. A clash with a part already open replaces the whole report; otherwise
// headline, error and entries follow one another. A null file name leaves out the clash test and
// the headline.
bool bui_Part__OpenError(bool as_information, const char* file_name, int error, KQ_PART_load_status_s* given) {
    const KQ_PART_load_status_s none, &status = given ? *given : none;
    const bool fatal = error || status.failed;
    const std::string file = file_name ? PART_resolve_file_spec(file_name) : "";
    Lines lines;
    if (file_name && bui_Part__IsAlreadyOpenError(error, status)) {
        lines = tell_already_open(file);
    } else {
        // One cancelled entry silences the whole report, other entries and the error included.
        if (std::ranges::count(status.entries, PART_open_cancelled, &LoadEntry::code)) return false;
        if (file_name) lines.push_back(headline(file, fatal, status));
        if (error) lines.push_back(nat110(bui_Part__DecodeError(error).c_str()));
        // An empty status must not reach list_entries, which writes its heading whether or not
        // anything follows it.
        const bool listed = !status.entries.empty() && list_entries(status.entries, fatal, lines);
        // The headline may already be in lines, but with neither an error nor a listed entry it is
        // dropped.
        if (!listed && !error) return false;
    }
    const MT_notice_kind kind = as_information ? MT_information_notice : fatal ? MT_error_notice : MT_warning_notice;
    if (!RTENV_is_under_automation()) bui_Part__ShowLines(kind, nat110("##08Open"), lines);
    return true;
}

bool bui_Part_OpenError(const char* file_name, int error, KQ_PART_load_status_s* status) {
    return bui_Part__OpenError(false, file_name, error, status);
}

// ---- Failed operations ----
void bui_Part__display_operation_error(bool as_information, int operation, int error) {
    // These are short forms, so the two special texts for a failed open depend on the error being
    // passed in that form.
    constexpr int no_such_file = -1, no_such_format = -38;
    const auto tell = [&](const Lines& lines) {
        if (!RTENV_is_under_automation())
            MT_notice(as_information ? MT_information_notice : MT_error_notice, nat110("File"), lines);
    };
    const bool saves = operation == bui_Part_save || operation == bui_Part_save_as || operation == bui_Part_save_all;
    if (operation == bui_Part_open && (error == no_such_file || error == no_such_format))
        return tell(
            {error == no_such_file
                 ? localize("FileOpenErrorMessageLine1", "This part file does not exist.", "File->Open")
                 : localize("FileOpenErrorMessageLine2",
                            "This part file format is not supported in the current installation.", "File->Open"),
             localize("FileOpenErrorMessageLine3", "Enter a different name.", "File->Open")});
    // Both cases name the work part below the error. Saving a user feature ends here with whatever
    // error it has, other saves for a read-only part alone.
    if ((saves && error == PART_read_only) || operation == bui_Part_save_user_feature)
        return MT_notice(
            MT_error_notice, nat110("Save Part"),
            {bui_Part__DecodeError(error), PART_name_for_display(PART_simple_name, CONTEXT_ask_work_part())});
    if (saves && error == PART_subordinate_override) {
        constexpr char context[] = "Save subordinate override part";
        return MT_notice(MT_error_notice, localize("SubordinateOverridePartSaveErrDialogTitle", "Save", context),
                         {localize("SubordinateOverridePartSaveErrDialogMessage",
                                   "Cannot save subordinate override part in isolation. The Reuse Component needs to "
                                   "be saved.",
                                   context)});
    }
    // A code outside the file range is expected from an open or a save; from another operation it
    // is reported as an internal error.
    const bool is_file_error = bui_Part__IsFileError(error);
    if (!is_file_error && !saves && operation != bui_Part_open)
        ERROR_internal(source, __LINE__, "Unexpected operation %d", operation);
    if (!is_file_error && saves) mtClearStatusArea();
    tell({bui_Part__DecodeError(error)});
}

// Takes the first text that fits: what became of the file if the part is out of step, then a
// recorded misreference, then the general text of the error.
static std::string describe_failure(tag_t part, int error) {
    const std::string name = PART_name_for_display(part);
    if (error == PART_out_of_step)
        return fill(
            PART_is_file_gone(part)
                ? "%s was not saved. Its file is gone, so only this session has it; Save As writes it elsewhere."
                : "%s was not saved. Its file stays as somebody else has written it; Save As writes yours elsewhere.",
            name);
    const std::string& misreference = PART_file_state(part).misreference;
    const bool is_known = error == PART_foreign_reference && !misreference.empty();
    return fill("%s was not saved: %s", name, is_known ? misreference : ERROR_decode(error));
}
// Gives one line for each failed part and lets ShowLines choose the box, so 16 failures come as a
// list and none show nothing.
void bui_Part__TellFailures(const std::string& title, const Part::SaveFailure& outcome) {
    Lines lines;
    for (const auto& [part, error] : outcome.failed) lines.push_back(describe_failure(part, error));
    if (!lines.empty() && !RTENV_is_under_automation()) bui_Part__ShowLines(MT_error_notice, title, lines);
}

static void bui_Part__AfterOperationError(bool as_information, int operation, int error) {
    constexpr int gateway = 0, first_with_own_status = 4;
    // With no root or work part after an error, the session goes to application 0, unless the
    // error was reported as information.
    if (error && (!CONTEXT_ask_root_part() || !CONTEXT_ask_work_part()) && !as_information) AP_set_application(gateway);
    if (!error && operation < first_with_own_status) mtClearStatusArea();
}

// The message comes before the follow-up, which also runs on success and then clears the status
// area for operations below 4.
void bui_Part__ReportOperationResult(bool as_information, int operation, int error) {
    if (error) bui_Part__display_operation_error(as_information, operation, error);
    bui_Part__AfterOperationError(as_information, operation, error);
}
