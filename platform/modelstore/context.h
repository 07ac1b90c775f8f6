// The context: the displayed (root) part, the part that changes go to, and the component of it that is meant. Undo
// brings back the context with the rest.
#pragma once
#include "corebase/om.h"
#include "numerix/transform.h"

class PART_part;

tag_t CONTEXT_ask_root_part();
tag_t CONTEXT_ask_work_part();
tag_t CONTEXT_ask_work_occ();   // none when the work part is the displayed one, or no component of it
bool CONTEXT_ask_in_context();  // the work part is another than the displayed one

void CONTEXT_set_root_part(tag_t part);       // makes it the work part, too
void CONTEXT_set_work_part(tag_t part);       // in its first component, unless it is the work part already
void CONTEXT_set_work_occ(tag_t occurrence);  // a loaded component of the displayed part; none: that part itself
// For a moment only: listeners and undo don't hear of these.
void CONTEXT_set_root_part_quiet(tag_t part);
void CONTEXT_set_work_part_quiet(tag_t part);
void CONTEXT_set_work_occ_quiet(tag_t occurrence);

struct CONTEXT_s {
    tag_t root_part = NULL_TAG, work_part = NULL_TAG, work_occ = NULL_TAG;
    bool operator==(const CONTEXT_s&) const = default;
};
CONTEXT_s CONTEXT_ask_user_root_part_context();
void CONTEXT_restore(const CONTEXT_s& context);  // as far as its parts are still there

// Takes back quiet changes when it goes.
class CONTEXT_quiet_scope {
public:
    CONTEXT_quiet_scope() = default;
    CONTEXT_quiet_scope(const CONTEXT_quiet_scope&) = delete;
    ~CONTEXT_quiet_scope();

private:
    const CONTEXT_s m_before = CONTEXT_ask_user_root_part_context();
};

// For the store and the assemblies: a part or a component goes, and the context falls back on what is left.
void CONTEXT_leave(tag_t part_or_occurrence);
void CONTEXT_register_component_finder(tag_t (*first_component)(tag_t part, tag_t assembly));

// ---- Between the spaces ----
// Geometry stands in the space and unit of its own part, what the user sees and picks in those of the displayed one.
// The result may be the original. Directions keep their length.
enum CONTEXT_geometry_e { CONTEXT_displayed_space = 3, CONTEXT_work_space = 4 };
QDS::Math::Transform CONTEXT_ask_transform(CONTEXT_geometry_e from, CONTEXT_geometry_e to);
void CONTEXT_adjust_point(CONTEXT_geometry_e from, const QDS::Math::Point3& point, CONTEXT_geometry_e to,
                          QDS::Math::Point3& adjusted);
void CONTEXT_adjust_direction(CONTEXT_geometry_e from, const QDS::Math::Vector3& direction, CONTEXT_geometry_e to,
                              QDS::Math::Vector3& adjusted);
void CONTEXT_adjust_matrix(CONTEXT_geometry_e from, const QDS::Math::Matrix3& matrix, CONTEXT_geometry_e to,
                           QDS::Math::Matrix3& adjusted);
void CONTEXT_adjust_length(CONTEXT_geometry_e from, double length, CONTEXT_geometry_e to, double& adjusted);

namespace QDS::Part::Context {

// Listeners hear of each change twice: while the old context still holds, and afterwards. Of an undo they hear both
// when it is over, and the outgoing parts may be gone.
class ActiveContextEvent {
public:
    ActiveContextEvent(bool post, const CONTEXT_s& from, const CONTEXT_s& to) : m_post(post), m_from(from), m_to(to) {}
    bool IsPreNotificationEvent() const { return !m_post; }
    bool IsPostNotificationEvent() const { return m_post; }
    bool IsRootPartChangeEvent() const { return m_from.root_part != m_to.root_part; }
    bool IsWorkPartChangeEvent() const { return m_from.work_part != m_to.work_part; }
    bool IsWorkOccChangeEvent() const { return m_from.work_occ != m_to.work_occ; }
    const CONTEXT_s& GetOutgoing() const { return m_from; }
    const CONTEXT_s& GetNew() const { return m_to; }

private:
    bool m_post;
    CONTEXT_s m_from, m_to;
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
inline tag_t GetActiveRootPartTag() { return CONTEXT_ask_root_part(); }
inline tag_t GetActiveWorkPartTag() { return CONTEXT_ask_work_part(); }
inline tag_t GetActiveWorkOccTag() { return CONTEXT_ask_work_occ(); }

}  // namespace QDS::Part::Context
