// The Objects view: what an object is linked from stands above it, what is linked to it below.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/stub.h"
#include "src/links/browser.h"
#include "widgetry/dialogs/notice.h"

using namespace QDS;

// Builds the graph around the focus object as two trees, one of its sources and one of its
// dependents, and lays both out in a single list. The sources are expanded first, so that a circle
// running through both halves is found while the dependents grow. Rows follow in the same order:
// the source tree is written from its far ends down to the focus, whose row the dependents then
// continue from. state->nodes points into the trees and gives each row its number, so rows, nodes
// and trees are cleared together.
static const char source[] = "ui_plexa";

// ---- Circles ----
static bool are_same(const LovGraphNode& one, const LovGraphNode& other) {
    // Two nodes without a feature do not count as the same, or plain objects would form circles.
    return one.feature() && one.feature() == other.feature();
}

static bool visit(LovGraphNode& visited, const LovGraphNode& node, bool mark, bool compare) {
    // A node already in a circle answers true whatever `compare` says, which stops the search
    // there.
    if (visited.in_cycle) return true;
    visited.in_cycle = mark;
    return compare && are_same(visited, node);
}

static bool search(LovGraphNode& tree, const LovGraphNode& node, bool mark) {
    // The root has no parent and so is not compared: it stands for the focus, which both halves
    // share.
    return visit(tree, node, mark, tree.parent) ||
           std::ranges::any_of(tree.children, [&](const auto& child) { return search(*child, node, mark); });
}

// Among the ancestors, then in the other half of the graph. With `mark`, the nodes on the way count as a circle.
static bool ui_plexa_find_cycle(LinkBrowser* state, const LovGraphNode& node, LovGraphNode* ancestor, bool mark) {
    for (; ancestor; ancestor = ancestor->parent)
        if (visit(*ancestor, node, mark, true)) return true;
    // Null while the sources are being expanded, as the dependent tree does not exist yet; then
    // the ancestors alone decide.
    LovGraphNode* other = (node.is_source ? state->dependent_root : state->source_root).get();
    return other && search(*other, node, mark);
}

static void ui_plexa_report_circular_dependency(const InfoRelation& link) {
    MT_notice(MT_warning_notice, nat110("Circular Dependency"),
              {UString::format(nat110("There is a circular dependency starting and ending at %s %s."),
                               ui_plexa_or_nothing(link.part.GetNameToDisplay()), ui_plexa_link_text(link))
                   .to_locale()});
}

static void mark_cycle(LinkBrowser* state, LovGraphNode& node, const InfoRelation& link) {
    // The first search just asked whether there is a circle. This second one repeats the walk to
    // mark the nodes along it.
    node.in_cycle = true;
    ui_plexa_find_cycle(state, node, node.parent, true);
    ui_plexa_report_circular_dependency(link);
}

// ---- The graph ----
static bool is_left_out(const InfoRelation& link) { return FEATUTILS_PLEXA_is_a_cullable_link(link, false, false); }

// Children are held by pointer, so the returned reference, the parent links and state->nodes stay
// valid when the vector grows.
static LovGraphNode& add_child(LovGraphNode& parent, LovGraphNode child) {
    child.parent = &parent;
    child.is_source = parent.is_source;
    return *parent.children.emplace_back(std::make_unique<LovGraphNode>(std::move(child)));
}

static void ui_plexa_expand_sources(LinkBrowser* state, LovGraphNode& node) {
    // A cullable link still has its row here but no sources above it; among the dependents such a
    // link gets no row at all.
    if (!node.relation || is_left_out(*node.relation)) return;
    // If A comes from B and B from A, the second A matches the first: all three nodes are marked,
    // the user is told, and the second A stays without children, which ends the recursion.
    if (ui_plexa_find_cycle(state, node, node.parent, false)) return mark_cycle(state, node, *node.relation);
    for (const InfoRelationSet& set : QueryRelations::GetOriginators(*node.relation)) {
        if (set.part.spec.empty()) continue;
        LovGraphNode& child = add_child(node, {.set = set, .object = set.object});
        // A source that no feature produced has no relation, and the recursion ends there.
        if (const tag_t feature = FEATUTILS_PLEXA_get_feature_from_object(set.object, false))
            child.relation = InfoUtils::AllocateRelation(feature);
        ui_plexa_expand_sources(state, child);
        // Height is the longest way down to a leaf, with leaves at 0. highest_first orders the
        // rows by it.
        node.height = std::max(node.height, child.height + 1);
    }
}

