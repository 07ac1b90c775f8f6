// Undo marks: named, nested, visible to the user or hidden. What they undo is logged by the object store.
#pragma once
#include <cstddef>
#include <string>
#include <vector>

#include "corebase/om.h"

enum UNDO_QD_user_visibility_t { UNDO_visible = 0, UNDO_hidden = 1, UNDO_any_visibility = 2 };
constexpr int UNDO_no_mark = -1;

int UNDO_QD_set_mark(int visibility, const char* name, int* error = nullptr);
bool UNDO_QD_ask_mark_exist(int mark);
int UNDO_QD_ask_latest_mark(int visibility = UNDO_any_visibility);  // UNDO_no_mark when there is none
std::string UNDO_QD_ask_mark_name(int mark);
int UNDO_QD_set_mark_visibility(int mark, const char* name, int visibility);  // 0, or an error code
int UNDO_QD_undo_to_mark(int mark, const char* name = nullptr);               // the mark stays; 0, or an error code
int UNDO_QD_delete_mark(int mark, const char* name = nullptr);                // the changes stay; 0, or an error code

// Takes back the latest thing that the user did, and answers its name; empty when there is none. A mark under which
// nothing has changed is none, and goes along.
std::string UNDO_undo_latest();

// Makes the change again that was taken back last. Once something new has changed, there is none.
struct UNDO_redo_s {
    std::string name;      // empty when there is none
    std::string obstacle;  // why it can't be made again; else empty
};
UNDO_redo_s UNDO_redo_latest();
void UNDO_QD_enable_redo_for_command(int enable);  // 0: what the running command changes can't be made again

// A change under a mark of its own: undone again unless it is kept, and has changed something.
class UNDO_change {
public:
    explicit UNDO_change(const char* name, int visibility = UNDO_visible)
        : m_mark(UNDO_QD_set_mark(visibility, name)) {}
    UNDO_change(const UNDO_change&) = delete;
    ~UNDO_change();
    int mark() const { return m_mark; }
    void keep() { m_kept = true; }  // a hidden mark goes, a visible one stays for the user's undo

private:
    int m_mark;
    bool m_kept = false;
};

// ---- What else happens at an undo ----
// Bytes outside the object store, restored with it. They must outlive the mark.
void UNDO_save_bytes(void* address, std::size_t size);

enum UNDO_misc_kind { UNDO_before_undo = 2, UNDO_after_undo = 3, UNDO_mark_released = 5 };
constexpr int UNDO_any_mark = -2;
using UNDO_misc_cb_t = int (*)(int mark, void* data);
int UNDO_QD_register_misc_cb(int kind, int mark, int visibility, UNDO_misc_cb_t function, void* data, int* id);
void UNDO_QD_unregister_misc_cb(int id);
