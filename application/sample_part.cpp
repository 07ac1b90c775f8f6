#include "application/sample_part.h"

#include <algorithm>

#include "application/start.h"
#include "featureops/modl.h"
#include "modelstore/update.h"

using namespace QDS;
using namespace QDS::Part::Unit;

namespace {
struct Parameter {
    const char *role, *name, *formula, *description;
};
}  // namespace

static MODL_feature* add_feature(tag_t part, const char* type, const char* name,
                                 const std::vector<MODL_feature*>& parents,
                                 const std::vector<Parameter>& parameters = {}) {
    MODL_feature* feature = MODL_create_feature(part, type, name, parents);
    for (const auto& [role, variable, formula, description] : parameters) {
        EXP_generic* expression = EXP_create(part, variable, formula, EXP_generic::Number,
                                             GetDefaultType(Metric, MeasureRef(MEASURE_LENGTH)));
        expression->SetDescription(description);
        feature->AddParameter(role, expression);
    }
    return feature;
}

static void blend_corners(tag_t part, MODL_feature* blend) {
    const std::string corners[] = {"Extrude(3) side 1 / side 2", "Extrude(3) side 2 / side 3",
                                   "Extrude(3) side 3 / side 4", "Extrude(3) side 1 / side 4"};
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (std::ranges::count(corners, entity->GetUserObjectName())) blend->AddEdge(entity);
}

tag_t create_sample_part() {
    const tag_t part = PART_create("bracket", "C:\\parts\\bracket.prt", PART_metric);
    auto* plane = add_feature(part, "Datum Plane", "Datum Plane(1)", {});
    auto* sketch = add_feature(
        part, "Sketch", "Sketch(2)", {plane},
        {{"width", "width", "80", "Width of the plate"}, {"depth", "depth", "width / 2", "Depth of the plate"}});
    auto* plate =
        add_feature(part, "Extrude", "Extrude(3)", {sketch}, {{"height", "height", "12", "Height of the plate"}});
    UPDATE_do_update();  // so that the plate has edges to blend
    auto* hole = add_feature(part, "Hole", "Hole(4)", {plate},
                             {{"diameter", "hole_diameter", "8", "Diameter of the hole"},
                              {"depth", "hole_depth", "height", "Through the plate"},
                              {"x", "hole_distance", "width / 4", "From the left edge"},
                              {"y", "hole_y", "depth / 2", "From the front edge"}});
    auto* pocket = add_feature(part, "Hole", "Hole(5)", {plate},
                               {{"diameter", "pocket_diameter", "depth / 2", "Diameter of the pocket"},
                                {"depth", "pocket_depth", "height / 3", "Depth of the pocket"},
                                {"x", "pocket_x", "width - width / 4", "From the left edge"},
                                {"y", "pocket_y", "depth / 2", "From the front edge"}});
    auto* blend = add_feature(part, "Edge Blend", "Edge Blend(6)", {plate},
                              {{"radius", "blend_radius", "height / 2", "Radius of the corners"}});
    blend_corners(part, blend);
    add_feature(part, "Datum Axis", "Datum Axis(7)", {hole});
    add_feature(part, "Point", "Point(8)", {pocket});
    UPDATE_do_update();
    return part;
}

static void open_sample() {
    if (!CONTEXT_ask_root_part()) CONTEXT_set_root_part(create_sample_part());
}

static const SessionStep step{{.name = "sample part", .phase = Phase::sample, .start = open_sample, .stop = [] {
                                   PART_close(CONTEXT_ask_root_part());
                               }}};
