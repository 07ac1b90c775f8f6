// Where the modelling kernel has its files.
#pragma once
#include <string>

struct MODL_kernel_files_s {
    std::string schema_directory;            // of its data exchange
    std::string journal, journal_directory;  // of all that it is asked; empty while it writes none
};
MODL_kernel_files_s& MODL_kernel_files();
inline bool MODL_is_journal_on() { return !MODL_kernel_files().journal.empty(); }
