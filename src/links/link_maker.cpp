// A new link for each kind of object, through its builder, and its way into the manager's books.
#include "src/links/link_maker.h"

#include "occtree/original.h"
#include "scriptrec/link_rules.h"
#include "scriptrec/session.h"
#include "shapeops/link_facts.h"
#include "sheetwork/drafting_facts.h"
#include "src/links/part_data.h"
#include "undoledger/undo.h"
#include "widgetry/menus/uifw.h"

namespace QDS::UI::Comp {

using namespace OrvaneOpen;
using Kind = EXTRACT_kind;

// The mark is written while m_error is being initialised. If m_mark has an initialiser of its own,
// it must therefore be declared before m_error, or the mark would be overwritten.
SessionMark::SessionMark() : m_error(Session.SetUndoMark.journalled(UNDO_hidden, nullptr, &m_mark)) {}
SessionMark::~SessionMark() {
    // Where no mark was set there is none to delete. If the journalled deletion fails, the mark is
    // removed directly from the undo ledger.
    if (m_error) return;
    if (const int error = Session.DeleteUndoMark.journalled(m_mark, nullptr)) {
        JAM_log_failure(error);
        UNDO_QD_delete_mark(m_mark);
    }
}
void SessionMark::undo() const { JAM_log_failure(Session.UndoToMark.journalled(m_mark, nullptr)); }

// ---- Builders ----
int LinkMaker::create(Kind kind, const EXTRACT_link* edited, LinkBuilder& builder) {
    const FeatureCollectionClass& features = FeatureCollection;
    // Faces and bodies share a builder, and each kind not named here gets the one for datums. The
    // link being edited is null when a new one is to be made.
    const auto& operation = kind == Kind::point                         ? features.CreatePlexaPointBuilder
                            : kind == Kind::curves                      ? features.CreateCompositeCurveBuilder
                            : kind == Kind::sketch                      ? features.CreatePlexaSketchBuilder
                            : kind == Kind::routing                     ? features.CreatePlexaRoutingBuilder
                            : kind == Kind::faces || kind == Kind::body ? features.CreateExtractFaceBuilder
                                                                        : features.CreatePlexaDatumBuilder;
    JA_link_builder_s* made = nullptr;
    const int error = operation.journalled(CONTEXT_ask_work_part(), OM_ask_object_tag(edited), &made);
    // Taken over before the error is returned, so that a builder made in spite of an error still
    // has an owner.
    builder.reset(made);
    return error;
}

void LinkMaker::destroy(LinkBuilder builder) {
    if (!builder) return;
    if (const int error = Builder.Destroy.journalled(builder.get()))
        ERROR_raise(error, link_manager_source, __LINE__, "Failed to destroy builder");
    // Given up only after the journalled destruction has succeeded, so the deleter does not
    // destroy it a second time. When an error is raised above, the pointer still owns the builder.
    static_cast<void>(builder.release());
}

int LinkMaker::apply_options(JA_link_builder_s* builder, Kind kind) const {
    const bool timestamp_off = m_manager.CanCreateLinkWithTimestampOff();
    // Kinds other than points and curves fall to the builder for faces and bodies, so this must
    // not be called for datums, sketches or routing.
    const LinkSwitch& fix = kind == Kind::point    ? PlexaPointBuilder.SetFixAtCurrentTimestamp
                            : kind == Kind::curves ? CompositeCurveBuilder.SetFixAtCurrentTimestamp
                                                   : ExtractFaceBuilder.SetFixAtCurrentTimestamp;
    // With the timestamp off, the link is explicitly not fixed. Otherwise an associative link is
    // fixed at the current timestamp, and for a non-associative one the switch is left alone.
    if (const int error = timestamp_off || m_associative ? fix.journalled(builder, !timestamp_off) : 0) return error;
    if (!m_manager.GetMakePositionIndependent()) return 0;
    if (kind == Kind::point) return PlexaPointBuilder.SetMakePositionIndependent.journalled(builder, true);
    if (kind == Kind::curves) return CompositeCurveBuilder.SetMakePositionIndependent.journalled(builder, true);
    // Overwrites the parent part set earlier by build_solid, which is why the options are applied
    // after it.
    return ExtractFaceBuilder.SetParentPart.journalled(builder, JA_position_independent);
}

int LinkMaker::commit(JA_link_builder_s* builder, EXTRACT_link** link) const {
    if (const int error = Builder.Commit.journalled(builder)) return error;
    *link = TAG_ask<EXTRACT_link>(builder->committed.front());
    // The link is null when the first committed object is not an extracted link. Routing links are
    // not checked for duplicates.
    if (*link && (*link)->GetKind() != Kind::routing)
        m_manager.ValidateAndShowAlertForDupliacteExtraction(ModlFeature::GetDuplicateExtractValidator(),
                                                             (*link)->tag());
    return 0;
}

void LinkMaker::place_in_view(const EXTRACT_link& link) const {
    const JAX_BUILDER* builder = m_manager.GetFeatureBuilder();
    if (!builder || !builder->view) return;
    // Only outputs that already belong to a view are moved to that of the feature builder.
    for (const tag_t output : link.GetOutputs())
        if (DWG_ask_facts(output).view) DWG_facts(output).view = builder->view;
}

void LinkMaker::note_material(tag_t face_or_body) const {
    // Remembered in the manager until make_non_associative compares it with the parent of the
    // link's material. The body is found through the original, so an occurrence may be passed.
    m_manager.SetBodyMaterial(IP_ask_facts(ES_solid_ask_body(OCC_ask_original(face_or_body))).material);
}

// ---- One object ----
static int add(const LinkList& ask_list, JA_link_builder_s* builder, const std::set<tag_t>& objects) {
    JA_object_list_s* list = nullptr;
    if (const int error = ask_list.journalled(builder, &list)) return error;
    // Stops at the first refusal, and the objects added before it stay in the list.
    for (const tag_t object : objects)
        if (const int error = SelectObjectList.Add.journalled(list, object, nullptr)) return error;
    return 0;
}

// Points, sketches and ports are born as the pick wants them; a datum, like a face or a curve, is made a copy later.
int LinkMaker::build_listed(tag_t object, Kind kind, Built& built) const {
    if (const int error = create(kind, nullptr, built.builder)) return error;
    JA_link_builder_s* builder = built.builder.get();
    const bool is_datum = kind != Kind::point && kind != Kind::sketch && kind != Kind::routing;
    const PlexaObjectBuilderClass operations =
        is_datum               ? PlexaDatumBuilder
        : kind == Kind::sketch ? PlexaSketchBuilder
        : kind == Kind::routing
            ? PlexaRoutingBuilder
            : PlexaObjectBuilderClass{PlexaPointBuilder.SetAssociative, PlexaPointBuilder.GetPoints};
    if (const int error = operations.SetAssociative.journalled(builder, m_associative || is_datum)) return error;
    if (const int error = add(operations.GetObjects, builder, {object})) return error;
    if (const int error = kind == Kind::point ? apply_options(builder, kind) : 0) return error;
    if (const int error = commit(builder, &built.link)) return error;
    if (kind == Kind::point) place_in_view(*built.link);
    built.target = first_output(*built.link);
    return 0;
}

// A refused body rule is only logged, so the caller goes on to commit.
static int add_body(JA_link_builder_s* builder, tag_t body) {
    tag_t collector = NULL_TAG;
    if (const int error = ExtractFaceBuilder.GetBodyCollector.journalled(builder, &collector)) return error;
    JAM_log_failure(LinkRules.ReplaceBodyRules.journalled(collector, {{SC_body_rule, {{body}}}}));
    return 0;
}

int LinkMaker::build_solid(tag_t object, Kind kind, Built& built) const {
    const bool is_body = kind == Kind::body, is_foreign = part_of_prototype(object) != CONTEXT_ask_work_part();
    // Refused only for a body from another part, and not in history-free work. The result is 0
    // with an empty target, so the caller must look at the target to see that nothing was made.
    if (is_body && is_foreign && !is_history_free() && IP_ask_facts(object).disjoint) {
        UIFW_show_message(nat110("Disjoint bodies not supported for this operation."));
        return 0;
    }
    note_material(object);
    if (const int error = create(kind, nullptr, built.builder)) return error;
    JA_link_builder_s* builder = built.builder.get();
    const ExtractFaceBuilderClass& extract = ExtractFaceBuilder;
    // Each step runs only if those before it succeeded, and the first error is returned.
    int error = extract.SetType.journalled(builder, is_body ? JA_extract_body : JA_extract_face);
    if (!error) error = extract.SetParentPart.journalled(builder, is_foreign ? JA_other_part : JA_work_part);
    // Set even when a copy without association is wanted. That is taken away later, in settle().
    if (!error) error = extract.SetAssociative.journalled(builder, true);
    if (!error) error = is_body ? add_body(builder, object) : add(extract.GetFacesToExtract, builder, {object});
    if (!error) error = apply_options(builder, kind);
    if (!error) error = commit(builder, &built.link);
    // A body is the first output of its link. A face has to be looked up among the outputs by its
    // source.
    if (!error) built.target = is_body ? first_output(*built.link) : extracted_face(*built.link, object, true);
    return error;
}

void LinkMaker::build_curve(tag_t object, Built& built) const {
    // Within the work part a curve without association needs no link: its original is itself the
    // target, and no builder is made.
    if (!m_associative && OCC_is_occurrence(object) && part_of_prototype(object) == CONTEXT_ask_work_part()) {
        built.target = OCC_ask_original(object);
        return;
    }
    UI_EXTRACT__load_part_data(part_of_prototype(object));
    // Edges belong to solids and are collected by another rule than curves.
    const int type = RM_ask_entity_type(object) == RM_solid ? SC_edges_rule : SC_curves_rule;
    const SC_selection_s selection{.rules = {{type, {{object}}}}, .seed = object, .help_point = Math::Point3()};
    RuleLinker::Result result;
    JAM_log_failure(
        RuleLinker(m_manager, m_associative, nullptr, true).link_curves(nullptr, selection, {}, false, result));
    // A failed link was only logged above. The target is then null and the error does not reach
    // the caller.
    built = {std::move(result.builder), result.link, result.link ? extracted_curve(*result.link, object) : NULL_TAG};
}

int LinkMaker::build(tag_t object, Built& built) const {
    // Without a work part, or for a tag whose original is no such object, the error is
    // cannot_begin. A kind that can't be linked returns 0 and leaves the result untouched.
    if (!CONTEXT_ask_work_part() || !TAG_ask<RM_object>(OCC_ask_original(object))) return cannot_begin;
    const std::optional<Kind> kind = kind_of_pick(object);
    if (!kind) return 0;
    if (kind == Kind::body || kind == Kind::faces) return build_solid(object, *kind, built);
    if (kind != Kind::curves) return build_listed(object, *kind, built);
    build_curve(object, built);
    return 0;
}

// ---- Many points. Those that the builder has taken are linked, whatever becomes of the others. ----
int LinkMaker::build_points(const std::set<tag_t>& points, std::set<tag_t>& targets) const {
    if (!CONTEXT_ask_work_part()) return cannot_begin;
    // Kept only after each link has been entered, so an error on the way leaves the change without
    // keep().
    UNDO_change change("Link", UNDO_hidden);
    LinkBuilder builder;
    if (const int error = create(Kind::point, nullptr, builder)) return error;
    // Refusals are logged and the commit is still tried. If the second of three points is refused,
    // the first is linked and the third is never offered to the builder.
    int refusal = PlexaPointBuilder.SetAssociative.journalled(builder.get(), m_associative);
    if (!refusal) refusal = apply_options(builder.get(), Kind::point);
    if (!refusal) refusal = add(PlexaPointBuilder.GetPoints, builder.get(), points);
    JAM_log_failure(refusal);
    // Needed only for the call. The duplicate check inside commit() looks at this one link, not at
    // the rest.
    EXTRACT_link* first = nullptr;
    if (const int error = commit(builder.get(), &first)) return error;

    std::set<tag_t> made;
    // Pairs each source point with the feature made for it, which is how every link gets entered
    // under its own source.
    for (const auto& [point, feature] : builder->link_of) {
        auto* link = TAG_ask<EXTRACT_link>(feature);
        place_in_view(*link);
        made.insert(first_output(*link));
        enter(*link, point, {first_output(*link)}, false);
        m_manager.ReorderLinkedFeature(link);
    }
    change.keep();
    // The caller's set is touched only at the end, so it is unchanged after an error.
    targets.merge(made);
    return 0;
}

// ---- Afterwards ----
void LinkMaker::enter(EXTRACT_link& link, tag_t source, const std::vector<tag_t>& targets, bool selected) const {
    // Done even when there is no repository to enter the link in.
    show_link(link, m_associative);
    Repository* repository = m_manager.EstablishRepository();
    if (!repository) return;
    if (const int error = PlexaLinkRepository.AddLink.journalled(repository->tag(), link.tag()))
        ERROR_raise(error, link_manager_source, __LINE__);
    // Associative and other links have separate maps. A later link to the same source replaces the
    // earlier one, while each target leads back to its own link.
    source_map(*repository, m_associative).edit()[source] = link.tag();
    for (const tag_t target : targets) repository->link_of_target.edit()[target] = link.tag();
    if (selected) repository->notes.edit()[link.tag()].selected.insert(targets.begin(), targets.end());
}

int LinkMaker::make_non_associative(EXTRACT_link& link) const {
    const Kind kind = link.GetKind();
    // These got their final association when they were built, so there is nothing to change.
    if (kind == Kind::point || kind == Kind::sketch || kind == Kind::routing) return 0;
    const bool is_solid = kind == Kind::faces || kind == Kind::body;
    const LinkSwitch& set_associative = is_solid               ? ExtractFaceBuilder.SetAssociative
                                        : kind == Kind::curves ? CompositeCurveBuilder.SetAssociative
                                                               : PlexaDatumBuilder.SetAssociative;
    LinkBuilder builder;
    // Opens a builder on the existing link instead of making a new one.
    if (const int error = create(kind, &link, builder)) return error;
    if (const int error = set_associative.journalled(builder.get(), false)) return error;
    // Declared after the builder, so the mark is deleted before the builder goes.
    const SessionMark mark;
    if (mark.error()) return mark.error();
    // Errors raised inside come back as a code, like those returned. Curves and datums are
    // finished once the commit succeeds, and only faces and bodies go on to the material.
    return ERROR_catch(link_manager_source, [&] {
        if (const int error = Builder.Commit.journalled(builder.get()); error || !is_solid) return error;
        const tag_t material = IP_ask_facts(first_output(link)).material, parent = m_manager.GetBodyMaterial();
        // The material is unlinked only if its parent is the one noted from the source body, so a
        // material with another parent keeps its link. A failure is logged and does not undo the
        // commit.
        if (material && parent && IP_ask_facts(material).parent_material == parent)
            JAM_log_failure(PhysicalMaterial.Unlink.journalled(material));
        m_manager.ValidateAndShowAlertForDupliacteExtraction(ModlFeature::GetDuplicateExtractValidator(), link.tag());
        return 0;
    });
}

void LinkMaker::settle(EXTRACT_link& link) const {
    // Both maps are filled before the association is taken away. History-free work skips that last
    // step, and its failure is only logged, so the link then stays associative.
    m_manager.PopulateLCCTargetToSourceMap(&link, m_manager.GetRepository());
    m_manager.PopulateLinkFaceorBodyTargetToSourceMap(&link, m_manager.GetRepository());
    if (!m_associative && !is_history_free()) JAM_log_failure(make_non_associative(link));
}

}  // namespace QDS::UI::Comp
