// Categories: named sets of layers, kept with their part. "ALL" has every layer; it is no object, so nobody can change
// it. Names are looked up in the displayed part.
#pragma once
#include <string>
#include <vector>

#include "layerdesk/layer.h"
#include "modelstore/part.h"

inline constexpr char LAYER_all[] = "ALL";

class LAYER_category final : public PART_member {
public:
    std::string GetUserObjectName() const override { return m_name; }
    const std::string& GetDescription() const { return m_description; }
    LAYER_set GetLayers() const;

    // These answer 0, or an error code with nothing changed.
    [[nodiscard]] static int Create(tag_t part, const std::string& name, const std::vector<int>& layers, tag_t* made);
    [[nodiscard]] int SetName(const std::string& name);
    [[nodiscard]] int SetLayers(const std::vector<int>& layers);
    void SetDescription(const std::string& description) { m_description = description; }

private:
    void loaded() override;

    QDS::OM::String m_name{1, "name"}, m_description{2, "description"};
    QDS::OM::Array<int> m_layers{3, "layers"};
};

// It begins with a letter, and goes on with letters, digits, blanks and "_-.#", up to 128 of them.
bool base_Layer_IsCategoryNameValid(const std::string& name);
std::vector<std::string> base_Layer_CreateCategoryList();  // "ALL", then the others by name
tag_t base_Layer_AskCategoryId(const std::string& name);
LAYER_set base_Layer_AskCategory(const std::string& name, std::string* description = nullptr);  // empty if unknown

// ---- What the user types for layers: "7", "10-12", "DATUMS" ----
enum LAYER_entry_e {
    BAD_LAYER_ENTERED = 0,
    SINGLE_LAYER_ENTERED = 1,
    LAYER_RANGE_ENTERED = 2,
    CATEGORY_ENTERED = 3,
    BAD_CATEGORY_ENTERED = 4
};
struct LAYER_entry_s {
    LAYER_entry_e kind;
    LAYER_set layers{};  // that it stands for
};
LAYER_entry_s base_Layer_EvaluateString(const std::string& text);
std::string LAYER_write(const LAYER_set& layers);  // "1, 5-9"
