/*
 * Answers what lists ask about links between parts. A record holds little more than a tag, and its
 * methods ask the model anew, so a record that is kept shows later changes. GetLinks gathers the
 * links that a part holds, GetOriginators goes from a link to its sources, and GetReferences goes
 * from a source to its followers; the two queries for parts sum these up through RelatedParts. The
 * kind of a link decides which module is asked, and where kinds are told apart in a chain, the
 * order of the tests matters. The functions at the end redirect references that wait for a part
 * whose file has moved.
 */
#include "shapeops/link_info.h"

#include <algorithm>

#include "corebase/l10n.h"
#include "featurecore/frec_facts.h"
#include "featurecore/frec_names.h"
#include "featurecore/parent_frec.h"
#include "modelaid/prod_int.h"
#include "modelstore/behind.h"
#include "modelstore/exp_foreign.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"
#include "modelstore/part_copy.h"
#include "modelstore/part_file.h"
#include "shapeops/ip.h"
#include "shapeops/pmi_link.h"
#include "spacework/so.h"
#include "vaultservice/vault.h"

using namespace QDS;
using namespace QDS::Assy::Plexa;

static const EXTRACT_link* as_link(tag_t object) { return TAG_ask<EXTRACT_link>(object); }
static const EXP_generic* as_expression(tag_t object) { return TAG_ask<EXP_generic>(object); }

InfoFacts& Assy::Plexa::Facts() {
    // Never deleted, so it stays usable while other statics are destroyed at exit.
    static auto& facts = *new InfoFacts;
    return facts;
}

// ---- Parts and objects ----
InfoPart InfoPart::Of(tag_t part) { return {part, part ? ExpJq::AskInternalNameOfPart(part) : ""}; }
InfoPart InfoPart::Named(const std::string& spec) {
    // The spec is kept even if no open part goes with it. A record with a spec but a null tag is
    // how the queries below express a source that is not loaded.
    return {spec.empty() ? NULL_TAG : PART_ask_part_of_filename(spec), spec};
}

ASSY_PLEXA_load_status_t InfoPart::GetLoadStatus() const {
    if (PART_is_part_fully_loaded(tag)) return ASSY_PLEXA_fully_loaded;
    return PART_is_partially_loaded(tag) ? ASSY_PLEXA_partially_loaded : ASSY_PLEXA_not_loaded;
}
std::string InfoPart::GetLoadStatusString() const {
    // Indexed by the load status, so the order must stay that of the enumerators: 1 gives
    // "Partially Loaded".
    constexpr const char* texts[] = {"Not Loaded", "Partially Loaded", "Fully Loaded"};
    return nat110(texts[GetLoadStatus()]);
}
std::string InfoPart::GetNameToDisplay() const { return PART_name_for_display(PART_simple_name, spec); }

static MODL_change_s last_change_of(tag_t object) {
    // The change is recorded with the feature that made the object. Without one, the default
    // record leaves user and time empty.
    const auto* maker = dynamic_cast<MODL_feature*>(MODL_ask_parent_frec(object));
    return maker ? maker->GetLastChange() : MODL_change_s();
}
std::string InfoAttributeSet::GetLastModifiedBy() const { return last_change_of(object).user; }
std::string InfoAttributeSet::GetModifiedDate() const { return last_change_of(object).time; }

static std::string name_of(tag_t object) {
    // An annotation is told from its like by its index, as in "Note (3)".
    const PMI::Annotation* annotation = PMI::Ask(object);
    return annotation ? annotation->system_name + " (" + std::to_string(annotation->index) + ")"
                      : OM_ask_user_name(object);
}

InfoRelationSet InfoRelationSet::InSession(tag_t object) {
    return {{InfoPart::Of(PART_ask_part_of_object(object)), object}, name_of(object)};
}

// ---- One link ----
bool InfoRelation::IsPlexaLink() const { return as_link(object); }
// An expression that uses nothing from another part does not count, although it has a record too.
// Code that needs just an expression must use as_expression instead.
bool InfoRelation::IsExpression() const {
    return as_expression(object) && EXP_jq_has_ipe_parents(as_expression(object));
}
bool InfoRelation::IsOverridingExpression() const {
    return as_expression(object) && EXP_jq_ask_lhs_interpart_exp(as_expression(object));
}
// An annotation without a source file follows nothing, so it is no link.
bool InfoRelation::IsPMI() const { return PMI::Ask(object) && !PMI::Ask(object)->source_file.empty(); }

