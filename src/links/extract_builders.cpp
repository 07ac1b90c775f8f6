// One builder for each kind of geometry.
#include "corebase/error_texts.h"
#include "corebase/l10n.h"
#include "featurecore/parent_frec.h"
#include "modelaid/neighbours.h"
#include "modelaid/prod_int.h"
#include "modelstore/part_unit.h"
#include "numerix/toler.h"
#include "shapeops/link_facts.h"
#include "src/links/extract_cycle.h"
#include "src/links/part_data.h"
#include "src/links/prototype.h"
#include "tracer/evc.h"
#include "undoledger/undo.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/message.h"

using namespace QDS;
using Kind = EXTRACT_kind;
using Made = LinkCycle::Made;
using Texts = LinkCycle::Texts;
using Options = UI_EXTRACT_options_s;

static const char source[] = "ui_extract";

// Used for datums, for sketches and strings, and for points, which become links even where the
// caller asks for a plain extract. The argument is a copy, so the caller's options stay as they
// are, and LinkCycle keeps its own copy of the result, so the temporary need not outlive the
// constructor call.
static Options always_linked(Options options) {
    options.linked = true;
    return options;
}
static void load_part_of(tag_t object) { UI_EXTRACT__load_part_data(part_of_prototype(object)); }
static tag_t interface_of(tag_t object) { return PROD_INT_get_product_interface_of_tag(object); }
// Goes to the original first, so an occurrence leads to the feature of its prototype. Where the
// feature is needed beside the picked object, the callers pass the answer through PX_ask_beside.
static tag_t feature_of(tag_t object) { return OM_ask_object_tag(MODL_ask_parent_frec(OCC_ask_original(object))); }

static void take_after(tag_t object, EXTRACT_link* link) {
    if (link->IsAssociative()) EXTRACT_apply_user_name_if_present(object, link);
    EXTRACT_set_color_and_layer(*link, object);
}

// A body with 1 face gives that face; one with 0 or 6 faces gives NULL_TAG. link_face uses this to
// choose what is recorded, link_edges_of_face to decide whether the face may be hidden.
static tag_t only_face_of(tag_t body) {
    const std::vector<tag_t> faces = ES_solid_ask_faces(body);
    return faces.size() == 1 ? faces.front() : NULL_TAG;
}

namespace {

// The product interfaces that one list of bodies or curves leads to. Each is linked once.
class Interfaces {
public:
    // Kept as prototypes, because UI_EXTRACT__infer_product_interface looks up prototype tags in
    // this set and an occurrence tag would not match. The same body picked in two components is
    // therefore one member.
    explicit Interfaces(const SEL_list_s& list) {
        for (const SEL_selected_object_s& entry : list) m_selected.insert(OCC_ask_original(entry.tag));
    }
    tag_t infer(tag_t object) const { return UI_EXTRACT__infer_product_interface(object, m_selected); }
    bool is_linked(tag_t entry) const { return m_linked.contains(entry); }
    void remember(tag_t entry) { m_linked.insert(entry); }

private:
    // The first set is fixed once constructed; the second grows while the builder goes through its
    // list, so one object must serve the whole loop.
    OM::Set m_selected, m_linked;
};

}  // namespace

// ---- Faces ----
static Made link_face(LinkCycle& cycle, tag_t face) {
    // Has to come first: declines_duplicate() compares the transform made here with those of the
    // existing extracts, and create() hands it to the new link. The duplicate question comes
    // before the part data is loaded, so a declined face costs no loading.
    cycle.place(face);
    if (cycle.declines_duplicate(face, {face})) return {};
    load_part_of(face);
    const tag_t entry = interface_of(face);
    // A valid interface leads only to a further question here; the link is still made from the
    // face itself. The empty Made tells link_one() that the face was passed over, so it is not
    // counted.
    if (cycle.is_valid_interface(entry) && cycle.declines_interface(face, entry)) return {};
    EXTRACT_link* link = cycle.create({face}, {Kind::faces});
    take_after(face, link);
    cycle.hide(es7009(face));
    const tag_t body = link->GetOutputs().front();
    // The caller gets the new body, the recorder its face. If the body has several faces, the
    // recorded tag is null and record() leaves the recorder's variables untouched.
    return {link, body, only_face_of(body)};
}

