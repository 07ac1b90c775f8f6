#include "shapeops/extract.h"

#include <set>

#include "corebase/error_texts.h"
#include "corebase/l10n.h"
#include "featurecore/delete_cm.h"
#include "featurecore/references.h"
#include "featurecore/update_marks.h"
#include "featureops/history.h"
#include "modelstore/condemned.h"
#include "modelstore/object_facts.h"
#include "modelstore/part_copy.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "occtree/original.h"
#include "shapeops/extract_source.h"
#include "shapeops/linked_piece.h"
#include "spacework/so_method.h"
#include "undoledger/undo.h"

using namespace QDS;
using Trouble = EXTRACT_trouble;

static const OM::Class<EXTRACT_link, MODL_feature> link_class{"QDS::EXTRACT_link", "QDS::EXTRACT", 1};

static const ERROR_texts texts{
    {EXTRACT_cannot_link, "This object cannot be linked."},
    {EXTRACT_other_kind, "A link can only be given geometry of its own kind."},
    {EXTRACT_circular, "The link would close a circle: this geometry is derived from the part that is to get it."},
    {EXTRACT_bad_mirror, "A mirror has to be a datum plane or a flat face."},
    {EXTRACT_not_together, "One link can hold only curves of one component, or faces of one body."}};

static const char* type_of(EXTRACT_kind kind) {
    constexpr const char* types[] = {
        "Linked Point",      "Linked Composite Curve", "Linked Sketch", "Linked Datum Axis", "Linked Datum Plane",
        "Linked Datum CSYS", "Linked Routing Object",  "Linked Face",   "Linked Body"};
    return types[static_cast<int>(kind)];
}

// ---- Circles ----
// Goes upstream through features, smart objects and links, and asks of each link on the way.
static bool is_derived_through(tag_t source, const std::function<bool(const EXTRACT_link&)>& counts) {
    std::set<tag_t> seen;
    for (std::vector waiting{source}; !waiting.empty();) {
        const tag_t next = OCC_ask_original(waiting.back());
        waiting.pop_back();
        if (SO_is_so(next) && seen.insert(next).second) std::ranges::copy(SO_ask_parents(next), back_inserter(waiting));
        const std::vector<MODL_feature*> makers = EXTRACT_ask_makers(next);
        MODL_features features(makers.begin(), makers.end());
        MODL_add_ancestors(features);
        for (const MODL_feature* feature : features) {
            const auto* link = dynamic_cast<const EXTRACT_link*>(feature);
            if (!link || !seen.insert(link->tag()).second) continue;
            if (counts(*link)) return true;
            const EXTRACT_request_s followed = link->GetRequest();
            std::ranges::copy(followed.sources, back_inserter(waiting));
            if (followed.mirror_plane) waiting.push_back(followed.mirror_plane);
        }
    }
    return false;
}

bool EXTRACT_would_close_circle(tag_t part, tag_t source) {
    return PART_ask_part_of_object(OCC_ask_original(source)) != part &&
           is_derived_through(source, [&](const EXTRACT_link& link) {
               return link.GetSourcePart() == part || PART_ask_part_of_object(link.GetRequest().mirror_plane) == part;
           });
}

// ---- Defining ----
static int check(const EXTRACT_request_s& request, EXTRACT_kind kind) {
    const auto home_of = [&](tag_t source) {
        const tag_t prototype = OCC_ask_original(source);
        return std::pair(OCC_ask_part_occurrence(source), kind == EXTRACT_kind::faces
                                                              ? ES_solid_ask_body(prototype)
                                                              : PART_ask_part_of_object(prototype));
    };
    if (request.sources.empty() || (request.xform && request.xform->GetPart()->tag() != request.part))
        return EXTRACT_cannot_link;
    if (request.sources.size() > 1 && kind != EXTRACT_kind::curves && kind != EXTRACT_kind::faces)
        return EXTRACT_not_together;
    for (const tag_t source : request.sources) {
        const std::optional<EXTRACT_kind> its_kind = EXTRACT_ask_kind_for(source);
        if (!its_kind) return EXTRACT_cannot_link;
        if (its_kind != kind) return EXTRACT_other_kind;
        if (home_of(source) != home_of(request.sources.front())) return EXTRACT_not_together;
        if (request.associative && EXTRACT_would_close_circle(request.part, source)) return EXTRACT_circular;
    }
    if (!request.mirror_plane) return 0;
    if (!EXTRACT_ask_shape(OCC_ask_original(request.mirror_plane))) return EXTRACT_bad_mirror;
    return request.associative && EXTRACT_would_close_circle(request.part, request.mirror_plane) ? EXTRACT_circular : 0;
}

