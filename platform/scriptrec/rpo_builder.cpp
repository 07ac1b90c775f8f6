#include "scriptrec/rpo_builder.h"

#include "corebase/text.h"
#include "modelstore/exp_edit.h"
#include "modelstore/unit.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

using namespace QDS;

namespace OrvaneOpen {

static int create(tag_t tag, int method, tag_t first, int first_arc, Math::Point3 first_point, tag_t second,
                  int second_arc, Math::Point3 second_point, tag_t* made) {
    *made = NULL_TAG;
    auto* feature = TAG_ask<MODL_feature>(tag);
    auto *one = TAG_ask<RM_entity>(first), *other = TAG_ask<RM_entity>(second);
    if (!feature || !one || !other || method < 0 || method > last_of(RPO_method_e())) return RPO_no_feature;
    RPO_reference_s tool = RPO_refer(feature, one, static_cast<RPO_spot_e>(RPO_end + first_arc), first_point),
                    target = RPO_refer(feature, other, static_cast<RPO_spot_e>(RPO_end + second_arc), second_point);
    if (RPO_ask_owner(first) != feature) std::swap(tool, target);
    if (RPO_ask_owner(tool.piece->tag()) != feature) return RPO_not_on_feature;
    const FEATURE_RECORD* maker = RPO_ask_owner(target.piece->tag());
    if (maker && !FREC_earlier()(maker, feature)) return RPO_not_on_target;

    UNDO_change change("Positioning Dimension", UNDO_hidden);
    const auto its_method = static_cast<RPO_method_e>(method);
    auto* dimension = RPO_dimension::Create(feature, its_method, target, tool);
    if (!dimension) return RPO_no_feature;
    const Zelt::Result<double> value = dimension->Measure();
    if (!value) return value.error.code;
    const tag_t part = feature->GetPart()->tag();
    const Part::Unit::MeasureRef measure(dimension->IsAngle() ? MEASURE_ANGLE : MEASURE_LENGTH);
    EXP_generic* expression = nullptr;
    const std::string text = UString::format("%.9f", RPO_is_onto(its_method) ? 0.0 : *value).to_locale();
    if (const int error =
            EXP_create_sys_exp_with_units(part, text, Part::Unit::GetBaseType(part, measure), &expression))
        return error;
    dimension->Drive(expression);
    if (const int error = UPDATE_do_update_no_message()) return error;
    *made = dimension->tag();
    change.keep();
    return 0;
}

const RPOBuilderClass RPOBuilder{{"OrvaneOpen.Features.RPOBuilder.Create", create}};

}  // namespace OrvaneOpen