static void show_failed_faces(const OM::Set& faces, const std::set<int>& errors) {
    if (faces.empty()) return;
    std::ranges::for_each(faces, DSS_HILT_highlight_object);
    std::vector<std::string> lines{nat110(faces.size() == 1 ? "The highlighted face could not be extracted."
                                                            : "The highlighted faces could not be extracted.")};
    // Being a set, it gives one line for three faces that failed with the same code. Codes without
    // a text add no line, so the heading may stand alone.
    for (const int error : errors)
        if (ERROR_has_text(error)) lines.push_back(ERROR_decode(error));
    mtErrorDialog(nat110("Extract Face"), lines);
    std::ranges::for_each(faces, DSS_HILT_unhighlight_object);
}

// Walks the list itself instead of using link_each(), so a failure neither opens a dialog of its
// own nor enters the run's reported errors. Failed faces and their codes are gathered, and one
// dialog follows the loop.
int UI_EXTRACT__extract_faces(const SEL_list_s* list, const Options& options, const IP_distinct_extracts& existing,
                              UI_EXTRACT_run_s* run, tag_t* first_created) {
    constexpr int faces_between_reports = 10;
    const Texts texts = options.linked
                            ? Texts{"Creating linked faces...", "1 linked face created", "%d linked faces created"}
                            : Texts{"Extracting faces...", "1 face extracted", "%d faces extracted"};
    LinkCycle cycle(options, existing, run, first_created, texts);
    OM::Set failed;  // for whatever reason; the user sees them all at once
    std::set<int> errors;
    for (const SEL_selected_object_s& entry : *list) {
        if (entry.subtype != RM_face || !cycle.is_there(entry.tag) || cycle.is_stopped()) continue;
        const int before = cycle.count();
        const auto link = [&] {
            UNDO_change change("Extract Face", UNDO_hidden);
            cycle.link_one(entry.tag, [&](tag_t face) { return link_face(cycle, face); });
            change.keep();
            // ERROR_catch hands back this value as the error code, and 0 counts as success. An
            // error raised in link_one() leaves the lambda before keep() is reached.
            return 0;
        };
        if (const int error = ERROR_catch(source, link)) {
            failed.insert(entry.tag);
            errors.insert(error);
        }
        // Comparing with the count from before the face avoids a repeated report: the tenth link
        // takes the count from 9 to 10 and is reported, while an eleventh face that is passed over
        // leaves it at 10 and is not.
        if (cycle.count() > before && cycle.count() % faces_between_reports == 0)
            mtStatusAreaImmediate(UString::format(nat110(texts.several), cycle.count()).to_locale());
    }
    show_failed_faces(failed, errors);
    return cycle.finish();
}

// ---- Bodies ----
static EXTRACT_link* create_body(LinkCycle& cycle, tag_t body) {
    EXTRACT_link* link = cycle.create({body}, {Kind::body});
    // Applies to offered bodies too, for which take_after() is not called.
    if (cycle.options.body_option) EXTRACT_copy_face_colors(*link, body);
    return link;
}

// Links the picked body and then the other bodies of the feature behind the interface entry. Only
// the first link is returned, so link_one() adds 1 to the count however many bodies the feature
// has.
static EXTRACT_link* link_offered_bodies(LinkCycle& cycle, tag_t body, tag_t entry) {
    cycle.place(body);
    EXTRACT_link* link = create_body(cycle, body);
    cycle.hide(body);
    for (const tag_t other : EXTRACT_ask_bodies_of_feature(PROD_INT_ask_orvane_tag(entry))) {
        // The feature's bodies are compared with the original because the picked body may be an
        // occurrence. Without this test it would be linked twice.
        if (other == OCC_ask_original(body)) continue;
        // Called again before each create(), so that every link gets a transform of its own. It is
        // taken from the picked body, which puts the other bodies where that one's component puts
        // them.
        cycle.place(body);
        const tag_t beside = PX_ask_beside(body, other);
        create_body(cycle, beside);
        cycle.hide(beside);
    }
    return link;
}

static Made link_body(LinkCycle& cycle, Interfaces& interfaces, tag_t body) {
    load_part_of(body);
    EXTRACT_link* link = nullptr;
    if (const tag_t entry = interfaces.infer(body); cycle.is_valid_interface(entry)) {
        // If bodies A and B lead to the same entry and both are selected, the step for A links
        // both, and the step for B ends here without a question or a second copy.
        if (interfaces.is_linked(entry) || cycle.declines_interface(body, entry)) return {};
        link = link_offered_bodies(cycle, body, entry);
        // Comes after the links are made: if making them raises an error, the entry stays unmarked
        // and the next selected body that leads to it tries again.
        interfaces.remember(entry);
    } else {
        cycle.place(body);
        // Asked only in this branch; for an offered body, declines_interface() puts the question
        // instead.
        if (cycle.declines_duplicate(body, {body})) return {};
        cycle.hide_and_tell(body);
        link = create_body(cycle, body);
        take_after(body, link);
    }
    const tag_t copy = link->GetOutputs().front();
    return {link, copy, copy};
}

