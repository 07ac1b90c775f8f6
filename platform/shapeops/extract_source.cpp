#include "shapeops/extract_source.h"

#include <set>

#include "featureops/history.h"
#include "featureops/type_rules.h"
#include "modelaid/neighbours.h"
#include "modelstore/object_facts.h"
#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"
#include "occtree/original.h"
#include "spacework/csystem.h"
#include "zelt/lineage.h"

using namespace QDS;

Zelt::Shape EXTRACT_ask_shape(tag_t prototype) {
    const auto* entity = TAG_ask<RM_entity>(prototype);
    return entity ? entity->GetShape() : nullptr;
}

bool EXTRACT_is_asleep(tag_t prototype) {
    const auto* feature = TAG_ask<FEATURE_RECORD>(prototype);
    return feature ? feature->IsSuppressed() : !EXTRACT_ask_shape(prototype);
}

std::string EXTRACT_whole(const std::string& key) { return key.substr(0, key.find('@')); }

std::vector<MODL_feature*> EXTRACT_ask_makers(tag_t prototype) {
    if (const auto* body = TAG_ask<RM_entity>(ES_solid_ask_body(prototype))) {
        const MODL_features features = MODL_ask_features_of_body(body);
        return {features.begin(), features.end()};
    }
    const auto* entity = TAG_ask<RM_entity>(prototype);
    auto* feature = TAG_ask<MODL_feature>(entity ? OM_ask_object_tag(entity->GetFeature()) : prototype);
    return feature ? std::vector{feature} : std::vector<MODL_feature*>();
}

// ---- Kinds ----
static std::vector<RM_entity*> curves_of(tag_t feature) {
    std::vector<RM_entity*> curves = RM_ask_entities_of_feature(feature);
    std::erase_if(curves, [](const RM_entity* entity) { return !RM_is_curve_type(entity->GetType()); });
    return curves;
}

std::optional<EXTRACT_kind> EXTRACT_ask_kind_for(tag_t source) {
    using enum EXTRACT_kind;
    const tag_t prototype = OCC_ask_original(source);
    if (EXTRACT_is_asleep(prototype)) return {};
    if (const auto* feature = TAG_ask<FEATURE_RECORD>(prototype)) {
        if (curves_of(prototype).empty()) return {};
        return MODL_ask_rules(feature).serves == MODL_as_sketch ? sketch : curves;
    }
    switch (const int type = RM_ask_entity_type(prototype)) {
        case RM_point:
            return point;
        case RM_datum_axis:
            return datum_axis;
        case RM_datum_plane:
            return datum_plane;
        case RM_csys:
            return TAG_ask<CSYSTEM>(prototype) ? std::optional(csys) : std::nullopt;
        case RM_routing_port:
            return routing;
        case RM_sketch:
            return sketch;
        case RM_solid: {
            const int subtype = RM_ask_entity_subtype(prototype);
            return subtype == RM_body ? body : subtype == RM_face ? faces : curves;
        }
        default:
            return RM_is_curve_type(type) ? std::optional(curves) : std::nullopt;
    }
}

// ---- Reading ----
namespace {

class Reader {
public:
    explicit Reader(std::optional<int> timestamp) : m_timestamp(timestamp) {}

    void read_body(const RM_entity& body) {
        find_start(body.GetFeature());
        std::map<std::string, tag_t> present;
        for (const RM_entity* piece : RM_ask_entities_of_body(body.tag())) {
            if (!earlier(body)) add(piece->GetId(), word_for(*piece), piece->GetShape(), piece->tag());
            present[piece->GetId()] = piece->tag();
            present.emplace(EXTRACT_whole(piece->GetId()), piece->tag());
        }
        read.body = earlier(body) ? earlier(body)->shape : body.GetShape();
        if (!earlier(body)) return;
        for (const Zelt::Element& face : earlier(body)->faces) add(face.id, "face", face.shape, present[face.id]);
        for (const Zelt::Element& edge : earlier(body)->edges) add(edge.id, "edge", edge.shape, present[edge.id]);
    }

    void read_faces(const std::vector<tag_t>& sources) {
        const auto* first = TAG_ask<RM_entity>(sources.front());
        const std::vector<PART_member*> makers = RM_ask_makers(first);
        if (!makers.empty()) find_start(makers.front());
        if (const Zelt::Body* body = find_earlier(sources))
            read_earlier_faces(sources, *body);
        else  // or they came with another body
            read_present_faces(sources);
    }

    void read_csys(tag_t source) {
        const Zelt::Frame at = to_zelt(v6062(source));
        add("origin", "point", *Zelt::point(at.origin), NULL_TAG);
        for (const auto& [name, axis] : {std::pair<std::string, Zelt::Vec3>{"x", at.x}, {"y", at.y}, {"z", at.z}}) {
            add(name + " axis", "axis", *Zelt::datum_axis(at.origin, axis), NULL_TAG);
            add(name + " plane", "plane", *Zelt::datum_plane(at.origin, axis), NULL_TAG);
        }
    }

    void read_other(tag_t source) {
        if (auto* feature = TAG_ask<MODL_feature>(source)) {
            for (const RM_entity* curve : curves_of(source))
                add(curve->GetId(), "curve", curve->GetShape(), curve->tag());
            read.place = MODL_ask_own_start(feature).value_or(Zelt::Frame());  // where its curves are, too
            return;
        }
        const auto* entity = TAG_ask<RM_entity>(source);
        const Zelt::Body* body = entity && entity->GetWhole() ? earlier(*entity->GetWhole()) : nullptr;
        const Zelt::Shape then = body ? Zelt::shape_of(*body, entity->GetId()) : nullptr;
        const Zelt::Shape shape = then ? then : EXTRACT_ask_shape(source);
        const Zelt::Form form = *Zelt::form(shape);
        add(key_of(source), word_for(form), shape, source);
        if (form.endless) read.place = place_on(*entity, form.at);
        if (form.kind == Zelt::a_point) read.place.origin = form.at.origin;
    }

