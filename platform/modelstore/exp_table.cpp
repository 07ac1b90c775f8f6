#include "modelstore/exp_table.h"

#include "modelstore/exp_edit.h"
#include "modelstore/exp_editor.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_order.h"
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
        table->add_sources(expression);
    }
    return 0;
}

EXP_linked_s Table::GetLinked() const {
    EXP_linked_s linked{m_formulas, {}};
    for (const auto& [name, last_value] : m_foreign.get()) {
        EXP_editor::Source source{name, last_value, static_cast<PART_stub*>(m_sources[linked.sources.size()])};
        if (const EXP_generic* used = source.expression()) source.last_value = used->GetValue();
        // Those who follow the same have seen the value that counts here, and may soon have other formulas.
        for (const EXP_generic* user : OM_ask_referrers<EXP_generic>(source.stub, "sources"))
            for (const EXP_editor::Source& seen : EXP_editor::sources(user))
                if (seen.stub == source.stub) source.last_value = seen.last_value;
        linked.sources.push_back(source);
    }
    EXP_editor::follow_names(EXP_part_of(this), &linked);
    return linked;
}

void Table::set_linked(const EXP_linked_s& linked) {
    std::vector<Foreign> foreign;
    std::vector<PART_member*> stubs;
    for (const EXP_editor::Source& source : linked.sources) {
        foreign.push_back({source.name, source.last_value});
        stubs.push_back(source.stub);
    }
    const auto same = [](const Foreign& a, const Foreign& b) {
        return a.name == b.name && Formula::are_same(a.last_value, b.last_value);
    };
    if (linked.formulas != m_formulas.get()) m_formulas = linked.formulas;
    if (!std::ranges::equal(foreign, m_foreign.get(), same)) m_foreign = std::move(foreign);
    if (stubs != m_sources.get()) m_sources = stubs;
}

int Table::ChangeLinks(const std::function<int(EXP_linked_s*)>& change) {
    EXP_linked_s linked = GetLinked();
    if (const int error = change(&linked)) return error;
    set_linked(linked);
    return 0;
}

// The other part, and its expression, may have another name by the time that the formula is wanted.
void Table::add_sources(const EXP_generic* expression) {
    std::vector<PART_member*> stubs = m_sources.get();
    for (const EXP_editor::Source& source : EXP_editor::sources(expression)) {
        if (std::ranges::count(m_foreign.get(), source.name, &Foreign::name)) continue;
        m_foreign.edit().push_back({source.name, source.last_value});
        stubs.push_back(source.stub);
    }
    if (stubs.size() != m_sources.size()) m_sources = stubs;
}

void Table::give_sources(const Row& row) const {
    const std::vector<std::string> names = Formula(row.formula).names();
    std::vector<EXP_editor::Source> sources = EXP_editor::sources(row.expression);
    for (std::size_t i = 0; i < m_sources.size(); ++i) {
        const auto& [name, last_value] = m_foreign.get()[i];
        if (!std::ranges::count(names, name)) continue;
        std::erase_if(sources, [&](const EXP_editor::Source& source) { return source.name == name; });
        sources.push_back({name, last_value, static_cast<PART_stub*>(m_sources[i])});
    }
    EXP_editor::set_sources(row.expression, sources);
}

bool Table::CopyTo(const std::function<EXP_generic*(const EXP_generic*)>& copy_of,
                   const std::function<std::string(const std::string&)>& translate,
                   const std::set<std::string>& lost_parts) const {
    EXP_linked_s linked = GetLinked();
    const std::vector<std::string> all_linked = linked.formulas;
    linked.fix([&](const EXP_editor::Source& source) {
        return !source.expression() ||
               std::ranges::any_of(lost_parts, [&](const std::string& lost) { return source.leads_to(lost); });
    });
    std::vector<EXP_generic*> copies;
    std::vector<std::string> formulas;
    for (std::size_t i = 0; i < m_expressions.size(); ++i) {
        copies.push_back(m_expressions[i] ? copy_of(m_expressions[i]) : nullptr);
        formulas.push_back(translate(linked.formulas[i]));
    }
    const auto first = std::ranges::find_if(copies, [](const EXP_generic* copy) { return copy != nullptr; });
    if (first == copies.end()) return true;
    PART_part* part = (*first)->GetPart();
    std::string name = m_name;
    for (int suffix = 1; std::ranges::count(Of(part->tag()), name, &Table::GetUserObjectName); ++suffix)
        name = m_name.get() + "_" + std::to_string(suffix);
    auto* table = OM_create_object<Table>();
    table->SetPart(part);
    tables_by_part[part->tag()].insert(table->tag());
    table->m_name = name;
    table->m_expressions = copies;
    table->m_units = m_units.get();
    table->m_plain_units = m_plain_units.get();
    std::erase_if(linked.sources, [](const EXP_editor::Source& source) { return !source.expression(); });
    for (EXP_editor::Source& source : linked.sources) source.stub = PART_stub::For(part, source.expression());
    table->set_linked({formulas, linked.sources});
    if (m_active) {
        table->m_own_locks = m_own_locks.get();
        table->m_active = true;
        for (EXP_generic* copy : copies)
            if (copy && copy->GetLock() != EXP_generic::locked_by_rule) copy->SetLock(EXP_generic::locked_by_table);
    }
    return linked.formulas == all_linked;
}

