#include "featureops/history.h"

#include <algorithm>
#include <charconv>
#include <functional>

#include "corebase/raise_if.h"
#include "featureops/placement.h"
#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"

using namespace QDS;

// ---- Relations ----
bool MODL_changes_a_body(const MODL_feature* feature) {
    const MODL_role_e role = MODL_ask_role(feature->GetType());
    return role == MODL_changes_body || role == MODL_joins_bodies;
}

static void add_related(MODL_features& features,
                        const std::function<std::vector<FEATURE_RECORD*>(MODL_feature*)>& related) {
    for (std::vector waiting(features.begin(), features.end()); !waiting.empty();) {
        const std::vector<FEATURE_RECORD*> records = related(waiting.back());
        waiting.pop_back();
        for (FEATURE_RECORD* record : records)
            if (auto* feature = dynamic_cast<MODL_feature*>(record); feature && features.insert(feature).second)
                waiting.push_back(feature);
    }
}

// Those that change the body which it began, and the bodies that it uses up.
static std::vector<FEATURE_RECORD*> ask_shapers(const MODL_feature* feature) {
    auto shapers = OM_ask_referrers<FEATURE_RECORD>(feature, "target");
    for (FEATURE_RECORD* parent : feature->GetParents())
        if (std::ranges::count(OM_ask_referrers<MODL_feature>(parent, "tools"), feature)) shapers.push_back(parent);
    return shapers;
}

MODL_features MODL_ask_features_of_body(const RM_entity* body) {
    MODL_features features;
    if (auto* first = dynamic_cast<MODL_feature*>(body->GetFeature())) features.insert(first);
    add_related(features, ask_shapers);
    return features;
}

// As a hole does that is centred on another body's. A copy of its own body does without that.
static bool only_looks_to_other_body(MODL_feature* feature, FEATURE_RECORD* parent) {
    if (!MODL_changes_a_body(feature) || !feature->Outlives(parent)) return false;
    auto* other = dynamic_cast<MODL_feature*>(parent);
    const RM_entity* body = other ? other->GetBody() : nullptr;
    return body && body != feature->GetBody();
}

void MODL_add_ancestors(MODL_features& features, MODL_ancestors_e which) {
    add_related(features, [which](MODL_feature* feature) {
        std::vector<FEATURE_RECORD*> needed = feature->GetParents();
        if (which == MODL_needed_ancestors)
            std::erase_if(needed, [=](auto* parent) { return only_looks_to_other_body(feature, parent); });
        for (const FEATURE_RECORD* parent : feature->GetParents())
            if (std::ranges::count(OM_ask_referrers<MODL_feature>(parent, "tools"), feature))
                std::ranges::copy(OM_ask_referrers<FEATURE_RECORD>(parent, "target"), back_inserter(needed));
        return needed;
    });
}
void MODL_add_descendants(MODL_features& features) {
    add_related(features, [](const MODL_feature* feature) { return feature->GetChildren(); });
}

// ---- Names ----
// "Hole(4)" is "Hole" and 4; a name of the user's own has no number.
static std::pair<std::string, int> split_name(const std::string& name) {
    const std::size_t bracket = name.rfind('(');
    short number = 0;
    if (bracket == std::string::npos || !name.ends_with(')')) return {name, 0};
    std::from_chars(&name[bracket + 1], &name.back(), number);
    return {number > 0 ? name.substr(0, bracket) : name, number};
}

MODL_feature_names::MODL_feature_names(tag_t part)
    : m_part(TAG_ask<PART_part>(part)), m_seen(m_part ? m_part->GetLastNumber() : 0) {
    std::ranges::for_each(FREC_ask_features_of_part(part), [this](const auto* feature) { add(feature); });
}
void MODL_feature_names::add(const FEATURE_RECORD* feature) {
    m_last =
        std::max({m_last + 1, split_name(feature->GetDefaultName()).second, split_name(feature->GetOwnName()).second});
}
int MODL_feature_names::next_number() {
    while (m_part && m_seen < m_part->GetLastNumber())
        if (const auto* feature = dynamic_cast<const FEATURE_RECORD*>(m_part->GetMember(++m_seen))) add(feature);
    return m_last + 1;
}

