#include "featureops/modl.h"

#include "featurecore/update_marks.h"
#include "featureops/feature_types.h"
#include "modelstore/solid_kinds.h"
#include "modelstore/solid_pieces.h"

using namespace QDS;

static const OM::Class<MODL_feature, FEATURE_RECORD> feature_class{"QDS::MODL_feature", "QDS::MODL", 1};

MODL_feature* MODL_create_feature(tag_t part, const char* type, const char* name,
                                  const std::vector<MODL_feature*>& parents) {
    const MODL_role_e role = MODL_ask_role(type);
    if (role == MODL_unknown) return nullptr;
    auto* feature = OM_create_object<MODL_feature>();
    feature->InitCreate(part, type, name);
    for (MODL_feature* parent : parents) feature->AddParent(parent);
    if (MODL_ask_rules(type).stands_on == MODL_on_face) feature->m_carrier = Math::Transform();
    if (role != MODL_changes_body && role != MODL_joins_bodies) return feature;

    for (MODL_feature* parent : parents) {
        MODL_feature* body = parent->present_body();
        feature->AddParent(body);
        if (feature->m_target)
            feature->m_tools.add(body);
        else
            feature->m_target = body;
        if (!feature->m_target || role == MODL_changes_body) break;
    }
    return feature;
}

MODL_feature* MODL_create_body(tag_t part, const char* name, const Zelt::Shape& shape) {
    MODL_feature* feature = MODL_create_feature(part, "Body", name);
    feature->m_shape = shape;
    return feature;
}

void MODL_feature::AddParameter(const char* role, EXP_generic* expression) {
    AddExpression(expression);
    m_parameters.edit().emplace_back(role, expression->tag());
}

// ---- What it stands on ----
void MODL_feature::add_piece(const RM_entity* piece) {
    m_edges.edit().push_back(piece->GetId());
    m_pieces.add(TAG_ask<RM_entity>(piece->tag()));
}

void MODL_feature::SetKept(const SIMPL_del_faces_parms& parms, const std::vector<RM_entity*>& pieces) {
    m_kept = parms;
    m_pieces.clear();
    for (RM_entity* piece : pieces) m_pieces.add(piece);
}

void MODL_feature::find_pieces() {
    RM_entity* body = m_pieces.size() < m_edges->size() ? GetBody() : nullptr;
    if (!body) return;
    for (const std::string& id : m_edges.get()) m_pieces.add(RM_establish_piece(body, id, MODL_ask_rules(this).pieces));
}

std::vector<MODL_reference_s> MODL_feature::GetReferences() const {
    std::vector<MODL_reference_s> references;
    int edges = 0, faces = 0;
    const bool has_many = !m_kept->empty() || m_edges->size() > 1;
    for (RM_entity* piece : m_pieces.all()) {
        const bool is_edge = piece->GetSubtype() == RM_edge;
        const std::string number = is_edge || has_many ? " " + std::to_string(++(is_edge ? edges : faces)) : "";
        references.push_back({(is_edge ? "edge" : "face") + number, piece});
    }
    if (RM_entity* body = m_target ? m_target->GetBody() : nullptr) references.push_back({"body", body});
    return references;
}

// ---- Bodies ----
MODL_feature* MODL_feature::own_body() { return MODL_ask_role(GetType()) == MODL_begins_body ? this : m_target.get(); }

MODL_feature* MODL_feature::consumer() const {
    MODL_feature* first = nullptr;
    for (MODL_feature* boolean : OM_ask_referrers<MODL_feature>(this, "tools"))
        if (!boolean->IsSuppressed() && (!first || FREC_earlier()(boolean, first))) first = boolean;
    return first;
}

MODL_feature* MODL_feature::present_body() {
    MODL_feature* body = own_body();
    for (const MODL_feature* last = nullptr; body;) {
        const MODL_feature* boolean = body->consumer();
        if (!boolean || (last && !FREC_earlier()(last, boolean))) break;  // only on in time, so never in circles
        body = boolean->m_target;
        last = boolean;
    }
    return body;
}

RM_entity* MODL_feature::GetBody() {
    for (RM_entity* entity : RM_ask_entities_of_feature(OM_ask_object_tag(present_body())))
        if (RM_is_solid(entity, RM_body)) return entity;
    return nullptr;
}

[[maybe_unused]] static const bool tells_body = [] {
    FREC_set_ask_body([](tag_t object) {
        auto* feature = TAG_ask<MODL_feature>(object);
        return feature ? OM_ask_object_tag(feature->GetBody()) : NULL_TAG;
    });
    return true;
}();

std::size_t undo_bytes(const std::shared_ptr<const MODL_stage>& stage) {
    constexpr std::size_t element = 1200;  // as measured on a plate with holes
    return stage ? element * (stage->body.faces.size() + stage->body.edges.size()) : 0;
}

void MODL_feature::loaded() {
    const MODL_role_e role = MODL_ask_role(GetType());
    const auto fits = [&](const MODL_feature* body) {
        return (role == MODL_changes_body || role == MODL_joins_bodies) &&
               MODL_ask_role(body->GetType()) == MODL_begins_body && FREC_earlier()(body, this);
    };
    if (!m_origin->is_sound() || m_origin->scale != 1) OM::Archive::refuse("a feature stands nowhere");
    if (role == MODL_unknown) OM::Archive::refuse_as_newer("feature type " + GetType());
    if (!(m_target ? fits(m_target) : m_tools.empty()) || !std::ranges::all_of(m_tools.all(), fits))
        OM::Archive::refuse("a feature changes what is no body");
}

void MODL_feature::cascade_destroy() {
    if (m_target) UPDATE_log_entity_to_update(m_target->tag());
    for (const MODL_feature* tool : m_tools.all()) UPDATE_log_entity_to_update(tool->tag());
    FEATURE_RECORD::cascade_destroy();
}