static void ui_plexa_expand_dependents(LinkBrowser* state, LovGraphNode& node) {
    if (!node.relation) return;
    for (const InfoRelation& link : QueryRelations::GetReferences(node.object)) {
        if (link.part.spec.empty() || is_left_out(link)) continue;
        // References are asked of an object, so the child carries the body that the linking
        // feature made, and the next level starts from it.
        const tag_t body = FEATUTILS_PLEXA_get_body_from_feature(link.object);
        LovGraphNode& child = add_child(node, {link, InfoRelationSet::InSession(body), body});
        // The child that closes a circle keeps its row but is not expanded; without this the
        // recursion would not end.
        if (ui_plexa_find_cycle(state, child, node.parent, false))
            mark_cycle(state, node, link);
        else
            ui_plexa_expand_dependents(state, child);
        node.height = std::max(node.height, child.height + 1);
    }
}

// ---- Rows ----
static std::string icon_of(const LovGraphNode& node) {
    // Only the end of a circle gets this icon. Marked nodes with children keep their usual one.
    if (node.in_cycle && node.children.empty()) return "cycle_solutions";
    return node.relation ? ui_plexa_link_icon(*node.relation) : FEATUTILS_PLEXA_get_link_icon(node.object);
}

static std::string object_name_of(const LovGraphNode& node) {
    if (!node.relation || !node.relation->IsLink()) return node.set->name;
    if (node.relation->IsExpression()) return node.relation->GetFormula();
    const std::string user_name = node.relation->GetUserName();
    // An entity "Body" with the user name "Rib" reads Body "Rib".
    return node.relation->GetPartEntityName() + (user_name.empty() ? "" : " \"" + user_name + "\"");
}

static std::string product_interfaces_of(const LovGraphNode& node) {
    if (!node.object || TAG_ask<PART_stub>(node.object)) return ui_plexa_nothing;
    return nat110(InfoUtils::GetProductInterfaceName(node.object).empty() ? "No" : "Yes");
}

static void ui_plexa_add_object_row(LinkBrowser* state, LovGraphNode& node) {
    state->nodes.push_back(&node);
    // The number is taken after the push, so the first row is 1 and a row's node is nodes[row -
    // 1].
    node.row = static_cast<int>(state->nodes.size());
    const InfoRelation link = node.relation.value_or(InfoRelation());
    const Assy::Plexa::InfoAttributeSet& info = node.info();
    const int colour = node.is_source ? ui_plexa_source_colour : ui_plexa_dependent_colour;
    TL_item_s* item = ui_plexa_add_row(
        state->link_list,
        {node.row,
         node.parent_row,
         {info.part.GetNameToDisplay(), info.part.GetLoadStatusString(), ui_plexa_or_nothing(object_name_of(node)),
          product_interfaces_of(node), link.IsLink() ? link.GetRelationStatus() : "",
          link.IsLink() ? link.GetLinkType() : "", ui_plexa_timestamp_text(link, "##206No"),
          link.GetContextAssemblyAndArrangementNames(), info.GetLastModifiedBy(), info.GetModifiedDate()},
         icon_of(node),
         node.parent ? colour : ui_plexa_focus_colour});
    // The root is the focus, shown in bold and in its own colour. Just the source root comes
    // through here, as the dependent root borrows its row.
    if (!node.parent) state->link_list->GetTree()->SetItemState(item, TL_bold, TL_bold);
}

