// What a block asks about its links, and tells about the user's picks.
#include "occtree/as_shown.h"
#include "occtree/original.h"
#include "shapeops/ip.h"
#include "src/links/link_maker.h"
#include "widgetry/session/diagnostics.h"

namespace QDS::UI::Comp {

using Kind = EXTRACT_kind;

// ---- Links ----
void LinkSelectionManager::GetLinks(std::vector<FEATURE_RECORD*>& associative,
                                    std::vector<FEATURE_RECORD*>& copies) const {
    // Adds to the lists without clearing them, and the two may be one and the same vector. Held
    // tags that are no EXTRACT_link are left out.
    if (!GetRepository()) return;
    for (const tag_t held : GetRepository()->GetLinks())
        if (auto* link = TAG_ask<EXTRACT_link>(held)) (link->IsAssociative() ? associative : copies).push_back(link);
}

// True also means that there is a repository, which is why callers use GetRepository() after it
// without another check.
bool LinkSelectionManager::IsOwnLink(tag_t link) const {
    return GetRepository() && std::ranges::count(GetRepository()->GetLinks(), link);
}

FEATURE_RECORD* LinkSelectionManager::GetLinkFromSource(tag_t object, bool associative) const {
    if (!GetRepository()) return nullptr;
    auto* link = TAG_ask<EXTRACT_link>(look_up(source_map(*GetRepository(), associative).get(), object));
    // A link of curves is not answered even if the map leads to one, so IsLinkPresent is false for
    // the sources of such a link.
    return link && link->GetKind() != Kind::curves ? link : nullptr;
}

FEATURE_RECORD* LinkSelectionManager::GetLinkFromTarget(tag_t target) const {
    return GetRepository() ? TAG_ask<FEATURE_RECORD>(look_up(GetRepository()->link_of_target.get(), target)) : nullptr;
}

// Points into the repository's own map, not at a copy, so it must not be kept longer than the
// repository.
const std::map<tag_t, tag_t>* LinkSelectionManager::GetTargetLinkMap() const {
    return GetRepository() ? &GetRepository()->link_of_target.get() : nullptr;
}

bool LinkSelectionManager::IsLinkPresent(tag_t object, bool associative) const {
    return GetLinkFromSource(object, associative);
}

bool LinkSelectionManager::IsLinkBelongToTheUIBlock(tag_t link, const OM::Object* block) const {
    return GetRepository() && notes_of(GetRepository(), link).block.value_or(NULL_TAG) == OM_ask_object_tag(block);
}

bool LinkSelectionManager::IsLinkReusableByObject(tag_t link, bool associative, const OM::Object* block) const {
    // An associative pick needs a link that is in order, a copy needs one that is broken. After
    // that, a link without a noted block is free for every block, while one noted for a block
    // serves that block alone.
    if (IP_ask_status_of_tag(link) != (associative ? IP_in_order : IP_broken)) return false;
    return !notes_of(GetRepository(), link).block || IsLinkBelongToTheUIBlock(link, block);
}

bool LinkSelectionManager::IsSelectionValidForCollectorBasedAreaSelect(tag_t object) {
    const int subtype = RM_ask_entity_subtype(object);
    return RM_ask_entity_type(object) == RM_solid && (subtype == RM_body || subtype == RM_face);
}

bool LinkSelectionManager::IsSelectionValidForSectionBasedAreaSelect(tag_t object) {
    constexpr int foreign_curve = 7;
    const int type = RM_ask_entity_type(object);
    // Edges share the type RM_solid with faces and bodies, so the subtype has to be asked too.
    return type == RM_point || RM_is_curve_type(type) || type == foreign_curve ||
           (type == RM_solid && RM_ask_entity_subtype(object) == RM_edge);
}

// ---- Between sources and targets. Those of faces and bodies are known as their component shows them. ----
static void note_sources(const EXTRACT_link& link, Repository* repository) {
    if (!repository) return;
    const bool are_curves = link.GetKind() == Kind::curves;
    const int subtype = link.GetKind() == Kind::faces ? RM_face : RM_body;
    const tag_t component = component_of_source(link);
    // Makes the link's notes if there are none. A target noted before gets its new source, but
    // entries for targets that the link no longer has are not removed.
    std::map<tag_t, tag_t>& sources = repository->notes.edit()[link.tag()].sources;
    for (const auto& [source, target] : link.GetPairs())
        if (are_curves || RM_ask_entity_subtype(target) == subtype)
            sources[target] = are_curves ? source : OCC_ask_as_shown(component, source);
}
void LinkSelectionManager::PopulateLCCTargetToSourceMap(FEATURE_RECORD* feature, Repository* repository) {
    const auto* link = dynamic_cast<const EXTRACT_link*>(feature);
    if (link && link->GetKind() == Kind::curves) note_sources(*link, repository);
}
void LinkSelectionManager::PopulateLinkFaceorBodyTargetToSourceMap(FEATURE_RECORD* feature, Repository* repository) {
    const auto* link = dynamic_cast<const EXTRACT_link*>(feature);
    if (link && (link->GetKind() == Kind::faces || link->GetKind() == Kind::body)) note_sources(*link, repository);
}

static tag_t source_of(const Repository* repository, Kind kind, tag_t target) {
    // The link is asked of the target itself, not of the repository's target map. The kind must
    // fit: the face query answers NULL_TAG for a target of a body link.
    const EXTRACT_link* link = EXTRACT_ask_link(target);
    return link && link->GetKind() == kind ? look_up(notes_of(repository, link->tag()).sources, target) : NULL_TAG;
}
static std::set<tag_t> targets_of(const Repository* repository, Kind kind, tag_t source) {
    std::set<tag_t> targets;
    if (!repository) return targets;
    // There is no index by source, so the notes of every link are gone through. One source may
    // have targets in several links, hence the set.
    for (const auto& [tag, notes] : repository->notes.get())
        if (const auto* link = TAG_ask<EXTRACT_link>(tag); link && link->GetKind() == kind)
            for (const auto& [target, its_source] : notes.sources)
                if (its_source == source) targets.insert(target);
    return targets;
}

tag_t LinkSelectionManager::GetSourceFromTarget(tag_t target) const {
    const auto* link = dynamic_cast<const EXTRACT_link*>(GetLinkFromTarget(target));
    if (!link || link->GetKind() != Kind::curves) return NULL_TAG;
    // A live link knows its sources itself; for a copy the answer comes from the notes, and is
    // NULL_TAG if they weren't populated.
    return link->IsAssociative() ? link->GetSource(target) : GetInterpartParentFromLccOutput(target);
}

tag_t LinkSelectionManager::GetInterpartParentFromLccOutput(tag_t target) const {
    return source_of(GetRepository(), Kind::curves, target);
}
tag_t LinkSelectionManager::GetInterpartParentFromLinkFaceOutput(tag_t target) const {
    return source_of(GetRepository(), Kind::faces, target);
}
tag_t LinkSelectionManager::GetInterpartParentFromLinkBodyOutput(tag_t target) const {
    return source_of(GetRepository(), Kind::body, target);
}
void LinkSelectionManager::GetLCCOutputsFromParent(tag_t source, std::set<tag_t>& outputs) const {
    outputs = targets_of(GetRepository(), Kind::curves, source);
}
void LinkSelectionManager::GetLinkFaceOutputsFromParent(tag_t source, std::set<tag_t>& outputs) const {
    outputs = targets_of(GetRepository(), Kind::faces, source);
}
void LinkSelectionManager::GetLinkBodyOutputsFromParent(tag_t source, std::set<tag_t>& outputs) const {
    outputs = targets_of(GetRepository(), Kind::body, source);
}

void LinkSelectionManager::GetLinkVsLinkSectionOutputMaps(SC_section* section, const std::vector<tag_t>& objects,
                                                          std::map<OM::Object*, std::set<tag_t>>& sources) const {
    // Without parameters the member list stays empty, and then no object passes the test in the
    // loop.
    const auto parms = SO_ask_parms<SC_section_parms>(OM_ask_object_tag(section));
    const std::vector<tag_t> members = parms ? parms->members() : std::vector<tag_t>();
    for (const tag_t object : objects) {
        // An occurrence is taken back to its original first, because the target map and the
        // section's members are searched by that tag.
        const tag_t curve = OCC_ask_original(object);
        auto* link = dynamic_cast<EXTRACT_link*>(GetLinkFromTarget(curve));
        if (!link || link->GetKind() != Kind::curves || !std::ranges::count(members, curve)) continue;
        // A curve for which the link names no source makes no entry, not even an empty set. What
        // the caller already has in `sources` is kept.
        if (const tag_t source = link->GetSource(curve)) sources[link].insert(source);
    }
}

// ---- Giving up ----
static bool lower_reuse_count(Repository& repository, tag_t link) {
    // further_uses counts the uses beyond the first, so at 0 the link still has one user and there
    // is nothing to lower. Reading through notes_of first avoids making an empty entry for a link
    // without notes.
    if (notes_of(&repository, link).further_uses <= 0) return false;
    --repository.notes.edit()[link].further_uses;
    return true;
}

void LinkSelectionManager::AdjustLinkReuseCountMapAfterDeselection(tag_t link) {
    if (IsOwnLink(link)) lower_reuse_count(*GetRepository(), link);
}

void LinkSelectionManager::AdjustLinkReuseCountMapAfterReselection(tag_t target) {
    // A link found here implies a repository, so it needs no check of its own.
    if (const FEATURE_RECORD* link = GetLinkFromTarget(OCC_ask_original(target)))
        ++GetRepository()->notes.edit()[link->tag()].further_uses;
}

bool LinkSelectionManager::CanLinkBeDeactivated(tag_t link) const {
    // No link at all may be given up freely, a link of another repository may not, and one of ours
    // only when no further use is left.
    return !link || (IsOwnLink(link) && notes_of(GetRepository(), link).further_uses < 1);
}

int LinkSelectionManager::DeleteLink(tag_t target, bool associative) const {
    Repository* repository = GetRepository();
    if (!repository) return 0;
    // The link's tag is read before its entry in the target map is erased, as the search of the
    // source map below still needs it.
    const tag_t prototype = OCC_ask_original(target), held = look_up(repository->link_of_target.get(), prototype);
    if (const auto* link = TAG_ask<EXTRACT_link>(held)) {
        // With further_uses at 1, the first call lowers it to 0 and leaves the link and both maps
        // as they are; the second call finds 0 and removes the link.
        if (lower_reuse_count(*repository, held)) return 0;
        repository->notes.edit()[held].selected.clear();
        hide_link(*link);
        repository->RemoveLink(link);
    }
    repository->link_of_target.edit().erase(prototype);
    std::map<tag_t, tag_t>& sources = source_map(*repository, associative).edit();
    // The map is keyed by source, so the entry is searched by its link. `associative` must name
    // the map that the link was entered in, or its entry stays there.
    const auto entry = std::ranges::find(sources, held, &std::pair<const tag_t, tag_t>::second);
    if (entry != sources.end()) sources.erase(entry);
    return 0;
}

void LinkSelectionManager::DeactivateLinkForAppend(tag_t link, tag_t target) {
    if (!link) return;
    // Stands before the ownership test, so the alert is withdrawn for a link of another repository
    // too.
    RemoveDuplicateExtractDiagnostic();
    if (!IsOwnLink(link)) return;
    // With its records gone, a link that has a block counts as deactivated in
    // IsLinkDeactivatedForAppend. Unlike DeleteLink, this keeps the link in the repository.
    link_selection_table().erase(link);
    std::set<tag_t>& selected = GetRepository()->notes.edit()[link].selected;
    if (selected.empty()) return;
    // NULL_TAG as target gives up everything selected. With two targets selected, giving up one
    // leaves the link shown, and giving up the other hides it.
    if (target)
        selected.erase(target);
    else
        selected.clear();
    if (selected.empty()) hide_link(*TAG_ask<EXTRACT_link>(link));
}

bool LinkSelectionManager::IsLinkDeactivatedForAppend(tag_t link) {
    return IsOwnLink(link) && notes_of(GetRepository(), link).block &&
           look_up(link_selection_table(), link).records.empty();
}

bool LinkSelectionManager::IsLinkDeselected(tag_t object, bool associative) {
    const tag_t link = OM_ask_object_tag(GetLinkFromSource(object, associative));
    // The link is still held but nothing of it is selected, which is the state that
    // DeactivateLinkForAppend leaves behind when the last target goes.
    return IsOwnLink(link) && notes_of(GetRepository(), link).selected.empty();
}

// ---- Geometry that is linked twice ----
static constexpr int diagnostic_owner = 79, diagnostic_type = 1;
using Diagnostic::DiagnosticsRepository;

void LinkSelectionManager::RemoveDuplicateExtractDiagnostic() {
    // Type and owner must be the ones that ShowAlertForDuplicatExtraction logs with. They are
    // constants and no manager's tag is passed, so alerts of different managers aren't told apart.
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
    // Only the associative links and the given feature are compared; the copies are collected
    // because GetLinks wants a second list. Without a validator the answer is false.
    return validator && validator->HasDuplicates({links.begin(), links.end()}, flag);
}

void LinkSelectionManager::ValidateAndShowAlertForDupliacteExtraction(
    const ModlFeature::IDuplicateExtractValidator* validator, tag_t feature) {
    // Finding no duplicates doesn't withdraw an earlier alert; that takes
    // RemoveDuplicateExtractDiagnostic.
    if (ValidateForDuplicateExtraction(validator, feature, false)) ShowAlertForDuplicatExtraction();
}

}  // namespace QDS::UI::Comp
