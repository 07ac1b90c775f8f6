#include "shapeops/ao.h"

#include <algorithm>

#include "featurecore/created.h"
#include "modelstore/update.h"
#include "shapeops/ao_draw.h"

using namespace QDS;

static const OM::Class<AO, RM_drawn> analysis_class{"QDS::AO", "QDS::ModlAO", 1};

// ---- Kinds ----
namespace {
constexpr struct {
    AO_kind_e kind;
    const char* name;
} kinds[] = {{AO_deviation_gauge, "Deviation Gauge"},
             {AO_old_section, "Old Section Analysis"},
             {AO_grid, "Grid Analysis"},
             {AO_highlight_lines, "Highlight Lines Analysis"},
             {AO_surface_continuity, "Surface Continuity Analysis"},
             {AO_gap_and_flush, "Gap and Flush Analysis"},
             {AO_curve_continuity, "Curve Continuity Analysis"},
             {AO_section, "Section Analysis"},
             {AO_curve_curvature, "Curve Curvature Analysis"},
             {AO_surface_intersection, "Surface Intersection Analysis"},
             {AO_draft, "Draft Analysis"},
             {AO_local_radius, "Local Radius Analysis"},
             {AO_flow, "Flow Analysis"},
             {AO_face_curvature, "Face Curvature Analysis"},
             {AO_face, "Face Analysis"},
             {AO_wall_thickness, "Wall Thickness Analysis"}};
}  // namespace

const char* AO_ask_kind_name(int subtype) {
    for (const auto& [kind, name] : kinds)
        if (kind == subtype) return name;
    return "Analysis";
}

using Drawings = std::map<int, RM_figure_s (*)(const AO&)>;
static Drawings& drawings() {
    static auto& by_kind = *new Drawings;
    return by_kind;
}
AO_drawing::AO_drawing(AO_kind_e kind, RM_figure_s (*draw)(const AO&)) { drawings()[kind] = draw; }
bool AO_can_draw(AO_kind_e kind) { return drawings().contains(kind); }

// ---- Making and changing ----
// Each once, by their prototypes; none unless all can be had and are of one part.
static std::vector<RM_entity*> ask_entities(const std::vector<tag_t>& tags) {
    std::vector<RM_entity*> entities;
    for (const tag_t tag : tags) {
        auto* entity = PART_ask_shown<RM_entity>(tag);
        if (!entity || entity->GetType() == RM_analysis) return {};
        if (!entities.empty() && entity->GetPart() != entities[0]->GetPart()) return {};
        if (!std::ranges::count(entities, entity)) entities.push_back(entity);
    }
    return entities;
}

AO* AO::Create(const std::vector<tag_t>& targets, AO_kind_e kind, AO_values_t settings) {
    const std::vector<RM_entity*> entities = ask_entities(targets);
    if (entities.empty()) return nullptr;
    auto* analysis = OM_create_object<AO>();
    analysis->InitDisplayable(entities[0]->GetPart());
    analysis->m_targets = entities;
    analysis->m_settings = std::move(settings);
    analysis->put({RM_analysis, kind}, nullptr);
    FREC_when_created().tell(analysis->tag());
    return analysis;
}

static std::vector<RM_entity*> without_null(std::vector<RM_entity*> entities) {
    std::erase(entities, nullptr);  // which has been deleted
    return entities;
}
std::vector<RM_entity*> AO::GetTargets() const { return without_null(m_targets.get()); }
std::vector<RM_entity*> AO::GetGuides() const { return without_null(m_guides.get()); }

bool AO::SetTargets(const std::vector<tag_t>& targets) {
    const std::vector<RM_entity*> entities = ask_entities(targets);
    if (entities.empty() || entities[0]->GetPart() != GetPart()) return false;
    if (entities == GetTargets()) return true;
    m_targets = entities;
    UPDATE_log_entity_to_update(tag());
    return true;
}
bool AO::SetGuides(const std::vector<tag_t>& guides) {
    const std::vector<RM_entity*> entities = ask_entities(guides);
    if (entities.empty() ? !guides.empty() : entities[0]->GetPart() != GetPart()) return false;
    if (entities == GetGuides()) return true;
    m_guides = entities;
    UPDATE_log_entity_to_update(tag());
    return true;
}
void AO::SetSettings(AO_values_t settings) {
    if (settings == GetSettings()) return;
    m_settings = std::move(settings);
    UPDATE_log_entity_to_update(tag());
}

bool AO::IsAsleep() const {
    for (std::size_t i = 0; i < m_targets.size(); ++i)
        if (m_targets[i] && !m_targets[i]->IsAsleep()) return false;
    return true;
}

void AO::on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) {
    RM_drawn::on_reference_deleted(holder, attribute, referenced, action);
    if (attribute != m_targets.id()) return;
    const auto stays = [=](const RM_entity* target) { return target != referenced && !target->is_being_deleted(); };
    if (std::ranges::none_of(GetTargets(), stays)) OM_delete_object(this);
}

void AO::loaded() {
    RM_drawn::loaded();
    if (GetType() != RM_analysis || GetTargets().empty()) OM::Archive::refuse("an analysis has no target");
}

// ---- Drawing ----
struct AO::Drawn {
    std::vector<Zelt::Shape> shapes;  // they never change, so those that are the same have the same figure
    AO_values_t settings;
    OBJ_PREFS_ao_data_s looks;
    RM_figure_s figure;
};

const RM_figure_s& AO::GetFigure() const {
    std::vector<Zelt::Shape> shapes;
    for (const std::vector<RM_entity*>& entities : {GetTargets(), GetGuides()})
        for (const RM_entity* entity : entities) {
            shapes.push_back(entity->GetShape());
            if (entity->GetWhole()) shapes.push_back(entity->GetWhole()->GetShape());  // its mesh
        }
    const OBJ_PREFS_ao_data_s looks = OBJ_MOD_ask_ao_data_of(tag());
    if (m_drawn && m_drawn->shapes == shapes && m_drawn->settings == GetSettings() && m_drawn->looks == looks)
        return m_drawn->figure;
    const auto draw = drawings().find(GetSubtype());
    m_drawn = std::make_shared<const Drawn>(
        Drawn{std::move(shapes), GetSettings(), looks, draw == drawings().end() ? RM_figure_s() : draw->second(*this)});
    return m_drawn->figure;
}

// ---- Asking ----
std::vector<AO*> AO_ask_analyses_of_part(tag_t part) {
    auto analyses = OM_ask_referrers<AO>(TAG_ask_pointer_of_tag(part), "part");
    std::erase_if(analyses, [](const AO* analysis) { return analysis->IsAsleep(); });
    return analyses;
}
std::vector<tag_t> ModlAO::GetParentsToShowHide(tag_t object) {
    std::vector<tag_t> parents;
    const auto* analysis = PART_ask_shown<AO>(object);
    if (!analysis) return parents;
    for (const std::vector<RM_entity*>& entities : {analysis->GetTargets(), analysis->GetGuides()})
        for (const RM_entity* entity : entities) {
            const tag_t whole = entity->GetWhole() ? entity->GetWhole()->tag() : entity->tag();
            if (!std::ranges::count(parents, whole)) parents.push_back(whole);
        }
    return parents;
}
std::vector<tag_t> ModlAO::AskChildrenAOsOfObject(tag_t object) {
    std::vector<tag_t> tags;
    for (const AO* analysis : OM_ask_referrers<AO>(PART_ask_shown<RM_entity>(object), "targets"))
        tags.push_back(analysis->tag());
    return tags;
}
