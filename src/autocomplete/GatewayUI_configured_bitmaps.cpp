#include "qdutilsint/autocomplete/GatewayUI_configured_bitmaps.h"

#include <algorithm>

#include "corebase/cfi.h"
#include "corebase/error.h"
#include "corebase/xml.h"
#include "widgetry/dialogs/bitmap.h"
#include "widgetry/dialogs/message.h"

using QDS::GatewayUI::Autocomplete::Dictionary;

static const char source[] = "GatewayUI_configured_bitmaps";

static std::vector<XERCES_DOM_node*> elements_below(const XERCES_DOM_node* parent) {
    std::vector<XERCES_DOM_node*> elements;
    for (auto* node = pvtbl_qdxml::ask_first_child(parent); node; node = pvtbl_qdxml::ask_next_sibling(node))
        if (pvtbl_qdxml::ask_type(node) == pvtbl_qdxml::element) elements.push_back(node);
    return elements;
}

// A wrong name is reported, and its contents are read all the same.
static void check_name(const XERCES_DOM_node* node, const char* name) {
    const std::string text = std::string("nodeName != 0 && STR_compare_i(\"") + name + "\", nodeName) == 0";
    ERROR_check(STR_compare_i(name, pvtbl_qdxml::ask_name(node)) == 0, source, text.c_str());
}

static bool is_available(const std::string& bitmap) {
    constexpr int sizes[] = {16, 24, 32, 48};
    return std::ranges::any_of(sizes, [&](int size) { return MT_check_bitmap_availability(bitmap, size); });
}

static void tell_of_missing(const std::vector<std::string>& bitmaps) {
    if (bitmaps.empty()) return;
    const bool one = bitmaps.size() == 1;
    std::string text = one ? "This bitmap" : "These bitmaps";
    text +=
        " defined in the bitmap configuration file cannot be found using any of the 4 sizes (16x16, 24x24, 32x32, "
        "48x48):\n";
    for (const std::string& bitmap : bitmaps) text += bitmap + "\n";
    text += one ? "This bitmap" : "These bitmaps";
    MT_user_controlled_message("Bitmap Configuration", "Bitmap Configuration",
                               text + " will not be shown in the Bitmap dialog.\n");
}

void GatewayUI_loadConfiguredBitmaps(const QDS::UString& path, QDS::Gateway::ConfigurationBitmap* configured,
                                     void* dictionary) {
    if (!configured) return;
    if (CFI_ask_file_exist(path.to_locale()))
        return ERROR_lprintf("Bitmap configure file is not found: %s\n", path.c_str());
    constexpr int unreadable_configuration = 4000016;
    XERCES_DOM_ctx document;
    if (pvtbl_qdxml::parse_file(&document, path.to_locale()))
        ERROR_raise(unreadable_configuration, source, __LINE__, "XML parser error: " + document.error);

    std::vector<std::string> missing;
    const XERCES_DOM_node* root = pvtbl_qdxml::ask_root(&document);
    check_name(root, "BitmapList");
    for (const XERCES_DOM_node* category : elements_below(root)) {
        check_name(category, "Category");
        for (const XERCES_DOM_node* bitmap : elements_below(category)) {
            check_name(bitmap, "Bitmap");
            const XERCES_DOM_node* text = pvtbl_qdxml::ask_first_child(bitmap);
            const std::string name =
                pvtbl_qdxml::ask_type(text) == pvtbl_qdxml::text ? pvtbl_qdxml::ask_value(text) : "";
            if (name.empty()) continue;
            if (!is_available(name))
                missing.push_back(name);
            else if (configured->AddBitmapCategory(pvtbl_qdxml::ask_attribute(category, "name"), name) && dictionary)
                static_cast<Dictionary*>(dictionary)->AddString(name);
        }
    }
    tell_of_missing(missing);
}