MODL_history_copy::MODL_history_copy(tag_t target, const MODL_ground_s& ground)
    : m_target(target), m_ground(ground), m_next_name(MODL_feature_names(target).next_number()) {}

// A piece of the ground counts as the ground: what is copied may have divided it itself.
static bool is_ground(const std::string& id, const MODL_ground_s& ground) {
    const auto whole = [](const std::string& piece) { return piece.substr(0, piece.find('@')); };
    return whole(id) == whole(ground.old_face->GetId());
}

// In an id, what stands before a colon is the number of a feature.
std::string MODL_history_copy::renumbered(const std::string& id) const {
    if (m_ground.old_face) {  // alone, or where another face meets it
        if (is_ground(id, m_ground)) return m_ground.new_face->GetId();
        if (const std::size_t end = id.find('/'); end != std::string::npos)
            return renumbered(id.substr(0, end)) + "/" + renumbered(id.substr(end + 1));
    }
    std::string result;
    std::size_t done = 0;
    for (std::size_t colon; (colon = id.find(':', done)) != std::string::npos; done = colon + 1) {
        std::size_t digits = colon;
        while (digits > done && std::isdigit(static_cast<unsigned char>(id[digits - 1]))) --digits;
        int number = 0;
        std::from_chars(&id[digits], &id[colon], number);
        const auto found = m_copies.find(number);
        result += id.substr(done, digits - done) +
                  std::to_string(found == m_copies.end() ? 0 : found->second.second->GetNumber()) + ":";
    }
    return result + id.substr(done);
}

// ---- Copying ----
static bool mentions(const std::string& id, const FEATURE_RECORD* feature) {
    const std::string number = std::to_string(feature->GetNumber()) + ":";
    for (std::size_t at = id.find(number); at != std::string::npos; at = id.find(number, at + 1))
        if (at == 0 || !std::isdigit(static_cast<unsigned char>(id[at - 1]))) return true;
    return false;
}
static bool knows_only_ground(const std::vector<std::string>& pieces, const MODL_ground_s& ground) {
    for (const std::string& piece : pieces)
        for (std::size_t start = 0, end = 0; end != std::string::npos; start = end + 1) {
            end = piece.find('/', start);
            const std::string face = piece.substr(start, end - start);
            if (!is_ground(face, ground) && mentions(face, ground.feature())) return false;
        }
    return true;
}

// A bare number is in its part's unit.
static bool keeps_its_size(const EXP_generic* expression, tag_t target) {
    return !expression || expression->GetUnit() != Part::Unit::TypeRef() ||
           PART_ask_scale(PART_ask_part_of_object(expression->tag()), target) == 1;
}

