// What a block asks about its links, and tells about the user's picks.
#include "occtree/as_shown.h"
#include "occtree/original.h"
#include "shapeops/ip.h"
#include "src/links/link_maker.h"
#include "widgetry/session/diagnostics.h"

namespace QDS::UI::Comp {

using Kind = EXTRACT_kind;
using Book = Repository::TagMap Repository::*;

static tag_t read(const Repository* repository, Book book, tag_t key) {
    return repository ? look_up((repository->*book).get(), key) : NULL_TAG;
}
static std::set<tag_t> keys_with(const Repository* repository, Book book, tag_t value) {
    std::set<tag_t> keys;
    if (!repository) return keys;
    for (const auto& [key, held] : (repository->*book).get())
        if (held == value) keys.insert(key);
    return keys;
}

// ---- Links ----
void LinkSelectionManager::GetLinks(std::vector<FEATURE_RECORD*>& associative,
                                    std::vector<FEATURE_RECORD*>& copies) const {
    if (!GetRepository()) return;
    for (const tag_t held : GetRepository()->GetLinks())
        if (auto* link = TAG_ask<EXTRACT_link>(held)) (link->IsAssociative() ? associative : copies).push_back(link);
}

bool LinkSelectionManager::IsOwnLink(tag_t link) const {
    return GetRepository() && std::ranges::count(GetRepository()->GetLinks(), link);
}

FEATURE_RECORD* LinkSelectionManager::GetLinkFromSource(tag_t object, bool associative) const {
    if (!GetRepository()) return nullptr;
    auto* link = TAG_ask<EXTRACT_link>(look_up(source_map(*GetRepository(), associative).get(), object));
    return link && link->GetKind() != Kind::curves ? link : nullptr;
}

FEATURE_RECORD* LinkSelectionManager::GetLinkFromTarget(tag_t target) const {
    return TAG_ask<FEATURE_RECORD>(read(GetRepository(), &Repository::link_of_target, target));
}

const std::map<tag_t, tag_t>* LinkSelectionManager::GetTargetLinkMap() const {
    return GetRepository() ? &GetRepository()->link_of_target.get() : nullptr;
}

bool LinkSelectionManager::IsLinkPresent(tag_t object, bool associative) const {
    return GetLinkFromSource(object, associative);
}

bool LinkSelectionManager::IsLinkBelongToTheUIBlock(tag_t link, const OM::Object* block) const {
    return GetRepository() && read(GetRepository(), &Repository::block_of_link, link) == OM_ask_object_tag(block);
}

bool LinkSelectionManager::IsLinkReusableByObject(tag_t link, bool associative, const OM::Object* block) const {
    if (IP_ask_status_of_tag(link) != (associative ? IP_in_order : IP_broken)) return false;
    return !GetRepository() || !GetRepository()->block_of_link->contains(link) || IsLinkBelongToTheUIBlock(link, block);
}

bool LinkSelectionManager::IsSelectionValidForCollectorBasedAreaSelect(tag_t object) {
    const int subtype = RM_ask_entity_subtype(object);
    return RM_ask_entity_type(object) == RM_solid && (subtype == RM_body || subtype == RM_face);
}

bool LinkSelectionManager::IsSelectionValidForSectionBasedAreaSelect(tag_t object) {
    constexpr int foreign_curve = 7;
    const int type = RM_ask_entity_type(object);
    return type == RM_point || RM_is_curve_type(type) || type == foreign_curve ||
           (type == RM_solid && RM_ask_entity_subtype(object) == RM_edge);
}

// ---- Between sources and targets ----
void LinkSelectionManager::PopulateLCCTargetToSourceMap(FEATURE_RECORD* feature, Repository* repository) {
    const auto* link = dynamic_cast<const EXTRACT_link*>(feature);
    if (!link || !repository || link->GetKind() != Kind::curves) return;
    for (const auto& [source, curve] : link->GetPairs()) repository->source_of_curve.edit()[curve] = source;
}

void LinkSelectionManager::PopulateLinkFaceorBodyTargetToSourceMap(FEATURE_RECORD* feature, Repository* repository) {
    const auto* link = dynamic_cast<const EXTRACT_link*>(feature);
    if (!link || !repository || (link->GetKind() != Kind::faces && link->GetKind() != Kind::body)) return;
    const bool of_faces = link->GetKind() == Kind::faces;
    Repository::TagMap& sources = of_faces ? repository->source_of_face : repository->source_of_body;
    const tag_t component = component_of_source(*link);
    for (const auto& [source, target] : link->GetPairs())
        if (RM_ask_entity_subtype(target) == (of_faces ? RM_face : RM_body))
            sources.edit()[target] = OCC_ask_as_shown(component, source);
}

tag_t LinkSelectionManager::GetSourceFromTarget(tag_t target) const {
    const auto* link = dynamic_cast<const EXTRACT_link*>(GetLinkFromTarget(target));
    if (!link || link->GetKind() != Kind::curves) return NULL_TAG;
    return link->IsAssociative() ? link->GetSource(target) : GetInterpartParentFromLccOutput(target);
}

tag_t LinkSelectionManager::GetInterpartParentFromLccOutput(tag_t target) const {
    return read(GetRepository(), &Repository::source_of_curve, target);
}
tag_t LinkSelectionManager::GetInterpartParentFromLinkFaceOutput(tag_t target) const {
    return read(GetRepository(), &Repository::source_of_face, target);
}
tag_t LinkSelectionManager::GetInterpartParentFromLinkBodyOutput(tag_t target) const {
    return read(GetRepository(), &Repository::source_of_body, target);
}
void LinkSelectionManager::GetLCCOutputsFromParent(tag_t source, std::set<tag_t>& outputs) const {
    outputs = keys_with(GetRepository(), &Repository::source_of_curve, source);
}
void LinkSelectionManager::GetLinkFaceOutputsFromParent(tag_t source, std::set<tag_t>& outputs) const {
    outputs = keys_with(GetRepository(), &Repository::source_of_face, source);
}
void LinkSelectionManager::GetLinkBodyOutputsFromParent(tag_t source, std::set<tag_t>& outputs) const {
    outputs = keys_with(GetRepository(), &Repository::source_of_body, source);
}

void LinkSelectionManager::GetLinkVsLinkSectionOutputMaps(SC_section* section, const std::vector<tag_t>& objects,
                                                          std::map<OM::Object*, std::set<tag_t>>& sources) const {
    const auto parms = SO_ask_parms<SC_section_parms>(OM_ask_object_tag(section));
    const std::vector<tag_t> members = parms ? parms->members() : std::vector<tag_t>();
    for (const tag_t object : objects) {
        const tag_t curve = OCC_ask_original(object);
        auto* link = dynamic_cast<EXTRACT_link*>(GetLinkFromTarget(curve));
        if (!link || link->GetKind() != Kind::curves || !std::ranges::count(members, curve)) continue;
        if (const tag_t source = link->GetSource(curve)) sources[link].insert(source);
    }
}

// ---- Giving up ----
static bool lower_reuse_count(Repository& repository, tag_t link) {
    if (look_up(repository.reuse_count.get(), link) <= 0) return false;
    --repository.reuse_count.edit()[link];
    return true;
}

void LinkSelectionManager::AdjustLinkReuseCountMapAfterDeselection(tag_t link) {
    if (IsOwnLink(link)) lower_reuse_count(*GetRepository(), link);
}

void LinkSelectionManager::AdjustLinkReuseCountMapAfterReselection(tag_t target) {
    if (const FEATURE_RECORD* link = GetLinkFromTarget(OCC_ask_original(target)))
        ++GetRepository()->reuse_count.edit()[link->tag()];
}

bool LinkSelectionManager::CanLinkBeDeactivated(tag_t link) const {
    return !link || (IsOwnLink(link) && look_up(GetRepository()->reuse_count.get(), link) < 1);
}

int LinkSelectionManager::DeleteLink(tag_t target, bool associative) const {
    Repository* repository = GetRepository();
    if (!repository) return 0;
    const tag_t prototype = OCC_ask_original(target), held = read(repository, &Repository::link_of_target, prototype);
    if (const auto* link = TAG_ask<EXTRACT_link>(held)) {
        if (lower_reuse_count(*repository, held)) return 0;
        std::erase_if(repository->link_of_selected_target.edit(), [&](auto& entry) { return entry.second == held; });
        hide_link(*link);
        repository->RemoveLink(link);
    }
    repository->link_of_target.edit().erase(prototype);
    std::map<tag_t, tag_t>& sources = source_map(*repository, associative).edit();
    const auto entry = std::ranges::find(sources, held, &std::pair<const tag_t, tag_t>::second);
    if (entry != sources.end()) sources.erase(entry);
    return 0;
}

void LinkSelectionManager::DeactivateLinkForAppend(tag_t link, tag_t target) {
    if (!link) return;
    RemoveDuplicateExtractDiagnostic();
    if (!IsOwnLink(link)) return;
    link_selection_table().erase(link);
    const std::set<tag_t> selected = keys_with(GetRepository(), &Repository::link_of_selected_target, link);
    const std::size_t dropped = std::erase_if(GetRepository()->link_of_selected_target.edit(), [&](auto& entry) {
        return entry.second == link && (!target || entry.first == target);
    });
    if (dropped && dropped == selected.size()) hide_link(*TAG_ask<EXTRACT_link>(link));
}

bool LinkSelectionManager::IsLinkDeactivatedForAppend(tag_t link) {
    return IsOwnLink(link) && GetRepository()->block_of_link->contains(link) &&
           look_up(link_selection_table(), link).records.empty();
}

bool LinkSelectionManager::IsLinkDeselected(tag_t object, bool associative) {
    const tag_t link = OM_ask_object_tag(GetLinkFromSource(object, associative));
    return IsOwnLink(link) && keys_with(GetRepository(), &Repository::link_of_selected_target, link).empty();
}

// ---- Geometry that is linked twice ----
static constexpr int diagnostic_owner = 79, diagnostic_type = 1;
using Diagnostic::DiagnosticsRepository;

void LinkSelectionManager::RemoveDuplicateExtractDiagnostic() {
    DiagnosticsRepository::GetInstance().Remove(diagnostic_type, diagnostic_owner);
}

void LinkSelectionManager::ShowAlertForDuplicatExtraction() {
    DiagnosticsRepository& diagnostics = DiagnosticsRepository::GetInstance();
    diagnostics.Log({ModlFeature::GetDuplicateExtractAlertMessage(), diagnostic_owner, diagnostic_type, tag()});
    diagnostics.Show(diagnostic_owner);
}

bool LinkSelectionManager::ValidateForDuplicateExtraction(const ModlFeature::IDuplicateExtractValidator* validator,
                                                          tag_t feature, bool flag) {
    std::vector<FEATURE_RECORD*> links, copies;
    GetLinks(links, copies);
    if (auto* given = TAG_ask<FEATURE_RECORD>(feature)) links.push_back(given);
    return validator && validator->HasDuplicates({links.begin(), links.end()}, flag);
}

void LinkSelectionManager::ValidateAndShowAlertForDupliacteExtraction(
    const ModlFeature::IDuplicateExtractValidator* validator, tag_t feature) {
    if (ValidateForDuplicateExtraction(validator, feature, false)) ShowAlertForDuplicatExtraction();
}

}  // namespace QDS::UI::Comp
