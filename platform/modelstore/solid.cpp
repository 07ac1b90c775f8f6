#include "modelstore/solid.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "modelstore/part_storage.h"
#include "modelstore/piece_follower.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/update.h"
#include "zelt/lineage.h"

using namespace QDS;
using Zelt::whole;

static const OM::Class<RM_entity, DisplayableObject> entity_class{"QDS::RM_entity", "QDS::RM", 1};

// ---- Kinds ----
namespace {
struct Kind {
    Zelt::Kind form;
    bool endless;
    RM_kind_s kind;
    const char* word;
};
constexpr Kind kinds[] = {
    {Zelt::a_point, false, {RM_point}, "Point"},
    {Zelt::a_line, false, {RM_line}, "Line"},
    {Zelt::a_circle, false, {RM_arc}, "Arc"},
    {Zelt::an_ellipse, false, {RM_conic, RM_ellipse}, "Ellipse"},
    {Zelt::a_parabola, false, {RM_conic, RM_parabola}, "Parabola"},
    {Zelt::a_hyperbola, false, {RM_conic, RM_hyperbola}, "Hyperbola"},
    {Zelt::a_spline, false, {RM_spline}, "Spline"},
    {Zelt::other_curve, false, {RM_spline}, "Spline"},
    {Zelt::a_line, true, {RM_datum_axis}, "Axis"},
    {Zelt::a_plane, true, {RM_datum_plane}, "Plane"},
};
}  // namespace

static RM_kind_s kind_of(const Zelt::Shape& shape) {  // of what is no body and belongs to none
    const auto form = Zelt::form(shape);
    for (const Kind& row : kinds)
        if (row.form == form->kind && row.endless == form->endless) return row.kind;
    return {};
}

// ---- Names ----
std::string RM_make_id(const PART_member& feature, const std::string& role) {
    return std::to_string(feature.GetNumber()) + ":" + role;
}
static PART_member* feature_of_id(tag_t part, const std::string& id) {
    int number = 0;
    std::from_chars(id.data(), id.data() + id.size(), number);
    const tag_t member = PART_ask_member(part, number);
    return RM_ask_entity_type(member) == RM_feature ? TAG_ask<PART_member>(member) : nullptr;
}

// An id is the kernel's, a chain of faces: "34:side 2/34:top@36:wall" is "Extrude(3) side 2 / top at Hole(4) wall". A
// feature is not named twice in a row. Pieces that nothing else tells apart have numbers, "36:wall@#2".
std::string RM_ask_name_of_id(tag_t part, const std::string& id) {
    static const std::map<char, const char*> joints{{'/', " / "}, {'@', " at "}, {'+', " and "}, {'(', "("}};
    std::string name;
    tag_t last_feature = NULL_TAG;
    for (std::size_t at = 0, end; at < id.size(); at = end) {
        end = std::min(id.find_first_of("/@+(", at + 1), id.size());
        const auto joint = joints.find(id[at]);
        const std::string face = id.substr(at + (joint != joints.end()), end - at - (joint != joints.end()));
        const std::size_t colon = face.find(':');
        if (colon == std::string::npos) {
            name += " (" + face.substr(face.starts_with('#')) + ")";
            continue;
        }
        if (joint != joints.end()) name += joint->second;
        const tag_t feature = OM_ask_object_tag(feature_of_id(part, face));
        if (std::exchange(last_feature, feature) != feature) name += OM_ask_user_name(feature) + " ";
        name += face.substr(colon + 1);
    }
    return name;
}

static std::vector<std::string> faces_in_id(
    const std::string& id) {  // "34:side 2", "34:top" of "34:side 2/34:top@36:wall"
    std::vector<std::string> faces(1);
    int depth = 0;  // a blend's face is called after its edge: "37:(34:side 1/34:side 2)"
    for (const char next : id.substr(0, id.find('@'))) {
        depth += (next == '(') - (next == ')');
        if (next == '/' && !depth)
            faces.emplace_back();
        else
            faces.back() += next;
    }
    return faces;
}

