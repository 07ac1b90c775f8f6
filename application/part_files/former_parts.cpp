// An assembly may get another part in place of one, as by Save As, while those that follow the former one aren't
// loaded. They go on following it, and their sizes and geometry look right, though that part isn't there any more. So
// the user is told once all of them are open.
#include <array>
#include <set>

#include "application/start.h"
#include "corebase/cfi.h"
#include "modelstore/context.h"
#include "modelstore/part_close.h"
#include "modelstore/part_file.h"
#include "occtree/occ.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

using Parts = std::set<tag_t>;

// Copies keep the identities of what they hold.
static bool has_copy(tag_t part, const PART_member* member) {
    const PART_member* own = TAG_ask<PART_part>(part)->GetMember(member->GetNumber());
    return own && own->GetIdentity() == member->GetIdentity();
}

// What one part counts on or copies of another. The sizes of one master, which are copies of it, follow it on purpose.
static std::set<const PART_member*> ask_followed(const PART_stub* other) {
    std::set<const PART_member*> followed;
    for (const PART_stub* stub : OM_ask_referrers<PART_stub>(other, "target_part"))
        if (const auto* member = dynamic_cast<const PART_member*>(stub->GetTarget());
            member && PART_is_followed(stub) && !has_copy(OM_ask_object_tag(stub->GetPart()), member))
            followed.insert(member);
    return followed;
}

static std::string list(const Parts& parts, bool with_folders) {
    std::vector<std::string> names;
    for (const tag_t part : parts)
        names.push_back(
            PART_name_for_display(part) +
            (with_folders ? " (" + CFI_split_filespec(PART_ask_filename_of_part(part)).directory + ")" : ""));
    return UI_list(names);
}

static void tell(const Parts& followers, tag_t former, const Parts& copies) {
    const bool are_namesakes = std::ranges::any_of(
        copies, [=](tag_t copy) { return PART_name_for_display(copy) == PART_name_for_display(former); });
    UI_print(list(followers, false) + (followers.size() > 1 ? " refer to " : " refers to ") +
             list({former}, are_namesakes) + ", and not to " + list(copies, are_namesakes) + ".");
}

static void look_for_followers(tag_t former, const Parts& assembly) {
    Parts followers, copies;
    std::set<const PART_member*> followed;
    for (const PART_stub* stub : PART_stub::Of(TAG_ask<PART_part>(former)))
        if (const tag_t follower = OM_ask_object_tag(stub->GetPart()); assembly.contains(follower))
            for (const PART_member* member : ask_followed(stub)) {
                followers.insert(follower);
                followed.insert(member);
            }
    for (const tag_t part : assembly)
        if (std::ranges::any_of(followed, [=](const PART_member* member) { return has_copy(part, member); }))
            copies.insert(part);
    if (copies.empty()) return;

    static auto& told = *new std::set<std::array<tag_t, 3>>;
    std::erase_if(followers, [=](tag_t follower) {
        return !told.insert({CONTEXT_ask_root_part(), former, follower}).second;
    });
    if (!followers.empty()) tell(followers, former, copies);
}

static void look_for_former_parts() {
    const std::vector<tag_t> parts = OCC_ask_parts_in_assembly(CONTEXT_ask_root_part());
    const Parts assembly(parts.begin(), parts.end());
    for (const tag_t part : PART_ask_parts())
        if (!assembly.contains(part)) look_for_followers(part, assembly);
}

static void* note(int, void*, void*) {
    EVT_add_workproc(look_for_former_parts);  // once the step is over, and the assembly displayed
    return nullptr;
}

static const SessionStep step{
    {.name = "former parts", .start = [] { CALLBACK_add_function(PART_open_complete_reason(), note, nullptr); }}};