    // The body as it was, if that had all these faces or edges. Null where the present one counts.
    const Zelt::Body* find_earlier(const std::vector<tag_t>& pieces) {
        const auto* first = TAG_ask<RM_entity>(pieces.front());
        const Zelt::Body* body = first && first->GetWhole() ? earlier(*first->GetWhole()) : nullptr;
        const auto was_there = [&](tag_t piece) { return Zelt::find(*body, TAG_ask<RM_entity>(piece)->GetId()); };
        return body && std::ranges::all_of(pieces, was_there) ? body : nullptr;
    }

    EXTRACT_originals_s read;

private:
    void read_present_faces(const std::vector<tag_t>& sources) {
        std::set<tag_t> seen;
        for (const tag_t source : sources)
            for (const RM_entity* face : RM_ask_present(TAG_ask<RM_entity>(source))) {
                if (!seen.insert(face->tag()).second) continue;
                const std::string key = face->tag() == source ? "" : "@" + key_of(face->tag());
                add(key_of(source) + key, "face", face->GetShape(), face->tag());
            }
        std::map<std::string, const RM_entity*> edges;
        for (const tag_t tag : pxgted({seen.begin(), seen.end()})) {
            const auto* edge = TAG_ask<RM_entity>(tag);
            edges[edge->GetId()] = edge;
        }
        for (const auto& [id, edge] : edges) add(id, "edge", edge->GetShape(), edge->tag());
    }

    // What was one then may be in pieces now, and the other way round.
    void read_earlier_faces(const std::vector<tag_t>& sources, const Zelt::Body& body) {
        std::map<std::string, tag_t> present;
        for (const RM_entity* piece : RM_ask_entities_of_body(ES_solid_ask_body(sources.front())))
            present[piece->GetId()] = piece->tag();
        std::set<const Zelt::Element*> faces;
        for (const tag_t source : sources) {
            const std::vector<const Zelt::Element*> pieces = Zelt::present(body, TAG_ask<RM_entity>(source)->GetId());
            for (const Zelt::Element* face : pieces) {
                if (!faces.insert(face).second) continue;
                const bool is_one = pieces.size() == 1;
                const std::string key = is_one ? "" : face->id.substr(EXTRACT_whole(face->id).size());
                add(key_of(source) + key, "face", face->shape, is_one ? source : present[face->id]);
                for (const int edge : face->next)
                    add(body.edges[edge].id, "edge", body.edges[edge].shape, present[body.edges[edge].id]);
            }
        }
    }

    // What is built on a datum lies there as it would on the original.
    static Zelt::Frame place_on(const RM_entity& datum, const Zelt::Frame& at) {
        constexpr double noise = 1e-9;
        auto* feature = dynamic_cast<MODL_feature*>(datum.GetFeature());
        const std::optional<Zelt::Frame> start = feature ? MODL_ask_own_start(feature) : std::nullopt;
        if (!start || dot(start->z, at.z) < 1 - noise) return at;  // one of several, as a coordinate system has them
        return {at.origin, start->x, start->y, start->z};
    }

    static std::string key_of(tag_t source) { return std::to_string(TAG_ask<PART_member>(source)->GetNumber()); }
    static const char* word_for(const RM_entity& piece) { return piece.GetSubtype() == RM_face ? "face" : "edge"; }
    static const char* word_for(const Zelt::Form& form) {
        if (form.endless) return form.kind == Zelt::a_plane ? "plane" : "axis";
        return form.kind == Zelt::a_point ? "point" : "curve";
    }

    void find_start(PART_member* maker) {
        auto* feature = dynamic_cast<MODL_feature*>(maker);
        if (!feature) return;
        read.start = MODL_ask_own_start(feature);
        read.has_history = MODL_ask_rules(feature).has_history;
    }
    void add(const std::string& key, const char* word, const Zelt::Shape& shape, tag_t entity) {
        if (m_keys.insert(key).second) read.pieces.push_back({key, word, shape, entity});
    }
    const Zelt::Body* earlier(const RM_entity& body) {  // null where the present one counts
        if (!m_timestamp) return nullptr;
        const auto [known, is_new] = m_earlier.try_emplace(body.tag());
        if (is_new) known->second = MODL_ask_earlier_body(&body, *m_timestamp);
        return known->second ? &*known->second : nullptr;
    }

    const std::optional<int> m_timestamp;
    std::map<tag_t, std::optional<Zelt::Body>> m_earlier;
    std::set<std::string> m_keys;
};

}  // namespace

EXTRACT_originals_s EXTRACT_read_sources(EXTRACT_kind kind, const std::vector<tag_t>& sources,
                                         std::optional<int> timestamp) {
    Reader reader(timestamp);
    if (kind == EXTRACT_kind::body)
        reader.read_body(*TAG_ask<RM_entity>(sources.front()));
    else if (kind == EXTRACT_kind::faces)
        reader.read_faces(sources);
    else if (kind == EXTRACT_kind::csys)
        reader.read_csys(sources.front());
    else
        for (const tag_t source : sources) reader.read_other(source);
    return std::move(reader.read);
}

bool EXTRACT_were_there(EXTRACT_kind kind, const std::vector<tag_t>& sources, int timestamp) {
    Reader reader(timestamp);
    if (kind == EXTRACT_kind::faces) return reader.find_earlier(sources);
    return kind == EXTRACT_kind::curves && std::ranges::all_of(sources, [&](tag_t source) {
               return EXTRACT_ask_kind_for(source) == kind || reader.find_earlier({source});
           });
}
