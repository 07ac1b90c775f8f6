#include "modelstore/part.h"

#include <algorithm>

#include "corebase/listeners.h"

static const QDS::OM::Class<PART_part, QDS::OM::TaggedObject> part_class{"QDS::PART_part", "QDS::PART", 1};
static const QDS::OM::Class<PART_member, QDS::OM::TaggedObject> member_class{"QDS::PART_member", "QDS::PART", 2};

tag_t PART_create(const char* name, const char* file, PART_units_t units) {
    auto* part = OM_create_object<PART_part>();
    part->m_name = name;
    part->m_file = file;
    part->m_units = units;
    return part->tag();
}

void PART_member::on_reference_deleted(Object*, QDS::OM::AttributeId attribute, Object*, int*) {
    if (attribute == m_part.id()) OM_delete_object(this);
}

static int delete_reason() {
    static const int reason = CALLBACK_add_reason("PART_delete_part_reason");
    return reason;
}
CALLBACK_registered_fn_s* PART_add_delete_part_cb(CALLBACK_fn_t function, void* client) {
    return CALLBACK_add_function(delete_reason(), function, client);
}

void PART_close(tag_t part) {
    if (!TAG_ask<PART_part>(part)) return;
    CALLBACK_call_list(CALLBACK_add_reason("PART_start_close_part_reason"), &part);
    CALLBACK_call_list(delete_reason(), &part);
    if (CONTEXT_ask_root_part() == part) CONTEXT_set_root_part(NULL_TAG);
    if (CONTEXT_ask_work_part() == part) CONTEXT_set_work_part(CONTEXT_ask_root_part());
    OM_delete_object(TAG_ask_pointer_of_tag(part));
}

int PART_ask_units(tag_t part) {
    const auto* found = TAG_ask<PART_part>(part);
    return found ? found->GetUnits() : PART_metric;
}
std::string PART_name_for_display(tag_t part) { return OM_ask_user_name(part); }

tag_t PART_ask_part_of_object(tag_t object) {
    if (TAG_ask<PART_part>(object)) return object;
    const auto* member = TAG_ask<PART_member>(object);
    return member ? OM_ask_object_tag(member->GetPart()) : NULL_TAG;
}

// ---- Context ----
namespace QDS::Part::Context {

static auto& listeners = *new Listeners<IContextEventListener*>;
static tag_t root_part = NULL_TAG, work_part = NULL_TAG;

void AddContextEventListener(IContextEventListener* listener, int level, int) { listeners.add(listener, level); }
void RemoveContextEventListener(IContextEventListener* listener) {
    listeners.remove_if([&](const IContextEventListener* known) { return known == listener; });
}

static void tell(const ActiveContextEvent& event) {
    listeners.for_each([&](IContextEventListener* listener) { listener->OnActiveContextEvent(&event); });
}

static void change(tag_t root, tag_t work) {
    const bool root_changes = root != root_part, work_changes = work != work_part;
    if (!root_changes && !work_changes) return;
    tell({false, root_changes, work_changes});
    root_part = root;
    work_part = work;
    tell({true, root_changes, work_changes});
}

PART_part* GetActiveRootPart() { return TAG_ask<PART_part>(root_part); }
PART_part* GetCoreRootPart() { return GetActiveRootPart(); }

}  // namespace QDS::Part::Context

tag_t CONTEXT_ask_root_part() { return QDS::Part::Context::root_part; }
tag_t CONTEXT_ask_work_part() { return QDS::Part::Context::work_part; }
void CONTEXT_set_root_part(tag_t part) { QDS::Part::Context::change(part, part); }
void CONTEXT_set_work_part(tag_t part) { QDS::Part::Context::change(QDS::Part::Context::root_part, part); }

// Without assemblies a part stands in the displayed one as it is, but for its unit.
static double ask_unit_length(CONTEXT_geometry_e space) {  // in millimetres
    const tag_t part = space == CONTEXT_work_space ? CONTEXT_ask_work_part() : CONTEXT_ask_root_part();
    return PART_ask_units(part) == PART_english ? 25.4 : 1;
}
void CONTEXT_adjust_point(CONTEXT_geometry_e from, const QDS::Math::Point3& point, CONTEXT_geometry_e to,
                          QDS::Math::Point3& adjusted) {
    const double old_unit = ask_unit_length(from), unit = ask_unit_length(to);
    adjusted = {point.x * old_unit / unit, point.y * old_unit / unit, point.z * old_unit / unit};
}
void CONTEXT_adjust_direction(CONTEXT_geometry_e, const QDS::Math::Vector3& direction, CONTEXT_geometry_e,
                              QDS::Math::Vector3& adjusted) {
    adjusted = direction;
}
void CONTEXT_adjust_matrix(CONTEXT_geometry_e, const QDS::Math::Matrix3& matrix, CONTEXT_geometry_e,
                           QDS::Math::Matrix3& adjusted) {
    adjusted = matrix;
}
