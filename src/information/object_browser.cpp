/*
 * Shows in a dialog which edges, curves, faces and bodies a feature has given to others, or which
 * ones it stands on, and lets the user highlight them and list their information. The browser
 * holds the chosen kind and side, and from these computes its entries, each an object with its
 * text. A change of either choice rebuilds the entries and the list together, since a row of the
 * list is an index into the entries. Selecting rows fills the selection, which highlighting, the
 * buttons and the information listing all work from. Parents are gathered once for each rebuild
 * and then sorted by kind.
 */
#include "qdutilsint/information/object_browser.h"

#include "corebase/l10n.h"
#include "featurecore/delete_cm.h"
#include "featureops/position.h"
#include "featureops/type_rules.h"
#include "modelaid/solid_facts.h"
#include "modelstore/collector.h"
#include "modelstore/part_file.h"
#include "modelstore/solid_kinds.h"
#include "planecurve/sket.h"
#include "qdutilsint/information/dependency_graph.h"
#include "qdutilsint/information/object_listing.h"
#include "src/information/feature_outputs.h"
#include "toolshelf/object_info.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_list.h"

using namespace QDS;

namespace {

// The dialog's menu and radio box store their choice in values of these two types, so the order
// here has to match the rows given in run.
enum class Kind { all, edges, curves, faces, bodies };
enum class Side { children, parents };

// ---- What the feature stands on ----
void add_parent(tag_t parent, OM::Set* parents) {
    if (const auto* feature = TAG_ask<FEATURE_RECORD>(parent)) {
        const tag_t datum = MODL_map_object_to_dual_object(parent);
        if (datum)
            parents->insert(datum);
        else if (MODL_ask_rules(feature).serves == MODL_as_sketch)  // which is known by its curves
            for (const RM_entity* curve : RM_ask_entities_of_feature(parent)) parents->insert(curve->tag());
    } else if (TAG_ask<SC_collector>(parent)) {
        parents->add(SC_ask_members(parent));
    } else if (TAG_ask<CM_named_reference>(parent) || RM_is_valid_displayable_entity(parent)) {
        parents->insert(parent);
    }
}

// A boolean's tools: the features whose bodies it uses up. Of such a body nothing else is left.
std::vector<FEATURE_RECORD*> ask_tools(const FEATURE_RECORD* feature) {
    std::vector<FEATURE_RECORD*> tools = feature->GetParents();
    std::erase_if(tools, [feature](const FEATURE_RECORD* parent) {
        // A parent is a tool if this feature is among the records that refer to it in the role
        // "tools". Other parents, such as the target of the boolean, are erased from this local
        // list.
        return !std::ranges::count(OM_ask_referrers<FEATURE_RECORD>(parent, "tools"), feature);
    });
    return tools;
}

// Gathers parents from four sources: selections, the references of a builder, the objects that
// positioning dimensions run between, and the bodies of boolean tools. They go into a set, so an
// object that is found by two ways is listed once.
OM::Set ask_parents(const FEATURE_RECORD* feature) {
    OM::Set parents;
    for (const CMCP_parent_select_c& selected : FREC_ask_parent_selections(feature))
        if (selected.reference != selected.parent) add_parent(selected.parent, &parents);
    if (const auto* builder = dynamic_cast<const MODL_feature*>(feature))
        for (const auto& [role, object] : builder->GetReferences()) add_parent(OM_ask_object_tag(object), &parents);
    for (const RPO_dimension* dimension : RPO_ask_dimensions(feature))
        for (const RM_entity* piece : {dimension->GetTarget(), dimension->GetReference()})
            add_parent(OM_ask_object_tag(piece), &parents);
    for (const FEATURE_RECORD* tool : ask_tools(feature)) parents.insert(FREC_ask_body_eid(tool));
    return parents;
}

// ---- The dialog ----
class Browser {
public:
    // The entries have to exist before run, which hands their texts to the list when it builds the
    // dialog. The choices they depend on already have their defaults when the body of the
    // constructor runs.
    explicit Browser(FEATURE_RECORD* feature) : m_feature(feature) { compute_entries(); }
    // Without this, what was selected last would stay highlighted after the dialog has closed.
    ~Browser() { highlight_selected(false); }
    Browser(const Browser&) = delete;

