#include "application/part_library/library.h"

#include "application/options.h"
#include "application/start.h"
#include "corebase/cfi.h"
#include "corebase/error.h"
#include "modelstore/part_confinement.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "reusekit/kru.h"
#include "userwords/user.h"

static bool has_standard_parts(const std::string& folder) {
    std::error_code none;
    return std::filesystem::exists(CFI_ask_path(folder) / "parts.db", none);
}
std::unique_ptr<QDS::DBC> read_part_library() { return std::make_unique<QDS::DBC>(CFI_ask_path(KRU_ask_library())); }

QDS::Listeners<std::function<void()>>& when_part_library_is_opened() {
    static auto& listeners = *new QDS::Listeners<std::function<void()>>;
    return listeners;
}

// What the library keeps is for everybody: the session may use it, but not save it.
static void protect(tag_t part) {
    if (!PART_ask_confining_folder(PART_ask_filename_of_part(part)).empty()) PART_facts(part).read_only = true;
}

// It has templates, standard parts or both.
void open_part_library(const std::string& folder) {
    if (has_standard_parts(folder) || !std::filesystem::is_directory(CFI_ask_path(folder)))
        const QDS::DBC readable(CFI_ask_path(folder));
    KRU_open_library(folder);
    std::ranges::for_each(PART_ask_parts(), protect);
    when_part_library_is_opened().tell();
}
std::string needs_part_library() {
    if (KRU_ask_library().empty()) return "Start with --library FOLDER, or choose Sample Part Library first.";
    if (has_standard_parts(KRU_ask_library())) return "";
    return "The library " + KRU_ask_library() + " has no parts.db, and so no standard parts.";
}

static std::string named_folder;
static const Option option{{.name = "--library",
                            .value = "FOLDER",
                            .help = "Finds standard parts, templates and what an assembly lacks in that folder.",
                            .take = [](const std::string& folder) { named_folder = folder; }}};

static void start() {
    const auto on_open = [](int, void* part, void*) -> void* {
        protect(*static_cast<tag_t*>(part));
        return nullptr;
    };
    PART_add_open_part_cb(on_open, nullptr);
    if (named_folder.empty()) return;
    if (!std::filesystem::is_directory(CFI_ask_path(named_folder)))
        return UI_print("The library " + named_folder + " was not opened: there is no such folder.");
    const int error = ERROR_catch("library", [] {
        open_part_library(named_folder);
        return 0;
    });
    if (error) UI_print("The library " + named_folder + " was not opened: " + ERROR_decode(error));
}
static const SessionStep step{{.name = "part library", .start = start}};
