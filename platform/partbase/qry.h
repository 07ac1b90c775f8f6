// Queries of a part library. A condition is a text, "[length]>= 20", with the attribute's name or its label. It is
// taken apart: the attribute must be one of the class's, and the value is bound. So a text finds just itself, whatever
// it holds.
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "corebase/om.h"

enum {
    QRY_no_condition = 1970021,
    QRY_no_such_attribute = 1970022,
    QRY_no_number = 1970023,
    QRY_no_such_class = 1970024
};

enum QRY_relop_e { QRY_less, QRY_at_most, QRY_greater, QRY_at_least, QRY_equals, QRY_differs, QRY_matches };

// Takes apart what the user types for one attribute: ">=20", "M8*". Without an operator, the default one holds. Blanks
// around the value don't count.
struct QRY_criterion_s {
    std::string relation, value;  // a condition is made of both
};
QRY_criterion_s QRY_split_query(const std::string& text, QRY_relop_e otherwise);

namespace QDS {
class DBC;
class RSET;

class QRY : public OM::MethodicObject {
public:
    void Clear() { m_conditions.clear(); }
    void AddCondition(const std::string& condition, int = 1);  // all of them must hold
    QRY* Merge(const QRY* other, int = 1);                     // answers the query that has the conditions of both
    // The class's records that it finds. Errors are raised.
    int Count(const DBC* library, const char* in_class, int = 0) const;
    RSET* Execute(const DBC* library, const char* in_class, int = 0) const;  // the receiver deletes it
    void Finish() {}  // whoever made it needs no more of it than its record set

private:
    std::vector<std::string> m_conditions;
};

class QRY_trans : public QRY {};  // lives until OM_delete_object
struct QRY_transFactory {
    static QRY_trans* transient_query(const void* = nullptr, const void* = nullptr);
};

}  // namespace QDS
