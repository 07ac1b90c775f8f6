// Named geometry from which nearly every method leads to one place: at (10, 20, 30), turned a quarter about Z.
#pragma once
#include "modelstore/update.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/csys/run.h"
#include "spacework/csystem.h"
#include "tests/support/places.h"
#include "tests/support/script.h"
#include "widgetry/dialogs/message.h"

using QDS::Math::Point3, QDS::Math::Transform, QDS::Math::Vector3;

inline constexpr Vector3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};
// The x axis points along Y and the y axis along -X.
inline constexpr Transform target{{10, 20, 30}, {Y, -X, Z}};
inline constexpr char dialog[] = "Coordinate System";

// The z axis is left out, as in a right-handed frame it follows from the other two.
inline auto IsAt(const Transform& place) { return IsAt(place.origin, place.axes.x, place.axes.y); }

// lx, ly, lz and slant stop short of (10, 20, 30) but meet there when lengthened: slant ends at
// (15, 20, 25) and needs 5 more steps of (-1, 0, 1). px, py and pz cross there too, with the
// target's axes as normals.
class Scene {
public:
    explicit Scene(PART_units_t units = PART_metric) : part(PART_create("geo", "", units)) {
        using namespace QDS::Zelt;
        add("o", point({10, 20, 30}));
        add("onx", point({10, 25, 30}));
        add("ony", point({4, 22, 30}));
        add("above", point({10, 20, 37}));
        add("twin", point({10, 20, 30}));
        add("behind", point({10, 2, 30}));
        add("lx", line({10, -40, 30}, {10, 10, 30}));
        add("ly", line({0, 20, 30}, {-50, 20, 30}));
        add("lz", line({10, 20, -50}, {10, 20, 5}));
        add("slant", line({60, 20, -20}, {15, 20, 25}));
        add("beside", line({70, 0, 30}, {70, 50, 30}));
        add("higher", line({70, 0, 60}, {70, 50, 60}));
        add("ring", arc(QDS::Math::to_zelt(target), 8));
        add("px", datum_plane({0, 20, 0}, {0, 1, 0}));
        add("py", datum_plane({10, 0, 0}, {-1, 0, 0}));
        add("pz", datum_plane({0, 0, 30}, {0, 0, 1}));
        add("pz2", datum_plane({0, 0, 50}, {0, 0, -1}));
        add("diagonal", datum_plane({10, 20, 0}, {1, 1, 0}));
        // The reference lets the tag be written straight into the map. base lies 30 below the
        // target, so it needs an offset to reach it.
        tag_t& base = objects["base"];
        EXPECT_EQ(SO_create_fixed(part, CSYSTEM_value_s{{10, 20, 0}, target.axes}, &base), 0);
        SO_set_internal(base, false);
        TAG_ask<QDS::RM_entity>(base)->SetName("base");
        CONTEXT_set_root_part(part);
        EXPECT_EQ(UPDATE_do_update(), 0);
    }

    // The result must hold a shape, as it is used without a check. A name used twice would lead to
    // the newer entity and leave the older one in the part.
    tag_t add(const std::string& name, const QDS::Zelt::Result<QDS::Zelt::Shape>& shape) {
        QDS::RM_entity* entity = RM_create_entity(part, *shape);
        entity->SetName(name);
        return objects[name] = entity->tag();
    }
    // CSYSTEM is tried first because base also answers as an RM_entity, and a CSYSTEM takes a new
    // value, not a moved shape. Objects are changed in place, so the tags in the map stay the
    // same.
    void move_all(const Transform& by) const {
        for (const auto& [name, tag] : objects)
            if (auto* csys = TAG_ask<QDS::CSYSTEM>(tag))
                csys->SetValue({by(csys->GetValue().origin), by(csys->GetValue().axes)});
            else if (auto* entity = TAG_ask<QDS::RM_entity>(tag))
                entity->SetShape(*QDS::Zelt::moved(entity->GetShape(), QDS::Math::to_zelt(by)));
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    // Internal ones too, and expressions.
    static std::size_t count_objects(tag_t of_part) {
        // Goes by what refers to the part, so that comparing two counts can show objects a routine
        // has left behind.
        const auto members = OM_ask_referrers<PART_member>(TAG_ask_pointer_of_tag(of_part), "part");
        return std::ranges::count_if(members, [](const PART_member* member) {
            return dynamic_cast<const QDS::RM_entity*>(member) || RM_ask_entity_type(member->tag()) == RM_expression;
        });
    }

    const tag_t part;
    std::map<std::string, tag_t> objects;
};

// A frame that a test drives in place of the dialog.
class Driven : public Scene, public testing::Test {
protected:
    // The frame is already open here: its initialiser runs after Scene has built the part and
    // before this body.
    Driven() {
        UI_XFORM__init_frame_data(frame);
        UI_XFORM__configure_menu(frame);
    }
    ~Driven() override { UI_XFORM_free(frame); }

    // The reset comes before the method is set, so a test can begin again on the same frame.
    void begin(UI_XFORM_base_method_t method) {
        UI_XFORM__reinitialize_data(frame);
        UI_XFORM__set_base_mode(frame, method);
    }
    // Without a place the pick counts as made from a list, and its point is a mere default. An
    // unknown name makes at() throw.
    bool pick(const std::string& name, int slot, std::optional<Point3> at = {}) {
        SEL_selected_object_s picked = SEL_make_selected_object(objects.at(name));
        picked.from_list = !at;
        picked.point = at.value_or(Point3());
        return UI_XFORM__process_selection(frame, nullptr, &picked, slot);
    }
    tag_t vector(const Point3& origin, const Vector3& direction) const {
        tag_t made;
        EXPECT_EQ(SO_create_fixed(part, DIRR_value_s{origin, direction}, &made), 0);
        return made;
    }
    Transform result() const { return XFORM_ask_value(frame->xform); }

    UI_XFORM_frame_s* const frame = UI_XFORM__open_frame(1);
};

// The text is copied into the step, which runs later, when the caller's string may be gone. It
// looks at the last dialog, so one must be up by then.
inline UI_script::Step shows(std::string text) {
    return [=] { EXPECT_THAT(UI_show().back(), testing::HasSubstr(text)); };
}
inline UI_script::Act message(std::string text) { return {"Message", {shows(text), "press OK"}}; }
