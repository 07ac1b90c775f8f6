#include "application/sample_part.h"

#include "featurecore/frec.h"
#include "modelstore/exp.h"
#include "modelstore/update.h"

using QDS::EXP_generic;
using namespace QDS::Part::Unit;

struct Parameter {
    const char *name, *formula, *description;
};

static void add_feature(tag_t part, const char* type, const char* name, std::vector<const char*> parents,
                        std::vector<Parameter> parameters) {
    FEATURE_RECORD* feature = FREC_create(part, type, name);
    for (const char* parent : parents)
        for (FEATURE_RECORD* other : FREC_ask_features_of_part(part))
            if (other->GetUserObjectName() == parent) feature->AddParent(other);
    for (const auto& [variable, formula, description] : parameters) {
        EXP_generic* expression = EXP_create(part, variable, formula, EXP_generic::Number,
                                             GetDefaultType(Metric, MeasureRef(MEASURE_LENGTH)));
        expression->SetDescription(description);
        feature->AddExpression(expression);
    }
}

tag_t create_sample_part() {
    const tag_t part = PART_create("bracket", "C:\\parts\\bracket.prt", PART_metric);
    add_feature(part, "Datum Plane", "Datum Plane(1)", {}, {});
    add_feature(part, "Sketch", "Sketch(2)", {"Datum Plane(1)"},
                {{"width", "80", "Width of the plate"}, {"depth", "width / 2", "Depth of the plate"}});
    add_feature(part, "Extrude", "Extrude(3)", {"Sketch(2)"}, {{"height", "12", "Height of the plate"}});
    add_feature(part, "Hole", "Hole(4)", {"Extrude(3)"},
                {{"hole_diameter", "8", "Diameter of both holes"}, {"hole_distance", "width / 4", "From the edge"}});
    add_feature(part, "Hole", "Hole(5)", {"Extrude(3)"}, {{"hole_depth", "height", "Through the plate"}});
    add_feature(part, "Edge Blend", "Edge Blend(6)", {"Extrude(3)"},
                {{"blend_radius", "height / 6", "Radius of the edges"}});
    UPDATE_do_update();
    return part;
}