static int oldest_stamp(const PART_part& part) {
    for (int number = 1; number <= part.GetLastNumber(); ++number)
        if (const PART_member* member = part.GetMember(number)) return member->GetIdentity().stamp;
    return 0;
}

static MODL_features ask_makers(const std::vector<tag_t>& sources) {
    MODL_features makers;
    for (const tag_t source : sources)
        for (MODL_feature* maker : EXTRACT_ask_makers(source)) makers.insert(maker);
    return makers;
}

// A point that was made for the link alone stands for what it follows in another part.
static std::vector<OM::Object*> ask_origins(OM::Object* source) {
    std::vector<OM::Object*> waiting{source}, origins;
    for (std::size_t i = 0; i < waiting.size(); ++i) {
        const tag_t next = OM_ask_object_tag(waiting[i]);
        if (RM_ask_condemned_state(next) && SO_parms::Of(next))
            std::ranges::copy(SO_parms::Of(next)->GetParents(), back_inserter(waiting));
        else if (dynamic_cast<PART_stub*>(waiting[i]) && !std::ranges::count(origins, waiting[i]))
            origins.push_back(waiting[i]);
    }
    return origins.empty() ? std::vector{source} : origins;
}

int EXTRACT_link::define(const EXTRACT_request_s& request, EXTRACT_renewal_s* renewal) {
    const auto refer = [&](tag_t object) {
        return PART_refer(GetPart(), TAG_ask_pointer_of_tag(OCC_ask_original(object)));
    };
    const auto xform_for = [&](tag_t object, IP_xform* given) -> IP_xform* {
        if (!object || given) return object ? given : nullptr;
        return request.position_independent ? IP_create_pilo_xform(request.part)
                                            : IP_create_xform(request.part, object, m_xform);
    };
    const auto* first = static_cast<PART_member*>(PART_resolve(ask_origins(refer(request.sources.front())).front()));
    if (first->GetPart()->tag() != GetSourcePart()) m_roles = std::map<std::string, std::string>();

    std::vector<Object*> sources;
    std::ranges::transform(request.sources, back_inserter(sources), refer);
    const bool keeps_timestamp = IsAtTimestamp() && sources == m_sources.get();
    m_sources = sources;
    m_source_part = dynamic_cast<PART_stub*>(PART_refer(GetPart(), first->GetPart()));
    m_source_name = first->GetUserObjectName();
    m_source_stamp = first->GetIdentity().stamp;
    m_oldest_stamp = oldest_stamp(*first->GetPart());
    if (!request.at_timestamp) {
        m_timestamp = std::nullopt;
        m_timestamp_features = std::vector<int>();
    } else if (!keeps_timestamp) {
        keep_timestamp();
    }

    set_xforms(xform_for(request.sources.front(), request.xform),
               xform_for(request.mirror_plane, request.mirror_xform));
    m_mirror = request.mirror_plane ? std::vector{refer(request.mirror_plane)} : std::vector<Object*>();
    m_fixed_mirror = request.mirror_plane ? std::nullopt : request.fixed_mirror;
    m_accepted = false;
    if (m_kind == EXTRACT_kind::body && !m_density.get()) m_density = 0;  // what the copy may have is its user's own

    if (GetTrouble() > Trouble::component_suppressed) return EXTRACT_cannot_link;
    if (const int error = EXTRACT_follower::copy(*this, true, renewal)) return error;
    m_made_as_copy = !request.associative;
    if (!request.associative) Break();
    IP_note_linked_pieces(*this);
    return 0;
}

