// Expression groups: named folders of a part, which may be nested. Every expression is in at least one: the default
// group holds those that no other does. Functions that answer a number answer 0, or a code of exp_errors.h.
#pragma once
#include "modelstore/exp.h"
#include "modelstore/exp_errors.h"

namespace QDS::ExpJq {

class ExpGroup : public PART_member {
public:
    std::string GetUserObjectName() const override { return GetExpGroupName(); }
    virtual std::string GetExpGroupName() const { return m_name; }
    virtual bool IsDefault() const { return false; }
    bool IsVisible() const { return m_visible; }
    ExpGroup* GetParent() const { return m_parent; }  // null at the top level
    std::vector<ExpGroup*> GetChildren() const;       // in their order

    std::vector<EXP_generic*> GetExpressions() const;  // its own, not its children's
    bool Holds(const EXP_generic* expression) const;
    void AddExpression(EXP_generic* expression);  // it stays in the other groups that it was put into
    void RemoveExpression(EXP_generic* expression) { m_members.remove(expression); }

    [[nodiscard]] int Rename(const std::string& name);
    [[nodiscard]] int MoveInto(ExpGroup* parent);  // as its last child; null is the top level
    void SetVisible(bool visible);                 // the default group always is
    // Those that are left out follow the others, in the order that they had.
    void SetChildOrder(const std::vector<ExpGroup*>& children);

private:
    friend class ExpGroupCollection;
    void loaded() override;
    OM::String m_name{1, "name"};
    OM::Ref<ExpGroup> m_parent{2, "parent"};
    OM::Value<int> m_rank{3, "rank"};  // among its siblings; the default group's is always 0
    OM::LinkSet<EXP_generic> m_members{4, "members"};
    OM::Value<bool> m_visible{5, "visible", true};
};

// The groups of one part. It is only a way to them: make one where it is needed. Without a part there are no groups.
class ExpGroupCollection {
public:
    explicit ExpGroupCollection(tag_t part) : m_part(TAG_ask<PART_part>(part)) {}

    std::vector<ExpGroup*> GetGroups() const;  // all of them; siblings in their order
    std::vector<ExpGroup*> GetTopLevelGroups() const;
    ExpGroup* Find(const std::string& name) const;                            // in any letter case
    std::vector<ExpGroup*> GetGroupsOf(const EXP_generic* expression) const;  // it is shown in the first
    ExpGroup* GetDefault() const;
    std::string GetDefaultName() const;
    ExpGroup* GetActive() const;  // the one that new expressions join

    [[nodiscard]] int Create(const std::string& name, ExpGroup** made);  // as the last of the top level
    [[nodiscard]] int Delete(ExpGroup* group);                           // what it holds goes to its parent
    void SetActive(ExpGroup* group);
    void SetDefaultName(const std::string& name);
    void SetTopLevelOrder(const std::vector<ExpGroup*>& groups);  // as ExpGroup::SetChildOrder
    void JoinActive(EXP_generic* expression);

private:
    friend class ExpGroup;
    static std::vector<ExpGroup*> InOrder(std::vector<ExpGroup*> groups);
    static void SetOrder(std::vector<ExpGroup*> siblings, const std::vector<ExpGroup*>& wanted);
    int TakeNextRank();
    PART_part* m_part;
};

inline tag_t ExpGroupPtrToTag(const ExpGroup* group) { return OM_ask_object_tag(group); }
inline ExpGroup* ExpGroupTagToPtr(tag_t group) { return TAG_ask<ExpGroup>(group); }

}  // namespace QDS::ExpJq

constexpr char EXP_group_separator[] = " // ";  // between the names of nested groups
// One line of text, not blank at its ends, and without "//".
bool EXP__IsValidExpGroupName(const std::string& name);
QDS::ExpJq::ExpGroup* EXP__GetDefaultGroup(tag_t part);
std::string EXP__GetDefaultGroupName(tag_t part);
QDS::ExpJq::ExpGroup* EXP__GetActiveGroup(tag_t part);
void EXP__SetActiveGroup(tag_t part, QDS::ExpJq::ExpGroup* group);
QDS::ExpJq::ExpGroup* EXP__GetGroupOfExp(const QDS::EXP_generic* expression);  // the one that shows it
std::vector<QDS::ExpJq::ExpGroup*> EXP__GetExpGroupAncestors(const QDS::ExpJq::ExpGroup* group);  // its parent first
bool EXP__IsExpGroupAncestor(const QDS::ExpJq::ExpGroup* ancestor, const QDS::ExpJq::ExpGroup* group);  // or the same
[[nodiscard]] int EXP__MoveGroupToGroup(QDS::ExpJq::ExpGroup* group, QDS::ExpJq::ExpGroup* parent);
