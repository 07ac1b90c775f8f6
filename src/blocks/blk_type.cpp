// The kinds of a command: a menu of all, and a palette of the last ones. Each follows the other.
#include "src/blocks/blk_choice.h"

namespace {

using E = BLK_Enumeration;

BLK_names last_of(const BLK_texts& texts, int count) {
    BLK_names names;
    for (const std::string& text : std::span(texts).last(count)) names.push_back(text.c_str());
    return names;
}

struct Kinds final : BLK_record<BLK_Type> {
    static constexpr int most_buttons = 6, no_button = -1;
    bool show_shortcut = false;
    int button_count = 3;
    int option = 0, button = 0;
    int first_shortcut = 0, shortcuts = 0;  // of the dialog that shows it
    BLK_block<E> menu{&option}, palette{&button};

    Kinds() {
        menu.set(E::label, {});
        menu.set(E::form, E::option_menu);
        menu.set(E::show_text_with_bitmaps, true);
        palette.set(E::label, {});
        palette.set(E::form, E::tool_palette);
    }

    static BLK_properties<Kinds> properties() {
        return {{Type::show_bitmaps, "Show Bitmaps", "Presentation", {&Kinds::menu, E::show_bitmaps}},
                {Type::show_shortcut, "Show Shortcut", "Presentation", &Kinds::show_shortcut},
                {Type::button_count, "Number of Buttons", "Presentation", &Kinds::button_count},
                {Type::initial_value, "Initial Value", "Enumeration", {&Kinds::menu, E::initial_value}},
                {Type::option_labels, "Option Labels", "Enumeration", {&Kinds::menu, E::option_labels}},
                {Type::option_bitmaps, "Option Bitmaps", "Enumeration", {&Kinds::menu, E::option_bitmaps}},
                {Type::label, {&Kinds::menu, E::label}}};
    }
    void property_set(int) override {
        button_count = std::clamp(button_count, 0, most_buttons);
        press_button();
    }

    MT_items items() override {
        const BLK_texts labels = menu.ask(E::option_labels), bitmaps = menu.ask(E::option_bitmaps);
        const int options = static_cast<int>(labels.size());
        shortcuts = std::min(button_count, options);
        first_shortcut = options - shortcuts;
        const bool has_palette = show_shortcut && shortcuts > 0;
        if (has_palette)
            BLK_set_enumeration_options(palette.component(), shortcuts, last_of(labels, shortcuts).data(),
                                        last_of(bitmaps, shortcuts).data());
        press_button();
        return {{MT_COMPONENT, "Type", menu.component(), MT_on(MT_CHANGED, [this](auto*, auto*) { press_button(); })},
                {MT_COMPONENT, "Shortcut", palette.component(),
                 MT_on(MT_CHANGED, [this](auto*, auto*) { choose_option(); }), BLK_attach_to(MT_TOP_SIDE, 0),
                 BLK_attach(MT_RIGHT_SIDE), BLK_shown(has_palette)}};
    }

    void press_button() {
        const bool has_button = option >= first_shortcut && option < first_shortcut + shortcuts;
        palette.set(E::initial_value, has_button ? option - first_shortcut : no_button);
    }
    void choose_option() {
        const int chosen = first_shortcut + button;
        menu.set(E::initial_value, chosen >= 0 && button < shortcuts ? chosen : -1);
    }
};
const BLK_definition<Kinds> definition;

}  // namespace
