// Turns what a dialog's block has picked in other parts into geometry of the work part, by links that it finds or
// makes. A *source* is what was picked, a *target* its copy. Deleting the manager deletes the links that it has made
// and that nothing has come to use: also one that another manager has found there, and whose target it has handed out.
// Where two dialogs are up at once, let something use a target before the other's manager goes.
//
//   LinkSelectionManager* manager = LinkSelectionManagerFactory::CreateLinkSelectionManager();
//   manager->CreateLink(picked_edge, true, false, false, &curve, nullptr);  // none where there is no link
//   ...                                                                     // build on the curve
//   OM_delete_object(manager);
#pragma once
#include <map>
#include <set>

#include "modelaid/selection_intent.h"
#include "qdutilsint/export.h"
#include "scriptrec/feature_builder.h"
#include "scriptrec/link_builders.h"
#include "scriptrec/link_repository.h"
#include "shapeops/duplicate_extract.h"
#include "spacework/section.h"

class SEL_list_s;
namespace QDS {
class UICOMP;
}

namespace QDS::UI::Comp {

class QDUTILSINT_EXPORT LinkSelectionManager : public OM::TaggedObject {
public:
    enum ReuseLinkOption {
        ReuseFromSession = 1,       // associative links that were there before
        ReuseOwnCopies = 2,         // non-associative ones of this manager
        ReuseOwnLinks = 4,          // associative ones of this manager
        ReuseOutOfContext = 8,      // ReuseFromSession also where the work part is the displayed one
        ReuseThroughOwners = 16,    // ReuseFromSession also by the link of a face's body, or of an edge's face
        AskBeforeReuse = 32,        // of links that ReuseFromSession finds
        WarnAboutSeveralLinks = 64  // when they are made at once
    };
    static constexpr int AllReuseOptions = 127;
    static constexpr int NoOwningBody = 670654;  // of a piece of a facet body
    using Builders = std::set<JA_builder_s*>;

    // ---- Options ----
    int GetReuseLinksOptions() const { return m_reuseLinksOptions; }
    void SetReuseLinksOptions(int options) { m_reuseLinksOptions = options; }
    void SetPreventDuplicateLinks(bool) { m_reuseLinksOptions = ReuseFromSession | ReuseOwnCopies | ReuseOwnLinks; }
    bool CanCreateLinkWithTimestampOff() const { return m_createLinkWithTimestampOff; }
    void SetCreateLinkWithTimestampOff(bool off) { m_createLinkWithTimestampOff = off; }
    bool GetDontDisplayLinkCreationMessage() const { return m_dontDisplayLinkCreationMessage; }
    void SetDontDisplayLinkCreationMessage(bool quiet) { m_dontDisplayLinkCreationMessage = quiet; }
    bool GetMakePositionIndependent() const { return m_makePositionIndependent; }
    void SetMakePositionIndependent(bool independent) { m_makePositionIndependent = independent; }
    FEATURE_RECORD* GetOptionalReorderFrec() const { return m_optionalReorderFrec; }  // new links go before it
    void SetOptionalReorderFrec(FEATURE_RECORD* feature) { m_optionalReorderFrec = feature; }
    void ReleaseAllLinksNotReferencedByAFeature(bool release);  // false: unused links outlive the manager

    // Where the targets go in the end; below 1 they stay.
    int GetOptionalSolidTargetLayer() const { return m_optionalSolidTargetLayer; }
    int GetOptionalCurveTargetLayer() const { return m_optionalCurveTargetLayer; }
    int GetOptionalPointTargetLayer() const { return m_optionalPointTargetLayer; }
    void SetOptionalSolidTargetLayer(int layer) { m_optionalSolidTargetLayer = layer; }
    void SetOptionalCurveTargetLayer(int layer) { m_optionalCurveTargetLayer = layer; }
    void SetOptionalPointTargetLayer(int layer) { m_optionalPointTargetLayer = layer; }

    tag_t GetBodyMaterial() const { return m_bodyMaterial; }  // of the body or face that was picked last
    void SetBodyMaterial(tag_t material) { m_bodyMaterial = material; }

    // With the hand-over, the builders of CreateLink are collected, and are the caller's to destroy.
    bool IsHandoverLinkedBuilderDeletionOwnership() const { return m_handoverLinkedBuilderDeletionOwnership; }
    void SetHandoverLinkedBuilderDeletionOwnership(bool on) { m_handoverLinkedBuilderDeletionOwnership = on; }
    const Builders* GetLinkedBuilderTagSet() const { return m_linkedBuilderTagSet.get().get(); }  // null: none yet
    void SetLinkedBuilderTagSet(const Builders* builders);                                        // is copied

    // ---- The dialog's feature ----
    JAX_BUILDER* GetFeatureBuilder() const;
    void SetFeatureBuilder(JAX_BUILDER* builder);
    FEATURE_RECORD* GetReferencingFeature() const;      // that the builder edits
    LinkSelectionManager* FindReusableManager() const;  // the one other that serves the same builder

