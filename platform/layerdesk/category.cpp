/*
 * Keeps named sets of layers as objects of a part, and turns what a user types into layers and
 * back. Creating and changing a category check names and layers first, so a refused call changes
 * nothing. The functions by name work on the context's root part. The name LAYER_all stands for
 * all layers without a category object behind it, so it is reserved, and handled apart in lists
 * and lookups.
 */
#include "layerdesk/category.h"

#include <algorithm>
#include <cctype>

#include "corebase/numbers.h"
#include "corebase/text.h"
#include "corebase/trim.h"

static const QDS::OM::Class<LAYER_category, PART_member> category_class{"QDS::LAYER_category", "QDS::LAYER", 1};

static std::vector<LAYER_category*> ask_categories(tag_t part) {
    const auto* owner = TAG_ask<PART_part>(part);
    // No part gives an empty list, so lookups without a root part find nothing.
    return owner ? OM_ask_referrers<LAYER_category>(owner, "part") : std::vector<LAYER_category*>();
}
static LAYER_category* find_category(tag_t part, const std::string& name) {
    for (LAYER_category* category : ask_categories(part))
        if (category->GetUserObjectName() == name) return category;
    return nullptr;
}

// ---- One category ----
static int check_new_name(tag_t part, const std::string& name) {
    if (!base_Layer_IsCategoryNameValid(name)) return LAYER_invalid_category_name;
    return name == LAYER_all || find_category(part, name) ? LAYER_category_exists : 0;
}
static bool are_layers(const std::vector<int>& layers) { return std::ranges::all_of(layers, base_Layer_IsUserLayer); }

int LAYER_category::Create(tag_t part, const std::string& name, const std::vector<int>& layers, tag_t* made) {
    // All checks come before the object is made, so an error leaves no half-made category behind.
    if (!TAG_ask<PART_part>(part)) return LAYER_wrong_object;
    if (const int error = check_new_name(part, name)) return error;
    if (!are_layers(layers)) return LAYER_invalid_layer;
    auto* category = OM_create_object<LAYER_category>();
    category->SetPart(TAG_ask<PART_part>(part));
    category->m_name = name;
    category->m_layers = layers;
    *made = category->tag();
    return 0;
}

int LAYER_category::SetName(const std::string& name) {
    // Without this, the category would find itself under the name and report that it exists.
    if (name == GetUserObjectName()) return 0;
    const int error = check_new_name(GetPart()->tag(), name);
    if (!error) m_name = name;
    return error;
}

int LAYER_category::SetLayers(const std::vector<int>& layers) {
    if (!are_layers(layers)) return LAYER_invalid_layer;
    m_layers = layers;
    return 0;
}

LAYER_set LAYER_category::GetLayers() const {
    LAYER_set layers;
    // Layers count from 1 and bits from 0: layer 1 is bit 0.
    for (const int layer : m_layers.get()) layers.set(layer - 1);
    return layers;
}

void LAYER_category::loaded() {
    // GetLayers uses these numbers as bit positions unchecked, so a stored category has to pass
    // the same test as a new one.
    if (!are_layers(m_layers.get())) QDS::OM::Archive::refuse("a category has unsound layers");
}

// ---- By name ----
bool base_Layer_IsCategoryNameValid(const std::string& name) {
    constexpr std::size_t longest = 128;
    constexpr unsigned char last_ascii = 127;
    // Any byte above ASCII passes as a letter, so names in other scripts are possible. The
    // unsigned type matters: std::isalpha may not be given a negative value.
    const auto is_letter = [](unsigned char c) { return c > last_ascii || std::isalpha(c); };
    const auto may_follow = [&](unsigned char c) {
        return is_letter(c) || std::isdigit(c) || std::string_view(" _-.#").find(c) != std::string_view::npos;
    };
    // The test for empty must stay first, as front() and back() need a character. Length is
    // measured on the UString and not in bytes.
    return !name.empty() && is_letter(name.front()) && name.back() != ' ' && std::ranges::all_of(name, may_follow) &&
           QDS::UString(name).size() <= longest;
}

std::vector<std::string> base_Layer_CreateCategoryList() {
    std::vector<std::string> names{LAYER_all};
    for (const LAYER_category* category : ask_categories(CONTEXT_ask_root_part()))
        names.push_back(category->GetUserObjectName());
    // Starts after the first entry, so that LAYER_all stays on top.
    std::sort(names.begin() + 1, names.end(), QDS::UStringAlphanumericCollation());
    return names;
}

tag_t base_Layer_AskCategoryId(const std::string& name) {
    return OM_ask_object_tag(find_category(CONTEXT_ask_root_part(), name));
}

LAYER_set base_Layer_AskCategory(const std::string& name, std::string* description) {
    const LAYER_category* category = find_category(CONTEXT_ask_root_part(), name);
    if (description) *description = category ? category->GetDescription() : "";
    if (category) return category->GetLayers();
    // Reached only without a category: LAYER_all gives every layer, an unknown name none.
    return name == LAYER_all ? ~LAYER_set() : LAYER_set();
}

// ---- What the user types ----
std::string LAYER_write(const LAYER_set& layers) {
    std::string text;
    for (int i = 0; i < LAYER_count; ++i) {
        if (!layers[i]) continue;
        // A run of neighbours becomes one range: layers 1, 2, 3 and 7 give "1-3, 7". The inner
        // loop moves i to the end of the run, and the outer one goes on behind it.
        const int first = i;
        while (i + 1 < LAYER_count && layers[i + 1]) ++i;
        text += (text.empty() ? "" : ", ") + std::to_string(first + 1) + (i > first ? "-" + std::to_string(i + 1) : "");
    }
    return text;
}

static int read_layer(const std::string& typed) {  // 0 for what is none
    // Text that isn't a number ends as 0, the same as a number that is no user layer.
    const int layer = STR_read_number<int>(STR_trim(typed)).value_or(0);
    return base_Layer_IsUserLayer(layer) ? layer : 0;
}

LAYER_entry_s base_Layer_EvaluateString(const std::string& typed) {
    const std::string text(STR_trim(typed));
    // A category name has to begin with a letter, so a digit or sign in front can only mean
    // layers. Empty text is treated as a layer too.
    if (!text.empty() && text.find_first_of("0123456789+-") != 0) {
        // Checked here because the lookup gives an empty set for an unknown name, just as for a
        // category without layers.
        if (text != LAYER_all && !base_Layer_AskCategoryId(text)) return {BAD_CATEGORY_ENTERED};
        return {CATEGORY_ENTERED, base_Layer_AskCategory(text)};
    }
    // "5-12" splits into 5 and 12. With "-5" the part before the dash is empty, so it is refused
    // and not read as a negative number.
    const std::size_t dash = text.find('-');
    const int first = read_layer(text.substr(0, dash));
    const int last = dash == std::string::npos ? first : read_layer(text.substr(dash + 1));
    // An unreadable end is 0 and so below first, which catches it together with reversed ranges
    // such as "9-4".
    if (!first || last < first) return {BAD_LAYER_ENTERED};
    // "7-7" counts as a single layer.
    LAYER_entry_s entry{first == last ? SINGLE_LAYER_ENTERED : LAYER_RANGE_ENTERED};
    for (int layer = first; layer <= last; ++layer) entry.layers.set(layer - 1);
    return entry;
}
