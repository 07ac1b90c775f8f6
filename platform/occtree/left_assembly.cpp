// Once an assembly is saved under another name, its parts refer to that one: what they have linked, placed or counted
// on through it. A part that is then taken out of it follows the first assembly again, when that is open; so it does
// when the new file is thrown away.
#include <algorithm>
#include <map>
#include <set>

#include "corebase/om_cast.h"
#include "modelstore/part_copy.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "occtree/occ.h"

using namespace QDS;

static std::vector<PART_stub*> ask_used_parts(const PART_part* part) {
    std::vector<PART_stub*> stubs = OM_ask_referrers<PART_stub>(part, "part");
    std::erase_if(stubs, [](const PART_stub* stub) { return !stub->IsForPart() || !stub->links(); });
    return stubs;
}
static std::vector<PART_stub*> ask_used_members(const PART_stub& of_part) {
    std::vector<PART_stub*> stubs = OM_ask_referrers<PART_stub>(&of_part, "target_part");
    std::erase_if(stubs, [](const PART_stub* stub) { return !stub->links(); });
    return stubs;
}

// ---- The way back ----
static void lead(PART_stub* stub, const std::string& file, std::uint64_t id) {
    stub->SetPartId(id);
    stub->SetFile(file);
    if (const auto* part = TAG_ask<PART_part>(PART_ask_part_of_filename(file))) PART_stub::BindAll(part);
}

static void lead_to(PART_stub* stub, const PART_part& part) {
    OM::add_follower([tag = stub->tag(), file = stub->GetFile(), id = stub->GetPartId()]() mutable {
        auto* undone = TAG_ask<PART_stub>(tag);
        if (!undone) return;
        const std::string present_file = undone->GetFile();
        const std::uint64_t present_id = undone->GetPartId();
        lead(undone, std::exchange(file, present_file), std::exchange(id, present_id));
    });
    lead(stub, part.GetFile(), part.GetId());
}

// What stands in the first assembly where the copy has a part that was saved under another name, too. Components keep
// their identity in a copy.
using Counterparts = std::map<const OM::Object*, const PART_part*>;
static void find_counterparts(const PART_part* copy, const PART_part* first, Counterparts& found) {
    if (!copy || !first || copy == first || !found.emplace(copy, first).second) return;
    for (const tag_t tag : OCC_ask_instances_of_part(copy->tag())) {
        const auto* component = TAG_ask<OCC_instance>(tag);
        const auto* same = dynamic_cast<const OCC_instance*>(first->GetMember(component->GetNumber()));
        if (same && same->GetIdentity() == component->GetIdentity())
            find_counterparts(component->GetChild(), same->GetChild(), found);
    }
}

static bool has_all_that_is_used(const PART_part& part, const PART_stub& stub) {
    return std::ranges::all_of(ask_used_members(stub),
                               [&](const PART_stub* member) { return !member->GetTarget() || member->FindIn(part); });
}

// The part follows all of the first assembly, or nothing: half of each would be neither.
static bool return_to(const PART_part& first, PART_stub* left) {
    const PART_part* part = left->GetPart();
    Counterparts counterparts;
    find_counterparts(static_cast<const PART_part*>(left->GetTarget()), &first, counterparts);
    std::vector<std::pair<PART_stub*, const PART_part*>> ways;
    for (PART_stub* stub : ask_used_parts(part)) {
        const auto found = counterparts.find(stub->GetTarget());
        const PART_part* to = stub == left ? &first : found == counterparts.end() ? nullptr : found->second;
        if (!to) continue;
        if (!has_all_that_is_used(*to, *stub)) return false;
        ways.emplace_back(stub, to);
    }
    for (const auto& [stub, to] : ways) lead_to(stub, *to);
    PART_note_lacking(part->tag(), part->tag(), true);
    return true;
}

// ---- Whether it was taken out ----
// The component that it was there, or lay in, is one of this assembly, too. Whoever only counts on a size of another
// assembly, as to compare both, means that one.
static bool was_same_component(const PART_stub& left, const PART_part& assembly) {
    return std::ranges::any_of(ask_used_members(left), [&](const PART_stub* member) {
        if (member->GetTarget()) return false;
        const auto* component = PART_ask_shown<OCC_instance>(OM_ask_object_tag(member->FindIn(assembly)));
        const PART_part* child = component ? component->GetChild() : nullptr;
        return child && OCC_is_descendant(left.GetPart()->tag(), child->tag());
    });
}
static bool was_renamed(const PART_stub& left, const PART_part& assembly) {
    return !left.GetTarget() && assembly.GetId() && assembly.GetId() == left.GetPartId();
}

static bool is_only_closed(const PART_stub& stub) {
    return !stub.GetTarget() && PART_file_exists_already(stub.GetFile()) &&
           PART_may_hold(stub.GetFile(), stub.GetPartId());
}

static void look_for_assembly(PART_stub* left) {
    if (std::ranges::all_of(ask_used_members(*left), &PART_stub::GetTarget)) return;
    const std::vector<tag_t> above = OCC_ask_assemblies_above(left->GetPart()->tag());
    if (std::ranges::count(above, OM_ask_object_tag(left->GetTarget()))) return;
    for (auto other = above.rbegin(); other != above.rend(); ++other) {  // the latest first
        const auto& assembly = *TAG_ask<PART_part>(*other);
        if ((was_renamed(*left, assembly) || was_same_component(*left, assembly)) && !is_only_closed(*left) &&
            return_to(assembly, left))
            return;
    }
}

static int follow_losses(const std::vector<tag_t>& changed) {
    std::set<PART_stub*> left;
    for (const tag_t tag : changed)
        if (const auto* stub = OM_cast_tag<PART_stub>(tag); stub && stub->IsBroken() && stub->links())
            left.insert(stub->GetTargetPart());
    std::ranges::for_each(left, look_for_assembly);
    return 0;
}

static void* follow_opening(int, void* opened, void*) {
    for (const tag_t part : OCC_ask_parts_in_assembly(*static_cast<tag_t*>(opened)))
        for (PART_stub* stub : ask_used_parts(TAG_ask<PART_part>(part))) look_for_assembly(stub);
    return nullptr;
}

[[maybe_unused]] static const bool registered = [] {
    UPDATE_register_evaluator(UPDATE_stubs, follow_losses);
    PART_add_open_part_cb(follow_opening, nullptr);
    return true;
}();
