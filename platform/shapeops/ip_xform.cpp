/*
 * Works out where geometry lands when a part takes it over from another, using two chains of
 * instances that start at one assembly: one down to the source's component, one down to the part's
 * own. The creating functions find the chains, cut off what they share and store the rest as
 * references. The queries resolve these references again when they are called, so the answers
 * change as components are loaded, suppressed or replaced. GetState ranks what can go wrong on the
 * way, and GetTransform asks it before it places anything.
 */
#include "shapeops/ip_xform.h"

#include <cmath>

#include "occtree/occ.h"

using namespace QDS;
using Path = std::vector<OM::Object*>;

static const OM::Class<IP_xform, PART_member> xform_class{"QDS::IP_xform", "QDS::EXTRACT", 2};

// ---- Making ----
static Path path_to(tag_t component) {
    // Climbs from the component and puts each step in front, so the path reads from the top down.
    // The topmost component has no instance and adds no step: for C in B in the top assembly A,
    // the result is [B in A, C in B].
    Path path;
    for (; const tag_t instance = OCC_ask_instance_of_part_occ(component);
         component = OCC_ask_parent_of_part_occ(component))
        path.insert(path.begin(), TAG_ask_pointer_of_tag(instance));
    return path;
}

// An empty path means that the part is the assembly itself, nullopt that it does not occur in
// there. IP_create_xform depends on the difference.
static std::optional<Path> path_of_part(tag_t part, tag_t assembly, const IP_xform* former = nullptr) {
    if (part == assembly) return Path();
    const std::vector<tag_t> components = OCC_ask_occs_of_part_in_assy(part, assembly);
    const tag_t work = CONTEXT_ask_work_occ();
    // A former way that fits the work component is left to the test of that component below. A
    // position independent former must stay out: it has no steps, and LeadsTo then accepts any
    // component.
    if (former && former->GetContextAssembly() && !former->LeadsTo(work))
        if (const auto same = std::ranges::find_if(components, [&](tag_t own) { return former->LeadsTo(own); });
            same != components.end())
            return path_to(*same);
    if (OCC_ask_part_of_part_occ_tol(work) == part) {
        Path path = path_to(work);
        // The path of the work component may start above the assembly. An instance lies in the
        // part that it is placed in, so the first step found in the assembly begins the way below
        // it. Without such a step the work component is not under this assembly.
        const auto top =
            std::ranges::find(path, assembly, [](auto* step) { return PART_ask_part_of_object(step->tag()); });
        if (top != path.end()) return Path(top, path.end());
    }
    return components.empty() ? std::nullopt : std::optional(path_to(components.front()));
}

IP_xform* IP_create_pilo_xform(tag_t part) {
    auto* xform = OM_create_object<IP_xform>();
    xform->SetPart(TAG_ask<PART_part>(part));
    xform->m_independent = true;
    return xform;
}

IP_xform* IP_create_xform(tag_t part, tag_t source, const IP_xform* former) {
    IP_xform* xform = IP_create_pilo_xform(part);
    const tag_t holder = PART_ask_part_of_object(source);  // of an occurrence, its assembly
    // The first candidate that holds both ends wins. When none does, the xform stays as
    // IP_create_pilo_xform made it.
    for (const tag_t assembly : {holder, part, CONTEXT_ask_root_part()}) {
        std::optional<Path> to_source = path_of_part(holder, assembly),
                            to_target = path_of_part(part, assembly, former);
        if (!to_source || !to_target) continue;
        // So far the path ends at the part that holds the source. For an occurrence, the steps
        // inside that part are still to be added.
        std::ranges::copy(path_to(OCC_ask_part_occurrence(source)), back_inserter(*to_source));
        // Steps that both paths share do not affect how the ends lie to each other. Of [1, 2, 3]
        // and [1, 4] there remain [2, 3] and [4], and the assembly that step 1 places becomes the
        // context.
        const auto [source_fork, target_fork] = std::ranges::mismatch(*to_source, *to_target);
        const auto refer = [&](Path path) {
            for (OM::Object*& step : path) step = PART_refer(xform->GetPart(), step);
            return path;
        };
        xform->m_to_source = refer({source_fork, to_source->end()});
        xform->m_to_target = refer({target_fork, to_target->end()});
        xform->m_independent = false;
        break;
    }
    return xform;
}

IP_xform* IP_create_xform_at_assembly(tag_t part, tag_t source) {
    IP_xform* xform = IP_create_pilo_xform(part);
    Path path = path_to(OCC_ask_part_occurrence(source));
    for (OM::Object*& step : path) step = PART_refer(xform->GetPart(), step);
    // A source that is no occurrence yields no steps, so there is no place in an assembly to keep.
    xform->m_independent = path.empty();
    xform->m_to_source = path;
    return xform;
}

// ---- Asking ----
static OCC_instance* instance_of(OM::Object* step) { return dynamic_cast<OCC_instance*>(PART_resolve(step)); }

