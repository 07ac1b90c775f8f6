#include "qdutilsint/point/on_curve.h"

#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "modelaid/px.h"
#include "scriptrec/curves.h"
#include "scriptrec/section.h"
#include "spacework/foreign_geometry.h"
#include "spacework/geom_functions.h"
#include "toolshelf/ap.h"
#include "tracer/evc.h"
#include "widgetry/menus/uifw.h"

namespace QDS::UI::Comp {

static constexpr char source[] = "UI_Comp_OnCurveSOUtilities";

// ---- The evaluator ----
static const OM::Class<OnCurveSOEvaluator, COMP_path_evaluator> evaluator_class{"QDS::UI::Comp::OnCurveSOEvaluator",
                                                                                "QDS::UI::Comp", 1};

tag_t OnCurveSOEvaluator::GetPathFromSection(SC_section* section) {
    tag_t curve = NULL_TAG;
    if (section) OnCurveSOUtilities::GetCurveFromSection(section->tag(), &curve);
    return curve;
}

OnCurveSOEvaluator* OnCurveSOEvaluatorFactory::Create(tag_t path) {
    auto* evaluator = OM_create_object<OnCurveSOEvaluator>();
    evaluator->InitCreate(path);
    return evaluator;
}

// ---- Sections ----
bool OnCurveSOUtilities::GetCurveFromSection(tag_t section, tag_t* curve) {
    *curve = NULL_TAG;
    const auto loops = SC_ask_loops(section);
    if (loops.size() == 1) JAM_log_failure(kcrvev(section, loops.front(), curve));
    return loops.size() <= 1;
}

bool OnCurveSOUtilities::IsSectionValid(tag_t section, bool report) {
    const std::size_t loops = SC_ask_loops(section).size();
    if (loops > 1 && report) UIFW_show_message(nat110("Section cannot contain multiple loops. Respecify section."));
    return loops == 1;
}

bool OnCurveSOUtilities::DoesCurrentApplicationSupportSection() {
    constexpr int without_sections[] = {68, 89};
    return !std::ranges::count(without_sections, AP_ask_application());
}

tag_t OnCurveSOUtilities::ConvertSectionToSmartCompositeCurve(tag_t section, SO_update_option_t option) {
    tag_t curve = NULL_TAG;
    ERROR_catch(source, [&] {
        tag_t to_use = NULL_TAG;
        ERROR_raise_if(OrvaneOpen::Section.GetSectionToUse.journalled(section, &to_use));
        if (to_use)
            ERROR_raise_if(OrvaneOpen::CurveCollection.CreateSmartCompositeCurve.journalled(
                CONTEXT_ask_work_part(), to_use, option, SC_ask_distance_tolerance(to_use), &curve));
        return 0;
    });
    return curve;
}

tag_t OnCurveSOUtilities::CreateSectionAndSmartCompositeCurve(tag_t object, tag_t* section, SO_update_option_t option) {
    *section = NULL_TAG;
    const int error = ERROR_catch(source, [&] {
        ERROR_raise_if(
            OrvaneOpen::SectionCollection.CreateSection.journalled(CONTEXT_ask_work_part(), object, section));
        return 0;
    });
    if (error) return NULL_TAG;
    if (*section) return ConvertSectionToSmartCompositeCurve(*section, option);
    return ERROR_check(!MOD_UI_ask_eref_of_disp_entity(object), source, "newSection != NULL_TAG") ? object : NULL_TAG;
}

// ---- Conversions ----
constexpr double percent = 100;

static double work_unit() { return CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space).scale; }
static double length_in_work_part(const Geometry::IEdgeHandler& handler, tag_t edge) {
    return handler.GetLength(edge) * PX_ask_seen_transform(edge).scale / work_unit();
}
static double share_of(double part, double whole) { return whole > VEC3_length_tolerance ? part / whole : 0; }

double OnCurveSOUtilities::ConvertCurveParamTo(tag_t curve, double t, bool normalised, int kind) {
    if (kind == ShareOfParameter) return normalised ? t : EVC_normalize_parameter(curve, t);
    if (const auto* handler = Geometry::GeomFunctionsFactory::GetEdgeHandlerForTag(curve))
        return t * (kind == ArcLength ? length_in_work_part(*handler, curve) : percent);
    const double start = EVC_unnormalize_parameter(curve, 0);
    const double length = ev_crv_length(curve, start, normalised ? EVC_unnormalize_parameter(curve, t) : t);
    return kind == ArcLength ? length / work_unit() : share_of(length, ev_crv_length(curve));
}

double OnCurveSOUtilities::ConvertToCurveParam(tag_t curve, double value, bool normalised, int kind) {
    if (!curve) return 0;
    if (kind == ShareOfParameter) return normalised ? value : EVC_unnormalize_parameter(curve, value);
    if (const auto* handler = Geometry::GeomFunctionsFactory::GetEdgeHandlerForTag(curve))
        return share_of(value, kind == ArcLength ? length_in_work_part(*handler, curve) : percent);

    const double length = value * (kind == ArcLength ? work_unit() : ev_crv_length(curve));
    const double sense = length < -VEC3_length_tolerance ? -1 : 1;
    double parameter;
    if (ev_cv_par_by_arcl(curve, sense * length, &parameter)) return 0;
    return normalised ? EVC_normalize_parameter(curve, sense * parameter) : sense * parameter;
}

}  // namespace QDS::UI::Comp
