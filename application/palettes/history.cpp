// The history of the parts that were displayed, and of the palette entries that were used.
#include "qdutilsint/palettes/history.h"

#include <set>

#include "application/start.h"
#include "corebase/error.h"
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "modelstore/part_file.h"

// The item only points into the two strings, so they have to live until it has been appended.
static void record(tag_t part) {
    const std::string file = PART_ask_filename_of_part(part), name = PART_name_for_display(part);
    const HIST_PAL_item_s item{file.c_str(), name.c_str(), false};
    ERROR_contain([&] { HIST_PAL_append_item(&item); });
}

namespace {
// A part that has a file is recorded when it becomes the displayed one. A new part waits in
// m_without_file until a save gives it a file.
class DisplayedParts final : public QDS::Part::Context::IContextEventListener {
public:
    void on_save(tag_t part) {
        // Erasing reports whether the part was waiting, so only its first save is recorded and
        // later ones add nothing.
        if (m_without_file.erase(part)) record(part);
    }
    void on_save_as(tag_t part) {  // the displayed part has another file now
        if (m_without_file.erase(part) || part == CONTEXT_ask_root_part()) record(part);
    }

private:
    void OnActiveContextEvent(const QDS::Part::Context::ActiveContextEvent* event) override {
        const tag_t part = event->GetNew().root_part;
        // Only the notice after a change of the root part counts, and only if there is a new root
        // part.
        if (event->IsPreNotificationEvent() || !event->IsRootPartChangeEvent() || !part) return;
        if (PART_is_new(part))
            m_without_file.insert(part);
        else
            record(part);
    }
    const char* GetContextEventListenerName() override { return "History"; }

    std::set<tag_t> m_without_file;  // they can be opened again only once they are saved
} displayed_parts;
}  // namespace

// The method is a template argument, so each use becomes a plain function of the type that the
// callbacks need, with no user data to pass.
template <auto note> static void* on_event(int, void* part, void*) {
    (displayed_parts.*note)(*static_cast<tag_t*>(part));
    return nullptr;
}

static void start_history() {
    // The palette is registered first, because the listener and both callbacks append to it.
    HIST_PAL_register_palette();
    QDS::Part::Context::AddContextEventListener(&displayed_parts, 5);
    PART_add_save_part_cb(on_event<&DisplayedParts::on_save>, nullptr);
    PART_add_save_as_part_cb(on_event<&DisplayedParts::on_save_as>, nullptr);
}
static void stop_history() {
    // The listener goes before the history is saved, so closing parts later can't add entries
    // through it.
    QDS::Part::Context::RemoveContextEventListener(&displayed_parts);
    HIST_PAL_save_history();
}
static const SessionStep step{{.name = "palettes: history", .start = start_history, .stop = stop_history}};
