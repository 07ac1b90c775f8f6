#include "undoledger/undo.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <span>
#include <unordered_map>

#include "corebase/error.h"
#include "corebase/listeners.h"
#include "corebase/memory_statistics.h"
#include "corebase/om_log.h"
#include "undoledger/showing.h"
#include "undoledger/undo_marks.h"
#include "undoledger/undo_storage.h"

constexpr int error_no_such_mark = 580100, error_undo_runs = 580101;

namespace {
struct Mark {
    int id;
    int visibility;
    std::string name;
    const char* obstacle;  // to redo; "" when there is none
};
struct Listener {
    int kind, mark, visibility;
    UNDO_misc_cb_t function;
    void* data;
};
}  // namespace
static std::vector<Mark> marks;                // the newest last; the object store keeps their changes
static auto& undone = *new std::vector<Mark>;  // the latest last
static const char* obstacle = "";              // to redoing what the running command does
static int former_mark = UNDO_no_mark;         // the latest one when it began
static auto& listeners = *new QDS::Listeners<Listener>;
static auto& event_listeners = *new QDS::Listeners<QDS::Undo::IUndoEventListener*>;

static auto find_mark(int id) {
    const auto mark = std::ranges::lower_bound(marks, id, {}, &Mark::id);
    return mark != marks.end() && mark->id == id ? mark : marks.end();
}

static void tell(int kind, const Mark& mark) {
    listeners.for_each([&](const Listener& listener) {
        const bool concerned = listener.kind == kind && (listener.mark == UNDO_any_mark || listener.mark == mark.id) &&
                               (listener.visibility == UNDO_any_visibility || listener.visibility == mark.visibility);
        if (concerned) ERROR_contain([&] { listener.function(mark.id, listener.data); });
    });
}

// What a callback does while undo runs is not undone, so it has no use for marks.
int UNDO_QD_set_mark(int visibility, const char* name, int* error) {
    if (error) *error = QDS::OM::is_undoing() ? error_undo_runs : 0;
    if (QDS::OM::is_undoing()) return UNDO_no_mark;
    const int id = static_cast<int>(QDS::OM::set_mark());
    marks.push_back({id, visibility, name ? name : "", obstacle});
    return id;
}

bool UNDO_QD_ask_mark_exist(int mark) { return find_mark(mark) != marks.end(); }

int UNDO_QD_ask_latest_mark(int visibility) {
    for (auto mark = marks.rbegin(); mark != marks.rend(); ++mark)
        if (visibility == UNDO_any_visibility || mark->visibility == visibility) return mark->id;
    return UNDO_no_mark;
}

std::string UNDO_QD_ask_mark_name(int mark) {
    const auto found = find_mark(mark);
    return found == marks.end() ? "" : found->name;
}

int UNDO_QD_set_mark_visibility(int mark, const char*, int visibility) {
    const auto found = find_mark(mark);
    if (found == marks.end()) return error_no_such_mark;
    found->visibility = visibility;
    return 0;
}

void UNDO_forget_undone() {
    undone.clear();
    QDS::OM::forget_undone();
}

using Way = void (*)(QDS::OM::mark_t);
static void go(int id, Way way) {
    const auto first = std::ranges::upper_bound(marks, id, {}, &Mark::id);
    const std::vector<Mark> later(first, marks.end());
    marks.erase(first, marks.end());
    way(id);
    for (const Mark& gone : later) tell(UNDO_mark_released, gone);
}

static void go_and_tell(const Mark mark, Way way) {
    tell(UNDO_before_undo, mark);
    go(mark.id, way);
    tell(UNDO_after_undo, mark);
}

int UNDO_QD_undo_to_mark(int id, const char*) {
    if (QDS::OM::is_undoing()) return error_undo_runs;
    if (!UNDO_QD_ask_mark_exist(id)) return error_no_such_mark;
    go_and_tell(*find_mark(id), QDS::OM::undo_to);
    return 0;
}

