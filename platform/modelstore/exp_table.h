// Parameter tables: formulas for some expressions of a part, kept under a name with their units. While a table is
// active, its expressions have those and are locked.
#pragma once
#include <map>
#include <set>

#include "modelstore/exp_queries.h"

struct EXP_linked_s;

namespace QDS::Expression {

class ExpressionParameterTable final : public PART_member, public ExpJq::IExpInformationClient {
public:
    // With the formulas that they have now; they belong to one part, and are at least one. 0, or a code of
    // exp_errors.h.
    [[nodiscard]] static int Create(const std::string& name, const std::vector<EXP_generic*>& expressions,
                                    ExpressionParameterTable** made);
    static std::vector<ExpressionParameterTable*> Of(tag_t part);  // the oldest first

    // For copies of its expressions in another part; the formulas are translated into the names there. They keep the
    // last values of what isn't open and of `lost_parts`, named by their files. False where that has changed any.
    bool CopyTo(const std::function<EXP_generic*(const EXP_generic*)>& copy_of,
                const std::function<std::string(const std::string& formula)>& translate,
                const std::set<std::string>& lost_parts = {}) const;

    static void Rename(tag_t part, const std::string& variable, const std::string& name);  // in the formulas of all
    // Its formulas, with the names and values that the expressions of other parts have now.
    EXP_linked_s GetLinked() const;
    // 0, or the code that `change` has answered.
    [[nodiscard]] int ChangeLinks(const std::function<int(EXP_linked_s*)>& change);

    std::string GetUserObjectName() const override { return m_name; }
    bool IsActive() const { return m_active; }
    struct Row {
        EXP_generic* expression;
        std::string formula;
        Part::Unit::TypeRef unit;
        Formula::PlainUnits plain_units;
    };
    std::vector<Row> GetRows() const;  // without those whose expressions were deleted
    std::vector<EXP_generic*> GetExpressions() const { return m_expressions.get(); }  // by rows; null for those
    // For those that were deleted, by rows, with names that differ from theirs.
    void GiveBack(const std::map<std::size_t, EXP_generic*>& expressions,
                  const std::map<std::string, std::string>& new_names);

    static ExpressionParameterTable* FindActive(const EXP_generic* expression);  // that sets it; may be null

    // Tables that share an expression with it are no longer active. 0, or with nothing changed a code of exp_errors.h.
    [[nodiscard]] int Activate();
    void Deactivate();  // the formulas stay

    Kind GetExpInformationKind() const override { return parameter_table; }
    std::vector<std::string> DescribeExpReference() const override;

private:
    struct Foreign {  // a name of another part in the formulas
        std::string name;
        Formula::Value last_value;
        void fields(auto& archive) { archive(name, last_value); }
    };
    void set_linked(const EXP_linked_s& linked);
    void add_sources(const EXP_generic* expression);  // those of its present formula
    void give_sources(const Row& row) const;          // its expression then knows what the formula here means
    void cascade_destroy() override;
    void loaded() override;
    OM::String m_name{1, "name"};
    OM::RefArray<EXP_generic> m_expressions{2, "tabled"};
    OM::Array<std::string> m_formulas{3, "formulas"};
    OM::Value<bool> m_active{4, "active"};
    OM::Array<Part::Unit::TypeRef> m_units{5, "units"};
    OM::Array<EXP_generic::Lock> m_own_locks{6, "own_locks"};  // come back when the table is no longer active
    OM::Array<Formula::PlainUnits> m_plain_units{7, "plain_units"};
    OM::Array<Foreign> m_foreign{8, "foreign"};
    OM::RefArray<PART_member> m_sources{9, "tabled_sources"};  // a stub for each of m_foreign
};

}  // namespace QDS::Expression