int EXTRACT_create(const EXTRACT_request_s& request, EXTRACT_link** made) {
    if (made) *made = nullptr;
    const auto kind = EXTRACT_ask_kind_for(request.sources.empty() ? NULL_TAG : request.sources.front());
    if (!kind || !TAG_ask<PART_part>(request.part)) return EXTRACT_cannot_link;
    if (const int error = check(request, *kind)) return error;

    UNDO_change change("Link", UNDO_hidden);
    const std::string name = request.names ? request.names->next_name(type_of(*kind))
                                           : MODL_feature_names(request.part).next_name(type_of(*kind));
    auto* link = OM_create_object<EXTRACT_link>();
    link->InitCreate(request.part, type_of(*kind), name.c_str());
    link->m_kind = *kind;
    if (const int error = link->define(request)) return error;
    if (const int error = MODL_build_now(link)) return error;
    if (const int error = kind == EXTRACT_kind::csys ? link->create_csys(request.sources.front()) : 0) return error;
    if (kind == EXTRACT_kind::routing) RM_facts(link->GetOutputs().front()).kind = RM_kind_s{RM_routing_port};
    change.keep();
    if (made) *made = link;
    return 0;
}

EXTRACT_request_s EXTRACT_link::GetRequest() const {
    Object* mirror = m_mirror.size() ? m_mirror[0] : nullptr;
    const auto* stub = dynamic_cast<const PART_stub*>(mirror);
    const tag_t plane =
        OM_ask_object_tag(PART_resolve(mirror) || !stub || stub->IsBroken() ? PART_resolve(mirror) : mirror);
    return {
        GetPart()->tag(), GetSources(), IsAssociative(), IsAtTimestamp(), m_xform && m_xform->IsPositionIndependent(),
        m_xform,          plane,        m_fixed_mirror,  m_mirror_xform};
}

int EXTRACT_link::Redefine(const EXTRACT_request_s& wanted, EXTRACT_renewal_s* renewal) {
    EXTRACT_request_s request = wanted;
    request.part = GetPart()->tag();
    if (const int error = check(request, m_kind)) return error;
    const auto comes_from_here = [&](tag_t source) {
        return is_derived_through(source, [&](const EXTRACT_link& link) { return &link == this; });
    };
    if (std::ranges::any_of(request.sources, comes_from_here) || comes_from_here(request.mirror_plane))
        return EXTRACT_circular;
    UNDO_change change("Link", UNDO_hidden);
    const int error = define(request, renewal);
    if (!error) change.keep();
    return error;
}

// ---- Breaking ----
void EXTRACT_link::set_xforms(IP_xform* xform, IP_xform* of_mirror) {
    const std::set<IP_xform*> before{m_xform, m_mirror_xform};
    m_xform = xform;
    m_mirror_xform = of_mirror;
    for (IP_xform* former : before)
        if (former && former->referrers().empty()) OM_delete_object(former);
}

void EXTRACT_link::Break() {
    if (!IsAssociative()) return;
    m_source_file = GetSourceFile();
    m_source_name = GetSourceName();
    m_sources = std::vector<Object*>();
    m_mirror = std::vector<Object*>();
    m_source_part = nullptr;
    m_out_of_date = false;
    m_frozen = false;
    set_xforms(nullptr, nullptr);
}

void EXTRACT_link::AcceptBroken() {
    if (IsNewlyBroken()) m_accepted = true;
}

void EXTRACT_link::cascade_destroy() {
    if (GetPart() && !GetPart()->is_being_deleted()) set_xforms(nullptr, nullptr);
    OM_delete_object(m_csys);
    MODL_feature::cascade_destroy();
}

void EXTRACT_link::loaded() {
    const bool is_sound = GetType() == type_of(m_kind) && (!m_source_part || m_source_part->IsForPart());
    if (!is_sound) OM::Archive::refuse("a link is unsound");
    MODL_feature::loaded();
}

// ---- What it follows ----
static tag_t as_known(OM::Object* reference) {
    return OM_ask_object_tag(PART_resolve(reference) ? PART_resolve(reference) : reference);
}
std::vector<tag_t> EXTRACT_link::GetSources() const {
    std::vector<tag_t> sources;
    for (Object* source : m_sources.get())
        if (source) sources.push_back(as_known(source));
    return sources;
}
std::vector<tag_t> EXTRACT_link::GetOrigins() const {
    std::vector<tag_t> origins;
    for (Object* source : m_sources.get())
        if (source) std::ranges::transform(ask_origins(source), back_inserter(origins), as_known);
    return origins;
}

std::vector<MODL_reference_s> EXTRACT_link::GetReferences() const {
    std::vector<MODL_reference_s> references;
    for (const tag_t source : GetOrigins())
        references.push_back({"source " + std::to_string(references.size() + 1), TAG_ask<PART_member>(source)});
    if (Object* mirror = m_mirror.size() && !references.empty() ? m_mirror[0] : nullptr)
        references.push_back({"mirror", TAG_ask<PART_member>(as_known(mirror))});
    return references;
}

