#include "corebase/callback.h"

#include <algorithm>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

struct CALLBACK_registered_fn_s {
    int reason;
    CALLBACK_fn_t function;
    void* client;
};

struct Reasons {
    std::unordered_map<std::string, int> numbers;
    std::vector<std::vector<std::shared_ptr<CALLBACK_registered_fn_s>>> lists{1};  // no reason has number 0
};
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
    const auto registered =
        std::make_shared<CALLBACK_registered_fn_s>(CALLBACK_registered_fn_s{reason, function, client});
    return reasons().lists.at(reason).emplace_back(registered).get();
}

void CALLBACK_remove_function(CALLBACK_registered_fn_s* registered) {
    if (!registered) return;
    registered->function = nullptr;  // the list may be being called
    std::erase_if(reasons().lists.at(registered->reason), [&](const auto& entry) { return entry.get() == registered; });
}

void* CALLBACK_call_list(int reason, void* data) {
    void* result = nullptr;
    const auto list = reasons().lists.at(reason);  // a copy: callbacks may add and remove functions
    for (const auto& registered : list)
        if (registered->function)
            if (void* answer = registered->function(reason, data, registered->client)) result = answer;
    return result;
}
