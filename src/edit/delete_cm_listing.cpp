/*
 * Composes the text that tells the user what a delete will remove, affect and break, and shows it
 * in the information window. DELETE_CM__compose_or_show does one or the other, depending on
 * whether the listing already has text. Composer writes straight into the listing: text grows
 * section by section, and listed becomes true with the first real entry, so that headings alone
 * don't count. The free functions above it supply names, reasons and order.
 */
#include "src/edit/delete_cm_listing.h"

#include "corebase/interfaces.h"
#include "corebase/internals.h"
#include "corebase/localize.h"
#include "corebase/sm.h"
#include "featurecore/references.h"
#include "modelstore/exp_table.h"
#include "modelstore/part_names.h"
#include "modelstore/solid.h"
#include "modelstore/udobj.h"
#include "modelstore/update.h"
#include "planecurve/sket.h"
#include "qdutilsint/internals/pass_throughs.h"
#include "sheetwork/sx.h"
#include "toolshelf/info_window.h"

using QDS::UString, QDS::OM::Set;

// A feature also counts as chosen when the feature that controls it was chosen.
bool DELETE_CM__is_chosen(const FEATURE_RECORD* feature, const Set& chosen) {
    return chosen.contains(feature->tag()) || chosen.contains(FREC_facts(feature).control);
}

Set DELETE_CM__as_set(const std::vector<FEATURE_RECORD*>& features) {
    Set set;
    for (const FEATURE_RECORD* feature : features) set.insert(feature->tag());
    return set;
}

