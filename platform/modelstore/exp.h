// Expressions: the named values of a part. Each has a formula that may use other expressions, and is brought up to date
// by the update cycle when something that it uses has changed.
//
// exp_edit.h changes them as a user may, exp_queries.h answers what editors ask, exp_group.h sorts them into groups,
// exp_interpart.h ties them to other parts, exp_attribute.h to attributes, and exp_file.h writes and reads them.
#pragma once
#include "modelstore/formula.h"
#include "modelstore/part.h"

struct EXP_editor;

namespace QDS {

class EXP_generic : public PART_member {
public:
    enum Type { Number, String, Boolean, Integer, Point, Vector, List };
    enum Lock { unlocked, locked_by_user, locked_by_rule, locked_by_table };        // why its formula can't be edited
    enum Origin { by_user, by_system, by_measure, by_attribute, by_rule };          // who made it
    enum OverrideLock { overridable, no_override_by_user, no_override_by_system };  // whether an assembly may set it
    friend constexpr Type last_of(Type) { return List; }
    friend constexpr Origin last_of(Origin) { return by_rule; }
    friend constexpr OverrideLock last_of(OverrideLock) { return no_override_by_system; }
    friend constexpr Lock last_of(Lock) { return locked_by_table; }

    std::string GetUserObjectName() const override { return m_name; }
    const std::string& GetVarName() const { return m_name; }
    const std::string& GetFormula() const { return m_formula->text(); }  // with its comment
    const Formula::Value& GetValue() const { return m_value; }           // may be an error
    Type GetType() const { return m_type; }
    Part::Unit::TypeRef GetUnit() const { return m_unit; }
    Formula::PlainUnits GetPlainUnits() const;  // those that its formula was written in, here or in another part
    const std::string& GetDescription() const { return m_description; }
    Lock GetLock() const { return m_lock; }
    Origin GetOrigin() const { return m_origin; }
    OverrideLock GetOverrideLock() const { return m_override_lock; }
    bool IsNoUpdate() const { return m_no_update; }   // it keeps its value, whatever becomes of what it uses
    bool IsUpToDate() const;                          // its formula would give the value that it has
    int GetTimestamp() const { return GetNumber(); }  // grows with every expression of the part
    bool IsInProductInterface() const { return m_in_product_interface; }
    std::vector<EXP_generic*> GetUsed() const { return m_uses.all(); }  // those of its own part in its formula
    std::vector<EXP_generic*> GetUsers() const;                         // those of its own part whose formulas use it

    void SetDescription(const std::string& text) { m_description = text; }
    void SetLock(Lock lock) { m_lock = lock; }
    void SetOrigin(Origin origin) { m_origin = origin; }
    void SetOverrideLock(OverrideLock lock) { m_override_lock = lock; }
    void SetNoUpdate(bool on) { m_no_update = on; }
    void SetInProductInterface(bool in);

protected:
    void cascade_destroy() override;
    void loaded() override;

private:
    friend ::EXP_editor;
    struct Text : Formula {  // a formula and how it is written
        explicit Text(std::string text) : Formula(text), m_text(std::move(text)) {}
        const std::string& text() const { return m_text; }
        void fields(OM::Archive& archive) {
            archive(m_text);
            if (archive.reading()) *this = Text(m_text);
        }
        std::string m_text;
    };
    struct Foreign {  // a name of another part in the formula
        std::string name;
        Formula::Value value;  // the last that was seen, which stands in while that part is closed
        void fields(auto& archive) { archive(name, value); }
    };
    OM::String m_name{1, "name"}, m_description{2, "description"};
    OM::Value<Text> m_formula{3, "formula", Text("0")};
    OM::Value<Formula::Value> m_value{4, "value", Formula::Error{}};
    OM::Value<Type> m_type{5, "type", Number};
    OM::Value<Part::Unit::TypeRef> m_unit{6, "unit"};
    OM::LinkSet<EXP_generic> m_uses{7, "uses"};
    OM::Value<bool> m_in_product_interface{8, "in_product_interface"};  // of what other parts may refer to
    OM::Value<Lock> m_lock{9, "lock", unlocked};
    OM::Value<Origin> m_origin{10, "origin", by_user};
    OM::Value<OverrideLock> m_override_lock{11, "override_lock", overridable};
    OM::Value<bool> m_no_update{12, "no_update"};
    OM::Array<Foreign> m_foreign{13, "foreign"};
    OM::RefArray<PART_member> m_sources{14, "sources"};   // a stub for each of m_foreign
    OM::Ref<PART_member> m_overridden{15, "overridden"};  // a stub for the expression that it sets in a component
    // Where they aren't the system of its part and its own unit.
    OM::Value<std::optional<Formula::PlainUnits>> m_plain_units{16, "plain_units"};
};
using EXP_expression = EXP_generic;  // one that is expected to be a number

}  // namespace QDS

// These heed no locks, and leave the code of a refusal in EXP_ask_error_data (exp_errors.h).
// A name must not be taken in the part. Null, with the reason, when there can be no such expression.
QDS::EXP_generic* EXP_create(tag_t part, const std::string& name, const std::string& formula,
                             QDS::EXP_generic::Type type = QDS::EXP_generic::Number, QDS::Part::Unit::TypeRef unit = {},
                             std::string* reason = nullptr);
// False, with the reason and nothing changed, when the formula is wrong. One that is the same keeps its value in
// another unit, unless it is a mere number.
bool EXP_edit(QDS::EXP_generic* expression, const std::string& formula, std::string* reason = nullptr);
bool EXP_edit_with_units(QDS::EXP_generic* expression, QDS::Part::Unit::TypeRef unit, const std::string& formula,
                         std::string* reason = nullptr);
// Formulas that use the expression are written anew.
bool EXP_rename(QDS::EXP_generic* expression, const std::string& name, std::string* reason = nullptr);

const char* EXP_ask_type_name(QDS::EXP_generic::Type type);  // "Number", "String", "Boolean", "Integer", "Point", ...

QDS::EXP_generic* EXP_generic_ask_exp_of_var(tag_t part, const std::string& name);
enum EXP_sort_t { EXP_by_name = 0, EXP_oldest_first = 1, EXP_newest_first = 2 };
std::vector<QDS::EXP_generic*> EXP_ask_sorted_exps(tag_t part, EXP_sort_t order = EXP_by_name);

// The value of a formula as if an expression of the part had it. The unit may be empty; so may the part.
QDS::Formula::Value EXP_ask_value_of_exp_str(tag_t part, const std::string& formula,
                                             QDS::Part::Unit::TypeRef unit = {});
QDS::Formula::Value EXP_ask_value_of_exp_str(tag_t part, const std::string& formula, QDS::Part::Unit::TypeRef unit,
                                             const QDS::Formula::PlainUnits& plain);
QDS::Formula::Value EXP_ask_value_of_exp_str(tag_t part, const std::string& formula, QDS::EXP_generic::Type type,
                                             QDS::Part::Unit::TypeRef unit = {});
// The value that the expression would have.
QDS::Formula::Value EXP_ask_value_if_edited(const QDS::EXP_generic* expression, const std::string& formula,
                                            QDS::Part::Unit::TypeRef unit);

// The names that a formula uses, each once. 0, or 1 for one that can't be read.
int EXP_ask_vars_of_exp_str(const std::string& formula, std::vector<std::string>* names);

// For lists of names: called with the tag of an expression before it loses its name or is deleted, and when it has got
// a name or is there again. During an undo the part is half changed: take note and look later.
CALLBACK_registered_fn_s* EXP_add_name_cb(CALLBACK_fn_t function, void* client);
