// The object store: classes, objects, and attributes that log themselves for undo.
//
//   class Sheet : public QDS::OM::StorableObject {
//       QDS::OM::String          m_name  {1, "m_name"};
//       QDS::OM::Ref<Part>       m_part  {2, "m_part"};      // null again when the part is deleted
//       QDS::OM::LinkSet<Object> m_views {3, "m_views"};
//   };
//   static const QDS::OM::Class<Sheet, QDS::OM::StorableObject> sheet{"QDS::Sheet", "QDS::Demo", 4};  // in the source
//
// Constructors do nothing but set their attributes; work belongs in the class's InitCreate.
// Attributes store themselves, too: archive.h says what their types need for that.
#pragma once
#include <algorithm>
#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <source_location>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "corebase/archive.h"

namespace QDS::OM {

class Object;
class Attribute;
class Link;
class IBaseOMInterface;
using mark_t = std::uint32_t;       // grows with every undo mark
using AttributeId = std::uint32_t;  // unique in a class; ends in the number in the schema

// ---- The log that undo reads; marks are set through the undo service ----
// Takes a change back when it is called with 0, and makes it again when it is called so once more: it swaps what is
// with what was. Called with a mark, it only answers whether the change still makes a difference to what was there
// then.
class Undo : public std::function<bool(mark_t since)> {
public:
    Undo() = default;
    template <class F>
    requires std::is_invocable_r_v<bool, F&, mark_t> Undo(F undo) : function(std::move(undo)) {}
    template <class F>
    requires std::is_invocable_v<F&> Undo(F undo)  // always makes a difference
        : function([undo = std::move(undo)](mark_t since) mutable {
              if (!since) undo();
              return true;
          }) {}
};
struct Step {
    Undo undo;
    Attribute* attribute = nullptr;  // what was changed, or
    Object* object = nullptr;        // what was deleted
    mark_t former = 0;               // the mark under which the attribute was logged before
    std::uint32_t bytes = 0;         // that the former value holds elsewhere
};
void add_step(Step step);
// For what only follows other changes, and alone is none.
template <class F> void add_follower(F undo) {
    add_step({[undo = std::move(undo)](mark_t since) mutable {
        if (!since) undo();
        return false;
    }});
}
// For a set outside of the store, before the member comes or goes.
template <class Set> void log_member(Set& set, const typename Set::value_type& member) {
    add_follower([&set, member, had = set.contains(member)]() mutable {
        const bool has = set.erase(member) != 0;
        if (std::exchange(had, has)) set.insert(member);
    });
}
extern mark_t current_mark;  // 0 when nothing is to be logged

// The heap that a value holds. A type that holds much says so by a function undo_bytes beside it.
template <class T> std::uint32_t ask_bytes(const T& value) {
    std::size_t bytes = 0;
    if constexpr (requires { undo_bytes(value); })
        bytes = undo_bytes(value);
    else if constexpr (requires { value.capacity() * sizeof(*value.data()); })
        bytes = value.capacity() * sizeof(*value.data());
    return static_cast<std::uint32_t>(std::min<std::size_t>(bytes, UINT32_MAX));
}

// ---- Classes: one static Class<T, Parent> beside a class's definitions registers it ----
enum Trait : std::uint8_t {
    undoable = 0,
    not_undoable = 1,
    observing = 2,  // of a link set: its holder hears of every update of the objects in it
    derived = 4     // a cache: it is not stored, and changing it modifies nothing
};
constexpr Trait operator|(Trait a, Trait b) { return static_cast<Trait>(int{a} | int{b}); }
using Io = void (*)(Attribute&, Archive&);
struct AttributeInfo {
    AttributeId id;
    const char* name;
    std::uint32_t offset;
    Trait trait;
    Io io;  // null when its type cannot be stored
};
enum ClassOption {
    ordinary = 4096,
    abstract_class = 4097,
    window = 0x10000,    // see Object::belong_to; derived classes inherit it
    on_demand = 0x20000  // see Object::outlives_undo
};
struct ClassInfo {
    const char *name, *schema;
    int number, options;
    const std::type_info& parent;  // by type, since the parent may register later
    Object* (*make)();
    const std::type_info& pointer_type;       // which a reference knows even of an incomplete class
    std::vector<AttributeInfo> attributes{};  // inherited ones first; filled when the class is first used
};
void add_class(const std::type_info& type, ClassInfo info);
const ClassInfo& class_of(const std::type_info& type);
std::vector<const ClassInfo*> all_classes();
bool fits(const ClassInfo& info, const std::type_info& pointer_type);  // such a pointer may point to its objects
bool IsSubClass(const ClassInfo& derived, const ClassInfo& base);      // true for a class and itself

// Parts store the class's name. Its schema and its number there are only for people.
template <class T, class Parent> struct Class {
    static_assert(std::is_base_of_v<Parent, T>);
    Class(const char* name, const char* schema, int number, int options = ordinary) {
        Object* (*make)() = nullptr;
        if constexpr (!std::is_abstract_v<T>) make = []() -> Object* { return new T; };
        add_class(typeid(T), {name, schema, number, options, typeid(Parent), make, typeid(T*)});
    }
};

// ---- Objects ----
class ChangedFlags {
public:
    explicit ChangedFlags(int flags) : m_flags(flags) {}
    int ToInt() const { return m_flags; }
    bool HasAnyOfTheseFlags(ChangedFlags flags) const { return m_flags & flags.m_flags; }

private:
    int m_flags;
};

struct Referrer {
    Object* object;
    const AttributeInfo* attribute;
};

class Object {
public:
    Object(const Object&) = delete;
    virtual ~Object() = default;
    tag_t tag() const { return tag_; }
    const ClassInfo& om_class() const { return class_; }
    std::vector<Referrer> referrers() const;
    Link* links() const { return links_; }  // the references to this object, dead objects' too
    bool is_being_deleted() const { return state_ != alive; }

