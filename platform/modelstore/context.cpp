#include "modelstore/context.h"

#include "corebase/listeners.h"
#include "modelstore/part.h"
#include "modelstore/undisplay.h"
#include "undoledger/undo.h"

using namespace QDS;
using Part::Context::ActiveContextEvent, Part::Context::IContextEventListener;

static CONTEXT_s context;
static std::optional<CONTEXT_s> before_undo;
static auto& listeners = *new Listeners<IContextEventListener*>;
static tag_t (*find_component)(tag_t part, tag_t assembly) = nullptr;

// ---- Listeners ----
void Part::Context::AddContextEventListener(IContextEventListener* listener, int level, int) {
    listeners.add(listener, level);
}
void Part::Context::RemoveContextEventListener(IContextEventListener* listener) {
    listeners.remove_if([&](const IContextEventListener* known) { return known == listener; });
}

static void tell(const ActiveContextEvent& event) {
    listeners.for_each([&](IContextEventListener* listener) { listener->OnActiveContextEvent(&event); });
}

void Part::Context::TellOfUndisplay(const PartUndisplayEvent& event) {
    listeners.for_each([&](IContextEventListener* listener) {
        if (auto* interested = dynamic_cast<IPartDisplayListener*>(listener)) interested->OnPartDisplayEvent(&event);
    });
}

// ---- Changing ----
static tag_t part_of_component(tag_t occurrence) {
    const auto* found = TAG_ask<PART_occurrence>(occurrence);
    return found ? OM_ask_object_tag(dynamic_cast<PART_part*>(found->GetPrototype())) : NULL_TAG;
}

static CONTEXT_s what_is_left(const CONTEXT_s& of) {
    if (of.root_part && !TAG_ask_pointer_of_tag(of.root_part)) return {};
    const bool work_is_gone = of.work_occ ? part_of_component(of.work_occ) != of.work_part
                                          : of.work_part && !TAG_ask_pointer_of_tag(of.work_part);
    return work_is_gone ? CONTEXT_s{of.root_part, of.root_part} : of;
}

static int tell_of_undo(int, void*) {
    const CONTEXT_s from = std::exchange(before_undo, std::nullopt).value_or(context);
    const CONTEXT_s to = context = what_is_left(context);
    if (from == to) return 0;
    tell({false, from, to});
    tell({true, from, to});
    return 0;
}

static void change(const CONTEXT_s to) {
    [[maybe_unused]] static const int watching =
        UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, tell_of_undo, nullptr, nullptr);
    const CONTEXT_s from = context;
    if (from == to) return;
    tell({false, from, to});
    static OM::mark_t logged = 0;
    if (logged < OM::current_mark)
        OM::add_step({[before = from, former = std::exchange(logged, OM::current_mark)](OM::mark_t since) mutable {
            if (since) return former < since && !(context == before);
            if (!before_undo) before_undo = context;
            std::swap(context, before);
            std::swap(logged, former);
            return true;
        }});
    context = to;
    tell({true, from, to});
}

static CONTEXT_s with_work_part(tag_t part) {
    if (part == context.work_part) return context;
    const bool may_be_component = find_component && part && part != context.root_part;
    return {context.root_part, part, may_be_component ? find_component(part, context.root_part) : NULL_TAG};
}

static CONTEXT_s with_work_occ(tag_t occurrence) {
    const tag_t root = context.root_part, part = occurrence ? part_of_component(occurrence) : root;
    if (part == root) return {root, root};
    return part && PART_ask_part_of_object(occurrence) == root ? CONTEXT_s{root, part, occurrence} : context;
}

void CONTEXT_set_root_part(tag_t part) { change({part, part}); }
void CONTEXT_set_work_part(tag_t part) { change(with_work_part(part)); }
void CONTEXT_set_work_occ(tag_t occurrence) { change(with_work_occ(occurrence)); }
void CONTEXT_restore(const CONTEXT_s& former) { change(what_is_left(former)); }

void CONTEXT_set_root_part_quiet(tag_t part) { context = {part, part}; }
void CONTEXT_set_work_part_quiet(tag_t part) { context = with_work_part(part); }
void CONTEXT_set_work_occ_quiet(tag_t occurrence) { context = with_work_occ(occurrence); }
CONTEXT_quiet_scope::~CONTEXT_quiet_scope() { context = what_is_left(m_before); }

void CONTEXT_leave(tag_t gone) {
    if (gone == context.root_part) return change({});
    if (gone == context.work_part || gone == context.work_occ) change({context.root_part, context.root_part});
}

void CONTEXT_register_component_finder(tag_t (*first_component)(tag_t, tag_t)) { find_component = first_component; }

// ---- Asking ----
tag_t CONTEXT_ask_root_part() { return context.root_part; }
tag_t CONTEXT_ask_work_part() { return context.work_part; }
tag_t CONTEXT_ask_work_occ() { return context.work_occ; }
bool CONTEXT_ask_in_context() { return context.work_part && context.work_part != context.root_part; }
CONTEXT_s CONTEXT_ask_user_root_part_context() { return context; }

PART_part* Part::Context::GetActiveRootPart() { return TAG_ask<PART_part>(context.root_part); }
PART_part* Part::Context::GetCoreRootPart() { return GetActiveRootPart(); }

// ---- Between the spaces ----
// A work part that is no component stands in the displayed one as it is, but for its unit.
Math::Transform CONTEXT_ask_transform(CONTEXT_geometry_e from, CONTEXT_geometry_e to) {
    if ((from == CONTEXT_work_space) == (to == CONTEXT_work_space)) return {};
    const auto* occurrence = TAG_ask<PART_occurrence>(context.work_occ);
    const Math::Transform outward =
        occurrence ? occurrence->GetTransform()
                   : Math::Transform{.scale = PART_ask_scale(context.work_part, context.root_part)};
    return from == CONTEXT_work_space ? outward : outward.inverse();
}

void CONTEXT_adjust_point(CONTEXT_geometry_e from, const Math::Point3& point, CONTEXT_geometry_e to,
                          Math::Point3& adjusted) {
    if (to != CONTEXT_work_space) {
        adjusted = CONTEXT_ask_transform(from, to)(point);
        return;
    }
    // Dividing keeps round numbers round, which the inverse's scale would not.
    const auto [origin, axes, scale] = CONTEXT_ask_transform(to, from);
    const Math::Vector3 local = axes * (point - origin);
    adjusted = {local.x / scale, local.y / scale, local.z / scale};
}
void CONTEXT_adjust_direction(CONTEXT_geometry_e from, const Math::Vector3& direction, CONTEXT_geometry_e to,
                              Math::Vector3& adjusted) {
    adjusted = CONTEXT_ask_transform(from, to)(direction);
}
void CONTEXT_adjust_matrix(CONTEXT_geometry_e from, const Math::Matrix3& matrix, CONTEXT_geometry_e to,
                           Math::Matrix3& adjusted) {
    adjusted = CONTEXT_ask_transform(from, to)(matrix);
}
void CONTEXT_adjust_length(CONTEXT_geometry_e from, double length, CONTEXT_geometry_e to, double& adjusted) {
    adjusted = to == CONTEXT_work_space ? length / CONTEXT_ask_transform(to, from).scale
                                        : length * CONTEXT_ask_transform(from, to).scale;
}
