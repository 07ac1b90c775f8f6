// What the sources of the navigator framework share.
#pragma once
#include "corebase/checked_index.h"
#include "corebase/error.h"
#include "qdutilsint/nav/Nav_NavigatorItem.h"
#include "qdutilsint/nav/UI_IObserver.h"

namespace QDS::Nav {

inline constexpr char schema[] = "QDS::Nav::Navigator";

inline bool require(bool holds, const char* text, int line = std::source_location::current().line()) {
    return ERROR_check(holds, "Nav_Navigator", text, line);
}

[[noreturn]] inline void raise_abstract(const OM::Object* object, const char* method) {
    OM_raise_abstract_method(object, method, "Nav_Navigator_SchemaRegistrant");
}

inline void check_index(int index, int length) { OM_check_index(index, length, "Nav_Navigator"); }

// A row of any class. Null for no item, and for one with another kind of node.
inline INavigatorItem* row_of(TL_tree_list* tree, TL_item_s* item) {
    return tree ? dynamic_cast<INavigatorItem*>(tree->GetNodeOfItem(item)) : nullptr;
}

// Notifications on their way, deleted whatever their observers do.
class Batch {
public:
    Batch() = default;
    Batch(const Batch&) = delete;
    ~Batch() {
        for (; !m_list.empty(); m_list.pop_back()) OM_delete_object(m_list.back());
    }
    UI::Notification* add(UI::Notification* notification) {
        m_list.push_back(notification);
        return notification;
    }
    const std::vector<OM::Object*>& list() const { return m_list; }

private:
    std::vector<OM::Object*> m_list;
};

// Calls the observer's hook for each notification, unless the observer has sent them itself.
template <class Observer>
void dispatch(Observer* observer, const UI::IObservable* sender, const std::vector<OM::Object*>& notifications,
              void (Observer::*created)(OM::TaggedObject*),
              void (Observer::*changed)(OM::TaggedObject*, const OM::ChangedFlags&),
              void (Observer::*deleted)(OM::TaggedObject*)) {
    if (sender == dynamic_cast<const UI::IObservable*>(observer)) return;
    for (const OM::Object* element : notifications) {
        const auto* news = dynamic_cast<const UI::Notification*>(element);
        if (!news) continue;
        switch (news->GetNotificationType()) {
            case UI::Notification::ObjectCreated:
                (observer->*created)(news->GetObject());
                break;
            case UI::Notification::ObjectChanged:
                (observer->*changed)(news->GetObject(), news->GetChangedFlags());
                break;
            case UI::Notification::ObjectDeleted:
                (observer->*deleted)(news->GetObject());
                break;
        }
    }
}

}  // namespace QDS::Nav