MODL_features MODL_history_copy::ask_copiable(const std::vector<tag_t>& objects, tag_t target,
                                              const MODL_ground_s& ground) {
    MODL_features features;
    for (const tag_t object : objects)
        if (auto* feature = TAG_ask<MODL_feature>(object)) features.insert(feature);
    const auto is_among_them = [&](FEATURE_RECORD* record) {
        auto* feature = dynamic_cast<MODL_feature*>(record);
        return feature && (features.contains(feature) || feature == ground.feature());
    };
    const auto fits_ground = [&](const MODL_feature* feature) {
        if (!ground.old_face) return true;
        const MODL_role_e role = MODL_ask_role(feature->GetType());
        const bool starts_from_parent =
            role == MODL_shows || role == MODL_begins_body ||
            (MODL_ask_rules(feature).stands_on == MODL_on_face && feature->m_edges->empty());
        const bool is_lost = starts_from_parent && std::ranges::count(feature->GetParents(), ground.feature());
        return !is_lost && feature->m_kept->empty() && knows_only_ground(feature->m_edges, ground);
    };
    const auto can_go = [&](const MODL_feature* feature) {
        return feature->GetPart() == (*features.begin())->GetPart() &&
               std::ranges::all_of(feature->GetParents(),
                                   [&](auto* parent) { return feature->Outlives(parent) || is_among_them(parent); }) &&
               (!feature->m_target || is_among_them(feature->m_target)) &&
               std::ranges::all_of(feature->m_tools.all(), is_among_them) &&
               std::ranges::all_of(feature->m_parameters.get(),
                                   [&](const auto& parameter) {
                                       return keeps_its_size(TAG_ask<EXP_generic>(parameter.second), target);
                                   }) &&
               fits_ground(feature);
    };
    std::vector<MODL_feature*> staying;
    std::ranges::copy_if(features, back_inserter(staying), std::not_fn(can_go));
    while (!staying.empty()) {
        MODL_feature* feature = staying.back();
        staying.pop_back();
        if (!features.erase(feature)) continue;
        for (FEATURE_RECORD* child : feature->GetChildren())
            if (auto* built_on_it = dynamic_cast<MODL_feature*>(child)) staying.push_back(built_on_it);
        if (feature->m_target) staying.push_back(feature->m_target);
        std::ranges::copy(feature->m_tools.all(), back_inserter(staying));
    }
    return features;
}

// Made in the order of their numbers, by which the names of joint pieces are ordered; then put in the order of the
// originals.
void MODL_history_copy::create(const MODL_features& features) {
    std::map<const MODL_feature*, std::string> names;
    for (MODL_feature* original : features) {
        const auto [stem, number] = split_name(original->GetDefaultName());
        const std::string numbered = next_name(stem);
        names[original] = number ? numbered : stem;
        m_copies[original->GetNumber()].first = original;
    }
    for (auto& [number, pair] : m_copies) {
        if (pair.second) continue;
        pair.second = static_cast<MODL_feature*>(OM_create_object(pair.first->om_class()));
        pair.second->InitCreate(m_target, pair.first->GetType().c_str(), names[pair.first].c_str());
        pair.second->SetName(pair.first->GetOwnName().c_str());
    }
    MODL_feature* previous = nullptr;
    for (const MODL_feature* original : features) {
        MODL_feature* copy = copy_of(original);
        if (previous && FREC_earlier()(copy, previous)) FREC_reorder(copy, previous, true);
        previous = copy;
    }
}

void MODL_history_copy::lead_to_copies(const MODL_feature& original, MODL_feature* copy) const {
    std::vector<FEATURE_RECORD*> outlived;
    for (const FEATURE_RECORD* parent : original.GetParents())
        if (!original.Outlives(parent))
            copy->AddParent(copy_of(parent));
        else if (m_copies.contains(parent->GetNumber()))
            outlived.push_back(copy_of(parent));
    copy->SetOutlivedParents(outlived);
    if (MODL_feature* target = original.m_target ? copy_of(original.m_target) : nullptr) {
        const bool is_ground = original.m_target == m_ground.feature();
        copy->m_target = is_ground ? target->present_body() : target;
        if (is_ground) copy->AddParent(copy->m_target);
    }
    for (const MODL_feature* tool : original.m_tools.all()) copy->m_tools.add(copy_of(tool));
    for (const std::string& edge : original.m_edges.get()) copy->m_edges.edit().push_back(renumbered(edge));
    SIMPL_del_faces_parms kept = original.m_kept;
    for (SIMPL_del_faces_parms::Ids* ids : kept.all())
        for (std::string& id : *ids) id = renumbered(id);
    if (!kept.empty()) copy->m_kept = std::move(kept);
}