    int run() {
        // The callbacks hold this object, and the items hold the addresses of its members. That is
        // sound because the dialog is over before run returns.
        const auto reload = MT_on(MT_CHANGED, [this](DLG_cb_data_s* dialog, auto*) { load_list(dialog); });
        const auto select = [this](DLG_cb_data_s* dialog, auto*) { take_selected(dialog); };
        // Double click, the button and OK all do the same, so OK displays the information too.
        const auto display = [this](auto*, auto*) { display_information(); };
        const MT_items items{
            {MT_LABEL, write("Feature: %s", FREC_ask_owner_feature_name_with_mark(m_feature))},
            {MT_SEPARATOR},
            {MT_OPTION_MENU, "List References", &m_kind, MT_rows{"All", "Edges", "Curves", "Faces", "Bodies"}, reload},
            {MT_SEPARATOR},
            {MT_RADIO_BOX, "Object Dependency", &m_side, MT_rows{"Children", "Parent(s)"}, reload},
            {MT_MULTIPLE_LIST, "", &m_row, ask_texts(), MT_on(MT_CHANGED, select), MT_on(MT_DOUBLE_CLICK, display)},
            {MT_BUTTON, "Display Information", MT_enabled_if([this] { return !m_selected.empty(); }),
             MT_on(MT_ACTIVATED, display)},
            {MT_OK_CB, display},
            {MT_BACK_CB, [](auto*, auto*) {}},
            {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 1, 1)}};
        MT_attributes_s attributes;
        MT_init_attributes(&attributes, 5457);
        const int response = mtDialogExtended(nat110("Select objects to browse"), nat110("Object Dependency Browser"),
                                              items, attributes);
        // Back gives 0 and any other way out of the dialog gives 1.
        return response == MT_BACK ? 0 : 1;
    }

private:
    struct Entry {
        tag_t object;
        std::string text;
    };

    // ---- The list ----
    void load_list(DLG_cb_data_s* dialog) {
        // Stores the new choice and compares it with the one the list was last built for. Choosing
        // the same row again thus leaves the list and the selection alone.
        if (std::pair now(m_kind, m_side); std::exchange(m_listed, now) == now) return;
        // The address of m_row is what the list is found by in the dialog, here as well as in
        // take_selected.
        const int list = MT_find_item(dialog, &m_row);
        mtDeleteAllListItems(dialog, list);
        // Has to come between emptying the list and computing the new entries. With no rows left
        // it clears the selection and its highlighting and turns OK off; later, the old selection
        // would outlive the entries it came from.
        take_selected(dialog);
        compute_entries();
        mtInsertListItems(dialog, list, MT_LIST_END, ask_texts());
    }
    // Gives one text for each entry in the same order, on which the lookup by row in take_selected
    // relies.
    MT_rows ask_texts() const {
        MT_rows texts;
        for (const Entry& entry : m_entries) texts.push_back(entry.text);
        return texts;
    }

    void compute_entries() {
        m_entries.clear();
        using Add = void (Browser::*)();
        // Pairs each kind with its two methods, one for each side. The order here is also the
        // order of the list under All: edges, curves, faces, bodies.
        static constexpr std::tuple<Kind, Add, Add> kinds[] = {
            {Kind::edges, &Browser::add_child_edges, &Browser::add_parent_edges},
            {Kind::curves, &Browser::add_child_curves, &Browser::add_parent_curves},
            {Kind::faces, &Browser::add_child_faces, &Browser::add_parent_faces},
            {Kind::bodies, &Browser::add_child_bodies, &Browser::add_parent_bodies}};
        // Computed once for all the kinds, as each parent method picks its own objects out of the
        // same set. For children the set is emptied.
        m_parents = m_side == Side::parents ? ask_parents(m_feature) : OM::Set();
        for (const auto& [kind, add_children, add_parents] : kinds)
            if (m_kind == Kind::all || m_kind == kind)
                (this->*(m_side == Side::parents ? add_parents : add_children))();
    }

    // ---- Texts ----
    template <class... Arguments> static std::string write(const char* format, const Arguments&... arguments) {
        return UString::format(nat110(format), arguments...).to_locale();
    }
    void add(tag_t object, const std::string& kind, const std::string& more = "") {
        // The addition is joined on after formatting, so a percent sign in a file name or feature
        // name does no harm.
        m_entries.push_back({object, write("%s - %U", kind, MODL_ui_info_object_label(object)) + more});
    }
    // Where the object is in another part than the feature, that and what the object is there.
    std::string write_other_part(tag_t object, const char* format, const char* as) const {
        const tag_t part = PART_ask_part_of_object(object);
        if (part == PART_ask_part_of_object(m_feature->tag())) return "";
        // A part without a file name is shown by its display name.
        const std::string file = PART_ask_filename_of_part(part);
        return write(format, file.empty() ? PART_name_for_display(part) : file, nat110(as));
    }
    static std::string write_features(std::vector<FEATURE_RECORD*> features) {
        std::erase(features, nullptr);  // a sheet may end at its edge
        // Only neighbours are compared, so A, A becomes A but A, B, A stays as it is. Removing the
        // nulls first matters: A, null, A would otherwise name A twice.
        features.erase(std::ranges::unique(features).begin(), features.end());
        std::string names;
        for (const FEATURE_RECORD* feature : features)
            names += (names.empty() ? "" : ", ") + FREC_ask_owner_feature_name_with_mark(feature);
        return names.empty() ? "" : " - " + names;
    }

