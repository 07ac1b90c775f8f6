// The link browser, and the dialog by which it edits a link.
#include "qdutilsint/links/link_browser.h"

#include <algorithm>
#include <map>
#include <set>

#include "application/command.h"
#include "application/console/object_names.h"
#include "application/measure/measure_name.h"
#include "application/part_files/overtaken.h"
#include "application/start.h"
#include "corebase/error.h"
#include "featurecore/references.h"
#include "modelaid/neighbours.h"
#include "modelstore/solid_pieces.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "qdutilsint/links/ui_plexa_utils.h"
#include "qdutilsint/mapping/ui_plexa_display.h"
#include "qdutilsint/product_interface/prod_int_geometry.h"
#include "shapeops/extract_utils.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/sel_refusal.h"

namespace {

// ---- Who counts from the copy ----
std::string name_if_it_counts(const PART_member* user) {  // a group, for instance, only holds what it refers to
    const auto* helper = dynamic_cast<const CM_helper*>(user);
    if (const FEATURE_RECORD* feature = helper ? helper->GetFeature() : nullptr) return name_with_part(feature->tag());
    if (const auto* measure = dynamic_cast<const SCALAR_so*>(user)) return name_measure(measure);
    const bool counts = dynamic_cast<const FEATURE_RECORD*>(user) || dynamic_cast<const QDS::RM_entity*>(user);
    return counts ? name_with_part(user->tag()) : "";
}
std::set<tag_t> with_edges(tag_t face) {  // and with what they have been divided into, or are pieces of
    std::set<tag_t> pieces{face};
    for (const QDS::RM_entity* piece : RM_ask_present(TAG_ask<QDS::RM_entity>(face))) pieces.insert(piece->tag());
    for (const tag_t edge : ES_ask_edges_of_face(face)) {
        pieces.insert(edge);
        if (const auto* whole = TAG_ask<QDS::RM_entity>(edge)->GetDivided()) pieces.insert(whole->tag());
    }
    return pieces;
}
struct CountedFrom {
    std::set<tag_t> faces;
    std::vector<std::string> users;
};
using Copies = std::map<tag_t, tag_t>;  // of which faces
// Who counts from them, also in links that go on from this one.
void add_users(const EXTRACT_link& link, const Copies& faces, CountedFrom& counted) {
    if (faces.empty()) return;
    for (const auto& [copy, face] : faces)
        for (const tag_t piece : with_edges(copy))
            for (const PART_member* user : CM_ask_users(TAG_ask<PART_member>(piece)))
                if (const std::string name = name_if_it_counts(user); !name.empty()) {
                    counted.faces.insert(face);
                    if (!std::ranges::count(counted.users, name)) counted.users.push_back(name);
                }
    for (const tag_t output : link.GetOutputs())
        for (const EXTRACT_link* next : EXTRACT_ask_links_of_source(output)) {
            Copies copies;
            for (const auto& [source, copy] : next->GetPairs())
                if (const auto found = faces.find(source); found != faces.end()) copies[copy] = found->second;
            add_users(*next, copies, counted);
        }
}

// Faces, and rims in linked faces, are found again by where they lie, and one may have been taken for another. A source
// without features doesn't say where it begins, so that X and Y still count from where the former one did.
void tell_what_to_check(const EXTRACT_link& link, const EXTRACT_renewal_s& renewal) {
    constexpr double noise = 1e-3;
    const bool is_body = link.GetGiven()->body != nullptr;
    const bool lies_elsewhere =
        (!is_body || link.GetGiven()->first_start) && (renewal.turns || length(renewal.way) > noise);
    Copies faces;
    for (const QDS::RM_entity* face : RM_ask_referred_of_feature(link.tag()))
        if (lies_elsewhere || renewal.unsure.contains(face->GetId())) faces[face->tag()] = face->tag();
    CountedFrom counted;
    add_users(link, faces, counted);
    if (counted.users.empty()) return;
    std::string what = list_names({counted.faces.begin(), counted.faces.end()}) +
                       (counted.faces.size() == 1 ? " may be another one" : " may be other ones");
    if (lies_elsewhere) what = link.GetUserObjectName() + " lies elsewhere";
    if (renewal.turns) what = link.GetUserObjectName() + (is_body ? " may lie turned or mirrored" : " lies turned");
    UI_print(what + " in this source: check " + UI_list(counted.users) + ".");
}

class LinkEditor {
public:
    explicit LinkEditor(EXTRACT_link* link) : m_link(link) {
        m_sources.mask |= GIT_GCB_CLASS_LIKE_SELECTION;
        m_sources.scope = SEL_SCOPE_ANY_PART;
        m_sources.filter_procedure = [this](SEL_selected_object_s* object, QDUI_selection_s* selection) {
            return admit(object, selection);
        };
    }
    ~LinkEditor() {
        SEL_free_list(&m_sources.selected);
        if (m_sides.new_layout) UI_PLEXA__restore_layout(&m_sides);
    }