std::vector<PART_member*> RM_ask_makers(tag_t part, const std::string& id) {
    std::vector<PART_member*> makers;
    for (const std::string& face : faces_in_id(id))
        if (PART_member* maker = feature_of_id(part, face)) makers.push_back(maker);
    return makers;
}
std::vector<PART_member*> RM_ask_makers(const RM_entity* piece) {
    return RM_ask_makers(OM_ask_object_tag(piece->GetPart()), piece->GetId());
}

std::vector<tag_t> RM_ask_former_faces(const RM_entity* edge) {
    std::vector<tag_t> faces;
    for (const std::string& id : faces_in_id(edge->GetId())) {
        const auto pieces =
            OM_ask_referrers<RM_entity>(feature_of_id(OM_ask_object_tag(edge->GetPart()), id), "feature");
        const auto is_it = [&](const RM_entity* piece) {
            return piece->GetSubtype() == RM_face && piece->GetId().substr(0, piece->GetId().find('@')) == id;
        };
        if (const auto face = std::ranges::find_if(pieces, is_it); face != pieces.end())
            faces.push_back((*face)->tag());
    }
    return faces;
}

static std::vector<RM_entity*> members_of(const RM_entity* standing_in);
static std::string names_of(const std::vector<RM_entity*>& pieces) {
    std::set<std::string> names;
    for (const RM_entity* piece : pieces) names.insert(piece->GetUserObjectName());
    std::string all;
    for (const std::string& name : names) all += (all.empty() ? "" : ", ") + name;
    return all;
}

std::string RM_entity::GetUserObjectName() const {
    const std::string& name = GetName();
    const tag_t part = OM_ask_object_tag(GetPart());
    if (!name.empty()) {
        const DisplayableObject* divided = GetDivided();
        const bool is_lent = divided && &divided->GetName() == &name;
        return is_lent ? name + RM_ask_name_of_id(part, GetId().substr(GetId().find('@'))) : name;
    }
    if (IsPiece() && StandsIn()) return names_of(members_of(this));
    if (!GetId().empty()) return RM_ask_name_of_id(part, m_id);
    return GetKindName() + (" " + std::to_string(GetNumber()));
}

const char* RM_entity::GetKindName() const {
    for (const Kind& row : kinds)
        if (row.kind.type == m_type && row.kind.subtype == m_subtype) return row.word;
    return m_subtype == RM_face ? "Face" : m_subtype == RM_edge ? "Edge" : "Body";
}

// ---- Making and changing ----
void RM_entity::put(RM_kind_s kind, const Zelt::Shape& shape) {
    if (m_type != RM_no_type && same(m_shape, shape)) return;
    const bool is_new = m_type == RM_no_type, was_asleep = IsAsleep(), stood_in = StandsIn();
    m_type = kind.type;
    m_subtype = kind.subtype;
    m_shape = shape;
    const bool comes_or_goes = IsAsleep() != was_asleep || StandsIn() != stood_in;
    if (!is_new)
        UPDATE_log_entity_to_update(tag(), UPDATE_geometry_change | (comes_or_goes ? UPDATE_suppression_change : 0));
}

bool RM_entity::SetShape(const Zelt::Shape& shape) {
    const RM_kind_s kind = kind_of(shape);
    if (m_feature || kind.type == RM_no_type) return false;
    put(kind, shape);
    return true;
}

void RM_entity::SetInternal(bool internal) {
    if (m_internal == internal) return;
    m_internal = internal;
    if (!internal) UPDATE_log_entity_to_update(tag(), UPDATE_display_change);
}

RM_entity* RM_entity::Create(tag_t part, const Zelt::Shape& shape) {
    const RM_kind_s kind = kind_of(shape);
    auto* owner = TAG_ask<PART_part>(part);
    if (!owner || kind.type == RM_no_type) return nullptr;
    auto* entity = OM_create_object<RM_entity>();
    entity->InitDisplayable(owner);
    entity->put(kind, shape);
    return entity;
}
RM_entity* RM_create_entity(tag_t part, const Zelt::Shape& shape) { return RM_entity::Create(part, shape); }

void RM_entity::on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) {
    DisplayableObject::on_reference_deleted(holder, attribute, referenced, action);
    if (attribute == m_feature.id() || attribute == m_body.id()) OM_delete_object(this);
}

