// From a picked object to its target: by a link that is there, or by a new one.
#include "featurecore/parent_frec.h"
#include "modelaid/look_facts.h"
#include "modelaid/neighbours.h"
#include "modelstore/object_facts.h"
#include "occtree/original.h"
#include "qdutilsint/product_interface/prod_int_geometry.h"
#include "scriptrec/feature.h"
#include "shapeops/link_facts.h"
#include "src/links/link_maker.h"
#include "src/links/part_data.h"
#include "undoledger/undo.h"
#include "widgetry/menus/uifw.h"

namespace QDS::UI::Comp {

// ---- Warnings ----
int LinkSelectionManager::WarnUserAboutLinks() const {
    // Callers here stop on MT_CANCEL alone; a silenced message is no refusal, and the link is made
    // unasked.
    if (m_dontDisplayLinkCreationMessage) return 0;
    return ask_about_links("UICOMP_DesignInContextAssociativeSelectionInfo",
                           nat110("This selection will be added to the work part as a Plexa link"));
}

int LinkSelectionManager::WarnUserAboutNumberOfLinks(int count, bool* exceeds) const {
    // Set before the option is looked at, so the caller learns of several links even when nobody
    // is asked. A count of 1 gives false and MT_OK; a count of 3 gives true, and a question if the
    // option is on.
    answer(exceeds, count > 1);
    if (count <= 1 || !ReuseOptionEnabled(WarnAboutSeveralLinks)) return MT_OK;
    return ask_about_links("UICOMP_DesignInContextAssociativeNumLinksInfo",
                           std::to_string(count) + nat110(" links will be created. Do you want to continue?"));
}

static bool user_agrees(const LinkSelectionManager& manager, int* response) {
    const int given = manager.WarnUserAboutLinks();
    answer(response, given);
    return given != MT_CANCEL;
}

// ---- A new link's name and place ----
static void name_after_kind(const EXTRACT_link& copy) {
    // Indexed by the kind's number, so the order must match the enum, and a kind added there needs
    // an entry here. The null entry leaves that kind with the name it has.
    constexpr const char* words[] = {"##282Point", "Composite Curve", "Sketch", "Datum", "Datum",
                                     nullptr,      "Route Port",      "Face",   "Body"};  // by EXTRACT_kind
    if (const char* word = words[static_cast<int>(copy.GetKind())])
        JAM_log_failure(OrvaneOpen::Feature.SetName.journalled(copy.tag(), nat110(word)));
}

// Moves the link ahead of the feature that will use it. That is the set or referencing feature,
// else the active sketch's parent feature, else the global one. Without the first two, a
// non-associative EXTRACT_link stays where it was made.
void LinkSelectionManager::ReorderLinkedFeature(FEATURE_RECORD* link) const {
    const FEATURE_RECORD* user = m_optionalReorderFrec ? GetOptionalReorderFrec() : GetReferencingFeature();
    const tag_t sketch = LOOK_session_facts().active_sketch;
    const auto* extract = dynamic_cast<const EXTRACT_link*>(link);
    if (!user && sketch)
        user = MODL_ask_parent_frec(sketch);
    else if (!user && (!extract || extract->IsAssociative()))
        user = FREC_ask_global_feature_record();
    if (user)
        JAM_log_failure(OrvaneOpen::FeatureCollection.ReorderFeature.journalled({link->tag()}, user->tag(),
                                                                                OrvaneOpen::JA_reorder_before));
}

// ---- One object ----
static bool does_interface_allow(tag_t object) {
    const tag_t prototype = OCC_ask_original(object);
    return PROD_INT_check_product_interface_rules_for_PLK(1, &prototype, CONTEXT_ask_work_part(),
                                                          RM_ask_entity_type(prototype) == RM_point);
}

// A return of 0 does not mean that there is a target: an object that is not allowed, a refusal by
// the user and a failed build all give 0 with a null target. Callers must test the target itself.
int LinkSelectionManager::CreateLink(tag_t picked, bool associative, bool, bool suppress_warning, tag_t* target,
                                     int* response) {
    answer(response, MT_OK);
    *target = NULL_TAG;
    associative = associative && are_associative_links_allowed();
    RemoveDuplicateExtractDiagnostic();

    tag_t object = picked;
    // A facet subbody is not linked itself: its owning body takes its place, and for an occurrence
    // that body is looked up beside the pick, so that the link belongs to the same component.
    if (FACET_is_subbody(OCC_ask_original(picked))) {
        JAM_log_failure(UI_EXTRACT__try_part_data(part_of_prototype(picked)));
        const tag_t body = IP_ask_facts(picked).owning_body;
        if (!body) return NoOwningBody;
        if (!TAG_ask<RM_object>(body)) return 0;
        if (OCC_is_occurrence(picked)) object = PX_ask_beside(picked, body);
    }
    // Asked before the search for an existing link, so a forbidden object gets no associative
    // target by reuse either.
    if (associative && !does_interface_allow(object)) return 0;

    bool history_free = false;
    // Reuse comes before the warning and the undo mark, as no link is added. The target is still
    // noted as selected, so that the repository knows of this pick too.
    if ((*target = FindExistingTargetEntity(object, associative, &history_free))) {
        if (const EXTRACT_link* link = GetRepository() ? EXTRACT_ask_link(*target) : nullptr) {
            GetRepository()->notes.edit()[link->tag()].selected.insert(*target);
            show_link(*link, associative);
        }
        return 0;
    }
    if (associative && !suppress_warning && !history_free && !user_agrees(*this, response)) return 0;

    UNDO_change change("Link", UNDO_hidden);  // whatever is raised leaves no half-made link
    const LinkMaker maker(*this, associative);
    LinkMaker::Built built;
    const int error = maker.build(object, built);
    if (built.link) {
        // Entered under what the user picked, not under the body that may have replaced it above.
        maker.enter(*built.link, picked, {built.target});
        maker.settle(*built.link);
        if (!associative) name_after_kind(*built.link);
        ReorderLinkedFeature(built.link);
    }
    // Releasing the builder passes its ownership to the set, and the destroy below then gets an
    // empty holder. The set starts as a copy of the present one, so builders handed over earlier
    // stay in it.
    if (built.builder && m_handoverLinkedBuilderDeletionOwnership) {
        Builders builders = GetLinkedBuilderTagSet() ? *GetLinkedBuilderTagSet() : Builders();
        builders.insert(built.builder.release());
        SetLinkedBuilderTagSet(&builders);
    }
    LinkMaker::destroy(std::move(built.builder));
    change.keep();
    // The user hears of a failed build here, since the return value does not carry it;
    // cannot_begin passes without a message.
    if (error && error != cannot_begin) UIFW_show_message(ERROR_decode(error));
    *target = built.target;
    return 0;
}

// ---- Many points ----
int LinkSelectionManager::CreateLinkedPoints(const std::set<tag_t>& points, bool associative, bool,
                                             bool suppress_warning, std::set<tag_t>& targets, int* response) {
    answer(response, MT_OK);
    targets.clear();
    if (points.empty()) return 0;
    associative = associative && are_associative_links_allowed();
    if (associative) {
        std::vector<tag_t> prototypes;
        std::ranges::transform(points, back_inserter(prototypes), OCC_ask_original);
        // One check covers all the points: if it fails, none is linked.
        if (!PROD_INT_check_geometry_selections(static_cast<int>(prototypes.size()), prototypes.data())) return 0;
        // Asked once for the whole set and before the search, so the question comes even if each
        // point turns out to have a link already.
        if (!suppress_warning && !user_agrees(*this, response)) return 0;
    }
    std::set<tag_t> unlinked;
    for (const tag_t point : points) {
        if (const tag_t target = FindExistingTargetEntity(point, associative, nullptr))
            targets.insert(target);
        else
            unlinked.insert(point);
    }
    // Of five points with two found above, the other three go to one build, which gets the same
    // set of targets to fill.
    return unlinked.empty() ? 0 : LinkMaker(*this, associative).build_points(unlinked, targets);
}

}  // namespace QDS::UI::Comp
