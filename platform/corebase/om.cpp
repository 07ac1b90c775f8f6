#include "corebase/om.h"

#include <malloc.h>

#include <algorithm>
#include <array>
#include <ranges>
#include <sstream>
#include <stdexcept>
#include <typeindex>
#include <unordered_map>

#include "corebase/error.h"
#include "corebase/memory_statistics.h"
#include "corebase/om_attributes.h"
#include "corebase/om_log.h"

namespace QDS::OM {

mark_t current_mark = 0;

namespace {
// In pieces that never move, each of twice the size of the one before: a single vector would touch fresh memory for
// everything in it each time it grows.
class Steps {
public:
    void add(Step step) {
        if (m_pieces.empty() || m_pieces.back().size() == m_pieces.back().capacity()) {
            constexpr std::size_t least = 4, most = 1024;
            const std::size_t size = m_pieces.empty() ? least : std::min(2 * m_pieces.back().capacity(), most);
            m_pieces.emplace_back().reserve(size);
        }
        m_bytes += step.bytes + sizeof(Step);
        m_pieces.back().push_back(std::move(step));
    }
    bool empty() const { return m_pieces.empty(); }
    std::uint64_t bytes() const { return m_bytes; }
    std::uint64_t spare_bytes() const {
        return m_pieces.empty() ? 0 : (m_pieces.back().capacity() - m_pieces.back().size()) * sizeof(Step);
    }
    template <class F> bool any_of(F holds) {
        return std::ranges::any_of(m_pieces, [&](auto& piece) { return std::ranges::any_of(piece, holds); });
    }
    // What a call leaves in a step may hold more or less than before.
    template <class F> void for_each(F call) {
        for (auto& piece : m_pieces)
            for (Step& step : piece) visit(step, call);
    }
    template <class F> void for_each_backwards(F call) {
        for (auto& piece : std::views::reverse(m_pieces))
            for (Step& step : std::views::reverse(piece)) visit(step, call);
    }

private:
    template <class F> void visit(Step& step, F& call) {
        m_bytes -= step.bytes;
        call(step);
        m_bytes += step.bytes;
    }
    std::vector<std::vector<Step>> m_pieces;
    std::uint64_t m_bytes = 0;
};

struct Mark {
    mark_t id;
    tag_t first_tag;  // objects with this tag or a later one were created since
    // From this one on, windows are left alone: they were opened since or, when this is a lower one, have lived through
    // an undo to before that, and no longer fit the steps.
    tag_t first_window;
    bool all_updated;  // nothing waited for the update cycle when it was set
    Steps steps{};
};

// Changes that were taken back. The same steps, in their first order, make them again.
struct Undone {
    std::vector<Mark> marks;
    Mark departure;                 // under which went what had been created
    std::vector<tag_t> changed;     // that waited for the update cycle before
    std::size_t known_count, turn;  // of those brought back by then, and the cycle's turn
    bool all_updated;
    mark_t below;  // where redo goes on once this is made again, if an earlier undo had ended before it; else 0
};

// What an attribute holds, only to be compared.
struct Image final : Archive {
    void reference(Object*& object, const std::type_info&) override { bytes(&object, sizeof object); }
    void tag(tag_t& tag) override { bytes(&tag, sizeof tag); }
    void shape(std::shared_ptr<const Zelt::Kernel>& shape) override {
        const void* address = shape.get();
        bytes(&address, sizeof address);
    }
};

std::uint32_t clamp(std::int64_t bytes) {
    return static_cast<std::uint32_t>(std::clamp<std::int64_t>(bytes, 0, UINT32_MAX));
}
std::size_t bytes_of(Object* object) { return object ? malloc_usable_size(dynamic_cast<void*>(object)) : 0; }

// What is known of objects, by their tags. No tag is given twice, so it is in pages, which go with their last value.
template <class T> class TagTable {
public:
    T operator[](tag_t tag) const {
        const Page* page = tag / page_size < m_pages.size() ? m_pages[tag / page_size].get() : nullptr;
        return page ? page->values[tag % page_size] : T();
    }
    T exchange(tag_t tag, T value) {
        const T former = (*this)[tag];
        if (value == former) return former;
        if (tag / page_size >= m_pages.size()) m_pages.resize(tag / page_size + 1);
        std::unique_ptr<Page>& page = m_pages[tag / page_size];
        if (!page) page = std::make_unique<Page>();
        page->values[tag % page_size] = value;
        page->count += (value != T()) - (former != T());
        if (!page->count) page.reset();
        return former;
    }
    std::size_t bytes() const {
        return (m_pages.size() - std::ranges::count(m_pages, nullptr, &std::unique_ptr<Page>::get)) * sizeof(Page);
    }

private:
    static constexpr tag_t page_size = 256;
    struct Page {
        std::array<T, page_size> values{};
        int count = 0;  // of those that aren't T()
    };
    std::vector<std::unique_ptr<Page>> m_pages;
};
}  // namespace

struct Store {
    std::unordered_map<std::type_index, ClassInfo> classes;
    std::unordered_map<const ClassInfo*, std::vector<std::type_index>> declarers;  // of each of a class's attributes
    tag_t next_tag = NULL_TAG + 1;
    TagTable<Object*> objects;  // that are alive
    std::vector<Mark> marks;
    mark_t last_mark = 0;
    std::vector<Undone> undone;     // the latest last
    mark_t after_undo = 0;          // the mark that was set when the latest was taken back
    mark_t settled = 0;             // and the one when all had followed that; maybe the same
    TagTable<mark_t> changed_dead;  // the last mark under which a dead object's attributes changed
    std::vector<std::pair<mark_t, std::unique_ptr<Object>>> graveyard;  // with the last mark that may name it
    Changes changes;
    std::vector<tag_t> brought_back;  // by undo or redo, to what had been up to date
    std::size_t turn = 0;             // of the update cycle, which grows whenever entries go
    bool undoing = false;
    std::uint64_t living_bytes = 0, all_bytes = 0;  // of the objects

