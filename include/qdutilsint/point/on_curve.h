// For what is placed on a curve or a section: the curve of a section, and the ways to say where on it.
#pragma once
#include "qdutilsint/export.h"
#include "spacework/section.h"

namespace QDS::UI::Comp {

class QDUTILSINT_EXPORT OnCurveSOUtilities {
public:
    virtual ~OnCurveSOUtilities() = default;

    // ---- Sections. The curves that these make are internal. ----
    // A curve along it as it is now; none when it is empty. False when it has several loops.
    static bool GetCurveFromSection(tag_t section, tag_t* curve);
    static bool IsSectionValid(tag_t section, bool report);  // it has one loop; `report` tells the user of more
    static bool DoesCurrentApplicationSupportSection();
    // A curve in the work part that follows the section; none when there can't be one.
    static tag_t ConvertSectionToSmartCompositeCurve(tag_t section, SO_update_option_t option);
    // The same for a new section of the object. Where the object gives no section, it may stand for itself.
    static tag_t CreateSectionAndSmartCompositeCurve(tag_t object, tag_t* section, SO_update_option_t option);

    // ---- Between a parameter of a curve, from 0 to 1 if it is normalised, and a value of another kind ----
    enum Kind {
        ArcLength,        // from the curve's start, in the work part's unit
        ShareOfLength,    // from 0 to 1; on an edge that has a handler, a percentage
        ShareOfParameter  // from 0 to 1
    };
    static double ConvertCurveParamTo(tag_t curve, double t, bool normalised, int kind);
    static double ConvertToCurveParam(tag_t curve, double value, bool normalised, int kind);  // 0 when there is none
};

class QDUTILSINT_EXPORT OnCurveSOEvaluator final : public COMP_path_evaluator {
public:
    tag_t GetPathFromSection(SC_section* section) override;
};
struct QDUTILSINT_EXPORT OnCurveSOEvaluatorFactory {
    static OnCurveSOEvaluator* Create(tag_t path);
};

}  // namespace QDS::UI::Comp