int UNDO_QD_delete_mark(int id, const char*) {
    if (QDS::OM::is_undoing()) return error_undo_runs;
    const auto found = find_mark(id);
    if (found == marks.end()) return error_no_such_mark;
    QDS::OM::delete_mark(id);
    const Mark gone = *found;
    marks.erase(found);
    tell(UNDO_mark_released, gone);
    return 0;
}

// Whoever listens to one mark's undo restores what the store doesn't know.
static bool has_listener(int mark) {
    bool found = false;
    listeners.for_each(
        [&](const Listener& listener) { found |= listener.mark == mark && listener.kind != UNDO_mark_released; });
    return found;
}

// Windows follow an undo or a redo, some of them at the end of the event. That is no new change.
static std::optional<int> followed_mark;  // the latest mark then
static void settle() {
    QDS::OM::settle();
    followed_mark = UNDO_QD_ask_latest_mark();
}
static void tell_of_event() {
    event_listeners.for_each([](QDS::Undo::IUndoEventListener* listener) { listener->OnPostUndoEvent(); });
    settle();
}

// ---- The user's undo ----
// A mark under which nothing has changed is no step, whoever has set it.
static bool is_step(int mark) { return QDS::OM::is_step(mark) || has_listener(mark); }

static int find_latest_step() {
    for (auto mark = marks.rbegin(); mark != marks.rend(); ++mark)
        if (mark->visibility == UNDO_visible && is_step(mark->id)) return mark->id;
    return UNDO_no_mark;
}

static void take_back(Mark mark) {
    if (has_listener(mark.id)) mark.obstacle = "it changes more than the model";
    go_and_tell(mark, QDS::OM::undo_for_redo);
    UNDO_QD_delete_mark(mark.id);
    undone.push_back(std::move(mark));
    undone.erase(undone.begin() + QDS::OM::count_undone() - 1, undone.end() - 1);
}

static void use_up(int mark) {
    UNDO_QD_undo_to_mark(mark);
    UNDO_QD_delete_mark(mark);
}

static void forget_undone_after_change() {
    if (!QDS::OM::can_redo()) UNDO_forget_undone();
}

std::string UNDO_undo_latest() {
    if (UNDO_QD_ask_latest_mark(UNDO_visible) == UNDO_no_mark || QDS::OM::is_undoing()) return "";
    forget_undone_after_change();
    const int step = find_latest_step();
    const std::string name = UNDO_QD_ask_mark_name(step);
    if (step != UNDO_no_mark)
        take_back(*find_mark(step));
    else if (undone.empty())
        for (int mark; (mark = UNDO_QD_ask_latest_mark(UNDO_visible)) != UNDO_no_mark;) use_up(mark);
    tell_of_event();
    return name;
}

// ---- Redo ----
void UNDO_QD_enable_redo_for_command(int enable) {
    obstacle = enable ? "" : "give its command again instead";
    for (Mark& mark : marks)
        if (mark.id > former_mark) mark.obstacle = obstacle;
}

UNDO_redo_s UNDO_redo_latest() {
    forget_undone_after_change();
    if (undone.empty() || QDS::OM::is_undoing()) return {};
    const Mark mark = undone.back();
    if (*mark.obstacle) return {mark.name, mark.obstacle};
    go_and_tell(mark, [](auto) {
        QDS::OM::redo();
        marks.push_back(undone.back());
        undone.pop_back();
    });
    const bool redone = is_step(mark.id);  // else it was in a window that an undo has outlived
    if (undone.empty()) UNDO_forget_undone();
    tell_of_event();
    return redone ? UNDO_redo_s{mark.name, ""} : UNDO_redo_latest();
}

void QDS::Undo::UndoEventManager::RegisterUndoEventListener(IUndoEventListener* listener, int level) {
    event_listeners.add(listener, level);
}
void QDS::Undo::UndoEventManager::UnRegisterUndoEventListener(IUndoEventListener* listener) {
    event_listeners.remove_if([&](const IUndoEventListener* known) { return known == listener; });
}

std::vector<int> UNDO_QD_ask_full_mark_list(int visibility) {
    std::vector<int> list;
    for (const Mark& mark : marks)
        if (visibility == UNDO_any_visibility || mark.visibility == visibility) list.push_back(mark.id);
    return list;
}

