#include "corebase/archive.h"

#include <bit>
#include <cstring>

#include "corebase/error.h"

static_assert(std::endian::native == std::endian::little, "files hold real numbers as such machines do");

namespace QDS::OM {

void Archive::refuse(const std::string& what) { throw Error::Exception(damaged_archive, what); }
void Archive::refuse_as_newer(const std::string& what) { throw Error::Exception(newer_archive, what); }

void Archive::bytes(void* data, std::size_t size) {
    if (!m_reading) {
        m_written.append(static_cast<const char*>(data), size);
        return;
    }
    if (size > m_unread.size()) refuse("the data end too early");
    std::memcpy(data, m_unread.data(), size);
    m_unread.remove_prefix(size);
}

// Seven bits to a byte, the lowest first; the eighth says that more follow.
std::uint64_t Archive::number(std::uint64_t value, std::uint64_t most) {
    constexpr unsigned bits = 7, more = 1 << bits;
    if (m_reading) {
        value = 0;
        unsigned char byte = more;
        for (unsigned shift = 0; byte & more; shift += bits) {
            if (shift >= 64) refuse("a number is too long");
            bytes(&byte, 1);
            value |= std::uint64_t{byte % more} << shift;
        }
    } else {
        std::uint64_t rest = value;
        for (; rest >= more; rest >>= bits) m_written += static_cast<char>(rest | more);
        m_written += static_cast<char>(rest);
    }
    if (value > most) refuse("a number is out of range");
    return value;
}

std::uint64_t Archive::choice(std::uint64_t value, std::uint64_t last) {
    value = number(value, m_reading ? UINT64_MAX : last);
    if (value > last) refuse_as_newer("choice " + std::to_string(value) + " of " + std::to_string(last));
    return value;
}

std::size_t Archive::count(std::size_t value) { return number(value, m_reading ? m_unread.size() : UINT64_MAX); }

std::uint64_t Archive::fields(std::uint64_t all, std::uint64_t first) {
    const std::uint64_t present = choice(all, all);
    if (present < first) refuse("a record lacks fields");
    return present;
}

}  // namespace QDS::OM
