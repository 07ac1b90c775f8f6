// The kernel's lists of integers, by their numbers, in which the numbered routines hand objects over.
#pragma once
#include <vector>

#include "corebase/om.h"

constexpr int KI_no_such_list = 820101;

int KI_crlist();
void KI_dellis(int list);
const std::vector<tag_t>& KI_gtinli(int list);  // empty for what is no list
// These answer 0, or an error code.
[[nodiscard]] int KI_delivl(int list);                                    // empties it
[[nodiscard]] int KI_ptinli(int list, const std::vector<tag_t>& values);  // at its end

class KI_scratch_list {
public:
    KI_scratch_list() = default;
    KI_scratch_list(const KI_scratch_list&) = delete;
    ~KI_scratch_list() { KI_dellis(number); }
    const std::vector<tag_t>& values() const { return KI_gtinli(number); }
    int number = KI_crlist();
};
