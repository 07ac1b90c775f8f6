/*
 * Prints to the listing window which features an object comes from and what depends on it. The two
 * entry points, one taking an object and one a tag, resolve an occurrence to its original, turn
 * away what cannot be reported, and hand both the original and the tag asked about to Graph. Graph
 * writes an upper part that depends on the kind of object, noting in m_shown the features it names
 * for edges, faces and plain entities. The list of users comes last because it reads m_shown to
 * leave those features out. Faces of an edge may also be labelled in the picture on the way.
 */
#include "qdutilsint/information/dependency_graph.h"

#include "corebase/l10n.h"
#include "featurecore/delete_cm.h"
#include "featurecore/parent_frec.h"
#include "featurecore/references.h"
#include "modelaid/neighbours.h"
#include "modelaid/px_forms.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_file.h"
#include "modelstore/solid_kinds.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "planecurve/sket.h"
#include "shapeops/ip.h"
#include "spacework/foreign_geometry.h"
#include "toolshelf/listwin.h"
#include "toolshelf/object_info.h"
#include "viewkit/dss_temp.h"

using namespace QDS;

// ---- Names ----
UString MODL_ui_info_object_label(tag_t object) {
    // A reference is named through the entity displayed for it. Without one, the reference itself
    // is asked.
    const auto* reference = TAG_ask<CM_reference>(object);
    const tag_t shown = reference ? MOD_UI_disp_entity_of_ref(reference) : NULL_TAG;
    const auto* entity = TAG_ask<RM_entity>(shown ? shown : object);
    // An RM_entity counts as named if it has a name of its own or belongs to a feature. Anything
    // else only needs a nonzero entity type.
    const bool has_name = entity ? !entity->GetName().empty() || entity->GetFeature() : RM_ask_entity_type(object);
    if (has_name) return OM_ask_user_name(shown ? shown : object);
    // The fallback is the number of the reference, so number 42 gives "ID 42". An object that is
    // no reference gives "ID 0".
    return UString::format("%s %i", "ID", reference ? reference->GetNumber() : 0);
}

static void write_unavailable(const char* reason = nullptr) {
    base_ListWin_OutputLine(nat110("Object dependency information is unavailable."));
    if (reason) base_ListWin_OutputLine(nat110(reason));
}
constexpr char not_loaded[] = "The component part containing the object has not been fully loaded.";

// ---- The graph ----
namespace {

// Reports on one object. The constructor only stores its arguments, and write() dereferences
// m_object at once, so it must not be null.
class Graph {
public:
    // Faces are labelled where the user sees them: in the component of the object that was asked about.
    Graph(PART_member* object, tag_t seen) : m_object(object), m_seen(seen) {}

    void write() {
        base_ListWin_OutputLine(nat110("Object Dependency Graph:"));
        const int type = RM_ask_entity_type(m_object->tag()), subtype = RM_ask_entity_subtype(m_object->tag());
        // References and solid entities share a path: an edge is taken as such in either form. A
        // solid that is neither edge nor face falls through to write_body.
        if (dynamic_cast<EREF_reference*>(m_object) || (type == RM_solid && subtype == RM_edge))
            write_edge();
        else if (dynamic_cast<FREF_reference*>(m_object) || (type == RM_solid && subtype == RM_face))
            write_face();
        else if (type == RM_solid)
            write_body();
        else
            write_entity();
        // Must follow the branch above, which fills m_shown.
        write_users();
    }

private:
    // ---- What it is, and whose ----
    void write_feature(const char* branch, const FEATURE_RECORD* feature) const {
        // A null feature leaves part null and takes the short form, so GetFile is reached only for
        // a part other than the object's own.
        const PART_part* part = feature ? feature->GetPart() : nullptr;
        if (!part || part == m_object->GetPart())
            return listUIprintf("%s%s", branch, FREC_ask_owner_feature_name_with_mark(feature));
        listUIprintf("%s%s - %s - %s", branch, FREC_ask_owner_feature_name_with_mark(feature), nat110("owning part"),
                     part->GetFile());
    }
    void write_object(const char* kind) const {
        listUIprintf("     %s - %U", nat110(kind), MODL_ui_info_object_label(m_object->tag()));
    }

