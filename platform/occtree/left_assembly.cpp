// Once an assembly is saved under another name, its parts refer to that one: what they have linked, placed or counted
// on through it. A part that is then taken out of it follows the first assembly again, when that is open; so it does
// when the new file is thrown away.
#include <algorithm>

#include "corebase/om_cast.h"
#include "modelstore/part_copy.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "occtree/occ.h"

static std::vector<tag_t> ask_assemblies_above(tag_t part) {
    std::vector<tag_t> above{part};
    for (std::size_t i = 0; i < above.size(); ++i)
        for (const tag_t parent : OCC_ask_parents_of_part(above[i]))
            if (!std::ranges::count(above, parent)) above.push_back(parent);
    above.erase(above.begin());
    return above;
}

static std::vector<PART_stub*> ask_used_parts(const PART_part* part) {
    std::vector<PART_stub*> stubs = OM_ask_referrers<PART_stub>(part, "part");
    std::erase_if(stubs, [](const PART_stub* stub) { return !stub->IsForPart() || !stub->links(); });
    return stubs;
}

static void lead(PART_stub* stub, const std::string& file, std::uint64_t id) {
    stub->SetPartId(id);
    stub->SetFile(file);
    if (const auto* part = TAG_ask<PART_part>(PART_ask_part_of_filename(file))) PART_stub::BindAll(part);
}

// ---- Copies ----
static bool has(const PART_part& part, const PART_member* original) {
    const PART_member* member = original ? part.GetMember(original->GetNumber()) : nullptr;
    return member && member->GetIdentity() == original->GetIdentity();
}

static const PART_member* ask_oldest_member(const PART_part& part) {
    for (int number = 1; number <= part.GetLastNumber(); ++number)
        if (const PART_member* member = part.GetMember(number)) return member;
    return nullptr;
}

// Of a part whose file is gone, only the stubs know what they look for.
static bool would_find_any(PART_stub& stub, const PART_part& part) {
    const std::string file = stub.GetFile();
    const std::uint64_t id = stub.GetPartId();
    lead(&stub, part.GetFile(), part.GetId());
    const bool finds = std::ranges::any_of(OM_ask_referrers<PART_stub>(&stub, "target_part"), &PART_stub::GetTarget);
    lead(&stub, file, id);
    return finds;
}

// That to which the stub leads, or once did, and this one were the same part.
static bool is_copy(const PART_part& part, PART_stub& stub) {
    const auto* other = static_cast<const PART_part*>(stub.GetTarget());
    if (!other) return would_find_any(stub, part);
    return has(part, ask_oldest_member(*other)) || has(*other, ask_oldest_member(part));
}

static bool has_all_that_is_used(const PART_part& part, const PART_stub& stub) {
    const std::vector<PART_stub*> members = OM_ask_referrers<PART_stub>(&stub, "target_part");
    return std::ranges::all_of(members, [&](const PART_stub* member) {
        const auto* target = static_cast<const PART_member*>(member->GetTarget());
        return !target || !member->links() || has(part, target);
    });
}

// ---- The way back ----
static void lead_to(PART_stub* stub, const PART_part& part) {
    QDS::OM::add_follower([tag = stub->tag(), file = stub->GetFile(), id = stub->GetPartId()]() mutable {
        auto* undone = TAG_ask<PART_stub>(tag);
        if (!undone) return;
        const std::string present_file = undone->GetFile();
        const std::uint64_t present_id = undone->GetPartId();
        lead(undone, std::exchange(file, present_file), std::exchange(id, present_id));
    });
    lead(stub, part.GetFile(), part.GetId());
}

// What else the part refers to may have been saved under another name with that assembly. It follows all of the first
// one, or nothing: half of each would be neither.
static bool return_to(const PART_part* part, tag_t assembly) {
    std::vector<tag_t> parts = OCC_ask_parts_in_assembly(assembly);
    std::erase(parts, part->tag());
    std::vector<std::pair<PART_stub*, const PART_part*>> ways;
    for (PART_stub* stub : ask_used_parts(part)) {
        if (std::ranges::count(parts, OM_ask_object_tag(stub->GetTarget()))) continue;
        const auto copy =
            std::ranges::find_if(parts, [&](tag_t other) { return is_copy(*TAG_ask<PART_part>(other), *stub); });
        if (copy == parts.end()) continue;
        const auto* other = TAG_ask<PART_part>(*copy);
        if (!has_all_that_is_used(*other, *stub)) return false;
        ways.emplace_back(stub, other);
    }
    for (const auto& [stub, other] : ways) lead_to(stub, *other);
    PART_note_lacking(part->tag(), part->tag(), true);
    return true;
}

static bool refers_to(const PART_part* part, tag_t other) {
    return std::ranges::count(ask_used_parts(part), other,
                              [](const PART_stub* stub) { return OM_ask_object_tag(stub->GetTarget()); });
}
static bool has_lost_something(const PART_stub& stub) {
    if (!stub.GetTarget()) return true;
    const std::vector<PART_stub*> members = OM_ask_referrers<PART_stub>(&stub, "target_part");
    return std::ranges::any_of(members, [](const PART_stub* member) { return member->IsBroken() && member->links(); });
}

static bool is_only_closed(const PART_stub& stub) {
    return !stub.GetTarget() && PART_file_exists_already(stub.GetFile()) &&
           PART_may_hold(stub.GetFile(), stub.GetPartId());
}

// A part that refers to both, as to compare them, is led back only for the sake of what it has lost.
static void look_for_assembly(PART_stub* left) {
    const PART_part* part = left->GetPart();
    const std::vector<tag_t> above = ask_assemblies_above(part->tag());
    const tag_t assembly = OM_ask_object_tag(left->GetTarget());
    if (above.empty() || std::ranges::count(above, assembly) || is_only_closed(*left)) return;
    for (auto other = above.rbegin(); other != above.rend(); ++other)  // the latest first
        if (is_copy(*TAG_ask<PART_part>(*other), *left) && (!refers_to(part, *other) || has_lost_something(*left)) &&
            return_to(part, *other))
            return;
}

static int follow_losses(const std::vector<tag_t>& changed) {
    for (const tag_t tag : changed)
        if (const auto* stub = OM_cast_tag<PART_stub>(tag); stub && stub->IsBroken() && stub->links())
            for (PART_stub* used : ask_used_parts(stub->GetPart()))
                if (used->GetFile() == stub->GetFile()) look_for_assembly(used);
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
