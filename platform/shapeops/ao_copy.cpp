/*
 * Makes an analysis of the same kind for copied geometry. The kind picks an instance of copy_as
 * from a table, which reads the settings in their own type, fits them to the new place and creates
 * the copy. A kind outside the table gets its settings unchanged and no ground. The guides are set
 * last, on either path, if there is a copy.
 */
#include "shapeops/ao_copy.h"

#include "shapeops/deviation.h"

using namespace QDS;

template <class Parms>
static AO* copy_as(const AO& original, const std::vector<tag_t>& targets, tag_t ground, const Math::Transform& place) {
    auto parms = original.GetParms<Parms>();
    // Lengths take up the scale here, so the move that follows must be rigid, or the scale would
    // count twice.
    AO_convert_lengths(&parms, place.scale, 1);
    Math::Transform rigid = place;
    rigid.scale = 1;
    AO_move(&parms, rigid);
    AO* copy = AO::Create(targets, parms);
    if (copy) copy->SetParms(parms, ground);
    return copy;
}

template <class... Parms> static auto copiers_of() {
    return std::map<int, decltype(&copy_as<DRAO_PARM_s>)>{{Parms::kind, copy_as<Parms>}...};
}

AO* AO_copy(const AO& original, const std::vector<tag_t>& targets, const std::vector<tag_t>& guides, tag_t ground,
            const Math::Transform& place) {
    static const auto& copiers =
        *new auto(copiers_of<CAAO_PARM_s, CCAO_PARM_s, CSAO_PARM_s, MSAO_PARM_s, SSAO_PARM_s, SIAO_PARM_s, DRAO_PARM_s,
                             FAAO_PARM_s, FCAO_PARM_s, HPAO_PARM_s, LRAO_PARM_s, SCAO_PARM_s, DDAO_PARM_s>());
    const auto copier = copiers.find(original.GetKind());
    AO* copy = copier == copiers.end() ? AO::Create(targets, original.GetKind(), original.GetSettings())
                                       : copier->second(original, targets, ground, place);
    if (copy) copy->SetGuides(guides);
    return copy;
}
