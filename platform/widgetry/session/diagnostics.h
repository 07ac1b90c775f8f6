// Diagnostics that hold until their owner takes them back, and that a dialog shows.
#pragma once
#include <string>
#include <vector>

#include "corebase/archive.h"

namespace QDS::Diagnostic {

struct Entry {
    std::string text;
    int owner, type;  // by which it is taken back
    tag_t object;     // that has logged it
};

class DiagnosticsRepository {
public:
    static DiagnosticsRepository& GetInstance();
    void Log(Entry entry);  // to the session log too
    void Remove(int type, int owner);
    const std::vector<Entry>& GetEntries() const { return m_entries; }
    void Show(int owner) const;  // its latest, in the status area

private:
    std::vector<Entry> m_entries;
};

}  // namespace QDS::Diagnostic
