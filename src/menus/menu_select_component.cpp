/*
 * Lets the user choose components below the work occurrence or work part in a dialog with a list,
 * a name pattern and graphic picks. The candidates are collected and grouped by name before the
 * dialog comes up. Every way of choosing ends in ComponentChooser::choose, which replaces both the
 * chosen tags and the highlighted selection; show_choice then brings the list and the OK button
 * into line. Ordinary components are held as instances and old-style ones by their own tags, with
 * find_old_component telling them apart. A change of work occurrence collects the candidates anew
 * and drops the choice.
 */
#include "qdutilsint/menus/menu_select_component.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <unordered_set>

#include "corebase/sm.h"
#include "defaultset/defaults.h"
#include "groupwork/part_lists.h"
#include "modelstore/part_names.h"
#include "occtree/occ.h"
#include "src/menus/chooser.h"
#include "toolshelf/rexp.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/mt_tree.h"
#include "widgetry/selection/sel.h"

using namespace QDS::Menus;

namespace {

struct Request {
    MENU_component_filter_t filter;
    bool include_old, allow_unloaded, single;
    OCC_traversal_e traversal;
    // Without a filter everything passes, even a null part; with one, a null part is refused
    // before the filter gets to see it.
    bool accepts(tag_t part) const { return !filter || (part && filter(false, part)); }
};

// ---- The components that are offered ----
tag_t ask_parent() {
    // The children of this occurrence are the ones on offer, and filter_pick climbs to them.
    // Without a work occurrence the root occurrence of the work part takes its place.
    return CONTEXT_ask_work_occ() ? CONTEXT_ask_work_occ() : OCC_ask_root_of_occ_part(CONTEXT_ask_work_part());
}
const std::vector<ASSY_old_component_s>& ask_old_components() {
    return ASSY_find_immediate_old_comps(CONTEXT_ask_work_part());
}

// The iterator is compared with the end from a second call, so ask_old_components must return the
// same list both times. The pointer leads into that list and is not to be kept.
const ASSY_old_component_s* find_old_component(tag_t object) {
    const auto found = std::ranges::find(ask_old_components(), object, &ASSY_old_component_s::component);
    return found == ask_old_components().end() ? nullptr : &*found;
}

// Expects an instance or an old-style component, not an occurrence. An instance without a name of
// its own is called after its part, in angle brackets: a part shown as wing gives <wing>. on_name
// relies on that bracket to leave the case of such names alone.
std::string ask_name(tag_t component) {
    if (const ASSY_old_component_s* old = find_old_component(component)) return old->name;
    const std::string name = OM_ask_user_name(component);
    const tag_t part = OCC_ask_child_of_instance(component);
    return name.empty() && part ? "<" + PART_name_for_display(PART_simple_name, part) + ">" : name;
}

// Those that share a name are chosen together; an old-style one only where no other has its name.
using Candidates = std::map<std::string, std::vector<tag_t>>;
Candidates collect_candidates(const Request& request, OCC_traversal_e traversal) {
    Candidates candidates, old_ones;
    // A child without a prototype has no part to test or show and is left out.
    for (const tag_t child : OCC_ask_children_of_part_occ(ask_parent(), traversal))
        if (const tag_t part = OCC_ask_prototype_of_occ(child); part && request.accepts(part)) {
            const tag_t instance = OCC_ask_instance_of_part_occ(child);
            candidates[ask_name(instance)].push_back(instance);
        }
    for (const ASSY_old_component_s& old : ask_old_components())
        if (request.include_old && request.accepts(old.part)) old_ones[old.name].push_back(old.component);
    // map::merge moves just the keys that candidates lacks. With BOLT in both maps and NUT among
    // the old ones alone, BOLT keeps its instances and NUT is added.
    candidates.merge(old_ones);
    return candidates;
}

// Nothing for an illegal expression.
std::function<bool(const std::string&)> compile(const std::string& text) {
    constexpr int wildcards = 1;
    // With any other setting, or none, the text is taken as a regular expression. The wildcard
    // branch always returns a function, so on_name never calls such a pattern illegal.
    if (int type; cdUIgetDefault("QD_dialogFilterType", CD_integer, 0, &type) == CD_found && type == wildcards)
        return [text](const std::string& name) { return QD_STRING_standard_filter(text, name); };
    const auto pattern = REXP_compile(text);
    if (!pattern) return nullptr;
    // The name must begin with the pattern's first_string before the full match is tried.
    return [pattern](const std::string& name) {
        return name.starts_with(pattern->first_string) && REXP_match(*pattern, name);
    };
}

// ---- The dialog: a list, a pattern and picks, kept in step ----
class ComponentChooser {
public:
    ComponentChooser(const Request& request, Candidates candidates, tag_t first_choice);
    // m_list and m_selection hold callbacks bound to this object, so those of a copy would act on
    // the original.
    ComponentChooser(const ComponentChooser&) = delete;
    ~ComponentChooser();
    int run(const char* cue);
    const std::vector<tag_t>& ask_chosen() const { return m_chosen; }

private:
    void fill_list();
    void choose(std::vector<tag_t> components);
    void choose_rows(const std::vector<int>& rows);
    void show_choice();
    void on_list(bool double_click);
    void on_name(int reason);
    bool filter_pick(SEL_selected_object_s* object) const;
    void on_pick();
    void on_work_occurrence();