int UI_EXTRACT__extract_bodies(const SEL_list_s* list, const Options& options, const IP_distinct_extracts& existing,
                               UI_EXTRACT_run_s* run, tag_t* first_created) {
    LinkCycle cycle(options, existing, run, first_created,
                    options.linked
                        ? Texts{"Creating linked bodies...", "1 linked body created", "%d linked bodies created"}
                        : Texts{"Extracting bodies...", "1 body extracted", "%d bodies extracted"});
    Interfaces interfaces(*list);
    cycle.link_each(*list, "Extract Bodies", [&](tag_t body) { return link_body(cycle, interfaces, body); });
    return cycle.finish();
}

// ---- Datums ----
static Made link_datum(LinkCycle& cycle, tag_t datum) {
    cycle.place(datum);
    if (cycle.declines_duplicate(datum, {datum})) return {};
    const tag_t entry = interface_of(datum);
    const bool is_offered = cycle.is_valid_interface(entry);
    if (is_offered && cycle.declines_interface(datum, entry)) return {};
    cycle.hide(datum);
    EXTRACT_link* link = cycle.create({datum}, {Kind::datum_axis, Kind::datum_plane, Kind::csys});
    if (!is_offered) take_after(datum, link);
    // A coordinate system that no interface offers yields no tag. Then nothing is recorded, and
    // the caller's first object stays null until a later datum supplies one.
    const tag_t copy = is_offered || link->GetKind() != Kind::csys ? link->GetOutputs().front() : NULL_TAG;
    return {link, copy, copy};
}

int UI_EXTRACT__extract_datums(const SEL_list_s* list, const Options& options, const IP_distinct_extracts& existing,
                               UI_EXTRACT_run_s* run, tag_t* first_created) {
    LinkCycle cycle(always_linked(options), existing, run, first_created,
                    {"Creating linked datums...", "%d linked datum created", "%d linked datums created"});
    cycle.link_each(*list, "Extract Datum", [&](tag_t datum) { return link_datum(cycle, datum); });
    return cycle.finish();
}

// ---- Sketches and strings ----
// All the curves of a feature, which was picked itself or by one of them.
static EXTRACT_link* link_curves_of_feature(LinkCycle& cycle, tag_t picked, tag_t feature) {
    // The transform comes from what was picked, while the duplicate check and the link use the
    // feature. So whichever curve of a string is picked, an earlier extract of the whole feature
    // is found.
    cycle.place(picked);
    if (cycle.declines_duplicate(picked, {feature})) return nullptr;
    if (picked != PX_ask_beside(picked, feature)) load_part_of(picked);
    const tag_t entry = interface_of(feature);
    const bool is_offered = cycle.is_valid_interface(entry);
    if (is_offered && cycle.declines_interface(picked, entry)) return nullptr;
    EXTRACT_link* link = cycle.create({feature}, {Kind::sketch, Kind::curves});
    if (!is_offered) take_after(feature, link);
    // The feature lists its curves as prototypes; each is looked up beside the picked object, so
    // that the curves hidden are those of the same component.
    for (const tag_t curve : SC_CURVE_ask_feature_curves(feature)) cycle.hide(PX_ask_beside(picked, curve));
    return link;
}

static EXTRACT_link* link_edges_of_face(LinkCycle& cycle, tag_t face) {
    cycle.place(face);
    const std::vector<tag_t> edges = pxgted({face});
    // The sources compared are the edges, since they are what the link is made from; the face is
    // passed along to be highlighted in the question.
    if (cycle.declines_duplicate(face, edges)) return nullptr;
    load_part_of(face);
    EXTRACT_link* link = cycle.create(edges, {Kind::curves});
    take_after(face, link);
    // A face that shares its body with others stays visible; it is hidden only where it is the
    // whole body.
    if (only_face_of(ES_solid_ask_body(OCC_ask_original(face)))) cycle.hide(es7009(face));
    return link;
}

