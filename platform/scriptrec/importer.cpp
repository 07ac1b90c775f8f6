/*
 * Copies what a file holds into a part, placed, scaled and, if wanted, grouped. Automation creates
 * a JA_importer_s and fills in its fields; commit() then loads the source, copies its objects and
 * views, closes what it opened, updates the part and tells the listeners. With a scale other than
 * 1, expressions that give sizes stay behind, and left_behind holds the words for the user. The
 * changes to the part lie in one undo change, kept only after the update succeeds.
 */
#include "scriptrec/importer.h"

#include <algorithm>
#include <set>

#include "corebase/error_texts.h"
#include "corebase/scope.h"
#include "corebase/tags_of.h"
#include "featurecore/frec.h"
#include "gaugework/measure.h"
#include "groupwork/copy.h"
#include "groupwork/group.h"
#include "groupwork/transfer.h"
#include "modelstore/exp_order.h"
#include "modelstore/exp_queries.h"
#include "modelstore/part_close.h"
#include "modelstore/part_container.h"
#include "modelstore/part_facts.h"
#include "modelstore/part_file.h"
#include "modelstore/part_source.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "shapeops/ao.h"
#include "spacework/so.h"
#include "undoledger/undo.h"
#include "viewkit/view.h"

using namespace QDS;

constexpr int bad_destination = 720017;
static const ERROR_texts texts{
    {JA_IMPORT_assembly_into_piece_part, "This part may have no components."},
    {bad_destination, "The scale has to be above 0, and the destination a true coordinate system."}};

// Into a part without a file, which can't get in the way of one that is open.
static int translate(const std::string& file, PART_units_t units, tag_t* part) {
    const PART_translator_s& translator = PART_ask_translator(file);
    // Asked before the part is made, so a file type without a reader leaves no empty part behind.
    if (!translator.read) return PART_no_translator;
    *part = PART_create_quietly("Import", "", units)->tag();
    return PART_try(file, [&] { translator.read(*part, file); });
}

// Every part has the standard ones.
static void copy_views(tag_t source, tag_t target, const Math::Transform& place) {
    for (const tag_t tag : VIEW_ask_modeling_views_in_part(source)) {
        const auto* view = TAG_ask<VIEW_view>(tag);
        if (view->IsStandard() || !view->persistent) continue;
        DSS_view_s sight = view->GetSight();
        sight.axes = place(sight.axes);
        // The centre is first converted from the source's units to the target's, then placed. If
        // PART_ask_scale answers 25.4, a centre at x = 2 becomes 50.8 before the placement
        // applies.
        sight.centre = place(Math::Transform{.scale = PART_ask_scale(source, target)}(sight.centre));
        TAG_ask<VIEW_view>(VIEW_create(target, view->name, sight))->display_mode = view->display_mode;
    }
}

int JA_importer_s::load(tag_t* source) const {
    if (PART_is_foreign_file_type(file))
        return translate(file, static_cast<PART_units_t>(PART_ask_units(part)), source);
    const std::string full = PART_resolve_file_spec(file);
    // The option holds only until this function returns, so later loads are not affected.
    const Meanwhile to_copy(ASSY_ask_load_options().only_to_copy, true);
    return PART_ask_part_of_filename(full) == part ? ASSY_load_copy(full, source) : ASSY_load_source(file, source);
}

// Unless something of it is gone, or on faces or edges: nothing tells which those of a scaled body are.
static bool is_measured_again(const EXP_generic* expression) {
    const SCALAR_so* measure = SCALAR_ask_of_expression(expression);
    if (!measure || measure->GetResult().error || MEASURE_is_incomplete(measure->tag())) return false;
    // Only a face or edge has a whole that it belongs to, so measures on complete bodies pass this
    // test.
    return std::ranges::none_of(measure->GetUsed(), [](const OM::Object* used) {
        const auto* entity = dynamic_cast<const RM_entity*>(used);
        return entity && entity->GetWhole();
    });
}

// Whatever features and points count on, and what counts on that in turn: a scaled body has other sizes.
static std::set<tag_t> ask_sizes(tag_t part) {
    // Applied at every step of the search, so a measure that can be taken again is neither left
    // behind nor followed further.
    const auto only_sizes = [](std::vector<EXP_generic*> expressions) {
        std::erase_if(expressions, is_measured_again);
        return expressions;
    };
    std::vector<EXP_generic*> known;
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        for (const PART_member* own : feature->GetExpressions()) known.push_back(TAG_ask<EXP_generic>(own->tag()));
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        for (const tag_t parent : SO_ask_known_parents(entity->tag()))
            if (auto* own = TAG_ask<EXP_generic>(parent); own && own->GetUnit().IsValid()) known.push_back(own);
    for (EXP_generic* expression : EXP_ask_sorted_exps(part, EXP_oldest_first))
        if (EXP_jq_is_measure_exp(expression)) known.push_back(expression);  // which needs no feature
    // First down to what the known expressions use, then up to all users of those. If a feature
    // uses p1 = p0 * 2, the first pass finds p0, and the second also finds p5 = p0 + 1, which no
    // feature uses.
    const auto used = EXP_follow(only_sizes(known), [&](auto* user) { return only_sizes(user->GetUsed()); });
    const auto sizes = OM_tags_of(EXP_follow(used, [&](auto* one) { return only_sizes(one->GetUsers()); }));
    return {sizes.begin(), sizes.end()};
}