bool UNDO_QD_is_mark_hidden(int mark) {
    const auto found = find_mark(mark);
    return found != marks.end() && found->visibility == UNDO_hidden;
}

void UNDO_QD_set_mark_name(int mark, const char* name) {
    if (const auto found = find_mark(mark); found != marks.end()) found->name = name;
}

bool UNDO_QD_has_changes(int mark) { return UNDO_QD_ask_mark_exist(mark) && QDS::OM::has_changes(mark); }

void UNDO_QD_delete_to_mark(int mark) {
    while (UNDO_QD_ask_mark_exist(mark)) UNDO_QD_delete_mark(marks.back().id);
}

UNDO_change::~UNDO_change() {
    if (!UNDO_QD_ask_mark_exist(m_mark)) return;  // the user went back further meanwhile
    const bool hidden = UNDO_QD_is_mark_hidden(m_mark);
    const bool stays = m_kept && (hidden || QDS::OM::has_changes(m_mark));
    if (!m_kept)
        UNDO_QD_undo_to_mark(m_mark);
    else if (!stays)
        go(m_mark, QDS::OM::undo_to);  // nothing of note, so nobody hears of an undo
    if (!stays || hidden) UNDO_QD_delete_mark(m_mark);
}

UNDO_showing::UNDO_showing(const char* name) : UNDO_change(name) { forget_undone_after_change(); }
UNDO_showing::~UNDO_showing() { settle(); }

std::string UNDO_take_back_shown() {
    forget_undone_after_change();
    const int step = find_latest_step();
    if (undone.empty() || *undone.back().obstacle || step < undone.back().id) return "";
    const std::string name = UNDO_QD_ask_mark_name(step);
    use_up(step);
    tell_of_event();
    return name;
}

// ---- The limit ----
static std::uint64_t limit = 1000 * UNDO_megabyte;

void UNDO_set_limit(int megabytes) { limit = megabytes * UNDO_megabyte; }

UNDO_storage_s UNDO_ask_storage() {
    return {.limit_megabytes = static_cast<int>(limit / UNDO_megabyte), .memory_bytes = OM_ask_statistics().undo_used};
}

void UNDO_free_excess() {
    obstacle = "";
    if (std::exchange(followed_mark, std::nullopt) == UNDO_QD_ask_latest_mark()) QDS::OM::settle();
    if (marks.empty() || std::exchange(former_mark, marks.back().id) == marks.back().id) return;
    forget_undone_after_change();
    const int latest = UNDO_QD_ask_latest_mark(UNDO_visible);  // whoever set a hidden one still needs it
    for (; marks.front().id < latest && OM_ask_statistics().undo_used > limit; OM_sweep())
        UNDO_QD_delete_mark(marks.front().id);
    if (OM_ask_statistics().undo_used > limit) UNDO_forget_undone();
}

void UNDO_save_bytes(void* address, std::size_t size) {
    static auto& latest_marks = *new std::unordered_map<void*, QDS::OM::mark_t>;
    const auto* bytes = static_cast<const char*>(address);
    QDS::OM::mark_t former = std::exchange(latest_marks[address], QDS::OM::current_mark);
    QDS::OM::add_step({[=, saved = std::vector<char>(bytes, bytes + size)](QDS::OM::mark_t since) mutable {
        if (since) return former < since && std::memcmp(address, saved.data(), saved.size()) != 0;
        std::swap(latest_marks[address], former);
        std::ranges::swap_ranges(saved, std::span(static_cast<char*>(address), saved.size()));
        return true;
    }});
}

int UNDO_QD_register_misc_cb(int kind, int mark, int visibility, UNDO_misc_cb_t function, void* data, int* id) {
    if (mark != UNDO_any_mark) UNDO_forget_undone();  // it has changed what the store doesn't know
    const int added = listeners.add({kind, mark, visibility, function, data});
    if (id) *id = added;
    return 0;
}
void UNDO_QD_unregister_misc_cb(int id) { listeners.remove(id); }
