#include "undoledger/ki.h"

#include <map>

static auto& lists = *new std::map<int, std::vector<tag_t>>;

int KI_crlist() {
    static int last = 0;
    lists[++last];
    return last;
}
void KI_dellis(int list) { lists.erase(list); }

const std::vector<tag_t>& KI_gtinli(int list) {
    static const std::vector<tag_t> none;
    return lists.contains(list) ? lists[list] : none;
}
int KI_delivl(int list) {
    if (!lists.contains(list)) return KI_no_such_list;
    lists[list].clear();
    return 0;
}
int KI_ptinli(int list, const std::vector<tag_t>& values) {
    if (!lists.contains(list)) return KI_no_such_list;
    lists[list].insert(lists[list].end(), values.begin(), values.end());
    return 0;
}
