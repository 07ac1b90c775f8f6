/*
 * Turns conditions such as "[length]>=20" into SQL with bound values and runs it on the records of
 * one class. A query only collects texts; they are taken apart in select, when Count or Execute
 * names the class, so most errors in them come up there. Both methods build their statement with
 * select, so they choose records by the same rules. Lengths are kept in millimetres, and are
 * converted on the way in and out when the library is set to inches.
 */
#include "partbase/qry.h"

#include <cmath>

#include "corebase/database.h"
#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "corebase/numbers.h"
#include "corebase/text.h"
#include "corebase/trim.h"
#include "partbase/dbc.h"
#include "partbase/rset.h"

using namespace QDS;

static const OM::Class<QRY, OM::MethodicObject> query_class{"QDS::QRY", "QDS::QRY", 1, OM::window};
static const OM::Class<QRY_trans, QRY> transient_class{"QDS::QRY_trans", "QDS::QRY", 2, OM::window};
QRY_trans* QRY_transFactory::transient_query(const void*, const void*) { return OM_create_object<QRY_trans>(); }

static const ERROR_texts texts{{QRY_no_condition, "A condition names an attribute and compares it: [length]>=20"},
                               {QRY_no_such_attribute, "The class has no attribute of that name."},
                               {QRY_no_number, "This attribute takes a number, as in 20, >=20 or <20."},
                               {QRY_no_such_class, "The library has no such class that can be searched."}};

// ---- Conditions ----
namespace {
// Several signs may share a code. Going from code to sign, the first in the table is taken, so
// QRY_equals is written as "==" and QRY_differs as "!=".
struct Relation {
    std::string_view sign;
    QRY_relop_e code;
};
// The longer ones first, since some begin with others.
constexpr Relation relations[] = {{">=", QRY_at_least}, {"<=", QRY_at_most}, {"!=", QRY_differs},
                                  {"<>", QRY_differs},  {"==", QRY_equals},  {">", QRY_greater},
                                  {"<", QRY_less},      {"=", QRY_equals},   {"~", QRY_matches}};
}  // namespace

// Takes the first sign in the table that the text begins with, so the text must have no blanks in
// front. Answers null if there is none.
static const Relation* find_relation(const std::string& text) {
    const auto* found =
        std::ranges::find_if(relations, [&](auto& relation) { return text.starts_with(relation.sign); });
    return found == std::end(relations) ? nullptr : found;
}

QRY_criterion_s QRY_split_query(const std::string& text, QRY_relop_e otherwise) {
    const std::string criterion(STR_trim(text));
    const Relation* relation = find_relation(criterion);
    const std::string value = relation ? std::string(STR_trim(criterion.substr(relation->sign.size()))) : criterion;
    // Each code of QRY_relop_e has an entry in the table, so this finds one. With QRY_matches as
    // the default, "M8*" gives "~ " and "M8*".
    if (!relation) relation = std::ranges::find(relations, otherwise, &Relation::code);
    return {std::string(relation->sign) + " ", value};  // the blank keeps "> =" from being read as ">="
}

void QRY::AddCondition(const std::string& condition, int) {
    // Only the bracket can be checked here, since the attributes depend on the class, which isn't
    // known yet.
    if (!condition.starts_with('[')) ERROR_raise(QRY_no_condition, "qry", __LINE__);
    m_conditions.push_back(condition);
}

QRY* QRY::Merge(const QRY* other, int) {
    m_conditions.insert(m_conditions.end(), other->m_conditions.begin(), other->m_conditions.end());
    return this;
}

// ---- Statements ----
constexpr double millimetres_per_inch = 25.4;

// In LIKE, "*" and "?" have other signs, and those stand for themselves after a backslash.
static std::string make_pattern(const std::string& text) {
    std::string pattern;
    for (const char character : text) {
        // A backslash is escaped as well, since it is the escape sign itself. So "M8*_5" becomes
        // "M8%\_5", where only the percent sign is a wildcard.
        if (character == '%' || character == '_' || character == '\\') pattern += '\\';
        pattern += character == '*' ? '%' : character == '?' ? '_' : character;
    }
    return pattern;
}

// LIKE itself ignores the case of all others, and is quicker without our help.
static bool has_letters_beyond_ascii(const std::string& text) {
    // Without the cast, such a byte is negative where char is signed, and would never be found.
    return std::ranges::any_of(text, [](char byte) { return static_cast<unsigned char>(byte) >= 0x80; });
}

static double read_number(const std::string& text) {
    const std::optional number = STR_read_number<double>(text);
    if (!number) ERROR_raise(QRY_no_number, "qry", __LINE__);
    return *number;
}

namespace {
// The statement grows condition by condition. Each place added to the SQL needs its values added
// in the same order, or later conditions would be bound to the wrong ones.
struct Statement {
    DB_sql sql;
    std::vector<DB_value> values;