namespace {

constexpr const char* rule = "----------------------------------------------------------------------";
constexpr const char* indent = "    ";

constexpr QDS::System::L10N::Localizer localize{DELETE_CM__source};

// ---- Names ----
bool is_entity(tag_t object) { return RM_ask_entity_type(object) != RM_no_type; }

std::string name_entity(tag_t entity) {
    const std::string name = OM_ask_user_name(entity);
    // An entity without a user name is shown by the name of its class.
    return name.empty() ? OM_ask_class_name(TAG_ask_pointer_of_tag(entity)) : name;
}

std::string name_owner(tag_t owner) {
    // write_missing_parents relies on the empty text for a null owner to tell that a column has no
    // name.
    if (!owner) return "";
    if (const auto* feature = TAG_ask<FEATURE_RECORD>(owner)) return FREC_ask_displayed_name(feature);
    if (const auto* table = TAG_ask<QDS::Expression::ExpressionParameterTable>(owner))
        return table->DescribeExpReference().front();
    if (const auto* about = TAG_ask<QDS::UDOBJ>(owner)) return about->GetUserObjectName();
    // Reached only when the tag is no feature, expression table or user-defined object.
    return is_entity(owner) ? name_entity(owner) : nat110("Unknown Parent");
}

// A component loses only what its assembly gave to it.
std::string name_loser(tag_t user) {
    const std::string name = name_owner(user);
    return RM_ask_entity_type(user) == RM_component ? nat110("Object Display of ") + name : name;
}

std::string name_part_of(tag_t object) {
    return PART_name_for_display(PART_leaf_name, PART_ask_part_of_object(object));
}

std::string put_into_words(std::string reason) {
    // Only the first key of the table that occurs is replaced, and only once: in English, "target
    // bref" becomes "target Body". The order of the table therefore decides when a reason holds
    // several keys, as blend_def comes before edge.
    constexpr std::size_t longest = 256;
    constexpr std::pair<std::string_view, const char*> words[] = {{"eref", "Edge"},
                                                                  {"fref", "Face"},
                                                                  {"bref", "Body"},
                                                                  {"frec", "Feature"},
                                                                  {" parms_list", "Referenced Edge/Face"},
                                                                  {"gref", "String Object"},
                                                                  {"blend_def", "Blend"},
                                                                  {"edge", "Blend"},
                                                                  {"RPO", "Positioning"},
                                                                  {"entire_ref", " "},
                                                                  {"face_reference_list", "Referenced Faces"}};
    for (const auto& [key, word] : words)
        if (const std::size_t at = reason.find(key); at != reason.npos) {
            reason.replace(at, key.size(), nat110(word));
            break;
        }
    return std::string(STR_cut(reason, reason.size(), longest));
}

// ---- Order ----
// An edge is as old as the later of its features.
std::pair<const FEATURE_RECORD*, const FEATURE_RECORD*> later_first(const EREF_reference& edge) {
    const FEATURE_RECORD *first = edge.GetFeature(), *second = edge.GetOtherFeature();
    // Swaps if the first is missing or sorts before the second. If at least one feature exists,
    // the first of the pair is then not null. An edge with the same feature on both sides comes
    // back with two equal pointers.
    if (!first || (second && FREC_sort_frecs(first, second) < 0)) std::swap(first, second);
    return {first, second};
}

std::vector<FEATURE_RECORD*> in_feature_order(const Set& objects) {
    std::vector<FEATURE_RECORD*> features = objects.all<FEATURE_RECORD>();
    std::ranges::sort(features, FREC_earlier());
    return features;
}

// Points and the like come last.
std::vector<const PART_member*> features_first(const Set& objects) {
    const std::vector<FEATURE_RECORD*> features = in_feature_order(objects);
    // The features are already sorted here; the copy below adds the remaining members behind them
    // without sorting.
    std::vector<const PART_member*> members(features.begin(), features.end());
    std::ranges::copy_if(objects.all<PART_member>(), back_inserter(members),
                         [](const PART_member* member) { return !dynamic_cast<const FEATURE_RECORD*>(member); });
    return members;
}

// ---- Parents in other parts ----
enum { linked_face = 71, linked_edge = 72 };  // beside the entity types

const char* label_parent(int type) {
    constexpr std::pair<int, const char*> labels[] = {
        {RM_solid, "    Missing Parent Body : "},    {RM_feature, "    Missing Parent Feature : "},
        {linked_face, "    Missing Parent Face : "}, {linked_edge, "    Missing Parent Edge : "},
        {RM_point, "    Missing Parent Point : "},   {RM_line, "    Missing Parent Line : "},
        {RM_arc, "    Missing Parent Circle : "},    {RM_conic, "    Missing Parent Conic : "},
        {RM_spline, "    Missing Parent Spline : "}};
    for (const auto& [known, label] : labels)
        if (known == type) return nat110(label);
    return nat110("    Missing Parent Object : ");
}

// The type selects the label through label_parent, so it may differ from the real entity type: a
// feature whose body was copied is reported as a body.
std::pair<int, UString> describe_parent(tag_t parent, bool of_copied_body) {  // its type and its name
    if (const auto* feature = TAG_ask<FEATURE_RECORD>(parent))
        return {of_copied_body ? RM_solid : RM_feature, FREC_ask_displayed_name(feature)};
    if (const auto* reference = TAG_ask<CM_named_reference>(parent)) {
        const auto* edge = dynamic_cast<const EREF_reference*>(reference);
        const tag_t entity = reference->GetEntity();
        std::string makers = FREC_ask_displayed_name(reference->GetFeature());
        // An edge between two features names both. With no entity left, an edge made by Block(1)
        // and Blend(2) reads in English "Edge<Block(1), Blend(2)>".
        if (edge && edge->GetOtherFeature() != edge->GetFeature())
            makers += ", " + FREC_ask_displayed_name(edge->GetOtherFeature());
        return {edge ? linked_edge : linked_face,
                UString::format("%U<%U>", entity ? name_entity(entity) : nat110(edge ? "Edge" : "Face"), makers)};
    }
    const int type = RM_ask_entity_type(parent), subtype = RM_ask_entity_subtype(parent);
    // Faces and edges share the type of the body and differ only in the subtype, so they are told
    // apart here to get labels of their own.
    if (type == RM_solid && subtype != RM_body)
        return {subtype == RM_face ? linked_face : linked_edge, name_entity(parent)};
    // Without an entity type no label matches, so the parent gets the general label and a blank
    // name.
    return {type, is_entity(parent) ? name_entity(parent) : " "};
}

// ---- Sketches ----
std::vector<tag_t> ask_curves_with_constraints(tag_t curve) {
    // An ordinary curve answers with itself, or with nothing if it is deletable. A hidden
    // projected curve answers with all extracted curves of its sketch that aren't deletable.
    const SKET_curve_facts_s facts = SKET_ask_curve_facts(curve);
    if (!facts.hidden_projected) return facts.deletable ? std::vector<tag_t>() : std::vector{curve};
    std::vector<tag_t> curves;
    for (const std::vector<tag_t>& extracted : SKET_extracted_objects(facts.sketch))
        for (const tag_t one : extracted) {
            if (SKET_ask_curve_facts(one).deletable) continue;
            curves.push_back(one);
            // This does more than ask: the other curves are taken out of the log of entities to be
            // deleted. The curve itself stays in it.
            if (one != curve) UPDATE_unlog_entity_from_delete(one);
        }
    return curves;
}

std::vector<std::string> ask_deleted_constraints(tag_t curve) {  // behind the name of their sketch
    const std::vector<tag_t> curves = ask_curves_with_constraints(curve);
    // Without curves there is no text at all, not even the sketch name, and write_constraints
    // skips the empty answer.
    if (curves.empty()) return {};
    int count = 0;
    char** lines = nullptr;
    QDUTILSINT__sketch_ask_deleted_constraints(SKET_ask_curve_facts(curve).sketch, static_cast<int>(curves.size()),
                                               curves.data(), &count, &lines);
    // The texts are copied before the release. Each line and the array that holds them are
    // separate allocations, so both have to be freed.
    const std::vector<std::string> texts(lines, lines + count);
    std::for_each(lines, lines + count, SM_free);
    SM_free(lines);
    return texts;
}

// Works on the caller's listing by reference and keeps no text of its own. It is meant for one
// run, as m_makers remembers the owners found during it.
class Composer {
public:
    explicit Composer(DELETE_CM_listing_s* listing) : m(*listing) {}