    // There for the first static initialiser that asks, and never destroyed.
    static Store& get() {
        static Store& store = *new Store;
        return store;
    }

    // What the object now being built, and its attributes, need to know.
    struct Building {
        const ClassInfo* info;
        std::vector<AttributeInfo>* list;  // set when the attributes are to name themselves
        Object* object;
    };
    static inline Building building{};

    static Object* build(const ClassInfo& info, std::vector<AttributeInfo>* list = nullptr) {
        if (!info.make) throw std::logic_error(std::string("an abstract class has no objects: ") + info.name);
        struct Restore {
            Building outer;
            ~Restore() { building = outer; }
        } restore{building};
        building = {&info, list, nullptr};
        return info.make();
    }

    void set_state(Object& object, Object::State state) {
        object.state_ = state;
        living_bytes -= bytes_of(objects[object.tag_]);
        objects.exchange(object.tag_, state == Object::alive ? &object : nullptr);
        living_bytes += bytes_of(objects[object.tag_]);
    }
    // Attributes that undo does not restore may still refer to an object that goes for good.
    static void drop_links(Object& object) {
        while (object.links_) object.links_->let_go();
    }
    void bury(Object* object, mark_t last_named) {
        set_state(*object, Object::buried);
        graveyard.emplace_back(last_named, object);
    }
    void revive(Object& object) {
        set_state(object, Object::alive);  // changed_dead stays: redo may bring back what names it
        object.changed_ = false;
        object.note_change();
    }
    void die(Object& object) {
        drop_links(object);
        set_state(object, Object::dead);
    }

