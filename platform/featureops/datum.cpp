#include "featureops/datum.h"

#include "corebase/error.h"
#include "corebase/om_cast.h"
#include "featurecore/delete_cm.h"
#include "featureops/feature_types.h"
#include "featureops/history.h"
#include "modelstore/unit.h"
#include "modelstore/update.h"
#include "modelstore/update_rounds.h"

using namespace QDS;
using Zelt::Frame;

static const OM::Class<DATUM_offset_plane, MODL_feature> datum_class{"QDS::DATUM_offset_plane", "QDS::DATUM", 1};

static bool differ(const Frame& a, const Frame& b) {
    constexpr double noise = 1e-9;
    return Zelt::length(a.origin - b.origin) > noise || Zelt::length(a.x - b.x) > noise ||
           Zelt::length(a.z - b.z) > noise;
}

DATUM_offset_plane* DATUM_offset_plane::Create(const RM_entity* base, const std::string& distance,
                                               std::string* reason) {
    const Zelt::Result<Frame> plane = MODL_ask_face_frame(base->GetShape());
    *reason = plane.error.text;
    return plane ? Create(base->GetPart()->tag(), base, *plane, distance, reason) : nullptr;
}

DATUM_offset_plane* DATUM_offset_plane::Create(tag_t part, const Frame& place, const std::string& distance,
                                               std::string* reason) {
    return Create(part, nullptr, place, distance, reason);
}

DATUM_offset_plane* DATUM_offset_plane::Create(tag_t part, const RM_entity* base, const Frame& place,
                                               const std::string& distance, std::string* reason) {
    const std::string number = std::to_string(MODL_feature_names(part).next_number());
    auto* datum = OM_create_object<DATUM_offset_plane>();
    datum->InitCreate(part, "Datum Plane", ("Datum Plane(" + number + ")").c_str());
    if (base) {
        if (FEATURE_RECORD* maker = frec_by_eid(base->tag())) datum->AddParent(maker);
        datum->m_base = TAG_ask<RM_entity>(base->tag());
    }
    datum->m_given = MODL_given_s{.revision = 1, .place = place};

    *reason = MODL_add_parameter(datum, "plane" + number + "_", "distance", distance,
                                 Part::Unit::GetDefaultType(part, MEASURE_LENGTH));
    if (!reason->empty()) return nullptr;
    const int error = MODL_build_now(datum);
    if (error) *reason = ERROR_decode(error);
    return error ? nullptr : datum;
}

std::vector<MODL_reference_s> DATUM_offset_plane::GetReferences() const {
    if (!m_base) return {};
    return {{m_base->GetSubtype() == RM_face && m_base->GetWhole() ? "face" : "plane", m_base}};
}

int DATUM_offset_plane::TakeGivenOf(const MODL_feature& original, const Frame& to) {
    const MODL_given_s* given = original.GetGiven();
    m_given = MODL_given_s{.revision = given->revision, .place = MODL_placed(given->place, to)};
    return 0;
}

void DATUM_offset_plane::FollowCopies(const MODL_feature& original, const CopyOf& copy_of) {
    m_base = copy_of(static_cast<const DATUM_offset_plane&>(original).m_base);
}

// ---- Following ----
void DATUM_offset_plane::Follow() {
    if (!m_base || m_base->IsAsleep()) return;  // where the base was last stays noted
    const Zelt::Result<Frame> plane = MODL_ask_present_frame_on(this, m_base->GetShape());
    if (!plane || !differ(*plane, m_given->place)) return;
    m_given = MODL_given_s{.revision = m_given->revision + 1, .place = *plane};
    UPDATE_allow_another_round(tag());
}

static int follow_bases(const std::vector<tag_t>& changed) {
    for (const tag_t tag : changed)
        if (const auto* base = OM_cast_tag<RM_entity>(tag))
            for (DATUM_offset_plane* datum : OM_ask_referrers<DATUM_offset_plane>(base, "datum_base")) datum->Follow();
    return 0;
}
[[maybe_unused]] static const bool registered = (UPDATE_register_evaluator(UPDATE_datums, follow_bases), true);
