#include "modelstore/exp_table.h"

#include <set>

#include "modelstore/exp_edit.h"
#include "modelstore/exp_text.h"
#include "modelstore/exp_units.h"
#include "modelstore/part_table.h"
#include "undoledger/undo.h"

namespace QDS::Expression {

using Table = ExpressionParameterTable;
static const OM::Class<Table, PART_member> table_class{"QDS::Expression::ExpressionParameterTable", "QDS::EXP", 6};

// Undo brings tables back, so none is taken out: whoever looks one up checks it.
static auto& tables_by_part = *new PART_table<std::set<tag_t>>;

std::vector<Table*> Table::Of(tag_t part) {
    std::vector<Table*> tables;
    if (const std::set<tag_t>* all = tables_by_part.find(part))
        for (const tag_t tag : *all)
            if (auto* table = TAG_ask<Table>(tag)) tables.push_back(table);
    return tables;
}

int Table::Create(const std::string& name, const std::vector<EXP_generic*>& expressions, Table** made) {
    *made = nullptr;
    if (expressions.empty()) return EXP_refuse(EXP_not_found, NULL_TAG, "A table needs at least one expression.");
    PART_part* part = expressions.front()->GetPart();
    if (name.empty()) return EXP_refuse(EXP_bad_name, part->tag(), "A table needs a name.");
    if (std::ranges::count(Of(part->tag()), name, &Table::GetUserObjectName))
        return EXP_refuse(EXP_name_in_use, part->tag(), "There is a table \"" + name + "\" already.");
    Table* table = *made = OM_create_object<Table>();
    table->SetPart(part);
    tables_by_part[part->tag()].insert(table->tag());
    table->m_name = name;
    table->m_expressions = expressions;
    for (const EXP_generic* expression : expressions) {
        table->m_formulas.edit().push_back(EXP_GetRhsString(expression));
        table->m_units.edit().push_back(expression->GetUnit());
        table->m_plain_units.edit().push_back(expression->GetPlainUnits());
    }
    return 0;
}

void Table::CopyTo(const std::function<EXP_generic*(const EXP_generic*)>& copy_of,
                   const std::function<std::string(const std::string&)>& translate) const {
    std::vector<EXP_generic*> copies;
    std::vector<std::string> formulas;
    for (std::size_t i = 0; i < m_expressions.size(); ++i) {
        copies.push_back(m_expressions[i] ? copy_of(m_expressions[i]) : nullptr);
        formulas.push_back(translate(m_formulas.get()[i]));
    }
    const auto first = std::ranges::find_if(copies, [](const EXP_generic* copy) { return copy != nullptr; });
    if (first == copies.end()) return;
    PART_part* part = (*first)->GetPart();
    std::string name = m_name;
    for (int suffix = 1; std::ranges::count(Of(part->tag()), name, &Table::GetUserObjectName); ++suffix)
        name = m_name.get() + "_" + std::to_string(suffix);
    auto* table = OM_create_object<Table>();
    table->SetPart(part);
    tables_by_part[part->tag()].insert(table->tag());
    table->m_name = name;
    table->m_expressions = copies;
    table->m_formulas = formulas;
    table->m_units = m_units.get();
    for (std::size_t i = 0; i < m_expressions.size(); ++i)
        table->m_plain_units.edit().push_back(m_expressions[i] ? ask_plain_units(i) : Formula::PlainUnits());
    if (!m_active) return;
    table->m_own_locks = m_own_locks.get();
    table->m_active = true;
    for (EXP_generic* copy : copies)
        if (copy && copy->GetLock() != EXP_generic::locked_by_rule) copy->SetLock(EXP_generic::locked_by_table);
}

void Table::Rename(tag_t part, const std::string& variable, const std::string& name) {
    for (Table* table : Of(part)) {
        std::vector<std::string> formulas = table->m_formulas;
        for (std::string& formula : formulas) formula = Formula(formula).renamed(variable, name);
        if (formulas != table->m_formulas.get()) table->m_formulas = std::move(formulas);
    }
}

std::vector<std::pair<EXP_generic*, std::string>> Table::GetRows() const {
    std::vector<std::pair<EXP_generic*, std::string>> rows;
    for (std::size_t i = 0; i < m_expressions.size(); ++i)
        if (m_expressions[i]) rows.emplace_back(m_expressions[i], m_formulas.get()[i]);
    return rows;
}

Table* Table::FindActive(const EXP_generic* expression) {
    const auto tables = OM_ask_referrers<Table>(expression, "tabled");
    const auto active = std::ranges::find_if(tables, &Table::IsActive);
    return active == tables.end() ? nullptr : *active;
}

Formula::PlainUnits Table::ask_plain_units(std::size_t row) const {
    if (!m_plain_units->empty()) return m_plain_units.get()[row];
    const Part::Unit::TypeRef unit = m_units->empty() ? m_expressions[row]->GetUnit() : m_units.get()[row];
    return {static_cast<Part::Unit::System>(PART_ask_units(GetPart()->tag())), unit};
}

int Table::Activate() {
    UNDO_change change("", UNDO_hidden);
    std::vector<EXP_generic::Lock> own_locks(m_expressions.size());
    for (std::size_t i = 0; i < m_expressions.size(); ++i) {
        EXP_generic* expression = m_expressions[i];
        if (!expression) continue;
        for (Table* other : OM_ask_referrers<Table>(expression, "tabled")) other->Deactivate();
        const Part::Unit::TypeRef unit = m_units->empty() ? expression->GetUnit() : m_units.get()[i];
        const EXP_written_in own_units(ask_plain_units(i));
        if (const int error = EXP_generic_edit_exp_with_units(expression, unit, m_formulas.get()[i])) return error;
        own_locks[i] = expression->GetLock();
        if (own_locks[i] != EXP_generic::locked_by_rule) expression->SetLock(EXP_generic::locked_by_table);
    }
    m_own_locks = std::move(own_locks);
    m_active = true;
    change.keep();
    return 0;
}

void Table::Deactivate() {
    if (!m_active) return;
    m_active = false;
    for (std::size_t i = 0; i < m_expressions.size(); ++i)
        if (EXP_generic* expression = m_expressions[i];
            expression && expression->GetLock() == EXP_generic::locked_by_table)
            expression->SetLock(m_own_locks->empty() ? EXP_generic::unlocked : m_own_locks.get()[i]);
}

std::vector<std::string> Table::DescribeExpReference() const { return {nat110("Parameter table: ") + m_name.get()}; }

void Table::cascade_destroy() {
    if (GetPart() && !GetPart()->is_being_deleted()) Deactivate();
}

void Table::loaded() {
    if (m_formulas->size() != m_expressions.size()) OM::Archive::refuse("a parameter table lacks formulas");
    if (!m_units->empty() && m_units->size() != m_expressions.size())
        OM::Archive::refuse("a parameter table lacks units");
    if (!m_plain_units->empty() && m_plain_units->size() != m_expressions.size())
        OM::Archive::refuse("a parameter table lacks the units of plain numbers");
    if (!m_own_locks->empty() && m_own_locks->size() != m_expressions.size())
        OM::Archive::refuse("a parameter table lacks locks");
    tables_by_part[GetPart()->tag()].insert(tag());
}

}  // namespace QDS::Expression