    void write_body() const {
        listUIprintf("     Body - %U", MODL_ui_info_object_label(m_object->tag()));
        // A body can have many features, and they are not put into m_shown, so this list leaves
        // nothing out of "Used by".
        for (const FEATURE_RECORD* feature : BREF_ask_all_frecs_of_bref(m_object)) {
            const std::string& rule = RM_ask_facts(feature->tag()).rule_name;
            if (rule.empty())
                listUIprintf("        |________ %s", FREC_ask_owner_feature_name_with_mark(feature));
            else
                listUIprintf("        |________ %s  ( %s )", FREC_ask_owner_feature_name_with_mark(feature), rule);
        }
    }

    void write_entity() {
        // Only this section ends here; write() still goes on to the users.
        if (!dynamic_cast<RM_object*>(m_object))
            return listUIprintf("%s", nat110("Dependency information is unavailable for this object."));
        write_object(OM_ask_user_class_name(m_object->tag()).c_str());
        // A member of a sketch is traced to the feature of the sketch, other objects to their own
        // parent feature.
        const tag_t sketch = SKET_ask_sketch_of_member(m_object->tag());
        m_shown[0] = MODL_ask_parent_frec(sketch ? sketch : m_object->tag());
        if (m_shown[0]) write_feature("          |___________ ", m_shown[0]);
    }

    void write_face() {
        write_object("Face");
        m_shown[0] = FREF_ask_frec_of_fref(m_object);
        write_feature("        |________ ", m_shown[0]);
    }

    void write_edge() {
        write_object("##114Edge");
        const std::vector<CM_reference*> faces = EREF_ask_frefs_of_eref(m_object);
        const std::vector<FEATURE_RECORD*> features = EREF_ask_frecs_of_eref(m_object);
        // With exactly two faces, slot i holds the feature of face i. Otherwise the slots take the
        // first two features of the edge, and a slot without one stays null: one face and one
        // feature A give {A, null}.
        for (std::size_t i = 0; i < std::size(m_shown); ++i) {
            if (faces.size() == 2)
                m_shown[i] = FREF_ask_frec_of_fref(faces[i]);
            else if (i < features.size())
                m_shown[i] = features[i];
        }
        if (faces.empty()) return write_feature("        |________ ", m_shown[0]);

        if (faces.size() == 2) {
            write_face_of_edge(faces[0]);
            // If the face has no displayed entity, write_face_of_edge printed nothing, so the
            // feature hangs directly below the edge instead of below a face.
            write_feature(MOD_UI_disp_entity_of_ref(faces[0]) ? between : below_edge, m_shown[0]);
            listUIprintf("         |");
            write_face_of_edge(faces[1]);
            return write_feature(MOD_UI_disp_entity_of_ref(faces[1]) ? last : below_edge, m_shown[1]);
        }
        write_face_of_edge(faces[0]);
        const FEATURE_RECORD* own = FREF_ask_frec_of_fref(faces[0]);
        // Picks the slot that is not the feature of the face. With {A, B}, own A gives B and own B
        // gives A; with {A, null}, own A gives null and only A is written.
        const FEATURE_RECORD* other = m_shown[0] == own ? m_shown[1] : m_shown[0];
        if (!other || other == own) return write_feature(last, own);
        write_feature(between, own);
        listUIprintf("         |");
        write_feature(below_edge, other);
    }
    void write_face_of_edge(const CM_reference* reference) const {
        const tag_t face = MOD_UI_disp_entity_of_ref(reference);
        if (!face) return;
        const tag_t edge = MOD_UI_disp_entity_of_ref(m_object);
        const bool is_live = edge && !RM_ask_sleep_state(edge);
        // The face is labelled in the picture only when the edge cannot stand for itself there,
        // being absent or asleep, while the face is awake. PX_ask_beside takes m_seen so that the
        // label goes to the component asked about.
        if (!is_live && !RM_ask_sleep_state(face)) MODL_ui_info_label_face(PX_ask_beside(m_seen, face));
        listUIprintf("%s%s - %U", below_edge, nat110("Face"), MODL_ui_info_object_label(face));
    }

