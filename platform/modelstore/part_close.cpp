#include "modelstore/part_close.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_set>

#include "modelstore/part_container.h"
#include "modelstore/part_enter.h"
#include "modelstore/stub.h"
#include "undoledger/undo_marks.h"

using namespace QDS;

// ---- What is and was displayed ----
namespace {
struct ContextFollower : Part::Context::IContextEventListener {
    ContextFollower() { AddContextEventListener(this, 0); }
    const char* GetContextEventListenerName() override { return "PART_load"; }
    void OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) override {
        const tag_t displayed = event->GetNew().root_part;
        PART_ensure_parts_fully_loaded({displayed, event->GetNew().work_part});
        std::erase(displayed_parts, displayed);
        if (displayed) displayed_parts.push_back(displayed);
        if (!left_parts.contains(displayed)) return;
        OM::log_member(left_parts, displayed);
        left_parts.erase(displayed);
    }
    // The user has opened it for its own sake, and not closed it since.
    bool has_displayed(tag_t part) const {
        return std::ranges::count(displayed_parts, part) && !left_parts.contains(part);
    }
    std::vector<tag_t> displayed_parts;  // the latest last
    std::set<tag_t> left_parts;
};
}  // namespace

static ContextFollower& context_follower() {
    static auto& follower = *new ContextFollower;
    return follower;
}

tag_t PART_get_next_part_to_activate_after_close() {
    const std::vector<tag_t>& displayed = context_follower().displayed_parts;
    if (CONTEXT_ask_root_part()) return NULL_TAG;
    const auto last = std::ranges::find_if(displayed.rbegin(), displayed.rend(), [](tag_t part) {
        return TAG_ask<PART_part>(part) && context_follower().has_displayed(part);
    });
    return last == displayed.rend() ? NULL_TAG : *last;
}

// ---- Closing ----
std::vector<tag_t> PART_ask_used_parts(tag_t user) {
    std::vector<tag_t> used;
    for (const PART_stub* stub : OM_ask_referrers<PART_stub>(TAG_ask<PART_part>(user), "part"))
        if (stub->IsForPart() && stub->links() && stub->GetTarget()) used.push_back(stub->GetTarget()->tag());
    return used;
}

// Undo may bring back what refers to the others, and a pick alone follows nothing.
bool PART_is_followed(const PART_stub* stub) {
    return std::ranges::any_of(stub->referrers(), [](const OM::Referrer& reference) {
        const auto* inner = dynamic_cast<const PART_stub*>(reference.object);
        return inner ? PART_is_followed(inner) : !(reference.object->om_class().options & OM::on_demand);
    });
}

std::vector<tag_t> PART_ask_followed_parts(tag_t part) {
    std::multimap<tag_t, tag_t> followed;  // by who follows them
    for (const tag_t other : PART_ask_parts())
        for (const PART_stub* stub : PART_stub::Of(TAG_ask<PART_part>(other)))
            if (PART_is_followed(stub)) followed.emplace(OM_ask_object_tag(stub->GetPart()), other);

    std::vector<tag_t> parts{part};
    for (std::size_t i = 0; i < parts.size(); ++i)
        for (auto [next, end] = followed.equal_range(parts[i]); next != end; ++next)
            if (!std::ranges::count(parts, next->second)) parts.push_back(next->second);
    return parts;
}

std::vector<tag_t> PART_ask_users(tag_t part) {
    std::vector<tag_t> users;
    for (const PART_stub* stub : PART_stub::Of(TAG_ask<PART_part>(part)))
        if (stub->links()) users.push_back(OM_ask_object_tag(stub->GetPart()));
    return users;
}

std::vector<tag_t> PART_ask_parts_to_close(tag_t part) {
    std::vector<tag_t> parts{part};
    std::unordered_set<tag_t> closing{part};
    for (std::size_t i = 0; i < parts.size(); ++i)
        for (const tag_t used : PART_ask_used_parts(parts[i]))
            if (!context_follower().has_displayed(used) && closing.insert(used).second) parts.push_back(used);

    const auto stays = [&](tag_t one) {
        const auto is_closing = [&](tag_t user) { return closing.contains(user); };
        return one != part && !std::ranges::all_of(PART_ask_users(one), is_closing);
    };
    while (std::erase_if(parts, stays)) closing = {parts.begin(), parts.end()};  // and keeps what it uses
    return parts;
}

void PART_close_with_components(tag_t part) {
    for (const tag_t one : PART_ask_parts_to_close(part)) PART_close(one);
}

void PART_leave(tag_t part) {
    CONTEXT_leave(part);
    OM::log_member(context_follower().left_parts, part);
    context_follower().left_parts.insert(part);
}
bool PART_was_left(tag_t part) { return context_follower().left_parts.contains(part); }

// ---- Revived by undo ----
static void read_again(tag_t part) {
    const CONTEXT_s was = CONTEXT_ask_user_root_part_context();
    tag_t again = NULL_TAG;
    if (BASE_open_part_quietly(PART_ask_filename_of_part(part), &again, nullptr)) return;  // the former one is left
    if (part == was.root_part)
        CONTEXT_set_root_part(again);
    else if (part == was.work_part)
        was.work_occ ? CONTEXT_set_work_occ(was.work_occ) : CONTEXT_set_work_part(again);
}

namespace {
// While undo runs, nothing can be opened.
struct Revived : Undo::IUndoEventListener {
    Revived() { Undo::UndoEventManager::RegisterUndoEventListener(this, 0); }
    void OnPostUndoEvent() override {
        for (const tag_t part : std::exchange(behind_their_files, {}))
            if (PART_is_behind_file(part)) read_again(part);
    }
    std::vector<tag_t> behind_their_files;
};
}  // namespace

static Revived& revived() {
    static auto& revived = *new Revived;
    return revived;
}

static void compare_with_file(tag_t tag) {
    auto* part = TAG_ask<PART_part>(tag);
    if (!part || PART_is_new(tag)) return;
    const bool is_changed = PART_is_file_changed(tag), exists = PART_file_exists_already(part->GetFile());
    const PART_file_state_s& state = PART_file_state(tag);
    if (is_changed && !part->IsModified())
        revived().behind_their_files.push_back(tag);
    else if (!exists || state.found.contents != state.version.contents)
        part->SetSaved(false);
}

std::function<void()> PART_compare_when_back(tag_t part, bool comes) {
    return [part, is_there = comes]() mutable {
        if (!std::exchange(is_there, !is_there)) compare_with_file(part);
    };
}

void PART_follow_context() {
    context_follower();
    revived();
}
