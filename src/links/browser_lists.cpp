// The lists of the Features view, and the one of the Parts view.
#include "corebase/cfi.h"
#include "corebase/clock.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "shapeops/link_facts.h"
#include "shapeops/pmi_link.h"
#include "src/links/browser.h"
#include "toolshelf/rtenv.h"
#include "vaultservice/feature_query.h"

using namespace QDS;
using Assy::Plexa::Facts, Assy::Plexa::InfoPartRelation, System::L10N::Localize;

// Fills the lists of the Features and the Parts view. For the Features view, the candidate parts
// are collected and filtered, and each gets a row with a summary of its links; the links of the
// selected parts are then fetched and those passing the filter get rows too. For the Parts view,
// the focus is shown between the parts it depends on and those that depend on it. Both views keep
// state->parts in step with the rows, so that row n stands for parts[n - 1], and share one
// settings object.
static const char source[] = "ui_plexa";
// In the order geometry, expressions, PMI, which the loops that describe links walk through in
// step.
static constexpr const char* kind_names[] = {"Geometry", "Expressions", "PMI"};

// One object for the whole run, made at the first call. It is never moved, so dialog items can
// hold pointers to its fields.
LinkBrowserSettings& ui_plexa_browser_settings() {
    static LinkBrowserSettings settings;
    return settings;
}

// Empty pieces add nothing, not even a separator: joining "", "A", "", "B" with ", " gives "A, B".
static void append(std::string& text, const char* separator, const std::string& piece) {
    if (!piece.empty()) text += (text.empty() ? "" : separator) + piece;
}

// ---- How many links a part has ----
namespace {
struct Summary {
    // The two fields tell four cases apart: present with a number, present with the number
    // unknown, none (not present, count 0), and not known at all (not present, no count).
    struct Kind {
        bool present = false;
        std::optional<int> count{};
    } geometry{}, expressions{}, pmi{};
};
}  // namespace

// Only a fully loaded part can be counted. For others, the last answer from data management tells
// whether there is geometry or expressions, without numbers and with PMI left unknown.
static Summary ui_plexa_part_link_summary(const InfoPart& part) {
    if (PART_is_part_fully_loaded(part.tag)) {
        const auto [geometry, expressions, pmi] = QueryRelations::GetLinkCounts(part);
        return {{geometry > 0, geometry}, {expressions > 0, expressions}, {pmi > 0, pmi}};
    }
    const auto& managed = VAULT_feature_query().links;
    const auto known = managed.find(part.spec);
    // Without data management or an entry for this file, all three kinds stay unknown, which
    // describe shows differently from zero.
    if (!RTENV_ask_qdmanager_active() || known == managed.end()) return {};
    return {{known->second.geometry}, {known->second.expressions}};
}

// Counts of 3, 0 and 2 become "Geometry(3)/PMI(2)", with the names localized. A kind known to be
// absent adds nothing, and an unknown one adds ui_plexa_nothing.
static std::string describe(const Summary& summary) {
    std::string text;
    const char* const* name = kind_names;
    for (const auto& [present, count] : {summary.geometry, summary.expressions, summary.pmi}) {
        std::string piece = present ? nat110(*name) : count ? "" : ui_plexa_nothing;
        if (present && count) piece += "(" + std::to_string(*count) + ")";
        // Three unknown kinds show the placeholder once, since a piece equal to the text so far is
        // not added again.
        if (piece != text) append(text, "/", piece);
        // Moves on for absent kinds too, or the following names would be wrong.
        ++name;
    }
    return text.empty() ? "0" : text;
}

// ---- The parts of the Features view ----
static bool is_wanted(const InfoPart& part) {
    // Returns before the summary is made, which is needed only with this filter on.
    if (!ui_plexa_browser_settings().only_with_links) return true;
    const Summary summary = ui_plexa_part_link_summary(part);
    // An unknown kind is not present, so a part about which nothing is known is left out by this
    // filter.
    return summary.geometry.present || summary.expressions.present;
}