void RM_entity::loaded() {
    const bool is_piece = m_type == RM_solid && m_subtype != RM_body;
    const bool has_body = m_body && m_body->m_type == RM_solid && m_body->m_subtype == RM_body;
    if (is_piece ? !has_body : m_body != nullptr) OM::Archive::refuse("a face or an edge has no body");
    if (!m_before->itself != !m_before->all) OM::Archive::refuse("a piece of a face or an edge is unsound");
}

// ---- Divided faces and edges ----
bool RM_entity::StandsIn() const { return m_type == RM_solid && m_subtype != RM_body && Zelt::is_group(m_shape); }
bool RM_entity::IsPiece() const { return m_body && whole(GetId()) != GetId(); }

// A whole has all that is called after it, a piece that was divided itself or healed what its shape has.
static bool has(const RM_entity* standing_in, const RM_entity* other) {
    if (whole(other->GetId()) != whole(standing_in->GetId())) return false;
    if (!standing_in->IsPiece()) return true;
    const std::vector<Zelt::Shape> all = Zelt::members(standing_in->GetShape()), its = Zelt::members(other->GetShape());
    return !its.empty() && std::ranges::any_of(all, [&](const Zelt::Shape& one) { return Zelt::same(one, its[0]); });
}

namespace {
struct Divided {   // what stands in for several pieces in a body, for as long as that keeps its shape
    struct Size {  // of two with the same pieces, the whole is larger
        std::size_t pieces;
        bool is_whole;
        tag_t tag;
        auto operator<=>(const Size&) const = default;
    };
    static Size size_of(const RM_entity* entity) {
        return {entity->StandsIn() ? Zelt::members(entity->GetShape()).size() : 1, !entity->IsPiece(), entity->tag()};
    }
    std::weak_ptr<const Zelt::Kernel> shape;
    std::unordered_map<std::string, std::set<Size>> by_whole;
};
}  // namespace
static auto& divided_in_bodies = *new std::unordered_map<tag_t, Divided>;

// Only a face or an edge has a whole.
bool DisplayableObject::IsListed() const {
    return !IsAsleep() && !IsInternal() && !(GetWhole() && static_cast<const RM_entity*>(this)->StandsIn());
}

DisplayableObject* DisplayableObject::GetDivided() const {
    const auto* body = static_cast<const RM_entity*>(GetWhole());
    if (!body) return nullptr;
    const std::string& id = static_cast<const RM_entity*>(this)->GetId();
    if (whole(id) == id) return nullptr;
    Divided& divided = divided_in_bodies[body->tag()];
    if (divided.shape.lock() != body->GetShape()) {
        divided = {body->GetShape(), {}};
        for (const RM_entity* piece : OM_ask_referrers<RM_entity>(body, "body"))
            if (const auto size = Divided::size_of(piece); size.pieces > 1)
                divided.by_whole[std::string(whole(piece->GetId()))].insert(size);
    }
    const auto* self = static_cast<const RM_entity*>(this);
    const auto family = divided.by_whole.find(std::string(whole(id)));
    if (family == divided.by_whole.end()) return nullptr;
    for (auto next = family->second.upper_bound(Divided::size_of(self)); next != family->second.end(); ++next)
        if (auto* other = TAG_ask<RM_entity>(next->tag); other && has(other, self)) return other;
    return nullptr;
}
DisplayableObject* DisplayableObject::GetLookedLike() const {
    DisplayableObject* divided = GetDivided();
    return divided ? divided : GetWhole();
}

static std::vector<RM_entity*> members_of(const RM_entity* standing_in) {
    auto present = RM_ask_entities_of_body(standing_in->GetWhole()->tag());
    std::erase_if(present, [&](const RM_entity* one) { return !has(standing_in, one); });
    return present;
}
std::vector<RM_entity*> RM_ask_present(RM_entity* piece) {
    return piece->StandsIn() ? members_of(piece) : std::vector{piece};
}

