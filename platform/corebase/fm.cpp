#include "corebase/fm.h"

#include <cstdint>

#include "corebase/cfi.h"

constexpr std::size_t length_size = 4;  // before each record, the low byte first

int FM_write_file(const std::string& spec, const std::vector<std::string>& records) {
    std::string contents;
    for (const std::string& record : records) {
        for (std::size_t i = 0; i < length_size; ++i) contents += static_cast<char>(record.size() >> 8 * i);
        contents += record;
    }
    return CFI_replace_file(spec, contents);
}

std::optional<std::vector<std::string>> FM_read_file(const std::string& spec) {
    std::string contents;
    if (CFI_read_file(spec, &contents)) return std::nullopt;
    std::vector<std::string> records;
    for (std::string_view rest = contents; !rest.empty();) {
        if (rest.size() < length_size) return std::nullopt;
        std::size_t length = 0;
        for (std::size_t i = 0; i < length_size; ++i)
            length |= std::size_t{static_cast<std::uint8_t>(rest[i])} << 8 * i;
        rest.remove_prefix(length_size);
        if (rest.size() < length) return std::nullopt;
        records.emplace_back(rest.substr(0, length));
        rest.remove_prefix(length);
    }
    return records;
}