    void compare_text(QRY_relop_e relation, const std::string& value) {
        // Indexed by QRY_relop_e, so the order must be that of the enum, here and in
        // compare_number.
        static const DB_sql signs[] = {
            " < ?"_sql, " <= ?"_sql, " > ?"_sql, " >= ?"_sql, " = ?"_sql, " <> ?"_sql, " LIKE ? ESCAPE '\\'"_sql};
        sql += signs[relation];
        // Only a pattern is put in lower case; the other relations compare the text as it was
        // given.
        values.push_back(relation == QRY_matches ? UString(make_pattern(value)).to_lower().to_locale() : value);
    }
    // Numbers that differ by less than their last digits are equal: 0.1 inches are 2.54 millimetres.
    void compare_number(QRY_relop_e relation, double number) {
        // The margin grows with the number, but is at least 1e-9, so that it doesn't vanish near
        // 0. For 20 it is 2e-8.
        const double margin = 1e-9 * std::max(1.0, std::abs(number)), less = number - margin, more = number + margin;
        static const DB_sql signs[] = {" < ?"_sql,
                                       " <= ?"_sql,
                                       " > ?"_sql,
                                       " >= ?"_sql,
                                       " BETWEEN ? AND ?"_sql,
                                       " NOT BETWEEN ? AND ?"_sql,
                                       " BETWEEN ? AND ?"_sql};
        sql += signs[relation];
        // The bound moves so that nearly equal numbers count as equal: ">=20" asks for at least
        // 19.99999998, and "<20" for less than that. So each record with a number meets exactly
        // one of the two.
        switch (relation) {
            case QRY_less:
            case QRY_at_least:
                values.emplace_back(less);
                break;
            case QRY_at_most:
            case QRY_greater:
                values.emplace_back(more);
                break;
            // These have two places, for both ends of the range. For a number, "~" means the same
            // as "=".
            default:
                values.insert(values.end(), {less, more});
        }
    }
};

struct Condition {
    const DBC_attribute_s* attribute;
    QRY_relop_e relation;
    std::string value;
};
}  // namespace

// The attribute is looked for among the class's, since a name may hold a bracket.
static Condition take_apart(const std::string& text, const std::vector<const DBC_attribute_s*>& attributes) {
    int error = QRY_no_such_attribute;
    for (const DBC_attribute_s* attribute : attributes)
        for (const std::string& name : {attribute->name, attribute->label}) {
            // A name that fits isn't final until a sign follows. With attributes "a" and "a]b",
            // the text "[a]b]=1" fits "[a]" first, but "b]=1" begins with no sign, so the search
            // goes on to "a]b".
            if (!text.starts_with("[" + name + "]")) continue;
            const std::string comparison(STR_trim(text.substr(name.size() + 2)));
            if (const Relation* relation = find_relation(comparison))
                return {attribute, relation->code, std::string(STR_trim(comparison.substr(relation->sign.size())))};
            // The attribute exists but isn't compared, so this error replaces the one for an
            // unknown name, unless a later attribute fits.
            error = QRY_no_condition;
        }
    ERROR_raise(error, "qry", __LINE__);
}

static const DBC_class_s& find_class(const DBC* library, const char* name) {
    const DBC_class_s* found = library->FindClass(name);
    // A library without a file has no classes, so it ends here too, before Count or Execute asks
    // for its file.
    if (!found || !found->query || *found->query == "NOQUERY") ERROR_raise(QRY_no_such_class, "qry", __LINE__);
    return *found;
}

static Statement select(DB_sql what, const DBC& library, const DBC_class_s& in_class,
                        const std::vector<std::string>& conditions) {
    // The "WHERE 1" lets each condition begin with AND, and finds all records when there is none.
    // For class 3 with the length in column 2, "[length]>=20" adds " AND (a2) >= ?".
    Statement statement{what + " FROM records_"_sql + in_class.id + " WHERE 1"_sql, {}};
    for (const std::string& text : conditions) {
        const auto [attribute, relation, value] = take_apart(text, library.AskAttributes(in_class));
        // The pattern will be in lower case, and LIKE wouldn't match "Ä" with "ä", so the column
        // has to be lowered too.
        const bool folds = attribute->type == 's' && relation == QRY_matches && has_letters_beyond_ascii(value);
        statement.sql += (folds ? " AND to_lower(a"_sql : " AND (a"_sql) + attribute->column + ")"_sql;
        if (attribute->type == 's') {
            statement.compare_text(relation, value);
            continue;
        }
        const bool in_inches = attribute->is_length && library.IsInInches();
        // The records hold millimetres, so 2 typed in inches is compared as 50.8.
        statement.compare_number(relation, read_number(value) * (in_inches ? millimetres_per_inch : 1));
    }
    return statement;
}

int QRY::Count(const DBC* library, const char* in_class, int) const {
    const auto [sql, values] = select("SELECT count(*)"_sql, *library, find_class(library, in_class), m_conditions);
    DB_rows rows = library->AskFile().ask_with(sql, values);
    // A count gives one row even when nothing is found, so the answer needs no check.
    rows.next();
    return static_cast<int>(rows.integer(0));
}

RSET* QRY::Execute(const DBC* library, const char* in_class, int) const {
    const DBC_class_s& searched = find_class(library, in_class);
    DB_sql what = "SELECT key"_sql;
    // The columns here and those of the SELECT grow together, the key first: the value at place i
    // of a row goes to columns[i].
    std::vector<RSET::Column> columns{{DBC_key_column, RSET_text}};
    for (const DBC_attribute_s* attribute : library->AskAttributes(searched)) {
        what += ", a"_sql + attribute->column;
        // Must be the same factor as millimetres_per_inch, or a value shown in the results
        // wouldn't find its own record again.
        if (attribute->is_length && library->IsInInches()) what += " / 25.4"_sql;
        // The name is the library's handle and isn't copied, so the record set must not be used
        // after the library is gone.
        columns.push_back({attribute->name.c_str(), attribute->type == 'i'   ? RSET_integer
                                                    : attribute->type == 'd' ? RSET_real
                                                                             : RSET_text});
    }
    const auto [sql, values] = select(what, *library, searched, m_conditions);
    for (DB_rows rows = library->AskFile().ask_with(sql + " ORDER BY rowid"_sql, values); rows.next();)
        for (std::size_t i = 0; i < columns.size(); ++i) columns[i].values.push_back(rows.text(static_cast<int>(i)));
    return new RSET(std::move(columns));
}
