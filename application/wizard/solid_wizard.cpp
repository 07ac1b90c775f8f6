// A small wizard: a solid in three steps.
#include "application/wizard/solid_wizard.h"

#include "application/command.h"
#include "application/units/typed_lengths.h"
#include "application/wcs/describe_wcs.h"
#include "corebase/error.h"
#include "corebase/free_number.h"
#include "featureops/history.h"
#include "modelaid/px.h"
#include "modelstore/exp_edit.h"
#include "modelstore/unit.h"
#include "qdutilsint/wizard/wiz.h"
#include "shapeaid/named_planes.h"
#include "undoledger/undo.h"

namespace {

// Counts from 1 as the wizard's current_step does, so the row of a step in the array is step - 1.
enum Step { shape_step = 1, size_step, name_step };

// The answers to all three steps. They live outside the loop over the steps, so going back finds
// what was entered, and nothing reaches the part before create.
struct Solid {
    int shape = 0;  // a row of the shapes
    // Must stay above the map: members are initialised in the order of their declaration, and the
    // four sizes start from this value.
    const double size = std::stod(propose_length(20, 1));
    // The shapes share one map, so a height entered for a block is still there after a change to a
    // cylinder. Its keys must cover the names in sizes_of_shapes, as create looks them up with
    // at(), which throws for a missing one.
    std::map<std::string, double> sizes{{"width", size}, {"depth", size}, {"height", size}, {"diameter", size}};
    std::string name;
};

// The row number ties this table to the two below, so a new shape needs a row in each, in the same
// place. These names also serve as the feature types that create makes and describe_solid looks
// for.
const MT_rows shapes{"Block", "Cylinder", "Sphere"};
const MT_rows sizes_of_shapes[] = {{"width", "depth", "height"}, {"diameter", "height"}, {"diameter"}};
const char* const origins_of_shapes[] = {"Corner", "Centre of the bottom", "Centre"};

// The items point into the solid, which therefore must outlive the dialog. Entries of a map keep
// their address when others are added, so the pointers to the sizes stay good. What is neither the
// first nor the last step is the size step.
MT_items items_of(int step, Solid* solid) {
    if (step == shape_step) return {{MT_RADIO_BOX, "Kind", &solid->shape, shapes}};
    if (step == name_step) return {{MT_TEXT, "Feature Name", &solid->name}};
    MT_items items;
    for (const std::string& size : sizes_of_shapes[solid->shape])
        items.emplace_back(MT_REAL, label_of_length(size), &solid->sizes[size]);
    // The brackets make a string out of " at " first; without them two character pointers would be
    // added, which doesn't compile.
    items.emplace_back(MT_LABEL, origins_of_shapes[solid->shape] + (" at " + describe_wcs()));
    return items;
}

std::string make_free_name(tag_t part, const std::string& role) {
    const auto name = [&](int number) { return role + "_" + std::to_string(number); };
    // The test tells which numbers are taken, and the search starts at 1: with height_1 and
    // height_2 in use, the parameter becomes height_3.
    return name(QDS::find_free_number(1, [&](int number) { return !EXP_is_free_name(part, name(number)); }));
}

int create(const Solid& solid) {  // 0, or an error code with nothing made
    UNDO_change change("Solid Wizard");
    const tag_t part = CONTEXT_ask_work_part();
    const std::string& type = shapes[solid.shape];
    // A name of nothing but blanks counts as none, and the feature gets the next free name of its
    // type.
    const bool is_named = solid.name.find_first_not_of(' ') != solid.name.npos;
    const std::string name = is_named ? solid.name : MODL_feature_names(part).next_name(type);
    const QDS::Part::Unit::TypeRef unit = GetDefaultType(part, QDS::Part::Unit::MeasureRef(MEASURE_LENGTH));
    MODL_feature* feature = MODL_create_feature(part, type.c_str(), name.c_str());
    feature->SetOrigin(UI_ask_work_system());
    // Makes parameters just for the chosen shape, so a sphere gets a diameter while the other
    // sizes in the map are left out.
    for (const std::string& role : sizes_of_shapes[solid.shape]) {
        // Fifteen digits keep a typed 0.1 as "0.1"; seventeen would show 0.10000000000000001 in
        // the formula.
        const std::string formula = QDS::UString::format("%.15g", solid.sizes.at(role)).to_locale();
        feature->AddParameter(role.c_str(),
                              EXP_create(part, make_free_name(part, role), formula, QDS::EXP_generic::Number, unit));
    }
    const int error = UPDATE_do_update_no_message();  // the wizard itself lets the user go back
    // Leaving without keep() is what takes the new feature and its expressions back, so the user
    // can try again from a part without them.
    if (error) return error;
    change.keep();
    return 0;
}

void run_wizard() {
    WIZ_step_s steps[] = {{.note = "What it is", .label = "Shape"},
                          {.note = "How large it is", .label = "Size"},
                          {.note = "What it is called", .label = "Name"}};
    WIZ_dialog_s wizard;
    WIZ_init_dialog(&wizard);
    wizard.title = "Solid Wizard";
    wizard.steps = steps;
    wizard.step_count = std::size(steps);

    Solid solid;
    for (int step = shape_step;;) {
        // A step is unlocked when it is reached and stays so, which lets the user jump back to it
        // later.
        steps[step - 1].locked = false;
        wizard.current_step = step;
        wizard.back_disabled = step == shape_step;
        wizard.last_step = step == name_step;
        // Built anew in each pass, because the size step depends on the shape chosen before.
        const MT_items items = items_of(step, &solid);
        const int response = WIZ_dialog(&wizard, static_cast<int>(items.size()), items.data());
        if (response == WIZ_cancel) return;
        if (response != WIZ_finish) {
            // What is neither next nor back is the number of the step to jump to. From step 2,
            // next gives 3 and back gives 1; the first step has no back and the last one offers to
            // finish, which keeps the number between 1 and 3.
            step = response == WIZ_next ? step + 1 : response == WIZ_back ? step - 1 : response;
            continue;
        }
        const int error = create(solid);
        if (!error) return;
        mtErrorDialog(wizard.title, {ERROR_decode(error)});
        // After a failed update the answers are still in the solid, so the user returns to the
        // sizes and can change them without starting over.
        step = size_step;
    }
}

const Command command{{.name = "Solid Wizard",
                       .menu = "Insert",
                       .help = "Makes a block, a cylinder or a sphere at the work coordinate system, step by step. "
                               "Edit Parameters takes formulas afterwards.",
                       .obstacle = needs_work_part,
                       .run = run_wizard}};

}  // namespace

// Gives the origin of a solid in words, or an empty text for a feature that is no such shape. The
// place of the type in the table selects the wording: "Cylinder" is row 1, so its text begins with
// "Centre of the bottom at".
std::string describe_solid(const FEATURE_RECORD* record) {
    const auto* feature = dynamic_cast<const MODL_feature*>(record);
    const auto shape = std::ranges::find(shapes, record->GetType()) - shapes.begin();
    // The order matters: the cast gives null for other kinds of record, and that is tested before
    // the start is read. A start whose scale is zero counts as none.
    if (!feature || shape == std::ssize(shapes) || !feature->GetStart().scale) return "";
    const QDS::Math::Transform seen = PX_ask_seen_transform(feature->tag())(feature->GetStart());
    return origins_of_shapes[shape] + (" at " + describe_system(seen));
}
