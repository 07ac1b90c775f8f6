// What the files of this folder share. What is exported here is so for the tests.
#pragma once
#include <optional>
#include <set>

#include "corebase/l10n.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/translators/trans.h"
#include "widgetry/dialogs/mt.h"

struct QDUI_selection_s;

namespace QDS::Trans {

using Lines = std::vector<std::string>;
inline constexpr char source[] = "trans_dialog", help_map[] = "psa_xlate_wnt.tbl";
constexpr int settings_type = 82, log_type = 47, c4x_type = 39;  // of files
enum SettingsBox { iges_settings = 46, step_203_settings, step_214_settings, dxf_in_settings, dxf_out_settings };

std::string format(const char* text, const auto&... arguments) {
    return UString::format(nat110(text), arguments...).to_locale();
}
std::string variable(const char* name);  // empty when it is not set
bool is_managed();
std::string leaf_of(const std::string& path);
std::string in_start_directory(const std::string& file);  // in managed mode, one that has no directory
void show_error(const char* title, const Lines& lines);

// ---- Both dialogs ----
struct Files {
    std::string input, output, settings, log;  // the last two may be empty
};
struct HelpPage {
    explicit HelpPage(const char* context) {
        HELP_load_map_file(help_map);
        HELP_push_primary_context(context);
    }
    HelpPage(const HelpPage&) = delete;
    ~HelpPage() {
        HELP_pop_context();
        HELP_unload_map_file(help_map);
    }
};
std::string settings_label(const std::string& chosen);
bool takes_settings(const std::string& standard);  // a translator that has no standard settings has none at all
std::string log_label(const std::string& log);
enum Check { must_exist, may_replace, must_be_new };
// Asks until the name passes the check. False, with the file as it was, when the user gives up.
bool choose_file(int box, const char* cue, const char* title, int type, Check check, std::string* file);
bool choose_settings(int box, std::string* file);
void choose_log(std::string* file);
bool accepts_log(const Files& files);  // false: the user was told why the log can't be written
// With a suffix where a running job is going to write that very file; a log also where another file is there than the
// log of a former translation of its kind.
std::string unpromised(const std::string& file);
std::string propose_log(const std::string& file, int kind, bool exporting);
void review_log(std::string file, int kind, bool exporting);

// A line of a script, put together from outside text.
class Line {
public:
    Line& text(const std::string& own);
    Line& word(const std::string& outside);                           // in quotes where it needs them
    Line& quoted(const std::string& outside);                         // always
    const std::optional<std::string>& get() const { return m_text; }  // nothing: it can't be made safe

private:
    Line& add(const std::optional<std::string>& piece);
    std::optional<std::string> m_text = "";
};
Line translator_line(Line command, int kind, const Files& files);

std::string script_base(const std::string& unique);  // without an extension; empty without a temporary directory
// These two tell the user of a failure. A login that he cancels is none, but ends the translation.
bool write_script(const std::vector<Line>& lines, const std::string& base, bool temporary_part = false,
                  bool data_manager = false, const std::string& search = "");
bool start_script(const std::string& base, bool wait, const Files& files);
void delete_script(const std::string& base);  // one that doesn't run, with all that it would delete

// ---- Exporting ----
struct Names {
    std::string output, log;
};
struct TemporaryPart {  // one whose drawings or views are needed
    TemporaryPart() = default;
    TemporaryPart(const TemporaryPart&) = delete;
    ~TemporaryPart() { unload(); }
    tag_t load(const std::string& file);  // none when it can't be
    void unload();
    tag_t part = NULL_TAG;
    bool loaded = false;
};
// Whose files a translator reads: the components', and those of all whose sizes or geometry the part follows.
std::vector<tag_t> ask_parts_read(tag_t part);
std::string ask_views(tag_t part, Lines* views);  // answers the one to propose
bool heal_bodies(double tolerance);               // false: the user was told why not

}  // namespace QDS::Trans

QDUTILSINT_EXPORT int TransCheckFileName(std::string* path, int type, int mode);  // 1: it can be used
QDUTILSINT_EXPORT int TransShowFile(const std::string& title, const std::string& path, bool as_message);
QDUTILSINT_EXPORT void TransReviewLog(const std::string& path, int kind, bool exporting);

QDUTILSINT_EXPORT QDS::Trans::Names TransExportDefaultNames(int kind, int box, const std::string& extension,
                                                            const std::string& part, bool output_chosen);
std::string TransPartGetCurrentDrawing(tag_t part);  // its name; empty when it has none
void TransExportInitFilter(QDUI_selection_s* selection);
int TransExportSelectClass(std::vector<tag_t>* selected, QDUI_selection_s* selection);
void TransExportMergeSelection(const std::vector<tag_t>& selected, std::set<tag_t>* objects);
int TransExportChooseDrawings(tag_t part, std::set<tag_t>* drawings);
void TransExportChooseProjectDrawing(tag_t part, std::string* name);
void TransExportChooseProjectView(const std::string& file, QDS::Trans::Lines views, std::string* name);
void TransExportCreateAssembly(tag_t source, const std::string& file);