    void compose() {
        // The banner is written even if no section follows. The text is then no longer empty,
        // which makes the next call of DELETE_CM__compose_or_show show it instead of composing
        // again.
        write(
            {"", rule, nat110("-----------------------Pre Delete Notification------------------------"), rule, "", ""});
        write_deleted_features();
        if (!m.affected.empty()) write_affected_features();
        write_associated_objects();
        if (!m.broken.empty()) write_broken_links();
        if (m.sketch_curves) write_constraints();
    }

private:
    using Owners = std::pair<tag_t, tag_t>;

    void write(std::initializer_list<std::string_view> lines) {
        for (const std::string_view line : lines) (m.text += line) += "\n";
    }
    // For real entries only. Headings go through write, because notify opens no dialog as long as
    // listed is false.
    void list(std::string_view line) {
        write({line});
        m.listed = true;
    }

    // ---- What goes ----
    Set ask_candidates() const {
        const tag_t part = m.features.empty() ? NULL_TAG : PART_ask_part_of_object(m.features[0]->tag());
        // If deletes propagate in the part, everything worked out as deleted is a candidate.
        // Otherwise the list is narrowed to the chosen features, the objects logged for deletion
        // and the features that go with those deleted.
        if (DELETE_CM_propagate_delete(part)) return m.deleted;
        Set candidates = DELETE_CM__as_set(m.features);
        candidates.add(UPDATE_ask_logged_event_objects(UPDATE_to_be_deleted));
        for (const FEATURE_RECORD* feature : m.deleted.all<FEATURE_RECORD>())
            if (FREC_goes_with(feature, m.deleted)) candidates.insert(feature->tag());
        return candidates;
    }

    void write_deleted_features() {
        if (m.features.empty() && m.deleted.all<FEATURE_RECORD>().empty()) return;
        // The title doubles as a flag: it is written before the first feature that passes the
        // filter and then set to null. If none passes, the heading doesn't appear.
        const char* title = m.after_edit ? "The requested operation may delete the following features:"
                                         : "The requested operation will delete the following features:";
        const Set chosen = DELETE_CM__as_set(m.features);
        for (const FEATURE_RECORD* feature : in_feature_order(ask_candidates())) {
            const FREC_facts_s& facts = FREC_facts(feature);
            if (facts.assembly_cut_member || !(facts.browseable || facts.master_cut) || facts.product_interface_object)
                continue;
            if (title) write({nat110(std::exchange(title, nullptr)), ""});
            const UString name = FREC_ask_displayed_name(feature);
            // A convertible feature that the user didn't choose may lose its parameters instead of
            // going, so it is marked. Chosen ones, and those controlled by a chosen one, are
            // listed without the mark.
            const bool may_stay =
                DELETE_CM_dumbify_feature() && facts.convertible && !DELETE_CM__is_chosen(feature, chosen);
            list(may_stay ? UString::format("%U %-24s", name, nat110("(Unparameterized/Deleted)")) : name);
        }
    }

