// An assembly may get another part in place of one, as by Save As, while those that follow the former one aren't
// loaded. They go on following it, and their sizes and geometry look right, though that part isn't there any more. So
// the user is told once, as soon as the displayed assembly has them and the other part, and all of them are loaded.
#include <map>
#include <set>

#include "application/start.h"
#include "corebase/cfi.h"
#include "modelstore/context.h"
#include "modelstore/members.h"
#include "modelstore/part_close.h"
#include "modelstore/part_file.h"
#include "modelstore/stub.h"
#include "occtree/occ.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

using Parts = std::set<tag_t>;
using Followed = std::map<const QDS::OM::Object*, std::vector<const PART_stub*>>;  // members of the former part

// What one part counts on or copies of another. The sizes of one master, which are copies of it, follow it on purpose.
static void add_followed(const PART_stub* other, Followed& followed) {
    for (const PART_stub* stub : OM_ask_referrers<PART_stub>(other, "target_part"))
        if (stub->GetTarget() && PART_is_followed(stub) && !stub->FindIn(*stub->GetPart()))
            followed[stub->GetTarget()].push_back(stub);
}

static bool follows(const PART_part* follower, const PART_member* member) {
    return std::ranges::any_of(OM_ask_referrers<PART_stub>(member, "target"), [=](const PART_stub* stub) {
        return stub->GetPart() == follower && PART_is_followed(stub);
    });
}

static std::string list(const Parts& parts, bool with_folders) {
    std::vector<std::string> names;
    for (const tag_t part : parts)
        names.push_back(
            PART_name_for_display(part) +
            (with_folders ? " (" + CFI_split_filespec(PART_ask_filename_of_part(part)).directory + ")" : ""));
    return UI_list(names);
}

static void tell(const Parts& followers, const Parts& copies, const Parts& former) {
    const auto is_namesake = [&](tag_t copy) {
        return std::ranges::count(former, PART_name_for_display(copy),
                                  [](tag_t one) { return PART_name_for_display(one); });
    };
    const bool are_namesakes = std::ranges::any_of(copies, is_namesake);
    UI_print(list(followers, false) + (followers.size() > 1 ? " refer to " : " refers to ") +
             list(former, are_namesakes) + (former.size() > 1 ? ", which aren't" : ", which isn't") +
             " in this assembly; " + list(copies, are_namesakes) + (copies.size() > 1 ? " are." : " is."));
}

// Who follows the former part and not this copy. Who follows the same in both tells them apart, as a box does whose
// pieces were all saved from one.
static Parts ask_left_behind(const Followed& followed, const PART_part& copy) {
    Parts followers;
    for (const auto& [member, stubs] : followed)
        if (const PART_member* own = stubs.front()->FindIn(copy))
            for (const PART_stub* stub : stubs)
                if (!follows(stub->GetPart(), own)) followers.insert(stub->GetPart()->tag());
    return followers;
}

using Found = std::map<std::pair<Parts, Parts>, Parts>;  // former parts, by their followers and copies

static void look_for_followers(tag_t former, const Parts& assembly, Found& found) {
    Followed followed;
    for (const PART_stub* stub : PART_stub::Of(TAG_ask<PART_part>(former)))
        if (assembly.contains(OM_ask_object_tag(stub->GetPart()))) add_followed(stub, followed);

    const std::vector<tag_t> users = PART_ask_users(former);
    Parts followers, copies;
    for (const tag_t part : assembly) {
        if (std::ranges::count(users, part)) continue;  // it was made from the former part, or follows it
        const Parts left_behind = ask_left_behind(followed, *TAG_ask<PART_part>(part));
        if (!left_behind.empty()) copies.insert(part);
        followers.insert(left_behind.begin(), left_behind.end());
    }

    // Who takes one out to mend it, and fails, is told again.
    static auto& told = *new std::map<std::pair<tag_t, tag_t>, Parts>;  // by assembly and former part
    const Parts before = std::exchange(told[{CONTEXT_ask_root_part(), former}], followers);
    std::erase_if(followers, [&](tag_t follower) { return before.contains(follower); });
    if (!followers.empty()) found[{followers, copies}].insert(former);
}

static void look_for_former_parts() {
    const std::vector<tag_t> parts = OCC_ask_parts_in_assembly(CONTEXT_ask_root_part());
    const Parts assembly(parts.begin(), parts.end());
    Found found;
    for (const tag_t part : PART_ask_parts())
        if (!assembly.contains(part)) look_for_followers(part, assembly, found);
    for (const auto& [who, former] : found) tell(who.first, who.second, former);
}

// Once the step is over, which may have added many components.
static void look_soon() {
    static int look = 0;
    EVT_remove_workproc(look);
    look = EVT_add_workproc(look_for_former_parts);
}

// A part that was open already may come into the assembly, too.
static void note_made(const PART_member* made) {
    if (dynamic_cast<const QDS::OCC_instance*>(made)) look_soon();
}

namespace {
// Another assembly is displayed, which may have been loaded for long.
struct DisplayedPartListener final : QDS::Part::Context::IContextEventListener {
    const char* GetContextEventListenerName() override { return "former parts"; }
    void OnActiveContextEvent(const QDS::Part::Context::ActiveContextEvent* event) override {
        if (event->IsPostNotificationEvent() && event->IsRootPartChangeEvent()) look_soon();
    }
};
}  // namespace

static void* note_opened(int, void*, void*) {
    look_soon();
    return nullptr;
}

static const SessionStep step{{.name = "former parts", .start = [] {
                                   static DisplayedPartListener listener;
                                   QDS::Part::Context::AddContextEventListener(&listener, 0);
                                   CALLBACK_add_function(PART_open_complete_reason(), note_opened, nullptr);
                                   PART_when_member_made().add(note_made);
                               }}};
