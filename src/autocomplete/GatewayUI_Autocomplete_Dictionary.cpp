#include "completion_tree.h"
#include "corebase/cfi.h"
#include "corebase/env.h"

namespace QDS::GatewayUI::Autocomplete {

int Dictionary::m_instanceCounter = 0;

Dictionary::Dictionary(DictionaryID id)
    : m_id(id),
      m_listener_name(UString::format("GatewayUI::Autocomplete::Dictionary-%d", ++m_instanceCounter).to_locale()) {
    AddContextEventListener(this, 8);
}
Dictionary::~Dictionary() {
    RemoveContextEventListener(this);
    DLOG__free_completion_tree(&m_tree);
}

void Dictionary::OnActiveContextEvent(const ActiveContextEvent* event) {
    if (event->IsPostNotificationEvent() && event->IsWorkPartChangeEvent()) OnWorkPartChanged(event);
}

void Dictionary::AddString(const UString& word) { DLOG__insert_completion_word(&m_tree, word, "", false, NULL_TAG); }
bool Dictionary::IsWordInDictionary(const UString& word) const {
    return !word.empty() && DLOG__find_completion_word(m_tree, word);
}
void Dictionary::ClearDictionary() {
    DLOG__free_completion_tree(&m_tree);
    SetInvalid(true);
}

bool Dictionary::IsCorvidRunning() { return System::EnvironmentVariable("CORVID_IS_RUNNING").IsEnabled(); }

void Dictionary::LoadDictionaryFromFile(const UString& path) {
    std::ifstream file = CFI_open_file(path.to_locale());
    for (std::string line; CFI_read_line(file, &line);)
        if (!line.starts_with('#')) AddString(line);
}

}  // namespace QDS::GatewayUI::Autocomplete
