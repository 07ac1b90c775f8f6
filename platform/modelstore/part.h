// Parts and their members. part_file.h has their files, stub.h the references between them.
#pragma once
#include <unordered_map>

#include "corebase/callback.h"
#include "corebase/om.h"
#include "modelstore/attr.h"
#include "modelstore/context.h"

class PART_member;

enum PART_units_t { PART_metric = 0, PART_english = 1 };
constexpr PART_units_t last_of(PART_units_t) { return PART_english; }

// Lasts for as long as a member does, in files too.
struct PART_identity {
    int number = 0;  // from its part's counter, which undo never turns back
    int stamp = 0;   // drawn when the part was opened: one that is closed unsaved hands out the same numbers again
    bool operator==(const PART_identity&) const = default;
    void fields(auto& archive) { archive(number, stamp); }
};

// A part's own, wherever its file lies and whatever it is called; each copy gets a new one. 0, of a file that can't be
// read, fits any.
std::uint64_t PART_draw_id();
inline bool PART_is_same_id(std::uint64_t a, std::uint64_t b) { return !a || !b || a == b; }

class PART_part final : public QDS::OM::TaggedObject, public QDS::Attr::Owner {
public:
    ~PART_part() override;
    std::string GetUserObjectName() const override { return m_name; }
    const std::string& GetFile() const { return m_file; }
    std::uint64_t GetId() const { return m_id; }
    PART_units_t GetUnits() const { return m_units; }
    PART_member* GetMember(int number) const;  // null when there is none
    int GetLastNumber() const { return m_last.number; }

    // Every change of what is stored makes a new revision, and undo brings back the former one.
    bool IsModified() const { return m_revision != m_saved_revision; }
    std::uint64_t GetRevision() const { return m_revision; }
    std::uint64_t GetSavedRevision() const { return m_saved_revision; }
    void on_modified() override;
    bool SetTransient(bool on) { return std::exchange(m_transient, on); }  // meanwhile, changes don't count

    // These are not undone.
    void SetFile(const std::string& name, const std::string& file);
    void SetId(std::uint64_t id) { m_id = id; }
    void SetSaved(bool saved) { SetSavedRevision(saved ? m_revision : 0); }
    void SetSavedRevision(std::uint64_t revision);

private:
    friend class PART_member;
    friend class PART_stub;
    friend struct PART_storage;
    friend PART_part* PART_create_quietly(const char* name, const char* file, PART_units_t units);
    void SetRevision(std::uint64_t revision);

    QDS::OM::Value<PART_units_t> m_units{2, "units", PART_metric};
    std::string m_name, m_file;
    PART_identity m_last;  // that was handed out
    std::uint64_t m_revision = 1, m_saved_revision = 0;
    QDS::OM::mark_t m_revision_logged = 0;
    bool m_transient = false;
    // Undo brings objects back, so deleting takes nothing out of these: whoever looks something up checks it.
    std::unordered_map<int, tag_t> m_members;  // by number
    std::unordered_map<tag_t, tag_t> m_stubs;  // by what they stand for
    std::vector<tag_t> m_known_by;             // the stubs that stand for this part
    std::uint64_t m_id = 0;
};

// What belongs to a part, goes with it and is saved with it.
class PART_member : public QDS::OM::TaggedObject {
public:
    ~PART_member() override;
    PART_part* GetPart() const { return m_part; }
    const PART_identity& GetIdentity() const { return m_identity; }
    int GetNumber() const { return m_identity.number; }
    // Else it is saved only where something that is saved refers to it.
    virtual bool is_kept_for_itself() const { return !(om_class().options & QDS::OM::on_demand); }

protected:
    void SetPart(PART_part* part);
    void on_modified() override;
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced, int* action) override;

private:
    friend struct PART_storage;
    void Join(PART_part* part, PART_identity identity);
    QDS::OM::Ref<PART_part> m_part{0, "part", QDS::OM::derived};
    PART_identity m_identity;
};

// A component, or an object of one, as it stands in an assembly; occtree/occ.h makes them.
class PART_occurrence : public PART_member {
public:
    virtual QDS::OM::Object* GetPrototype() const = 0;      // null while its part is not loaded
    virtual QDS::Math::Transform GetTransform() const = 0;  // from the prototype's space and unit to the assembly's
    virtual PART_occurrence* GetParent() const = 0;         // the component that it is in; null for the root
    // What has its look, its name and its attributes: a component's instance, an object's prototype, the root's part.
    virtual QDS::OM::Object* GetShown() const = 0;
};

// The object as a T; for an occurrence, what that shows.
template <class T> T* PART_ask_shown(tag_t object) {
    if (T* own = TAG_ask<T>(object)) return own;
    const auto* occurrence = TAG_ask<PART_occurrence>(object);
    return occurrence ? dynamic_cast<T*>(occurrence->GetShown()) : nullptr;
}

tag_t PART_create(const char* name, const char* file, PART_units_t units);
PART_part* PART_create_quietly(const char* name, const char* file, PART_units_t units);  // to be filled from a file
void PART_close(tag_t part);  // deletes all that belongs to it; undo brings it back
int PART_ask_units(tag_t part);
double PART_ask_scale(tag_t from, tag_t to);  // what a length of 1 in one part is in the other
std::string PART_name_for_display(tag_t part);
tag_t PART_ask_part_of_object(tag_t object);  // the part itself for a part
tag_t PART_ask_member(tag_t part, int number);

std::vector<tag_t> PART_ask_parts();  // all that are open, the oldest first
int PART_ask_num_parts();
tag_t PART_cycle_parts_in_world(tag_t previous);  // the null tag starts and ends the walk

std::string PART_ask_filename_of_part(tag_t part);
tag_t PART_ask_part_of_filename(const std::string& file);  // however the path is spelled
std::string PART_ask_file_key(const std::string& file);    // the same for all spellings, and through links
std::string PART_tidy_path(const std::string& file);       // without looking at the disk: for what is stored

bool PART_ask_modified(tag_t part);
bool PART_set_transient_mod(
    tag_t part);  // until it is cleared, changes don't modify the part; answers the former state
void PART_clear_transient_mod(tag_t part);

// Called with a pointer to the part's tag: when it is made, and while it is still there.
CALLBACK_registered_fn_s* PART_add_create_part_cb(CALLBACK_fn_t function, void* client);
CALLBACK_registered_fn_s* PART_add_start_delete_part_cb(CALLBACK_fn_t function, void* client);
CALLBACK_registered_fn_s* PART_add_delete_part_cb(CALLBACK_fn_t function, void* client);
// Called in the middle of a change or an undo: take note and look later.
struct PART_modified_s {
    tag_t part;
    bool modified;  // what it has become
};
CALLBACK_registered_fn_s* PART_add_part_modified_cb(CALLBACK_fn_t function, void* client);
