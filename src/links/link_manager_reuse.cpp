// Finding a link that copies a picked object already.
#include "featurecore/frec_facts.h"
#include "featureops/history.h"
#include "modelaid/neighbours.h"
#include "modelstore/condemned.h"
#include "occtree/original.h"
#include "shapeops/ip.h"
#include "src/links/link_maker.h"
#include "src/links/part_data.h"

namespace QDS::UI::Comp {

using Kind = EXTRACT_kind;

// ---- Whether a link still shows its source as the user sees it ----
static bool is_in_order(const EXTRACT_link& link, tag_t object) {
    // The kinds must be equal, so a picked edge does not match a link of its body here. Such links
    // are reached through SearchInSuperObject, which passes the owner as the object.
    return link.GetPart()->tag() == CONTEXT_ask_work_part() && !link.IsMirrored() &&
           link.GetKind() == kind_of_pick(object) && IP_ask_status_of_tag(link.tag()) == IP_in_order &&
           !link.IsOutOfDate() && !link.IsFrozen() && !link.IsSuppressed();
}

static bool is_last_or_absent(const FEATURE_RECORD* feature, const MODL_features& features) {
    // With features A, B, C, the answer is true for C and for an absent D, but false for A, which
    // has later features on top of it. The last element is read only after a match, so an empty
    // list is no problem.
    return !std::ranges::count(features, feature) || *features.rbegin() == feature;
}

// Later features may have changed the copied body. Without a referencing feature the body must
// have exactly one feature; with one, that feature must be the last or not be on the body at all.
// A link without a body passes.
static bool is_copy_untouched(EXTRACT_link& link, const FEATURE_RECORD* referencing) {
    const RM_entity* body = link.GetBody();
    if (!body) return true;
    const MODL_features features = MODL_ask_features_of_body(body);
    return referencing && !features.empty() ? is_last_or_absent(referencing, features) : features.size() == 1;
}

// A link with a timestamp shows its source as it was after that feature. If a source body has
// later features, the copy differs from what the user sees and picks.
static bool is_source_as_at_timestamp(const EXTRACT_link& link) {
    const FEATURE_RECORD* timestamp = link.GetTimestampFeature();
    return !timestamp || std::ranges::all_of(link.GetSources(), [&](tag_t source) {
        const auto* body = TAG_ask<RM_entity>(ES_solid_ask_body(source));
        return !body || is_last_or_absent(timestamp, MODL_ask_features_of_body(body));
    });
}

tag_t LinkSelectionManager::SelectLinkCandidate(tag_t object, tag_t component, tag_t candidate, bool* declined) {
    auto* link = TAG_ask<EXTRACT_link>(candidate);
    if (!link || !is_in_order(*link, object)) return NULL_TAG;
    // One search can meet the same link several times, by way of different owners. Once refused,
    // it is not offered again until the next pick clears the set.
    if (m_declined.contains(candidate)) return NULL_TAG;
    const FEATURE_RECORD* referencing = GetReferencingFeature();
    if (referencing && FREC_sort_frecs(referencing, link) == 1) return NULL_TAG;
    // Two occurrences of one part share their prototype but not their place, so a link made
    // through the other component does not fit.
    if (component_of_source(*link) != component) return NULL_TAG;
    if (!is_copy_untouched(*link, referencing) || !is_source_as_at_timestamp(*link)) return NULL_TAG;
    const bool has_body = link->GetKind() == Kind::body || link->GetKind() == Kind::faces;
    if (has_body && RM_ask_condemned_state(es7009(object))) return NULL_TAG;  // the occurrence is its promotion
    // The user is asked last, after the silent checks, and so is not asked about a link that could
    // not be used anyway.
    if (IsLinkPresent(object, true) || !ReuseOptionEnabled(AskBeforeReuse)) return candidate;

    const bool wanted = ask_about_links("UICOMP_DesignInContextReuseInfo",
                                        "The linked feature, " + FREC_ask_displayed_name(link) +
                                            ", contains a copy of the geometry. Do you want to re-use it?") == MT_OK;
    answer(declined, !wanted);
    if (!wanted) m_declined.insert(candidate);
    return wanted ? candidate : NULL_TAG;
}

// ---- The search ----
static std::set<tag_t> ask_owners(tag_t object) {
    // Goes up one level: an edge gives the faces around it, a face gives its body, and a body
    // gives nothing, which ends the recursion through FindExistingLinkCandidate.
    const tag_t prototype = OCC_ask_original(object), body = ES_solid_ask_body(prototype);
    if (!body || body == prototype) return {};
    if (RM_ask_entity_subtype(prototype) == RM_face) return {PX_ask_beside(object, body)};
    std::set<tag_t> faces;
    for (const tag_t face : ES_solid_ask_faces(body))
        if (std::ranges::count(pxgted({face}), prototype)) faces.insert(PX_ask_beside(object, face));
    return faces;
}

tag_t LinkSelectionManager::SearchInSuperObject(tag_t object, tag_t component, bool associative, bool* through_owner,
                                                bool* declined) {
    for (const tag_t owner : ask_owners(object)) {
        const tag_t link = FindExistingLinkCandidate(owner, component, associative, through_owner, declined);
        // Must follow the call above, which resets the flag for the owner's own search. The answer
        // is about the object picked here, so it is true at whatever level the link was found.
        answer(through_owner, link != NULL_TAG);
        if (link) return link;
    }
    return NULL_TAG;
}

tag_t LinkSelectionManager::FindExistingAssociativeLink(tag_t object, tag_t component, bool* through_owner,
                                                        bool* declined) {
    answer(through_owner, false);
    Repository* repository = GetRepository();
    const tag_t known = repository ? look_up(repository->found_link_of_source.get(), object) : NULL_TAG;
    // A remembered link is returned without a new check or question, as long as its tag still
    // leads to a link. Whether it came through an owner is not stored but follows from the kinds:
    // a face whose link is of kind body was found through its body.
    if (const auto* link = TAG_ask<EXTRACT_link>(known)) {
        answer(through_owner, link->GetKind() != kind_of_pick(object));
        return known;
    }
    tag_t found = NULL_TAG;
    // The first accepted link ends the checks; after a refusal the next one is tried.
    for (const EXTRACT_link* link : EXTRACT_ask_links_of_source(object))
        if (!found) found = SelectLinkCandidate(object, component, link->tag(), declined);
    if (!found && ReuseOptionEnabled(ReuseThroughOwners))
        found = SearchInSuperObject(object, component, true, through_owner, declined);
    // Hits alone are remembered. An edge found through its face is entered for both, because the
    // nested search has entered the face already.
    if (found && repository) repository->found_link_of_source.edit()[object] = found;
    return found;
}

tag_t LinkSelectionManager::FindExistingLinkInTable(tag_t object, bool associative, bool* through_owner) {
    answer(through_owner, false);
    const tag_t link = GetRepository() ? look_up(source_map(*GetRepository(), associative).get(), object) : NULL_TAG;
    // The table may hold tags of links deleted since, so the tag is tested before the link's
    // reusability is asked.
    return TAG_ask<EXTRACT_link>(link) && IsLinkReusableByObject(link, associative, nullptr) ? link : NULL_TAG;
}

tag_t LinkSelectionManager::FindExistingLinkCandidate(tag_t object, tag_t component, bool associative,
                                                      bool* through_owner, bool* declined) {
    answer(through_owner, false);
    tag_t link = NULL_TAG;
    if (associative && ReuseOptionEnabled(ReuseFromSession))
        link = FindExistingAssociativeLink(object, component, through_owner, declined);
    // Reached for copies, and for associative picks that the session search left empty. Each of
    // the two has its own option and its own table.
    if (!link && ReuseOptionEnabled(associative ? ReuseOwnLinks : ReuseOwnCopies))
        link = FindExistingLinkInTable(object, associative, through_owner);
    answer(declined, false);
    return link;
}

tag_t LinkSelectionManager::GetExistingTargetEntityFromCandidateLink(tag_t object, tag_t candidate,
                                                                     bool through_owner) {
    const auto* link = TAG_ask<EXTRACT_link>(candidate);
    if (!link) return NULL_TAG;
    const auto face = [&](bool or_first) { return extracted_face(*link, object, or_first, GetRepository()); };
    if (link->GetKind() == Kind::curves) return extracted_curve(*link, object, GetRepository());
    // A face link found through an owner means that an edge was picked, so the matching edge is
    // returned and not the face.
    if (link->GetKind() == Kind::faces) return through_owner ? extracted_edge(*link, object) : face(true);
    if (link->GetKind() != Kind::body) return first_output(*link);
    if (!through_owner) return kind_of_pick(object) == Kind::faces ? face(true) : first_output(*link);
    // The pick may be a face or an edge of the linked body. The exact face is tried without a
    // fallback first, as a substitute face would hide the edge; the substitute comes last.
    if (const tag_t own = face(false)) return own;
    const tag_t edge = extracted_edge(*link, object);
    return edge ? edge : face(true);
}

tag_t LinkSelectionManager::FindExistingTargetEntity(tag_t object, bool associative, bool* history_free) {
    answer(history_free, is_history_free());
    if (is_history_free() || !object) return NULL_TAG;
    // With session reuse on, an associative pick needs a work occurrence or the out-of-context
    // option. Without either, the part's own links are not searched, whatever ReuseOwnLinks says.
    const bool may_reuse = associative && ReuseOptionEnabled(ReuseFromSession)
                               ? CONTEXT_ask_work_occ() || ReuseOptionEnabled(ReuseOutOfContext)
                               : ReuseOptionEnabled(associative ? ReuseOwnLinks : ReuseOwnCopies);
    if (!may_reuse || !TAG_ask<RM_object>(OCC_ask_original(object))) return NULL_TAG;
    if (associative) JAM_log_failure(UI_EXTRACT__try_part_data(part_of_prototype(object)));

    // A refusal holds for one pick: the next pick may offer the same link again.
    m_declined.clear();
    bool through_owner = false, declined = false;
    const tag_t link =
        FindExistingLinkCandidate(object, component_of_pick(object), associative, &through_owner, &declined);
    if (!link) return NULL_TAG;
    // Uses are counted just for links in this repository's table. A match also proves that there
    // is a repository, since the lookup gives null without one.
    if (FindExistingLinkInTable(object, associative, nullptr) == link)
        ++GetRepository()->notes.edit()[link].further_uses;
    return GetExistingTargetEntityFromCandidateLink(object, link, through_owner);
}

}  // namespace QDS::UI::Comp