bool InfoRelation::IsSmartObject() const {
    // Linked features are ruled out first, so that an object isn't taken for both kinds.
    return !as_link(object) && SO_is_so(object) && !SO_IsSoInternal(object) &&
           !IP_ask_interpart_parents(object).empty();
}

// Stricter than not being out of date: a frozen or suppressed link isn't up to date even if its
// source has not changed since.
bool InfoRelation::IsUpToDate() const {
    return !IsUpToDateReportedAsUnknown() && !IsOutOfDate() && !IsInvalid() && !IsFrozen() && !IsSuppressed() &&
           !IsBroken() && !IsNewlyBroken();
}
bool InfoRelation::IsUpToDateReportedAsUnknown() const {
    // A linked feature knows by itself whether it lacks data. For the other kinds, one source
    // without an open part is enough.
    if (IsPlexaLink()) return as_link(object)->LacksData();
    const auto is_missing = [](const InfoRelationSet& source) { return !source.part.tag; };
    return !IsBroken() && std::ranges::any_of(QueryRelations::GetOriginators(*this), is_missing);
}
// A broken link has nothing left to be behind of, so it is never reported as out of date.
bool InfoRelation::IsOutOfDate() const { return !IsBroken() && !IsNewlyBroken() && DUC_is_behind(object); }
bool InfoRelation::IsInvalid() const {
    return IP_ask_status_of_tag(object) == IP_inactive || (IsPlexaLink() && !IsBroken() && as_link(object)->IsJoined());
}
bool InfoRelation::IsFrozen() const {
    if (IsBroken() || IsPMI()) return false;
    // An expression and a linked feature can each be frozen by themselves. If they aren't, or for
    // a smart object, the part that holds the link decides.
    if (IsExpression() ? as_expression(object)->IsNoUpdate() : IsPlexaLink() && as_link(object)->IsFrozen())
        return true;
    return DUC_ask_part_status(part.tag) != DUC_not_frozen;
}
bool InfoRelation::IsSuppressed() const { return SUP_is_feature_suppressed(as_link(object)); }
bool InfoRelation::IsBroken() const {
    // Each kind records a break in its own place. Expressions and annotations must be sorted out
    // before the general status is asked.
    if (IsExpression()) return EXP_has_broken_link(as_expression(object));
    return IsPMI() ? PMI::Ask(object)->broken : IP_ask_status_of_tag(object) == IP_broken;
}
bool InfoRelation::IsNewlyBroken() const { return IsPlexaLink() && as_link(object)->IsNewlyBroken(); }

std::string InfoRelation::GetRelationStatus() const {
    // A linked feature words its own status. For the others the first match wins, so a link that
    // is both frozen and behind reads "Frozen (Out of Date)", while a broken one reads "Broken"
    // whatever else holds.
    if (IsPlexaLink()) return as_link(object)->GetStatusText();
    if (IsBroken()) return nat110("Broken");
    if (IsUpToDateReportedAsUnknown()) return nat110("Source Not Loaded");
    if (IsFrozen()) return nat110(IsOutOfDate() ? "Frozen (Out of Date)" : "Frozen");
    return nat110(IsOutOfDate() ? "Out of Date" : "Up to Date");
}

// Null for what is no linked feature, and for a linked feature that has no xform. Callers have to
// allow for both.
static const IP_xform* xform_of(tag_t object) { return as_link(object) ? as_link(object)->GetXform() : nullptr; }

bool InfoRelation::IsPositionIndependent() const {
    return xform_of(object) && xform_of(object)->IsPositionIndependent();
}
bool InfoRelation::IsLinkTypeUnknown() const { return IsPlexaLink() && !xform_of(object); }
std::string InfoRelation::GetLinkType() const {
    // These two have no xform and must be answered first. A smart object has none either, but it
    // is no linked feature, so it passes the test for unknown and comes out as "Position
    // Dependent".
    if (IsPMI() || IsExpression()) return nat110(IsPMI() ? "PMI" : "Expression");
    if (IsLinkTypeUnknown()) return nat110("Unknown");
    return nat110(IsPositionIndependent() ? "Position Independent" : "Position Dependent");
}

