#include "corebase/l10n.h"

#include <map>
#include <pugixml.hpp>
#include <utility>
#include <vector>

#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/sys.h"

namespace {
struct Catalogues {
    std::vector<std::string> unread;  // libraries register while they load, before there is a language
    std::map<std::pair<std::string, std::string>, std::string> texts;  // by source and key

    static Catalogues& get() {
        static auto& catalogues = *new Catalogues;
        return catalogues;
    }
};
}  // namespace

static void read(const std::string& name) {
    const char* language = ENV_translate_variable("QDII_LANG");
    if (!language) return;
    const std::string path = SYS_ask_kit_directory() + "/localization/" + language + "/" + name + ".xml";
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_file(path.c_str());
    if (result.status == pugi::status_file_not_found) return;
    if (!result) ERROR_lprintf("Cannot read the texts of %s: %s\n", path.c_str(), result.description());
    for (const pugi::xml_node text : document.document_element().children("text"))
        Catalogues::get().texts.try_emplace({text.attribute("source").value(), text.attribute("key").value()},
                                            text.child_value());
}

static const char* translate(const char* source, const char* key) {
    auto& [unread, texts] = Catalogues::get();
    for (const std::string& name : std::exchange(unread, {})) read(name);
    const auto found = texts.find({source, key});
    return found == texts.end() ? nullptr : found->second.c_str();
}

void QDS::System::L10N::Register(const std::string& catalogue) { Catalogues::get().unread.push_back(catalogue); }

QDS::UString QDS::System::L10N::Localize(const char* source, const char* key, const char* text, const char*) {
    const char* translation = translate(source, key);
    return translation ? translation : text;
}

const char* nat110(const char* text, bool) {
    if (!text) return nullptr;
    if (const char* translation = translate("", text)) return translation;
    if (text[0] != '#' || text[1] != '#') return text;
    std::size_t digits = 2;
    while (text[digits] >= '0' && text[digits] <= '9') ++digits;
    return digits > 2 ? text + digits : text;
}
