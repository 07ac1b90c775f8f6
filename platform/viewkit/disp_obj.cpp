#include "viewkit/disp_obj.h"

#include <map>
#include <set>

#include "occtree/occ.h"
#include "viewkit/disp_obj_shapes.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"

namespace {
class DISP_OBJ_object final : public QDS::OM::TaggedObject {
public:
    std::string GetUserObjectName() const override {
        for (const std::string& name : {DISP_OBJ__name_handle(tag()), DISP_OBJ_ask_type_name(tag())})
            if (!name.empty()) return name;
        return TaggedObject::GetUserObjectName();
    }

    QDS::OM::Ref<Object> m_parent{1, "parent"};
    DISP_OBJ_object_s m_as;
    int m_owner = 0;
    bool m_drawn = false;

private:
    void on_reference_deleted(Object* holder, QDS::OM::AttributeId, Object*, int*) override {
        if (holder == this) OM_delete_object(this);
    }
};

class Numbers {
public:
    int take() {
        constexpr int first = 1000;
        return *m_taken.insert(m_taken.empty() ? first : *m_taken.rbegin() + 1).first;
    }
    void give_back(int number) { m_taken.erase(number); }

private:
    std::set<int> m_taken;
};

class Geometry {  // of an object, for as long as a method needs it
public:
    explicit Geometry(tag_t object) : m_object(object) {
        const DISP_OBJ_object_s& as = DISP_OBJ_ask_object(object);
        m_release = as.methods.release_geometry_data;
        m_own = as.own_data;
        m_data = m_own ? m_own.get() : as.data ? as.data : const_cast<DISP_OBJ_offset_point_s*>(as.place);
        if (as.methods.ask_geometry_data) m_data = as.methods.ask_geometry_data(object);
    }
    Geometry(const Geometry&) = delete;
    ~Geometry() {
        if (m_release) m_release(m_object, m_data);
    }
    void* data() const { return m_data; }

private:
    const tag_t m_object;
    std::shared_ptr<void> m_own;
    void* m_data;
    void (*m_release)(tag_t, void*);
};
}  // namespace
static const QDS::OM::Class<DISP_OBJ_object, QDS::OM::TaggedObject> object_class{"DISP_OBJ_object", "QDS::DISP_OBJ", 1,
                                                                                 QDS::OM::window};

static std::vector<tag_t> objects;  // in the order in which they are drawn
static Numbers owners, types;
static bool deferred = false;

static DISP_OBJ_object* find(tag_t object) { return TAG_ask<DISP_OBJ_object>(object); }

int DISP_OBJ_create_owner() { return owners.take(); }
void DISP_OBJ_free_owner(int owner) { owners.give_back(owner); }
int DISP_OBJ_allocate_type() { return types.take(); }
void DISP_OBJ_free_type(int type) { types.give_back(type); }

// ---- Methods ----
static std::map<int, DISP_OBJ_methods_fn_t>& registered_types() {
    static std::map<int, DISP_OBJ_methods_fn_t> registered;
    return registered;
}
void DISP_OBJ_register_default_methods(int type, DISP_OBJ_methods_fn_t fill) { registered_types()[type] = fill; }

DISP_OBJ_object_methods_s DISP_OBJ_ask_default_methods(int type, int subtype) {
    DISP_OBJ_object_methods_s methods;
    DISP_OBJ__ask_shape_methods(type, &methods);
    if (registered_types().contains(type)) registered_types()[type](type, subtype, &methods);
    return methods;
}
DISP_OBJ_object_methods_s DISP_OBJ_ask_object_methods(tag_t object) { return DISP_OBJ_ask_object(object).methods; }
void DISP_OBJ_set_object_methods(tag_t object, const DISP_OBJ_object_methods_s& methods) {
    if (find(object)) find(object)->m_as.methods = methods;
    DISP_OBJ_update_object_geometry(object);
}

