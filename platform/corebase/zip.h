// ZIP archives: named entries with checksums. Errors are raised.
#pragma once
#include <ctime>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

constexpr int ZIP_damaged = 580211;

struct ZIP_entry_s {
    std::string bytes;
    std::time_t time = 0;  // of its last change, to two seconds
};
using ZIP_entries_t = std::map<std::string, ZIP_entry_s>;

std::string ZIP_pack(const ZIP_entries_t& entries);

// Reads only what it is asked for.
class ZIP_reader {
public:
    explicit ZIP_reader(const std::filesystem::path& file);
    explicit ZIP_reader(std::shared_ptr<const std::string> bytes);

    struct Stats {
        std::size_t size;  // as the archive claims
        std::time_t time;
    };
    std::map<std::string, Stats> list() const;
    ZIP_entry_s read(const std::string& name);

private:
    std::shared_ptr<const std::string> m_bytes;
    std::shared_ptr<struct zip> m_archive;
    std::size_t m_allowance = std::size_t{1} << 30;  // for all entries together: a small file may unpack to anything
};
