#include "spacework/so_update.h"

#include <unordered_map>

#include "corebase/om_cast.h"
#include "modelstore/collector.h"
#include "modelstore/stub.h"
#include "modelstore/update.h"
#include "modelstore/update_rounds.h"

using namespace QDS;

// Stubs, occurrences and collectors pass on the changes of what they stand for.
static bool stands_for_others(const OM::Object& object) {
    return (object.om_class().options & OM::on_demand) || OM_cast<SC_collector>(&object);
}

// The methods that have the object as a parent, one for each way in which they do.
static void add_users(const OM::Object& object, std::vector<SO_parms*>& users, int depth = 0) {
    constexpr int deepest = 1000;  // only hostile files make circles
    for (const OM::Link* link = object.links(); link && depth < deepest; link = link->next()) {
        OM::Object& holder = link->holder->owner();
        if (holder.is_being_deleted()) continue;
        if (auto* method = OM_cast<SO_parms>(&holder)) {
            if (method->GetObject() != &object) users.push_back(method);
        } else if (stands_for_others(holder)) {
            add_users(holder, users, depth + 1);
        }
    }
}

namespace {
struct Affected {
    SO_parms* method;
    std::vector<std::size_t> users{};  // their places in the list
    int waits_for = 0;                 // so many of the list
};
}  // namespace

// The methods, and all that hang on their objects.
static std::vector<Affected> find_affected(const std::vector<SO_parms*>& methods) {
    std::vector<Affected> affected;
    std::unordered_map<const SO_parms*, std::size_t> places;
    const auto place_of = [&](SO_parms* method) {
        const auto [entry, is_new] = places.emplace(method, affected.size());
        if (is_new) affected.push_back({method});
        return entry->second;
    };
    std::ranges::for_each(methods, place_of);
    for (std::size_t i = 0; i < affected.size(); ++i) {
        std::vector<SO_parms*> users;
        add_users(*affected[i].method->GetObject(), users);
        for (SO_parms* user : users) {
            const std::size_t place = place_of(user);
            affected[i].users.push_back(place);
            ++affected[place].waits_for;
        }
    }
    return affected;
}

bool SO_hangs_on(const SO_parms& method, const OM::Object& ancestor) {
    std::vector<SO_parms*> users;
    add_users(ancestor, users);
    return std::ranges::count(find_affected(users), &method, &Affected::method);
}

// Each once, and after all its parents.
static int follow_parents(const std::vector<tag_t>& changed) {
    std::vector<SO_parms*> methods;
    for (const tag_t tag : changed) {
        auto* member = OM_cast_tag<PART_member>(tag);
        if (auto* method = OM_cast<SO_parms>(member))
            methods.push_back(method);  // it may have lost a parent
        else if (member)
            add_users(*member, methods);
    }
    std::vector<Affected> affected = find_affected(methods);
    std::vector<std::size_t> ready;
    for (std::size_t i = 0; i < affected.size(); ++i)
        if (!affected[i].waits_for) ready.push_back(i);
    for (std::size_t next = 0; next < ready.size(); ++next) {
        const Affected& one = affected[ready[next]];
        one.method->Evaluate();
        for (const std::size_t user : one.users)
            if (--affected[user].waits_for == 0) ready.push_back(user);
    }
    return ready.size() == affected.size() ? 0 : UPDATE_refuse_circle();
}

[[maybe_unused]] static const bool registered = [] {
    UPDATE_register_evaluator(UPDATE_smart_objects, follow_parents);
    return true;
}();
