// Parts, and which of them the user works in.
#pragma once
#include "corebase/callback.h"
#include "corebase/om.h"
#include "numerix/mtx3.h"

enum PART_units_t { PART_metric = 0, PART_english = 1 };

class PART_part final : public QDS::OM::TaggedObject {
public:
    std::string GetUserObjectName() const override { return m_name; }
    const std::string& GetFile() const { return m_file; }
    PART_units_t GetUnits() const { return m_units; }

private:
    friend tag_t PART_create(const char* name, const char* file, PART_units_t units);
    QDS::OM::String m_name{0, "name"}, m_file{1, "file"};
    QDS::OM::Value<PART_units_t> m_units{2, "units", PART_metric};
};

// What belongs to a part and goes with it.
class PART_member : public QDS::OM::TaggedObject {
public:
    PART_part* GetPart() const { return m_part; }

protected:
    void SetPart(PART_part* part) { m_part = part; }
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId attribute, Object* referenced, int* action) override;

private:
    QDS::OM::Ref<PART_part> m_part{0, "part"};
};

tag_t PART_create(const char* name, const char* file, PART_units_t units);
void PART_close(tag_t part);  // deletes all that belongs to it
int PART_ask_units(tag_t part);
std::string PART_name_for_display(tag_t part);
tag_t PART_ask_part_of_object(tag_t object);  // the part itself for a part

// Called with the part's tag while the part is still there.
CALLBACK_registered_fn_s* PART_add_delete_part_cb(CALLBACK_fn_t function, void* client);

// ---- Context: the displayed (root) part and the part that changes go to ----
tag_t CONTEXT_ask_root_part();
tag_t CONTEXT_ask_work_part();
void CONTEXT_set_root_part(tag_t part);  // makes it the work part, too
void CONTEXT_set_work_part(tag_t part);

// Geometry stands in the space and unit of its own part, what the user sees and picks in those of the displayed one.
// The result may be the original. Directions keep their length.
enum CONTEXT_geometry_e { CONTEXT_displayed_space = 3, CONTEXT_work_space = 4 };
void CONTEXT_adjust_point(CONTEXT_geometry_e from, const QDS::Math::Point3& point, CONTEXT_geometry_e to,
                          QDS::Math::Point3& adjusted);
void CONTEXT_adjust_direction(CONTEXT_geometry_e from, const QDS::Math::Vector3& direction, CONTEXT_geometry_e to,
                              QDS::Math::Vector3& adjusted);
void CONTEXT_adjust_matrix(CONTEXT_geometry_e from, const QDS::Math::Matrix3& matrix, CONTEXT_geometry_e to,
                           QDS::Math::Matrix3& adjusted);

namespace QDS::Part::Context {

// Listeners hear of each change twice: while the old part still holds, and afterwards.
class ActiveContextEvent {
public:
    ActiveContextEvent(bool post, bool root, bool work) : m_post(post), m_root(root), m_work(work) {}
    bool IsPreNotificationEvent() const { return !m_post; }
    bool IsPostNotificationEvent() const { return m_post; }
    bool IsRootPartChangeEvent() const { return m_root; }
    bool IsWorkPartChangeEvent() const { return m_work; }

private:
    bool m_post, m_root, m_work;
};

class IContextEventListener {
public:
    virtual ~IContextEventListener() = default;
    virtual void OnActiveContextEvent(const ActiveContextEvent*) {}
    virtual const char* GetContextEventListenerName() = 0;
};

// Listeners of a lower level are told first. They may remove themselves while they are told.
void AddContextEventListener(IContextEventListener* listener, int level, int events = 0);
void RemoveContextEventListener(IContextEventListener* listener);

// The core root part is the session's own; commands may make another one the active one for a while.
PART_part* GetActiveRootPart();
PART_part* GetCoreRootPart();

}  // namespace QDS::Part::Context
