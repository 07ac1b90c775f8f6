// What a feature is built from, as one number.
#pragma once
#include <string_view>

#include "featureops/modl.h"
#include "modelstore/solid_pieces.h"

// FNV-1a, since digests are saved and std::hash may differ from one build to the next.
class MODL_digest {
public:
    void add(std::string_view bytes) {
        constexpr MODL_digest_t prime = 0x100000001b3;
        for (const unsigned char byte : bytes) m_value = (m_value ^ byte) * prime;
        m_value *= prime;  // ends the text
    }
    template <class Number>
    requires std::is_arithmetic_v<Number>
    void add(Number number) { add({reinterpret_cast<const char*>(&number), sizeof number}); }
    void add_presence(const QDS::RM_entity& piece) {
        if (!piece.GetFeature()) return;
        for (const PART_member* maker : RM_ask_makers(&piece))  // with which it leaves the model and comes back
            if (const auto* feature = dynamic_cast<const FEATURE_RECORD*>(maker)) add(int(feature->IsSuppressed()));
    }
    void add_absence(const QDS::RM_entity& piece) {  // the same, but nothing while all of them are in the model
        if (!piece.GetFeature()) return;
        for (const PART_member* maker : RM_ask_makers(&piece))
            if (const auto* feature = dynamic_cast<const FEATURE_RECORD*>(maker); feature && feature->IsSuppressed())
                add(feature->GetNumber());
    }
    void add_form(const QDS::RM_entity& piece) {  // of what no feature has made: nobody else tells of its changes
        if (piece.GetFeature() || !piece.GetShape()) return;
        const QDS::Zelt::Form form = *QDS::Zelt::form(piece.GetShape());
        for (const QDS::Zelt::Vec3& at : {form.at.origin, form.at.x, form.at.z})
            for (const double number : {at.x, at.y, at.z}) add(number);
        for (const double number : {form.radius, form.u0, form.u1}) add(number);
    }
    MODL_digest_t value() const { return m_value; }

private:
    MODL_digest_t m_value = 0xcbf29ce484222325;
};
