#include "corebase/callback.h"

#include <deque>
#include <string>
#include <unordered_map>

#include "corebase/listeners.h"

struct CALLBACK_registered_fn_s {
    int reason;
    CALLBACK_fn_t function;
    void* client;
};

namespace {
struct Reasons {
    std::unordered_map<std::string, int> numbers;
    std::deque<QDS::Listeners<std::unique_ptr<CALLBACK_registered_fn_s>>> lists{1};  // no reason has number 0
};
}  // namespace
static Reasons& reasons() {
    static auto& reasons = *new Reasons;
    return reasons;
}

int CALLBACK_add_reason(const char* name) {
    auto& [numbers, lists] = reasons();
    if (name)
        if (const auto known = numbers.find(name); known != numbers.end()) return known->second;
    lists.emplace_back();
    const int number = static_cast<int>(lists.size()) - 1;
    if (name) numbers[name] = number;
    return number;
}

CALLBACK_registered_fn_s* CALLBACK_add_function(int reason, CALLBACK_fn_t function, void* client) {
    auto& list = reasons().lists.at(reason);
    auto* registered = new CALLBACK_registered_fn_s{reason, function, client};
    list.add(std::unique_ptr<CALLBACK_registered_fn_s>(registered));
    return registered;
}

void CALLBACK_remove_function(CALLBACK_registered_fn_s* registered) {
    if (!registered) return;
    reasons().lists.at(registered->reason).remove_if([&](const auto& known) { return known.get() == registered; });
}

void* CALLBACK_call_list(int reason, void* data) {
    void* result = nullptr;
    reasons().lists.at(reason).for_each([&](const auto& registered) {
        if (!registered->function) return;
        if (void* answer = registered->function(reason, data, registered->client)) result = answer;
    });
    return result;
}
