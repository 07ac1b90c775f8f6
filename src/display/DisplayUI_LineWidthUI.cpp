#include "qdutilsint/display/DisplayUI_LineWidthUI.h"

#include <algorithm>
#include <memory>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "src/display/line_menus.h"

namespace QDS::DisplayUI {

using namespace Part::LineWidthTable;

static constexpr char source[] = "DisplayUI_LineWidthUI";

void ILineWidthUI::AddUI(int index, MT_item_s* items, int* value, const char* title, int attachment,
                         MT_options_s& options) const {
    items[index] = make_line_menu(*this, value, title, attachment, options);
}
void ILineWidthUI::AddLabel(int index, MT_item_s* items, const char* text) const {
    items[index] = {MT_LABEL, text ? text : ""};
}

namespace {

// The special entries, then the widths of one scheme.
class AbstractLineWidthUI : public ILineWidthUI {
public:
    AbstractLineWidthUI(const LineWidthUICreationOptions_t& options, Part::ILineWidthTranslator* translator, bool owns,
                        const std::vector<int>& widths)
        : m_options(options),
          m_translator(translator),
          m_owned(owns ? translator : nullptr),
          m_style(options.type == LineWidthUI_nine ? compact_style : wide_style) {
        if (options.include_no_change) m_values.push_back(RM_width_no_change);
        if (options.include_default) m_values.push_back(RM_width_default);
        m_values.insert(m_values.end(), widths.begin(), widths.end());
    }

    void GetOptions(MT_options_s& options) const override {
        options = {};
        for (const int value : m_values) {
            const bool special = !RM_is_width(value);
            options.labels.push_back(special ? special_label(value) : label(value));
            options.bitmaps.push_back(!special ? bitmap(value) : is_compact() ? blank_bitmap() : "");
        }
    }
    int GetValue(int index, int* value) const override {
        ERROR_check(index >= 0 && index < GetNumItems(), source, "index < m_numItems");
        const int width = *value = m_values[std::clamp(index, 0, GetNumItems() - 1)];
        int option = 0;
        if (m_translator)
            ERROR_check(m_translator->TranslateToNativeWidth(width, value, &option), source, "translated");
        return width == RM_width_no_change ? no_change_entry : width == RM_width_default ? default_entry : width_entry;
    }
    int GetNumItems() const override { return static_cast<int>(m_values.size()); }
    const OM::Object* GetObject() const override { return m_options.object; }
    int GetStyle() const override { return m_style; }
    bool IsValueAvailable(int value) const override {
        const int width = to_part(value);
        return RM_is_width(width) || find(width) >= 0;
    }
    int GetItemIndex(int value) const override {
        const int width = to_part(value);
        return find(width == RM_width_no_change || width == RM_width_default ? width : nearest(width));
    }
    void SetStyle(int style) override { m_style = style; }

protected:
    bool is_compact() const { return m_style != wide_style; }

private:
    virtual std::string label(int width) const = 0;
    virtual std::string bitmap(int width) const = 0;
    virtual const char* blank_bitmap() const = 0;
    virtual int nearest(int width) const = 0;  // of this scheme, to one of either

    const char* special_label(int value) const {
        if (value == RM_width_no_change) return "##14No Change";
        return m_options.use_original_label ? "##52Original" : "Default";
    }
    int to_part(int value) const { return m_translator ? m_translator->TranslateToPartObjectWidth(value) : value; }
    int find(int width) const {
        const auto found = std::ranges::find(m_values, width);
        return found == m_values.end() ? -1 : static_cast<int>(found - m_values.begin());
    }

    const LineWidthUICreationOptions_t m_options;
    const Part::ILineWidthTranslator* const m_translator;
    const std::unique_ptr<Part::ILineWidthTranslator> m_owned;
    int m_style;
    std::vector<int> m_values;  // by row, as the part knows them
};

class LineWidthUI final : public AbstractLineWidthUI {
public:
    LineWidthUI(const LineWidthUICreationOptions_t& options, Part::ILineWidthTranslator* translator, bool owns)
        : AbstractLineWidthUI(options, translator, owns, widths()) {}

private:
    static std::vector<int> widths() {
        std::vector<int> all;
        for (int width = RM_thinnest; width <= RM_thickest; ++width) all.push_back(width);
        return all;
    }
    std::string label(int width) const override {
        const std::string name = GetLineWidthName(width);
        if (is_compact()) return name;
        std::string text =
            System::L10N::Localize(source, "LineWidthUI", "Maps to %s", " Line width tooltip.").to_locale();
        const std::size_t place = text.find("%s");
        return place == text.npos ? text : text.replace(place, 2, name);
    }
    std::string bitmap(int width) const override {
        return "line_width" + std::to_string(width - RM_thinnest + 1) + (is_compact() ? "_small" : "");
    }
    const char* blank_bitmap() const override { return "blank_40"; }
    int nearest(int width) const override {
        const int newWidth = MapLegacyToNewLineWidth(GetObject(), width);
        ERROR_check(newWidth >= RM_thinnest, source, "newWidth >= (RM_width_1)");
        return std::clamp<int>(newWidth, RM_thinnest, RM_thickest);
    }
};

class LegacyLineWidthUI final : public AbstractLineWidthUI {
public:
    LegacyLineWidthUI(const LineWidthUICreationOptions_t& options, Part::ILineWidthTranslator* translator, bool owns)
        : AbstractLineWidthUI(options, translator, owns, {RM_legacy_thin, RM_legacy_normal, RM_legacy_thick}) {}

private:
    static constexpr struct {
        const char *label, *wide, *compact;
    } rows[] = {{"Normal Width", "line_solid_font", "normal_line_width"},  // by width
                {"Thick Width", "line_thick", "thick_line_width"},
                {"Thin Width", "line_thin", "thin_line_width"}};

    std::string label(int width) const override { return rows[width].label; }
    std::string bitmap(int width) const override { return is_compact() ? rows[width].compact : rows[width].wide; }
    const char* blank_bitmap() const override { return "blank"; }
    int nearest(int width) const override {
        const int legacy = MapNewToLegacyLineWidth(GetObject(), width);
        return RM_is_legacy_width(legacy) ? legacy : RM_legacy_thick;
    }
};

}  // namespace

ILineWidthUI* LineWidthUIFactory::GetUI(const LineWidthUICreationOptions_t& options,
                                        Part::ILineWidthTranslator* translator, bool owns_translator) {
    if (options.type == LineWidthUI_nine) return new LineWidthUI(options, translator, owns_translator);
    return new LegacyLineWidthUI(options, translator, owns_translator);
}
ILineWidthUI* LineWidthUIFactory::GetEditObjWidthUI(LineWidthUIType_t type, const OM::Object* object) {
    return GetUI({.include_no_change = true, .type = type, .object = object}, nullptr, false);
}
ILineWidthUI* LineWidthUIFactory::GetEditObjPrefWidthUI(LineWidthUIType_t type, const OM::Object* object) {
    return GetUI({.include_no_change = true, .include_default = true, .type = type, .object = object}, nullptr, false);
}
ILineWidthUI* LineWidthUIFactory::GetEditVDEWidthUI(LineWidthUIType_t type, const OM::Object* object) {
    return GetUI({.use_original_label = true, .include_default = true, .type = type, .object = object},
                 new Part::VdeLineWidthTranslator, true);
}

}  // namespace QDS::DisplayUI
