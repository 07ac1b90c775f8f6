// A point slides over a face.
#include <cmath>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/point/modify_point.h"
#include "spacework/geom_functions.h"
#include "src/point/slide.h"
#include "widgetry/dialogs/mt.h"
#include "zelt/snaps.h"

using namespace QDS;

namespace {

// Lets a user move a point over a face by two parameters, U and V, which run from 0 to 1 across
// it. A slider changes the value of a field, rewrites its text and moves the marker at once, while
// typed text is read on OK. The caller's array is written after OK and not otherwise. The
// temporary marker and normal are erased by the destructor, whichever way the dialog ends.
class ModifyPointOnSurface {
public:
    ModifyPointOnSurface(tag_t face, bool show_normal, const double parameters[2])
        : m_face(face), m_shows_normal(show_normal), m_initial{parameters[0], parameters[1]} {
        take(m_initial);
    }
    // A copy would erase the marker when it goes, while the first object still shows it. The
    // dialog items also hold addresses of the fields, so the object has to stay where it is.
    ModifyPointOnSurface(const ModifyPointOnSurface&) = delete;
    ~ModifyPointOnSurface() {
        slide::erase_marker();
        slide::erase_normal();
    }
    int run(double parameters[2]);

private:
    struct Parameters {
        double u, v;
    };
    // value keeps full precision. text is what the user can edit and written is what the program
    // last put there; a difference between them means that something was typed.
    struct Field {
        double value = 0;
        std::string text{}, written{};
    };

    void take(const Parameters& parameters);
    void write(Field& field) { field.text = field.written = UString::format("%3.3f", field.value).to_locale(); }
    void show_point() const;
    MT_item_s slider(const char* label, Field& field);
    bool accept();

    const tag_t m_face;
    const bool m_shows_normal;
    const Parameters m_initial;
    Field m_u, m_v;
};

void ModifyPointOnSurface::take(const Parameters& parameters) {
    m_u.value = parameters.u;
    m_v.value = parameters.v;
    write(m_u);
    write(m_v);
}

// Draws the place for the current values, not for typed text. A null face draws nothing. Where the
// face has a handler, the values go to it directly and no normal is shown.
void ModifyPointOnSurface::show_point() const {
    if (!m_face) return;
    if (const auto* handler = Geometry::GeomFunctionsFactory::GetFaceHandlerForTag(m_face))
        return slide::show_marker(PX_ask_seen_transform(m_face)(handler->Evaluate(m_face, m_u.value, m_v.value)));
    const Zelt::Shape shape = PX_ask_seen_shape(m_face);
    const auto form = Zelt::form(shape);
    if (!form || !Zelt::is_face(form->kind)) return slide::show_marker({});
    // The values are shares, so they are spread over the range of the face: with u0 = 2 and u1 =
    // 6, a share of 0.25 gives 3.
    const auto spot =
        Zelt::evaluate(shape, std::lerp(form->u0, form->u1, m_u.value), std::lerp(form->v0, form->v1, m_v.value));
    if (!spot) return;
    if (m_shows_normal) slide::show_normal(Math::to_point(spot->point), Math::to_vector(spot->normal));
    slide::show_marker(Math::to_point(spot->point));
}

// The field is captured by reference, so it must be a member and not a local. The value has
// already changed when the handler runs, and the text is brought after it.
MT_item_s ModifyPointOnSurface::slider(const char* label, Field& field) {
    const auto follow = [&field, this](DLG_cb_data_s* dialog, auto*) {
        write(field);
        MT_show_values(dialog);
        show_point();
    };
    return {MT_SCALE, nat110(label), &field.value, MT_scale_options_s{0, 1, 3}, MT_on(MT_CHANGED, follow)};
}

// What was typed counts, as the cue says; and only together, since either field may be set back after a refusal.
bool ModifyPointOnSurface::accept() {
    const auto read = [](const Field& field) {
        // Untouched text is not parsed: 0.123456 is shown as 0.123, and reading that back would
        // lose the rest.
        if (field.text == field.written) return std::optional(field.value);
        const auto typed = slide::read(field.text, 1, "Invalid parameter input.");
        return typed ? std::optional(std::min(*typed, 1.)) : std::nullopt;
    };
    // V is read after U has passed, so two bad fields give one message at a time.
    const auto u = read(m_u), v = u ? read(m_v) : std::nullopt;
    if (!v) return false;
    // Stored after both were read, so a refusal leaves both values as they were.
    m_u.value = *u;
    m_v.value = *v;
    return true;
}

int ModifyPointOnSurface::run(double parameters[2]) {
    const auto reset = [this](DLG_cb_data_s* dialog, auto*) {
        take(m_initial);
        MT_show_values(dialog);
        show_point();
    };
    const MT_items items{{MT_TEXT, nat110("U"), &m_u.text},
                         slider("U", m_u),
                         {MT_TEXT, nat110("V"), &m_v.text},
                         slider("V", m_v),
                         {MT_BUTTON, nat110("Reset"), MT_on(MT_ACTIVATED, reset)},
                         {MT_OK_CB, [this](auto*, auto*) { return accept(); }}};
    constexpr int dialog_id = 5572;
    MT_attributes_s attributes;
    MT_init_attributes(&attributes, dialog_id);
    const int response =
        mtDialogExtended(nat110("Use sliders or input values"), nat110("Modify Point on Surface"), items, attributes);
    // Any other response leaves the caller's parameters alone, even if the sliders were moved.
    if (response == MT_OK) {
        parameters[0] = m_u.value;
        parameters[1] = m_v.value;
    }
    return response;
}

}  // namespace

int UI_UTIL_modify_point_on_surface_dialog(tag_t face, bool show_normal, double parameters[2]) {
    // A null array is reported and answered as a cancel, before the constructor would read from
    // it.
    if (!ERROR_check(parameters, "ui_util", "parameters")) return MT_CANCEL;
    return ModifyPointOnSurface(face, show_normal, parameters).run(parameters);
}
