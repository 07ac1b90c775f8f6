#include <span>

#include "corebase/interfaces.h"
#include "corebase/l10n.h"
#include "featurecore/delete_cm.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "planecurve/sket.h"
#include "planecurve/sketch_sections.h"
#include "planecurve/sketch_utils.h"
#include "qdutilsint/edit/delete_cm_confirm.h"
#include "scriptrec/feature.h"
#include "scriptrec/section.h"
#include "secmap.h"
#include "spacework/section.h"
#include "views.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/session/interlocks.h"

using namespace QDS;
using Sections = std::span<const tag_t>;
using Status = UI_SC_section_mapping_status_t;

static const char source[] = "ui_section_mapping";

namespace {

struct Curves {
    explicit Curves(tag_t section) { SC_classify_curves(section, &old_ones, &new_ones, &unchanged); }
    OM::Set old_ones, new_ones, unchanged;
};

struct Replacer {  // hands pairs to a section, with the caller's callback
    SC_replace_references_t callback;
    void* client_data;
    void operator()(tag_t section, const SC_curve_map& pairs) const {
        SC_replace_curves_from_map(section, pairs, callback, client_data);
    }
};

SketchUI::ISketchUtils* ask_sketcher() { return System::GetInterface<SketchUI::ISketchUtils>(); }

class HiddenConstraints {  // of the sketch that the user works on, if any
public:
    HiddenConstraints() {
        if (!smUI_is_in(smUI_sketch_task)) return;
        if (!ask_sketcher() || !ask_sketcher()->AskActiveSketch()) return;
        m_before = Sketch::AskDisplayConstraintSymbols();
        Sketch::SetDisplayConstraintSymbols(false);
    }
    HiddenConstraints(const HiddenConstraints&) = delete;
    ~HiddenConstraints() {
        if (m_before) Sketch::SetDisplayConstraintSymbols(*m_before);
    }

private:
    std::optional<bool> m_before;
};

}  // namespace

static void secmap_replace_references(int count, tag_t* new_curves, tag_t* old_curves, void*) {
    for (int i = 0; i < count; ++i) {
        const OM::Object* old_curve = TAG_ask_pointer_of_tag(old_curves[i]);
        if (!old_curve) continue;
        OM::Object* new_curve = TAG_ask_pointer_of_tag(new_curves[i]);
        for (const OM::Referrer& referrer : old_curve->referrers()) {
            if (auto* seed = dynamic_cast<SI::ICSSeed*>(referrer.object))
                seed->curve = new_curve;
            else if (auto* pair = dynamic_cast<SI::TagObjectPair*>(referrer.object))
                pair->curve = new_curve;
            else if (auto* inferred = dynamic_cast<SI::ICSInferredCurves*>(referrer.object))
                inferred->ReplaceReference(new_curves[i], old_curves[i]);
            else if (secmap_is_traced())
                OM_error_print_object(referrer.object);
        }
    }
}

// ---- Without the user ----
static bool secmap_is_mapping_complete(const SC_curve_map& proposal, const Curves& curves) {
    auto unpaired_old = std::ssize(curves.old_ones), unpaired_new = std::ssize(curves.new_ones);
    for (const auto& [old_curve, new_curve] : proposal) {
        if (!curves.old_ones.contains(old_curve) || !new_curve) continue;
        --unpaired_old;
        unpaired_new -= curves.new_ones.contains(new_curve);
    }
    return unpaired_old == 0 || unpaired_new == 0;
}

// Answers the sections that need the user, and adds what they have proposed.
static std::vector<tag_t> secmap_auto_map_sections(Sections sections, const Replacer& replace, SC_curve_map& proposed) {
    std::vector<tag_t> left;
    for (const tag_t section : sections) {
        const Curves curves(section);
        if (curves.old_ones.empty() || curves.new_ones.empty()) continue;
        if (curves.old_ones.size() == 1 && curves.new_ones.size() == 1) {
            replace(section, {{*curves.old_ones.begin(), *curves.new_ones.begin()}});
            continue;
        }
        SC_curve_map proposal = SC_propose_mapping(section);
        if (secmap_is_mapping_complete(proposal, curves)) {
            replace(section, proposal);
        } else {
            proposed.merge(proposal);
            left.push_back(section);
        }
    }
    return left;
}

// ---- With the user ----
static bool secmap_ask_map_parents(const char* question) {
    const std::vector<std::string> standard{
        nat110("New faces and edges will be generated. To reduce update\nfailures in downstream features that "
               "referenced the "
               "original\nsection,you can map the curves of the original section to\nthe curves of the new section."),
        nat110("\nWould you like to map the curves of the section?")};
    return mtMessage(nat110("Map Parents"), question ? std::vector<std::string>{question} : standard, MT_yes_or_no()) ==
           MT_OK;
}