// ---- Asking ----
static std::vector<RM_entity*> awake_referrers(tag_t object, std::string_view attribute) {
    auto entities = OM_ask_referrers<RM_entity>(TAG_ask_pointer_of_tag(object), attribute);
    std::erase_if(entities, [](const RM_entity* entity) { return !entity->IsListed(); });
    return entities;
}
bool RM_is_entity(tag_t object) { return TAG_ask<RM_entity>(object); }
std::vector<RM_entity*> RM_ask_entities_of_part(tag_t part) { return awake_referrers(part, "part"); }
std::vector<RM_entity*> RM_ask_entities_of_feature(tag_t feature) { return awake_referrers(feature, "feature"); }
std::vector<RM_entity*> RM_ask_entities_of_body(tag_t body) { return awake_referrers(body, "body"); }

tag_t ES_solid_ask_body(tag_t object) {
    const auto* entity = TAG_ask<RM_entity>(object);
    if (!entity || entity->GetType() != RM_solid) return NULL_TAG;
    return entity->GetWhole() ? entity->GetWhole()->tag() : object;
}
std::vector<tag_t> ES_solid_ask_faces(tag_t body) {
    std::vector<tag_t> faces;
    for (const RM_entity* entity : RM_ask_entities_of_body(body))
        if (entity->GetSubtype() == RM_face) faces.push_back(entity->tag());
    return faces;
}
static bool is_body(tag_t object, Zelt::Kind kind) {
    const auto* entity = PART_ask_shown<RM_entity>(object);
    return entity && Zelt::form(entity->GetShape())->kind == kind;
}
bool ES_solid_is_a_solid_body(tag_t object) { return is_body(object, Zelt::a_solid); }
bool ES_solid_is_a_sheet_body(tag_t object) { return is_body(object, Zelt::a_sheet); }

// ---- Keeping up with the features ----
class RM_update {
public:
    explicit RM_update(const std::vector<RM_output_s>& outputs) {
        for (const RM_output_s& output : outputs) want(output);
        for (std::size_t i = 0; i < m_wanted.size(); ++i) m_open.emplace(m_wanted[i].id, i);

        std::vector<RM_entity*> lost = match(outputs);
        for (Wanted& wanted : m_wanted) fill(wanted);
        for (Wanted& divided : m_born_divided) {
            fill(divided);
            lost.push_back(divided.object);
        }
        for (const auto& [piece, followed] : m_followed)
            if (piece->IsPiece() && piece->m_before.get() != followed.before) piece->m_before = followed.before;
        for (const Wanted& wanted : m_wanted)
            if (wanted.body != no_body) m_families[whole(wanted.id)].push_back(&wanted);
        for (RM_entity* object : lost) retire(object);
        limit_left_over();
        RM_forget_neighbours();
        for (const Wanted& wanted : m_wanted)
            if (wanted.body == no_body) divided_in_bodies.erase(wanted.object->tag());
    }

    static RM_entity* establish(RM_entity* body, const std::string& id, int subtype) {
        for (RM_entity* piece : OM_ask_referrers<RM_entity>(body, "body"))
            if (piece->GetId() == id) return piece;
        RM_entity* piece = OM_create_object<RM_entity>();
        piece->SetPart(body->GetPart());
        piece->m_id = id;
        const std::vector<PART_member*> makers = RM_ask_makers(piece);
        piece->m_feature = makers.empty() ? body->GetFeature() : makers.back();
        piece->m_body = body;
        piece->put({RM_solid, subtype}, nullptr);
        return piece;
    }

    static RM_entity* establish(PART_member* feature, const std::string& id, RM_kind_s kind) {
        for (RM_entity* entity : OM_ask_referrers<RM_entity>(feature, "feature"))
            if (entity->GetId() == id) return entity;
        auto* entity = OM_create_object<RM_entity>();
        entity->InitDisplayable(feature->GetPart());
        entity->m_id = id;
        entity->m_feature = feature;
        entity->put(kind, nullptr);
        return entity;
    }

private:
    static constexpr std::size_t no_body = SIZE_MAX;
    struct Wanted {
        std::string id;
        RM_kind_s kind;
        Zelt::Shape shape;
        PART_member* feature;
        std::size_t body = no_body;  // its place among the wanted
        RM_entity* object = nullptr;
    };