void MODL_history_copy::put(const MODL_feature& original, const Math::Transform& moved, MODL_feature* copy) const {
    const Math::Transform origin = moved(original.m_origin.get());
    copy->m_origin = Math::Transform{origin.origin, origin.axes};
    MODL_place_s stands = original.m_place;
    for (double* length : {&stands.x, &stands.y}) *length *= moved.scale;
    copy->m_place = stands;
    copy->m_on_several = original.m_on_several.get();
    Math::Transform carrier = original.m_carrier;
    carrier.origin = Math::Point3() + moved.scale * (carrier.origin - Math::Point3());
    if (m_ground.old_face && !original.m_edges->empty() && is_ground(original.m_edges->front(), m_ground)) {
        // Its numbers go on counting from where they did beside it.
        const Math::Transform begin = moved(MODL_placement::ask_begin(&original));
        carrier = carrier(Math::Transform{begin.origin, begin.axes}.inverse()(MODL_placement::ask_begin(copy)));
    }
    copy->m_carrier = carrier;
}

void MODL_history_copy::fill(const MODL_feature& original, const Math::Transform& place) const {
    MODL_feature* copy = copy_of(&original);
    const Math::Transform moved = place(Math::Transform{.scale = PART_ask_scale(original.GetPart()->tag(), m_target)});
    lead_to_copies(original, copy);
    put(original, moved, copy);
    Attr::CopyUserAttributes(original.tag(), copy->tag());
    ERROR_raise_if(copy->TakeGivenOf(original, to_zelt(moved)));
    for (const SUP_cause_e cause : {SUP_by_user, SUP_by_failure})
        if (original.IsSuppressed(cause)) copy->SetSuppressed(true, cause);
    if (!original.m_shape.get()) return;
    const auto shape = Zelt::moved(original.m_shape, to_zelt(moved));
    if (!shape) ERROR_raise(shape.error.code, "history", __LINE__);
    copy->m_shape = *shape;
}

void MODL_history_copy::use(MODL_feature* original, MODL_feature* present) {
    m_copies[original->GetNumber()] = {original, present};
    m_not_copied.insert(original);
}

void MODL_history_copy::copy(const MODL_features& all, const Math::Transform& place,
                             const std::function<EXP_generic*(const EXP_generic*)>& copy_parameter,
                             const std::function<void()>& copy_others) {
    MODL_features features = all;
    std::erase_if(features, [this](const MODL_feature* feature) { return m_not_copied.contains(feature); });
    create(features);
    for (const MODL_feature* original : features) {
        fill(*original, place);
        for (const auto& [role, tag] : original->m_parameters.get())
            if (const auto* parameter = TAG_ask<EXP_generic>(tag))
                copy_of(original)->AddParameter(role.c_str(), copy_parameter(parameter));
    }
    copy_others();
    for (const MODL_feature* original : features)
        if (auto* follower = dynamic_cast<MODL_follower*>(copy_of(original)))
            follower->FollowCopies(*original, [this](const RM_entity* entity) { return establish_copy(entity); });
    for (const MODL_feature* original : features)
        if (RPO_is_positioned(original)) copy_dimensions(*original, copy_parameter);
}

RM_entity* MODL_history_copy::establish_copy(const RM_entity* original) const {
    if (!original) return nullptr;
    const auto is_copied = [this](const PART_member* maker) { return m_copies.contains(maker->GetNumber()); };
    if (const RM_entity* whole = original->GetWhole()) {
        const bool is_on_ground = m_ground.old_face && whole == m_ground.old_face->GetWhole();
        std::vector<PART_member*> makers = RM_ask_makers(original);
        if (is_on_ground && knows_only_ground({original->GetId()}, m_ground)) std::erase(makers, m_ground.feature());
        if (!std::ranges::all_of(makers, is_copied)) return nullptr;
        RM_entity* body = is_on_ground ? m_ground.new_face->GetWhole() : establish_copy(whole);
        const auto subtype = static_cast<RM_solid_subtype_e>(original->GetSubtype());
        return body ? RM_establish_piece(body, renumbered(original->GetId()), subtype) : nullptr;
    }
    const auto* maker = dynamic_cast<const FEATURE_RECORD*>(original->GetFeature());
    if (!maker || !is_copied(maker)) return nullptr;
    return RM_establish_entity(copy_of(maker), renumbered(original->GetId()), original->GetEntityKind());
}