    // ---- What the feature has given to others ----
    void add_child_edges() {
        OM::Set edges;
        ODB__collect_referenced_edges(m_feature, false, &edges);
        for (const tag_t edge : edges) add(edge, nat110("##119Edge"));
    }
    void add_child_faces() {
        OM::Set faces;
        ODB__collect_referenced_faces(m_feature, false, &faces);
        for (const tag_t face : faces) add(face, nat110("Face"));
    }
    void add_child_curves() {
        OM::Set curves;
        ODB__collect_curve_outputs(m_feature, &curves);
        for (const tag_t curve : curves)
            add(curve, OM_ask_user_class_name(curve), write_other_part(curve, " ::%s - %s", "linked object"));
    }
    void add_child_bodies() {
        OM::Set used;
        for (const CM_reference* body : ODB__ask_feature_bodies(m_feature, &used))
            add(body->tag(), nat110("Body"), write_body_of_other_part(body->tag()));
    }

    // ---- What it stands on ----
    void add_parent_edges() {
        // Takes edges of solids as well as references to edges, which needn't be solid edges
        // themselves. The faces below are picked in the same way.
        for (const CM_reference* edge : m_parents.all<CM_reference>())
            if (RM_is_solid(edge->tag(), RM_edge) || dynamic_cast<const EREF_reference*>(edge))
                add(edge->tag(), nat110("##120Edge"), write_features(EREF_ask_frecs_of_eref(edge)));
    }
    void add_parent_faces() {
        for (const CM_reference* face : m_parents.all<CM_reference>())
            if (RM_is_solid(face->tag(), RM_face) || dynamic_cast<const FREF_reference*>(face))
                add(face->tag(), nat110("Face"), write_features({FREF_ask_frec_of_fref(face)}));
    }
    void add_parent_curves() {
        for (const tag_t curve : m_parents) {
            const int type = RM_ask_entity_type(curve);
            // The set holds parents of all kinds. This leaves out what is no entity and whatever
            // belongs to a solid, which the other three methods deal with.
            if (type == RM_no_type || type == RM_solid) continue;
            const tag_t sketch = SKET_ask_sketch_of_member(curve);
            // A curve of a sketch is named after the sketch's feature, any other curve after its
            // own. Where there is no such feature, the null is dropped by write_features.
            FEATURE_RECORD* feature = frec_by_eid(sketch ? sketch : curve);
            add(curve, OM_ask_user_class_name(curve),
                write_features({feature}) + write_other_part(curve, " - %s::%s", "linked object"));
        }
    }
    void add_parent_bodies() {
        for (const tag_t body : m_parents)
            if (RM_is_solid(body, RM_body)) add(body, nat110("Body"), write_body_of_other_part(body));
        // A tool that has no body any more can't be in the set as a body. It is listed by its
        // feature's number instead, such as "Body - ID 12", and the entry holds the tag of the
        // feature, so that is what gets highlighted and displayed.
        for (const FEATURE_RECORD* tool : ask_tools(m_feature))
            if (!FREC_ask_body_eid(tool))
                m_entries.push_back({tool->tag(), write("%s - ID %i", nat110("Body"), tool->GetNumber())});
    }
    std::string write_body_of_other_part(tag_t body) const {
        // A body from another part is called promoted if it has something it was promoted from,
        // and linked otherwise.
        const bool is_promoted = !PX_ask_facts(body).promoted_from.empty();
        return write_other_part(body, " - %s::%s", is_promoted ? "promoted body" : "linked body");
    }

    // ---- What is selected in the list ----
    void take_selected(DLG_cb_data_s* dialog) {
        // The old selection has to lose its highlighting before it is cleared, as afterwards
        // nothing tells which objects had it.
        highlight_selected(false);
        m_selected.clear();
        for (const int row : mtQueryList(dialog, MT_find_item(dialog, &m_row)))
            m_selected.push_back(m_entries[row].object);
        highlight_selected(true);
        mtChangeNavButtonSensitivity(dialog, MT_OK_BUTTON, !m_selected.empty());
    }
    void highlight_selected(bool on) const {
        for (const tag_t object : m_selected) DSS_HILT_set_superhighlight(object, on);
    }
    void display_information() const {
        // The highlighting is taken off before the listing and isn't put back here. It returns
        // with the next change of the selection.
        highlight_selected(false);
        // A copy, because this method is const and the listing takes a pointer to tags that it
        // could write to.
        std::vector<tag_t> objects = m_selected;
        if (!objects.empty()) bui_Object_ListInfo_odb(objects.data(), static_cast<int>(objects.size()));
    }

    FEATURE_RECORD* const m_feature;
    Kind m_kind = Kind::all;
    Side m_side = Side::children;
    // Starts as the choice that the constructor computes the entries for. It must stay declared
    // after the two members it is made from, since members are initialized in the order of
    // declaration.
    std::pair<Kind, Side> m_listed{m_kind, m_side};
    int m_row = -1;  // the list's own value, which says too little
    OM::Set m_parents;
    std::vector<Entry> m_entries;
    std::vector<tag_t> m_selected;
};

}  // namespace

// The browser is a temporary that lives until run has returned, and its destructor then takes off
// the highlighting.
int ODB_create_dialog(FEATURE_RECORD* feature) { return Browser(feature).run(); }
