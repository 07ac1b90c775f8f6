// What only the files exp*.cpp may do to an expression. Nothing here checks, unless its name says so.
#pragma once
#include <optional>
#include <set>
#include <unordered_map>

#include "modelstore/exp.h"
#include "modelstore/part_table.h"
#include "modelstore/stub.h"

inline tag_t EXP_part_of(const PART_member* member) { return OM_ask_object_tag(member->GetPart()); }

// Says who once had a name, or asked for it. Undo brings names back, so a name that goes stays in here: whoever
// looks one up checks.
class EXP_name_index {
public:
    bool add(tag_t part, const std::string& name, tag_t member) {  // false: it was there already
        return m_names[part][name].insert(member).second;
    }
    void remove(tag_t part, const std::string& name, tag_t member) { m_names[part][name].erase(member); }
    const std::set<tag_t>& find(tag_t part, const std::string& name) const {
        static const std::set<tag_t> none;
        const auto* names = m_names.find(part);
        if (!names) return none;
        const auto found = names->find(name);
        return found == names->end() ? none : found->second;
    }

private:
    PART_table<std::unordered_map<std::string, std::set<tag_t>>> m_names;
};

struct EXP_linked_s;

struct EXP_editor {
    using EXP_generic = QDS::EXP_generic;
    using TypeRef = QDS::Part::Unit::TypeRef;

    // ---- exp.cpp ----
    static EXP_generic* create(tag_t part, const std::string& name, EXP_generic::Type type, TypeRef unit);
    static EXP_generic* create_with_formula(tag_t part, const std::string& name, const std::string& formula,
                                            EXP_generic::Type type, TypeRef unit);
    static void name(EXP_generic* expression, const std::string& name);
    static void set(EXP_generic* expression, const std::string& formula);
    static void set_unit(EXP_generic* expression, TypeRef unit) { expression->m_unit = unit; }
    static void set_plain_units(EXP_generic* expression, std::optional<QDS::Formula::PlainUnits> units);
    // That the expression would have with this formula.
    static QDS::Formula::PlainUnits plain_units_for(const EXP_generic* expression, const std::string& formula,
                                                    TypeRef unit);
    static void rename_in_formula(EXP_generic* user, const std::string& from, const std::string& to) {
        user->m_formula = EXP_generic::Text(user->m_formula->renamed(from, to));  // its links stay
    }
    static void evaluate(EXP_generic* expression);
    static void evaluate_all(const std::vector<tag_t>& changed);  // those, and all that follow them
    static void wait_for(tag_t part, const std::string& name, const EXP_generic* user);  // until the part has it again

    static bool feeds(const EXP_generic* from, const EXP_generic* to);  // through any others, in any part; or the same
    // For many edits in one go, where a search for each would take their square: meanwhile check_formula lets circles
    // pass, and check_no_circle looks for them afterwards.
    struct CirclesUnchecked {
        CirclesUnchecked() { ++count; }
        ~CirclesUnchecked() { --count; }
        CirclesUnchecked(const CirclesUnchecked&) = delete;
        static inline int count = 0;
    };
    // Of one expression, whether it lies on a circle. Of several, it may also refuse one that merely follows a circle.
    static int check_no_circle(const std::vector<EXP_generic*>& changed);
    static int refuse_circle(const EXP_generic* expression);
    static int check_name(tag_t part, const std::string& name);
    // The expression is null for one that is still to be made.
    static int check_formula(tag_t part, const EXP_generic* expression, const std::string& formula,
                             EXP_generic::Type type, TypeRef unit,
                             const std::optional<QDS::Formula::PlainUnits>& plain = {});

    // ---- exp_interpart.cpp ----
    struct Source {  // a foreign name of a formula
        std::string name;
        QDS::Formula::Value last_value;
        PART_stub* stub;
        EXP_generic* expression() const { return dynamic_cast<EXP_generic*>(PART_resolve(stub)); }
        bool leads_to(const std::string& part) const;  // by its file or its name
        bool operator==(const Source& other) const {
            return name == other.name && stub == other.stub && QDS::Formula::are_same(last_value, other.last_value);
        }
    };
    static std::vector<Source> sources(const EXP_generic* expression);
    static std::optional<Source> find_source(const EXP_generic* expression, const std::string& name);  // null has none
    static void set_sources(EXP_generic* expression, const std::vector<Source>& sources);

    static PART_stub* overridden_stub(const EXP_generic* expression);
    static EXP_generic* overridden(const EXP_generic* expression);
    static void set_overridden(EXP_generic* expression, EXP_generic* target);
    static std::string write_override(const EXP_generic* overrider, const EXP_generic* target);  // the target's formula
    static void pass_override_on(const EXP_generic* overrider);  // it goes, and another one may have its turn

    // The expressions that have it among their "sources", or as "overridden".
    static std::vector<EXP_generic*> foreign_referrers(const EXP_generic* expression, std::string_view attribute);
    static void follow_names(EXP_generic* expression);  // of other parts and their expressions, which may have new ones
    static void follow_names(tag_t part, EXP_linked_s* linked);
    static void follow_other_parts(EXP_generic* expression);
    static bool has_lost(const EXP_generic* user, tag_t part, const std::string& name);  // the other part's expression
    static bool has_successor(const EXP_generic* user);    // another has the name of one that it has lost
    static void take_successors(EXP_generic* expression);  // whoever writes a formula means what has the name now
    static void log_part(const EXP_generic* changed);

    // ---- exp_failure.cpp ----
    static void suspect(const EXP_generic* expression);         // it has just lost its value or a source
    static void note_successor(const EXP_generic* expression);  // of a source that it had lost
    static void note_namesake(const EXP_generic* expression);   // of what it had lost in its own part
    static void keep_lost_value(EXP_generic* expression);       // while its formula lacks a name
    static std::optional<QDS::Formula::Value> forget_lost_value(const EXP_generic* expression);

private:
    static void link(EXP_generic* expression);
    static bool lacks_name(const EXP_generic* expression);  // in its own part
    static void put(EXP_generic* expression, QDS::Formula::Value value);
};

// Formulas of one part, and what their foreign names mean.
struct EXP_linked_s {
    std::vector<std::string> formulas;
    std::vector<EXP_editor::Source> sources;
    void rename(const std::string& from, const std::string& to) {
        for (std::string& formula : formulas) formula = QDS::Formula(formula).renamed(from, to);
    }
    // The formulas keep the last values. A source without one stays: whoever wants its formula is told.
    void fix(const std::function<bool(const EXP_editor::Source&)>& is_lost);
};
