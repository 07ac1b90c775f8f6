// Links for sections and face collectors, which grow with each pick: a new link takes over the old one's rules.
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelaid/neighbours.h"
#include "numerix/to_zelt.h"
#include "occtree/original.h"
#include "scriptrec/link_rules.h"
#include "spacework/dirr.h"
#include "spacework/ip_context.h"
#include "src/links/link_maker.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/selection/ics_manager.h"
#include "widgetry/selection/sel_list.h"

namespace QDS::UI::Comp {

using namespace OrvaneOpen;
using Kind = EXTRACT_kind;
using Rules = std::vector<SC_rule_s>;

static void cannot_add_to_section(int error) { mtErrorDialog(nat110("Cannot add to section"), {ERROR_decode(error)}); }

// Pairs the two arrays by index; with a count of 0 neither is read, so both may then be null.
static Rules make_rules(int count, const int* types, const KQ_SC_input_data_s* inputs) {
    Rules rules;
    for (int i = 0; i < count; ++i) rules.push_back({types[i], inputs[i]});
    return rules;
}

// ---- The table ----
static LinkSelections selections_of(const EXTRACT_link* link) {
    // Returns a copy, so callers may erase or replace the entry while they work with it. Callers
    // also pass null for "no former link" and count on an empty entry.
    return look_up(link_selection_table(), OM_ask_object_tag(link));
}

// Moves the history of the replaced link to the new one and adds this pick: two old records give
// three under the new tag. If both are the same feature, the first erase empties the history, and
// it starts again with this pick alone.
static void record(const EXTRACT_link& link, const EXTRACT_link* replaced, const SC_selection_s& selection) {
    link_selection_table().erase(link.tag());
    LinkSelections entry{.records = selections_of(replaced).records};
    link_selection_table().erase(OM_ask_object_tag(replaced));
    entry.records.push_back(selection);
    // A non-associative link is compared by these two values in can_extend, so they are kept here
    // while the source is known. Without them such a link is not extended.
    if (link.GetXform() && !link.GetXform()->IsPositionIndependent()) {
        entry.context_part_occurrence = component_of_source(link);
        entry.parent_parts = {link.GetSourcePart()};
    }
    link_selection_table()[link.tag()] = std::move(entry);
}

// ---- The block's link so far ----
bool RuleLinker::can_extend(const EXTRACT_link* link, Kind kind, tag_t seed) const {
    if (!link || link->GetKind() != kind || !m_manager.IsOwnLink(link->tag()) ||
        !m_manager.IsLinkReusableByObject(link->tag(), m_associative, m_block))
        return false;
    // An extension replays the recorded rules, so a link without records cannot be extended, even
    // if all else fits.
    const LinkSelections entry = selections_of(link);
    // An associative link can tell its component and part itself; for a copy, the table has to
    // remember them.
    const tag_t component = link->IsAssociative() ? component_of_source(*link) : entry.context_part_occurrence;
    const tag_t part = part_of_prototype(seed);
    return !entry.records.empty() && component == component_of_pick(seed) &&
           (m_associative ? link->GetSourcePart() == part : entry.parent_parts.contains(part));
}

static bool gives_a_direction(const EXTRACT_link& link) {
    return std::ranges::any_of(link.GetOutputs(),
                               [](tag_t output) { return std::ranges::any_of(SO_ask_children(output), DIRR_is_dirr); });
}

EXTRACT_link* RuleLinker::find_link_of_section(SC_section* section, const SC_selection_s& selection) const {
    const auto parms = SO_ask_parms<SC_section_parms>(OM_ask_object_tag(section));
    // In history-free mode, links are extended just for chains that stop at intersections.
    if (!parms || (is_history_free() && !selection.ics_rule)) return nullptr;
    std::set<tag_t> candidates;
    // The set merges curves of the same link. Curves that come from no link leave a null tag at
    // most, which can_extend turns down.
    for (const tag_t curve : parms->members()) candidates.insert(OM_ask_object_tag(EXTRACT_ask_link(curve)));
    for (const tag_t candidate : candidates) {
        auto* link = TAG_ask<EXTRACT_link>(candidate);
        // The count looks for records made with the opposite intersection setting. A link with
        // even one of them is passed over, so the two ways of picking are not mixed in one link.
        if (!can_extend(link, Kind::curves, selection.seed) ||
            std::ranges::count(selections_of(link).records, !selection.ics_rule, &SC_selection_s::ics_rule))
            continue;
        // For ordinary rules, a link with a direction among the children of its outputs is not
        // extended. It is closed to further picks and the search ends, so this pick gets a new
        // link.
        if (selection.ics_rule || !gives_a_direction(*link)) return link;
        m_manager.DeactivateLinkForAppend(candidate, NULL_TAG);
        break;
    }
    return nullptr;
}

EXTRACT_link* RuleLinker::find_link_of_faces(const SEL_list_s* selected, tag_t seed) const {
    if (is_history_free() || !m_manager.GetRepository()) return nullptr;
    for (const tag_t candidate : m_manager.GetRepository()->GetLinks()) {
        auto* link = TAG_ask<EXTRACT_link>(candidate);
        // Excluded links are those whose faces could not be joined with the new rule; skipping
        // them lets a retry move on to another candidate.
        if (m_excluded.contains(candidate) || !can_extend(link, Kind::faces, seed)) continue;
        const auto is_its_target = [&](const SEL_selected_object_s& object) {
            return m_manager.GetLinkFromTarget(OCC_ask_original(object.tag)) == link;
        };
        // A link made earlier in the same call is not yet in the caller's selection, hence the
        // test for adopted ones. A fitting link with none of its targets selected any more loses
        // its recorded rules, and a new link is begun.
        if (!selected || m_adopted.contains(candidate) || std::ranges::any_of(*selected, is_its_target)) return link;
        link_selection_table().erase(candidate);
        break;
    }
    return nullptr;
}

// ---- Both kinds ----
bool RuleLinker::user_agrees() {
    // The answer stays in m_response, from where the public methods pass it on to their caller.
    if (m_warns) m_response = m_manager.WarnUserAboutLinks();
    return m_response != MT_CANCEL;
}

int RuleLinker::commit_under_mark(Result& result, const std::function<void(int)>& on_failure) const {
    const SessionMark mark;
    if (mark.error()) return mark.error();
    // Turns a raised error into a code, so that the mark can be undone here and the caller can go
    // on with its other rules.
    const int error = ERROR_catch(link_manager_source, [&] { return commit(result.builder.get(), &result.link); });
    if (!error) return 0;
    // The undo below may take the feature away, so the pointer is cleared first. The builder stays
    // in the result, and the caller destroys it.
    result.link = nullptr;
    on_failure(error);
    mark.undo();
    return error;
}

// Comes after a successful commit, and the order matters: the new link takes the old one's place
// among the features before the old one is hidden and the new one is entered. The old link is
// hidden, not deleted.
void RuleLinker::adopt(const Result& result, tag_t seed) {
    EXTRACT_link& link = *result.link;
    // An edited link can be its own predecessor; it must then be neither moved before itself nor
    // hidden.
    if (const EXTRACT_link* replaced = result.replaced; replaced && replaced != &link) {
        JAM_log_failure(FeatureCollection.ReorderFeature.journalled({link.tag()}, replaced->tag(), JA_reorder_before));
        hide_link(*replaced);
        if (!is_debugging_links()) drop_from_navigator(*replaced);
    }
    // The output of a face link is a body, while the user picks faces, so the faces of that body
    // are entered as targets.
    enter(link, seed, link.GetKind() == Kind::faces ? ES_solid_ask_faces(first_output(link)) : link.GetOutputs());
    settle(link);
    if (Repository* repository = m_manager.GetRepository()) {
        // The link also counts as its own target, so a lookup by the link's tag finds it too.
        repository->link_of_target.edit()[link.tag()] = link.tag();
        repository->notes.edit()[link.tag()].block = OM_ask_object_tag(m_block);
    }
    m_manager.ReorderLinkedFeature(&link);
    // Lets the next rule of the same call extend this link, although the caller's selection does
    // not contain it yet.
    m_adopted.insert(link.tag());
}

// ---- Sections ----
int RuleLinker::set_up_curves(JA_link_builder_s* builder, const UI_SC_tbr_data_s& toolbar) const {
    // For new builders; one that edits a link keeps the settings it has. The first error stops the
    // chain and is returned.
    constexpr int join_option = 1;
    int error = CompositeCurveBuilder.SetAssociative.journalled(builder, true);
    if (!error) error = CompositeCurveBuilder.SetJoinOption.journalled(builder, join_option);
    if (!error) error = CompositeCurveBuilder.SetToolbarSetting.journalled(builder, toolbar.setting);
    return error ? error : apply_options(builder, Kind::curves);
}

// Drops the rules that the former link has already: picks A and B against a record with A leave B.
// An empty result tells link_curves that there is nothing to add.
static Rules ask_new_rules(Rules rules, const std::vector<SC_selection_s>& records) {
    for (const SC_selection_s& record : records)
        for (const SC_rule_s& held : record.rules)
            std::erase_if(rules, [&](const SC_rule_s& rule) { return SC_are_rules_equal(rule, held); });
    return rules;
}

// The rules are followed in the seed's own part.
static void map_help_point(SC_selection_s& selection) {
    // Nothing changes without a help point or for a seed in the work context. Otherwise the
    // placement is inverted: for a component moved by 100 along X, a point at X 130 becomes X 30
    // in the seed's part.
    tag_t component = NULL_TAG;
    if (!selection.help_point || !IP_is_object_not_in_work_context(selection.seed, nullptr, &component) || !component)
        return;
    IP_xform* xform = IP_create_xform(CONTEXT_ask_work_part(), selection.seed);
    if (const auto into_work_part = xform->GetTransform(part_of_prototype(selection.seed)))
        selection.help_point = into_work_part->inverse()(*selection.help_point);
    // The transform object was created for this one question, so it is deleted whether or not it
    // gave a matrix.
    OM_delete_object(xform);
}

static SC_selection_s select_curves(std::vector<tag_t> curves) { return {{{SC_curves_rule, {std::move(curves)}}}}; }

// What the builder's section is to get for a pick, after what it takes over. `edited` keeps its own curves, unless the
// user's chain takes their place.
static std::vector<SC_selection_s> ask_additions(SC_section* section, SC_selection_s& selection, Rules rules,
                                                 const EXTRACT_link* edited) {
    SI::ICSManager& chain = SI::ICSManager::GetInstance();
    const bool has_chain = selection.ics_rule && section && chain.active_section == section->tag();
    // A chain that is there already is not started again: its rules are left out and its results
    // are added below.
    const bool adds_rules = !has_chain || !chain.HasChainAlready();
    if (has_chain && adds_rules && chain.compute)
        chain.results = chain.compute(selection.seed, selection.help_point.value_or(Math::Point3()));

    std::vector<SC_selection_s> additions;
    if (edited && !(has_chain && chain.DropsFormerChains())) {
        std::vector<tag_t> former = edited->GetSources();
        // Sources are looked up beside the seed, so that the curves are taken in the component the
        // user is picking in.
        for (tag_t& curve : former) curve = PX_ask_beside(selection.seed, curve);
        additions.push_back(select_curves(former));
    }
    if (adds_rules) {
        // Changes the caller's selection as well, and that is what gets recorded. Recorded help
        // points are therefore in the seed's part already, and a replay must not map them again.
        map_help_point(selection);
        // A copy of the pick with the filtered rules; the selection itself keeps its full list for
        // the record.
        additions.emplace_back(selection).rules = std::move(rules);
    }
    if (selection.ics_rule && !chain.results.empty()) additions.push_back(select_curves(chain.results));
    return additions;
}

// Has three ways to succeed: return the former link when the pick adds nothing, edit it in place
// for an intersection chain, or build a new link from its records plus the pick. A refusal returns
// 0 with no link in the result, so callers test the link.
int RuleLinker::link_curves(SC_section* section, SC_selection_s selection, const UI_SC_tbr_data_s& toolbar,
                            bool extends, Result& result) {
    if (!CONTEXT_ask_work_part()) return cannot_begin;
    selection.chain_flag = toolbar.chain_flag;
    selection.ics_rule = toolbar.stop_at_intersection;
    EXTRACT_link* former = extends ? find_link_of_section(section, selection) : nullptr;
    // The user is asked when a first link is about to be made, not for each pick that extends one.
    if (extends && !former && !user_agrees()) return 0;
    // Dropped after the question, not before: the user is not asked again, yet a copied
    // intersection chain gets a link of its own.
    if (selection.ics_rule && !m_associative) former = nullptr;
    const EXTRACT_link* edited = selection.ics_rule ? former : nullptr;

    JA_object_list_s* curves = nullptr;
    int error = create(Kind::curves, edited, result.builder);
    if (!error) error = CompositeCurveBuilder.GetCurves.journalled(result.builder.get(), &curves);
    if (!error && !edited) error = set_up_curves(result.builder.get(), toolbar);
    if (error) {
        cannot_add_to_section(error);
        return error;
    }

    // An edited link brings its former curves through ask_additions, so replaying its records too
    // would add them twice. In the other cases the records are replayed, oldest first.
    std::vector<SC_selection_s> selections = selections_of(edited ? nullptr : former).records;
    Rules rules = toolbar.skip_duplicate_check ? selection.rules : ask_new_rules(selection.rules, selections);
    // With one rule picked that the link already has, the list is empty and the link is returned
    // as it is: not new, and replacing nothing. The unused builder is left to the caller to
    // destroy.
    if (former && !edited && rules.empty()) {
        result.link = former;
        return 0;
    }
    std::ranges::move(ask_additions(section, selection, std::move(rules), edited), back_inserter(selections));
    for (const SC_selection_s& added : selections)
        if ((error = LinkRules.AddToSection.journalled(curves, added, toolbar.mode == 1))) {
            cannot_add_to_section(error);
            return error;
        }

    if ((error = commit_under_mark(result, cannot_add_to_section))) return error;
    place_in_view(*result.link);
    result.replaced = former;
    result.is_new = true;
    // Erases the former link's entry, so it comes after the commit: a failed pick leaves the old
    // link with its rules.
    record(*result.link, former, selection);
    return 0;
}

// Chains between intersections may have several pieces of the seed.
static tag_t ask_nearest_piece(const EXTRACT_link& link, tag_t seed, const Math::Point3& help_point) {
    // The map sorts by distance, so its first entry is the nearest: pieces at 4.0 and 1.5 give the
    // second. At equal distances the earlier pair stays. Pieces without a projection are left out,
    // and with none left the caller falls back to extracted_curve.
    std::map<double, tag_t> by_distance;
    for (const auto& [source, piece] : link.GetPairs())
        if (source == OCC_ask_original(seed))
            if (const auto spot = Zelt::project(TAG_ask<RM_entity>(piece)->GetShape(), to_zelt(help_point)))
                by_distance.emplace(VEC3_mag(Math::to_point(spot->point) - help_point), piece);
    return by_distance.empty() ? NULL_TAG : by_distance.begin()->second;
}

// Returns 0 even after a failure; a null link tells the caller. Passing a place for the replaced
// link is also what permits extension: with null there, each call starts a link of its own and
// asks no question.
int LinkSelectionManager::CreateLinkedCompositeCurve(SC_section* section, OM::Object* block, int rule_count,
                                                     const int* rule_types, const KQ_SC_input_data_s* rules, tag_t seed,
                                                     tag_t start_connector, tag_t end_connector,
                                                     const Math::Point3* help_point, const UI_SC_tbr_data_s* toolbar,
                                                     bool associative, bool suppress_warning, tag_t* link,
                                                     tag_t* target, tag_t* replaced, bool* is_new, int* response) {
    for (tag_t* out : {link, target, replaced}) answer(out, NULL_TAG);
    answer(is_new, false);
    UNDO_change change("Link", UNDO_hidden);
    RuleLinker linker(*this, associative && are_associative_links_allowed(), block, suppress_warning);
    const SC_selection_s selection{make_rules(rule_count, rule_types, rules), seed, start_connector, end_connector,
                                   help_point ? std::optional(*help_point) : std::nullopt};
    RuleLinker::Result result;
    JAM_log_failure(linker.link_curves(section, selection, toolbar ? *toolbar : UI_SC_tbr_data_s(), replaced, result));
    answer(response, linker.response());

    tag_t curve = NULL_TAG;
    if (result.link) {
        // Uses the caller's help point, which is still in the work part like the pieces; the
        // mapped one belongs to the copy inside link_curves.
        if (toolbar && toolbar->stop_at_intersection && help_point)
            curve = ask_nearest_piece(*result.link, seed, *help_point);
        if (!curve) curve = extracted_curve(*result.link, seed, GetRepository());
        linker.adopt(result, seed);
    }
    LinkMaker::destroy(std::move(result.builder));
    change.keep();
    *link = OM_ask_object_tag(result.link);
    answer(target, curve);
    answer(replaced, OM_ask_object_tag(result.replaced));
    answer(is_new, result.is_new);
    return 0;
}

// ---- Face collectors ----
int RuleLinker::set_up_faces(JA_link_builder_s* builder, const Rules& rules) const {
    constexpr int by_rules = 3;
    tag_t collector = NULL_TAG;
    int error = ExtractFaceBuilder.SetType.journalled(builder, JA_extract_face);
    if (!error) error = ExtractFaceBuilder.SetFaceOption.journalled(builder, by_rules);
    if (!error) error = ExtractFaceBuilder.SetParentPart.journalled(builder, JA_other_part);
    if (!error) error = ExtractFaceBuilder.SetAssociative.journalled(builder, true);
    if (!error) error = ExtractFaceBuilder.GetFaceCollector.journalled(builder, &collector);
    // Replaces whatever the collector holds, so the list must contain the former link's rules as
    // well as the new one.
    if (!error) error = LinkRules.ReplaceFaceRules.journalled(collector, rules);
    return error ? error : apply_options(builder, Kind::faces);
}

int RuleLinker::link_faces(const SEL_list_s* selected, const SC_rule_s& rule, tag_t seed, Result& result) {
    if (!CONTEXT_ask_work_part()) return cannot_begin;
    EXTRACT_link* former = find_link_of_faces(selected, seed);
    // Unlike link_curves, this reports the refusal as MT_CANCEL, which makes the caller stop with
    // the remaining rules too.
    if (!former && !user_agrees()) return MT_CANCEL;
    note_material(seed);
    Rules rules;
    // The new collector is built from all the rules so far: a former link with R1 and R2 and a
    // pick of R3 give R1, R2, R3.
    for (const SC_selection_s& held : selections_of(former).records)
        std::ranges::copy(held.rules, back_inserter(rules));
    rules.push_back(rule);
    if (const int error = create(Kind::faces, nullptr, result.builder)) return error;
    if (const int error = set_up_faces(result.builder.get(), rules)) return error;

    const auto on_failure = [&](int error) {
        // The joined faces do not fit in one link. The former link is excluded without a message,
        // and the caller tries again without it.
        if (error == EXTRACT_not_together && former) return void(m_excluded.insert(former->tag()));
        // No former link was involved, so a retry would meet the same error. Clearing the set ends
        // the caller's loop, and the user is told.
        if (error == EXTRACT_not_together) m_excluded.clear();
        mtErrorDialog(nat110("Cannot add to face collector"), {ERROR_decode(error)});
    };
    if (const int error = commit_under_mark(result, on_failure)) return error;
    result.replaced = former;
    // Just the new rule is passed, because record takes the earlier ones over from the former
    // link.
    record(*result.link, former, {{rule}});
    return 0;
}

int LinkSelectionManager::CreateLinkedSCFace(const SEL_list_s* selected, OM::Object* block, int rule_count,
                                             const int* rule_types, const KQ_SC_input_data_s* rules, tag_t seed,
                                             bool associative, bool suppress_warning, tag_t* link, tag_t* target,
                                             tag_t* replaced, int* response) {
    for (tag_t* out : {link, target, replaced}) answer(out, NULL_TAG);
    UNDO_change change("Link", UNDO_hidden);
    RuleLinker linker(*this, associative && are_associative_links_allowed(), block, suppress_warning);
    tag_t last = NULL_TAG, face = NULL_TAG, first_replaced = NULL_TAG;
    for (const SC_rule_s& rule : make_rules(rule_count, rule_types, rules)) {
        const bool may_name_link = rule.type == SC_feature_rule || rule.type == SC_body_rule;
        // A feature or body rule that names one of our own links would copy a copy, so it is
        // skipped.
        if (may_name_link && rule.input.objects.size() == 1 && IsOwnLink(rule.input.objects.front())) continue;
        RuleLinker::Result result;
        int error = 0;
        // Each retry has one more link excluded, so the loop comes to an end. With a single former
        // link, the second round finds none, asks the user if warnings are on, and builds from
        // this rule alone.
        do {
            // Empty in the first round; later it holds the builder of the failed try, which must
            // go before a new one is stored.
            LinkMaker::destroy(std::move(result.builder));
            error = linker.link_faces(selected, rule, seed, result);
        } while (error == EXTRACT_not_together && linker.has_excluded_links());
        // Links made for earlier rules stay and are returned. No builder is left over, as a
        // refusal comes before one is created.
        if (error == MT_CANCEL) break;
        JAM_log_failure(error);
        if (result.link) {
            // The first link gives the target, until a later one has an output for the seed
            // itself.
            if (!face || result.link->GetOutput(seed)) face = extracted_face(*result.link, seed, true);
            if (!last) first_replaced = OM_ask_object_tag(result.replaced);  // the caller knows none of the later ones
            last = result.link->tag();
            linker.adopt(result, seed);
        }
        LinkMaker::destroy(std::move(result.builder));
    }
    change.keep();
    *link = last;
    answer(target, face);
    answer(replaced, first_replaced);
    answer(response, linker.response());
    return 0;
}

}  // namespace QDS::UI::Comp
