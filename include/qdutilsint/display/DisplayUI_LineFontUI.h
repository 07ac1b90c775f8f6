// Menus of line fonts: their rows, and which row stands for which font.
#pragma once
#include "corebase/om.h"
#include "modelaid/line_fonts.h"
#include "qdutilsint/export.h"
#include "widgetry/dialogs/mt_options.h"

namespace QDS::DisplayUI {

struct LineFontUICreationOptions_t {
    bool use_original_label = false;  // the default entry reads "Original"
    unsigned font_options = 0;        // a mask of Part::LineFontOption_t
    const OM::Object* object = nullptr;
    int style = 0;  // handed to the dialog item
    // The order of the special entries: 0, 1 and 2, each once. Where "No Change" or the default entry is left out of
    // another order than this one, it has to come last.
    int no_change_index = 0, origin_index = 1, invisible_index = 2;
};

class QDUTILSINT_EXPORT ILineFontUI {
public:
    enum Kind { inherit_entry, no_change_entry, default_entry, invisible_entry, font_entry };

    virtual ~ILineFontUI() = default;
    virtual void GetOptions(MT_options_s& options) const = 0;
    virtual int GetValue(int index, int* font) const = 0;  // answers the Kind of the entry
    virtual int GetNumItems() const = 0;
    virtual const OM::Object* GetObject() const = 0;
    virtual int GetStyle() const = 0;
    virtual bool IsValueAvailable(int font) const = 0;
    virtual int GetItemIndex(int font) const = 0;
    virtual void SetStyle(int style) = 0;
    virtual void ResetOptions(unsigned mask) = 0;  // builds the rows anew
    virtual unsigned GetFontOptions() const = 0;
    virtual void SetFontOptions(unsigned mask) = 0;  // leaves the rows as they are

    // Makes items[index] this menu, bound to the number of its row. `options` gets its rows too.
    void AddUI(int index, MT_item_s* items, int* value, const char* title, int attachment, MT_options_s& options) const;
    void AddLabel(int index, MT_item_s* items, const char* text) const;
    // Builds the rows anew and answers their number. The arrays are the menu's, and last until it is asked again.
    int GetFontOptionLabelsAndBmps(char**& labels, char**& bitmaps);
    int GetLineFont(int index) const;

    static const char* GetIcon() { return "normal_line_width"; }
    static const char* GetTitle() { return Part::LineFontApi::GetFontTitle(); }
    static const char* GetSimpleTitle() { return Part::LineFontApi::GetFontSimpleTitle(); }

private:
    MT_options_s m_lent;
    std::vector<char*> m_lent_labels, m_lent_bitmaps;
};

// The caller deletes what these make. With a translator, which may be null, fonts are in its numbers.
class QDUTILSINT_EXPORT LineFontUIFactory {
public:
    LineFontUIFactory() = delete;
    static ILineFontUI* GetUI(const LineFontUICreationOptions_t& options, Part::ILineFontTranslator* translator,
                              bool owns_translator);
    static ILineFontUI* GetInheritUI(const LineFontUICreationOptions_t& options, Part::ILineFontTranslator* translator,
                                     bool owns_translator);  // begins with "Inherit"
};

}  // namespace QDS::DisplayUI
