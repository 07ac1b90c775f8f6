/*
 * Builds links to existing objects, or edits one, in steps that can be journalled one by one. A
 * create operation makes a builder; setters and lists then fill it, and nothing in the model is
 * linked until commit(). That gathers the sources, passes them to create() or edit() and runs an
 * update, all under one undo change. The results are stored in the builder only after success. The
 * tables at the end let several builder classes share the same functions, since they all work on
 * one struct.
 */
#include "scriptrec/link_builders.h"

#include <set>

#include "featureops/history.h"
#include "modelstore/collector.h"
#include "undoledger/undo.h"

using LinkBuilder = JA_link_builder_s;
using enum EXTRACT_kind;

// ---- Committing ----
JA_link_builder_s::~JA_link_builder_s() { OM_delete_object(TAG_ask_pointer_of_tag(collector)); }

// Chosen objects come first, then the collector's members. Only the members' tags are taken, so a
// link isn't given the collector itself, which goes with the builder.
static std::vector<tag_t> sources_of(const LinkBuilder& builder) {
    std::vector<tag_t> sources = builder.objects;
    std::ranges::copy(QDS::SC_ask_members(builder.collector), back_inserter(sources));
    return sources;
}

static EXTRACT_request_s with_settings(EXTRACT_request_s request, const LinkBuilder& builder,
                                       std::vector<tag_t> sources) {
    // A transform left in the request belongs to its old sources and its old way of positioning,
    // so a change in either drops it. This has to be tested before the lines below move the
    // sources away and overwrite position_independent.
    if (!sources.empty() || request.position_independent != builder.position_independent) request.xform = nullptr;
    // Without new sources the request keeps its own, which is how an edit can change settings
    // alone.
    if (!sources.empty()) request.sources = std::move(sources);
    request.part = builder.part;
    request.associative = builder.associative;
    request.at_timestamp = builder.at_timestamp;
    request.position_independent = builder.position_independent;
    return request;
}

static int edit(const LinkBuilder& builder, const std::vector<tag_t>& sources, std::map<tag_t, tag_t>& links) {
    auto* link = TAG_ask<EXTRACT_link>(builder.edited);
    if (!link) return EXTRACT_cannot_link;
    // Every new source leads to the one edited link. Without new sources the map stays empty, and
    // so does link_of after the commit.
    for (const tag_t source : sources) links[source] = link->tag();
    // Breaking is left for one case: no new sources, and associative turned off. With new sources
    // the link is redefined even if it isn't to be associative.
    if (!sources.empty() || builder.associative)
        return link->Redefine(with_settings(link->GetRequest(), builder, sources));
    link->Break();
    return 0;
}

static int create(const LinkBuilder& builder, const std::vector<tag_t>& sources, std::map<tag_t, tag_t>& links) {
    if (sources.empty()) return EXTRACT_cannot_link;
    // The first kind decides for the whole builder. Three faces give one link that all three map
    // to; three points give three links.
    const bool together = builder.kinds.front() == curves || builder.kinds.front() == faces;
    EXTRACT_link* link = nullptr;
    MODL_feature_names names(builder.part);
    for (const tag_t source : sources) {
        const std::optional<EXTRACT_kind> kind = EXTRACT_ask_kind_for(source);
        // An object that can't be linked at all gets a different code from one that could be, but
        // not by this builder.
        if (!kind || !std::ranges::count(builder.kinds, *kind)) return kind ? EXTRACT_other_kind : EXTRACT_cannot_link;
        // When the sources go together, the link is made on the first round from the whole list;
        // later rounds only check the kind and fill the map. An unsuitable object further on thus
        // fails after the link exists, and the change in commit() takes it back.
        if (!link || !together)
            if (const int error = EXTRACT_create(
                    with_settings({.names = &names}, builder, together ? sources : std::vector{source}), &link))
                return error;
        links[source] = link->tag();
    }
    return 0;
}

