#include "application/part_library/library.h"

#include "application/options.h"
#include "application/start.h"
#include "corebase/error.h"
#include "userwords/user.h"

static std::unique_ptr<QDS::DBC>& library() {
    static auto& library = *new std::unique_ptr<QDS::DBC>;
    return library;
}
QDS::DBC* ask_part_library() { return library().get(); }
void open_part_library(const std::string& folder) { library() = std::make_unique<QDS::DBC>(folder); }
std::string needs_part_library() {
    return library() ? "" : "Start with --library FOLDER, or choose Sample Part Library first.";
}

static std::string named_folder;
static const Option option{{.name = "--library",
                            .value = "FOLDER",
                            .help = "Finds parts in the library of that folder.",
                            .take = [](const std::string& folder) { named_folder = folder; }}};

static void open_named_library() {
    if (named_folder.empty()) return;
    const int error = ERROR_catch("library", [] {
        open_part_library(named_folder);
        return 0;
    });
    if (error) UI_print("The library " + named_folder + " was not opened: " + ERROR_decode(error));
}
static const SessionStep step{{.name = "part library", .start = open_named_library, .stop = [] { library().reset(); }}};
