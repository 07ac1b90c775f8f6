#include "clipkit/followers.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "clipkit/clipboard.h"
#include "modelstore/collector.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_table.h"
#include "modelstore/udobj.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "shapeops/extract.h"
#include "spacework/so_method.h"

using namespace QDS;
using ParameterTable = Expression::ExpressionParameterTable;

Listeners<std::function<void(const CLIP_return_s&)>>& CLIP_when_returned() {
    static auto& listeners = *new Listeners<std::function<void(const CLIP_return_s&)>>;
    return listeners;
}

PART_member* CLIP_find_member(const PART_part& part, const PART_identity& identity) {
    PART_member* member = part.GetMember(identity.number);
    return member && member->GetIdentity() == identity ? member : nullptr;
}

CLIP_followers::CLIP_followers(const std::vector<tag_t>& going) {
    for (const tag_t object : going) {
        note(object);
        note_elsewhere(object, object);
        for (const UDOBJ* about : UDOBJ::AskReferencing(TAG_ask_pointer_of_tag(object)))
            m_user_defined.emplace(object, about->GetIdentity());
        if (const auto* expression = TAG_ask<EXP_generic>(object)) m_names[object] = expression->GetVarName();
    }
}

void CLIP_followers::note_elsewhere(tag_t object, tag_t gone) {
    for (const PART_stub* stub : OM_ask_referrers<PART_stub>(TAG_ask_pointer_of_tag(object), "target")) {
        m_stubs[stub->tag()] = gone;
        for (const PART_occurrence* shown : OM_ask_referrers<PART_occurrence>(stub, "prototype")) {
            m_occurrences[shown->tag()] = {OCC_ask_part_occurrence(shown->tag()), gone};
            note(shown->tag());
        }
    }
}

void CLIP_followers::note(tag_t object) {
    for (const SC_collector* collector : OM_ask_referrers<SC_collector>(TAG_ask_pointer_of_tag(object), "members"))
        m_collectors.try_emplace(collector->tag(), SC_ask_members(collector->tag()));
    for (const ParameterTable* table : OM_ask_referrers<ParameterTable>(TAG_ask_pointer_of_tag(object), "tabled")) {
        const auto [kept, is_new] = m_tables.try_emplace(table->tag(), table->GetIdentity());
        if (!is_new) continue;
        for (const EXP_generic* expression : table->GetExpressions())
            kept->second.expressions.push_back(OM_ask_object_tag(expression));
    }
}

static tag_t find(const std::map<tag_t, tag_t>& successors, tag_t gone) {
    const auto found = successors.find(gone);
    return found == successors.end() ? NULL_TAG : found->second;
}

static void delete_with_followers(EXTRACT_link* link) {
    for (const tag_t output : link->GetOutputs())
        for (EXTRACT_link* follower : EXTRACT_ask_links_of_source(output)) delete_with_followers(follower);
    OM_delete_object(link);
}

// A link that can't follow the new ones stays as it is, and says so.
void CLIP_followers::restore_links(const std::map<tag_t, tag_t>& successors) const {
    std::set<EXTRACT_link*> premature;  // linked parts have taken the successors for something new
    for (const auto& [gone, successor] : successors)
        for (EXTRACT_link* link : EXTRACT_ask_links_of_source(successor)) premature.insert(link);
    for (const auto& [stub, object] : m_stubs)
        for (EXTRACT_link* link : OM_ask_referrers<EXTRACT_link>(TAG_ask_pointer_of_tag(stub), "link_sources")) {
            EXTRACT_request_s request = link->GetRequest();
            for (tag_t& source : request.sources)
                if (const auto known = m_stubs.find(source); known != m_stubs.end())
                    if (const tag_t successor = find(successors, known->second)) source = successor;
            if (!link->IsAssociative()) continue;
            for (EXTRACT_link* twin : EXTRACT_ask_links_of_source(request.sources.front(), *link->GetXform()))
                if (premature.erase(twin)) delete_with_followers(twin);
            std::ignore = link->Redefine(request);
        }
}

void CLIP_followers::restore_tables(const PART_part& part, const std::map<tag_t, tag_t>& successors) const {
    std::map<std::string, std::string> new_names;  // where others have taken theirs meanwhile
    for (const auto& [gone, name] : m_names)
        if (const auto* successor = TAG_ask<EXP_generic>(find(successors, gone));
            successor && successor->GetVarName() != name)
            new_names[name] = successor->GetVarName();
    for (const auto& [tag, was] : m_tables) {
        auto* table = dynamic_cast<ParameterTable*>(CLIP_find_member(part, was.identity));
        if (!table) continue;
        std::map<std::size_t, EXP_generic*> rows;
        for (std::size_t row = 0; row < was.expressions.size(); ++row)
            if (auto* successor = TAG_ask<EXP_generic>(find(successors, was.expressions[row]))) rows[row] = successor;
        table->GiveBack(rows, new_names);
    }
}

void CLIP_followers::restore_user_defined(const PART_part& part, const std::map<tag_t, tag_t>& successors) const {
    for (const auto& [gone, identity] : m_user_defined)
        if (auto* about = dynamic_cast<UDOBJ*>(CLIP_find_member(part, identity)))
            about->AddLink(TAG_ask_pointer_of_tag(find(successors, gone)));
}

void CLIP_followers::restore_formulas(const std::map<tag_t, tag_t>& successors) const {
    for (const auto& [stub, gone] : m_stubs)
        if (auto* successor = TAG_ask<EXP_generic>(find(successors, gone)))
            EXP_go_on_by(TAG_ask<PART_stub>(stub), successor);
}

static bool is_there(tag_t object) { return TAG_ask_pointer_of_tag(object); }

// Unless others have been chosen for it meanwhile.
static bool is_as_left(tag_t collector, const std::vector<tag_t>& members) {
    return std::ranges::is_permutation(SC_ask_members(collector), members | std::views::filter(is_there));
}

int CLIP_followers::restore(tag_t part, std::map<tag_t, tag_t> successors) {
    std::set<tag_t> parts{part};
    for (const auto& [occurrence, was] : m_occurrences)
        if (const tag_t successor = find(successors, was.shown); successor && TAG_ask_pointer_of_tag(was.component)) {
            successors[occurrence] = OCC_find_occurrence(was.component, successor);
            parts.insert(PART_ask_part_of_object(was.component));
        }
    const auto successor_of = [&](tag_t gone) { return find(successors, gone); };
    for (auto [collector, members] : m_collectors) {
        if (!is_as_left(collector, members)) continue;
        for (tag_t& member : members)
            if (const tag_t successor = successor_of(member)) member = successor;
        std::erase_if(members, std::not_fn(is_there));
        SC_set_members(collector, members);
    }
    restore_tables(*TAG_ask<PART_part>(part), successors);
    restore_user_defined(*TAG_ask<PART_part>(part), successors);
    restore_links(successors);
    restore_formulas(successors);
    for (const tag_t user : parts) SO_restore(user, successor_of);
    if (const int error = UPDATE_do_update_no_message()) return error;
    for (const tag_t user : parts) CLIP_when_returned().tell(CLIP_return_s{user, successor_of});
    // These may be deleted, and pasted once more.
    for (const auto& [gone, successor] : successors) note_elsewhere(successor, gone);
    return UPDATE_do_update_no_message();
}
