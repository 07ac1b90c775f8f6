#include "modelstore/qaf.h"

#include "corebase/cfi.h"
#include "modelstore/part_container.h"
#include "vaultservice/vault.h"

static std::string entry_of(const std::string& folder) { return std::string(PART_folder_prefix) + folder; }

static ZIP_entries_t* folders_in_memory(const std::string& file) {
    const tag_t part = PART_ask_part_of_filename(PART_resolve_file_spec(file));
    return part ? &PART_file_state(part).folders : nullptr;
}

static std::map<std::string, ZIP_reader::Stats> list(const std::string& file) {
    const ZIP_entries_t* open = folders_in_memory(file);
    if (!open) return PART_open_container(file).list();
    std::map<std::string, ZIP_reader::Stats> entries;
    for (const auto& [name, entry] : *open) entries[name] = {entry.bytes.size(), entry.time};
    return entries;
}

static int change(const std::string& file, const std::function<void(ZIP_entries_t&)>& edit) {
    return PART_try(file, [&] {
        if (ZIP_entries_t* open = folders_in_memory(file)) return edit(*open);
        std::optional<CFI_turn> turn;
        if (!VAULT_is_managed_name(file)) turn.emplace(PART_resolve_file_spec(file));
        ZIP_reader container = PART_open_container(file);
        ZIP_entries_t entries;
        for (const auto& [name, stats] : container.list()) entries[name] = container.read(name);
        edit(entries);
        PART_write_container(file, entries);
    });
}

int QAF_meta_ask_folders(const std::string& file, std::vector<std::string>* folders) {
    folders->clear();
    return PART_try(file, [&] {
        for (const auto& [name, stats] : list(file))
            if (name.starts_with(PART_folder_prefix)) folders->push_back(name.substr(PART_folder_prefix.size()));
    });
}

int QAF_meta_ask_folder_stats(const std::string& file, const std::string& folder, QAF_folder_stats_s* stats) {
    std::map<std::string, ZIP_reader::Stats> entries;
    if (const int error = PART_try(file, [&] { entries = list(file); })) return error;
    const auto found = entries.find(entry_of(folder));
    if (found == entries.end()) return CFI_not_found;
    *stats = {found->second.size, found->second.time};
    return 0;
}

bool QAF_does_folder_exist(const std::string& file, const std::string& folder) {
    QAF_folder_stats_s stats;
    return QAF_meta_ask_folder_stats(file, folder, &stats) == 0;
}

int QAF_ask_data(const std::string& file, const std::string& folder, std::string* data) {
    QAF_folder_stats_s stats;
    if (const int error = QAF_meta_ask_folder_stats(file, folder, &stats)) return error;
    return PART_try(file, [&] {
        const ZIP_entries_t* open = folders_in_memory(file);
        *data = open ? open->at(entry_of(folder)).bytes : PART_open_container(file).read(entry_of(folder)).bytes;
    });
}

int QAF_write_data(const std::string& file, const std::string& folder, std::string data) {
    return change(file,
                  [&](ZIP_entries_t& entries) { entries[entry_of(folder)] = {std::move(data), std::time(nullptr)}; });
}

int QAF_delete_folder(const std::string& file, const std::string& folder) {
    if (!QAF_does_folder_exist(file, folder)) return CFI_not_found;
    return change(file, [&](ZIP_entries_t& entries) { entries.erase(entry_of(folder)); });
}
