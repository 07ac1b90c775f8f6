// Bodies and faces.
#include "qdutilsint/information/solid_listings.h"

#include <algorithm>
#include <cmath>

#include "corebase/localize.h"
#include "featurecore/frec.h"
#include "featureops/type_rules.h"
#include "gaugework/properties.h"
#include "modelaid/looks.h"
#include "modelaid/px_forms.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_names.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "shapeops/link_facts.h"
#include "sheetwork/sx.h"
#include "toolshelf/geometry_info.h"
#include "toolshelf/listwin.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_temp.h"
#include "zelt/face_facts.h"

using namespace QDS;
using Math::Point3;
using Math::Vector3;

constexpr System::L10N::Localizer localize{"modl_ui_info", "Modeling:Menu->Information->Object"};

// ---- Bodies ----
static void list_body(tag_t body) {
    // The material line appears only if the body has one; the density is written in either case.
    if (const tag_t material = IP_ask_facts(body).material)
        base_ListWin_OutputString(localize("MODL_ui_info_obj_solids_Material", "Material"), OM_ask_user_name(material));
    base_ListWin_OutputReal(CONTEXT_ask_work_part(), localize("MODL_ui_info_obj_solids_Density", "Density"),
                            MEASURE_ask_density(body), MEASURE_MASS_DENSITY);
    const std::vector<tag_t>& parts = PX_ask_facts(body).promoted_from;
    if (!parts.empty())
        base_ListWin_OutputLine(localize("MODL_ui_info_obj_solids_Promotion", "Promoted from Parts in Top/Down Order"));
    for (const tag_t part : parts) base_ListWin_OutputLine(PART_name_for_display(PART_full_name, part));
    // A body ends with the same block of attributes as a face.
    MODL_ui_info_face_attributes(body);
}

// Takes a body as well as a face, since both list_body and FaceListing::write end their general
// lines with it.
void MODL_ui_info_face_attributes(tag_t object) {
    // Only a value above 0 counts as yes; 0 and negative values read as no.
    const auto yes_or_no = [object](LOOK_e look) { return nat110(LOOK_ask(object, look) > 0 ? "Yes" : "##71No"); };
    base_ListWin_OutputSep(LISTWIN_no_gap);
    base_ListWin_OutputLine(nat110("Face Attributes:"));
    base_ListWin_OutputInteger("Grid Count - U   ", LOOK_ask(object, LOOK_u_grid));
    base_ListWin_OutputInteger("Grid Count - V   ", LOOK_ask(object, LOOK_v_grid));
    base_ListWin_OutputPrintf("%s  %d%%", nat110("Translucency     "), LOOK_ask(object, LOOK_translucency));
    base_ListWin_OutputString("Partially Shaded ", yes_or_no(LOOK_partially_shaded));
    base_ListWin_OutputString("Face Analysis    ", yes_or_no(LOOK_face_analysis));
    // The listing leaves the object without its highlight.
    DSS_HILT_unhighlight_object(object);
}

// ---- Faces ----
namespace {

// Three wordings for one type of face; describe_type picks among them by whether the face is
// trimmed or offset.
struct FaceType {
    int type;
    const char *plain, *trimmed, *offset;
};
constexpr FaceType face_types[] = {{Zelt::a_plane, "##09Planar", "Trimmed Planar", "Offset Planar"},
                                   {Zelt::a_cylinder, "##23Cylindrical", "Trimmed Cylindrical", "Offset Cylindrical"},
                                   {Zelt::a_cone, "Conical", "Trimmed Conical", "Offset Conical"},
                                   {Zelt::a_sphere, "##18Spherical", "Trimmed Spherical", "Offset Spherical"},
                                   {Zelt::a_torus, "Toroidal", "Trimmed Toroidal", "Offset Toroidal"},
                                   {Zelt::a_spline_face, "B-SURFACE", "Trimmed B-SURFACE", "Offset B-SURFACE"},
                                   {PX_blend, "Blending", "Trimmed Blending", "Offset Blending"},
                                   {Zelt::an_offset, "Offset", "Trimmed Offset", "Offset"},
                                   {Zelt::an_extrusion, "Extruded", "Trimmed Extruded", "Offset Extruded"},
                                   {Zelt::a_revolution, "Revolved", "Trimmed Revolved", "Offset Revolved"},
                                   {Zelt::other_face, "Foreign", "Trimmed Foreign", "Offset Foreign"},
                                   {PX_mesh, "Mesh", "Trimmed Mesh", "Offset Mesh"}};
constexpr FaceType unknown_type{0, "Unknown Surface Type", "Unknown Surface Type", "Offset Planar"};

// A size is a length unless the table says otherwise, so {"Radius"} is a complete entry.
struct Size {
    const char* label;
    KQ_UNIT_MEASURE_TYPE_e measure = MEASURE_LENGTH;
};
// A null label means that no point is listed. There can be at most two sizes, because
// write_geometry has only two numbers to pair them with.
struct FaceGeometry {  // what is listed of it
    int type;
    const char* point;  // its label
    bool has_axis;
    std::vector<Size> sizes;  // the radius, then the second number
};

// Collects the facts of one face when constructed and lists them in write. The members are
// initialised in the order they are declared, and those after m_face are asked with it, so it has
// to stay first. The spot, the normal and the offset and trim flags get their real values only in
// write, before the describing methods read them.
class FaceListing {
public:
    explicit FaceListing(tag_t face) : m_face(face) {}
    void write();

private:
    bool is_faceted() const { return m_facts.type == PX_faceted; }
    bool find_spot();
    void find_offset();
    std::string describe_type() const;
    bool has_parameters() const;
    void write_geometry() const;
    void write_offset() const;