AtTimeStamp_t InfoRelation::HasAtTimestamp() const {
    // Without an xform the question is left open, even for a linked feature.
    if (!xform_of(object)) return TimeStampUnknown;
    return as_link(object)->IsAtTimestamp() ? AtTimeStamp : NotAtTimeStamp;
}
std::string InfoRelation::GetAtTimestampFeature() const {
    return IsPlexaLink() ? FREC_ask_displayed_name(as_link(object)->GetTimestampFeature()) : "";
}
std::string InfoRelation::GetContextAssemblyAndArrangementNames() const {
    const IP_xform* xform = xform_of(object);
    if (!xform) return "";
    // While the assembly is not loaded, its name can still be had from the file that a step waits
    // for. A position independent link has no steps, so it finds neither and the result is empty.
    if (const tag_t assembly = xform->GetContextAssembly()) return PART_name_for_display(PART_simple_name, assembly);
    const std::string missing = xform->GetMissingFile();
    return missing.empty() ? "" : PART_name_for_display(PART_simple_name, missing);
}

std::string InfoRelation::GetUserName() const {
    const EXTRACT_link* link = as_link(object);
    return link ? FREC_ask_given_name(*link) : "";
}
std::string InfoRelation::GetPartEntityName() const {
    // The list shows the user's name in a column of its own, so a named feature gives its type
    // here. The link can't be null then, as only a linked feature has a user name.
    return GetUserName().empty() ? name_of(object) : as_link(object)->GetType();
}
std::string InfoRelation::GetFormula() const {
    const EXP_generic* expression = as_expression(object);
    return expression ? expression->GetVarName() + "=" + EXP_GetRhsString(expression) : "";
}
std::string InfoRelation::GetValue() const {
    const EXP_generic* expression = as_expression(object);
    // A value that could not be computed is held as an error, which has no text to show.
    if (!expression || std::holds_alternative<Formula::Error>(expression->GetValue())) return "";
    const std::string value = Formula::to_text(expression->GetValue());
    return IsOverridingExpression() ? "" : value;  // its formula is the value
}

InfoRelation InfoUtils::AllocateRelation(tag_t feature) {
    return {{InfoPart::Of(PART_ask_part_of_object(feature)), feature}};
}

std::string InfoUtils::GetProductInterfaceName(tag_t object) {
    // The narrowest offer wins: first the object itself, then its body, then the feature that made
    // it. An object without a body goes straight to its own feature.
    const tag_t body = ES_solid_ask_body(object);
    for (const tag_t offered : {object, body, OM_ask_object_tag(MODL_ask_parent_frec(body ? body : object))})
        if (const tag_t entry = PROD_INT_get_product_interface_of_tag(offered)) return PROD_INT_ask_tag_name(entry);
    return "";
}

// ---- Queries ----
static std::vector<EXP_generic*> expressions_of(tag_t part) {
    // A tag that is no open part gives an empty list, so callers can loop without a test.
    return TAG_ask<PART_part>(part) ? EXP_ask_sorted_exps(part, EXP_oldest_first) : std::vector<EXP_generic*>();
}

std::vector<InfoRelation> QueryRelations::GetLinks(const InfoPart& part) {
    if (!TAG_ask<PART_part>(part.tag)) return {};
    std::vector<InfoRelation> links;
    const auto add = [&](tag_t object) {
        // The lists below also yield objects that follow nothing, such as plain expressions.
        // IsLink drops them here.
        if (const InfoRelation relation{{part, object}}; relation.IsLink()) links.push_back(relation);
    };
    for (const EXTRACT_link* link : IP_ask_links_of_part(part.tag)) add(link->tag());
    for (const EXP_generic* expression : expressions_of(part.tag)) add(expression->tag());
    // Annotations are kept in one table for all parts, so those of this part must be picked out.
    for (const auto& [object, annotation] : PMI::AskAll())
        if (PART_ask_part_of_object(object) == part.tag) add(object);
    for (const tag_t object : IP_ask_smart_objects_of_part(part.tag)) add(object);
    // Expressions come oldest first and have to be turned round. This turns the groups round as
    // well: smart objects end up in front, linked features last.
    std::ranges::reverse(links);
    return links;
}

