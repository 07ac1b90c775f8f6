// What holds for a part for as long as it has a member that says so. Thus it is saved and undone, and no other part
// bears a field for it.
#pragma once
#include <map>

#include "modelstore/part.h"

template <class Mark> class PART_mark : public PART_member {
public:
    static bool is_set(tag_t part) { return find(part); }
    static void set(tag_t part, bool on) {
        if (!TAG_ask<PART_part>(part) || on == is_set(part)) return;
        while (Mark* mark = on ? nullptr : find(part)) OM_delete_object(mark);
        if (!on) return;
        auto* mark = OM_create_object<Mark>();
        mark->SetPart(TAG_ask<PART_part>(part));
        mark->loaded();
    }
    static Mark* find(tag_t part) {  // null when it doesn't hold
        for (auto [entry, end] = marks().equal_range(part); entry != end; ++entry)
            if (auto* mark = TAG_ask<Mark>(entry->second)) return mark;
        return nullptr;
    }
    static std::vector<tag_t> ask_parts() {  // for which it holds
        std::vector<tag_t> parts;
        for (const auto& [part, mark] : marks())
            if (TAG_ask<Mark>(mark)) parts.push_back(part);
        return parts;
    }
    void loaded() override { marks().emplace(GetPart()->tag(), tag()); }

private:
    // Undo brings marks back, so none is taken out: whoever looks one up checks it.
    static std::multimap<tag_t, tag_t>& marks() {
        static auto& marks = *new std::multimap<tag_t, tag_t>;
        return marks;
    }
};
