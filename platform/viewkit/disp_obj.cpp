#include "viewkit/disp_obj.h"

#include <algorithm>
#include <set>

#include "occtree/occ.h"
#include "viewkit/color.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"

namespace {
using QDS::Math::Point3;
using QDS::Math::Vector3;

class DISP_OBJ_object final : public QDS::OM::TaggedObject {
public:
    std::string GetUserObjectName() const override;

    QDS::OM::Ref<Object> m_parent{1, "parent"};
    DISP_OBJ_object_s m_as;
    int m_owner = 0;
    bool m_drawn = false;

private:
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId, Object*, int*) override {
        if (holder == this) OM_delete_object(this);
    }
};
}  // namespace
static const QDS::OM::Class<DISP_OBJ_object, QDS::OM::TaggedObject> object_class{"DISP_OBJ_object", "QDS::DISP_OBJ", 1,
                                                                                 QDS::OM::window};

static std::vector<tag_t> objects;  // in the order in which they are drawn
static std::set<int> owners;

static DISP_OBJ_object* find(tag_t object) { return TAG_ask<DISP_OBJ_object>(object); }

int DISP_OBJ_create_owner() {
    const int owner = owners.empty() ? 1 : *owners.rbegin() + 1;
    owners.insert(owner);
    return owner;
}
void DISP_OBJ_free_owner(int owner) { owners.erase(owner); }

tag_t DISP_OBJ_create_object(int owner, tag_t parent, const DISP_OBJ_object_s& as) {
    auto* object = OM_create_object<DISP_OBJ_object>();
    object->m_parent = TAG_ask_pointer_of_tag(parent);
    object->m_as = as;
    object->m_owner = owner;
    objects.push_back(object->tag());
    return object->tag();
}
void DISP_OBJ_delete_objects(int count, const tag_t* deleted) {
    for (int i = 0; i < count; ++i)
        if (DISP_OBJ_object* object = find(deleted[i])) OM_delete_object(object);
}
int DISP_OBJ_ask_owner(tag_t object) { return find(object) ? find(object)->m_owner : 0; }
int DISP_OBJ_ask_colour(tag_t object) { return find(object) ? find(object)->m_as.colour : 0; }

bool DISP_OBJ_is_display_object(tag_t object) { return find(object); }
tag_t DISP_OBJ_ask_parent_object(tag_t object) {
    return find(object) ? OM_ask_object_tag(find(object)->m_parent) : NULL_TAG;
}

DISP_OBJ_object_s DISP_OBJ_ask_object(tag_t object) { return find(object) ? find(object)->m_as : DISP_OBJ_object_s(); }
void DISP_OBJ_set_object(tag_t object, const DISP_OBJ_object_s& as) {
    if (!find(object)) return;
    find(object)->m_as = as;
    DISP_OBJ_update_all_objects();  // those below it may be hidden or shown with it
}

bool DISP_OBJ_is_shown(tag_t tag, tag_t view) {
    const DISP_OBJ_object* object = find(tag);
    if (!object || object->m_as.hidden) return false;
    if (!object->m_as.views.empty() && !std::ranges::count(object->m_as.views, view)) return false;
    const tag_t parent = DISP_OBJ_ask_parent_object(tag);
    if (find(parent)) return DISP_OBJ_is_shown(parent, view);
    return !parent || OCC_is_descendant(PART_ask_part_of_object(parent), PART_ask_part_of_object(view));
}

bool DISP_OBJ_ask_extents(tag_t tag, DISP_OBJ_box_s* box) {
    const DISP_OBJ_object* object = find(tag);
    if (!object || !object->m_as.extents) return false;
    object->m_as.extents(tag, object->m_as.data, box);
    return true;
}

// ---- Handles ----
static bool is_arrow(const DISP_OBJ_object_s& as) {
    constexpr int first = 6, last = 9;
    return as.type == DISP_OBJ_HANDLE_TYPE && as.subtype >= first && as.subtype <= last;
}
static std::string_view name_shape(const DISP_OBJ_object_s& as) {
    if (as.type == DISP_OBJ_BAR_TYPE) return "bar";
    if (is_arrow(as)) return "arrow";
    return as.subtype == DISP_OBJ_origin ? "origin" : as.subtype == DISP_OBJ_ball ? "ball" : "dot";
}

