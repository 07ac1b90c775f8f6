// What the application doesn't model about its objects, and a test can set: a record for each object, for the session.
//
//   static QDS::Facts<DWG_facts_s> facts;
//   DWG_facts_s& DWG_facts(tag_t object) { return facts[object]; }  // to set them
//   const DWG_facts_s& DWG_ask_facts(tag_t object) { return facts.ask(object); }
#pragma once
#include <map>

#include "corebase/archive.h"

namespace QDS {

template <class Record> class Facts {
public:
    using Owner = tag_t (*)(tag_t object);
    explicit Facts(Owner ask_owner = [](tag_t object) { return object; }) : m_ask_owner(ask_owner) {}  // whose they are

    Record& operator[](tag_t object) { return m_records[m_ask_owner(object)]; }
    const Record& ask(tag_t object) const {  // those of an ordinary object unless some were set
        static const Record& ordinary = *new Record{};
        if (m_records.empty()) return ordinary;
        const auto found = m_records.find(m_ask_owner(object));
        return found == m_records.end() ? ordinary : found->second;
    }
    const std::map<tag_t, Record>& all() const { return m_records; }

private:
    const Owner m_ask_owner;
    std::map<tag_t, Record>& m_records = *new std::map<tag_t, Record>;  // some ask while the program ends
};

}  // namespace QDS
