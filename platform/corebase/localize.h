// For a file of many texts, which says its name and its usual context once:
//
//   constexpr System::L10N::Localizer localize{"bui_part_open", "File->Open"};
//   refuse(localize("NoSuchFile", "This part file does not exist."));
#pragma once
#include "corebase/l10n.h"

namespace QDS::System::L10N {

struct Localizer {
    const char *source, *context = "";

    std::string operator()(const char* key, const char* text) const { return (*this)(key, text, context); }
    std::string operator()(const char* key, const char* text, const char* other_context) const {
        return Localize(source, key, text, other_context).to_locale();
    }
};

}  // namespace QDS::System::L10N
