// What defines copied objects and isn't copied for itself: the methods of smart points, datums and coordinate systems,
// the measures and attributes that expressions follow, and parameter tables. It comes along where all that it refers to
// does. Else the copy stays as it is from then on, and the user is told. Analyses, the groups of expressions and what
// other applications keep about the objects come along, too.
#pragma once
#include <map>
#include <set>

#include "groupwork/copied.h"
#include "modelstore/udobj.h"
#include "spacework/scalar.h"
#include "spacework/so_method.h"

// What they need of the copying itself.
struct ASSY_copier_s {
    tag_t target;
    std::set<tag_t> left_behind;                               // expressions
    std::function<QDS::Math::Transform(tag_t part)> place_of;  // from its space and unit to the copies'
    std::function<QDS::RM_entity*(const QDS::RM_entity* original)> copy_as_it_is;
    std::function<void(tag_t original, tag_t copy)> dress;  // with its looks and its layer
    std::function<QDS::EXP_generic*(const QDS::EXP_generic* original)> copy_expression;
    std::function<std::string(tag_t part, const std::string& formula)> translate;  // into the names of the copies
    std::function<std::string(const std::string& stem)> next_name;                 // of a feature
    bool returning = false;  // to where they were cut: the tables there take them back
};

class ASSY_companions {
public:
    explicit ASSY_companions(ASSY_copier_s copier) : m_copier(std::move(copier)) {}

    void note(tag_t original, tag_t copy);
    void use(tag_t original, tag_t present);  // that is there already, and stands in for a copy
    void note_fixed(tag_t original) { m_fixed.push_back(original); }
    const std::map<tag_t, tag_t>& pairs() const { return m_copies; }
    void take_along(const std::vector<const FEATURE_RECORD*>& measures);

private:
    bool comes_along(tag_t object) const;
    tag_t copy_of(tag_t original) const;
    tag_t new_copy_of(tag_t original) const;
    tag_t in_place_of(tag_t original);
    tag_t find_component(tag_t occurrence) const;
    std::vector<tag_t> open_parts(const std::vector<tag_t>& measured) const;

    bool follow(const QDS::RM_entity& original, QDS::RM_entity* copy);
    bool keeps_its_place(SO_parms* method, QDS::RM_entity* copy, const QDS::RM_entity& original);
    SO_parms* count_from_there(SO_parms* method, const QDS::RM_entity& original);
    bool copy_measure(const SCALAR_so* original);
    FEATURE_RECORD* copy_feature(const FEATURE_RECORD& original);
    void copy_expression_link(const QDS::EXP_generic& original, QDS::EXP_generic* copy);
    void copy_tables(tag_t part, const std::set<std::string>& lost_parts);
    void copy_groups(tag_t part) const;
    void copy_analyses(tag_t part);
    std::vector<tag_t> ask_subjects() const;
    void copy_user_defined();
    bool copy_user_defined(const QDS::UDOBJ& original);
    std::set<std::string> let_go_of_lost_parts();  // their files
    void tell() const;

    const ASSY_copier_s m_copier;
    std::map<tag_t, tag_t> m_copies;
    std::vector<std::pair<tag_t, tag_t>> m_in_order;  // the same; it may grow while one goes through it
    std::set<tag_t> m_used;                           // originals for which something present stands in
    std::set<tag_t> m_sources;                        // the parts from which they come
    std::map<const SCALAR_so*, bool> m_measures;      // and whether they came along
    std::vector<tag_t> m_fixed;                       // originals whose copies follow nothing
};