namespace {
// Collects the wanted parts in order of name and remembers the verdict on each file.
class Candidates {
public:
    bool add(const InfoPart& part) {  // each is looked at once, however often it occurs
        // The entry starts as false and gets its verdict only when new, so a part used a thousand
        // times in the assembly has its links counted once.
        const auto [known, is_new] = m_wanted.try_emplace(part.spec);
        if (is_new) known->second = is_wanted(part);
        if (known->second) by_name.try_emplace({part.GetNameToDisplay(), part.spec}, part);
        return known->second;
    }
    // The file in the key keeps parts of the same name from different folders apart, yet next to
    // each other.
    std::map<std::pair<std::string, std::string>, InfoPart> by_name;  // and file

private:
    std::unordered_map<std::string, bool> m_wanted;
};
}  // namespace

static void ui_plexa_collect_displayed_part_occurrence(LinkBrowser* state, tag_t component, Candidates& candidates) {
    const tag_t part = OCC_ask_part_of_part_occ_tol(component);
    // The flag records that something was passed over; ask_data_management then does not regard
    // its query as complete.
    if (!part && ui_plexa_browser_settings().only_loaded) {
        state->skipped_unloaded = true;
        return;
    }
    const auto* occurrence = TAG_ask<OCC_part_occurrence>(component);
    // An unloaded part is known only through its instance, so an occurrence with neither is
    // dropped here, and the next statement can rely on the instance.
    if (occurrence->facts.temporary || occurrence->facts.shadow || (!part && !occurrence->GetInstance())) return;
    if (!candidates.add(part ? InfoPart::Of(part) : InfoPart{NULL_TAG, occurrence->GetInstance()->GetChildFile()}))
        return;
    // Reached only when the part itself is wanted. The augmented parts of this component then pass
    // through the same filter.
    for (const auto& [augmented, data] : Facts().augmented_parts)
        if (data.component == component) candidates.add(InfoPart::Of(augmented));
}

static Candidates find_candidates(LinkBrowser* state) {
    Candidates candidates;
    const tag_t displayed = CONTEXT_ask_root_part();
    if (ui_plexa_browser_settings().context == LinkBrowserSettings::session) {
        for (const tag_t part : PART_ask_parts()) candidates.add(InfoPart::Of(part));
    } else if (const tag_t root = OCC_ask_root_of_occ_part(displayed)) {
        // Reset before the walk, which is what sets it.
        state->skipped_unloaded = false;
        const auto collect = [&](tag_t component) {
            ui_plexa_collect_displayed_part_occurrence(state, component, candidates);
            return true;
        };
        OCC_apply_to_part_occ_tree(root, collect, OCC_with_suppressed);
    } else if (displayed) {
        // A displayed part without an occurrence tree is the only candidate. It is entered
        // directly, past the filter, and an empty key will do for a single entry.
        candidates.by_name[{}] = InfoPart::Of(displayed);
    }
    return candidates;
}

static void ui_plexa_add_part_row(LinkBrowser* state, const InfoPart& part, const std::string& name) {
    std::string status = part.GetLoadStatusString();
    if (IP_ask_facts(part.tag).only_visualized)
        status = Localize(source, "InterpartLinkBrowserMinimalLoadStatusName", "Minimally Loaded");
    // Added before the row, so that the size gives its number: the first part gets row 1 and is
    // parts[0].
    state->parts.push_back(part);
    ui_plexa_add_row(state->part_list, {.id = static_cast<int>(state->parts.size()),
                                        .cells = {name, status, describe(ui_plexa_part_link_summary(part))},
                                        .icon = ui_plexa_part_icon(part)});
}

// Rows and parts go together, because row numbers index the vector. No row has the number 0, so it
// stands for no focus.
static void clear_parts(LinkBrowser* state) {
    state->part_list->DeleteAllRows();
    state->parts.clear();
    state->focus_row = 0;
}

// Drops both the links found and the ids of those shown. It needs a link list, which the Parts
// view does not have.
static void clear_links(LinkBrowser* state) {
    state->link_list->DeleteAllRows();
    state->links.clear();
    state->link_rows.clear();
}

void ui_plexa_collect_candidate_parts(LinkBrowser* state) {
    clear_parts(state);
    clear_links(state);
    const Candidates candidates = find_candidates(state);
    std::map<std::string, int> namesakes;
    // Names are counted beforehand so that only ambiguous ones get their folder: two files called
    // "bolt" both show it, a single "nut" does not.
    for (const auto& [key, part] : candidates.by_name) ++namesakes[key.first];
    for (const auto& [key, part] : candidates.by_name) {
        const std::string folder = " (" + CFI_split_filespec(part.spec).directory + ")";
        const std::string name = part.GetNameToDisplay();
        ui_plexa_add_part_row(state, part, namesakes[key.first] > 1 ? name + folder : name);
    }
    ui_plexa_selection_changed(state);
}

