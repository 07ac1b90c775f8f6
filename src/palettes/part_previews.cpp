#include "src/palettes/part_previews.h"

#include <algorithm>
#include <utility>

#include "corebase/error.h"
#include "modelstore/qaf.h"
#include "toolshelf/rtenv.h"
#include "vaultlink/qaf_manager.h"
#include "vaultlink/qdmgr.h"

using Window = PAL__window_info_s;

// ---- Part files ----
static bool is_part_file(const std::string& file) {
    return std::ranges::count(PAL__part_types, CFI_get_file_type(file)) && CFI_ask_file_exist(file) == 0;
}

// The latest picture of the part itself. One save writes all of them, and the part's own counts then.
static std::string choose_folder(const std::string& file) {
    std::vector<std::string> folders;
    if (QAF_meta_ask_folders(file, &folders)) return "";
    std::pair<std::time_t, bool> latest{0, true};
    std::string chosen;
    for (const std::string& folder : folders) {
        const auto has = [&](const char* text) { return folder.find(text) != std::string::npos; };
        QAF_folder_stats_s stats;
        if (!folder.starts_with("images") || has("model_views") || has("drafting/images") ||
            QAF_meta_ask_folder_stats(file, folder, &stats))
            continue;
        const std::pair changed{stats.modified, folder == "images/preview"};
        if (changed <= latest) continue;
        latest = changed;
        chosen = folder;
    }
    return chosen;
}

static std::optional<std::string> read_preview(const std::string& file) {
    std::string picture;
    const int failed = ERROR_catch("palettes/part_previews", [&] {
        const std::string folder = choose_folder(file);
        return folder.empty() ? CFI_not_found : QAF_ask_data(file, folder, &picture);
    });
    return failed ? std::nullopt : std::optional(picture);
}

// ---- Managed parts ----
static void fetch(PAL__part_cache_s* cache) {
    const std::set<std::string> pending = std::exchange(cache->pending, {});
    if (pending.empty()) return;
    auto* manager = QDS::PDM::QAFManager::GetInstance();
    manager->CachePartQAFFiles({pending.begin(), pending.end()});
    for (const std::string& part : pending) cache->files[part] = manager->GetCachedPartQAFFile(part);
}

// Each is looked for once, as long as the window lives.
static std::string resolve(PAL__part_cache_s* cache, const std::string& part) {
    fetch(cache);
    if (const auto found = cache->files.find(part); found != cache->files.end()) return found->second;
    return cache->files[part] = QDMGR_decode_cli_part_file(part);
}

// ---- For the list ----
void PAL__announce_file(TNL_thumbnail_list_s* list, const std::string& file) {
    Window* window = RTENV_ask_qdmanager_active() ? PAL__find_window_by_thumbnail_list(list) : nullptr;
    if (window && !window->part_cache.files.contains(file)) window->part_cache.pending.insert(file);
}

std::optional<std::string> PAL__load_preview(TNL_thumbnail_list_s* list, const std::string& file) {
    if (is_part_file(file)) return read_preview(file);
    Window* window = RTENV_ask_qdmanager_active() ? PAL__find_window_by_thumbnail_list(list) : nullptr;
    const std::string fetched = window ? resolve(&window->part_cache, file) : "";
    return fetched.empty() ? std::nullopt : read_preview(fetched);
}