    int run() {  // OK without a change counts as Cancel, and so leaves nothing to undo
        const MT_items items{
            {MT_LABEL, m_link->GetUserObjectName() + ": " + m_link->GetStatusText()},
            {MT_SELECTION, "", &m_sources},
            {MT_TOGGLE, "At Timestamp", &m_at_timestamp},
            {MT_TOGGLE, "Frozen", &m_frozen},
            {MT_TOGGLE, "Side by Side", &m_side_by_side, MT_on(MT_CHANGED, [this](auto*, auto*) { show_sides(); }),
             MT_enabled_if([this] { return m_sides.right_occurrence != NULL_TAG; })},
            {MT_OK_CB, [this](auto*, auto*) { return apply(); }}};
        const int response =
            mtDialogExtended("Select other geometry to follow, or none to keep the source", "Edit Link", items);
        return m_changed ? response : MT_CANCEL;
    }

private:
    // A sketch is picked by any of its curves, which are judged in its place.
    bool admit(SEL_selected_object_s* object, QDUI_selection_s* selection) const {
        const tag_t picked = object->tag, sketch = ES_find_sketch_of_member_no_adj(object->tag);
        if (sketch && m_link->GetKind() == EXTRACT_kind::sketch) object->tag = PX_ask_beside(object->tag, sketch);
        if (EXTRACT_ask_kind_for(object->tag) != m_link->GetKind())
            return SEL_refuse("it is of another kind than what was linked");
        if (PART_ask_part_of_object(OCC_ask_original(object->tag)) == m_link->GetPart()->tag())
            return SEL_refuse("it is in the part that the link is in");
        bool accept = true;  // what its part doesn't offer is told at OK
        UI_PLEXA_implement_filter(UI_PLEXA_INFERRED, nullptr, selection, nullptr, NULL_TAG, picked, true, &accept);
        return accept;
    }

    void show_sides() {  // the link, and the component that holds its source
        if (m_side_by_side)
            UI_PLEXA__create_layout(&m_sides);
        else
            UI_PLEXA__restore_layout(&m_sides);
    }
    UI_split_screen_layout_data_s ask_sides() const {
        const tag_t work = CONTEXT_ask_work_occ();
        const tag_t source = m_link->GetXform() ? m_link->GetXform()->AskSourceComponent(work) : NULL_TAG;
        return {.left_object = m_link->tag(),
                .right_object = OCC_ask_part_of_part_occ_tol(source),
                .left_occurrence = work,
                .right_occurrence = work && OCC_ask_part_of_part_occ_tol(source) ? source : NULL_TAG};
    }

    int redefine(const std::vector<tag_t>& sources) {
        if (sources.empty() && m_at_timestamp == m_link->IsAtTimestamp()) return 0;
        EXTRACT_request_s request = m_link->GetRequest();
        request.at_timestamp = m_at_timestamp;
        if (!sources.empty()) {
            request.sources = sources;
            request.associative = true;
            request.xform = nullptr;
        }
        EXTRACT_renewal_s renewal;
        const int error = m_link->Redefine(request, &renewal);
        m_changed = !error;
        if (m_changed && !sources.empty()) tell_what_to_check(*m_link, renewal);
        return error;
    }

    bool apply() {
        const std::vector<tag_t> sources = SEL_ask_tags_in_list(&m_sources.selected);
        if (!PROD_INT_check_product_interface_rules_for_PLK(static_cast<int>(sources.size()), sources.data(),
                                                            m_link->GetPart()->tag(), false))
            return false;
        UNDO_change change("Edit Link", UNDO_hidden);
        if (const int error = redefine(sources)) {
            mtErrorDialog("Edit Link", {ERROR_decode(error)});
            return false;
        }
        if (m_link->IsAssociative() && m_frozen != m_link->IsFrozen()) {
            m_link->SetFrozen(m_frozen);
            m_changed = true;
        }
        change.keep();
        return true;
    }

    EXTRACT_link* const m_link;
    QDUI_selection_s m_sources;
    bool m_at_timestamp = m_link->IsAtTimestamp(), m_frozen = m_link->IsFrozen();
    bool m_changed = false, m_side_by_side = false;
    UI_split_screen_layout_data_s m_sides = ask_sides();
};

int edit_link(const UIFW_start_s& start) {  // its caller updates the model
    auto* link = dynamic_cast<EXTRACT_link*>(start.feature);
    return link ? LinkEditor(link).run() : MT_CANCEL;
}

const SessionStep step{
    {.name = "link browser", .start = [] { UIFW_register_command(UI_PLEXA_edit_link_command, edit_link); }}};

void browse_links() {
    tell_of_overtaken_parts();
    UI_PLEXA_create_part_browser_dialog();
}

const Command command{{.name = "Link Browser",
                       .menu = "Assemblies",
                       .help = "Shows which parts feed which and how their links stand; breaks and repairs links.",
                       .obstacle = needs_work_part,
                       .run = browse_links}};

}  // namespace