// ---- Their links ----
static bool ui_plexa_link_passes_filter(const InfoRelation& link) {
    const LinkBrowserSettings& wanted = ui_plexa_browser_settings();
    const LinkBrowserSettings::Status& status = wanted.status;
    // One matching status is enough. An invalid link passes under either up-to-date or
    // out-of-date, and one whose state is reported as unknown counts as up to date.
    const bool by_status =
        (status.up_to_date && (link.IsUpToDateReportedAsUnknown() || link.IsUpToDate() || link.IsInvalid())) ||
        (status.out_of_date && (link.IsOutOfDate() || link.IsInvalid())) || (status.frozen && link.IsFrozen()) ||
        (status.broken && link.IsBroken()) || (status.newly_broken && link.IsNewlyBroken()) ||
        (status.suppressed && link.IsSuppressed());
    if (!by_status) return false;
    // Expressions and PMI are settled first; only the remaining links are judged by position. If
    // the type is unknown, either position toggle lets the link through.
    if (link.IsExpression()) return wanted.expressions;
    if (link.IsPMI()) return wanted.pmi;
    if (link.IsLinkTypeUnknown()) return wanted.position_independent || wanted.position_dependent;
    return link.IsPositionIndependent() ? wanted.position_independent : wanted.position_dependent;
}

namespace {
struct Parents {
    std::string parts{}, objects{}, interfaces{};
};
}  // namespace

static Parents parents_of_annotation(const InfoRelationSet& parent) {
    std::string state;
    // A missing tag is tested first, as the other two questions are asked of a tag.
    if (!parent.part.tag)
        state = nat110(" (not loaded)");
    else if (IP_ask_facts(parent.part.tag).only_visualized)
        state = Localize(source, "InterpartLinkBrowserSourcePMIMinimalLoadStatusName", " (minimally loaded)");
    else if (PART_is_partially_loaded(parent.part.tag))
        state = nat110(" (partially loaded)");
    return {parent.part.GetNameToDisplay() + state, parent.name.empty() ? nat110("Unknown") : parent.name};
}

static Parents parents_of(const InfoRelation& link) {
    const std::vector<InfoRelationSet> sets = QueryRelations::GetOriginators(link);
    // An annotation is described by its first originator alone, so there must be at least one. The
    // load state of that part is shown with it.
    if (PMI::Link::IsLinked(link.object)) return parents_of_annotation(sets.front());
    Parents parents;
    std::set<std::string> parts, interfaces;
    for (const InfoRelationSet& set : sets) {
        const std::string interface = InfoUtils::GetProductInterfaceName(set.object);
        if (parts.insert(set.part.spec).second) append(parents.parts, ", ", set.part.GetNameToDisplay());
        if (interfaces.insert(interface).second) append(parents.interfaces, ", ", interface);
        append(parents.objects, ", ", set.name);
    }
    return parents;
}

static void ui_plexa_add_link_row(LinkBrowser* state, const InfoRelation& link) {
    const Parents parents = parents_of(link);
    const std::string type = link.GetLinkType() + (link.IsOverridingExpression() ? nat110(" (Overriding)") : "");
    ui_plexa_add_row(state->link_list,
                     {.id = state->link_rows.emplace_back(static_cast<int>(link.object)),
                      .cells = {ui_plexa_link_text(link), link.GetUserName(), link.part.GetNameToDisplay(),
                                parents.parts, parents.objects, parents.interfaces, link.GetRelationStatus(), type,
                                ui_plexa_timestamp_text(link, "##207No"), link.GetContextAssemblyAndArrangementNames(),
                                link.GetLastModifiedBy(), link.GetModifiedDate()},
                      .icon = ui_plexa_link_icon(link)});
}