// ---- Life ----
static void take_defaults(tag_t object, DISP_OBJ_object_s& as) {
    using Methods = DISP_OBJ_object_methods_s;
    const Methods usual = DISP_OBJ_ask_default_methods(as.type, as.subtype);
    const auto fill = [&](auto... entries) {
        ((as.methods.*entries = as.methods.*entries ? as.methods.*entries : usual.*entries), ...);
    };
    fill(&Methods::add_screen_points_to_fit, &Methods::ask_bounding_box, &Methods::ask_default_attributes,
         &Methods::ask_type_name, &Methods::ask_distance_squared, &Methods::draw, &Methods::test_selection_region,
         &Methods::ask_geometry_data, &Methods::release_geometry_data);
    if (!as.methods.ask_default_attributes) return;

    const DISP_OBJ_object_s unset;
    DISP_OBJ_object_s defaults;
    const int given =
        (as.size != unset.size ? DISP_OBJ_size_attr : 0) | (as.colour != unset.colour ? DISP_OBJ_colour_attr : 0) |
        (as.font != unset.font ? DISP_OBJ_font_attr : 0) | (as.width != unset.width ? DISP_OBJ_width_attr : 0);
    const int mask = as.methods.ask_default_attributes(object, &defaults);
    DISP_OBJ_set_object_attr(object, mask & ~given, defaults);
}

tag_t DISP_OBJ_create_object(int owner, tag_t parent, const DISP_OBJ_object_s& as) {
    auto* object = OM_create_object<DISP_OBJ_object>();
    object->m_parent = TAG_ask_pointer_of_tag(parent);
    object->m_as = as;
    object->m_owner = owner;
    objects.push_back(object->tag());
    take_defaults(object->tag(), object->m_as);
    return object->tag();
}
void DISP_OBJ_delete_objects(int count, const tag_t* deleted) {
    for (int i = 0; i < count; ++i)
        if (DISP_OBJ_object* object = find(deleted[i])) OM_delete_object(object);
}

std::vector<tag_t> DISP_OBJ_ask_objects() {
    std::erase_if(objects, [](tag_t object) { return !find(object); });
    return objects;
}
void DISP_OBJ_delete_all_objects(int owner, tag_t part) {
    for (const tag_t object : DISP_OBJ_ask_objects()) {
        if (DISP_OBJ_ask_owner(object) != owner) continue;
        tag_t top = object;
        while (find(top)) top = DISP_OBJ_ask_parent_object(top);
        if (!part || PART_ask_part_of_object(top) == part) DISP_OBJ_delete_objects(1, &object);
    }
}

// ---- Attributes ----
bool DISP_OBJ_is_display_object(tag_t object) { return find(object); }
int DISP_OBJ_ask_owner(tag_t object) { return find(object) ? find(object)->m_owner : -1; }
tag_t DISP_OBJ_ask_parent_object(tag_t object) {
    return find(object) ? OM_ask_object_tag(find(object)->m_parent) : NULL_TAG;
}
const DISP_OBJ_object_s& DISP_OBJ_ask_object(tag_t object) {
    static const DISP_OBJ_object_s none;
    return find(object) ? find(object)->m_as : none;
}
int DISP_OBJ_ask_colour(tag_t object) {
    const DISP_OBJ_object_s& as = DISP_OBJ_ask_object(object);
    return as.override_colour ? as.override_colour : as.colour;
}
std::string DISP_OBJ_ask_type_name(tag_t object) {
    const DISP_OBJ_object_s& as = DISP_OBJ_ask_object(object);
    return as.methods.ask_type_name ? as.methods.ask_type_name(object) : as.type_name;
}
bool DISP_OBJ_ask_extents(tag_t object, DISP_OBJ_box_s* box) {
    const auto method = DISP_OBJ_ask_object(object).methods.ask_bounding_box;
    return method && method(object, Geometry(object).data(), DSS_VIEW_ask_work_view(), box);
}

