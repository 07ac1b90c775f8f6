/*
 * Keeps numbered lists in one map: wf101 makes a list, wf228 fills it, wf218 reads it and wf131
 * drops it. The counter only rises, so numbers of deleted lists don't come back.
 */
#include "corebase/wf.h"

#include <map>
#include <utility>

#include "corebase/error.h"

static auto& lists = *new std::map<int, std::vector<WF_element_s>>;

int wf101() {
    static int last = 0;
    lists[++last];
    return last;
}
void wf131(int list) { lists.erase(list); }

void wf228(int list, int number, WF_element_s element) {
    if (!lists.contains(list) || number < 1) ERROR_internal("wf", __LINE__, "No element %d in list %d", number, list);
    // Elements skipped over are left empty.
    if (number > std::ssize(lists[list])) lists[list].resize(number);
    lists[list][number - 1] = std::move(element);
}
const WF_element_s& wf218(int list, int number) {
    if (!lists.contains(list) || number < 1 || number > std::ssize(lists[list]))
        ERROR_internal("wf", __LINE__, "No element %d in list %d", number, list);
    return lists[list][number - 1];
}