tag_t EXTRACT_link::GetSourcePart() const {
    if (!IsAssociative()) return NULL_TAG;
    return OM_ask_object_tag(m_source_part ? m_source_part->GetTarget() : GetPart());
}

std::string EXTRACT_link::GetSourceFile() const {
    if (!IsAssociative()) return m_source_file;
    return m_source_part ? m_source_part->GetFile() : GetPart()->GetFile();
}

std::string EXTRACT_link::GetSourceName() const {
    const Object* first = m_sources.size() ? PART_resolve(ask_origins(m_sources[0]).front()) : nullptr;
    return first ? OM_ask_user_name(first->tag()) : m_source_name.get();
}

void EXTRACT_link::keep_timestamp() {
    const MODL_features makers = ask_makers(GetSources());
    std::vector<int> counted;
    for (const MODL_feature* maker : makers) counted.push_back(maker->GetNumber());
    std::ranges::sort(counted);
    m_timestamp = makers.empty() ? 0 : (*makers.rbegin())->GetTimestamp();
    m_timestamp_features = std::move(counted);
}

// Where features were reordered since, all count up to the last of those that did.
std::optional<int> EXTRACT_link::ask_timestamp() const {
    std::optional<int> timestamp = m_timestamp;
    if (!timestamp) return timestamp;
    for (const MODL_feature* maker : ask_makers(GetSources()))
        if (std::ranges::binary_search(m_timestamp_features.get(), maker->GetNumber()))
            timestamp = maker->GetTimestamp();
    return timestamp;
}

FEATURE_RECORD* EXTRACT_link::GetTimestampFeature() const {
    if (!IsAtTimestamp()) return nullptr;
    const int timestamp = *ask_timestamp();
    FEATURE_RECORD* last = nullptr;
    for (MODL_feature* maker : ask_makers(GetSources()))
        if (maker->GetTimestamp() <= timestamp) last = maker;
    return last;
}

// ---- What it makes ----
std::vector<tag_t> EXTRACT_link::GetOutputs() const {
    std::vector<tag_t> outputs;
    if (m_csys) outputs.push_back(m_csys->tag());
    for (const RM_entity* entity : RM_ask_entities_of_feature(tag()))
        if (!entity->GetWhole()) outputs.push_back(entity->tag());
    return outputs;
}

std::vector<EXTRACT_link::Pair> EXTRACT_link::GetPairs() const {
    if (GetTrouble() != Trouble::none) return {};
    std::map<std::string, tag_t> outputs;
    for (const RM_entity* entity : RM_ask_entities_of_feature(tag())) {
        outputs[entity->GetId()] = entity->tag();
        outputs.emplace(EXTRACT_whole(entity->GetId()), entity->tag());
    }
    std::vector<Pair> pairs;
    const auto add = [&](tag_t source, const std::string& id) {
        if (const auto output = outputs.find(id); source && output != outputs.end())
            pairs.push_back({source, output->second});
    };
    if (m_csys) pairs.push_back({GetSources().front(), m_csys->tag()});
    if (GetKind() == EXTRACT_kind::body) add(GetSources().front(), RM_make_id(*this, "body"));
    for (const EXTRACT_original_s& piece : EXTRACT_read_sources(m_kind, GetSources(), ask_timestamp()).pieces)
        if (const auto id = m_ids->find(piece.key); id != m_ids->end()) add(piece.entity, id->second);
    return pairs;
}

tag_t EXTRACT_link::GetOutput(tag_t source) const {
    const std::vector<Pair> pairs = GetPairs();
    const auto found = std::ranges::find(pairs, OCC_ask_original(source), &Pair::source);
    return found == pairs.end() ? NULL_TAG : found->output;
}
tag_t EXTRACT_link::GetSource(tag_t output) const {
    const std::vector<Pair> pairs = GetPairs();
    const auto found = std::ranges::find(pairs, OCC_ask_original(output), &Pair::output);
    return found == pairs.end() ? NULL_TAG : found->source;
}