static Made link_sketch_or_string(LinkCycle& cycle, OM::Set& features_done, tag_t object) {
    if (EXTRACT_is_sketch(object)) {
        EXTRACT_link* link = link_curves_of_feature(cycle, object, OCC_ask_original(object));
        return {link, OM_ask_object_tag(link)};
    }
    const int type = RM_ask_entity_type(object);
    if (type == RM_solid) return {link_edges_of_face(cycle, object)};
    const tag_t feature = feature_of(object);
    if (!feature)
        ERROR_internal(source, __LINE__,
                       "Unexpected entity %u of type %d without DCRV found in sketch/string select_list",
                       static_cast<unsigned>(object), type);
    // Picking five curves of one string links it once. The key is the feature beside the picked
    // object, and it is entered before any question, so a declined string is not asked about again
    // for its other curves.
    if (!features_done.insert(PX_ask_beside(object, feature)).second) return {};
    return {link_curves_of_feature(cycle, object, feature)};
}

int UI_EXTRACT__extract_sketches_and_strings(const SEL_list_s* list, const Options& options,
                                             const IP_distinct_extracts& existing, UI_EXTRACT_run_s* run,
                                             tag_t* first_created) {
    LinkCycle cycle(always_linked(options), existing, run, first_created,
                    {"Creating linked sketches or strings...", "%d linked sketch or string created",
                     "%d linked sketches or strings created"});
    OM::Set features_done;
    const auto step = [&](tag_t object) { return link_sketch_or_string(cycle, features_done, object); };
    const auto link_all = [&] {
        for (const SEL_selected_object_s& entry : *list)
            if (cycle.is_there(entry.tag) && !cycle.is_stopped()) cycle.link_one(entry.tag, step);
    };
    // The whole list runs under one mark, unlike the other builders. If the fourth object fails on
    // its geometry, the three links before it are undone as well, so the count and the caller's
    // first object must be reset before finish() tells the result.
    if (!cycle.attempt("Extract Sketch/String", link_all)) cycle.forget_all();
    return cycle.finish();
}

// ---- Curves ----
static Made link_curve(LinkCycle& cycle, Interfaces& interfaces, tag_t curve, int& failures) {
    cycle.place(curve);
    load_part_of(curve);
    if (cycle.declines_duplicate(curve, {curve})) return {};
    const bool is_edge = RM_ask_entity_type(curve) == RM_solid;
    // Counted, not raised: there is nothing to undo, and the user gets a single message with the
    // total after the loop. Errors that are raised go through attempt() and are not part of this
    // number.
    if (is_edge && IP_ask_facts(curve).lacks_reference) {
        ++failures;
        return {};
    }
    const auto hide = [&] {
        // An edge is left visible, since it belongs to a body that was not itself selected here.
        if (!is_edge) cycle.hide_and_tell(curve);
    };
    const tag_t original = OCC_ask_original(curve);
    // A curve shorter than the distance tolerance of its own part is passed over without counting
    // as a failure. It is still hidden if that is wanted.
    if (EXTRACT_ask_kind_for(curve) == Kind::curves &&
        ev_crv_length(original) < TOLER_ask_distance_tol(PART_ask_millimetres(PART_ask_part_of_object(original)))) {
        hide();
        return {};
    }

    const tag_t entry = interfaces.infer(curve);
    const bool is_offered = cycle.is_valid_interface(entry);
    // No question for an entry linked earlier in this loop: the work part may refer to it by now
    // only because of that link.
    if (is_offered && !interfaces.is_linked(entry) && cycle.declines_interface(curve, entry)) return {};
    hide();
    if (!is_offered) {
        EXTRACT_link* link = cycle.create({curve}, {Kind::curves});
        take_after(curve, link);
        return {link};
    }
    // Tested after hide(), so the further selected curves of a linked feature are hidden too,
    // although only the first of them makes the link.
    if (interfaces.is_linked(entry)) return {};
    EXTRACT_link* link = cycle.create({PROD_INT_ask_orvane_tag(entry)}, {Kind::curves, Kind::sketch});
    interfaces.remember(entry);
    return {link};
}

int UI_EXTRACT__extract_curves(const SEL_list_s* list, const Options& options, const IP_distinct_extracts& existing,
                               UI_EXTRACT_run_s* run, tag_t*) {
    LinkCycle cycle(options, existing, run, nullptr,
                    options.linked
                        ? Texts{"Creating linked curves...", "1 linked curve created", "%d linked curves created"}
                        : Texts{"Extracting curves...", "1 curve extracted", "%d curves extracted"});
    Interfaces interfaces(*list);
    int failures = 0;
    cycle.link_each(*list, "Extract Curve",
                    [&](tag_t curve) { return link_curve(cycle, interfaces, curve, failures); });
    if (failures) {
        const char* text = options.linked ? "%d of the selected curves could not be linked to."
                                          : "%d of the selected curves could not be extracted.";
        mtMessage(nat110(options.linked ? "Plexa Geometry Linker" : "Extract"),
                  {UString::format(nat110(text), failures).to_locale()});
    }
    return cycle.finish();
}