    void write_associated_objects() {
        const auto lines = m.deleted.all<QDS::SX_breakline>();
        // The heading needs this test because the loop below would add no entry for an empty list,
        // which would leave the heading alone.
        if (!lines.empty()) write({"", nat110("Associated Objects")});
        const UString section = nat110("Break-Out Section");
        for (const QDS::SX_breakline* line : lines)
            list(line->GetView()
                     ? UString::format("%s (%s: %U)", section, nat110("Parent View"), OM_ask_user_name(line->GetView()))
                     : section);
    }

    // ---- What changes ----
    static tag_t ask_representative(tag_t feature) {
        using QDS::ModlFeature::IPartModuleUtils;
        auto* modules = QDS::System::GetInterface<IPartModuleUtils>(IPartModuleUtils::library);
        // Without the interface, or for a feature that isn't inside a module, the feature stands
        // for itself. The same holds if its representative isn't shown, since the user couldn't
        // find that name.
        if (!modules || !modules->IsInnerFeature(feature)) return feature;
        const tag_t representative = modules->AskRepresentative(feature);
        return modules->IsShown(representative) ? representative : feature;
    }

    void write_affected_features() {
        const UString title =
            m.after_edit
                ? localize("MayAffectFeatureTitle", "The requested operation may affect the following features:",
                           "Modeling: Delete may affect the following features")
                : localize("WillAffectFeatureTitle", "The requested operation will affect the following features:",
                           "Modeling: Delete will affect the following features");
        write({"", "", title, "", rule, nat110("Affected Feature"),
               UString::format("%s%-34s%-24s", indent, nat110("Affecting Reason"), nat110("Parent Features")), rule,
               ""});
        for (const PART_member* object : features_first(m.affected)) {
            const auto* feature = dynamic_cast<const FEATURE_RECORD*>(object);
            const tag_t owner = feature ? FREC_facts(feature).owner : NULL_TAG;
            // An owner that is affected too gets its own entry, so its parts are passed over. If
            // the owner isn't in the set, the entry bears its name.
            if (m.affected.contains(owner)) continue;
            list(name_owner(ask_representative(owner ? owner : object->tag())));
            // The parents are asked of the object itself, even when the line above names its owner
            // or representative.
            write_missing_parents(object);
        }
    }

    void write_missing_parents(const PART_member* object) {
        constexpr const char *format = "%sMissing - %-26s %-24U%U", *context = "Modeling:Missing parents";
        // Several selections can lead to the same reason and the same owners, for example two
        // edges between the same two features. The pair of both keeps such a line from being
        // repeated.
        std::set<std::pair<std::string, Owners>> written;
        for (const auto& [parent, text, reference] : FREC_ask_parent_selections(object)) {
            // Parents that stay aren't missing, so only those in deleted are reported.
            if (reference == parent || !m.deleted.contains(parent)) continue;
            const Owners owners = find_owners(parent, object);
            const std::string reason = put_into_words(text);
            // Two null owners mean that nobody could be named. The insertion comes second, so such
            // pairs aren't remembered.
            if (owners == Owners() || !written.emplace(reason, owners).second) continue;
            const std::string first = name_owner(owners.first), second = name_owner(owners.second);
            // If only the earlier feature of an edge is concerned, the first name is empty. The
            // second then moves into its column and the last field stays blank.
            write({first.empty()
                       ? UString::format(localize("ParentsTitle1", format, context), indent, reason, second, "")
                       : UString::format(localize("ParentsTitle2", format, context), indent, reason, first, second)});
        }
    }

    // Asked once of each: the feature that owns an expression is found only among all that use it.
    tag_t ask_maker(tag_t parent) {
        // A new entry starts with the parent as its own maker and keeps that value if no feature
        // is found. name_owner then falls back to the name of the entity.
        const auto [found, is_new] = m_makers.try_emplace(parent, parent);
        if (const FEATURE_RECORD* maker = is_new ? frec_by_eid(parent) : nullptr) found->second = maker->tag();
        return found->second;
    }

