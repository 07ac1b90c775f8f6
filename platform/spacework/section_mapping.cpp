/*
 * Remembers how a section's curves were before it is redefined, and afterwards moves the objects
 * that stood on replaced curves over to their successors. The memory is an object that refers to
 * the section and holds a copy of its curves; which curves are lost or gained follows from
 * comparing it with the present members. So SC_prepare_mapping_data has to run before the change,
 * and classifying, proposing and replacing after it. Reversing a loop and the session's facts
 * about sections are handled here too.
 */
#include "spacework/section_mapping.h"

#include "corebase/facts.h"
#include "numerix/to_zelt.h"
#include "spacework/section.h"
#include "spacework/so_update.h"
#include "zelt/snaps.h"

using namespace QDS;

namespace {
// The memory of one section. It is found through its reference to the section, and it owns the
// copies, which are deleted with it.
class MappingData final : public OM::TaggedObject {
public:
    OM::Ref<Object> section{1, "mapped_section"};
    OM::Array<std::vector<tag_t>> inputs{2, "inputs"};
    OM::Array<std::pair<tag_t, tag_t>> copies{3, "copies"};  // behind each curve
    OM::Array<SI::OldLoopDirectionData> loops{4, "loops"};

private:
    // Does not ask which reference was lost: without its section the memory has no use.
    void on_reference_deleted(Object*, OM::AttributeId, Object*, int*) override { OM_delete_object(this); }
    void cascade_destroy() override {
        for (const auto& [curve, copy] : copies.get()) OM_delete_object(TAG_ask_pointer_of_tag(copy));
    }
};
}  // namespace

static const OM::Class<MappingData, OM::TaggedObject> data_class{"QDS::SI::MappingData", "QDS::SI", 1};
static const OM::Class<SI::ICSSeed, OM::TaggedObject> seed_class{"QDS::SI::ICSSeed", "QDS::SI", 2};
static const OM::Class<SI::TagObjectPair, OM::TaggedObject> pair_class{"QDS::SI::TagObjectPair", "QDS::SI", 3};
static const OM::Class<SI::ICSInferredCurves, OM::TaggedObject> inferred_class{"QDS::SI::ICSInferredCurves", "QDS::SI",
                                                                               4};

static MappingData* find_data(tag_t section) {
    // Searches backwards from the section by the name of the attribute, which must stay the same
    // as in MappingData. Taking the first is enough, since SC_prepare_mapping_data removes the
    // former memory before it makes another.
    const auto found = OM_ask_referrers<MappingData>(TAG_ask_pointer_of_tag(section), "mapped_section");
    return found.empty() ? nullptr : found.front();
}
static std::vector<tag_t> ask_members(tag_t section) {
    const auto parms = SO_ask_parms<SC_section_parms>(section);
    std::vector<tag_t> members = parms ? parms->members() : std::vector<tag_t>();
    // With the nulls gone, an index into this list is no longer a place as the section's loops
    // count them.
    std::erase(members, NULL_TAG);
    return members;
}
static Zelt::Vec3 along(tag_t curve, double share) { return SO_checked(Zelt::along(SO_ask_shape(curve), share)); }

// ---- Remembering ----
static tag_t copy_curve(tag_t part, tag_t curve) {
    tag_t copy;
    // The copy is fixed, so it keeps the present shape when the curve itself changes later.
    if (const int error = SO_create_fixed(part, SO_ask_shape(curve), &copy)) SO_fail(error);
    TAG_ask<RM_entity>(copy)->SetName("old " + OM_ask_user_name(curve));
    return copy;
}

int SC_prepare_mapping_data(tag_t section) {
    if (const int error = SC_clean_mapping_data(section)) return error;
    const auto parms = SO_ask_parms<SC_section_parms>(section);
    if (!parms) return SC_invalid_section;
    auto* data = OM_create_object<MappingData>();
    data->section = TAG_ask_pointer_of_tag(section);
    data->inputs = parms->rules;
    // A loop whose direction can't be found is left out, so the entries may be fewer than the
    // loops. Go by the index inside the entry, not by its position.
    for (int loop = 0; loop < std::ssize(SC_ask_loops(section)); ++loop)
        if (SI::OldLoopDirectionData old{{}, {}, loop};
            !SC_ask_loop_direction(section, loop, &old.point, &old.direction))
            data->loops.edit().push_back(old);
    const int error = SO_try([&] {
        for (const tag_t curve : ask_members(section))
            data->copies.edit().emplace_back(curve, copy_curve(PART_ask_part_of_object(section), curve));
    });
    // Takes the copies made so far along, so no partial memory is left. The earlier memory is gone
    // by then as well.
    if (error) OM_delete_object(data);
    return error;
}