// ---- How it stands ----
// A file is another one when nothing in it was made in the session of the source, or of the oldest thing beside it.
static bool is_other_file(const OM::Object& part, int stamp, int oldest) {
    const std::vector<PART_member*> members = OM_ask_referrers<PART_member>(&part, "part");
    return !members.empty() && std::ranges::none_of(members, [&](const PART_member* member) {
        return member->GetIdentity().stamp == stamp || member->GetIdentity().stamp == oldest;
    });
}

static Trouble trouble_with(OM::Object* reference, Trouble lost, bool looks_into_files) {
    if (const OM::Object* object = PART_resolve(reference))
        return EXTRACT_is_asleep(object->tag()) ? Trouble::source_asleep : Trouble::none;
    const auto* stub = dynamic_cast<PART_stub*>(reference);
    if (!stub || stub->IsBroken()) return lost;
    if (!looks_into_files) return Trouble::not_loaded;
    if (!PART_file_exists_already(stub->GetFile())) return Trouble::file_missing;
    return PART_may_hold(stub->GetFile(), stub->GetPartId()) ? Trouble::not_loaded : Trouble::source_replaced;
}

static Trouble trouble_with(const IP_xform* xform, Trouble changed) {
    const Trouble by_state[] = {Trouble::none, Trouble::component_suppressed, Trouble::not_loaded, changed};
    return xform ? by_state[xform->GetState()] : changed;
}

Trouble EXTRACT_link::FindTrouble(bool looks_into_files) const {
    if (!IsAssociative() || !m_sources.size()) return Trouble::broken;
    const auto trouble_with_object = [&](Object* reference, Trouble lost) {
        return trouble_with(reference, lost, looks_into_files);
    };
    Trouble worst = trouble_with(m_xform, Trouble::assembly_changed);
    for (Object* source : m_sources.get()) {
        Trouble own = trouble_with_object(source, Trouble::source_deleted);
        if (own == Trouble::none && EXTRACT_ask_kind_for(PART_resolve(source)->tag()) != GetKind())
            own = Trouble::source_asleep;  // it has become something else
        for (Object* origin : ask_origins(source))
            own = std::max(own, trouble_with_object(origin, Trouble::source_deleted));
        worst = std::max(worst, own);
    }
    if (worst == Trouble::source_asleep && IsAtTimestamp() &&
        EXTRACT_were_there(m_kind, GetSources(), *ask_timestamp()))
        worst = Trouble::none;
    if (m_mirror.size())
        worst = std::max({worst, trouble_with_object(m_mirror[0], Trouble::mirror_missing),
                          trouble_with(m_mirror_xform, Trouble::mirror_assembly_changed)});
    const Object* part = m_source_part ? m_source_part->GetTarget() : nullptr;
    const bool is_replaced = looks_into_files && worst == Trouble::source_deleted && part &&
                             is_other_file(*part, m_source_stamp, m_oldest_stamp);
    return is_replaced ? Trouble::source_replaced : worst;
}

bool EXTRACT_link::IsNewlyBroken(Trouble trouble) const {
    return trouble > Trouble::file_missing && trouble != Trouble::broken && !m_accepted;
}

DUC_state EXTRACT_link::GetState() const {
    const Trouble trouble = FindTrouble(false);
    if (IsOutOfDate() || IsNewlyBroken(trouble) || trouble == Trouble::source_asleep ||
        trouble == Trouble::component_suppressed)
        return DUC_out_of_date;
    return trouble == Trouble::not_loaded ? DUC_last_known : DUC_current;
}
[[maybe_unused]] static const bool can_keep = FREC_register_keepers(
    {.are = [](const PART_member& member) { return typeid(member) == typeid(EXTRACT_link); },
     .ask_state = [](const PART_member& link) { return static_cast<const EXTRACT_link&>(link).GetState(); },
     .sight = FREC_sees_bodies});

bool EXTRACT_link::LacksData() const {
    const Trouble trouble = GetTrouble();
    return trouble == Trouble::not_loaded || trouble == Trouble::file_missing;
}

