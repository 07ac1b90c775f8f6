// A vault with a thousand folders of a hundred items each.
#include "vaultservice/vault.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

#include "corebase/database.h"
#include "qdutilsint/data_management/document_browser.h"
#include "userwords/user.h"

// Makes a vault in a temporary directory, fills it by SQL and times how long the document browser
// takes to open one of its folders. The inserts bypass the vault's own functions and belong to one
// DB_change, which has to be kept at the end. VAULT_open comes first, as the inserts need the
// tables and the folder 1 that they name as parent. The vault is made once for the process and
// removed at its exit.
static std::filesystem::path make_vault() {
    std::string name = (std::filesystem::temp_directory_path() / "orvane-bench-XXXXXX").string();
    const std::filesystem::path path = std::filesystem::path(mkdtemp(name.data())) / "vault";
    VAULT_open(path);
    DB_file file(path, DB_read_write);
    DB_change change(file);
    file.run(
        "WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < 999) "
        "INSERT INTO folder (parent, name) SELECT 1, 'user ' || i FROM n"_sql);
    // Item i goes to folder 2 + i / 100, which relies on the new folders being numbered from 2:
    // items 0 to 99 go to folder 2 and the last, 99999, to folder 1001. "user 500" is then folder
    // 502, with items 50000 to 50099.
    file.run(
        "WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < 99999) "
        "INSERT INTO item (number, name, type, folder) SELECT i, 'plate', 'Item', 2 + i / 100 FROM n"_sql);
    file.run("INSERT INTO revision (item, name, version, bytes) SELECT id, 'A', 1, 'x' FROM item"_sql);
    change.keep();
    return path;
}

static void opening_a_folder(benchmark::State& state) {
    static const std::filesystem::path vault = make_vault();
    // Registered after the static path is constructed, so it runs before that is destroyed. The
    // parent is the directory from mkdtemp, so the vault goes with it.
    std::atexit([] { std::filesystem::remove_all(vault.parent_path()); });
    VAULT_service().active = true;
    for (auto _ : state) {
        // The dialog is made anew for each round, but just the opening of the folder is timed.
        state.PauseTiming();
        DLOG_BROWSE_QDMGR__create_dialog(DLOG_BROWSE_QDMGR_anything, nullptr, 0, nullptr, nullptr);
        state.ResumeTiming();
        UI_do("open \"user 500\"");
    }
}
BENCHMARK(opening_a_folder)->Unit(benchmark::kMillisecond);