// One query for all the parts, and only one unless others may have come.
static void ask_data_management(const LinkBrowser* state, const std::vector<InfoPart>& parts) {
    LinkBrowserSettings& settings = ui_plexa_browser_settings();
    // Nothing is asked if an earlier query was complete and no part has been loaded since, or if
    // the user leaves managed relations out.
    if ((settings.fetched && !state->requery) || !settings.managed_relations)
        return ERROR_lprintf("\nILB(FetchBulkPartData - No query)\n");
    std::set<std::string> names;
    for (const InfoPart& part : parts) names.insert(part.spec);
    ERROR_lprintf("\nILB(FetchBulkPartData - full query) - Start\n");
    CLOCK_timer timer;
    timer.start();
    VAULT_fetch_features(names);
    // If unloaded parts were skipped because of only_loaded, switching that off can bring parts
    // nobody asked about, so the query must not count as final.
    if (!settings.only_loaded || !state->skipped_unloaded) settings.fetched = true;
    ERROR_lprintf("ILB(FetchBulkPartData - full query) = %f\n", timer.ask_seconds());
}

// True only for a part recorded as augmented with no source part; its links are left out of the
// list.
static bool is_augmented_without_source(tag_t part) {
    const auto found = Facts().augmented_parts.find(part);
    return found != Facts().augmented_parts.end() && !found->second.source_part;
}

void ui_plexa_fetch_bulk_part_data(LinkBrowser* state) try {
    clear_links(state);
    const std::vector<InfoPart> parts = state->selected_parts();
    if (RTENV_ask_qdmanager_active()) ask_data_management(state, parts);
    // Cleared only now, because the query above reads it. ui_plexa_load_selected_parts sets it
    // again.
    state->requery = false;
    for (const InfoPart& part : parts) {
        if (is_augmented_without_source(part.tag)) continue;
        const std::vector<InfoRelation> links = QueryRelations::GetLinks(part);
        // Goes backwards, so the link reported last for a part gets the first row.
        for (auto link = links.rbegin(); link != links.rend(); ++link) {
            if (FEATUTILS_PLEXA_is_a_cullable_link(*link, false, false)) continue;
            // Recorded whether or not the filter lets it through, which keeps the filter toggles
            // enabled while they hide everything.
            state->links.emplace(link->object, *link);
            if (ui_plexa_link_passes_filter(*link)) ui_plexa_add_link_row(state, *link);
        }
    }
} catch (...) { ERROR_rethrow_severe(source); }

// ---- The Parts view ----
static int ui_plexa_add_part_view_entry(LinkBrowser* state, const InfoPartRelation& related, int parent, int colour) {
    std::string kinds;
    const char* const* name = kind_names;
    for (const int count : {related.counts.geometry, related.counts.expressions, related.counts.pmi}) {
        // Names the kinds without numbers: counts of 2, 0 and 1 give "Geometry/PMI".
        if (count) append(kinds, "/", nat110(*name));
        ++name;
    }
    const InfoPart& part = state->parts.emplace_back(related.part);
    const int row = static_cast<int>(state->parts.size());
    ui_plexa_add_row(
        state->part_list,
        {row, parent, {part.GetNameToDisplay(), part.GetLoadStatusString(), kinds}, ui_plexa_part_icon(part), colour});
    // The caller uses this number as the parent of further rows.
    return row;
}

void ui_plexa_build_part_view(LinkBrowser* state) {
    clear_parts(state);
    InfoPart& focus = state->focus.part;
    if (!focus.spec.empty()) {
        // The tag may have gone stale since the focus was set; the file name then serves to find
        // the part again.
        if (!TAG_ask<PART_part>(focus.tag)) focus = InfoPart::Named(focus.spec);
        // With sources in rows 1 and 2, the focus becomes row 3 below row 2, and a dependent row 4
        // below row 3. Without any source this stays top, and the focus itself starts the tree.
        int last_source = EASYTL_app::top;
        for (const InfoPartRelation& related : QueryRelations::GetPartOriginators(focus))
            last_source = ui_plexa_add_part_view_entry(state, related, EASYTL_app::top, ui_plexa_source_colour);
        state->focus_row = ui_plexa_add_part_view_entry(state, {focus}, last_source, ui_plexa_focus_colour);
        state->part_list->SelectRows({state->focus_row});
        for (const InfoPartRelation& related : QueryRelations::GetPartReferences(focus))
            ui_plexa_add_part_view_entry(state, related, state->focus_row, ui_plexa_dependent_colour);
    }
    // Also needed when there is no focus and the list stays empty, as the old selection went with
    // the old rows.
    ui_plexa_selection_changed(state);
}