int JA_link_builder_s::commit() {
    UNDO_change change("Link", UNDO_hidden);
    std::map<tag_t, tag_t> links;
    if (const int error = (edited ? edit : create)(*this, sources_of(*this), links)) return error;
    // Part of the change: if the update fails, the function returns before keep() and the links
    // are undone as well.
    if (const int error = UPDATE_do_update_no_message()) return error;
    change.keep();
    std::set<tag_t> made;
    // Sources that share a link name it several times; the set leaves one of each. `committed` is
    // therefore in the order of the tags, not of the sources, and link_of is the way to find the
    // link of a given object.
    for (const auto& [source, link] : links) made.insert(link);
    committed = edited ? std::vector{edited} : std::vector(made.begin(), made.end());
    link_of = std::move(links);
    return 0;
}

// ---- The operations ----
template <EXTRACT_kind... kinds> static int create_builder(tag_t part, tag_t edited, LinkBuilder** made) {
    *made = nullptr;
    const auto* link = TAG_ask<EXTRACT_link>(edited);
    if (!TAG_ask<PART_part>(part) || (edited && !link)) return EXTRACT_cannot_link;
    // True only if the link's kind differs from every kind in the list: a datum builder takes an
    // axis, a plane or a coordinate system.
    if (link && ((link->GetKind() != kinds) && ...)) return EXTRACT_other_kind;
    auto* builder = *made = new LinkBuilder;
    builder->kinds = {kinds...};
    builder->part = part;
    builder->edited = edited;
    if (!link) return 0;
    // An edit starts from the link's own settings, so that a commit without any setter calls
    // doesn't reset them to the builder's defaults.
    const EXTRACT_request_s request = link->GetRequest();
    builder->associative = request.associative;
    builder->at_timestamp = request.at_timestamp;
    builder->position_independent = request.position_independent;
    return 0;
}

static int reorder(const std::vector<tag_t>& features, tag_t reference, int mode) {
    UNDO_change change("Reorder", UNDO_hidden);
    // Any other mode counts as before.
    const bool after = mode == OrvaneOpen::JA_reorder_after;
    auto* beside = TAG_ask<FEATURE_RECORD>(reference);
    for (const tag_t tag : features) {
        auto* feature = TAG_ask<FEATURE_RECORD>(tag);
        if (const int error = feature && beside ? FREC_reorder(feature, beside, after) : FREC_out_of_order)
            return error;
        // Keeps the list's order. To put A and B after R, A goes after R and B after A. For
        // before, the reference stays R: A goes before R, then B between A and R.
        if (after) beside = feature;
    }
    change.keep();
    return 0;
}

static int add(JA_object_list_s* list, tag_t object, bool* added) {
    if (!TAG_ask_pointer_of_tag(object)) return EXTRACT_cannot_link;
    // An object that is there already isn't an error; the call answers 0, and `added`, which may
    // be null, tells the difference.
    const bool is_new = !std::ranges::count(*list, object);
    if (is_new) list->push_back(object);
    if (added) *added = is_new;
    return 0;
}

// The list is the builder's own, so what is added to it is a source at the next commit. The
// pointer is good only as long as the builder.
static int get_list(LinkBuilder* builder, JA_object_list_s** list) {
    *list = &builder->objects;
    return 0;
}

static int get_collector(LinkBuilder* builder, tag_t* collector) {
    // Made on the first request, and again if the tag no longer leads to an object. Later calls
    // get the same collector.
    if (!TAG_ask_pointer_of_tag(builder->collector)) builder->collector = QDS::SC_create_collector(builder->part, {});
    *collector = builder->collector;
    return 0;
}

static int set_type(LinkBuilder* builder, int type) {
    if (type != JA_extract_face && type != JA_extract_body) return EXTRACT_other_kind;
    // Replaces both kinds that the builder began with. This also changes the grouping in create():
    // faces share one link, while bodies get one each.
    builder->kinds = {type == JA_extract_body ? body : faces};
    return 0;
}

static int set_parent_part(LinkBuilder* builder, int parent_part) {
    // The work part and another part both just turn this off; the builder doesn't record which was
    // meant.
    builder->position_independent = parent_part == JA_position_independent;
    return 0;
}

constexpr auto set_associative = JA_set<&LinkBuilder::associative, LinkBuilder, bool>;
constexpr auto set_timestamp = JA_set<&LinkBuilder::at_timestamp, LinkBuilder, bool>;
constexpr auto set_independent = JA_set<&LinkBuilder::position_independent, LinkBuilder, bool>;

