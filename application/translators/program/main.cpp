// The translators "iges", "step203qd" and "step214qd":
//
//   NAME INPUT o=OUTPUT [d=SETTINGS] [l=LOG]
//
// A part is exported, any other file imported. They have no settings, and know nothing of the data management.
#include <cstdlib>
#include <map>

#include "application/translators/exported_state.h"
#include "corebase/batch.h"
#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "featureops/exchange.h"
#include "modelstore/duc.h"
#include "modelstore/part_file.h"
#include "modelstore/part_source.h"

using namespace QDS;

constexpr int output_has_changed = 580242, update_waits = 580243;
static const ERROR_texts texts{
    {output_has_changed, "Another export has written the output file meanwhile."},
    {update_waits, "The geometry waits for its update. End the delay, and save the part before it is exported."}};

static void read_load_options() {
    if (const char* search = ENV_translate_variable(PART_search_variable)) PART_read_search(search);
    const char* name = ENV_translate_variable("QDII_LOAD_OPTIONS");
    if (!name) return;
    PART_load_options_s& options = ASSY_ask_load_options();
    const std::string key = "LoadOptions_SearchPaths: ";
    std::ifstream file = CFI_open_file(name);
    for (std::string line; CFI_read_line(file, &line);)
        if (line.starts_with(key)) {
            options.search = PART_from_search_directories;
            options.directories = {CFI_ask_path(line.substr(key.size()))};
        }
}

static int export_part(const std::string& input, const std::string& output, Zelt::Format format, std::string& log) {
    read_load_options();
    tag_t part = NULL_TAG;
    KQ_PART_load_status_s status;
    if (const int error = PART_load(input, &part, &status)) return error;
    for (const auto& [file, code, other] : status.entries) log += "Warning: " + file + ": " + ERROR_decode(code) + "\n";
    for (const auto& [file, code, other] : status.entries)
        if (!PART_is_part_loaded(file)) return code;  // the file would lack a component
    const std::vector<tag_t> waiting = DUC_ask_waiting_parts();
    for (const tag_t behind : waiting) log += "Not up to date: " + PART_ask_filename_of_part(behind) + "\n";
    if (!waiting.empty()) return update_waits;
    if (const char* sign = ENV_translate_variable(CFI_reading_sign)) CFI_delete_file(sign);
    // Chosen objects come in a part that is only for them, beside the script: its name would tell the receiver nothing.
    if (CFI_ask_file_exist(CFI_remove_extension(input) + ".cmd") == 0)
        TAG_ask<PART_part>(part)->SetFile(PART_get_stripped_leaf(output), input);
    for (const std::string& datum : MODL_ask_left_out(part)) log += "Not in the file: " + datum + "\n";
    for (const std::string& title : MODL_ask_left_attributes(part)) log += "Not in the file: attribute " + title + "\n";
    for (const std::string& line : describe_exported_state(part)) log += line + "\n";
    const CFI_turn turn(output);
    const char* stamp = ENV_translate_variable(CFI_output_stamp);
    return stamp && CFI_ask_stamp(output) != stamp ? output_has_changed : MODL_export_geometry(part, output, format);
}

static int import_part(const std::string& input, const std::string& output, Zelt::Format format, std::string& log) {
    const tag_t part =
        PART_create(PART_get_stripped_leaf(output).c_str(), PART_resolve_file_spec(output).c_str(), PART_metric);
    PART_note_source(part, input);
    std::vector<tag_t> created;
    std::vector<std::string> gaps;
    if (const int error = MODL_import_geometry(part, input, format, &created, &gaps)) return error;
    log += "Objects created: " + std::to_string(created.size()) + "\n";
    for (const std::string& gap : gaps) log += "Warning: " + gap + "\n";
    const int error = PART_save(part);
    return error || gaps.empty() ? error : Zelt::incomplete_file;  // the part has what there is
}

int main(int count, char** arguments) {
    const std::map<std::string, Zelt::Format> formats{
        {"iges", Zelt::iges}, {"step203qd", Zelt::step_203}, {"step214qd", Zelt::step_214}};
    const auto format = formats.find(std::filesystem::path(arguments[0]).stem());
    if (count < 3 || format == formats.end()) return EXIT_FAILURE;
    std::map<std::string, std::string> options;
    for (int i = 2; i < count; ++i)
        if (const std::string word = arguments[i]; word.size() > 2) options[word.substr(0, 2)] = word.substr(2);
    const std::string input = arguments[1], output = options["o="],
                      name = format->second == Zelt::iges ? "IGES" : "STEP";
    const bool exporting = CFI_get_file_type(input) == CFI_part && CFI_get_file_type(output) != CFI_part;

    std::string log =
        (exporting ? "Orvane to " + name : name + " to Orvane") + "\nInput:  " + input + "\nOutput: " + output + "\n";
    const int error = ERROR_catch(
        "translator", [&] { return (exporting ? export_part : import_part)(input, output, format->second, log); });
    log += error == Zelt::incomplete_file ? "Translation incomplete: "
           : error                        ? "Translation failed: "
                                          : "Translation complete.";
    log += (error ? ERROR_decode(error) : "") + "\n";
    const bool log_lost = options.contains("l=") && CFI_replace_file(options["l="], log);
    std::_Exit(error || log_lost ? EXIT_FAILURE : EXIT_SUCCESS);  // nothing is left to put away
}
