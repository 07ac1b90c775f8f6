#include "application/console/shapes.h"

#include <algorithm>
#include <numbers>
#include <optional>

#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "widgetry/session/answer.h"

using namespace QDS;
using Zelt::Form;

namespace {

enum Size { none, radius, tube_radius, amount };
enum Place { nowhere, in_its_middle, at_its_centre, on_its_axis };

struct Look {
    Zelt::Kind kind;
    const char *name, *size_name;
    Size size;
    Place place;
};
constexpr Look looks[] = {{Zelt::a_point, "point", "", none, at_its_centre},
                          {Zelt::a_line, "line", "length", amount, in_its_middle},
                          {Zelt::a_circle, "circle", "radius", radius, at_its_centre},
                          {Zelt::an_ellipse, "ellipse", "length", amount, at_its_centre},
                          {Zelt::a_plane, "plane", "area", amount, in_its_middle},
                          {Zelt::a_cylinder, "cylinder", "radius", radius, on_its_axis},
                          {Zelt::a_cone, "cone", "area", amount, on_its_axis},
                          {Zelt::a_sphere, "sphere", "radius", radius, at_its_centre},
                          {Zelt::a_torus, "torus", "radius", tube_radius, at_its_centre},
                          {Zelt::a_solid, "solid", "volume", amount, nowhere},
                          {Zelt::a_sheet, "sheet", "area", amount, nowhere}};
constexpr Look other_curve{Zelt::other_curve, "curve", "length", amount, in_its_middle};
constexpr Look other_face{Zelt::other_face, "free-form", "area", amount, in_its_middle};

const Look& ask_look(Zelt::Kind kind) {
    const auto* known = std::ranges::find(looks, kind, &Look::kind);
    if (known != std::end(looks)) return *known;
    return kind < Zelt::a_plane ? other_curve : other_face;
}

// The copy of a rim that a bore has opened begins and ends anywhere, so that only its length tells.
bool is_arc(const Form& form, const Zelt::Shape& shape) {
    return form.kind == Zelt::a_circle && Zelt::mass(shape)->amount < (2 * std::numbers::pi - 1e-6) * form.radius;
}

// A bore, say: the body lies outside.
bool is_hollow(const Form& form, const Zelt::Shape& face) {
    if (form.kind != Zelt::a_cylinder) return false;
    const Zelt::Result<Zelt::Spot> spot = Zelt::evaluate(face, form.u0, form.v0);
    return spot && dot(spot->normal, spot->point - form.at.origin) < 0;
}

double ask_size(Size size, const Form& form, const Zelt::Shape& shape) {
    if (size == amount) return Zelt::mass(shape)->amount;
    return size == tube_radius ? form.second : form.radius;
}

Zelt::Vec3 ask_place(Place place, const Form& form, tag_t object) {
    if (place == at_its_centre) return form.at.origin;
    const Zelt::Vec3 middle = Math::to_zelt(PX_ask_point_on(object));
    if (place == in_its_middle) return middle;
    return form.at.origin + dot(middle - form.at.origin, form.at.z) * form.at.z;
}

}  // namespace

static std::optional<Form> ask_form(const Zelt::Shape& shape) {
    const Zelt::Result<Form> form = shape ? Zelt::form(shape) : Zelt::Result<Form>();
    if (!form || form->kind == Zelt::no_kind || form->endless) return {};
    return *form;
}

std::optional<Math::Point3> ask_centre(tag_t object) {
    const std::optional<Form> form = ask_form(PX_ask_seen_shape(object));
    const Place place = form ? ask_look(form->kind).place : nowhere;
    if (place != at_its_centre && place != on_its_axis) return {};
    return Math::to_point(ask_place(place, *form, object));
}

std::string write_place_of(tag_t object) {
    const std::optional<Form> form = ask_form(PX_ask_seen_shape(object));
    const Place place = form ? ask_look(form->kind).place : nowhere;
    return place ? UI_write_place(Math::to_point(ask_place(place, *form, object))) : "";
}

std::string describe_shape(tag_t object) {
    const Zelt::Shape shape = PX_ask_seen_shape(object);
    const std::optional<Form> form = ask_form(shape);
    if (!form) return "";
    const Look& look = ask_look(form->kind);
    std::string text = is_arc(*form, shape) ? "arc" : look.name;
    if (is_hollow(*form, shape)) text = "hollow " + text;
    if (look.size)
        text += std::string(", ") + look.size_name + " " + UI_write_number(ask_size(look.size, *form, shape));
    if (look.place) text += ", at " + write_place_of(object);
    return text;
}
