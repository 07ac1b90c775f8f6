#include "widgetry/clipboard.h"

#include <map>

static int held = 0;

int CLIPBOARD_establish_datatype(const std::string& name) {
    static std::map<std::string, int> types;
    return types.try_emplace(name, static_cast<int>(types.size()) + 1).first->second;
}
void CLIPBOARD_announce(int data_type) { held = data_type; }
bool CLIPBOARD_check(int data_type) { return data_type && data_type == held; }