    void log(Step step) {
        if (step.object) step.object->logged_ = true;
        // What it refers to may go later, and who is still inside it may write to it.
        if (step.attribute && step.attribute->owner().state_ == Object::dead)
            changed_dead.exchange(step.attribute->owner().tag_, marks.back().id);
        marks.back().steps.add(std::move(step));
    }
    void refuse_while_undoing() const {  // callbacks can't touch the marks
        if (undoing) throw std::logic_error("undo is running");
    }
    Object* create(const ClassInfo& info);
    void destroy(Object* object);
    void log_death(Object* object);
    void let_rest(const Step& death);
    // What a living object holds elsewhere is its own; what it loses by a step, the step holds.
    static std::int64_t held_elsewhere(const Object* object) {
        return object && object->state_ == Object::alive ? static_cast<std::int64_t>(object->undo_bytes()) : 0;
    }
    mark_t add_mark();
    std::vector<Mark>::iterator find_mark(mark_t id);
    bool is_left_alone(const Object& object, tag_t first_window) const;
    bool is_follower(const Object& object) const;
    enum Kind { any, beside_followers, beside_windows };
    bool has_changes(mark_t id, Kind kind);
    void take_back(Step& step, tag_t first_window);
    void take_back(Mark& mark, tag_t first_window);
    tag_t take_back_to(mark_t id);
    void undo_to(mark_t id);
    void take_away_those_since(tag_t first_tag, tag_t first_window);
    void take_away(Object* object);
    void tell_windows_since(tag_t first_window);
    void delete_mark(mark_t id);
    void undo_for_redo(mark_t id);
    void return_to_undo();
    void settle();
    bool is_all_updated() const;
    void take_changes_as_known(std::vector<tag_t> still_waiting = {});
    void forget_changes_of(const Undone& redone);
    void redo();
    void forget_undone();
    void forget_undone_from(std::vector<Undone>::iterator first);
    void forget_shown_since(mark_t id);
    void sweep();
    void forget_what_does_not_count();
    std::vector<tag_t> ask_brought_back() const;
    Changes take_changes();
    void forget_changes_since(tag_t first);
    void made_on_demand(Object& object);
};

// ---- Classes ----
// What all others are derived from.
static const struct BaseClasses {
    BaseClasses() {
        add<Object, void>("QDS::OM::Object");
        add<MethodicObject, Object>("QDS::OM::MethodicObject");
        add<StorableObject, MethodicObject>("QDS::OM::StorableObject");
        add<TaggedObject, StorableObject>("QDS::OM::TaggedObject");
    }
    template <class T, class Parent> static void add(const char* name) {
        add_class(typeid(T), {name, "QDS::OM", 0, abstract_class, typeid(Parent), nullptr, typeid(T*)});
    }
} base_classes;

void add_class(const std::type_info& type, ClassInfo info) {
    auto& classes = Store::get().classes;
    const std::string name = info.name;
    if (std::ranges::any_of(classes, [&](const auto& other) { return name == other.second.name; }) ||
        !classes.emplace(type, std::move(info)).second)
        throw std::logic_error(name + ": it is registered already, or it or its C++ class has the name of another one");
}

static bool is_window(const ClassInfo& info) {
    const auto parent = Store::get().classes.find(info.parent);
    return (info.options & window) || (parent != Store::get().classes.end() && is_window(parent->second));
}

static const ClassInfo& with_attributes(ClassInfo& info) {
    if (info.attributes.empty() && is_window(info)) info.options |= window;
    if (info.attributes.empty() && info.make) delete Store::build(info, &info.attributes);
    return info;
}

const ClassInfo& class_of(const std::type_info& type) {
    const auto found = Store::get().classes.find(type);
    if (found == Store::get().classes.end())
        throw std::logic_error(std::string("class not registered: ") + type.name());
    return with_attributes(found->second);
}

std::vector<const ClassInfo*> all_classes() {
    std::vector<const ClassInfo*> classes;
    for (auto& [type, info] : Store::get().classes) classes.push_back(&with_attributes(info));
    return classes;
}

bool fits(const ClassInfo& info, const std::type_info& pointer_type) {
    // By name: where a class is incomplete, its pointers' type information is that source file's own.
    const std::string_view wanted = pointer_type.name();
    if (wanted == info.pointer_type.name() || wanted == typeid(Object*).name()) return true;
    const auto parent = Store::get().classes.find(info.parent);
    return parent != Store::get().classes.end() && fits(parent->second, pointer_type);
}

bool IsSubClass(const ClassInfo& derived, const ClassInfo& base) {
    if (&derived == &base) return true;
    const auto parent = Store::get().classes.find(derived.parent);
    return parent != Store::get().classes.end() && IsSubClass(parent->second, base);
}

// ---- Objects and attributes ----
Object::Object()
    : class_(Store::building.info && !Store::building.object
                 ? *Store::building.info
                 : throw std::logic_error("objects are made by OM_create_object only")) {
    Store::building.object = this;
}

void Object::note_change() {
    changed_ = true;
    if (!home_) Store::get().changes.changed.push_back(tag_);
}

std::vector<Referrer> Object::referrers() const {
    std::vector<Referrer> result;
    result.reserve(4);  // most objects have a few
    for (const Link* link = links_; link; link = link->next())
        if (link->holder->owner().state_ < dead) result.push_back({&link->holder->owner(), &link->holder->info()});
    return result;
}

Attribute::Attribute(int number, const char* name, Trait trait, Io io)
    : offset_(
          static_cast<std::uint32_t>(reinterpret_cast<char*>(this) - reinterpret_cast<char*>(Store::building.object))),
      stored_(!(trait & derived)),
      logged_(trait & not_undoable ? UINT32_MAX : current_mark) {
    if (auto* list = Store::building.list) {
        const auto place = static_cast<AttributeId>(list->size());  // a base class may use the same numbers
        list->push_back({0x80000000u + (place << 16) + number, name, offset_, trait, io});
        const Object& object = *Store::building.object;  // while it is built, it is of the class that is being added
        Store::get().declarers[Store::building.info].emplace_back(typeid(object));
    }
}

const AttributeInfo& Attribute::info() const {
    return *std::ranges::find(owner().om_class().attributes, std::uint32_t{offset_}, &AttributeInfo::offset);
}

bool Link::point_to(Object* target) {
    if (target_) *place_ = next_;
    if (target_ && next_) next_->place_ = place_;
    target_ = target && target->state_ == Object::alive ? target : nullptr;
    if (!target_) return false;
    place_ = &target_->links_;
    next_ = std::exchange(target_->links_, this);
    if (next_) next_->place_ = &next_;
    return true;
}

Object* Link::target_for_log() const {
    if (target_) target_->logged_ = true;
    return target_;
}

std::string Attribute::write(Io io) {
    Image image;
    io(*this, image);
    return image.written();
}

Object* Store::create(const ClassInfo& info) {
    Object* object = build(info);
    object->tag_ = next_tag++;
    objects.exchange(object->tag_, object);
    const std::size_t bytes = bytes_of(object);
    living_bytes += bytes;
    all_bytes += bytes;
    if (info.options & window) object->home_ = object->tag_;
    object->changed_ = true;
    changes.created.push_back(object->tag_);
    return object;
}

void Store::destroy(Object* object) {
    if (!object || object->state_ != Object::alive) return;
    object->state_ = Object::dying;
    try {
        object->destroy();
        std::vector<std::pair<tag_t, AttributeId>> holders;  // by tag, since a callback may delete the next one
        for (const Referrer& referrer : object->referrers())
            holders.emplace_back(referrer.object->tag(), referrer.attribute->id);
        for (const auto& [tag, attribute] : holders) {
            int action = 0;
            if (Object* holder = objects[tag]) holder->on_reference_deleted(holder, attribute, object, &action);
        }
        object->cascade_destroy();
    } catch (...) {
        object->state_ = Object::alive;
        throw;
    }
    object->on_modified();
    die(*object);
    if (!object->home_) changes.deleted.push_back(object->tag_);
    const bool came_and_went = !marks.empty() && object->tag_ >= marks.back().first_tag && !object->logged_;
    came_and_went ? bury(object, 0) : log_death(object);
}

// The log keeps the object as it is while it is dead.
void Store::log_death(Object* object) {
    Step death{{}, nullptr, object, last_mark, clamp(object->undo_bytes())};
    current_mark ? log(std::move(death)) : let_rest(death);
}

// When the log drops the death, others that still name the object may remain: up to the mark `former`, or later ones.
void Store::let_rest(const Step& death) {
    if (!death.object || death.object->state_ != Object::dead) return;
    bury(death.object, std::max(death.former, changed_dead.exchange(death.object->tag_, 0)));
}

// ---- Undo ----
void add_step(Step step) {
    if (current_mark) Store::get().log(std::move(step));
}

mark_t Store::add_mark() {
    marks.push_back({++last_mark, next_tag, next_tag, is_all_updated()});
    return current_mark = last_mark;
}

mark_t set_mark() {
    Store::get().refuse_while_undoing();
    return Store::get().add_mark();
}

std::vector<Mark>::iterator Store::find_mark(mark_t id) {
    const auto mark = std::ranges::lower_bound(marks, id, {}, &Mark::id);
    return mark != marks.end() && mark->id == id ? mark : throw std::invalid_argument("no such undo mark");
}

// It is of a window opened since, or closed for good.
bool Store::is_left_alone(const Object& object, tag_t first_window) const {
    return object.home_ && (object.home_ >= first_window || !objects[object.home_]);
}

// It is of a window that only follows, as a tree does.
bool Store::is_follower(const Object& object) const {
    const Object* window = object.home_ ? objects[object.home_] : nullptr;
    return window && (window->class_.options & follower);
}

// What came and went doesn't count, nor what was made on demand and stays (but what was changed in it does), nor a
// cache, nor the rows of a window.
bool Store::has_changes(mark_t id, Kind kind) {
    const auto first = find_mark(id);
    const tag_t first_tag = first->first_tag;
    std::vector<tag_t> staying;
    for (tag_t tag = first_tag; tag < next_tag; ++tag) {
        Object* object = objects[tag];
        if (!object || object->home_) continue;
        if (!(object->class_.options & on_demand) || !object->outlives_undo()) return true;
        staying.push_back(tag);
    }
    const auto counts = [&](Step& step) {
        if (step.object) return step.object->tag_ < first_tag && !step.object->home_;
        if (step.attribute) {
            const Object& owner = step.attribute->owner();
            if (owner.state_ >= Object::dead || is_left_alone(owner, first_tag)) return false;
            if (kind == beside_followers && is_follower(owner)) return false;
            if (kind == beside_windows && owner.home_) return false;
            if (owner.tag_ >= first_tag && !std::ranges::binary_search(staying, owner.tag_)) return false;
            if (!step.attribute->stored_ || step.former >= id) return false;  // or it was logged before
        }
        return step.undo && step.undo(id);
    };
    return std::any_of(first, marks.end(), [&](Mark& mark) { return mark.steps.any_of(counts); });
}

void Store::take_back(Step& step, tag_t first_window) {
    Object* object = step.attribute ? &step.attribute->owner() : step.object;
    if (object && (object->state_ == Object::buried || is_left_alone(*object, first_window))) {
        let_rest(step);
        return void(step = {});  // for redo, too
    }
    const std::int64_t before = held_elsewhere(object);
    if (step.object)
        object->state_ == Object::dead ? revive(*object) : die(*object);
    else if (step.undo)
        step.undo(0);
    step.bytes = clamp(step.bytes + before - held_elsewhere(object));
    if (!step.attribute) return;
    std::swap(step.attribute->logged_, step.former);
    if (!object->changed_) object->note_change();
}

void Store::take_back(Mark& mark, tag_t first_window) {
    mark.steps.for_each_backwards([&](Step& step) { ERROR_contain([&] { take_back(step, first_window); }); });
}

void Store::take_away(Object* object) {
    die(*object);
    current_mark ? log_death(object) : bury(object, 0);  // it is logged for redo only
}

void Store::take_away_those_since(tag_t first_tag, tag_t first_window) {
    std::vector<Object*> demanded;
    for (tag_t tag = next_tag; tag-- > first_tag;) {
        Object* object = objects[tag];
        if (!object || object->home_ >= first_window) continue;
        object->om_class().options& on_demand ? demanded.push_back(object) : take_away(object);
    }
    for (; !demanded.empty(); demanded.pop_back())  // the oldest first: the others may stand on it
        if (!demanded.back()->outlives_undo()) take_away(demanded.back());
}

void Store::tell_windows_since(tag_t first_window) {
    std::vector<tag_t> windows;
    for (tag_t tag = next_tag; tag-- > first_window;)
        if (objects[tag] && objects[tag]->home_ == tag) windows.push_back(tag);
    for (const tag_t tag : windows)
        if (objects[tag]) ERROR_contain([&] { objects[tag]->on_outlived_undo(); });
}

namespace {
// Undoing is not logged.
class Undoing {
public:
    explicit Undoing(Store& store) : m_store(store) {
        current_mark = 0;
        m_store.undoing = true;
    }
    Undoing(const Undoing&) = delete;
    ~Undoing() {
        m_store.undoing = false;
        current_mark = m_store.marks.empty() ? 0 : m_store.marks.back().id;
    }

private:
    Store& m_store;
};
}  // namespace

static tag_t ask_first_window(std::vector<Mark>::iterator first, std::vector<Mark>::iterator end) {
    return std::min_element(first, end, [](auto& a, auto& b) { return a.first_window < b.first_window; })->first_window;
}

// Answers the first window that was left alone.
tag_t Store::take_back_to(mark_t id) {
    refuse_while_undoing();
    if (id < after_undo) forget_undone();
    const auto last = find_mark(id);
    const tag_t first_window = ask_first_window(last, marks.end());
    {
        const Undoing undoing(*this);
        for (auto mark = marks.end(); mark-- != last; mark->steps = {}) take_back(*mark, first_window);
        ERROR_contain([&] { take_away_those_since(last->first_tag, first_window); });
        marks.erase(std::next(last), marks.end());
        if (last->all_updated) take_changes_as_known();
    }
    if (id < settled) settled = add_mark();
    return first_window;
}

void Store::undo_to(mark_t id) { tell_windows_since(take_back_to(id)); }

void Store::delete_mark(mark_t id) {
    refuse_while_undoing();
    const auto mark = find_mark(id);
    if (mark != marks.begin()) {
        mark->steps.for_each([&](Step& step) {  // what the mark before has logged, or created, already is enough
            if (!step.attribute || step.former < mark[-1].id) mark[-1].steps.add(std::move(step));
        });
        mark[-1].first_window = std::min(mark[-1].first_window, mark->first_window);
    } else {
        mark->steps.for_each([this](const Step& step) { let_rest(step); });
    }
    marks.erase(mark);
    current_mark = marks.empty() ? 0 : marks.back().id;
}

// ---- Redo ----
void Store::undo_for_redo(mark_t id) {
    refuse_while_undoing();
    if (id > after_undo && !can_redo()) forget_undone();
    const mark_t below = id > after_undo ? after_undo : 0;  // what is undone now has only shown something
    if (!below) return_to_undo();
    if (settled && settled != after_undo && settled < id) delete_mark(settled);
    forget_shown_since(id);
    const auto first = find_mark(id);
    const tag_t first_tag = first->first_tag, first_window = ask_first_window(first, marks.end());
    const bool all_updated = first->all_updated;
    for (Undone& earlier : undone)
        for (Mark& mark : earlier.marks) mark.first_window = std::min(mark.first_window, first_window);
    {
        const Undoing undoing(*this);
        Undone& latest = undone.emplace_back();
        latest.changed = changes.changed;
        latest.known_count = brought_back.size();
        latest.turn = turn;
        latest.all_updated = is_all_updated();
        latest.below = below;
        for (auto mark = marks.end(); mark-- != first;) take_back(*mark, first_window);
        latest.marks.assign(std::move_iterator(first), std::move_iterator(marks.end()));
        *first = {id, first_tag, first_window, all_updated};
        marks.erase(std::next(first), marks.end());
        add_mark();
        ERROR_contain([&] { take_away_those_since(first_tag, first_window); });
        latest.departure = std::move(marks.back());
        marks.pop_back();
        latest.departure.steps.for_each([](Step& step) {  // as if nobody had logged it
            if (step.attribute) step.attribute->logged_ = step.former;
        });
        if (all_updated) take_changes_as_known();
        after_undo = settled = add_mark();
    }
    tell_windows_since(first_window);
}

// Undo goes back further than to where an earlier one had ended. What was only shown after that can't be redone.
void Store::forget_shown_since(mark_t id) {
    const auto first = std::ranges::find_if(undone, [=](const Undone& each) { return each.below > id; });
    if (first == undone.end()) return;
    after_undo = first->below;
    return_to_undo();
    for (auto each = first; each != undone.end(); ++each) each->below = 0;  // these marks have gone with it
    forget_undone_from(first);
}

void Store::settle() {
    if (!after_undo) return;
    const Mark& latest = marks.back();
    if (latest.id == settled && latest.steps.empty() && latest.first_tag == next_tag) return;
    if (settled != after_undo) delete_mark(settled);
    settled = add_mark();
}

// What has followed the latest undo is not redone. The caller tells the windows when it is done: what they made now
// would be older than marks that come back, and have later tags than these.
void Store::return_to_undo() {
    if (!after_undo) return;
    const mark_t mark = std::exchange(after_undo, 0);
    settled = 0;
    take_back_to(mark);
    delete_mark(mark);
}

bool Store::is_all_updated() const {
    const auto waits = [this](tag_t tag) { return objects[tag] && !objects[tag]->home_; };
    return std::ranges::none_of(changes.changed, waits) && std::ranges::none_of(changes.created, waits);
}

// Undo or redo has gone to where nothing else waited for an update.
void Store::take_changes_as_known(std::vector<tag_t> still_waiting) {
    const auto mark_changed = [this](const std::vector<tag_t>& tags, bool changed) {
        for (const tag_t tag : tags)
            if (objects[tag]) objects[tag]->changed_ = changed;
    };
    mark_changed(changes.changed, false);
    brought_back.insert(brought_back.end(), changes.changed.begin(), changes.changed.end());
    changes.changed = std::move(still_waiting);
    mark_changed(changes.changed, true);
}

// Where no update has seen what was undone, none has to see that it is back.
void Store::forget_changes_of(const Undone& redone) {
    if (redone.turn == turn) {
        take_changes_as_known(redone.changed);
        brought_back.resize(redone.known_count);
    } else if (redone.all_updated) {
        take_changes_as_known();
    }
}

void Store::redo() {
    refuse_while_undoing();
    if (undone.empty()) return;
    return_to_undo();
    Undone latest = std::move(undone.back());
    undone.pop_back();
    const mark_t id = latest.marks.front().id;
    const tag_t first_window = ask_first_window(latest.marks.begin(), latest.marks.end());
    {
        const Undoing undoing(*this);
        take_back(latest.departure, first_window);
        for (Mark& mark : latest.marks) {
            mark.steps.for_each([&](Step& step) { ERROR_contain([&] { take_back(step, first_window); }); });
            marks.push_back(std::move(mark));
        }
    }
    forget_changes_of(latest);
    while (marks.back().id != id) delete_mark(marks.back().id);
    settled = add_mark();
    after_undo = latest.below ? latest.below : settled;
    tell_windows_since(first_window);
}

void Store::forget_undone() {
    if (!after_undo) return;
    if (settled != after_undo) delete_mark(settled);
    delete_mark(std::exchange(after_undo, settled = 0));
    forget_undone_from(undone.begin());
}

void Store::forget_undone_from(std::vector<Undone>::iterator first) {
    for (auto each = first; each != undone.end(); ++each) {
        if (each->below) delete_mark(each->below);
        each->departure.steps.for_each([&](const Step& step) {
            if (!step.object || step.object->state_ != Object::dead) return;
            const mark_t later = changed_dead.exchange(step.object->tag_, 0);
            bury(step.object, later > each->departure.id ? later : 0);
        });
    }
    undone.erase(first, undone.end());
}

void Store::sweep() {
    mark_t oldest = marks.empty() ? UINT32_MAX : marks.front().id;
    for (const Undone& each : undone) oldest = std::min(oldest, each.marks.front().id);
    std::erase_if(graveyard, [&](const auto& grave) {
        if (grave.first < oldest) all_bytes -= bytes_of(grave.second.get());
        return grave.first < oldest;
    });
}

void Store::forget_what_does_not_count() {
    const auto of_no_account = [this](tag_t tag) { return !objects[tag] || objects[tag]->home_; };
    for (std::vector<tag_t>* tags : {&changes.changed, &changes.created, &brought_back})
        turn += std::erase_if(*tags, of_no_account);
}

std::vector<tag_t> Store::ask_brought_back() const {
    std::vector<tag_t> known = brought_back;
    std::erase_if(known, [this](tag_t tag) { return !objects[tag] || objects[tag]->changed_; });
    return known;
}

Changes Store::take_changes() {
    for (const tag_t tag : std::exchange(brought_back, {}))
        if (objects[tag]) objects[tag]->report_change();
    for (const auto* tags : {&changes.changed, &changes.created})
        for (const tag_t tag : *tags)
            if (objects[tag]) objects[tag]->changed_ = false;
    forget_what_does_not_count();
    ++turn;
    return std::exchange(changes, {});
}

void Store::forget_changes_since(tag_t first) {
    for (; !changes.created.empty() && changes.created.back() >= first; changes.created.pop_back())
        if (Object* object = objects[changes.created.back()]) object->changed_ = false;
}

// Undo will not take it away, so its changes and its deletion must be logged even under the present mark.
void Store::made_on_demand(Object& object) {
    object.logged_ = true;
    for (const AttributeInfo& info : object.om_class().attributes)
        if (!(info.trait & not_undoable)) attribute_of(object, info).logged_ = 0;
    forget_changes_since(object.tag_);
}

void forget_changes_since(tag_t first) { Store::get().forget_changes_since(first); }
void made_on_demand(Object& object) { Store::get().made_on_demand(object); }
bool is_undoing() { return Store::get().undoing; }
bool has_changes(mark_t mark) { return Store::get().has_changes(mark, Store::any); }
bool is_step(mark_t mark) { return Store::get().has_changes(mark, Store::beside_followers); }
void undo_to(mark_t mark) { Store::get().undo_to(mark); }
void delete_mark(mark_t mark) { Store::get().delete_mark(mark); }
void undo_for_redo(mark_t mark) { Store::get().undo_for_redo(mark); }
bool can_redo() {
    Store& store = Store::get();
    return !store.undone.empty() && !store.has_changes(store.settled, Store::beside_windows);
}
void settle() { Store::get().settle(); }
void redo() { Store::get().redo(); }
void forget_undone() { Store::get().forget_undone(); }
std::size_t count_undone() { return Store::get().undone.size(); }
Changes take_changes() { return Store::get().take_changes(); }
bool has_changes() {
    Store::get().forget_what_does_not_count();
    return !Store::get().changes.empty() || !Store::get().brought_back.empty();
}
std::vector<tag_t> ask_brought_back() { return Store::get().ask_brought_back(); }

std::string MethodicObject::GetUserObjectName() const {
    return om_class().name + std::string(" ") + std::to_string(tag());
}

}  // namespace QDS::OM

