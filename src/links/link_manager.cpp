// The link selection manager's life, its repository, and how a block's manager is found.
#include "featurecore/frec_facts.h"
#include "featurecore/parent_frec.h"
#include "occtree/original.h"
#include "src/links/link_maker.h"

using OrvaneOpen::PlexaLinkRepository;

// There is one callback for the whole program, and setting another replaces it. While it is null,
// GetLinkSelectionManager finds no manager, so the queries by block answer NULL_TAG, false or an
// empty set.
static void (*manager_callback)(QDS::UICOMP*, QDS::UI::Comp::LinkSelectionManager**) = nullptr;
void QDS::SetLinkManagerCallback(void (*callback)(UICOMP*, UI::Comp::LinkSelectionManager**)) {
    manager_callback = callback;
}

namespace QDS::UI::Comp {

static const OM::Class<LinkSelectionManager, OM::TaggedObject> manager_class{"QDS::UI::Comp::LinkSelectionManager",
                                                                             "QDS::UI::Comp::Links", 1};

// The map is made on the first call and is never deleted, so a manager that is destroyed late,
// while statics are going, can still clear it.
std::map<tag_t, LinkSelections>& link_selection_table() {
    static auto& table = *new std::map<tag_t, LinkSelections>;
    return table;
}

// ---- Beginning and end ----
LinkSelectionManager* LinkSelectionManagerFactory::CreateLinkSelectionManager() {
    auto* manager = OM_create_object<LinkSelectionManager>();
    manager->InitCreateLinkSelectionManager();
    return manager;
}

// The selection table is common to the managers, so this empties it for all of them and not just
// for the new one.
void LinkSelectionManager::InitCreateLinkSelectionManager() {
    m_releaseAllLinksNotReferencedByAFeature = true;
    link_selection_table().clear();
}

// Our own part goes first, while the members that it reads are still there.
void LinkSelectionManager::cascade_destroy() {
    implement_destroy();
    TaggedObject::cascade_destroy();
}

// m_hasCreatedLinkRepository stays set, so EstablishRepository won't make a second repository for
// a manager that has been through this.
void LinkSelectionManager::implement_destroy() {
    if (Repository* repository = GetRepository()) {
        RemoveDuplicateExtractDiagnostic();
        // The manager lets go of the repository before destroying it; the local pointer serves for
        // the layers, which have to be written while the repository still exists.
        m_linkRepository = nullptr;
        repository->solid_layer = m_optionalSolidTargetLayer;
        repository->curve_layer = m_optionalCurveTargetLayer;
        repository->point_layer = m_optionalPointTargetLayer;
        JAM_log_failure(PlexaLinkRepository.Destroy.journalled(repository->tag()));
    }
    SetLinkedBuilderTagSet(nullptr);
    link_selection_table().clear();
}

// Takes a copy, so the caller's set may change or go afterwards. Null drops the copy, while an
// empty set is kept as an empty one.
void LinkSelectionManager::SetLinkedBuilderTagSet(const Builders* builders) {
    m_linkedBuilderTagSet = builders ? std::make_shared<const Builders>(*builders) : nullptr;
}

// ---- The repository ----
Repository* LinkSelectionManager::EstablishRepository() {
    // The flag decides, not the pointer, so creation is tried only once: after a failure, later
    // calls answer what GetRepository has and don't try again.
    if (m_hasCreatedLinkRepository) return GetRepository();
    tag_t made = NULL_TAG;
    JAM_log_failure(PlexaLinkRepository.Create.journalled(CONTEXT_ask_work_part(), &made));
    m_linkRepository = TAG_ask<Repository>(made);
    // From here on GetFeatureBuilder reads the builder from the repository and no longer from
    // m_localBuilder.
    m_hasCreatedLinkRepository = true;
    ReleaseAllLinksNotReferencedByAFeature(m_releaseAllLinksNotReferencedByAFeature);
    if (const JAX_BUILDER* builder = m_localBuilder) {
        // The builder moves rather than being held twice. FindReusableManager counts both kinds of
        // holder, and would otherwise count this manager once for itself and once for its
        // repository.
        m_localBuilder = nullptr;
        JAM_log_failure(PlexaLinkRepository.SetBuilder.journalled(made, builder->tag()));
    }
    return GetRepository();
}

// Before there is a repository the wish is only remembered, and EstablishRepository passes it on.
// The repository's own option has the opposite sense: release = true becomes keep = false.
void LinkSelectionManager::ReleaseAllLinksNotReferencedByAFeature(bool release) {
    m_releaseAllLinksNotReferencedByAFeature = release;
    if (const Repository* repository = GetRepository())
        JAM_log_failure(PlexaLinkRepository.SetKeepUnreferencedLinks.journalled(repository->tag(), !release));
}

// ---- The dialog's feature ----
JAX_BUILDER* LinkSelectionManager::GetFeatureBuilder() const {
    if (!m_hasCreatedLinkRepository) return m_localBuilder;
    return GetRepository() ? dynamic_cast<JAX_BUILDER*>(GetRepository()->builder.get()) : nullptr;
}

void LinkSelectionManager::SetFeatureBuilder(JAX_BUILDER* builder) {
    if (const Repository* repository = GetRepository()) {
        // Setting the same builder again ends here, so the embedded links aren't gone through a
        // second time.
        if (repository->builder.get() == builder) return;
        JAM_log_failure(PlexaLinkRepository.SetBuilder.journalled(repository->tag(), OM_ask_object_tag(builder)));
    } else {
        m_localBuilder = builder;
    }
    // This has to follow the storing of the builder, because the feature is found through
    // GetFeatureBuilder. It may create the repository, which then takes over m_localBuilder.
    if (builder) PopulateEmbededLinksFromFeature();
}

// Null where the builder has no `edited` object; PopulateEmbededLinksFromFeature then has nothing
// to do.
FEATURE_RECORD* LinkSelectionManager::GetReferencingFeature() const {
    const JAX_BUILDER* builder = GetFeatureBuilder();
    return builder && builder->edited ? MODL_ask_parent_frec(OCC_ask_original(builder->edited->tag())) : nullptr;
}

void LinkSelectionManager::PopulateEmbededLinksFromFeature() {
    const FEATURE_RECORD* feature = GetReferencingFeature();
    if (!feature) return;
    for (const auto& [embedded, facts] : FREC_ask_all_facts()) {
        const auto* link = facts.owner == feature->tag() ? TAG_ask<EXTRACT_link>(embedded) : nullptr;
        // EstablishRepository stands last in the condition, so a repository is made only once
        // there is a copy to put in it. Associative links of the feature are passed over.
        if (link && !link->IsAssociative() && EstablishRepository())
            JAM_log_failure(PlexaLinkRepository.AddLink.journalled(GetRepository()->tag(), embedded));
    }
}

LinkSelectionManager* LinkSelectionManager::FindReusableManager() const {
    const JAX_BUILDER* builder = GetFeatureBuilder();
    const auto repositories = OM_ask_referrers<Repository>(builder, "builder");
    const auto managers = OM_ask_referrers<LinkSelectionManager>(builder, "m_localBuilder");
    // Exactly two holders are wanted, this manager and one other. If this one has the builder in
    // m_localBuilder and another has it in its repository, that is 1 + 1 = 2, and the loop below
    // finds the repository's owner. With a third holder the choice would be ambiguous, so the
    // answer is null.
    if (repositories.size() + managers.size() != 2) return nullptr;
    for (const Repository* repository : repositories) {
        const auto owners = OM_ask_referrers<LinkSelectionManager>(repository, "m_linkRepository");
        if (owners.size() == 1 && owners.front() != this) return owners.front();
    }
    for (LinkSelectionManager* manager : managers)
        if (manager != this) return manager;
    return nullptr;
}

// ---- By the block ----
LinkSelectionManager* GetLinkSelectionManager(UICOMP* block) {
    // Stays null if the callback knows no manager for the block and writes nothing.
    LinkSelectionManager* manager = nullptr;
    if (manager_callback) manager_callback(block, &manager);
    return manager;
}

using Manager = LinkSelectionManager;
static Manager* manager_for(UICOMP* block, tag_t object) {
    return block && object ? GetLinkSelectionManager(block) : nullptr;
}
static tag_t ask_source(UICOMP* block, tag_t target, tag_t (Manager::*ask)(tag_t) const) {
    const Manager* manager = manager_for(block, target);
    return manager ? (manager->*ask)(target) : NULL_TAG;
}
static void ask_targets(UICOMP* block, tag_t source, std::set<tag_t>& targets,
                        void (Manager::*ask)(tag_t, std::set<tag_t>&) const) {
    // Cleared before the manager is looked for, so the caller gets no leftovers when there is
    // none.
    targets.clear();
    if (const Manager* manager = manager_for(block, source)) (manager->*ask)(source, targets);
}

tag_t GetInterpartParentOfLinkedEntity(UICOMP* block, tag_t target) {
    return ask_source(block, target, &Manager::GetSourceFromTarget);
}
tag_t GetInterpartParentFromLccOutput(UICOMP* block, tag_t output) {
    return ask_source(block, output, &Manager::GetInterpartParentFromLccOutput);
}
tag_t GetInterpartParentFromLinkFaceOutput(UICOMP* block, tag_t output) {
    return ask_source(block, output, &Manager::GetInterpartParentFromLinkFaceOutput);
}
tag_t GetInterpartParentFromLinkBodyOutput(UICOMP* block, tag_t output) {
    return ask_source(block, output, &Manager::GetInterpartParentFromLinkBodyOutput);
}
void GetLCCOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs) {
    ask_targets(block, source, outputs, &Manager::GetLCCOutputsFromParent);
}
void GetLinkFaceOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs) {
    ask_targets(block, source, outputs, &Manager::GetLinkFaceOutputsFromParent);
}
void GetLinkBodyOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs) {
    ask_targets(block, source, outputs, &Manager::GetLinkBodyOutputsFromParent);
}

// The kind of link isn't looked at: a target of a face or body link counts as well, if the
// repository's target map has it.
bool IsOutputOfPlexaOnFlyLCC(UICOMP* block, tag_t target) {
    const Manager* manager = manager_for(block, target);
    return manager && manager->GetLinkFromTarget(target);
}

bool IsFeatureManagedByLinkManager(UICOMP* block, tag_t feature) {
    std::vector<FEATURE_RECORD*> links;
    // The same list is passed for both parameters, so associative links and copies are searched
    // together.
    if (const Manager* manager = manager_for(block, feature)) manager->GetLinks(links, links);
    return std::ranges::count(links, feature, &FEATURE_RECORD::tag);
}

}  // namespace QDS::UI::Comp
