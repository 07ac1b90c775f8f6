#include "viewkit/disp_obj.h"

#include <algorithm>
#include <set>

#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"

namespace {
class DISP_OBJ_object final : public QDS::OM::TaggedObject {
public:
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

bool DISP_OBJ_ask_extents(tag_t tag, DISP_OBJ_box_s* box) {
    const DISP_OBJ_object* object = find(tag);
    if (!object || !object->m_as.extents) return false;
    object->m_as.extents(tag, object->m_as.data, box);
    return true;
}

void DISP_OBJ_update_object_geometry(tag_t tag, int, bool) {
    if (DISP_OBJ_object* object = find(tag)) object->m_drawn = false;
}
void DISP_OBJ_update_all_objects() {
    for (const tag_t object : objects) DISP_OBJ_update_object_geometry(object);
}

static void draw(DISP_OBJ_object& object) {
    for (const tag_t view : DSS_LYT_ask_views()) {
        const auto& only_in = object.m_as.views;
        if (!only_in.empty() && !std::ranges::count(only_in, view)) continue;
        const DSS_canvas canvas(view, object.tag());
        for (const int pass : {DISP_OBJ_normal_pass, DISP_OBJ_drawing_pass})
            object.m_as.draw(object.tag(), object.m_as.data, {view, pass});
    }
}
void DISP_OBJ_make_display_current() {
    std::erase_if(objects, [](tag_t object) { return !find(object); });
    std::erase_if(DSS_ask_picture(), [](const DSS_primitive_s& primitive) {
        return primitive.object && !(find(primitive.object) && find(primitive.object)->m_drawn);
    });
    for (const tag_t tag : std::vector(objects)) {
        DISP_OBJ_object& object = *find(tag);
        if (!std::exchange(object.m_drawn, true) && object.m_as.draw) draw(object);
    }
}
