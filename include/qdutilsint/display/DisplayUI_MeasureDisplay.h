// The ruler of a measured length and the protractor of a measured angle, drawn into a view by draw methods of display
// objects. They keep their size on the screen however far the user zooms.
//
//   MeasureDisplay::Settings_s settings;
//   MeasureDisplay::GetDisplaySettings(MeasureDisplay::Length, settings);
//   MeasureDisplay::DrawRuler(25, {.spacing = 5}, settings, start, along, up, unit, unit, view);
#pragma once
#include "corebase/om.h"
#include "numerix/vec3.h"
#include "qdutilsint/export.h"

namespace QDS::DisplayUI {

class QDUTILSINT_EXPORT MeasureDisplay {
public:
    enum MeasurementType_e : int { Length = 0, Angle = 1 };  // all others share the settings of lengths

    struct Settings_s {
        double body_colour[3] = {0.6, 0.6, 0.6};  // red, green and blue, from 0 to 1
        double tic_colour[3] = {0.6, 0, 0};
        int translucency = 75;
    };
    struct RulerDrawOptions_s {
        bool labels = true;
        const char* label_format = nullptr;  // for one real number; any other, or null: "%3.2f"
        double text_height = 0.08;           // in inches on the screen
        double spacing = 1;                  // between tics, in the display unit
        int major_interval = 10;             // every n-th tic is a long one with a label; 0: none is
    };
    struct ProtractorDrawOptions_s {
        bool legs = true;
        const char* label_format = nullptr;
        double text_height = 0.08;
        double spacing = 0.017453292519943295;  // in radians
        int major_interval = 10;
    };

    virtual ~MeasureDisplay() = default;

    static void GetDisplaySettings(const MeasurementType_e& type, Settings_s& settings);
    // Only with QDII_DISPLAY_DEBUG on; otherwise they raise an error.
    static void SetDisplaySettings(const MeasurementType_e& type, const Settings_s& settings);
    static void ResetDisplaySettings();

    // The labels are in the target unit.
    static void DrawRuler(double length, const RulerDrawOptions_s& options, const Settings_s& settings,
                          const Math::Point3& origin, const Math::Vector3& direction, const Math::Vector3& upVector,
                          unsigned displayUnitTag, unsigned targetUnitTag, unsigned view);
    static void DrawProtractor(double radius, const ProtractorDrawOptions_s& options, const Settings_s& settings,
                               const Math::Point3& centre, const Math::Vector3& start, const Math::Vector3& end,
                               unsigned view);
    static void DrawProtractor(double startAngle, double sweep, double radius, const ProtractorDrawOptions_s& options,
                               const Settings_s& settings, const Math::Point3& centre, const Math::Vector3& xAxis,
                               const Math::Vector3& yAxis, unsigned view);
};

}  // namespace QDS::DisplayUI