    // ---- Who uses it ----
    void write_users() const {
        base_ListWin_OutputLine(nat110("Used by:"));
        std::vector<const PART_member*> roots{m_object};
        // Users may hang on the displayed entity or on the sketch rather than on the object
        // itself. Null results and the object itself are dropped.
        for (const tag_t root : {MOD_UI_disp_entity_of_ref(m_object), SKET_ask_sketch_of_member(m_object->tag())})
            if (const auto* other = TAG_ask<PART_member>(root); other && other != m_object) roots.push_back(other);
        std::string last_name;
        const auto write = [&](const std::string& name, const PART_part* part) {
            last_name = name;
            if (part == m_object->GetPart())
                listUIprintf("     %s", name);
            else
                listUIprintf("     %s - %s %s", name, nat110("owning part"), PART_name_for_display(part->tag()));
        };
        for (const FEATURE_RECORD* user : CM_ask_dependent_frecs(roots)) {
            const std::string name = FREC_ask_owner_feature_name_with_mark(user);
            // Only neighbouring repeats are dropped, since just the last written name is kept: A,
            // A, B, A is listed as A, B, A. A user left out because of m_shown does not change
            // last_name.
            if (!std::ranges::count(m_shown, user) && name != last_name) write(name, user->GetPart());
        }
        for (const tag_t follower : IP_ask_interpart_children(m_object->tag()))  // of which some belong to no feature
            if (const auto* entity = TAG_ask<RM_entity>(follower))
                write(entity->GetUserObjectName(), entity->GetPart());
        // last_name is still empty if nothing was written, which makes it the test for "None".
        if (last_name.empty()) listUIprintf("     %s", nat110("##478None"));
    }

    static constexpr char below_edge[] = "         |____________ ";
    // The first bar stands in the same column as the one in below_edge, so the line runs on down
    // to the next branch. The text in last has blanks there and ends it.
    static constexpr char between[] = "         |                |________ ";
    static constexpr char last[] = "                          |________ ";

    PART_member* const m_object;
    // The tag asked about, which may be an occurrence while m_object is its original.
    const tag_t m_seen;
    const FEATURE_RECORD* m_shown[2] = {};  // the features that stand above "Used by", and are left out there
};

}  // namespace

static void write_graph(PART_member* object, tag_t seen) {
    // The null test must come first, because the part is asked of the object. A failed cast in a
    // caller arrives here as null and gets the same reason as a partially loaded part.
    if (!object || PART_is_partially_loaded(object->GetPart()->tag())) return write_unavailable(not_loaded);
    Graph(object, seen).write();
}

void MODL_ui_info_dependency_graph(OM::Object* object) {
    const auto* occurrence = dynamic_cast<OCC_entity_occurrence*>(object);
    // The graph is built on the prototype, but the tag passed along is that of the object given,
    // so labels can appear in its component.
    write_graph(dynamic_cast<PART_member*>(occurrence ? occurrence->GetPrototype() : object),
                OM_ask_object_tag(object));
}

void MODL_ui_info_dependency_graph_of_tag(tag_t tag) {
    const tag_t object = OCC_ask_original_entity(tag);
    // Tested before the original is looked up as an object, so that an occurrence in a part not
    // fully loaded is answered with the reason and not just the general line.
    if (OCC_is_entity_occurrence(tag) && !PART_is_part_fully_loaded(PART_ask_part_of_object(object)))
        return write_unavailable(not_loaded);
    const bool is_body = RM_is_solid(object, RM_body);
    // A body for which frec_by_eid finds nothing is turned away too, without a reason.
    if (!TAG_ask<RM_object>(object) || (is_body && !frec_by_eid(object))) return write_unavailable();
    write_graph(TAG_ask<PART_member>(object), tag);
}

// ---- In the picture ----
void MODL_ui_info_label_face(tag_t face) {
    if (GEOM_ask_facts(face).faceted) return;
    const Zelt::Shape shape = PX_ask_seen_shape(face);
    const Zelt::Form form = *Zelt::form(shape);
    // Halfway in both parameters: u from 0 to 4 and v from 1 to 3 gives the place (2, 2). If it
    // cannot be evaluated, nothing is drawn.
    const auto middle = Zelt::evaluate(shape, (form.u0 + form.u1) / 2, (form.v0 + form.v1) / 2);
    if (!middle) return;
    const PX_face_data_s data = PX_face_ask_data(face);
    const bool has_axis = data.type == Zelt::a_cylinder || data.type == Zelt::a_cone || data.type == Zelt::a_torus;
    // Cylinders, cones and tori use the point and direction from the face data; other faces use
    // the middle of the surface and its normal there.
    const Math::Point3 at = has_axis ? data.point : Math::to_point(middle->point);
    DSS_TEMP_display_cone_head(at, has_axis ? data.direction : Math::to_vector(middle->normal), {});
    constexpr double letters = 0.125;
    DSS_TEMP_display_text(MODL_ui_info_object_label(face).to_locale(), at, {}, letters);
}