    // Windows are not undone: undo to before a window was opened leaves it and all that belongs to it as they are, and
    // a closed window does not come back.
    void belong_to(const Object& window) { home_ = window.home_; }

    // Null when the object carries no such interface; see om_interface.h.
    IBaseOMInterface* GetInterfaceByName(const char* name);
    IBaseOMInterface* GetInterfaceByTypeInfo(const std::type_info& type);

    // Called by the store and by the update cycle.
    virtual void destroy() {}          // the first to be called, with everything still in place; may throw to refuse
    virtual void cascade_destroy() {}  // the class's own step, then its base's
    virtual void on_reference_deleted(Object* /*holder*/, AttributeId /*attribute*/, Object* /*referenced*/,
                                      int* /*action*/) {}
    virtual void on_outlived_undo() {}  // undo went back to before this window; what it shows may be out of date
    virtual void notify_on_update(Object* /*object*/, ChangedFlags /*flags*/, bool* /*must_update*/) {}
    virtual int update() { return 0; }
    virtual void on_modified() {}  // a stored attribute is about to change, or the object to go
    // All attributes of all objects have been read: refill indexes, and refuse (Archive::refuse) what cannot be right.
    virtual void loaded() {}
    virtual std::size_t undo_bytes() const { return 0; }  // that it holds elsewhere, when that is much
    // Asking is no change: an object that was made on demand stays through an undo for as long as it says so.
    virtual bool outlives_undo() { return false; }

    // Puts it on the update list although its attributes are as they were.
    void report_change() {
        if (!changed_) note_change();
    }

protected:
    Object();

private:
    friend class Attribute;
    friend class Link;
    friend struct Store;
    enum State : std::uint8_t { alive, dying, dead, buried };  // only the dead can come back
    void note_change();