static void count(LinkCounts& counts, const InfoRelation& link) {
    // What is neither an expression nor an annotation counts as geometry, smart objects included.
    ++(link.IsExpression() ? counts.expressions : link.IsPMI() ? counts.pmi : counts.geometry);
}

LinkCounts QueryRelations::GetLinkCounts(const InfoPart& part) {
    LinkCounts counts;
    for (const InfoRelation& link : GetLinks(part))
        if (!FEATUTILS_PLEXA_is_a_cullable_link(link, false, false)) count(counts, link);
    return counts;
}

static InfoRelationSet source_at(tag_t object, InfoPart part, const std::string& last_name) {
    const auto* stub = TAG_ask<PART_stub>(object);
    // An object in the session speaks for itself, and the part and name that were passed in are
    // dropped. They matter only for a stub or where there is no object.
    if (TAG_ask_pointer_of_tag(object) && !stub) return InfoRelationSet::InSession(object);
    if (stub && !stub->IsBroken()) part.tag = NULL_TAG;  // what is open under that file is another part
    return {{part, object}, last_name};
}

std::vector<InfoRelationSet> QueryRelations::GetOriginators(const InfoRelation& relation) {
    std::vector<InfoRelationSet> sources;
    if (const EXTRACT_link* link = as_link(relation.object)) {
        const tag_t open = link->GetSourcePart();
        const InfoPart part = open ? InfoPart::Of(open) : InfoPart::Named(link->GetSourceFile());
        std::vector<tag_t> objects = link->GetOrigins();
        // A link without origins still gets one entry, so that its remembered file and name can be
        // shown.
        if (objects.empty()) objects.push_back(NULL_TAG);
        const std::string component = IP_ask_source_component_name(relation.object);
        for (const tag_t object : objects) {  // a link remembers only the name of its first source
            sources.push_back(source_at(object, part, sources.empty() ? link->GetSourceName() : ""));
            // Tells apart the components of a part that is used several times, as in "STACK/SPACER
            // 2: Body".
            if (!component.empty()) sources.back().name = component + ": " + sources.back().name;
        }
    } else if (relation.IsPMI()) {
        const PMI::Annotation& annotation = *PMI::Ask(relation.object);
        // A broken annotation passes no object, but its file still names the part that it came
        // from.
        sources.push_back(
            source_at(annotation.broken ? NULL_TAG : annotation.source, InfoPart::Named(annotation.source_file), ""));
    } else if (const EXP_generic* expression = as_expression(relation.object)) {
        for (const EXP_foreign_source_s& source : EXP_ask_foreign_sources(expression))
            sources.push_back(source_at(source.expression, InfoPart::Named(source.part), source.name));
    } else {
        for (const tag_t parent : IP_ask_interpart_parents(relation.object)) {
            const auto* stub = TAG_ask<PART_stub>(parent);
            // For a parent in the session the empty file does no harm, as source_at then builds
            // the entry from the object itself.
            sources.push_back(source_at(parent, InfoPart::Named(stub ? stub->GetFile() : ""), ""));
        }
    }
    return sources;
}

std::vector<InfoRelation> QueryRelations::GetReferences(tag_t object) {
    // The object and its feature may have the same followers, or be the same tag. The set lists
    // each follower once, in the order of the tags.
    std::set<tag_t> followers;
    for (const tag_t source : {object, FEATUTILS_PLEXA_get_feature_from_object(object, true)})
        for (const tag_t link : IP_ask_interpart_children(source)) followers.insert(link);
    for (const auto& [follower, annotation] : PMI::AskAll())
        if (object && annotation.source == object && PMI::Link::IsLinked(follower)) followers.insert(follower);
    std::vector<InfoRelation> links;
    std::ranges::transform(followers, back_inserter(links), InfoUtils::AllocateRelation);
    return links;
}

