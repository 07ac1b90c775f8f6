// Texts in the user's language. A text without a translation stands for itself.
//
// A catalogue is a file <kit>/localization/<QDII_LANG>/<name>.xml:
//   <catalogue>
//     <text key="Membership Error">Fehler der Zugehörigkeit</text>
//     <text source="delete_cm_confirm" key="ParentsTitle">Fehlende Eltern</text>
//   </catalogue>
#pragma once
#include "corebase/text.h"

// Texts may begin with "##" and a number, which tells translators apart what is the same word in English. It is never
// shown. The flag asks for UTF-8, which it is anyway.
const char* nat110(const char* text, bool utf8 = false);

namespace QDS::System::L10N {

// The source is the file that uses the text, the context a hint for translators.
UString Localize(const char* source, const char* key, const char* text, const char* context = "");

void Register(const std::string& catalogue);

struct LibraryRegistrant {
    explicit LibraryRegistrant(const char* library) { Register(library); }
};

}  // namespace QDS::System::L10N