    // ---- Linking. A response is MT_CANCEL where the user didn't want the link; it may be null. ----
    // Success shows by the target. Answers 0 or NoOwningBody.
    int CreateLink(tag_t object, bool associative, bool reserved, bool suppress_warning, tag_t* target, int* response);
    int CreateLinkedPoints(const std::set<tag_t>& points, bool associative, bool unused, bool suppress_warning,
                           std::set<tag_t>& targets, int* response);
    // These two make one link for the rules. Where the block has one already, the new link holds its rules too and
    // replaces it. Only `link` is required; a section's link is looked for only where `replaced` is asked for.
    int CreateLinkedCompositeCurve(SC_section* section, OM::Object* block, int rule_count, const int* rule_types,
                                   const KQ_SC_input_data_s* rules, tag_t seed, tag_t start_connector,
                                   tag_t end_connector, const Math::Point3* help_point, const UI_SC_tbr_data_s* toolbar,
                                   bool associative, bool suppress_warning, tag_t* link, tag_t* target, tag_t* replaced,
                                   bool* is_new, int* response);
    int CreateLinkedSCFace(const SEL_list_s* selected, OM::Object* block, int rule_count, const int* rule_types,
                           const KQ_SC_input_data_s* rules, tag_t seed, bool associative, bool suppress_warning,
                           tag_t* link, tag_t* target, tag_t* replaced, int* response);
    int WarnUserAboutLinks() const;                                  // MT_OK, MT_CANCEL, or 0 when told not to ask
    int WarnUserAboutNumberOfLinks(int count, bool* exceeds) const;  // of more than one

    // ---- Asking. Without a link, the answer is none, false or empty. ----
    void GetLinks(std::vector<FEATURE_RECORD*>& associative, std::vector<FEATURE_RECORD*>& copies) const;  // appends
    FEATURE_RECORD* GetLinkFromSource(tag_t object, bool associative) const;  // never one of curves
    FEATURE_RECORD* GetLinkFromTarget(tag_t target) const;
    tag_t GetSourceFromTarget(tag_t target) const;  // of curves only
    const std::map<tag_t, tag_t>* GetTargetLinkMap() const;
    tag_t GetInterpartParentFromLccOutput(tag_t target) const;  // a prototype
    // These two answer the parent as it lies in its component.
    tag_t GetInterpartParentFromLinkFaceOutput(tag_t target) const;
    tag_t GetInterpartParentFromLinkBodyOutput(tag_t target) const;
    void GetLCCOutputsFromParent(tag_t source, std::set<tag_t>& outputs) const;
    void GetLinkFaceOutputsFromParent(tag_t source, std::set<tag_t>& outputs) const;
    void GetLinkBodyOutputsFromParent(tag_t source, std::set<tag_t>& outputs) const;
    // Adds the sources of those of the section's curves, by their links.
    void GetLinkVsLinkSectionOutputMaps(SC_section* section, const std::vector<tag_t>& objects,
                                        std::map<OM::Object*, std::set<tag_t>>& sources) const;
    bool IsLinkPresent(tag_t object, bool associative) const;
    bool IsLinkBelongToTheUIBlock(tag_t link, const OM::Object* block) const;  // null: to none
    bool IsLinkReusableByObject(tag_t link, bool associative, const OM::Object* block) const;
    static bool IsSelectionValidForCollectorBasedAreaSelect(tag_t object);
    static bool IsSelectionValidForSectionBasedAreaSelect(tag_t object);

    // ---- What the user gives up. Links are hidden here, and deleted only with the manager. ----
    void AdjustLinkReuseCountMapAfterDeselection(tag_t link);
    void AdjustLinkReuseCountMapAfterReselection(tag_t target);
    bool CanLinkBeDeactivated(tag_t link) const;             // no second pick uses it
    void DeactivateLinkForAppend(tag_t link, tag_t target);  // without a target, all of them
    bool IsLinkDeactivatedForAppend(tag_t link);
    bool IsLinkDeselected(tag_t object, bool associative);
    int DeleteLink(tag_t target, bool associative) const;  // takes back one use; answers 0

    // While the link still knows its sources.
    void PopulateLCCTargetToSourceMap(FEATURE_RECORD* link, ModlUtils::LinkRepository* repository);
    void PopulateLinkFaceorBodyTargetToSourceMap(FEATURE_RECORD* link, ModlUtils::LinkRepository* repository);

    // ---- Geometry that is linked twice ----
    void RemoveDuplicateExtractDiagnostic();
    void ShowAlertForDuplicatExtraction();
    virtual bool ValidateForDuplicateExtraction(const ModlFeature::IDuplicateExtractValidator* validator, tag_t feature,
                                                bool flag);
    virtual void ValidateAndShowAlertForDupliacteExtraction(const ModlFeature::IDuplicateExtractValidator* validator,
                                                            tag_t feature);

protected:
    friend class LinkSelectionManagerFactory;
    void InitCreateLinkSelectionManager();
    void cascade_destroy() override;
    ModlUtils::LinkRepository* EstablishRepository();  // null for good once that has failed
    void PopulateEmbededLinksFromFeature();
    void ReorderLinkedFeature(FEATURE_RECORD* link) const;

