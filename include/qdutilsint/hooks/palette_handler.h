// How the palettes talk to a class of entries.
#pragma once
#include "corebase/om.h"
#include "corebase/xml.h"
#include "qdutilsint/export.h"

class SEL_filter_s;

enum PAL_entry_class_flag_e : unsigned {
    PAL_class_edited = 0x1,    // entries can be changed in the Edit Entry dialog
    PAL_class_recorded = 0x2,  // applying one is kept in the history
    PAL_class_offered = 0x4,   // the user can make new ones
    PAL_class_barred = 0x8,    // entries can only be used in windows whose class_filter_cb says so
    PAL_class_edits = 0x10     // the class lets the user edit its entries
};

// What a class does in place of its handler. An entry is the window's own, no copy. Drops answer 0 to refuse, 1 for
// done.
struct PAL_entry_overrides_s {
    int (*drop_filter)(XERCES_DOM_node* entry, SEL_filter_s* filter, void* client) = nullptr;  // says what may be hit
    int (*drop_check)(XERCES_DOM_node* entry, tag_t target, const double* point, void* client) = nullptr;
    int (*drop)(XERCES_DOM_node* entry, tag_t target, const double* point, void* client) = nullptr;
    bool (*apply)(XERCES_DOM_node* entry) = nullptr;
};

// What a class of entries is registered with. Any function may be null; IPaletteHandler says what each does.
struct PAL_entry_class_data_s : PAL_entry_overrides_s {
    const char* class_name = nullptr;
    const char *display_name = nullptr, *apply_label = nullptr, *apply_bitmap = nullptr, *category = nullptr;
    unsigned flags = PAL_class_edited | PAL_class_recorded;  // PAL_entry_class_flag_e
    const char* texts[5]{};                                  // the second is the class's icon
    bool (*new_entry)(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) = nullptr;
    bool (*create)(XERCES_DOM_node* object_data, tag_t target, double* point, tag_t part) = nullptr;
    bool (*popup_menu)(unsigned kind, void* menu, XERCES_DOM_node* entry) = nullptr;
    bool (*popup_command)(const char* command, XERCES_DOM_node* entry, const char* folder) = nullptr;
    bool (*edit)(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) = nullptr;
    bool (*edit_data)(void* data, XERCES_DOM_node* object_data, const char* folder) = nullptr;
    bool (*apply_edit_data)(void* data, XERCES_DOM_ctx* palette, XERCES_DOM_node* object_data,
                            const char* folder) = nullptr;
    int pal_init = 0;
    const char* handler_library = nullptr;  // its IPaletteFactory makes the handler, and those functions don't count
};

namespace QDS::UI {

class QDUTILSINT_EXPORT IPaletteHandler {
public:
    virtual ~IPaletteHandler() = default;
    // Fills a new entry.
    virtual bool Callback1(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) = 0;
    // Does what an entry stands for, when it is applied or dropped.
    virtual bool Callback2(XERCES_DOM_node* object_data, tag_t target, double* point, tag_t part) = 0;
    // Adds the class's items to an entry's popup menu, and runs one of them.
    virtual bool Callback3(unsigned kind, void* menu, XERCES_DOM_node* entry) = 0;
    virtual bool Callback4(const char* command, XERCES_DOM_node* entry, const char* folder) = 0;
    // Lets the user edit an entry; true when the palette has changed.
    virtual bool Callback5(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) = 0;
    // Puts the class's data into a PAL_edited_table_s for the Edit Entry dialog, and takes them back.
    virtual bool Callback6(void* data, XERCES_DOM_node* object_data, const char* folder) = 0;
    virtual bool Callback7(void* data, XERCES_DOM_ctx* palette, XERCES_DOM_node* object_data, const char* folder) = 0;
};

// Offered by a library under "library#type", see corebase/interfaces.h.
class QDUTILSINT_EXPORT IPaletteFactory {
public:
    virtual IPaletteHandler* CreateHandler(const char* class_name) = 0;  // the palettes delete it

protected:
    ~IPaletteFactory() = default;
};

// For a class that names no handler: it calls the record's functions, and answers false where there is none.
class QDUTILSINT_EXPORT DefaultPaletteHandler final : public IPaletteHandler {
public:
    explicit DefaultPaletteHandler(const PAL_entry_class_data_s* entry_class) : m_class(*entry_class) {}
    bool Callback1(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) override;
    bool Callback2(XERCES_DOM_node* object_data, tag_t target, double* point, tag_t part) override;
    bool Callback3(unsigned kind, void* menu, XERCES_DOM_node* entry) override;
    bool Callback4(const char* command, XERCES_DOM_node* entry, const char* folder) override;
    bool Callback5(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) override;
    bool Callback6(void* data, XERCES_DOM_node* object_data, const char* folder) override;
    bool Callback7(void* data, XERCES_DOM_ctx* palette, XERCES_DOM_node* object_data, const char* folder) override;

private:
    const PAL_entry_class_data_s m_class;  // only its functions are used
};

}  // namespace QDS::UI