std::string EXTRACT_link::GetStatusText() const {
    const std::string trouble = GetTroubleText();
    return trouble.empty() ? nat110("Up to Date") : trouble;
}
std::string EXTRACT_link::GetTroubleText() const {
    constexpr const char* by_trouble[] = {"",
                                          "Inactive (Source Suppressed)",
                                          "Inactive (Component Suppressed)",
                                          "Source Not Loaded",
                                          "Source File Not Found",
                                          "Broken (Assembly Changed)",
                                          "Broken (Mirror Plane Deleted)",
                                          "Broken (Assembly Changed)",
                                          "Broken (Source Deleted)",
                                          "Broken (Source File Replaced)",
                                          "Broken"};
    if (IsSuppressed()) return nat110("Suppressed");
    const Trouble trouble = GetTrouble();
    if (trouble == Trouble::none && (m_frozen || DUC_ask_part_status(GetPart()->tag())))
        return nat110(m_out_of_date ? "Frozen (Out of Date)" : "Frozen");
    if (trouble == Trouble::none && DUC_is_behind(tag())) return nat110("Out of Date");
    if (trouble == Trouble::none && IsJoined()) return nat110("Inactive (Source Joined)");
    if (trouble == Trouble::not_loaded && GetSourcePart()) return nat110("Assembly Not Loaded");
    if (trouble == Trouble::none) return "";
    return nat110(((IsNewlyBroken() ? "Newly " : "") + std::string(by_trouble[static_cast<int>(trouble)])).c_str());
}

// ---- Finding ----
EXTRACT_link* EXTRACT_ask_link(tag_t object) {
    const tag_t prototype = OCC_ask_original(object);
    const auto* entity = TAG_ask<RM_entity>(prototype);
    if (entity && entity->GetType() == RM_csys) {
        const std::vector<EXTRACT_link*> owners = OM_ask_referrers<EXTRACT_link>(entity, "link_csys");
        return owners.empty() ? nullptr : owners.front();
    }
    return TAG_ask<EXTRACT_link>(entity ? OM_ask_object_tag(entity->GetFeature()) : prototype);
}

static std::vector<EXTRACT_link*> links_through(const OM::Object* reference) {
    std::vector<EXTRACT_link*> links = OM_ask_referrers<EXTRACT_link>(reference, "link_sources");
    links.erase(std::unique(links.begin(), links.end()), links.end());
    return links;
}

std::vector<EXTRACT_link*> EXTRACT_ask_links_of_source(tag_t source) {
    const OM::Object* prototype = TAG_ask<PART_member>(OCC_ask_original(source));
    std::vector<EXTRACT_link*> links = links_through(prototype);
    for (const PART_stub* stub : OM_ask_referrers<PART_stub>(prototype, "target"))
        std::ranges::copy(links_through(stub), back_inserter(links));
    std::ranges::sort(links, {}, &EXTRACT_link::tag);
    return links;
}

std::vector<EXTRACT_link*> EXTRACT_ask_links_of_source(tag_t source, const IP_xform& xform) {
    OM::Object* prototype = TAG_ask<PART_member>(OCC_ask_original(source));
    std::vector<EXTRACT_link*> links = links_through(PART_refer(xform.GetPart(), prototype));
    std::erase_if(links,
                  [&](const EXTRACT_link* link) { return !link->GetXform() || !link->GetXform()->IsSameAs(xform); });
    return links;
}

std::vector<EXTRACT_link*> EXTRACT_ask_followers(tag_t source) {
    const auto* prototype = TAG_ask<PART_member>(OCC_ask_original(source));
    std::vector<EXTRACT_link*> links;
    if (dynamic_cast<const OCC_instance*>(prototype)) return links;  // its users follow what is in it
    for (PART_member* user : CM_ask_users(prototype))
        if (auto* link = dynamic_cast<EXTRACT_link*>(user);
            link && std::ranges::count(link->GetOrigins(), prototype->tag()))
            links.push_back(link);
    return links;
}

// ---- What a delete has to know: a link outlives its sources, its mirror plane and the components between ----
static std::vector<tag_t> ask_followed(const PART_member* object) {
    const auto* link = static_cast<const EXTRACT_link*>(object);
    std::vector<tag_t> followed = link->GetOrigins();
    if (const tag_t plane = link->GetRequest().mirror_plane) followed.push_back(plane);
    return followed;
}

[[maybe_unused]] static const bool registered = [] {
    DELETE_CM_register_users(
        {[](const PART_member* object) { return dynamic_cast<const EXTRACT_link*>(object) != nullptr; }, ask_followed,
         nullptr,
         [](const PART_member* link) -> PART_member* {
             return static_cast<const EXTRACT_link*>(link)->GetCoordinateSystem();
         },
         [](const PART_member* link) { return static_cast<const EXTRACT_link*>(link)->IsAtTimestamp(); }});
    return true;
}();
