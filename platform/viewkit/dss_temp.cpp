/*
 * Adds temporary graphics to the shared picture and erases them again. Such primitives carry no
 * object, and this is how every erasing function tells them from what display objects have drawn.
 * The local draw also stamps each with the present label and protection, which a DSS_TEMP_label
 * sets for the length of its life. Outside of one, primitives have label 0 and no protection.
 */
#include "viewkit/dss_temp.h"

#include "modelstore/context.h"
#include "numerix/to_zelt.h"
#include "tracer/evc.h"
#include "viewkit/dss_zelt.h"
#include "zelt/mesh.h"

using QDS::Math::Point3;

namespace {
// Erases the temporary graphics before another root part takes over, since their points belong to
// the space of the part displayed until then.
struct Eraser final : QDS::Part::Context::IContextEventListener {
    Eraser() { QDS::Part::Context::AddContextEventListener(this, 0); }
    void OnActiveContextEvent(const QDS::Part::Context::ActiveContextEvent* event) override {
        if (event->IsRootPartChangeEvent() && event->IsPreNotificationEvent()) DSS_TEMP_erase();
    }
    const char* GetContextEventListenerName() override { return "DSS_TEMP"; }
};
}  // namespace

static int present_label = 0;
static bool protects = false;

static void draw(DSS_primitive_s primitive) {
    // The first temporary primitive registers the listener, once. It is never deleted, so the
    // context never holds a dangling pointer to it.
    [[maybe_unused]] static const auto* const eraser = new Eraser;
    primitive.temporary_label = present_label;
    primitive.is_protected = protects;
    DSS_ask_picture().push_back(std::move(primitive));
}

void DSS_TEMP_display_cone_head(const Point3& at, const QDS::Math::Vector3& direction, const DSS_style_s& style,
                                tag_t view) {
    draw({.kind = DSS_primitive_s::arrow, .points = {at, at + direction}, .style = style, .view = view});
}

void DSS_TEMP_display_objects(int count, const tag_t* objects, const DSS_style_s& style) {
    constexpr int pieces = 16;
    for (int i = 0; i < count; ++i) {
        double limits[2];
        // An object whose limits can't be had is skipped, and the others are still drawn.
        if (EVC_ask_curve_limits(objects[i], limits)) continue;
        std::vector<Point3> points(pieces + 1);
        // Both ends are included, so 16 equal steps in the parameter give 17 points. For limits 0
        // and 1, piece 4 lies at 0.25.
        for (int piece = 0; piece <= pieces; ++piece)
            EVC_evaluate(objects[i], limits[0] + piece * (limits[1] - limits[0]) / pieces, &points[piece]);
        draw({DSS_primitive_s::line, points, style});
    }
}

void DSS_TEMP_display_text(const std::string& text, const Point3& at, const DSS_style_s& style, double inches,
                           tag_t view) {
    draw(
        {.kind = DSS_primitive_s::text, .points = {at}, .style = style, .label = text, .view = view, .height = inches});
}

void DSS_TEMP_display_markers(const std::vector<Point3>& points, int shape, const DSS_style_s& style, tag_t view) {
    for (const Point3& at : points)
        draw({.kind = DSS_primitive_s::marker, .points = {at}, .style = style, .shape = shape, .view = view});
}
void DSS_TEMP_display_polyline(const std::vector<Point3>& points, const DSS_style_s& style) {
    draw({DSS_primitive_s::line, points, style});
}

std::optional<std::vector<tag_t>>& SFEM_LYT_simmodel_views() {
    static std::optional<std::vector<tag_t>> views;
    return views;
}
// Draws the points of the mesh's first piece: several as a line, a single one as a marker. A shape
// that can't be meshed draws nothing.
void DSS_TEMP_display_zelt(const QDS::Zelt::Shape& curve_or_point) {
    const auto mesh = QDS::Zelt::mesh(curve_or_point);
    if (!mesh) return;
    DSS_primitive_s primitive;
    for (const QDS::Zelt::Vec3& at : (*mesh)->pieces.front().points)
        primitive.points.push_back(QDS::Math::to_point(at));
    primitive.kind = primitive.points.size() > 1 ? DSS_primitive_s::line : DSS_primitive_s::marker;
    // With no list set, one primitive without a view is drawn, which shows in all of them. A list
    // that is set but empty draws nothing.
    for (const tag_t view : SFEM_LYT_simmodel_views().value_or(std::vector{NULL_TAG})) {
        primitive.view = view;
        draw(primitive);
    }
}

void DSS_TEMP_erase() {
    // Takes protected and labelled primitives too, unlike a refresh, which spares the protected
    // ones.
    std::erase_if(DSS_ask_picture(), [](const DSS_primitive_s& primitive) { return !primitive.object; });
}
void DSS_REFRSH_refresh_display() {
    std::erase_if(DSS_ask_picture(), [](const DSS_primitive_s& one) { return !one.object && !one.is_protected; });
}

// ---- Labels ----
int DSS_TEMP_new_label() {
    static int next = 1000;
    return next++;
}
void DSS_TEMP_delete_by_label(int label) {
    // The test for an object is needed because primitives of display objects keep the default
    // label 0; without it, deleting the unlabelled would take them as well. Protection doesn't
    // count here.
    std::erase_if(DSS_ask_picture(),
                  [label](const DSS_primitive_s& one) { return !one.object && one.temporary_label == label; });
}
void DSS_TEMP_delete_unlabelled() { DSS_TEMP_delete_by_label(0); }
// Labels may nest if they end in reverse order, as each puts back what it found. An inner one
// replaces the protection too: by default, what is drawn under it is unprotected even within a
// protected one.
DSS_TEMP_label::DSS_TEMP_label(int label, DSS_TEMP_protection_e protection)
    : m_before(std::exchange(present_label, label)),
      m_was_protected(std::exchange(protects, protection == DSS_TEMP_protected)) {}
DSS_TEMP_label::~DSS_TEMP_label() {
    present_label = m_before;
    protects = m_was_protected;
}