    const tag_t m_face;
    const PX_facts_s& m_facts = PX_ask_facts(m_face);
    const Zelt::Shape m_shape = PX_ask_seen_shape(m_face);
    const PX_face_data_s m_data = PX_face_ask_data(m_face);
    // Multiplies normals and axes: a reversed face turns (0, 0, 1) into (0, 0, -1).
    const int m_sense = RM_ask_facts(m_face).reversed ? -1 : 1;
    Point3 m_spot;     // in the middle of its parameters
    Vector3 m_normal;  // how it faces at that spot
    bool m_is_trimmed = false, m_is_offset = false;
    std::optional<double> m_offset;
};

bool FaceListing::find_spot() {
    const auto form = Zelt::form(m_shape);
    // A faceted face is evaluated at (0, 0), any other in the middle of its ranges: u from 0 to 4
    // and v from 2 to 6 give (2, 4). The form is read only in the second case. If there is no
    // result, write lists nothing at all.
    const auto spot = is_faceted() ? Zelt::evaluate(m_shape, 0, 0)
                                   : Zelt::evaluate(m_shape, (form->u0 + form->u1) / 2, (form->v0 + form->v1) / 2);
    if (!spot) return false;
    m_spot = Math::to_point(spot->point);
    m_normal = m_sense * Math::to_vector(spot->normal);
    return true;
}

void FaceListing::find_offset() {
    const bool is_occurrence = TAG_ask<PART_occurrence>(m_face);
    // Whether a face counts as offset and whether a distance is known are separate questions. A
    // past offset counts only on a face that is not an occurrence, while the distance is looked up
    // either way.
    m_is_offset = m_data.type == Zelt::an_offset || (m_facts.offset_class == PX_facts_s::was_offset && !is_occurrence);
    // A recorded distance is scaled to the face as it is seen: 5 at scale 2 gives 10. The shape is
    // asked only if nothing is recorded, and its distance is taken unscaled.
    if (m_facts.offset)
        m_offset = PX_ask_seen_transform(m_face).scale * *m_facts.offset;
    else if (const auto distance = Zelt::offset_distance(m_shape))
        m_offset = *distance;
}

std::string FaceListing::describe_type() const {
    const auto* const found = std::ranges::find(face_types, m_data.type, &FaceType::type);
    const FaceType& texts = found == std::end(face_types) ? unknown_type : *found;
    // Being offset hides being trimmed, except for planes and offset surfaces. A trimmed cylinder
    // that is also offset reads "Offset Cylindrical", but a plane in the same state reads "Trimmed
    // Planar".
    const bool as_trimmed =
        m_is_trimmed && (!m_is_offset || m_data.type == Zelt::a_plane || m_data.type == Zelt::an_offset);
    if (m_data.type == PX_mesh && as_trimmed) return localize("InfoObjectFaceTypeTrimmedMesh", texts.trimmed);
    if (m_data.type == PX_mesh && m_is_offset) return localize("InfoObjectFaceTypeOffsetMesh", texts.offset);
    return nat110(as_trimmed ? texts.trimmed : m_is_offset ? texts.offset : texts.plain);
}

// A body without history was never built from parameters.
bool FaceListing::has_parameters() const {
    const auto* entity = PART_ask_shown<RM_entity>(m_face);
    const auto* feature = entity ? dynamic_cast<const FEATURE_RECORD*>(entity->GetFeature()) : nullptr;
    // A face without a feature record counts as parametric unless it is faceted. With a record,
    // the rules of the feature's type decide.
    return !is_faceted() && (!feature || MODL_ask_rules(feature).has_history);
}

// Writes one direction twice, first as given and then mapped by mapvaw for the WCS lines.
void write_direction(const char* absolute_label, const char* wcs_label, const Vector3& direction) {
    static constexpr const char* labels[] = {"I", "J", "K"};
    base_ListWin_OutputCoordinates(absolute_label, labels, direction);
    base_ListWin_OutputSep(LISTWIN_empty_line);
    base_ListWin_OutputCoordinates(wcs_label, labels, mapvaw(direction));
    base_ListWin_OutputSep(LISTWIN_empty_line);
}

void FaceListing::write_geometry() const {
    static const FaceGeometry geometries[] = {
        {Zelt::a_plane, "##204Point", false, {}},
        {Zelt::a_cylinder, "##204Point", true, {{"Radius"}}},
        {Zelt::a_cone, "##204Point", true, {{"Radius"}, {"Half Angle", MEASURE_ANGLE}}},
        {Zelt::a_sphere, "Center", false, {{"Radius"}}},
        {Zelt::a_torus, "Center", true, {{"Major Radius"}, {"Minor Radius"}}},
        {PX_blend, nullptr, false, {{"Radius"}}},
        {PX_mesh, "##204Point", false, {}}};
    // Types that are not in the table, such as extruded or revolved faces, get no geometry lines.
    const auto* const geometry = std::ranges::find(geometries, m_data.type, &FaceGeometry::type);
    if (geometry == std::end(geometries)) return;
    if (m_data.type == PX_mesh)
        base_ListWin_OutputInteger(localize("InfoObjectFacetsInFace", "Number of Facets     ="), m_facts.facets);

    // The axis follows the sense of the face, so on a reversed face it points the other way. The
    // same vector is drawn and listed.
    const Vector3 axis = m_sense * m_data.direction;
    if (geometry->has_axis) DSS_TEMP_display_cone_head(m_data.point, axis, {});
    base_ListWin_OutputSep(LISTWIN_empty_line);
    if (geometry->point) {
        base_ListWin_OutputPoint(m_face, geometry->point, map13(m_data.point), m_data.point);
        base_ListWin_OutputSep(LISTWIN_empty_line);
    }
    if (geometry->has_axis) write_direction("Axis - Absolute", "Axis - WCS", axis);
    // The order must match the sizes in the table: for a cone the radius, then the half angle. A
    // radius of -5 is written as 5, while a negative half angle keeps its sign.
    const double sizes[] = {m_data.radius, m_data.second};
    for (std::size_t i = 0; i < geometry->sizes.size(); ++i) {
        const auto& [label, measure] = geometry->sizes[i];  // an angle tells whether the cone opens along its axis
        base_ListWin_OutputReal(m_face, label, measure == MEASURE_LENGTH ? std::abs(sizes[i]) : sizes[i], measure);
    }
    if (geometry->point && !geometry->sizes.empty()) base_ListWin_OutputSep(LISTWIN_empty_line);
}

void FaceListing::write_offset() const {
    // Only an offset surface whose class is within_tolerance has its number called a tolerance.
    const bool is_tolerance = m_data.type == Zelt::an_offset && m_facts.offset_class == PX_facts_s::within_tolerance;
    if (m_offset)
        base_ListWin_OutputReal(m_face, is_tolerance ? "Distance Tolerance" : "Offset Distance", *m_offset,
                                MEASURE_LENGTH);
    else
        base_ListWin_OutputString("Offset Distance", nat110("Not Applicable"));
}

void FaceListing::write() {
    // Without a shape or a spot on it, the face leaves no lines, not even its attributes.
    if (!m_shape || !find_spot()) return;
    // The offset and trim flags must be set before describe_type, which reads both. The test for
    // faceted faces comes first so that fills_parameters is not asked of them.
    find_offset();
    m_is_trimmed = !is_faceted() && !*Zelt::fills_parameters(m_shape);
    base_ListWin_OutputString(has_parameters() ? "Surface Type" : "Surface Type (Non-Parametric)", describe_type());
    if (m_data.type == Zelt::an_offset)
        write_offset();
    else
        write_geometry();

    DSS_TEMP_display_cone_head(m_spot, m_normal, {});
    write_direction("Normal - Absolute", "Normal - WCS", m_normal);
    // The line appears when the face's record and its shape disagree about the direction: a sense
    // of 1 with a reversed shape gives it, -1 with a reversed shape does not.
    if ((m_sense < 0) != *Zelt::is_reversed(m_shape)) base_ListWin_OutputLine(nat110("Normal Reversed"));
    const bool is_known = std::ranges::count(face_types, m_data.type, &FaceType::type);
    // An offset surface has had its distance written in place of its geometry, so it is left out
    // here and the distance appears once.
    if (m_is_offset && is_known && m_data.type != Zelt::an_offset) write_offset();
    MODL_ui_info_face_attributes(m_face);
    if (m_data.type == Zelt::a_spline_face) INFO_bsurf(m_face);
}

}  // namespace

// ---- Any of them ----
void MODL_ui_info_obj_solids(tag_t object, int kind) {
    if (kind == MODL_info_body) list_body(object);
    // The listing object lives only for this statement, so its facts are gathered afresh for each
    // face.
    if (kind == MODL_info_face) FaceListing(object).write();
    // Any other kind ends here without a line. An edge that belongs to a section line is described
    // as that line.
    if (kind != MODL_info_edge) return;
    if (SX_ask_line_of_curve(object))
        INFO_section_line(object);
    else
        MODL_ui_info_edge(object);
}
