// Stubs: how a part refers to another part, or to a member of one, so that the reference outlasts closing and saving.
#pragma once
#include "modelstore/part.h"

// Made on demand, and saved only where something that is saved refers to it. It never turns into its target.
class PART_stub final : public PART_member {
public:
    static PART_stub* For(PART_part* holder, Object* target);  // always the same one
    static std::vector<PART_stub*> Of(const PART_part* part);  // those that stand for the part itself
    static void BindAll(const PART_part* part);  // the part has come: those that wait for its file find it

    std::string GetUserObjectName() const override;
    Object* GetTarget() const { return m_target; }  // null while its part is closed, or when it is broken
    bool IsBroken() const;                          // its part is open, and the target is not there
    bool IsForPart() const { return !m_target_part; }
    // Its part still refers to the target, or to a member of that. Picks don't count, nor what only undo brings back.
    bool IsNeeded() const;
    // Of the target's part. It leads to no other one.
    const std::string& GetFile() const;
    std::uint64_t GetPartId() const { return m_target_part ? m_target_part->m_part_id : m_part_id; }
    PART_stub* GetTargetPart() const { return m_target_part; }  // of a stub for a member, that for its part
    // Of a stub for a member, also where that is gone.
    const PART_identity& GetTargetIdentity() const { return m_target_identity.get(); }
    PART_member* FindIn(const PART_part& part) const;  // the member there, or in a copy of its part; null without it

    // For a stub for a part; not undone.
    void SetFile(const std::string& file);  // where it is now
    void SetPartId(std::uint64_t id) { m_part_id = id; }
    void NotePartId();  // that of the part to which it leads

private:
    void Bind();
    void Point(Object* target);
    void loaded() override;
    bool outlives_undo() override;
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced, int* action) override;

    QDS::OM::String m_file{1, "file", "", QDS::OM::not_undoable};  // for a part
    QDS::OM::Ref<PART_stub> m_target_part{2, "target_part"};       // for a member, with
    QDS::OM::Value<PART_identity> m_target_identity{3, "target_identity"};
    QDS::OM::Ref<Object> m_target{4, "target", QDS::OM::derived};
    QDS::OM::Value<std::uint64_t> m_part_id{5, "part_id", 0, QDS::OM::not_undoable};  // of a stub for a part
};

// What a member of the part keeps in order to refer to an object: the object itself where it is the part's own, else a
// stub. Saving refuses any other reference that leaves the part.
QDS::OM::Object* PART_refer(PART_part* holder, QDS::OM::Object* object);
QDS::OM::Object* PART_resolve(QDS::OM::Object* reference);  // the way back; null while it is not loaded
// What it shows is no longer in the assembly. Occurrences stay in their file then, since other files may know them.
bool PART_has_left(const PART_occurrence* occurrence);
bool TAG_ask_tag_loaded(tag_t object);  // it is there and, if it stands for another, so is that