static bool is_of_interest(const DISP_OBJ_views_of_interest_s& views, tag_t view) {
    if (views.kind == views.one_view) return view == views.view;
    return views.kind == views.all_views || views.filter(view);
}
bool DISP_OBJ_is_shown(tag_t tag, tag_t view) {
    const DISP_OBJ_object* object = find(tag);
    if (!object || object->m_as.hidden || !is_of_interest(object->m_as.views, view)) return false;
    const tag_t parent = DISP_OBJ_ask_parent_object(tag);
    if (find(parent)) return DISP_OBJ_is_shown(parent, view);
    return !parent || OCC_is_descendant(PART_ask_part_of_object(parent), PART_ask_part_of_object(view));
}

void DISP_OBJ_set_object(tag_t object, const DISP_OBJ_object_s& as) {
    if (find(object)) find(object)->m_as = as;
    DISP_OBJ_update_object_geometry(object);
}
void DISP_OBJ_set_object_attr(tag_t object, int mask, const DISP_OBJ_object_s& from) {
    if (!find(object)) return;
    DISP_OBJ_object_s& as = find(object)->m_as;
    if (mask & DISP_OBJ_size_attr) as.size = from.size;
    if (mask & DISP_OBJ_colour_attr) as.colour = from.colour;
    if (mask & DISP_OBJ_font_attr) as.font = from.font;
    if (mask & DISP_OBJ_width_attr) as.width = from.width;
    if (mask & DISP_OBJ_hidden_attr) as.hidden = from.hidden;
    if (mask & DISP_OBJ_selectable_attr) as.selectable = from.selectable;
    if (mask & DISP_OBJ_views_attr) as.views = from.views;
    if (mask & DISP_OBJ_appl_data_attr) as.appl_data = from.appl_data;
    if (mask & DISP_OBJ_on_top_attr) as.on_top = from.on_top;
    DISP_OBJ_update_object_geometry(object);
}
void DSS_OCL_set_override_color(tag_t object, int colour) {
    if (find(object)) find(object)->m_as.override_colour = colour;
    DISP_OBJ_update_object_geometry(object);
}
void DSS_ATTR_set_show_through(const tag_t* tags, int count, bool on) {
    for (int i = 0; i < count; ++i)
        if (DISP_OBJ_object* object = find(tags[i])) object->m_as.show_through = on;
}
void DSS_ATTR_set_overlay(const tag_t* tags, int count, bool on) {
    for (int i = 0; i < count; ++i)
        if (DISP_OBJ_object* object = find(tags[i])) object->m_as.overlay = on;
}

// ---- Drawing ----
void DISP_OBJ_update_object_geometry(tag_t top) {
    DISP_OBJ_object* object = find(top);
    if (!object) return;
    object->m_drawn = false;
    for (const DISP_OBJ_object* child : OM_ask_referrers<DISP_OBJ_object>(object, "parent"))
        DISP_OBJ_update_object_geometry(child->tag());
}
void DISP_OBJ_update_all_objects() {
    for (const tag_t object : DISP_OBJ_ask_objects()) find(object)->m_drawn = false;
}

static void draw(tag_t object) {
    const DISP_OBJ_object_s& as = DISP_OBJ_ask_object(object);
    const auto method = as.methods.draw;
    if (!method) return;
    const DSS_style_s style{DISP_OBJ_ask_colour(object), as.font, as.width};
    const int mode = DSS_HILT_is_highlighted(object) ? DISP_OBJ_highlighted_mode : DISP_OBJ_usual_mode;
    for (const tag_t view : DSS_VIEW_ask_list_of_views()) {
        if (!DISP_OBJ_is_shown(object, view)) continue;
        const DSS_canvas canvas(view, object);
        const Geometry geometry(object);
        for (const int pass : {DISP_OBJ_normal_pass, DISP_OBJ_drawing_pass})
            method(object, geometry.data(), {view, pass, style, mode});
    }
}
void DISP_OBJ_make_display_current() {
    if (deferred) return;
    std::erase_if(DSS_ask_picture(), [](const DSS_primitive_s& primitive) {
        return primitive.object && !(find(primitive.object) && find(primitive.object)->m_drawn);
    });
    for (const tag_t object : DISP_OBJ_ask_objects())
        if (find(object) && !std::exchange(find(object)->m_drawn, true)) draw(object);
}
void DISP_OBJ_defer_display_updates(bool defer) { deferred = defer; }