static std::vector<LovGraphNode*> highest_first(const LovGraphNode& node) {
    std::vector<LovGraphNode*> children;
    for (const auto& child : node.children) children.push_back(child.get());
    const auto highest = std::ranges::max_element(children, {}, &LovGraphNode::height);
    // Brings the highest child to the front and keeps the others in order: heights 1, 3, 2 become
    // 3, 1, 2. Without children there is nothing to rotate, and highest + 1 would run past the
    // end.
    if (highest != children.end()) std::rotate(children.begin(), highest, highest + 1);
    return children;
}

// A row has one parent, so a node stands under the last of its sources, and those beside each other.
static void ui_plexa_place_source_rows(LinkBrowser* state, LovGraphNode& node) {
    // Say F comes from A and B, and A from X. A is higher and goes first: X gets row 1 and A row 2
    // under it. B takes over A's parent and becomes row 3 beside it, and F, as row 4, stands under
    // B, the last one placed.
    const std::vector<LovGraphNode*> children = highest_first(node);
    for (LovGraphNode* child : children) {
        child->parent_row = children.front()->parent_row;
        ui_plexa_place_source_rows(state, *child);
        node.parent_row = child->row;
    }
    // Written after its sources, because its parent row has to be in the list already.
    ui_plexa_add_object_row(state, node);
}

static void ui_plexa_place_dependent_rows(LinkBrowser* state, const LovGraphNode& node) {
    for (LovGraphNode* child : highest_first(node)) {
        // Here a node's row exists before those of its children, so the number can be passed
        // straight down.
        child->parent_row = node.row;
        ui_plexa_add_object_row(state, *child);
        ui_plexa_place_dependent_rows(state, *child);
    }
}

// ---- The view ----
static void ui_plexa_clear_object_rows(LinkBrowser* state) {
    state->link_list->DeleteAllRows();
    // Goes before the trees, whose nodes these pointers refer to.
    state->nodes.clear();
    state->source_root.reset();
    state->dependent_root.reset();
    ui_plexa_selection_changed(state);
}

// False when there is nothing to show.
static bool complete(LinkBrowserFocus& focus) {
    if (!focus.object && focus.relation) focus.object = focus.relation->object;
    focus.object = OM_ask_object_tag(PART_resolve(TAG_ask_pointer_of_tag(focus.object)));
    // An object that cannot be resolved takes its relation with it. An object without a relation
    // gets that of its feature, if there is one.
    if (!focus.object) focus.relation.reset();
    const tag_t feature = focus.relation ? NULL_TAG : FEATUTILS_PLEXA_get_feature_from_object(focus.object, true);
    if (feature) focus.relation = InfoUtils::AllocateRelation(feature);
    return focus.object;
}

void ui_plexa_build_object_view(LinkBrowser* state, bool highlight) try {
    ui_plexa_clear_object_rows(state);
    LinkBrowserFocus& focus = state->focus;
    // The view then stays empty, as it has just been cleared.
    if (!complete(focus)) return;
    const tag_t feature = focus.relation ? focus.relation->object : NULL_TAG;
    const tag_t body = feature ? FEATUTILS_PLEXA_get_body_from_feature(feature) : focus.object;
    const auto make_root = [&](tag_t object, bool is_source) {
        return std::make_unique<LovGraphNode>(
            LovGraphNode{focus.relation, InfoRelationSet::InSession(object), object, is_source});
    };
    // When the focus is the link feature itself, its body stands in for it; otherwise the focus
    // object stays the root, even where the dependents start from the body.
    state->source_root = make_root(focus.object == feature ? body : focus.object, true);
    ui_plexa_expand_sources(state, *state->source_root);
    state->dependent_root = make_root(body, false);
    ui_plexa_expand_dependents(state, *state->dependent_root);

    ui_plexa_place_source_rows(state, *state->source_root);
    state->dependent_root->row = state->source_root->row;  // the two share one
    ui_plexa_place_dependent_rows(state, *state->dependent_root);
    state->link_list->SelectRows({state->source_root->row});
    ui_plexa_selection_changed(state);
    // Callers choose: the view asks for no highlight when it comes up, but does after links were
    // broken or accepted.
    if (highlight) ui_plexa_highlight_object(state, focus.object);
} catch (...) { ERROR_rethrow_severe(source); }