    // Finding a link to use again. `component` is the one in which the object was picked.
    bool ReuseOptionEnabled(ReuseLinkOption option) const { return m_reuseLinksOptions & option; }
    tag_t FindExistingTargetEntity(tag_t object, bool associative, bool* history_free);
    tag_t FindExistingLinkCandidate(tag_t object, tag_t component, bool associative, bool* through_owner,
                                    bool* declined);
    tag_t FindExistingAssociativeLink(tag_t object, tag_t component, bool* through_owner, bool* declined);
    tag_t FindExistingLinkInTable(tag_t object, bool associative, bool* through_owner);
    tag_t SearchInSuperObject(tag_t object, tag_t component, bool associative, bool* through_owner, bool* declined);
    tag_t SelectLinkCandidate(tag_t object, tag_t component, tag_t candidate, bool* declined);
    tag_t GetExistingTargetEntityFromCandidateLink(tag_t object, tag_t link, bool through_owner);

private:
    friend class LinkMaker;
    friend class RuleLinker;
    ModlUtils::LinkRepository* GetRepository() const { return m_linkRepository; }  // null until it is needed
    bool IsOwnLink(tag_t link) const;
    void implement_destroy();

    OM::Ref<ModlUtils::LinkRepository> m_linkRepository{1, "m_linkRepository"};
    OM::Value<bool> m_hasCreatedLinkRepository{2, "m_hasCreatedLinkRepository"};
    OM::Ref<JAX_BUILDER> m_localBuilder{3, "m_localBuilder"};  // until the repository has it
    OM::Value<bool> m_releaseAllLinksNotReferencedByAFeature{4, "m_releaseAllLinksNotReferencedByAFeature"};
    OM::Value<bool> m_dontDisplayLinkCreationMessage{5, "m_dontDisplayLinkCreationMessage"};
    OM::Owned<Builders> m_linkedBuilderTagSet{6, "m_linkedBuilderTagSet", {}, OM::not_undoable};
    OM::Value<bool> m_handoverLinkedBuilderDeletionOwnership{7, "m_handoverLinkedBuilderDeletionOwnership"};
    OM::Value<int> m_reuseLinksOptions{8, "m_reuseLinksOptions", AllReuseOptions};
    OM::Value<bool> m_createLinkWithTimestampOff{9, "m_createLinkWithTimestampOff"};
    OM::Value<bool> m_makePositionIndependent{10, "m_makePositionIndependent"};
    OM::Ref<FEATURE_RECORD> m_optionalReorderFrec{11, "m_optionalReorderFrec"};
    OM::Value<int> m_optionalSolidTargetLayer{12, "m_optionalSolidTargetLayer", -1};
    OM::Value<int> m_optionalCurveTargetLayer{13, "m_optionalCurveTargetLayer", -1};
    OM::Value<int> m_optionalPointTargetLayer{14, "m_optionalPointTargetLayer", -1};
    OM::Value<tag_t> m_bodyMaterial{15, "m_bodyMaterial"};
    std::set<tag_t> m_declined;  // links that the user didn't want for the present pick, to which several ways lead
};

class QDUTILSINT_EXPORT LinkSelectionManagerFactory {
public:
    static LinkSelectionManager* CreateLinkSelectionManager();
};

// ---- For whoever has only the block. These ask its manager, and answer nothing without a block or a manager. ----
QDUTILSINT_EXPORT LinkSelectionManager* GetLinkSelectionManager(UICOMP* block);  // null: of the current one
QDUTILSINT_EXPORT tag_t GetInterpartParentOfLinkedEntity(UICOMP* block, tag_t target);
QDUTILSINT_EXPORT bool IsOutputOfPlexaOnFlyLCC(UICOMP* block, tag_t target);
QDUTILSINT_EXPORT bool IsFeatureManagedByLinkManager(UICOMP* block, tag_t feature);
QDUTILSINT_EXPORT tag_t GetInterpartParentFromLccOutput(UICOMP* block, tag_t output);
QDUTILSINT_EXPORT tag_t GetInterpartParentFromLinkFaceOutput(UICOMP* block, tag_t output);
QDUTILSINT_EXPORT tag_t GetInterpartParentFromLinkBodyOutput(UICOMP* block, tag_t output);
QDUTILSINT_EXPORT void GetLCCOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);
QDUTILSINT_EXPORT void GetLinkFaceOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);
QDUTILSINT_EXPORT void GetLinkBodyOutputsFromParent(UICOMP* block, tag_t source, std::set<tag_t>& outputs);

}  // namespace QDS::UI::Comp

namespace QDS {
// Whoever owns the blocks says how a block's manager is found.
QDUTILSINT_EXPORT void SetLinkManagerCallback(void (*callback)(UICOMP* block, UI::Comp::LinkSelectionManager** found));
}  // namespace QDS