    const ClassInfo& class_;
    Link* links_ = nullptr;
    tag_t tag_ = NULL_TAG;
    tag_t home_ = NULL_TAG;  // the window it belongs to
    State state_ = alive;
    bool changed_ = false;  // since the last update cycle
    bool logged_ = false;   // the log knows its address
};

class MethodicObject : public Object {
public:
    virtual std::string GetUserObjectName() const;  // what the user calls it; its class and tag where it has no name
    virtual std::string ask_icon_name() const { return ""; }
};
class StorableObject : public MethodicObject {};
class TaggedObject : public StorableObject {};

// Objects changed, created and deleted since the last call, each once; for the update cycle. Windows don't count.
struct Changes {
    std::vector<tag_t> changed, created, deleted;
    bool empty() const { return changed.empty() && created.empty() && deleted.empty(); }
};
Changes take_changes();
bool has_changes();
void forget_changes_since(tag_t first);  // of the objects from that one on, which were only read from a file
void made_on_demand(Object& object);     // once it is filled in: it counts as if it had always been there
bool is_undoing();

// ---- Attributes ----
// Knows only how far it is from the start of its object and when it was last logged.
class Attribute {
public:
    Attribute(const Attribute&) = delete;
    Object& owner() const { return *reinterpret_cast<Object*>(reinterpret_cast<std::uintptr_t>(this) - offset_); }
    const AttributeInfo& info() const;
    AttributeId id() const { return info().id; }

protected:
    Attribute(int number, const char* name, Trait trait, Io io);
    // Call on every change, before it: true when there is something to log.
    bool changing() {
        owner().report_change();
        if (stored_ && owner().state_ == Object::alive) owner().on_modified();
        return logged_ < current_mark && owner().state_ != Object::buried;
    }
    // The whole attribute, once per mark; or one change inside a large one, each time.
    void log(Undo undo, std::uint32_t bytes = 0) {
        add_step({std::move(undo), this, nullptr, std::exchange(logged_, current_mark), bytes});
    }
    void log_part(Undo undo) { add_step({std::move(undo), this, nullptr, logged_}); }
    std::string write(Io io);  // what it would store, to be compared

private:
    friend struct Store;
    std::uint32_t offset_ : 31, stored_ : 1;
    mark_t logged_;
};

inline Attribute& attribute_of(Object& object, const AttributeInfo& info) {
    return *reinterpret_cast<Attribute*>(reinterpret_cast<std::uintptr_t>(&object) + info.offset);
}

// What is logged as a whole: a number, a text, a plain pointer, an owned value, an array.
template <class T> class Value final : public Attribute {
public:
    Value(int number, const char* name, T initial = {}, Trait trait = undoable)
        : Attribute(number, name, trait, io()), value_(std::move(initial)) {}
    Value& operator=(T value) {
        const bool logs = changing();
        std::swap(value_, value);
        if (logs) log_former(std::move(value));
        return *this;
    }
    Value& operator=(const Value& other) { return *this = other.value_; }
    T& edit() {  // to change a part of it
        if (changing()) log_former(value_);
        return value_;
    }
    const T& get() const { return value_; }
    operator const T&() const { return value_; }
    auto operator->() const {
        if constexpr (requires { *value_; })
            return &*value_;
        else
            return &value_;
    }

private:
    static Io io() {
        if constexpr (Storable<T>)
            return [](Attribute& self, Archive& archive) { archive(static_cast<Value&>(self).value_); };
        return nullptr;
    }
    void log_former(T former) {
        const std::uint32_t bytes = ask_bytes(former);
        log(
            [this, former = std::move(former)](mark_t since) mutable {
                if (since) return is_other(former);
                std::swap(value_, former);
                return true;
            },
            bytes);
    }
    bool is_other(T& former) {
        if constexpr (std::is_scalar_v<T>) {
            return value_ != former;
        } else if constexpr (Storable<T>) {
            const std::string present = write(io());
            std::swap(value_, former);
            const bool is_other = write(io()) != present;
            std::swap(value_, former);
            return is_other;
        } else if constexpr (
            requires { value_ == former; } && !requires { typename T::value_type; }) {
            return !(value_ == former);  // a container promises that for any elements
        } else {
            return true;
        }
    }
    T value_;
};
using String = Value<std::string>;
template <class T> using Array = Value<std::vector<T>>;
template <class T> using Owned = Value<std::shared_ptr<const T>>;  // shared with the log only

// One reference to an object, strung on the target's list of those who refer to it.
class Link {
public:
    explicit Link(Attribute* holder) : holder(holder) {}
    Link(const Link&) = delete;
    virtual ~Link() { point_to(nullptr); }
    virtual void let_go() = 0;       // the target is being deleted
    Object* target_for_log() const;  // which from now on may name it
    bool point_to(Object* target);   // false, and null, when the target is null or being deleted
    Object* target() const { return target_; }
    Link* next() const { return next_; }
    Attribute* const holder;

private:
    Object* target_ = nullptr;
    Link* next_ = nullptr;
    Link** place_ = nullptr;  // what points to this link
};

// A reference that becomes null when its target is deleted. T may be incomplete until it is used.
template <class T> class Ref final : public Attribute, private Link {
public:
    Ref(int number, const char* name, Trait trait = undoable) : Attribute(number, name, trait, io), Link(this) {}
    Ref& operator=(T* object) {
        set(object);
        return *this;
    }
    Ref& operator=(const Ref& other) {
        set(other.target());
        return *this;
    }
    T* get() const { return static_cast<T*>(target()); }
    operator T*() const { return get(); }
    T* operator->() const { return get(); }

private:
    static void io(Attribute& self, Archive& archive) {
        auto& ref = static_cast<Ref&>(self);
        Object* object = ref.target();
        archive.reference(object, typeid(T*));
        if (archive.reading()) ref.point_to(object);
    }
    void let_go() override { set(nullptr); }
    void set(Object* object) {
        if (changing())
            log([this, former = target_for_log()](mark_t since) mutable {
                if (since) return target() != former;
                point_to(std::exchange(former, target_for_log()));
                return true;
            });
        point_to(object);
    }
};

// A short array of references, each null again when its target is deleted.
template <class T> class RefArray final : public Attribute {
    struct Member final : Link {
        using Link::Link;
        void let_go() override { static_cast<RefArray*>(holder)->changed(), point_to(nullptr); }
    };

public:
    RefArray(int number, const char* name, Trait trait = undoable) : Attribute(number, name, trait, io) {}
    std::size_t size() const { return members_.size(); }
    T* operator[](std::size_t index) const { return static_cast<T*>(members_.at(index)->target()); }
    std::vector<T*> get() const {
        std::vector<T*> result;
        for (const auto& member : members_) result.push_back(static_cast<T*>(member->target()));
        return result;
    }
    RefArray& operator=(const std::vector<T*>& objects) {
        changed();
        put({objects.begin(), objects.end()});
        return *this;
    }
    void set(std::size_t index, T* object) { changed(), members_.at(index)->point_to(object); }

private:
    static void io(Attribute& self, Archive& archive) {
        auto& array = static_cast<RefArray&>(self);
        std::vector<Object*> objects = array.targets();
        objects.resize(archive.count(objects.size()));
        for (Object*& object : objects) archive.reference(object, typeid(T*));
        if (archive.reading()) array.put(objects);
    }
    std::vector<Object*> targets() const {
        std::vector<Object*> objects;
        for (const auto& member : members_) objects.push_back(member->target());
        return objects;
    }
    std::vector<Object*> targets_for_log() const {
        for (const auto& member : members_) member->target_for_log();
        return targets();
    }
    void changed() {
        if (!changing()) return;
        log([this, former = targets_for_log()](mark_t since) mutable {
            if (since) return targets() != former;
            put(std::exchange(former, targets_for_log()));
            return true;
        });
    }
    void put(const std::vector<Object*>& objects) {
        members_.clear();
        for (Object* object : objects) members_.emplace_back(std::make_unique<Member>(this))->point_to(object);
    }
    std::vector<std::unique_ptr<Member>> members_;
};

// An ordered set of references. A change costs the same however large the set is.
template <class T> class LinkSet final : public Attribute {
    struct Member final : Link {
        using Link::Link;
        void let_go() override { static_cast<LinkSet*>(holder)->take_out(*this); }
        typename std::list<Member>::iterator place;
        mark_t added = 0;  // the mark under which that was logged
    };

public:
    LinkSet(int number, const char* name, Trait trait = undoable) : Attribute(number, name, trait, io) {}
    bool has(const T* object) const { return find(object); }
    bool empty() const { return !size_; }
    std::size_t size() const { return size_; }
    bool add(T* object) {
        if (has(object)) return false;
        const auto place = members_.emplace(members_.end(), this);
        place->place = place;
        if (!place->point_to(object)) {
            members_.pop_back();
            return false;
        }
        ++size_;
        if (changing()) {
            place->added = current_mark;
            log_part(Passage{this, place});
        }
        return true;
    }
    bool remove(T* object) {
        Member* member = find(object);
        if (member) take_out(*member);
        return member;
    }
    void clear() {
        while (!members_.empty()) take_out(members_.back());
    }
    std::vector<T*> all() const {  // a copy, so that the caller may change the set meanwhile
        std::vector<T*> result;
        result.reserve(size_);
        for (const Member& member : members_)
            if (member.target()) result.push_back(static_cast<T*>(member.target()));
        return result;
    }

private:
    static void io(Attribute& self, Archive& archive) {
        auto& set = static_cast<LinkSet&>(self);
        std::vector<Object*> objects;
        for (const Member& member : set.members_)
            if (member.target()) objects.push_back(member.target());
        objects.resize(archive.count(objects.size()));
        for (Object*& object : objects) {
            archive.reference(object, typeid(T*));
            if (!archive.reading() || !object || set.find(object)) continue;
            const auto place = set.members_.emplace(set.members_.end(), &set);
            place->place = place;
            set.size_ += place->point_to(object);
        }
    }
    // Walks the members and the object's referrers side by side: the shorter list decides.
    Member* find(const Object* object) const {
        Link* link = object ? object->links() : nullptr;
        for (auto member = members_.begin(); link && member != members_.end(); link = link->next(), ++member) {
            if (link->holder == this) return static_cast<Member*>(link);
            if (member->target() == object) return &*member->place;
        }
        return nullptr;
    }
    // A member comes or goes. The log keeps the member itself while it is out, so that it comes back into the same
    // place: empty when its target was in a window that is closed, since other changes may name the place.
    struct Passage {
        LinkSet* set;
        typename std::list<Member>::iterator member, next{};
        Object* target = nullptr;
        std::shared_ptr<std::list<Member>> out{};

        bool operator()(mark_t since) {
            const bool is_out = out && !out->empty();
            if (since) return is_out ? member->added < since : member->target() != nullptr;
            is_out ? come() : go();
            return true;
        }
        void come() {
            set->size_ += member->point_to(target);
            set->members_.splice(next, *out);
        }
        void go() {
            target = member->target_for_log();
            step_out();
            set->empty(*member);
        }
        void step_out() {
            if (!out) out = std::make_shared<std::list<Member>>();
            next = std::next(member);
            out->splice(out->end(), set->members_, member);
        }
    };
    void empty(Member& member) {
        size_ -= member.target() != nullptr;
        member.point_to(nullptr);
    }
    void take_out(Member& member) {
        Passage passage{this, member.place};
        passage.step_out();
        if (changing()) {
            passage.target = member.target_for_log();
            log_part(passage);
        }
        empty(member);
    }
    std::list<Member> members_;
    std::size_t size_ = 0;  // without empty places
};

}  // namespace QDS::OM

