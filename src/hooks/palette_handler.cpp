#include "qdutilsint/hooks/palette_handler.h"

namespace QDS::UI {

static bool call(auto function, auto... arguments) { return function && function(arguments...); }

bool DefaultPaletteHandler::Callback1(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) {
    return call(m_class.new_entry, palette, entry, folder);
}
bool DefaultPaletteHandler::Callback2(XERCES_DOM_node* object_data, tag_t target, double* point, tag_t part) {
    return call(m_class.create, object_data, target, point, part);
}
bool DefaultPaletteHandler::Callback3(unsigned kind, void* menu, XERCES_DOM_node* entry) {
    return call(m_class.popup_menu, kind, menu, entry);
}
bool DefaultPaletteHandler::Callback4(const char* command, XERCES_DOM_node* entry, const char* folder) {
    return call(m_class.popup_command, command, entry, folder);
}
bool DefaultPaletteHandler::Callback5(XERCES_DOM_ctx* palette, XERCES_DOM_node* entry, const char* folder) {
    return call(m_class.edit, palette, entry, folder);
}
bool DefaultPaletteHandler::Callback6(void* data, XERCES_DOM_node* object_data, const char* folder) {
    return call(m_class.edit_data, data, object_data, folder);
}
bool DefaultPaletteHandler::Callback7(void* data, XERCES_DOM_ctx* palette, XERCES_DOM_node* object_data,
                                      const char* folder) {
    return call(m_class.apply_edit_data, data, palette, object_data, folder);
}

}  // namespace QDS::UI