    void want(const RM_output_s& output) {
        PART_member* feature = output.feature;
        for (const auto& [role, shape] : output.others)
            m_wanted.push_back({RM_make_id(*feature, role), kind_of(shape), shape, feature});
        if (!output.body) return;

        const tag_t part = OM_ask_object_tag(feature->GetPart());
        const std::size_t body = m_wanted.size();
        m_bodies.emplace_back(output.body, body);
        m_wanted.push_back({RM_make_id(*feature, "body"), {RM_solid, RM_body}, output.body->shape, feature});
        for (const Zelt::Element& face : output.body->faces)
            m_wanted.push_back({face.id, {RM_solid, RM_face}, face.shape, feature_of_id(part, face.id), body});
        // An edge belongs to the younger of its faces' features, as the rim of a hole does to the hole, unless it was
        // made by itself.
        for (const Zelt::Element& edge : output.body->edges)
            m_wanted.push_back(
                {edge.id, {RM_solid, RM_edge}, edge.shape, feature_of_id(part, faces_in_id(edge.id).back()), body});
    }

    // The sleeping too; faces and edges before their body.
    static std::vector<RM_entity*> present(const RM_output_s& output) {
        std::vector<RM_entity*> objects;
        for (RM_entity* own : OM_ask_referrers<RM_entity>(output.feature, "feature")) {
            if (own->GetWhole()) continue;
            for (RM_entity* piece : OM_ask_referrers<RM_entity>(own, "body")) objects.push_back(piece);
            objects.push_back(own);
        }
        return objects;
    }

    // The face that was inside when its body was united with another one may come to light there.
    static std::vector<RM_entity*> asleep_elsewhere(tag_t maker, const std::vector<RM_output_s>& outputs) {
        auto objects = OM_ask_referrers<RM_entity>(TAG_ask_pointer_of_tag(maker), "feature");
        std::erase_if(objects, [&](const RM_entity* object) {
            return !object->IsAsleep() || !object->GetWhole() ||
                   std::ranges::count(outputs, object->m_body->GetFeature(), &RM_output_s::feature);
        });
        return objects;
    }

    bool take(const std::string& id, RM_entity* object) {
        const auto found = m_open.find(id);
        if (found == m_open.end()) return false;
        m_wanted[found->second].object = object;
        m_open.erase(found);
        return true;
    }

    // Finds the objects of what is wanted, and answers those whose faces and edges are gone, divided or healed.
    std::vector<RM_entity*> match(const std::vector<RM_output_s>& outputs) {
        std::vector<RM_entity*> objects, lost;
        for (const RM_output_s& output : outputs) std::ranges::copy(present(output), back_inserter(objects));
        follow_pieces(objects);
        for (RM_entity* object : objects) {
            const RM_piece_follower::Followed* followed = ask_followed(object);
            if (followed ? !followed->is_one : !take(object->GetId(), object)) lost.push_back(object);
        }
        std::unordered_set<std::string_view> open;
        std::set<tag_t> makers;
        for (const auto& [id, place] : m_open) {
            open.insert(whole(id));
            makers.insert(OM_ask_object_tag(m_wanted[place].feature));
        }
        for (const tag_t maker : makers)
            for (RM_entity* object : asleep_elsewhere(maker, outputs)) {
                if (!open.contains(whole(object->GetId()))) continue;
                objects.push_back(object);
                if (!take(object->GetId(), object)) lost.push_back(object);
            }
        note_born_divided(objects);
        return lost;
    }

    void follow_pieces(const std::vector<RM_entity*>& objects) {
        RM_piece_follower follower(objects);
        for (const auto& [body, place] : m_bodies) follower.add(*body, place + 1);
        for (RM_entity* piece : follower.ask_forgotten()) piece->m_before = RM_piece_before_s();
        for (RM_piece_follower::Followed& followed : follower.follow()) {
            if (followed.is_one) followed.is_one = take(m_wanted[followed.now.front()].id, followed.piece);
            m_followed.emplace(followed.piece, std::move(followed));
        }
    }
    const RM_piece_follower::Followed* ask_followed(RM_entity* object) const {  // null where its name has to tell
        const auto found = m_followed.find(object);
        return found == m_followed.end() ? nullptr : &found->second;
    }