int SC_clean_mapping_data(tag_t section) {
    OM_delete_object(find_data(section));
    return SC_is_section(section) ? 0 : SC_invalid_section;
}

void SC_populate_old_to_copied_map(tag_t section, SC_curve_map* copies) {
    if (const MappingData* data = find_data(section)) copies->insert(data->copies->begin(), data->copies->end());
}
std::vector<std::vector<tag_t>> SC_ask_former_inputs(tag_t section) {
    const MappingData* data = find_data(section);
    return data ? data->inputs.get() : std::vector<std::vector<tag_t>>();
}
std::vector<SI::OldLoopDirectionData> SI::AskOldLoops(tag_t section) {
    const MappingData* data = find_data(section);
    return data ? data->loops.get() : std::vector<OldLoopDirectionData>();
}

void SC_set_state_of_section_output_curve(tag_t curve, bool inside) {
    // Holds the curves that were internal until this function showed them. Only these are hidden
    // again: a call with true for a curve that was visible all along does nothing.
    static std::set<tag_t> brought_to_light;
    if (!inside && SO_IsSoInternal(curve)) brought_to_light.insert(curve);
    if (brought_to_light.contains(curve)) SO_set_internal(curve, inside);
    if (inside) brought_to_light.erase(curve);
}

// ---- Comparing ----
namespace {
struct Comparison {
    explicit Comparison(tag_t section) { SC_classify_curves(section, &lost, &gained, &unchanged); }
    OM::Set lost, gained, unchanged;
};
}  // namespace

void SC_classify_curves(tag_t section, OM::Set* old_curves, OM::Set* new_curves, OM::Set* unchanged) {
    SC_curve_map former;
    SC_populate_old_to_copied_map(section, &former);
    // Tells a section without a memory from one that remembers no curves. Without a memory all
    // curves count as unchanged, so no mapping is required.
    const bool remembers = find_data(section);
    // Erasing answers whether the curve was remembered, and what is left in the map has been lost.
    // With a and b remembered and b and c present, b is unchanged, c is new and a is old.
    for (const tag_t curve : ask_members(section))
        (!remembers || former.erase(curve) ? unchanged : new_curves)->insert(curve);
    for (const auto& [curve, copy] : former) old_curves->insert(curve);
}

bool SI::IsMappingRequired(int count, const tag_t* sections) {
    return std::any_of(sections, sections + count, [](tag_t section) {
        const Comparison curves(section);
        return !curves.lost.empty() || !curves.gained.empty();
    });
}

SC_curve_map SC_propose_mapping(tag_t section) {
    using Ends = std::pair<Zelt::Vec3, Zelt::Vec3>;
    const auto meet = [gap = SC_ask_distance_tolerance(section)](Zelt::Vec3 a, Zelt::Vec3 b) {
        return length(a - b) <= gap;
    };
    const Comparison curves(section);
    std::map<tag_t, Ends> unpaired;
    for (const tag_t curve : curves.gained) unpaired[curve] = {along(curve, 0), along(curve, 1)};
    SC_curve_map copies, pairs;
    SC_populate_old_to_copied_map(section, &copies);
    for (const tag_t curve : curves.lost) {
        // The ends are read from the copies, which show the lost curve as it was when the memory
        // was made.
        const Zelt::Vec3 start = along(copies[curve], 0), end = along(copies[curve], 1);
        // Both ends must meet, in either direction: with a tolerance of 0.01, a curve from 0 to 5
        // pairs with one from 5 to 0. The shape in between is not compared, and the first match is
        // taken, not the closest.
        const auto partner = std::ranges::find_if(unpaired, [&](const auto& other) {
            const auto& [a, b] = other.second;
            return (meet(a, start) && meet(b, end)) || (meet(b, start) && meet(a, end));
        });
        if (partner == unpaired.end()) continue;
        pairs[curve] = partner->first;
        // A gained curve can succeed only one lost curve.
        unpaired.erase(partner);
    }
    return pairs;
}

