// Batch scripts, carried out without a shell. A line has one of these forms, or the whole script is refused:
//
//   @echo TEXT    set NAME=VALUE    cd FOLDER    del FILE    cat FILE >> FILE
//   :LABEL    if NOT ERRORLEVEL NUMBER goto LABEL    FOLDER/PROGRAM ARGUMENT...
//
// Blanks and interpreter characters stand in double quotes, or in a value behind "^". "%%" is a per cent sign, and
// "%NAME%" a variable, whose value never changes what the line does.
#pragma once
#include <optional>
#include <string>
#include <vector>

constexpr std::size_t CFI_longest_script_line = 8191;

// Outside text as a piece of a line; nothing where it holds a quote or a line break.
std::optional<std::string> CFI_script_word(const std::string& text, bool always_quoted = false);
std::optional<std::string> CFI_script_value(const std::string& text);  // for "set"

// Carries the script out with these variables ("NAME=value") beside ours; in a process of its own, unless we wait for
// it. 0, or the system's error number when it is refused or can't be started.
struct CFI_job_files_s {  // that it is going to write, as far as somebody cares; their names are taken while it runs
    std::string result{}, log{};
};
int CFI_spawn_script(const std::string& script, bool wait, const std::vector<std::string>& environment = {},
                     const CFI_job_files_s& files = {});
bool CFI_is_promised(const std::string& file);        // to a job that still runs
void CFI_wait_for_promised(const std::string& file);  // for whoever reads it; the user may end that
struct CFI_script_jobs_s {
    struct Ended {
        std::string result;
        bool failed = false, lacks_log = false;  // one that it was to write
    };
    int running = 0, failed = 0;
    std::vector<Ended> ended{};  // each end is told once
};
CFI_script_jobs_s CFI_ask_script_jobs(bool wait);  // of those that nobody waited for

// A program of a job deletes the file of this variable, where it is set, once it has read its input.
constexpr char CFI_reading_sign[] = "QDII_READING_SIGN";
void CFI_wait_for_reading(const std::string& sign);  // until the job that was started last has done so, or has ended

// A program of a job writes its output only where the file still has the stamp of this variable, if that is set.
constexpr char CFI_output_stamp[] = "QDII_OUTPUT_STAMP";
std::string CFI_ask_stamp(const std::string& file);  // another after each change; "none" where there is none

// What that process does. False when the script is refused, or a program of it fails; the later lines run all the same.
bool CFI_run_script(const std::string& script);

namespace QDS::System::SearchServices {
std::string LocateConfigFile(const std::string& name);  // in the installation; empty when it is not there
}
std::vector<std::string>& ARG_get_argv();  // the program's own, its name first