namespace {
// Sums up links by the part at their other end. The key starts with the displayed name, which
// sorts the result for a list, and the spec keeps apart two files that are displayed alike. Links
// of unknown type, broken annotations and cullable links are left out here, so callers may pass in
// whatever they find.
class RelatedParts {
public:
    void add(const InfoPart& part, const InfoRelation& link) {
        if (!link.IsLinkTypeUnknown() && !(link.IsPMI() && link.IsBroken()) &&
            !FEATUTILS_PLEXA_is_a_cullable_link(link, false, false))
            count(m_by_name.try_emplace({part.GetNameToDisplay(), part.spec}, InfoPartRelation{part})
                      .first->second.counts,
                  link);
    }
    std::vector<InfoPartRelation> all() const {
        std::vector<InfoPartRelation> parts;
        for (const auto& [name, part] : m_by_name) parts.push_back(part);
        return parts;
    }

private:
    std::map<std::pair<std::string, std::string>, InfoPartRelation> m_by_name;
};
}  // namespace

std::vector<InfoPartRelation> QueryRelations::GetPartOriginators(const InfoPart& part) {
    RelatedParts parts;
    for (const InfoRelation& link : GetLinks(part))
        for (const InfoRelationSet& source : GetOriginators(link)) parts.add(source.part, link);
    return parts.all();
}

// A part that isn't loaded is known only to the links that wait for it.
static std::vector<InfoPartRelation> followers_of_file(const std::string& file) {
    RelatedParts parts;
    for (const tag_t open : PART_ask_parts())
        for (const InfoRelation& link : QueryRelations::GetLinks(InfoPart::Of(open))) {
            const auto leads_there = [&](const InfoRelationSet& source) { return source.part.spec == file; };
            // A link with several sources in that file is added once, under the part that holds
            // it.
            if (std::ranges::any_of(QueryRelations::GetOriginators(link), leads_there)) parts.add(link.part, link);
        }
    return parts.all();
}

std::vector<InfoPartRelation> QueryRelations::GetPartReferences(const InfoPart& part) {
    // Without an open part there are no objects whose followers could be asked for, so the links
    // of all open parts have to be searched by file.
    if (!TAG_ask<PART_part>(part.tag)) return followers_of_file(part.spec);
    RelatedParts parts;
    const auto add = [&](tag_t follower) {
        // AllocateRelation looks up the part that holds the follower, and under that part the link
        // is counted, not under the one asked about.
        const InfoRelation link = InfoUtils::AllocateRelation(follower);
        parts.add(link.part, link);
    };
    for (const EXTRACT_link* link : IP_ask_links_to_part(part.tag)) add(link->tag());
    for (const tag_t object : IP_ask_smart_objects_to_part(part.tag)) add(object);
    for (const EXP_generic* expression : expressions_of(part.tag))
        for (const EXP_generic* follower : EXP_ask_foreign_followers(expression)) add(follower->tag());
    for (const auto& [follower, annotation] : PMI::AskAll())
        if (PMI::Ask(follower) && annotation.source_file == part.spec) add(follower);
    return parts.all();
}

// ---- Features ----
tag_t FEATUTILS_PLEXA_get_feature_from_object(tag_t object, bool or_source) {
    // These two have no body or feature to go through. They stand for themselves, but without
    // or_source only if they are links.
    if (as_expression(object) || PMI::Ask(object))
        return or_source || InfoUtils::AllocateRelation(object).IsLink() ? object : NULL_TAG;
    // A face or an edge belongs to the link that made its body, so the search goes on with the
    // whole body.
    const tag_t body = ES_solid_ask_body(object), whole = body ? body : object;
    if (const EXTRACT_link* link = EXTRACT_ask_link(whole)) return link->tag();
    if (InfoUtils::AllocateRelation(object).IsSmartObject()) return object;
    return or_source ? OM_ask_object_tag(MODL_ask_parent_frec(whole)) : NULL_TAG;
}

tag_t FEATUTILS_PLEXA_get_body_from_feature(tag_t feature) {
    // A feature's own body is preferred. A link that yields something else, a curve for instance,
    // gives its first output, and what has neither is returned unchanged.
    auto* modelled = TAG_ask<MODL_feature>(feature);
    if (modelled && modelled->GetBody()) return modelled->GetBody()->tag();
    const std::vector<tag_t> outputs = as_link(feature) ? as_link(feature)->GetOutputs() : std::vector<tag_t>();
    return outputs.empty() ? feature : outputs.front();
}

