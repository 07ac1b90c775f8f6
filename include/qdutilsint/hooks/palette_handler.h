// How the palettes talk to a class of entries.
#pragma once
#include "corebase/om.h"
#include "corebase/xml.h"
#include "qdutilsint/export.h"

// What a class of entries is registered with. Any function may be null; IPaletteHandler says what each does.
struct PAL_entry_class_data_s {
    const char* class_name = nullptr;
    const char *display_name = nullptr, *apply_label = nullptr, *apply_bitmap = nullptr, *category = nullptr;
    unsigned flags = 3;      // entries can be edited, and applying one is kept in the history
    const char* texts[5]{};  // the second is the class's icon
    bool (*new_entry)(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) = nullptr;
    bool (*create)(XERCES_DOM_node* object_data, tag_t target, double* point, tag_t part) = nullptr;
    bool (*popup_menu)(unsigned kind, void* menu, XERCES_DOM_node* entry) = nullptr;
    bool (*popup_command)(const char* command, XERCES_DOM_node* entry, const char* folder) = nullptr;
    bool (*edit)(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) = nullptr;
    bool (*edit_data)(void* data, XERCES_DOM_node* object_data, const char* folder) = nullptr;
    bool (*apply_edit_data)(void* data, XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) = nullptr;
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
    // Gives the class's data for the Edit Entry dialog, and takes them back.
    virtual bool Callback6(void* data, XERCES_DOM_node* object_data, const char* folder) = 0;
    virtual bool Callback7(void* data, XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) = 0;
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
    bool Callback7(void* data, XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) override;

private:
    const PAL_entry_class_data_s m_class;  // only its functions are used
};

}  // namespace QDS::UI
