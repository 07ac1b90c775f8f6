#include "corebase/om_class_id.h"

static std::vector<const QDS::OM::ClassInfo*>& classes() {  // by number; 0 is none
    static auto& classes = *new std::vector<const QDS::OM::ClassInfo*>{nullptr};
    return classes;
}

int OM_ask_class_id(const QDS::OM::ClassInfo& info) {
    const auto id = std::ranges::find(classes(), &info) - classes().begin();
    if (id == std::ssize(classes())) classes().push_back(&info);
    return static_cast<int>(id);
}

const QDS::OM::ClassInfo* OM_ask_class_of_id(int id) {
    return id >= 0 && id < std::ssize(classes()) ? classes()[id] : nullptr;
}
