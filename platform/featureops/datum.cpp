#include "featureops/datum.h"

#include "corebase/error.h"
#include "corebase/om_cast.h"
#include "featurecore/delete_cm.h"
#include "featureops/feature_types.h"
#include "featureops/history.h"
#include "modelstore/unit.h"

using namespace QDS;
using Zelt::Frame;

static const OM::Class<DATUM_offset_plane, MODL_feature> datum_class{"QDS::DATUM_offset_plane", "QDS::DATUM", 1};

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
    m_given = MODL_given_s{.revision = original.GetGiven()->revision,
                           .place = MODL_placed(MODL_ask_last_place(original), to)};
    return 0;
}

void DATUM_offset_plane::FollowCopies(const MODL_feature& original, const CopyOf& copy_of) {
    m_base = copy_of(static_cast<const DATUM_offset_plane&>(original).m_base);
}

Zelt::Result<Frame> DATUM_offset_plane::FindPlace(const ShapeOf& shape_of) const {
    const Zelt::Shape base = shape_of(m_base);
    return base ? MODL_ask_face_frame(base) : Zelt::Result<Frame>{{}, {Zelt::nothing_there, ""}};
}
