#include "widgetry/session/diagnostics.h"

#include <algorithm>

#include "corebase/diagnostic.h"
#include "widgetry/dialogs/message.h"

namespace QDS::Diagnostic {

DiagnosticsRepository& DiagnosticsRepository::GetInstance() {
    static auto& repository = *new DiagnosticsRepository;
    return repository;
}

void DiagnosticsRepository::Log(Entry entry) {
    LogDiagnostic(entry.text);
    m_entries.push_back(std::move(entry));
}

void DiagnosticsRepository::Remove(int type, int owner) {
    std::erase_if(m_entries, [&](const Entry& entry) {
        if (entry.type != type || entry.owner != owner) return false;
        if (MT_ask_status_area() == entry.text) mtStatusAreaImmediate("");
        return true;
    });
}

void DiagnosticsRepository::Show(int owner) const {
    const auto latest = std::ranges::find(m_entries.rbegin(), m_entries.rend(), owner, &Entry::owner);
    if (latest != m_entries.rend()) mtStatusAreaImmediate(latest->text);
}

}  // namespace QDS::Diagnostic