static void trace_pairs(const SC_curve_map& pairs) {
    if (!secmap_is_traced()) return;
    for (const auto& [key, value] : pairs) ERROR_lprintf("\nThe key = %u and value is %u", key, value);
}

static void trace_referrers(const SC_curve_map& pairs) {
    if (!secmap_is_traced()) return;
    for (const auto& [old_curve, new_curve] : pairs)
        for (const OM::Referrer& referrer : TAG_ask_pointer_of_tag(new_curve)->referrers())
            OM_error_print_object(referrer.object);
}

// The user sees and pairs the copies, since the old curves may have changed or gone.
static OM::Set secmap_use_copied_curves(const OM::Set& curves, const SC_curve_map& copies) {
    OM::Set copied;
    for (const tag_t curve : curves) copied.insert(copies.contains(curve) ? copies.at(curve) : curve);
    if (secmap_is_traced())
        for (const tag_t curve : copied) ERROR_lprintf("\nThe tag is %u", curve);
    return copied;
}

static SC_curve_map secmap_rekey_to_copies(const SC_curve_map& pairs, const SC_curve_map& copies) {
    const bool traced = secmap_is_traced();
    if (traced) ERROR_lprintf("\n ##########Mapping Data###################");
    SC_curve_map rekeyed;
    for (const auto& [old_curve, new_curve] : pairs) {
        if (!copies.contains(old_curve)) {
            if (traced) ERROR_lprintf(" \n old curve : %d :: %d  paire removed", old_curve, new_curve);
            continue;
        }
        rekeyed[copies.at(old_curve)] = new_curve;
        if (traced)
            ERROR_lprintf(" \n old curve :: %d ; copied old curve :: %d ; New Curve :: %d ", old_curve,
                          copies.at(old_curve), new_curve);
    }
    trace_pairs(rekeyed);
    return rekeyed;
}

static void secmap_rekey_to_old(SC_curve_map& pairs, const SC_curve_map& copies) {
    for (const auto& [old_curve, copy] : copies)
        if (const auto pair = pairs.extract(copy)) pairs[old_curve] = pair.mapped();
    trace_pairs(pairs);
}

static Status map_with_assistant(Sections all, const std::vector<tag_t>& unsettled, const SC_curve_map& proposed,
                                 const Replacer& replace) try {
    mtStatusAreaImmediate("");
    secmap_context context{.sections = unsettled};
    for (const tag_t section : all) SC_populate_old_to_copied_map(section, &context.copies);
    for (const tag_t section : unsettled)
        SC_classify_curves(section, &context.unmapped_old, &context.unmapped_new, &context.unchanged);
    context.unmapped_old = secmap_use_copied_curves(context.unmapped_old, context.copies);
    context.initial_pairs = secmap_rekey_to_copies(proposed, context.copies);

    MappingDisplay display(context);
    display.prepare_sections();
    const HiddenConstraints hidden;
    SC_curve_map result;
    const Status status = secmap_replacement_assistant_dialog(context, result);
    display.restore(status != UI_SC_MAPPING_CANCELLED);
    secmap_rekey_to_old(result, context.copies);
    if (status == UI_SC_MAPPING_CANCELLED) return status;

    context.markers.apply_reversals();
    trace_referrers(result);
    for (const tag_t section : unsettled) replace(section, result);
    for (const tag_t section : all)
        if (const tag_t owner = SC_ask_section_facts(section).owner) UPDATE_log_entity_to_update(owner);
    return status;
} catch (...) { ERROR_rethrow_severe(source); }

// ---- Curves that are needed no more ----
static bool secmap_section_needs_parent_cleanup(tag_t section) {
    return std::ranges::any_of(SC_ask_section_facts(section).users, [=](const SC_section_facts_s::User& user) {
        const auto* feature = TAG_ask<FEATURE_RECORD>(user.object);
        if (!feature || !user.follows_curves) return user.follows_curves;
        const std::size_t bodies = BREF_ask_top_eids_of_frec(feature).size();
        return bodies > 1 || (bodies == 1 && SC_ask_loops(section).size() > 1);
    });
}

static OM::Set ask_obsolete_parents(Sections sections) {
    OM::Set candidates;
    for (const tag_t section : sections) {
        const Curves curves(section);
        if (curves.old_ones.empty() || !secmap_section_needs_parent_cleanup(section)) continue;
        for (const std::vector<tag_t>& input : SC_ask_former_inputs(section))
            if (std::ranges::none_of(input, [&](tag_t curve) { return curves.unchanged.contains(curve); }))
                candidates.add(input);
    }
    return candidates;
}