    const Request m_request;
    Candidates m_candidates;
    // A row number of the list is an index into this vector, and each entry is a key of
    // m_candidates. The order comes from the map, and the binary search in show_choice depends on
    // it.
    std::vector<std::string> m_names;  // of the rows, sorted
    NameList m_list{[this](bool double_click) { on_list(double_click); }};
    QDUI_selection_s m_selection;
    std::vector<tag_t> m_chosen;  // instances, and old-style components
    // m_illegal_pattern is the last pattern found illegal, kept so that Enter doesn't repeat the
    // warning that typing has given.
    std::string m_pattern, m_illegal_pattern;
    // Tells the destructor whether the highlighting may stay.
    bool m_accepted = false;
    // Null until the dialog starts. The constructor already calls choose, which therefore must not
    // use it.
    DLG_cb_data_s* m_dialog = nullptr;
};

ComponentChooser::ComponentChooser(const Request& request, Candidates candidates, tag_t first_choice)
    : m_request(request), m_candidates(std::move(candidates)) {
    SEL_set_defaults(
        &m_selection, request.single ? GIT_GCB_SINGLE_SELECTION : GIT_GCB_CLASS_LIKE_SELECTION,
        SEL_OVERRIDE_VIEW_GLOBAL, [this](SEL_selected_object_s* object, auto*) { return filter_pick(object); },
        [this](auto*, auto*) { on_pick(); });
    if (!first_choice) return;
    // An occurrence is turned into its instance, because m_chosen holds instances. One tag goes in
    // and one comes out, so m_chosen[0] below exists.
    choose({OCC_is_part_occurrence(first_choice) ? OCC_ask_instance_of_part_occ(first_choice) : first_choice});
    SEL_unhighlight_list(&m_selection.selected);  // until the user does something
    m_pattern = ask_name(m_chosen[0]);
}

// After OK the components stay highlighted for the caller; after any other end the highlighting
// goes with the list.
ComponentChooser::~ComponentChooser() {
    SEL_free_list(&m_selection.selected, !m_accepted);
    mtStatusAreaImmediate("");
}

int ComponentChooser::run(const char* cue) {
    // The list widget can be reached just through the running dialog, so the pointer is stored
    // before fill_list looks for it.
    const auto start = [this](DLG_cb_data_s* dialog, auto*) {
        m_dialog = dialog;
        fill_list();
    };
    const auto typed = [this](auto*, QDUI_value_cb_s* value) { on_name(value->reason); };
    if (!m_request.single)
        mtStatusAreaImmediate("Drag for rectangle,Shift-Click to Deselect,Ctrl-Shift-Click to Reselect");
    // Scoped to this call, because on_work_occurrence refills the list of the running dialog.
    const WorkOccurrenceListener listener("MenuSelectCompContextEventListener", [this] { on_work_occurrence(); });
    const int response =
        mtDialogExtended(cue, "Choose Component",
                         {{MT_SELECTION, "", &m_selection},
                          {MT_TREE},
                          {MT_TEXT, "Component name", &m_pattern, MT_on(MT_CHANGED, typed), MT_on(MT_ACTIVATED, typed)},
                          nav_buttons(false),
                          {MT_START_CB, start}});
    m_accepted = response == MT_OK;
    return response;
}

// Rebuilds the rows from m_candidates. Filling comes before show_choice, which selects rows by
// their number in m_names.
void ComponentChooser::fill_list() {
    m_names.clear();
    for (const auto& [name, components] : m_candidates) m_names.push_back(name);
    m_list.fill(MT_find_tree(m_dialog), m_names);
    show_choice();
}

// Makes components the whole choice, in their order and without duplicates: {7, 9, 7} becomes {7,
// 9}, and {7} if a single one is wanted. Callers that want the last one, as on_list and on_pick
// do, have to cut the list themselves.
void ComponentChooser::choose(std::vector<tag_t> components) {
    std::unordered_set<tag_t> seen;
    std::erase_if(components, [&](tag_t component) { return !seen.insert(component).second; });
    if (m_request.single && components.size() > 1) components = {components.front()};
    m_chosen = std::move(components);
    SEL_free_list(&m_selection.selected);
    const tag_t parent = ask_parent();
    for (const tag_t component : m_chosen) {
        // The selection needs objects that can be shown: an old-style component is one itself,
        // while an instance stands for the occurrence below the present parent.
        const tag_t shown =
            find_old_component(component) ? component : OCC_find_child_part_occ_for_instance(parent, component);
        // An instance without such an occurrence remains chosen and is merely not shown.
        if (!shown) continue;
        SEL_add_tag_to_list(&m_selection.selected, shown);
        if (PART_ask_part_of_object(shown) == CONTEXT_ask_root_part()) DSS_HILT_highlight_object(shown);
    }
}

// A row stands for all components of its name, so one row can add several tags; where a single one
// is wanted, choose keeps the first.
void ComponentChooser::choose_rows(const std::vector<int>& rows) {
    std::vector<tag_t> components;
    for (const int row : rows) std::ranges::copy(m_candidates.at(m_names[row]), back_inserter(components));
    choose(std::move(components));
}

// Goes from the chosen components back to rows by name. A name that isn't listed gives an empty
// range and no row, and two components of one name give the same row twice. OK is available as
// long as something is chosen, whether or not it has a row.
void ComponentChooser::show_choice() {
    std::vector<int> rows;
    for (const tag_t component : m_chosen)
        if (const auto found = std::ranges::equal_range(m_names, ask_name(component)))
            rows.push_back(static_cast<int>(found.begin() - m_names.begin()));
    m_list.select_only(rows);
    mtChangeNavButtonSensitivity(m_dialog, MT_OK_BUTTON, !m_chosen.empty());
}

void ComponentChooser::on_list(bool double_click) {
    // The steps below still run, so that m_chosen is up to date when the dialog returns.
    if (double_click) mtEndEventLoop(m_dialog, MT_OK);
    std::vector<int> rows = m_list.ask_selected();
    // choose would keep the first component, hence the cut to the last selected row before it.
    if (m_request.single && !rows.empty()) rows = {rows.back()};
    choose_rows(rows);
    show_choice();
}

void ComponentChooser::on_name(int reason) {
    if (!m_pattern.starts_with('<')) {
        // toupper is undefined for negative values, which a plain char above 127 may have; hence
        // the cast.
        for (char& letter : m_pattern) letter = static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
        mtSetItemValue(m_dialog, MT_find_item(m_dialog, &m_pattern), nullptr);
    }
    const auto matches = compile(m_pattern);
    if (!matches) {
        // The exchange stands first so that the pattern is noted in every case. An illegal pattern
        // that is typed and then confirmed with Enter gives one warning, on the change; the choice
        // stays as it was.
        const bool has_been_told = std::exchange(m_illegal_pattern, m_pattern) == m_pattern && reason == MT_ACTIVATED;
        if (!has_been_told) mtMessage("Warning", {"Illegal regular expression - please try again."});
        return;
    }
    std::vector<int> rows;
    // An empty pattern selects no row, so emptying the field also empties the choice.
    for (int row = 0; row < std::ssize(m_names) && !m_pattern.empty(); ++row)
        if (matches(m_names[row])) rows.push_back(row);
    // The choice may be one of several components with the same name, picked in the graphics.
    // Choosing by rows on Enter would bring in the others, so m_chosen is kept unless no row
    // matches.
    if (reason == MT_CHANGED || rows.empty())
        choose_rows(rows);
    else
        choose(m_chosen);  // Enter only highlights them
    show_choice();
}

// Turns a pick anywhere inside a component into the component directly below the parent. The
// caller's own filter isn't asked here but in on_pick.
bool ComponentChooser::filter_pick(SEL_selected_object_s* object) const {
    if (!OCC_is_occurrence(object->tag)) return m_request.include_old && find_old_component(object->tag);
    tag_t component = OCC_ask_part_occurrence(object->tag);
    // This tests the occurrence that was picked, before the climb to the component that contains
    // it.
    if (!m_request.allow_unloaded && !OCC_is_part_of_part_occ_loaded(component)) return false;
    const tag_t parent = ask_parent();
    // If A lies below the parent and B below A, a pick in B climbs once and yields A. A pick
    // outside the parent runs out of owners and ends with null.
    while (component && OCC_ask_parent_of_part_occ(component) != parent)
        component = OCC_ask_parent_of_part_occ(component);
    // Without a parent the loop would stop at a topmost occurrence, whose owner is null as well,
    // so parent is tested too.
    if (!component || !parent) return false;
    *object = SEL_make_selected_object(component);
    return true;
}

// Rebuilds the choice from the whole selection list. Picks that the request's filter refuses are
// not passed on, and choose then takes them out of the selection too.
void ComponentChooser::on_pick() {
    std::vector<tag_t> picked = SEL_ask_tags_in_list(&m_selection.selected), components;
    if (m_request.single && !picked.empty()) picked = {picked.back()};
    for (const tag_t object : picked) {
        const ASSY_old_component_s* old = find_old_component(object);
        if (m_request.accepts(old ? old->part : OCC_ask_prototype_of_occ(object)))
            components.push_back(old ? object : OCC_ask_instance_of_part_occ(object));
    }
    choose(std::move(components));
    show_choice();
}

void ComponentChooser::on_work_occurrence() {
    m_candidates = collect_candidates(m_request, OCC_unsuppressed);
    // The old choice belongs to the former parent and has to go before fill_list marks the rows.
    choose({});
    fill_list();
}

void tell_of_no_components() {
    if (CONTEXT_ask_root_part() == CONTEXT_ask_work_part())
        mtMessage("Information", {"The displayed part has no valid components for this operation"});
    else
        mtMessage("Information", {"The work part has no valid components for this operation",
                                  "Check that you have the correct work part"});
}

}  // namespace