// ---- Points ----
static Made link_point(LinkCycle& cycle, tag_t point) {
    cycle.place(point);
    if (cycle.declines_duplicate(point, {point})) return {};
    load_part_of(point);
    tag_t entry = interface_of(point);
    // Where the point has no interface of its own, that of its feature serves, but only if the
    // point is all the feature consists of. With two or more entities the feature's interface
    // would offer more than was picked.
    if (!entry && RM_ask_entities_of_feature(feature_of(point)).size() == 1) entry = interface_of(feature_of(point));
    if (cycle.is_valid_interface(entry))
        return {cycle.declines_interface(point, entry) ? nullptr : cycle.create({point}, {Kind::point})};
    EXTRACT_link* link = cycle.create({point}, {Kind::point});
    EXTRACT_set_color_and_layer(*link, point);
    return {.link = link, .recorded = link->GetOutputs().front()};
}

int UI_EXTRACT__extract_points(const SEL_list_s* list, const Options& options, const IP_distinct_extracts& existing,
                               UI_EXTRACT_run_s* run, tag_t*) {
    LinkCycle cycle(always_linked(options), existing, run, nullptr,
                    {"Creating linked points...", "%d linked point created", "%d linked points created"});
    cycle.link_each(*list, "Extract Point", [&](tag_t point) { return link_point(cycle, point); });
    return cycle.finish();
}

// ---- Routing objects ----
static Made link_port(LinkCycle& cycle, tag_t port) {
    if (cycle.declines_duplicate(port, {port})) return {};
    // A failure to load is logged and the port is linked all the same, whereas load_part_of() is
    // used for the other kinds.
    JAM_log_failure(UI_EXTRACT__try_part_data(part_of_prototype(port)));  // a port needs no features
    cycle.hide(port);
    EXTRACT_link* link = cycle.create({port}, {Kind::routing});
    if (OCC_is_occurrence(port)) Attr::CopyUserAttributes(port, link->GetOutputs().front());
    return {link};
}

static Made link_segment(LinkCycle& cycle, tag_t segment) {
    const IP_facts_s facts = IP_ask_facts(segment);
    // The link is made from the curve of the segment, so that is also what the duplicate check
    // must look for; the segment only serves to show the user what is meant.
    if (cycle.declines_duplicate(segment, {facts.segment_curve})) return {};
    load_part_of(segment);
    cycle.hide(segment);
    for (const tag_t end : facts.segment_ends) cycle.hide(end);
    EXTRACT_link* link = cycle.create({facts.segment_curve}, {Kind::curves});
    const tag_t curve = link->GetOutputs().front();
    TAG_ask<DisplayableObject>(curve)->SetFont(RM_solid_font);
    // The link gives just a curve. The segment in the work part is built on it afterwards, so it
    // needs the output of create().
    ROUTE_create_segment_on_follow(curve);
    return {link};
}

int UI_EXTRACT__extract_routing_objects(const SEL_list_s* list, const Options& options,
                                        const IP_distinct_extracts& existing, UI_EXTRACT_run_s* run, tag_t*) {
    // Only these three options are taken over. The caller's update option, position independence,
    // recording and body option have no effect on routing objects, which get the defaults.
    const Options in_place{
        .linked = options.linked, .hide_source = options.hide_source, .show_progress = options.show_progress};
    LinkCycle cycle(in_place, existing, run, nullptr,
                    options.linked ? Texts{"Creating linked routing objects...", "1 linked routing object created",
                                           "%d linked routing objects created"}
                                   : Texts{"Extracting routing objects...", "1 routing object extracted",
                                           "%d routing objects extracted"});
    // Places the object for both kinds, so link_port and link_segment may start with the duplicate
    // check.
    const auto step = [&](tag_t object) {
        cycle.place(object);
        return RM_ask_entity_type(object) == RM_routing_port ? link_port(cycle, object) : link_segment(cycle, object);
    };
    // The loop does not stop then, but declines_duplicate() answers true for the remaining
    // duplicates without asking, so objects not yet extracted are still linked.
    for (const SEL_selected_object_s& entry : *list)  // also after "No to All"
        if (cycle.is_there(entry.tag))
            cycle.attempt("Extract Routing Objects", [&] { cycle.link_one(entry.tag, step); });
    return cycle.finish();
}
