// ZIP archives: named entries with checksums. Errors are raised.
#pragma once
#include <ctime>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

constexpr int ZIP_damaged = 580211, ZIP_too_large = 580213;

// For all entries of an archive together, since a small file may unpack to anything. A test may set it.
inline std::size_t ZIP_most_bytes = std::size_t{1} << 30;
// A small file that unpacks to a large entry would keep the session busy for long. Ours never pack beyond 230 times.
inline std::size_t ZIP_large_entry = std::size_t{16} << 20, ZIP_most_times = 250;

struct ZIP_entry_s {
    std::string bytes;
    std::time_t time = 0;  // of its last change, to two seconds
};
using ZIP_entries_t = std::map<std::string, ZIP_entry_s>;
using ZIP_checksums_t = std::map<std::string, std::uint32_t>;  // by the entries' names: they tell two archives apart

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
    ZIP_checksums_t checksums() const;
    ZIP_entry_s read(const std::string& name);

private:
    std::shared_ptr<const std::string> m_bytes;
    std::shared_ptr<struct zip> m_archive;
    std::size_t m_allowance = ZIP_most_bytes;
};
