// Menus of line widths: their rows, and which row stands for which width.
#pragma once
#include "modelaid/line_widths.h"
#include "qdutilsint/export.h"
#include "widgetry/dialogs/mt_options.h"

namespace QDS::DisplayUI {

enum LineWidthUIType_t : int { LineWidthUI_legacy = 0, LineWidthUI_nine = 1 };  // any other is legacy too

struct LineWidthUICreationOptions_t {
    bool use_original_label = false;  // the default entry reads "Original"
    bool include_no_change = false, include_default = false;
    LineWidthUIType_t type = LineWidthUI_legacy;
    const OM::Object* object = nullptr;  // whose table maps between the three widths and the nine
    int units = 2;                       // carried along; no menu reads it
};

class QDUTILSINT_EXPORT ILineWidthUI {
public:
    enum Kind { no_change_entry, default_entry, width_entry };
    enum Style { wide_style, compact_style };  // wide bitmaps with explaining labels, or small ones beside the names

    virtual ~ILineWidthUI() = default;
    virtual void GetOptions(MT_options_s& options) const = 0;
    virtual int GetValue(int index, int* value) const = 0;  // answers the Kind of the entry
    virtual int GetNumItems() const = 0;
    virtual const OM::Object* GetObject() const = 0;
    virtual int GetStyle() const = 0;
    virtual bool IsValueAvailable(int value) const = 0;
    virtual int GetItemIndex(int value) const = 0;  // -1 for a special entry that the menu doesn't have
    virtual void SetStyle(int style) = 0;

    // Makes items[index] this menu, bound to the number of its row. `options` gets its rows too.
    void AddUI(int index, MT_item_s* items, int* value, const char* title, int attachment, MT_options_s& options) const;
    void AddLabel(int index, MT_item_s* items, const char* text) const;
};

// The caller deletes what these make.
class QDUTILSINT_EXPORT LineWidthUIFactory {
public:
    LineWidthUIFactory() = delete;
    // With a translator, which may be null, values are in its numbers instead of the part's.
    static ILineWidthUI* GetUI(const LineWidthUICreationOptions_t& options, Part::ILineWidthTranslator* translator,
                               bool owns_translator);
    // With an entry "No Change".
    static ILineWidthUI* GetEditObjWidthUI(LineWidthUIType_t type, const OM::Object* object);
    // With "No Change" and "Default".
    static ILineWidthUI* GetEditObjPrefWidthUI(LineWidthUIType_t type, const OM::Object* object);
    // With "Original".
    static ILineWidthUI* GetEditVDEWidthUI(LineWidthUIType_t type, const OM::Object* object);
    static ILineWidthUI* GetEdgeWidthUI(LineWidthUIType_t type, const OM::Object* object, int units);
    static ILineWidthUI* GetViewWidthUI(LineWidthUIType_t type, tag_t object, bool include_default, int units);
};

}  // namespace QDS::DisplayUI

namespace QDS::AnnotUI {

// For the lines and the letters of annotations. Without options: the three legacy widths alone. The caller deletes
// them.
class QDUTILSINT_EXPORT LineWidthUIFactory {
public:
    LineWidthUIFactory() = delete;
    static DisplayUI::ILineWidthUI* GetUI(const DisplayUI::LineWidthUICreationOptions_t& options);
    static DisplayUI::ILineWidthUI* GetUI();
    static DisplayUI::ILineWidthUI* GetTextUI(const DisplayUI::LineWidthUICreationOptions_t& options);
    static DisplayUI::ILineWidthUI* GetTextUI();
};

}  // namespace QDS::AnnotUI
