// Menus that collect references: of any kinds, for the horizontal direction of a feature, and faces alone.
#include <optional>
#include <span>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "featureops/directions.h"
#include "modelaid/neighbours.h"
#include "modelstore/context.h"
#include "numerix/arrays.h"
#include "occtree/as_shown.h"
#include "qdutilsint/legacy/references.h"
#include "qdutilsint/legacy/sel_ftn.h"
#include "tracer/em.h"
#include "undoledger/ki.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/session/interlocks.h"

using namespace QDS;
using Math::Vector3;

static void tell(const std::vector<std::string>& lines) {
    std::vector<std::string> texts;
    for (const std::string& line : lines) texts.push_back(nat110(line.c_str()));
    mtMessage("Message", texts);
}

// ---- One reference ----
static constexpr struct Kind {
    int kind;
    const char *label, *cue;
} known_kinds[] = {
    {MODL_ref_mid_point, "Mid Point*", "Select Object*Select mid point"},
    {MODL_ref_end_point, "End Point*", "Select Object*Select end point"},
    {MODL_ref_datum_axis, "Datum Axis*", "Select Object*Select Datum Axis"},
    {MODL_ref_datum_plane, "Datum Plane*", "Select Object*Select Datum Plane"},
    {MODL_ref_sketch_line, "Sketch Feature Line*", "Select Object*Select Sketch feature line"},
    {MODL_ref_sketch_arc, "Sketch Feature Arc*", "Select Object*Select Sketch feature arc"},
    {MODL_ref_sketch_conic, "Sketch Feature Conic*", "Select Object*Select Sketch feature conic"},
    {MODL_ref_sketch_spline, "Sketch Feature B Curve*", "Select Object*Select Sketch feature B curve"},
    {MODL_ref_edge, "Ferrox*", "Select Object*Select solid edge"},
    {MODL_ref_face, "Solid Face*", "Select Object*Select solid face"},
};
static Kind describe(int kind) {
    const auto* found = std::ranges::find(known_kinds, kind, &Kind::kind);
    return found == std::end(known_kinds) ? Kind{kind, "*", ""} : *found;
}

namespace {

struct Picked {
    int response = 0, kind = 0;
    tag_t object = NULL_TAG, body = NULL_TAG;
    CM_reference* reference = nullptr;

    bool is_face() const { return kind == MODL_ref_face || kind == MODL_ref_datum_plane; }
    bool is_end() const { return kind == MODL_ref_end_point || kind == MODL_ref_second_end; }
};

Picked pick_object(const C_MSG_PTR& cue, const C_MSG_PTR& menu, int options, std::span<const int> kinds,
                   tag_t* target_body) {
    Picked picked;
    const int count = static_cast<int>(kinds.size());
    int by_name, kernel_tag, edge;
    FEATURE_RECORD* feature;
    tag_t objects[2];
    double point[3];
    if (const int error =
            UI_MODL_ref_sel(&cue, &menu, &options, target_body, &picked.response, &by_name, &feature, &kernel_tag,
                            &picked.body, &count, kinds.data(), &picked.kind, &edge, objects, point))
        ERROR_raise(error, "ui_modl_mrpo_refs_sel_menu", __LINE__);
    if (picked.response == RESPONSE_GIVEN) picked.object = objects[0];
    return picked;
}

void explain(const Picked& refused) {
    if (refused.reference) return tell({"Select an object of the work part"});
    const int of_sketch = refused.kind - MODL_ref_of_sketch, of_feature = refused.kind - MODL_ref_of_feature;
    const auto is_curve = [](int kind) { return kind >= MODL_ref_sketch_line && kind <= MODL_ref_sketch_spline; };
    if (is_curve(of_sketch)) return tell({"Curve must belong to a Sketch feature"});
    if (is_curve(of_feature)) ERROR_lprintf("sketch feature dummy edge reference no longer exists\n");
    tell({"Nothing can refer to this object"});
}

bool is_in_work_part(const CM_reference* reference) { return reference->GetPart()->tag() == CONTEXT_ask_work_part(); }

// With a menu of the kinds, where there are several. A reference belongs to the work part.
Picked select_mrpo_ref(const C_MSG_PTR& cue, int options, std::span<const int> kinds, tag_t* target_body) {
    std::vector<int> offered;
    for (const int kind : kinds)
        if (kind <= MODL_ref_face && !std::ranges::count(offered, kind)) offered.push_back(kind);
    std::string labels;
    if (kinds.size() > 1)
        for (const int kind : offered) labels += describe(kind).label;
    for (;;) {
        Picked picked = pick_object(cue, C_MSG_make_menu(labels), options, kinds, target_body);
        if (picked.response >= RESPONSE_MENU) {
            const int kind = offered[picked.response - RESPONSE_MENU];
            picked = pick_object(C_MSG_make(describe(kind).cue), {}, 0, {&kind, 1}, target_body);
            if (picked.response == RESPONSE_BACK) continue;  // to the menu
        }
        if (picked.response != RESPONSE_GIVEN) return picked;

        const bool is_usable = picked.is_face() || picked.is_end() || picked.kind == MODL_ref_mid_point ||
                               picked.kind == MODL_ref_edge || picked.kind == MODL_ref_datum_axis;
        picked.reference = is_usable ? MOD_UI_ask_ref_of_disp_entity(picked.object) : nullptr;
        if (picked.reference && is_in_work_part(picked.reference)) return picked;
        explain(picked);
        gt310(picked.object);
    }
}

// ---- Several ----
class Collection {
public:
    Collection(const C_MSG_PTR& cue, int options, int wanted, std::span<const int> kinds, tag_t* body)
        : m_cue(cue), m_options(options), m_wanted(wanted), m_kinds(kinds), m_body(body), m_first_body(*body) {}