// ---- Creating, finding and deleting objects ----
QDS::OM::Object* OM_create_object(const QDS::OM::ClassInfo& info);
template <class T> T* OM_create_object() {
    static const QDS::OM::ClassInfo& info = QDS::OM::class_of(typeid(T));
    return static_cast<T*>(OM_create_object(info));
}
void OM_delete_object(QDS::OM::Object* object);  // safe to repeat, also from the object's own callbacks

QDS::OM::Object* TAG_ask_pointer_of_tag(tag_t tag);  // null when the object is gone
template <class T> T* TAG_ask(tag_t tag) {           // null also when the object is no T
    return dynamic_cast<T*>(TAG_ask_pointer_of_tag(tag));
}

// An assertion fails where no class below T has such an attribute: whoever asks by it would find nothing for ever.
void OM_check_attribute(const std::type_info& pointer_type, std::string_view attribute);
template <class T> void OM_check_attribute(std::string_view attribute) {
    static auto& known = *new std::vector<std::string>;
    if (std::ranges::find(known, attribute) != known.end()) return;
    OM_check_attribute(typeid(T*), attribute);
    known.emplace_back(attribute);
}

// The objects of a class that refer to an object by an attribute of that name, the oldest first.
template <class T> std::vector<T*> OM_ask_referrers(const QDS::OM::Object* object, std::string_view attribute) {
    OM_check_attribute<T>(attribute);
    std::vector<T*> found;
    if (!object) return found;
    for (const auto& [holder, info] : object->referrers())
        if (auto* referrer = info->name == attribute ? dynamic_cast<T*>(holder) : nullptr) found.push_back(referrer);
    std::ranges::sort(found, {}, &T::tag);
    return found;
}
inline tag_t OM_ask_object_tag(const QDS::OM::Object* object) { return object ? object->tag() : NULL_TAG; }
const char* OM_ask_class_name(const QDS::OM::Object* object);
std::string OM_ask_user_name(tag_t tag);                    // empty when the object is gone
void OM_error_print_object(const QDS::OM::Object* object);  // to the session log
// For an operation that a class leaves to those derived from it ("NAV_rules::HasChildren").
[[noreturn]] void OM_raise_abstract_method(const QDS::OM::Object* object, const char* method, const char* source,
                                           int line = std::source_location::current().line());

// Frees what no undo mark can bring back. For the outermost event loop only: callers may still be inside the objects.
void OM_sweep();
