// What a palette's document holds: its title, icon and applications, and its entries in their order.
//
//   <Palette xmlns=… author=… schemaVersion=… originalURI=… transferable=… pathRoot=…>
//     <Presentation name=… informationURI=… application="All" bitmap=… translate=…/>
//     <PaletteEntry id="id0" translate=… transferable=… pathRoot=…>
//       <Presentation name=… description=… informationURI=… filter=… pinState=…>
//         <PreviewImage location=… type=…/>      and "SmallIcon", "Icon", "Tile", "CompactPreview"
//       </Presentation>
//       <ObjectData class=…>                      the rest belongs to the class
//         <Filename>bolt.prt</Filename>
//       </ObjectData>
//       <References><GeometricReference selection=… description=…/></References>
//     </PaletteEntry>
//   </Palette>
//
// Whatever is null or missing reads as null, 0 or false, and is not changed. Nodes belong to their document. Texts that
// are no `const char*` are copies, which the caller frees with SM_free.
#pragma once
#include "corebase/xml.h"
#include "qdutilsint/export.h"

// ---- Entries ----
QDUTILSINT_EXPORT XERCES_DOM_node* PAL_ask_entry(const XERCES_DOM_ctx* palette,
                                                 const char* id);                // the first of that id
QDUTILSINT_EXPORT char* PAL_ask_entry_class_name(const XERCES_DOM_node* entry);  // never empty
QDUTILSINT_EXPORT XERCES_DOM_node* PAL_ask_entry_object_data(const XERCES_DOM_node* entry);
QDUTILSINT_EXPORT XERCES_DOM_node* PAL_ask_entry_presentation(const XERCES_DOM_node* entry);  // or a palette's
QDUTILSINT_EXPORT XERCES_DOM_node* PAL_ask_entry_references(const XERCES_DOM_node* entry);
// Of an entry, or of the data within a history entry's data.
QDUTILSINT_EXPORT const char* PAL_ask_entry_inner_class_and_node(const XERCES_DOM_node* node,
                                                                 XERCES_DOM_node** object_data);

// The history's: 1 may be pinned, 2 is pinned, 0 neither.
QDUTILSINT_EXPORT int PAL_ask_entry_pin_state(const XERCES_DOM_node* entry);
QDUTILSINT_EXPORT void PAL_set_entry_pin_state(XERCES_DOM_node* entry, int state);

// With a presentation and its preview image. Only the id and the name must be given. The caller adds the "ObjectData"
// with its class, without which the entry isn't shown, and appends it to the root.
QDUTILSINT_EXPORT XERCES_DOM_node* PAL_create_entry_node(XERCES_DOM_ctx* palette, const char* id, const char* name,
                                                         const char* information_uri, const char* description,
                                                         const char* filter, const char* preview_location,
                                                         const char* preview_type);

// ---- Any node ----
QDUTILSINT_EXPORT XERCES_DOM_node* PAL_ask_subnode(const XERCES_DOM_node* node, const char* name);
QDUTILSINT_EXPORT char* PAL_ask_node_text(const XERCES_DOM_node* node);
QDUTILSINT_EXPORT void PAL_set_node_text(XERCES_DOM_ctx* palette, XERCES_DOM_node* node, const char* text);

// ---- The palette itself ----
// Answers the document.
QDUTILSINT_EXPORT XERCES_DOM_node* PAL_create_empty_palette(XERCES_DOM_ctx* palette, const char* name,
                                                            const char* origin, const char* information_uri,
                                                            const char* application);
QDUTILSINT_EXPORT char* PAL_ask_palette_name(const XERCES_DOM_ctx* palette);
QDUTILSINT_EXPORT char* PAL_ask_palette_application(const XERCES_DOM_ctx* palette);  // "All", or names with "," between
QDUTILSINT_EXPORT char* PAL_ask_palette_bitmap(const XERCES_DOM_ctx* palette);
QDUTILSINT_EXPORT bool PAL_ask_palette_translate(const XERCES_DOM_ctx* palette);  // its entries' names are to be
QDUTILSINT_EXPORT void PAL_set_palette_name(XERCES_DOM_ctx* palette, const char* name);
QDUTILSINT_EXPORT void PAL_set_palette_application(XERCES_DOM_ctx* palette, const char* application);
QDUTILSINT_EXPORT void PAL_set_palette_bitmap(XERCES_DOM_ctx* palette, const char* bitmap);
QDUTILSINT_EXPORT void PAL_set_palette_translate(XERCES_DOM_ctx* palette, bool translate);

// Raises its errors, with the old file as it was. Without a document the file is deleted.
QDUTILSINT_EXPORT void PAL_write_palette_to_file(const XERCES_DOM_ctx* palette, const char* file);