    // A whole has an object of its own, also when it is in pieces from the start.
    void note_born_divided(const std::vector<RM_entity*>& objects) {
        std::unordered_set<std::string_view> known;
        for (const RM_entity* object : objects)
            if (object->GetWhole() && !object->IsPiece()) known.insert(object->GetId());
        for (const Wanted& wanted : m_wanted)
            if (wanted.body != no_body && whole(wanted.id) != wanted.id && known.insert(whole(wanted.id)).second)
                m_born_divided.push_back(
                    {std::string(whole(wanted.id)), wanted.kind, nullptr, wanted.feature, wanted.body});
    }

    void fill(Wanted& wanted) {
        RM_entity* body = wanted.body == no_body ? nullptr : m_wanted[wanted.body].object;
        if (!wanted.object) {
            if (body) {
                wanted.object = OM_create_object<RM_entity>();
                wanted.object->SetPart(body->GetPart());
            } else {
                wanted.object = OM_create_object<RM_entity>();
                wanted.object->InitDisplayable(wanted.feature->GetPart());
            }
            wanted.object->m_feature = wanted.feature;
        }
        RM_entity& object = *wanted.object;
        if (object.GetId() != wanted.id) object.m_id = wanted.id;
        if (object.m_body != body) object.m_body = body;
        object.put(wanted.kind, wanted.shape);
    }

    std::vector<const Wanted*> ask_remains(RM_entity* object) const {
        std::vector<const Wanted*> remains;
        if (const RM_piece_follower::Followed* followed = ask_followed(object)) {
            for (const std::size_t place : followed->now) remains.push_back(&m_wanted[place]);
        } else if (const auto family = m_families.find(whole(object->GetId())); family != m_families.end()) {
            remains = family->second;
            std::erase_if(remains, [&](const Wanted* one) { return !Zelt::is_kin(object->GetId(), one->id); });
        }
        return remains;
    }

    // A face or an edge that was divided stands for all its pieces, a piece for the whole that is healed. What is gone
    // sleeps. So does what closed parts may use since it was saved, but for pieces: another one may have their name by
    // the time they are back.
    void retire(RM_entity* object) {
        const auto remains = object->m_body ? ask_remains(object) : std::vector<const Wanted*>();
        const bool is_divided = !remains.empty() && object->GetId() == whole(object->GetId());
        if (!is_divided && !RM_is_needed(object)) {
            if (object->IsPiece() || !PART_storage::is_in_a_file(object)) return OM_delete_object(object);
            m_left_over.push_back(object);
        }
        RM_entity* body = remains.empty() ? object->m_body.get() : m_wanted[remains.back()->body].object;
        if (object->m_body != body) object->m_body = body;
        std::vector<Zelt::Shape> shapes;
        for (const Wanted* one : remains) shapes.push_back(one->shape);
        object->put(object->GetEntityKind(), shapes.empty() ? nullptr : *Zelt::group(shapes));
    }

    // A part that is changed and saved day by day doesn't grow by that. Those that were made last are kept.
    void limit_left_over() {
        constexpr std::size_t most = 5000;
        if (m_left_over.size() <= most) return;
        std::ranges::sort(m_left_over, std::greater(), [](const RM_entity* object) { return object->GetNumber(); });
        for (std::size_t i = most; i < m_left_over.size(); ++i) OM_delete_object(m_left_over[i]);
    }

    std::vector<Wanted> m_wanted, m_born_divided;
    std::vector<RM_entity*> m_left_over;  // asleep, and used by nothing that is open
    std::vector<std::pair<const Zelt::Body*, std::size_t>> m_bodies;  // and their places among the wanted
    std::unordered_map<RM_entity*, RM_piece_follower::Followed> m_followed;
    std::unordered_map<std::string_view, std::size_t> m_open;  // by id: the wanted that have no object yet
    std::unordered_map<std::string_view, std::vector<const Wanted*>> m_families;  // by what they are pieces of
};

void RM_update_entities(const std::vector<RM_output_s>& outputs) { RM_update{outputs}; }
RM_entity* RM_establish_piece(RM_entity* body, const std::string& id, RM_solid_subtype_e subtype) {
    return RM_update::establish(body, id, subtype);
}
RM_entity* RM_establish_entity(PART_member* feature, const std::string& id, RM_kind_s kind) {
    return RM_update::establish(feature, id, kind);
}