static IP_xform::State state_of(const Path& path) {
    IP_xform::State worst = IP_xform::sound;
    for (OM::Object* step : path) {
        const auto* stub = dynamic_cast<PART_stub*>(step);
        const OCC_instance* instance = instance_of(step);
        // A stub without a target that isn't broken is merely waiting to be loaded. Any other step
        // without an instance counts as changed, and as no state is worse, the rest of the path
        // needn't be looked at.
        if (!instance && (!stub || stub->GetTarget() || stub->IsBroken())) return IP_xform::changed;
        if (!instance || !instance->GetChild())
            worst = IP_xform::not_loaded;
        else if (instance->IsSuppressed())
            worst = std::max(worst, IP_xform::suppressed);
    }
    return worst;
}

IP_xform::State IP_xform::GetState() const {
    const State own = state_of(m_to_target.get());  // a part follows its sources wherever it is suppressed itself
    return std::max(state_of(m_to_source.get()), own == suppressed ? sound : own);
}

std::string IP_xform::GetMissingFile() const {
    for (const Path& path : {m_to_source.get(), m_to_target.get()})
        for (OM::Object* step : path)
            if (const auto* stub = dynamic_cast<PART_stub*>(step); stub && !instance_of(step) && !stub->IsBroken())
                return stub->GetFile();
    return "";
}

static Math::Transform transform_of(const Path& path) {
    Math::Transform all;
    for (OM::Object* step : path) {
        // The instance and its child must exist here; GetTransform ensures it by asking GetState
        // first.
        const OCC_instance* instance = instance_of(step);
        Math::Transform place = instance->GetPlace();
        place.scale = PART_ask_scale(instance->GetChild()->tag(), instance->GetPart()->tag());
        all = all(place);
    }
    return all;
}

std::optional<Math::Transform> IP_xform::GetTransform(tag_t source_part) const {
    // A suppressed component still has its place, so only not_loaded and changed leave no answer.
    if (GetState() > suppressed) return {};
    if (m_independent) return Math::Transform{.scale = PART_ask_scale(source_part, GetPart()->tag())};
    // From the source up to the context assembly, then down to this part by the inverse of its own
    // way.
    Math::Transform place = transform_of(m_to_target.get()).inverse()(transform_of(m_to_source.get()));
    if (std::abs(place.scale - 1) < 1e-12) place.scale = 1;  // or the kernel would scale by the rounding error
    return place;
}

tag_t IP_xform::GetContextAssembly() const {
    if (m_independent) return NULL_TAG;
    if (!m_to_target.size() && !m_to_source.size()) return GetPart()->tag();
    // Both ways start in the context assembly, so the first step of either lies in it. The
    // source's serves when the part has no steps of its own.
    return PART_ask_part_of_object(OM_ask_object_tag(instance_of((m_to_target.size() ? m_to_target : m_to_source)[0])));
}

bool IP_xform::LeadsTo(tag_t component) const {
    // Compares from the lowest step upwards while the component climbs along. What lies above the
    // context assembly is not looked at, so a way without steps fits any component.
    for (std::size_t i = m_to_target.size(); i-- > 0; component = OCC_ask_parent_of_part_occ(component))
        if (!component || OCC_ask_instance_of_part_occ(component) != OM_ask_object_tag(instance_of(m_to_target[i])))
            return false;
    return true;
}

static tag_t go_down(tag_t component, const Path& path) {
    for (OM::Object* step : path)
        component = OCC_find_child_part_occ_for_instance(component, OM_ask_object_tag(instance_of(step)));
    return component;
}

tag_t IP_xform::AskSourceComponent(tag_t component) const {
    if (m_independent) return NULL_TAG;
    if (!component) component = OCC_ask_root_of_occ_part(GetPart()->tag());
    // Needed besides LeadsTo, which would let a component of another part through when there are
    // no steps.
    if (OCC_ask_part_of_part_occ_tol(component) != GetPart()->tag()) return NULL_TAG;
    if (!LeadsTo(component)) return NULL_TAG;
    // One level up for each own step reaches the context assembly: with one own step and two to
    // the source, it goes up one and then down two.
    for (std::size_t i = 0; i < m_to_target.size(); ++i) component = OCC_ask_parent_of_part_occ(component);
    return go_down(component, m_to_source.get());
}

std::string IP_xform::GetSourceComponentName() const {
    // go_down needs steps that resolve, hence the state first. Without steps the source lies in
    // the context assembly itself, and no component needs naming.
    if (GetState() > suppressed || !m_to_source.size()) return "";
    const tag_t assembly = GetContextAssembly(),
                component = go_down(OCC_ask_root_of_occ_part(assembly), m_to_source.get()),
                part = OCC_ask_part_of_part_occ_tol(component);
    return OCC_ask_occs_of_part_in_assy(part, assembly).size() > 1 ? OM_ask_user_name(component) : "";
}

bool IP_xform::IsSameAs(const IP_xform& other) const {
    return GetPart() == other.GetPart() && m_independent == other.m_independent &&
           m_to_source.get() == other.m_to_source.get() && m_to_target.get() == other.m_to_target.get();
}
