// The width menus of edges, views and annotations: the ordinary ones, in other numbers or with other bitmaps.
#include <memory>

#include "modelstore/context.h"
#include "qdutilsint/display/DisplayUI_LineWidthUI.h"

using namespace QDS;
using namespace QDS::DisplayUI;
using namespace QDS::Part::LineWidthTable;

namespace {

class ViewLineWidthTranslator final : public Part::ILineWidthTranslator {
    bool TranslateToNativeWidth(int width, int* native, int* option) const override {
        *native = width == RM_width_default ? default_view_width : MapPartWidthToViewWidth(width);
        *option = width == RM_width_default ? Part::LineWidthOption_default : Part::LineWidthOption_width;
        return true;
    }
    int TranslateToPartObjectWidth(int native) const override {
        return native == default_view_width ? RM_width_default : MapViewWidthToPartWidth(native);
    }
};

class AnnTextWidthUI final : public ILineWidthUI {
public:
    explicit AnnTextWidthUI(const LineWidthUICreationOptions_t& options)
        : m_inner(AnnotUI::LineWidthUIFactory::GetUI(options)),
          m_special_rows(options.include_no_change + options.include_default) {}

    void GetOptions(MT_options_s& options) const override {
        m_inner->GetOptions(options);
        constexpr const char* letters[] = {"dui_letter_thin", "dui_letter_normal", "dui_letter_thick"};
        const std::size_t widths = options.bitmaps.size() - m_special_rows;
        for (std::size_t i = 0; i < widths; ++i)
            options.bitmaps[m_special_rows + i] = letters[i * std::size(letters) / widths];
    }
    int GetValue(int index, int* value) const override { return m_inner->GetValue(index, value); }
    int GetNumItems() const override { return m_inner->GetNumItems(); }
    const OM::Object* GetObject() const override { return m_inner->GetObject(); }
    int GetStyle() const override { return m_inner->GetStyle(); }
    bool IsValueAvailable(int value) const override { return m_inner->IsValueAvailable(value); }
    int GetItemIndex(int value) const override { return m_inner->GetItemIndex(value); }
    void SetStyle(int style) override { m_inner->SetStyle(style); }

private:
    const std::unique_ptr<ILineWidthUI> m_inner;
    const std::size_t m_special_rows;
};

}  // namespace

ILineWidthUI* DisplayUI::LineWidthUIFactory::GetEdgeWidthUI(LineWidthUIType_t type, const OM::Object* object,
                                                            int units) {
    return GetUI({.type = type, .object = object, .units = units}, new Part::EdgeLineWidthTranslator, true);
}
ILineWidthUI* DisplayUI::LineWidthUIFactory::GetViewWidthUI(LineWidthUIType_t type, tag_t object, bool include_default,
                                                            int units) {
    return GetUI({.use_original_label = true,
                  .include_default = include_default,
                  .type = type,
                  .object = TAG_ask_pointer_of_tag(object),
                  .units = units},
                 new ViewLineWidthTranslator, true);
}

ILineWidthUI* AnnotUI::LineWidthUIFactory::GetUI(const LineWidthUICreationOptions_t& options) {
    return DisplayUI::LineWidthUIFactory::GetUI(options, new Annot::AnnotLineWidthTranslator, true);
}
ILineWidthUI* AnnotUI::LineWidthUIFactory::GetUI() { return GetUI({}); }
ILineWidthUI* AnnotUI::LineWidthUIFactory::GetTextUI(const LineWidthUICreationOptions_t& options) {
    return new AnnTextWidthUI(options);
}
ILineWidthUI* AnnotUI::LineWidthUIFactory::GetTextUI() {
    return GetTextUI({.object = TAG_ask_pointer_of_tag(CONTEXT_ask_root_part())});
}
