// Bends and their reliefs, as the site usually wants them.
#include "defaultset/defaults.h"
#include "prefstore/pman.h"
#include "qdutilsint/blocks/buttons.h"
#include "qdutilsint/blocks/dimensions.h"
#include "qdutilsint/blocks/modelling.h"
#include "src/blocks/blk_choice.h"

namespace {

struct Field : BLK_block<BLK_Expression> {
    Field(const char* label, const char* customer_default, KQ_UNIT_MEASURE_TYPE_e measure = MEASURE_LENGTH) {
        set(BLK_Expression::label, label);
        if (PMAN_is_known_default(customer_default))
            if (const std::string text = PMAN_ask_string(customer_default); !text.empty())
                set(BLK_Expression::value, text);
        set(BLK_Expression::dimensionality, measure);
    }
};

struct BendParams final : BLK_record<BLK_SmBendParams> {
    Field radius{"Bend Radius", "OrvaneSM_BendRadius_EU"};
    Field factor{"Neutral Factor", "OrvaneSM_NeutralFactor", MEASURE_UNITLESS};

    MT_items items() override { return {radius.item(), factor.item()}; }
};
const BLK_definition<BendParams> bend_params;

struct BendRelief final : BLK_choice_record<BLK_SmBendRelief> {
    Field depth{"Depth", "OrvaneSM_BendReliefDepth_EU"}, width{"Width", "OrvaneSM_BendReliefWidth_EU"};
    BLK_block<BLK_Toggle> extend;

    BendRelief() : BLK_choice_record("Bend Relief Shape", {"##56None", "##04Square", "Round"}) {
        extend.set(BLK_Toggle::label, "Extend Relief");
    }
    MT_items items() override {
        const BLK_when relieved = BLK_unless(Type::none);
        return menu_and({{depth.item(), relieved}, {width.item(), relieved}, {extend.item(), relieved}});
    }
    void store() override { BLK_keep_entry(extend, BLK_Toggle::value); }
};
const BLK_definition<BendRelief> bend_relief;

struct CornerRelief final : BLK_choice_record<BLK_SmCornerRelief> {
    CornerRelief()
        : BLK_choice_record("Corner Relief Option", {"##57None", "Bend Only", "Bend and Face", "Bend and Face Chain"}) {
        constexpr Type::Option by_default[] = {Type::bend_only, Type::bend_and_face, Type::bend_and_face_chain};
        int code;
        if (cdUIgetDefault("OrvaneSM_CornerReliefType", CD_integer, 0, &code) != CD_found) return;
        option = code >= 0 && code < std::ssize(by_default) ? by_default[code] : Type::none;
    }
};
const BLK_definition<CornerRelief> corner_relief;

}  // namespace