using QDS::OM::Store;

QDS::OM::Object* OM_create_object(const QDS::OM::ClassInfo& info) { return Store::get().create(info); }
void OM_delete_object(QDS::OM::Object* object) { Store::get().destroy(object); }
void OM_sweep() { Store::get().sweep(); }

QDS::OM::Object* OM_object_walk::next() {
    const Store& store = Store::get();
    while (++m_last < store.next_tag)
        if (QDS::OM::Object* object = store.objects[m_last]) return object;
    --m_last;  // so that it finds those that come later
    return nullptr;
}

std::unique_ptr<QDS::OM::Object> OM_make_specimen(const QDS::OM::ClassInfo& info) {
    return std::unique_ptr<QDS::OM::Object>(Store::build(info));
}

// ---- Attributes of abstract classes ----
static std::size_t count_attributes_of(const QDS::OM::ClassInfo& base, const QDS::OM::ClassInfo& derived) {
    const auto& classes = Store::get().classes;
    const auto declarers = Store::get().declarers.find(&derived);
    if (declarers == Store::get().declarers.end()) return 0;
    std::size_t count = declarers->second.size();
    const auto is_inherited = [&](std::type_index type) {
        const auto declarer = classes.find(type);
        return declarer != classes.end() && IsSubClass(base, declarer->second);
    };
    while (count && !is_inherited(declarers->second[count - 1])) --count;
    return count;
}