std::string DISP_OBJ_object::GetUserObjectName() const {
    if (!DISP_OBJ_is_handle(tag())) return m_as.type_name.empty() ? TaggedObject::GetUserObjectName() : m_as.type_name;
    std::vector<tag_t> alike = DISP_OBJ_ask_handles();
    std::erase_if(alike, [this](tag_t other) { return name_shape(find(other)->m_as) != name_shape(m_as); });
    const std::string shape(name_shape(m_as));
    if (alike.size() == 1 && shape == "origin") return shape;
    return shape + " " + std::to_string(std::ranges::find(alike, tag()) - alike.begin() + 1);
}

bool DISP_OBJ_is_handle(tag_t tag) {
    const DISP_OBJ_object* object = find(tag);
    return object && object->m_as.place &&
           (object->m_as.type == DISP_OBJ_HANDLE_TYPE || object->m_as.type == DISP_OBJ_BAR_TYPE);
}
bool DISP_OBJ_is_ball(tag_t handle) { return DISP_OBJ_is_handle(handle) && name_shape(find(handle)->m_as) == "ball"; }
std::vector<tag_t> DISP_OBJ_ask_handles() {
    std::vector<tag_t> handles;
    std::ranges::copy_if(objects, std::back_inserter(handles), DISP_OBJ_is_handle);
    return handles;
}

Point3 DISP_OBJ_ask_location_for_handle(tag_t handle, tag_t view) {
    if (!DISP_OBJ_is_handle(handle)) return {};
    auto [origin, offset, inches] = *find(handle)->m_as.place;
    VEC3_unitize(offset);
    return origin + DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(view), inches) * offset;
}
Vector3 DISP_OBJ_ask_direction_for_handle(tag_t handle, tag_t view) {
    if (!DISP_OBJ_is_handle(handle)) return {};
    const DISP_OBJ_object_s& as = find(handle)->m_as;
    Vector3 direction = DISP_OBJ_is_ball(handle) ? DSS_VIEW_ask_3x3(view).z : as.place->offset_vector;
    if (as.direction) direction = *as.direction;
    return VEC3_unitize(direction) ? direction : Vector3();
}

static void draw_handle(tag_t handle, void*, const DISP_OBJ_context_s& context) {
    if (context.pass != DISP_OBJ_normal_pass) return;
    const DISP_OBJ_object_s& as = find(handle)->m_as;
    const DSS_style_s style{.colour = as.colour ? as.colour : COLOR_handle};
    const Point3 at = DISP_OBJ_ask_location_for_handle(handle, context.view);
    if (as.type == DISP_OBJ_BAR_TYPE) return DSS_PRIM_draw_line(as.place->origin, at, style);
    if (!is_arrow(as)) return DSS_PRIM_draw_offset_marker(at, name_shape(as) == "dot" ? DSS_dot : DSS_ball, style);
    constexpr double inches = 0.25;
    const double length = DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(context.view), inches);
    DSS_PRIM_draw_conehead(at, length * DISP_OBJ_ask_direction_for_handle(handle, context.view), style);
}

// ---- Drawing ----
void DISP_OBJ_update_object_geometry(tag_t tag, int, bool) {
    if (DISP_OBJ_object* object = find(tag)) object->m_drawn = false;
}
void DISP_OBJ_update_all_objects() {
    for (const tag_t object : objects) DISP_OBJ_update_object_geometry(object);
}

static void draw(DISP_OBJ_object& object) {
    const auto method = !object.m_as.draw && DISP_OBJ_is_handle(object.tag()) ? draw_handle : object.m_as.draw;
    if (!method) return;
    for (const tag_t view : DSS_VIEW_ask_list_of_views()) {
        if (!DISP_OBJ_is_shown(object.tag(), view)) continue;
        const DSS_canvas canvas(view, object.tag());
        for (const int pass : {DISP_OBJ_normal_pass, DISP_OBJ_drawing_pass})
            method(object.tag(), object.m_as.data, {view, pass});
    }
}
void DISP_OBJ_make_display_current() {
    std::erase_if(objects, [](tag_t object) { return !find(object); });
    std::erase_if(DSS_ask_picture(), [](const DSS_primitive_s& primitive) {
        return primitive.object && !(find(primitive.object) && find(primitive.object)->m_drawn);
    });
    for (const tag_t tag : std::vector(objects)) {
        DISP_OBJ_object& object = *find(tag);
        if (!std::exchange(object.m_drawn, true)) draw(object);
    }
}