static void secmap_delete_obsolete_parents(Sections sections) {
    constexpr int foreign_curve_type = 34, constrained_sketch = 1;
    constexpr int types[] = {RM_point,           RM_line,   RM_arc,        RM_conic,      RM_spline,
                             foreign_curve_type, RM_sketch, RM_datum_axis, RM_datum_plane};
    const OM::Set candidates = ask_obsolete_parents(sections);
    if (candidates.empty()) return;
    OM::Set objects, sketch_curves;
    for (const tag_t object : candidates) {
        if (!RM_is_entity(object) || !std::ranges::count(types, RM_ask_entity_type(object))) continue;
        objects.insert(object);
        const tag_t sketch = SKET_ask_sketch_of_member(object);
        if (sketch && ask_sketcher() && ask_sketcher()->AskSketchType(sketch) == constrained_sketch)
            sketch_curves.insert(object);
    }
    DELETE_CM_confirm_delete(0, nullptr, &objects, &sketch_curves, nullptr, true, 0, nullptr, false);
}

// ---- The entry points ----
Status UI_SC_section_mapping(int num_sections, const tag_t* sections, const char* question,
                             SC_replace_references_t callback, void* client_data, bool clean_mapping_data,
                             bool ask_user) {
    const Sections all(sections, num_sections);
    const Replacer replace{callback ? callback : secmap_replace_references, client_data};
    const auto finish = [&](Status status, Sections with_obsolete_parents) {
        if (ask_user) secmap_delete_obsolete_parents(with_obsolete_parents);
        if (clean_mapping_data) UI_SC_section_clean_mapping_data(num_sections, sections);
        return status;
    };
    if (!SI::IsMappingRequired(num_sections, sections)) return finish(UI_SC_MAPPING_NONE, all);

    SC_curve_map proposed;
    const std::vector<tag_t> unsettled = secmap_auto_map_sections(all, replace, proposed);
    if (unsettled.empty()) {
        mtStatusAreaImmediate(nat110("Curves mapped automatically"));
        return finish(UI_SC_MAPPING_COMPLETE, all);
    }
    if (ask_user && !secmap_ask_map_parents(question)) return finish(UI_SC_MAPPING_CANCELLED, all);
    return finish(map_with_assistant(all, unsettled, proposed, replace), unsettled);
}

Status UICurveMapping(std::vector<tag_t>& old_curves, std::vector<tag_t>& new_curves, std::map<tag_t, tag_t>& mapping,
                      const char* question, bool ask_user) {
    if (ask_user && !secmap_ask_map_parents(question)) return UI_SC_MAPPING_NONE;
    mtStatusAreaImmediate("");
    secmap_context context;
    context.unmapped_old.add(old_curves);
    context.unmapped_new.add(new_curves);
    context.unmapped_old.erase(NULL_TAG);
    context.unmapped_new.erase(NULL_TAG);

    MappingDisplay display(context);
    display.prepare_curves();
    SC_curve_map result;
    const Status status = secmap_replacement_assistant_dialog(context, result);
    display.restore(status != UI_SC_MAPPING_CANCELLED);
    for (const auto& [old_curve, new_curve] : result) mapping[old_curve] = new_curve;
    return status;
}

// ---- What the sections remember ----
void UI_SC_section_prepare_mapping_data(int n, const tag_t* sections) {
    for (const tag_t section : Sections(sections, n))
        ERROR_raise_if(OrvaneOpen::Section.PrepareMappingData.journalled(section));
}

void UI_SC_section_clean_mapping_data(int n, const tag_t* sections) {
    const auto& clean = OrvaneOpen::Section.CleanMappingData;
    for (const tag_t section : Sections(sections, n))
        ERROR_raise_if(SC_ask_section_facts(section).no_journal ? clean(section) : clean.journalled(section));
}

static void clean_if_of_feature(tag_t section) {
    const tag_t owner = SC_is_section(section) ? SC_ask_section_facts(section).owner : NULL_TAG;
    if (!owner) return;
    std::vector<tag_t> owned;
    ERROR_raise_if(OrvaneOpen::Feature.GetSections.journalled(owner, &owned));
    if (std::ranges::count(owned, section)) UI_SC_section_clean_mapping_data(1, &section);
}

void SI::DestroySectionErrorCodeMap(bool clean_mapping_data) {
    auto& codes = Sketch::GetSectionErrorCodeMap();
    if (codes && clean_mapping_data)
        for (const auto& [section, code] : *codes) clean_if_of_feature(section);
    codes.reset();
}

void SI::CleanSectionsMappingData() { DestroySectionErrorCodeMap(true); }

void SI::CleanSectionsMappingDataInSuperSectionEdit() try {
    for (const tag_t section : Sketch::ScanUpdateList())
        if (SC_ask_section_facts(section).edited) clean_if_of_feature(section);
    DestroySectionErrorCodeMap(false);
} catch (...) { ERROR_rethrow_severe(source); }
