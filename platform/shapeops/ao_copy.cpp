#include "shapeops/ao_copy.h"

#include "shapeops/deviation.h"

using namespace QDS;

namespace {
class Placer {  // of all that settings say of a place or a direction
public:
    explicit Placer(const Math::Transform& place) : m_place(place) {}
    static bool takes_all() { return true; }

    template <class T> void operator()(std::string_view key, T& value, const AO_row_s& = {}) const {
        using Plane = MSAO_PARM_s::Plane;
        const bool is_colour = key.ends_with("Color");
        if constexpr (std::is_same_v<T, Plane>)
            value = {m_place(value.origin), m_place(value.x), m_place(value.y)};
        else if constexpr (std::is_same_v<T, Math::Point3> || std::is_same_v<T, Math::Matrix3>)
            value = m_place(value);
        else if constexpr (std::is_same_v<T, Math::Vector3>)
            value = is_colour ? value : m_place(value);
    }

private:
    const Math::Transform& m_place;
};
}  // namespace

template <class Parms>
static AO* copy_as(const AO& original, const std::vector<tag_t>& targets, const Math::Transform& place) {
    auto parms = original.GetParms<Parms>();
    AO_convert_lengths(&parms, place.scale, 1);
    Math::Transform rigid = place;
    rigid.scale = 1;
    Placer placer(rigid);
    parms.rows(placer);
    return AO::Create(targets, parms);
}

template <class... Parms> static auto copiers_of() {
    return std::map<int, decltype(&copy_as<DRAO_PARM_s>)>{{Parms::kind, copy_as<Parms>}...};
}

AO* AO_copy(const AO& original, const std::vector<tag_t>& targets, const std::vector<tag_t>& guides,
            const Math::Transform& place) {
    static const auto& copiers =
        *new auto(copiers_of<CAAO_PARM_s, CCAO_PARM_s, CSAO_PARM_s, MSAO_PARM_s, SSAO_PARM_s, SIAO_PARM_s, DRAO_PARM_s,
                             FAAO_PARM_s, FCAO_PARM_s, HPAO_PARM_s, LRAO_PARM_s, SCAO_PARM_s, DDAO_PARM_s>());
    const auto copier = copiers.find(original.GetKind());
    AO* copy = copier == copiers.end() ? AO::Create(targets, original.GetKind(), original.GetSettings())
                                       : copier->second(original, targets, place);
    if (copy) copy->SetGuides(guides);
    return copy;
}
