#include "qdutilsint/display/DisplayUI_LineFontUI.h"

#include <algorithm>
#include <memory>

#include "corebase/error.h"
#include "corebase/localize.h"
#include "src/display/line_menus.h"

namespace QDS::DisplayUI {

using namespace Part;

static constexpr char source[] = "DisplayUI_LineFontUI";

void ILineFontUI::AddUI(int index, MT_item_s* items, int* value, const char* title, int attachment,
                        MT_options_s& options) const {
    items[index] = make_line_menu(*this, value, title, attachment, options);
}
void ILineFontUI::AddLabel(int index, MT_item_s* items, const char* text) const {
    items[index] = {MT_LABEL, text ? text : ""};
}

static char** lend(MT_rows& texts, std::vector<char*>& pointers) {
    pointers.clear();
    for (std::string& text : texts) pointers.push_back(text.data());
    return pointers.data();
}
int ILineFontUI::GetFontOptionLabelsAndBmps(char**& labels, char**& bitmaps) {
    ResetOptions(GetFontOptions());
    GetOptions(m_lent);
    labels = lend(m_lent.labels, m_lent_labels);
    bitmaps = lend(m_lent.bitmaps, m_lent_bitmaps);
    return GetNumItems();
}

int ILineFontUI::GetLineFont(int index) const {
    int font = 0;
    GetValue(index, &font);
    return font;
}

namespace {

constexpr System::L10N::Localizer localize{source, "Line Font UI"};

class LineFontUI : public ILineFontUI {
public:
    LineFontUI(const LineFontUICreationOptions_t& options, ILineFontTranslator* translator, bool owns)
        : m_options(options), m_translator(translator), m_owned(owns ? translator : nullptr) {}

    void GetOptions(MT_options_s& options) const override {
        options = {};
        for (const Entry& entry : m_entries) {
            options.labels.push_back(entry.label);
            options.bitmaps.push_back(entry.bitmap);
        }
    }
    int GetValue(int index, int* font) const override {
        ERROR_check(index >= 0 && index < GetNumItems(), source, "index < num_items");
        if (m_entries.empty()) return no_change_entry;
        const Entry& entry = m_entries[std::clamp(index, 0, GetNumItems() - 1)];
        *font = entry.font;
        if (m_translator && entry.kind != inherit_entry)
            ERROR_check(m_translator->TranslateToNativeFont(entry.font, font), source, "translated");
        return entry.kind;
    }
    int GetNumItems() const override { return static_cast<int>(m_entries.size()); }
    const OM::Object* GetObject() const override { return m_options.object; }
    int GetStyle() const override { return m_options.style; }
    bool IsValueAvailable(int font) const override { return RM_is_font(to_part(font)) || find(font) >= 0; }
    int GetItemIndex(int font) const override { return std::max(find(font), 0); }
    void SetStyle(int style) override { m_options.style = style; }
    void ResetOptions(unsigned mask) override {
        m_entries.clear();
        BuildOptions(mask);
    }
    unsigned GetFontOptions() const override { return m_options.font_options; }
    void SetFontOptions(unsigned mask) override { m_options.font_options = mask; }

protected:
    virtual void BuildOptions(unsigned mask) {
        ERROR_check(!GetAvailableFontOptions(mask).empty(), source, "!options.empty()");
        check_order(mask);
        add_special_entries(mask);
        add_fonts(mask);
    }
    int to_part(int font) const {
        return m_translator && font != RM_font_inherit ? m_translator->TranslateToPartObjectFont(font) : font;
    }
    int find(int font) const {
        const auto found = std::ranges::find(m_entries, to_part(font), &Entry::font);
        return found == m_entries.end() ? -1 : static_cast<int>(found - m_entries.begin());
    }

    struct Entry {
        Kind kind;
        int font;  // as the part knows it
        std::string label, bitmap{};
    };
    std::vector<Entry> m_entries;  // by row

private:
    static constexpr int last_place = 2;

    void check_order(unsigned mask) const {
        const int no_change = m_options.no_change_index, origin = m_options.origin_index;
        const int invisible = m_options.invisible_index;
        if (no_change == origin || no_change == invisible || origin == invisible)
            ERROR_internal(source, __LINE__, "The index must not be equaled");
        if (std::min({no_change, origin, invisible}) < 0 || std::max({no_change, origin, invisible}) > last_place)
            ERROR_internal(source, __LINE__, "The index must be between 0 and 2.");
        if (no_change < origin && origin < invisible) return;
        const bool has_no_change = mask & LineFontOption_no_change, has_default = mask & LineFontOption_default;
        if (has_no_change && !has_default && (mask & LineFontOption_invisible) && origin != last_place)
            ERROR_internal(source, __LINE__, "The m_originIndex shall be set to 2.");
        if (!has_no_change && has_default && no_change != last_place)
            ERROR_internal(source, __LINE__, "The m_noChangeIndex shall be set to 2.");
    }
    void add_special_entries(unsigned mask) {
        for (int place = 0; place <= last_place; ++place) {
            if (place == m_options.no_change_index && (mask & LineFontOption_no_change))
                m_entries.push_back({no_change_entry, RM_font_no_change, localize("LineFontNoChange", "No Change")});
            if (place == m_options.origin_index && (mask & LineFontOption_default))
                m_entries.push_back({default_entry, RM_font_default,
                                     m_options.use_original_label ? localize("LineFontOriginal", "Original")
                                                                  : localize("LineFontDefault", "Default")});
            if (place == m_options.invisible_index && (mask & LineFontOption_invisible))
                m_entries.push_back({invisible_entry, RM_font_invisible, localize("LineFontInvisible", "Invisible")});
        }
    }
    void add_fonts(unsigned mask) {
        const MT_options_s menu = FONTUI_ask_menu();
        const std::vector<LineFontOption_t> options = GetRealLineFontOptions();
        for (int font = 0, place = 0; place < std::ssize(options); ++place) {
            do ++font;
            while (!RM_is_font(font));
            if (IsFontOptionAvailable(mask, options[place]))
                m_entries.push_back({font_entry, font, menu.labels[place], menu.bitmaps[place]});
        }
    }

    LineFontUICreationOptions_t m_options;
    const ILineFontTranslator* const m_translator;
    const std::unique_ptr<ILineFontTranslator> m_owned;
};

class InheritLineFontUI final : public LineFontUI {
public:
    using LineFontUI::LineFontUI;
    int GetItemIndex(int font) const override {
        if (to_part(font) != RM_font_default && to_part(font) != RM_font_invisible)
            return LineFontUI::GetItemIndex(font);
        const int index = find(font);
        ERROR_check(index >= 0, source, "index >= 0");
        return index;
    }

private:
    void BuildOptions(unsigned mask) override {
        m_entries.push_back({inherit_entry, RM_font_inherit, localize("LineFontInherit", "Inherit")});
        LineFontUI::BuildOptions(mask);
    }
};

ILineFontUI* filled(std::unique_ptr<ILineFontUI> menu) {
    menu->ResetOptions(menu->GetFontOptions());
    return menu.release();
}

}  // namespace

ILineFontUI* LineFontUIFactory::GetUI(const LineFontUICreationOptions_t& options, ILineFontTranslator* translator,
                                      bool owns_translator) {
    return filled(std::make_unique<LineFontUI>(options, translator, owns_translator));
}
ILineFontUI* LineFontUIFactory::GetInheritUI(const LineFontUICreationOptions_t& options,
                                             ILineFontTranslator* translator, bool owns_translator) {
    return filled(std::make_unique<InheritLineFontUI>(options, translator, owns_translator));
}

}  // namespace QDS::DisplayUI