namespace OrvaneOpen {

// The template arguments are the kinds that each builder takes. The create operations share one
// signature, so only the order of the entries ties a name to its member.
const FeatureCollectionClass FeatureCollection{
    {"OrvaneOpen.Features.FeatureCollection.CreatePlexaPointBuilder", create_builder<point>},
    {"OrvaneOpen.Features.FeatureCollection.CreatePlexaSketchBuilder", create_builder<sketch>},
    {"OrvaneOpen.Features.FeatureCollection.CreatePlexaDatumBuilder", create_builder<datum_axis, datum_plane, csys>},
    {"OrvaneOpen.Features.FeatureCollection.CreatePlexaRoutingBuilder", create_builder<routing>},
    {"OrvaneOpen.Features.FeatureCollection.CreateExtractFaceBuilder", create_builder<faces, body>},
    {"OrvaneOpen.Features.FeatureCollection.CreateCompositeCurveBuilder", create_builder<curves>},
    {"OrvaneOpen.Features.FeatureCollection.ReorderFeature", reorder}};

const SelectObjectListClass SelectObjectList{{"OrvaneOpen.SelectObjectList.Add", add}};

const PlexaPointBuilderClass PlexaPointBuilder{
    {"OrvaneOpen.Features.PlexaPointBuilder.SetAssociative", set_associative},
    {"OrvaneOpen.Features.PlexaPointBuilder.SetFixAtCurrentTimestamp", set_timestamp},
    {"OrvaneOpen.Features.PlexaPointBuilder.SetMakePositionIndependent", set_independent},
    {"OrvaneOpen.Features.PlexaPointBuilder.GetPoints", get_list}};

const PlexaObjectBuilderClass PlexaSketchBuilder{
    {"OrvaneOpen.Features.PlexaSketchBuilder.SetAssociative", set_associative},
    {"OrvaneOpen.Features.PlexaSketchBuilder.GetObjects", get_list}};
const PlexaObjectBuilderClass PlexaDatumBuilder{
    {"OrvaneOpen.Features.PlexaDatumBuilder.SetAssociative", set_associative},
    {"OrvaneOpen.Features.PlexaDatumBuilder.GetObjects", get_list}};
const PlexaObjectBuilderClass PlexaRoutingBuilder{
    {"OrvaneOpen.Features.PlexaRoutingBuilder.SetAssociative", set_associative},
    {"OrvaneOpen.Features.PlexaRoutingBuilder.GetObjects", get_list}};

// Both collector operations return the same collector, so bodies and faces picked through either
// end up together.
const ExtractFaceBuilderClass ExtractFaceBuilder{
    {"OrvaneOpen.Features.ExtractFaceBuilder.SetType", set_type},
    {"OrvaneOpen.Features.ExtractFaceBuilder.SetParentPart", set_parent_part},
    {"OrvaneOpen.Features.ExtractFaceBuilder.SetFaceOption", JA_set<&JA_link_builder_s::face_option>},
    {"OrvaneOpen.Features.ExtractFaceBuilder.SetAssociative", set_associative},
    {"OrvaneOpen.Features.ExtractFaceBuilder.SetFixAtCurrentTimestamp", set_timestamp},
    {"OrvaneOpen.Features.ExtractFaceBuilder.GetFacesToExtract", get_list},
    {"OrvaneOpen.Features.ExtractFaceBuilder.GetBodyCollector", get_collector},
    {"OrvaneOpen.Features.ExtractFaceBuilder.GetFaceCollector", get_collector}};

const CompositeCurveBuilderClass CompositeCurveBuilder{
    {"OrvaneOpen.Features.CompositeCurveBuilder.SetAssociative", set_associative},
    {"OrvaneOpen.Features.CompositeCurveBuilder.SetFixAtCurrentTimestamp", set_timestamp},
    {"OrvaneOpen.Features.CompositeCurveBuilder.SetMakePositionIndependent", set_independent},
    {"OrvaneOpen.Features.CompositeCurveBuilder.SetJoinOption", JA_set<&JA_link_builder_s::join_option>},
    {"OrvaneOpen.Features.CompositeCurveBuilder.SetToolbarSetting", JA_set<&JA_link_builder_s::toolbar_setting>},
    {"OrvaneOpen.Features.CompositeCurveBuilder.GetCurves", get_list}};

}  // namespace OrvaneOpen