    int run() {
        std::optional<UNDO_button_lock> lock;  // what is listed must not go by undo
        for (;;) {
            const Picked picked = select_mrpo_ref(m_cue, m_options, m_kinds, m_body);
            if (picked.response == RESPONSE_BACK && m_picked.empty()) return picked.response;
            if (picked.response == RESPONSE_BACK) release_last();
            if (picked.response == RESPONSE_CANCEL)
                while (!m_picked.empty()) release_last();
            if (picked.response == RESPONSE_CANCEL || picked.response == RESPONSE_EXTRA) return picked.response;
            if (picked.response == RESPONSE_OK && (m_wanted || !m_picked.empty())) return picked.response;
            if (picked.response != RESPONSE_GIVEN) continue;
            if (!lock) lock.emplace();
            add(picked);
            if (static_cast<int>(m_picked.size()) == m_wanted) return picked.response;
        }
    }
    tag_t last() const { return m_picked.empty() ? NULL_TAG : m_picked.back().object; }
    void fill(int* kinds, int* faces, int* edges) const {
        for (int* list : {kinds, faces, edges}) *list = KI_crlist();
        for (const Picked& one : m_picked) {
            pxerr(KI_ptinli(*kinds, {static_cast<tag_t>(one.kind)}), "KI_ptinli");
            pxerr(KI_ptinli(one.is_face() ? *faces : *edges, {one.reference->tag()}), "KI_ptinli");
        }
    }

private:
    void add(const Picked& picked) {
        if (picked.body && picked.body != BREF_ask_current_target()) BREF_set_current_target(picked.body);
        if (std::ranges::any_of(m_picked, [&](const Picked& other) { return is_same(picked, other); }))
            return tell({"No new reference is selected"});
        if (picked.body) *m_body = picked.body;
        m_picked.push_back(picked);
    }
    void release_last() {
        gt310(m_picked.back().object);
        m_picked.pop_back();
        if (m_picked.empty()) *m_body = m_first_body;
    }
    static Math::Point3 end_of(const Picked& picked) {
        return em20(picked.object)[picked.kind == MODL_ref_end_point ? 0 : 1];
    }
    static bool is_same(const Picked& a, const Picked& b) {
        if (a.is_end() && b.is_end())
            return OCC_is_same_object(a.body, b.body) && VEC3_mag(end_of(a) - end_of(b)) < 1e-7;
        return a.reference == b.reference && a.kind == b.kind;
    }

    const C_MSG_PTR& m_cue;
    const int m_options, m_wanted;
    const std::span<const int> m_kinds;
    tag_t* const m_body;
    const tag_t m_first_body;
    std::vector<Picked> m_picked;
};

}  // namespace

tag_t UI_MODL_mrpo_refs_sel_menu(const C_MSG_PTR* cue, int extra_options, const int* offers_ok, const int* offers_extra,
                                 const int* wanted, tag_t* body, const int* count, const int* kinds, int* kind_list,
                                 int* face_list, int* edge_list, int* response) {
    const int options = (*offers_ok || !*wanted ? GT_offer_ok : 0) | (*offers_extra ? GT_offer_extra : 0);
    Collection collection(*cue, options | extra_options, *wanted, {kinds, static_cast<std::size_t>(*count)}, body);
    *response = collection.run();
    collection.fill(kind_list, face_list, edge_list);
    return collection.last();
}