// ---- Carrying over ----
static void carry_over(tag_t child, tag_t from, tag_t to) {
    SO_parms* former = SO_parms::Of(child);
    // An object without a stored method has nothing to exchange, and the new curve must not become
    // its own parent.
    if (!former || child == to) return;
    if (ask_members(child).size() > 1) return;  // with one curve elsewhere, the section might fall apart
    if (std::ranges::count(SO_ask_parents(child), NULL_TAG)) return;  // a copy would forget the one that is away
    // If the new curve already depends on the child, moving the child onto it would close a
    // circle.
    if (SO_parms* of_new = SO_parms::Of(to); of_new && SO_hangs_on(*of_new, *former->GetObject())) return;
    SO_parms* method = former->CopyWith(former->GetPart(), [=](tag_t one) { return one == from ? to : one; });
    // The order matters. The new method must be attached before it is evaluated, as it computes
    // into its object, and it must exist before the former goes, whose deletion sweeps up internal
    // parents that nothing else uses.
    method->Attach(former->GetObject());
    OM_delete_object(former);
    method->Evaluate();
}

void SC_replace_curves_from_map(tag_t section, const SC_curve_map& pairs, SC_replace_references_t callback,
                                void* client_data) {
    const Comparison curves(section);
    std::vector<tag_t> old_curves, new_curves;
    for (const auto& [from, to] : pairs) {
        // A pair counts only while its first curve is lost and its second gained, so one map can
        // serve several sections.
        if (!curves.lost.contains(from) || !curves.gained.contains(to)) continue;
        old_curves.push_back(from);
        new_curves.push_back(to);
        // The children come as a list of their own, so carry_over can delete and create methods
        // while the loop runs.
        for (const tag_t child : SO_ask_children(from))
            if (PART_ask_part_of_object(child) == PART_ask_part_of_object(section)) carry_over(child, from, to);
    }
    // Called once, after the children have gone over. The two arrays run in parallel and also hold
    // pairs for which no child could be moved.
    if (callback && !old_curves.empty())
        callback(static_cast<int>(old_curves.size()), new_curves.data(), old_curves.data(), client_data);
}

void SI::ICSInferredCurves::ReplaceReference(tag_t by, tag_t curve) {
    // Goes through to the end, since the same curve may be listed more than once.
    for (std::size_t i = 0; i < curves.size(); ++i)
        if (OM_ask_object_tag(curves[i]) == curve) curves.set(i, TAG_ask_pointer_of_tag(by));
}

// ---- Directions of loops ----
// A loop runs as its first curve does, and so does the curve that joins it.
int SC_ask_loop_direction(tag_t section, int loop, Math::Point3* point, Math::Vector3* direction) {
    const auto loops = SC_ask_loops(section);
    // Also catches what is no section or has no method, as it has no loops. The parameters can
    // therefore be used below without a check.
    if (loop < 0 || loop >= std::ssize(loops)) return SC_invalid_section;
    const bool reversed = std::ranges::count(SO_ask_parms<SC_section_parms>(section)->reversed, loop);
    return SO_try([&] {
        constexpr double middle = 0.5, little = 1e-4;
        const auto at = [&](double share) { return Math::to_point(along(loops[loop].front(), share)); };
        // The direction is the difference of two points close to the middle. Forwards it leads
        // from share 0.4999 to 0.5001; a negative step swaps the two and so turns the vector
        // round, while the point stays the same.
        const double step = reversed ? -little : little;
        *point = at(middle);
        *direction = at(middle + step) - at(middle - step);
        VEC3_unitize(*direction);
    });
}

int SC_reverse_loop(tag_t section, int loop) {
    auto parms = SO_ask_parms<SC_section_parms>(section);
    if (!parms || loop < 0 || loop >= std::ssize(SC_ask_loops(section))) return SC_invalid_section;
    // Works as a switch: with {0, 2} reversed, loop 2 leaves {0}, and a second call brings the 2
    // back.
    if (!std::erase(parms->reversed, loop)) parms->reversed.push_back(loop);
    tag_t definition;
    // The change goes through a second section with the same update option, whose value and method
    // SO_redefine moves into the first. The section keeps its tag, and so do references to it.
    const int error = SO_create(PART_ask_part_of_object(section), *parms, SO_ask_update_option(section), &definition);
    return error ? error : SO_redefine(section, definition);
}

// ---- Facts ----
static Facts<SC_section_facts_s> facts;
SC_section_facts_s& SC_section_facts(tag_t section) { return facts[section]; }
const SC_section_facts_s& SC_ask_section_facts(tag_t section) { return facts.ask(section); }

std::vector<tag_t> SC_ask_sections_of_feature(tag_t feature) {
    std::vector<tag_t> sections;
    // The facts are kept apart from the objects, so each tag is checked for still being a section.
    for (const auto& [section, about] : facts.all())
        if (about.owner == feature && SC_is_section(section)) sections.push_back(section);
    return sections;
}