    Owners find_owners(tag_t parent, const PART_member* child) {
        // Features and occurrences are named themselves. The tests below go from references to
        // plain entities, and the second owner is used only for an edge between two features.
        if (TAG_ask<FEATURE_RECORD>(parent) || TAG_ask<PART_occurrence>(parent)) return {parent, NULL_TAG};
        if (const auto* face = TAG_ask<FREF_reference>(parent))
            return {OM_ask_object_tag(face->GetFeature()), NULL_TAG};
        if (const auto* edge = TAG_ask<EREF_reference>(parent)) {
            const auto if_concerned = [&](const FEATURE_RECORD* feature) {
                const tag_t tag = OM_ask_object_tag(feature);
                // An edge may have a feature that the delete doesn't touch. It becomes null here,
                // so it isn't blamed; if both do, the caller drops the line.
                return m.deleted.contains(tag) || m.affected.contains(tag) ? tag : NULL_TAG;
            };
            const auto [later, earlier] = later_first(*edge);
            return {if_concerned(later), earlier == later ? NULL_TAG : if_concerned(earlier)};
        }
        if (!is_entity(parent)) return {};
        // A whole body doesn't tell which feature is meant, so the parents of the child are
        // searched for one that holds a reference to it. The first such reference is resolved by
        // the same function.
        if (ES_solid_ask_body(parent) == parent) {
            const auto* feature = dynamic_cast<const FEATURE_RECORD*>(child);
            for (const FEATURE_RECORD* holder : feature ? feature->GetParents() : std::vector<FEATURE_RECORD*>())
                if (const tag_t reference = FREC_ask_cm_reference_of_eid(holder, parent);
                    reference && reference != parent)
                    return find_owners(reference, child);
            // No owner is given if the child isn't a feature or none of its parents refers to the
            // body. The line is then left out.
            return {};
        }
        return {ask_maker(parent), NULL_TAG};
    }

    // ---- What breaks ----
    void write_broken_links() {
        write({"", "", nat110("The requested operation will break the following links:"), "", rule,
               nat110("Broken Linked Feature"),
               UString::format("    %-34s%s", nat110("Broken Link Reason"), nat110("Parent Objects")), rule, ""});
        for (const auto& [user, parents] : m.broken) {
            const auto* feature = dynamic_cast<const FEATURE_RECORD*>(user);
            // Skipped together with its parents, so a listing with only such links has a heading
            // but no entry from this section.
            if (feature && FREC_facts(feature).product_interface_object) continue;
            list(UString::format("%U in <%s>", name_loser(user->tag()), name_part_of(user->tag())));
            for (const tag_t parent : parents) {
                // The user decides how its parents are described: if it copies a body, a parent
                // feature is labelled as a body.
                const auto [type, name] = describe_parent(parent, feature && FREC_facts(feature).copies_body);
                list(UString::format("%-38s%U in <%s>", label_parent(type), name, name_part_of(parent)));
            }
            write({""});
        }
    }

    void write_constraints() {
        // Ordered by sketch name, so that all curves of one sketch stand together and its heading
        // is written once. A multimap is needed because each curve brings its own list.
        std::multimap<std::string, std::vector<std::string>> by_sketch;
        for (const tag_t curve : *m.sketch_curves)
            if (const auto lines = ask_deleted_constraints(curve); !lines.empty())
                by_sketch.emplace(lines[0], std::vector(lines.begin() + 1, lines.end()));
        if (by_sketch.empty()) return;

        write({"", "", nat110("The requested operation will delete constraints in the following sketches:")});
        // Hidden projected curves of one sketch answer with the same constraints, because each
        // brings in all extracted curves. The sets reduce the repeated lines to one.
        std::set<std::string> sketches, constraints;  // that are written
        for (const auto& [sketch, lines] : by_sketch) {
            if (sketches.insert(sketch).second) write({"", sketch + " -", ""});
            for (const std::string& line : lines)
                if (constraints.insert(line).second) list(indent + line);
        }
    }

    DELETE_CM_listing_s& m;
    // From a parent entity to the feature that made it, or to the entity itself if there is none.
    std::map<tag_t, tag_t> m_makers;
};

}  // namespace

void DELETE_CM__compose_or_show(DELETE_CM_listing_s* listing) {
    using QDS::Gateway::InfoWindow;
    constexpr int from_the_top = 2560;
    // The caller must pass the same listing again to have it shown; a copy made before the first
    // call has no text and is composed anew.
    if (listing->text.empty()) return Composer(listing).compose();
    InfoWindow::Open(true, true);
    InfoWindow::GetDocument()->AddText(listing->text.to_locale());
    InfoWindow::Flush(from_the_top);
}