bool FEATUTILS_PLEXA_is_a_cullable_link(const InfoRelation& relation, bool to_change, bool to_break) {
    const EXTRACT_link* link = as_link(relation.object);
    // Only linked features can be culled; expressions, annotations and smart objects stay in the
    // lists.
    if (!link) return false;
    // An associative link knows its source part, so tags are compared. Otherwise only the
    // remembered file is left. It must not be empty, or it would match a part that has no file
    // yet.
    const bool is_inner = link->IsAssociative()
                              ? link->GetSourcePart() == relation.part.tag
                              : !link->GetSourceFile().empty() && link->GetSourceFile() == link->GetPart()->GetFile();
    const FREC_facts_s& facts = FREC_facts(link);
    // An owner or a controlling feature hides nothing from a plain list; it counts only when the
    // caller means to change or to break the link.
    return is_inner || !facts.browseable || (to_change && facts.owner) || (to_break && facts.control);
}

std::string FEATUTILS_PLEXA_get_link_icon(tag_t object) {
    // Indexed by the number of the kind, so the order must follow that enumeration: 7 gives
    // "face", and for a link "linked_face".
    constexpr const char* by_kind[] = {"point", "curve",   "sketch", "datum_axis", "datum_plane",
                                       "csys",  "routing", "face",   "body"};
    if (const EXTRACT_link* link = as_link(object))
        return std::string("linked_") + by_kind[static_cast<int>(link->GetKind())];
    if (as_expression(object)) return "expressions";
    // Anything else is judged by the body or output that it stands for, and gets the plain icon of
    // that kind without the prefix.
    const auto kind = EXTRACT_ask_kind_for(FEATUTILS_PLEXA_get_body_from_feature(object));
    return kind ? by_kind[static_cast<int>(*kind)] : "questionmark";
}

// ---- Files ----
bool IP_ask_broken_cached_part_spec_valid_for_runtime_mode(const std::string& spec) {
    // True when both sides agree: a spec with the prefix while the vault is active, or one without
    // it while it isn't. An empty spec fits neither mode.
    return !spec.empty() && spec.starts_with(VAULT_prefix) == VAULT_service().active;
}

static std::vector<PART_stub*> ask_waiting_stubs(const std::string& file) {
    std::vector<PART_stub*> waiting;
    // Stubs refer to the part that holds them, so they are found by going through the referrers of
    // each open part. Only those that stand for a part as a whole, have no target yet and name
    // exactly this file are kept.
    for (const tag_t holder : PART_ask_parts())
        for (PART_stub* stub : OM_ask_referrers<PART_stub>(TAG_ask_pointer_of_tag(holder), "part"))
            if (stub->IsForPart() && !stub->GetTarget() && stub->GetFile() == file) waiting.push_back(stub);
    return waiting;
}

bool IP_may_be_missing_part(const std::string& missing_file, const std::string& file) {
    const std::vector<PART_stub*> waiting = ask_waiting_stubs(missing_file);
    const auto is_awaited = [&](const PART_stub* stub) { return PART_may_hold(file, stub->GetPartId()); };
    // If nothing waits for the missing file, nothing speaks against the new one. Otherwise it is
    // enough that one stub's part may be in it.
    return waiting.empty() || std::ranges::any_of(waiting, is_awaited);
}

void IP_follow_moved_part(const std::string& former_file, tag_t part) {
    const auto* moved = TAG_ask<PART_part>(part);
    // The stubs are collected before any is changed, so new file names can't upset the search. The
    // part must be open, since its identity and file are read from it.
    for (PART_stub* stub : ask_waiting_stubs(former_file))
        if (PART_is_same_id(stub->GetPartId(), moved->GetId())) {
            stub->SetFile(moved->GetFile());
            stub->GetPart()->on_modified();  // or it couldn't be saved
        }
    // Comes last, when the stubs already name the file of the open part.
    PART_stub::BindAll(moved);
}
