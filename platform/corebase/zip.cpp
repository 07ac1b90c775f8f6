#include "corebase/zip.h"

#include <zip.h>

#include <array>

#include "corebase/error.h"

using Source = std::unique_ptr<zip_source_t, decltype(&zip_source_free)>;

static void need(bool done, const char* what) {
    if (!done) throw QDS::Error::Exception(ZIP_damaged, what);
}

// The archive takes a share of the source.
static std::shared_ptr<zip> open(const Source& source, int flags) {
    zip* archive = source ? zip_open_from_source(source.get(), flags, nullptr) : nullptr;
    need(archive, "this is no whole archive");
    zip_source_keep(source.get());
    return {archive, zip_discard};
}

// ---- Writing ----
static void add(zip* archive, const std::string& name, const ZIP_entry_s& entry) {
    constexpr int fastest = 1;
    Source source(zip_source_buffer(archive, entry.bytes.data(), entry.bytes.size(), 0), zip_source_free);
    const zip_int64_t index = source ? zip_file_add(archive, name.c_str(), source.get(), ZIP_FL_ENC_GUESS) : -1;
    need(index >= 0, "an entry cannot be added");
    std::ignore = source.release();
    zip_set_file_compression(archive, index, ZIP_CM_DEFLATE, fastest);
    if (entry.time) zip_file_set_mtime(archive, index, entry.time, 0);
}

std::string ZIP_pack(const ZIP_entries_t& entries) {
    std::size_t unpacked = 0;
    for (const auto& [name, entry] : entries) unpacked += entry.bytes.size();
    if (unpacked > ZIP_most_bytes)
        throw QDS::Error::Exception(ZIP_too_large, std::to_string(unpacked) + " bytes are too many");
    const Source buffer(zip_source_buffer_create(nullptr, 0, 0, nullptr), zip_source_free);
    std::unique_ptr<zip, decltype(&zip_discard)> archive(
        buffer ? zip_open_from_source(buffer.get(), ZIP_TRUNCATE, nullptr) : nullptr, zip_discard);
    need(archive != nullptr, "there is no room for an archive");
    zip_source_keep(buffer.get());
    for (const auto& [name, entry] : entries) add(archive.get(), name, entry);
    need(zip_close(archive.get()) == 0, "the archive cannot be finished");
    std::ignore = archive.release();

    zip_stat_t stat;
    need(zip_source_stat(buffer.get(), &stat) == 0 && zip_source_open(buffer.get()) == 0, "the archive is lost");
    std::string bytes(stat.size, '\0');
    const zip_int64_t size = zip_source_read(buffer.get(), bytes.data(), bytes.size());
    zip_source_close(buffer.get());
    need(size == std::ssize(bytes), "the archive is lost");
    return bytes;
}

// ---- Reading ----
ZIP_reader::ZIP_reader(const std::filesystem::path& file)
    : m_archive(
          open({zip_source_file_create(file.c_str(), 0, -1, nullptr), zip_source_free}, ZIP_RDONLY | ZIP_CHECKCONS)) {}

ZIP_reader::ZIP_reader(std::shared_ptr<const std::string> bytes)
    : m_bytes(std::move(bytes)),
      m_archive(open({zip_source_buffer_create(m_bytes->data(), m_bytes->size(), 0, nullptr), zip_source_free},
                     ZIP_RDONLY | ZIP_CHECKCONS)) {}

std::map<std::string, ZIP_reader::Stats> ZIP_reader::list() const {
    std::map<std::string, Stats> entries;
    for (zip_int64_t index = 0; index < zip_get_num_entries(m_archive.get(), 0); ++index) {
        zip_stat_t stat;
        need(zip_stat_index(m_archive.get(), index, 0, &stat) == 0, "an entry cannot be found");
        entries[stat.name] = {stat.size, stat.mtime};
    }
    return entries;
}

ZIP_checksums_t ZIP_reader::checksums() const {
    ZIP_checksums_t sums;
    for (zip_int64_t index = 0; index < zip_get_num_entries(m_archive.get(), 0); ++index) {
        zip_stat_t stat;
        need(zip_stat_index(m_archive.get(), index, 0, &stat) == 0, "an entry cannot be found");
        sums[stat.name] = stat.crc;
    }
    return sums;
}

static bool is_swollen(const zip_stat_t& stat) {
    return stat.size > ZIP_large_entry && stat.size / ZIP_most_times > stat.comp_size;
}

ZIP_entry_s ZIP_reader::read(const std::string& name) {
    zip_stat_t stat;
    need(zip_stat(m_archive.get(), name.c_str(), 0, &stat) == 0, "an entry is missing");
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen_index(m_archive.get(), stat.index, 0),
                                                                  zip_fclose);
    need(file && stat.size <= m_allowance && !is_swollen(stat), "an entry cannot be unpacked");
    m_allowance -= stat.size;

    // The checksum is compared only when one reads past the end.
    ZIP_entry_s entry{{}, stat.mtime};
    std::array<char, 1 << 16> piece;
    while (const zip_int64_t size = zip_fread(file.get(), piece.data(), piece.size())) {
        need(size > 0 && entry.bytes.size() + size <= stat.size, "an entry is damaged");
        entry.bytes.append(piece.data(), size);
    }
    return entry;
}