const std::vector<QDS::OM::AttributeInfo>& OM_ask_class_attributes(const QDS::OM::ClassInfo& info) {
    static auto& of_abstract_classes = *new std::unordered_map<const QDS::OM::ClassInfo*, decltype(info.attributes)>;
    if (info.make) return info.attributes;
    const auto [known, is_new] = of_abstract_classes.try_emplace(&info);
    if (!is_new) return known->second;
    for (const QDS::OM::ClassInfo* derived : QDS::OM::all_classes()) {
        if (!derived->make || !IsSubClass(*derived, info)) continue;
        known->second.assign(derived->attributes.begin(),
                             derived->attributes.begin() + count_attributes_of(info, *derived));
        break;
    }
    return known->second;
}

void OM_check_attribute(const std::type_info& pointer_type, std::string_view attribute) {
    const auto has_it = [&](auto& entry) {
        return QDS::OM::fits(entry.second, pointer_type) &&
               std::ranges::count(QDS::OM::with_attributes(entry.second).attributes, attribute,
                                  &QDS::OM::AttributeInfo::name);
    };
    if (!std::ranges::any_of(Store::get().classes, has_it))
        ERROR_assertion_failed("om", __LINE__, "No class below %s has an attribute \"%s\"", pointer_type.name(),
                               std::string(attribute).c_str());
}