// ---- The horizontal direction ----
namespace {

struct Choice {
    int mode;
    bool is_vertical;
    Vector3 tool_direction;
};
constexpr double parallel = 1e-10;

// Why the reference can't serve, or nothing, with the direction that it gives.
std::vector<std::string> find_direction(const Choice& choice, const Picked& picked, Vector3* direction, int* error) {
    MODL_ref_data_s data;
    *error = picked.is_face() ? get_face_ref_data(picked.reference, &data) : get_edge_ref_data(picked.reference, &data);
    if (*error) return {};
    if (!MODL_check_ref_time_stamp(FREC_ask_global_feature_record(), picked.reference))
        return {ERROR_decode(MODL_reference_is_later)};
    if (!picked.is_face() && data.kind != Zelt::a_line) return {"Reference must be linear"};
    const Vector3& tool = choice.tool_direction;
    if (VEC3_is_parallel(data.direction, tool, parallel)) {
        if (picked.is_face()) return {"Reference face/datum can not be parallel", "to placement face/datum"};
        return {picked.kind == MODL_ref_datum_axis ? "Reference datum can not be parallel with tool direction"
                                                   : "Reference edge can not be parallel with tool direction"};
    }
    const bool is_normal = picked.is_face() && !MODL_has_axis(data.kind);
    *direction = is_normal ? VEC3_cross(tool, data.direction) : data.direction;
    if (choice.mode == MODL_dref_of_sketch && picked.kind == MODL_ref_end_point) *direction = -*direction;
    if (choice.is_vertical) *direction = VEC3_cross(tool, *direction);
    *direction = *direction - VEC3_dot(*direction, tool) * tool;
    VEC3_unitize(*direction);
    return {};
}

Picked pick_horizontal(bool is_vertical) {
    const C_MSG_PTR cue =
        C_MSG_make(is_vertical ? "Vertical Reference*Select vertical reference*Horizontal Reference"
                               : "Horizontal Reference*Select horizontal reference*Vertical Reference");
    constexpr int kinds[] = {MODL_ref_end_point, MODL_ref_face, MODL_ref_datum_axis, MODL_ref_datum_plane};
    tag_t any_body = NULL_TAG;
    return select_mrpo_ref(cue, GT_offer_extra, kinds, &any_body);
}

}  // namespace

tag_t UI_MODL_dref_sel_menu(int mode, double* const tool_direction, double* const x_direction, int* response,
                            int* error) {
    const auto answer = [x_direction](const Vector3& direction) { write(direction, x_direction); };
    Choice choice{mode, false, QDS::Math::read_vector(tool_direction)};
    VEC3_unitize(choice.tool_direction);
    null_horz_vert_refs();
    *error = 0;
    const tag_t body = BREF_ask_current_target();
    if (body && !ask_any_horizontal_axis(body, choice.tool_direction) &&
        !datum_as_horz_ref(CONTEXT_ask_work_part(), choice.tool_direction)) {
        answer(MODL_ask_usual_horz_dir(choice.tool_direction));
        mtStatusAreaImmediate(nat110("Default horizontal reference used"));
        *response = RESPONSE_GIVEN;
        return NULL_TAG;
    }
    for (;;) {
        const Picked picked = pick_horizontal(choice.is_vertical);
        *response = picked.response;
        if (picked.response == RESPONSE_EXTRA) choice.is_vertical = !choice.is_vertical;
        if (picked.response == RESPONSE_EXTRA) continue;
        if (picked.response != RESPONSE_GIVEN) return NULL_TAG;
        gt310(picked.object);
        Vector3 direction;
        const std::vector<std::string> refusal = find_direction(choice, picked, &direction, error);
        if (*error) return picked.object;
        if (!refusal.empty()) {
            tell(refusal);
            continue;
        }
        if (picked.body) BREF_set_current_target(picked.body);
        CM_set_horz_vert_ref(picked.reference, choice.is_vertical);
        answer(direction);
        return picked.object;
    }
}

// ---- Faces ----
static CM_reference* select_new_face_refs(const C_MSG_PTR& cue, const C_MSG_PTR& menu, int options, tag_t required_body,
                                          int list, tag_t* body, int* response) {
    int found;
    tag_t face;
    b1070(&cue, &menu, &options, &required_body, nullptr, response, &found, &face, body);
    if (*response != RESPONSE_GIVEN) return nullptr;
    CM_reference* reference = MOD_UI_ask_ref_of_disp_entity(face);
    const bool is_usable = reference && is_in_work_part(reference);
    if (is_usable && !std::ranges::count(KI_gtinli(list), reference->tag())) return reference;
    if (!is_usable) gt310(face);
    tell({is_usable ? "No new face has been selected" : "Select an object of the work part"});
    return nullptr;
}

void UI_MODL_frefs_sel_menu(const C_MSG_PTR* cue, const C_MSG_PTR* menu, const int* single, const int* same_body,
                            const int* options, tag_t* body, int* face_list, int* response) {
    if (!*face_list) *face_list = KI_crlist();
    for (;;) {
        tag_t its_body = NULL_TAG;
        const CM_reference* face =
            select_new_face_refs(*cue, *menu, *options, *same_body ? *body : NULL_TAG, *face_list, &its_body, response);
        if (face) {
            pxerr(KI_ptinli(*face_list, {face->tag()}), "KI_ptinli");
            if (*same_body) *body = its_body;
            if (*single) return;
        }
        if (*response == RESPONSE_GIVEN) continue;
        std::vector<tag_t> faces = KI_gtinli(*face_list);
        if (*response != RESPONSE_BACK || faces.empty()) return;
        gt310(MOD_UI_disp_entity_of_ref(TAG_ask<CM_reference>(faces.back())));
        faces.pop_back();
        pxerr(KI_delivl(*face_list), "KI_delivl");
        pxerr(KI_ptinli(*face_list, faces), "KI_ptinli");
    }
}