static std::string tell_what_is_left(tag_t source, std::size_t analyses_made, bool has_left_sizes) {
    // A translation warning takes the place of the other messages.
    if (const int warning = PART_file_state(source).translation_warning) return ERROR_decode(warning);
    const std::size_t analyses = AO_ask_analyses_of_part(source).size();
    std::string left;
    if (analyses_made != analyses)
        left = analyses_made ? "Some of the part's analyses are left behind." : "The part's analyses are left behind.";
    if (has_left_sizes)
        left += (left.empty() ? "" : " ") +
                std::string("The part's sizes are left behind, and the formulas that use them.");
    return left;
}

Listeners<std::function<void()>>& JA_when_imported() {
    // Never destroyed, so it stays usable while other static objects are torn down at exit.
    static auto& listeners = *new Listeners<std::function<void()>>;
    return listeners;
}

int JA_importer_s::commit() {
    const Math::Transform place{point, axes, scale};
    if (!place.is_sound()) return bad_destination;
    UNDO_change change("Import", UNDO_hidden);
    // Asked before loading, since afterwards the source would count as open in any case.
    const tag_t was_open = PART_ask_part_of_filename(PART_resolve_file_spec(file));
    tag_t source = NULL_TAG;
    if (const int error = load(&source)) return error;
    if (PART_ask_facts(part).piece_part && !OCC_ask_instances_of_part(source).empty())
        return JA_IMPORT_assembly_into_piece_part;

    // Counted before the copy, so that the difference gives what came along: 2 before and 5 after
    // make 3.
    const std::size_t own_analyses = AO_ask_analyses_of_part(part).size();
    std::vector<tag_t> contents = ASSY_ask_contents_of_part(source);
    // At scale 1 all sizes stay true, so the set is empty and nothing is held back.
    const std::set<tag_t> sizes = scale == 1 ? std::set<tag_t>() : ask_sizes(source);
    const bool has_left_sizes = std::erase_if(contents, [&](tag_t object) { return sizes.contains(object); }) > 0;
    const ASSY_copy_options_s options{.place = place, .original_layers = source_layers, .left_behind = sizes};
    if (const int error = ASSY_copy_objects(contents, part, options, &committed)) return error;
    // This and copy_views read the source, so both have to run before it is closed.
    left_behind = tell_what_is_left(source, AO_ask_analyses_of_part(part).size() - own_analyses, has_left_sizes);
    if (views) copy_views(source, part, place);
    if (named_group) {
        std::vector<tag_t> members = committed;
        // Objects that can't be displayed, such as expressions, are copied but do not become
        // members of the group.
        std::erase_if(members, [](tag_t object) { return !TAG_ask<DisplayableObject>(object); });
        GROUP_create(part, PART_get_stripped_leaf(file), members);
    }
    // A part that was open before stays open. When a part is imported into itself, was_open is
    // that part and source a separate copy, so the copy is closed.
    if (source != was_open) PART_close_with_components(source);
    if (const int error = UPDATE_do_update()) return error;
    PART_catch_up_with_source(part, file);
    change.keep();
    // Told last, so listeners hear only of imports that were kept.
    JA_when_imported().tell();
    return 0;
}

static int create(tag_t part, JA_owned<JA_importer_s>* importer) {
    importer->reset(new JA_importer_s);
    (*importer)->part = part;
    return 0;
}

static int set_axes(JA_importer_s* importer, Math::Vector3 x, Math::Vector3 y) {
    // The third axis follows from the other two: (1,0,0) and (0,1,0) give (0,0,1). Axes that make
    // no sound system are refused later, by commit().
    importer->axes = {x, y, VEC3_cross(x, y)};
    return 0;
}

namespace OrvaneOpen {

// Both names make the same kind of importer; load() tells foreign files by their type.
const ImportManagerClass ImportManager{{"OrvaneOpen.ImportManager.CreatePartImporter", create},
                                       {"OrvaneOpen.ImportManager.CreateFerroxImporter", create}};
const ImporterClass Importer{{"OrvaneOpen.Importer.SetFileName", JA_set<&JA_importer_s::file>}};
const PartImporterClass PartImporter{
    {"OrvaneOpen.PartImporter.SetScale", JA_set<&JA_importer_s::scale>},
    {"OrvaneOpen.PartImporter.SetCreateNamedGroup", JA_set<&JA_importer_s::named_group>},
    {"OrvaneOpen.PartImporter.SetImportViews", JA_set<&JA_importer_s::views>},
    {"OrvaneOpen.PartImporter.SetImportCamObjects", JA_set<&JA_importer_s::cam_objects>},
    {"OrvaneOpen.PartImporter.SetSourceLayers", JA_set<&JA_importer_s::source_layers>},
    {"OrvaneOpen.PartImporter.SetDestinationSpecified", JA_set<&JA_importer_s::specified>},
    {"OrvaneOpen.PartImporter.SetDestinationCoordinateSystem", set_axes},
    {"OrvaneOpen.PartImporter.SetDestinationPoint", JA_set<&JA_importer_s::point>}};

}  // namespace OrvaneOpen