void MODL_history_copy::copy_dimensions(const MODL_feature& original,
                                        const std::function<EXP_generic*(const EXP_generic*)>& copy_parameter) {
    MODL_feature* copy = copy_of(&original);
    const std::vector<RPO_dimension*> driving = MODL_placement::ask_driving(&original);
    std::vector<RPO_dimension*> copied;
    for (RPO_dimension* dimension : driving) {
        RM_entity* target = establish_copy(dimension->GetTarget());
        RM_entity* tool = target ? establish_copy(dimension->GetTool()) : nullptr;
        if (!tool) continue;
        dimension->CopyTo(copy, target, tool, establish_copy(dimension->GetReference()),
                          copy_parameter(dimension->GetExpression()));
        copied.push_back(dimension);
    }
    if (copied.size() < driving.size()) copy->take_place_back(copied);
    if (copied.empty()) m_fixed.insert(&original);
}

std::vector<std::pair<const RM_entity*, RM_entity*>> MODL_history_copy::match_entities() const {
    std::map<std::string, RM_entity*> made;
    for (const auto& [number, pair] : m_copies)
        for (RM_entity* entity : RM_ask_referred_of_feature(pair.second->tag())) made[entity->GetId()] = entity;
    std::vector<std::pair<const RM_entity*, RM_entity*>> pairs;
    for (const auto& [number, pair] : m_copies)
        for (const RM_entity* entity : RM_ask_referred_of_feature(pair.first->tag()))
            if (const auto found = made.find(renumbered(entity->GetId())); found != made.end())
                pairs.emplace_back(entity, found->second);
    // What is suppressed has looks, a density and measures to come back to, and so has its copy.
    for (const auto& [number, pair] : m_copies)
        for (const RM_entity* entity : OM_ask_referrers<RM_entity>(pair.first, "feature"))
            if (entity->IsAsleep() && RM_is_needed(entity))
                if (RM_entity* copy = establish_copy(entity)) pairs.emplace_back(entity, copy);
    for (const auto& [number, pair] : m_copies)
        if (pair.first->GetCoordinateSystem())
            pairs.emplace_back(pair.first->GetCoordinateSystem(), pair.second->GetCoordinateSystem());
    // A body before its faces, and a divided face before its pieces, which look like it.
    std::ranges::stable_sort(pairs, {}, [](const auto& pair) {
        return !pair.first->GetWhole() ? 0 : pair.first->StandsIn() ? 1 : 2;
    });
    return pairs;
}

// ---- New features ----
std::string MODL_ask_stem(const MODL_feature* feature) {
    std::string stem = feature->GetType() + std::to_string(split_name(feature->GetDefaultName()).second) + "_";
    stem.front() = static_cast<char>(std::tolower(stem.front()));
    std::erase(stem, ' ');
    return stem;
}
std::string MODL_add_parameter(MODL_feature* feature, const std::string& stem, const char* role,
                               const std::string& formula, Part::Unit::TypeRef unit) {
    const tag_t part = PART_ask_part_of_object(feature->tag());
    std::string name = stem + role, reason;
    while (EXP_generic_ask_exp_of_var(part, name)) name += "_";
    EXP_generic* expression = EXP_create(part, name, formula, EXP_generic::Number, unit, &reason);
    if (!expression) return reason.empty() ? "It can't be used." : reason;
    expression->SetOrigin(EXP_generic::by_system);
    feature->AddParameter(role, expression);
    return "";
}
