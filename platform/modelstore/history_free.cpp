#include "modelstore/history_free.h"

#include "modelstore/part_mark.h"

namespace {
class HistoryFree final : public PART_mark<HistoryFree> {};
const QDS::OM::Class<HistoryFree, PART_member> history_free_class{"QDS::CM_history_free", "QDS::CM", 1};
}  // namespace

bool PART_is_history_free(tag_t part) { return HistoryFree::is_set(part); }
void PART_set_history_free(tag_t part, bool on) { HistoryFree::set(part, on); }