// On entry *count may be MENU_one_component, which limits the choice to one, and *components may
// point to the component to start with. Both are read before they are reset. After MT_OK the
// caller gets an SM-allocated array; otherwise the results are 0 and null, and the array passed in
// is not freed here.
MENU_return_code_t MENU_select_components(char* cue, MENU_component_filter_t filter, bool include_old,
                                          bool allow_unloaded, bool child_traversal, int* count, tag_t** components) {
    const Request request{filter, include_old, allow_unloaded, *count == MENU_one_component,
                          child_traversal ? OCC_with_suppressed : OCC_unsuppressed};
    const tag_t first_choice = *components ? **components : NULL_TAG;
    *count = 0;
    *components = nullptr;
    Candidates candidates = collect_candidates(request, request.traversal);
    if (candidates.empty() && (!include_old || ask_old_components().empty())) {
        tell_of_no_components();
        return MENU_CANCEL;
    }
    ComponentChooser chooser(request, std::move(candidates), first_choice);
    const int response = chooser.run(cue);
    if (response == MT_OK) {
        *count = static_cast<int>(chooser.ask_chosen().size());
        *components = SM_alloc_array<tag_t>(*count);
        std::ranges::copy(chooser.ask_chosen(), *components);
    }
    return to_return_code(response);
}