void Table::Rename(tag_t part, const std::string& variable, const std::string& name) {
    for (Table* table : Of(part)) {
        std::vector<std::string> formulas = table->m_formulas;
        for (std::string& formula : formulas) formula = Formula(formula).renamed(variable, name);
        if (formulas != table->m_formulas.get()) table->m_formulas = std::move(formulas);
    }
}

std::vector<Table::Row> Table::GetRows() const {
    const EXP_linked_s linked = GetLinked();
    std::vector<Row> rows;
    for (std::size_t i = 0; i < m_expressions.size(); ++i)
        if (EXP_generic* expression = m_expressions[i])
            rows.push_back({.expression = expression,
                            .formula = linked.formulas[i],
                            .unit = m_units.get()[i],
                            .plain_units = m_plain_units.get()[i]});
    return rows;
}

void Table::GiveBack(const std::map<std::size_t, EXP_generic*>& expressions,
                     const std::map<std::string, std::string>& new_names) {
    for (const auto& [row, expression] : expressions) {
        if (m_expressions[row]) continue;
        m_expressions.set(row, expression);
        std::string formula = m_formulas.get()[row];
        for (const auto& [name, new_name] : new_names) formula = Formula(formula).renamed(name, new_name);
        if (formula != m_formulas.get()[row]) m_formulas.edit()[row] = formula;
    }
    if (m_active && Activate()) Deactivate();  // it may have become active without them
}

Table* Table::FindActive(const EXP_generic* expression) {
    const auto tables = OM_ask_referrers<Table>(expression, "tabled");
    const auto active = std::ranges::find_if(tables, &Table::IsActive);
    return active == tables.end() ? nullptr : *active;
}

int Table::Activate() {
    UNDO_change change("", UNDO_hidden);
    const std::vector<Row> rows = GetRows();
    std::unordered_map<const EXP_generic*, const Row*> row_of;
    std::vector<EXP_generic*> expressions;
    for (const Row& row : rows) {
        for (Table* other : OM_ask_referrers<Table>(row.expression, "tabled")) other->Deactivate();
        row_of[row.expression] = &row;
        expressions.push_back(row.expression);
    }
    // Rows may need each other by way of expressions that the table doesn't set.
    const auto needed_by = [&](const EXP_generic* expression) {
        const auto row = row_of.find(expression);
        if (row == row_of.end()) return EXP_ask_directly_used(expression);
        std::vector<EXP_generic*> needed;
        for (const std::string& name : Formula(row->second->formula).names())
            needed.push_back(EXP_generic_ask_exp_of_var(GetPart()->tag(), name));
        return needed;
    };
    for (EXP_generic* expression : EXP_needed_first(expressions, needed_by)) {
        const auto found = row_of.find(expression);
        if (found == row_of.end()) continue;
        const Row& row = *found->second;
        const EXP_written_in own_units(row.plain_units);
        give_sources(row);
        if (const int error = EXP_generic_edit_exp_with_units(expression, row.unit, row.formula, EXP_edit_only))
            return error;
        EXP_editor::evaluate_all({expression->tag()});
    }
    if (const int error = EXP_editor::check_no_circle(expressions)) return error;  // by way of other parts

    std::vector<EXP_generic::Lock> own_locks(m_expressions.size());
    for (std::size_t i = 0; i < m_expressions.size(); ++i) {
        EXP_generic* expression = m_expressions[i];
        if (!expression) continue;
        own_locks[i] = expression->GetLock();
        if (own_locks[i] != EXP_generic::locked_by_rule) expression->SetLock(EXP_generic::locked_by_table);
    }
    m_own_locks = std::move(own_locks);
    m_active = true;
    change.keep();
    return 0;
}

void Table::Deactivate() {
    set_linked(GetLinked());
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
    if (m_units->size() != m_expressions.size()) OM::Archive::refuse("a parameter table lacks units");
    if (m_plain_units->size() != m_expressions.size())
        OM::Archive::refuse("a parameter table lacks the units of plain numbers");
    if (!m_own_locks->empty() && m_own_locks->size() != m_expressions.size())
        OM::Archive::refuse("a parameter table lacks locks");
    const auto is_stub = [](const PART_member* member) { return !member || dynamic_cast<const PART_stub*>(member); };
    if (m_foreign->size() != m_sources.size() || !std::ranges::all_of(m_sources.get(), is_stub))
        OM::Archive::refuse("a parameter table's links to other parts don't fit");
    tables_by_part[GetPart()->tag()].insert(tag());
}

}  // namespace QDS::Expression
