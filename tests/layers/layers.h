// The bracket, and looking at its layers and at the dialog that is up.
#pragma once
#include "layerdesk/category.h"
#include "qdutilsint/layers/bui_layer.h"
#include "scriptrec/layer.h"
#include "tests/window/window.h"
#include "undoledger/undo.h"

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

class Layers : public Bracket {
protected:
    tag_t make_category(const char* name, const std::vector<int>& layers, const char* description = "") const {
        tag_t category = NULL_TAG;
        EXPECT_EQ(OrvaneOpen::Layer::CategoryCollection.CreateCategory(part, name, description, layers, &category), 0);
        return category;
    }
    static std::vector<int> layers_of(const char* category) {
        return LAYER_ask_numbers(base_Layer_AskCategory(category));
    }

    // The at call throws when no dialog is up, so this and item belong in the steps of a script.
    static DLG_cb_data_s& dialog() { return *MT_dialogs_in_reach().at(0); }
    // When no label matches, the index equals the size and at throws, instead of reading past the
    // end. With equal labels the first one counts.
    static const MT_item_s& item(const std::string& label) {
        const auto found = std::ranges::find(dialog().items, label, &MT_item_s::label);
        return dialog().items.at(found - dialog().items.begin());
    }
    // The comparison is made when the script reaches the step, not here. The rows are copied, but
    // the list name is kept as a pointer, so pass a literal.
    static UI_script::Step offers(const char* list, const MT_rows& rows) {
        return [=] { EXPECT_EQ(item(list).rows, rows); };
    }
    // Expects the text in the first item and closes the message.
    static UI_script::Act message(const char* first_line, const char* title = "Error") {
        return {title, {[=] { EXPECT_THAT(dialog().item(0).label, HasSubstr(first_line)); }, "press OK"}};
    }

    const tag_t body = find("Extrude(3) body");
};