QDS::OM::Object* TAG_ask_pointer_of_tag(tag_t tag) { return Store::get().objects[tag]; }

const char* OM_ask_class_name(const QDS::OM::Object* object) { return object ? object->om_class().name : ""; }

std::string OM_ask_user_name(tag_t tag) {
    const auto* object = TAG_ask<QDS::OM::MethodicObject>(tag);
    return object ? object->GetUserObjectName() : "";
}

void OM_error_print_object(const QDS::OM::Object* object) {
    ERROR_lprintf("Object %u of class %s\n", OM_ask_object_tag(object), OM_ask_class_name(object));
}

void OM_raise_abstract_method(const QDS::OM::Object* object, const char* method, const char* source, int line) {
    constexpr int abstract_method_called = 580203;
    std::ostringstream text;
    text << "Attempt to invoke abstract method " << method << " on &" << object << " of class "
         << OM_ask_class_name(object);
    ERROR_raise(abstract_method_called, source, line, text.str());
}

OM_statistics_s OM_ask_statistics() {
    using namespace QDS::OM;
    const Store& store = Store::get();
    const std::uint64_t deleted = store.all_bytes - store.living_bytes;
    OM_statistics_s statistics{.used = store.living_bytes,
                               .allocated = store.living_bytes + store.objects.bytes(),
                               .undo_allocated = deleted,
                               .undo_used = deleted};
    const auto add = [&](const Mark& mark) {
        statistics.undo_used += mark.steps.bytes();
        statistics.undo_allocated += mark.steps.bytes() + mark.steps.spare_bytes();
    };
    std::ranges::for_each(store.marks, add);
    for (const Undone& each : store.undone) {
        std::ranges::for_each(each.marks, add);
        add(each.departure);
    }
    return statistics;
}
