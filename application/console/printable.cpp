#include "application/console/printable.h"

std::string printable(const std::string& text) {
    constexpr unsigned char del = 0x7f, lead_of_c1 = 0xc2, first_c1 = 0x80, last_c1 = 0x9f;  // in UTF-8
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const unsigned char byte = text[i], next = i + 1 < text.size() ? text[i + 1] : 0;
        if (byte == lead_of_c1 && next >= first_c1 && next <= last_c1)
            ++i;
        else if (byte == '\n' || byte == '\t' || (byte >= ' ' && byte != del))
            plain += text[i];
    }
    return plain;
}
