// Dictionaries whose words come from outside.
#include "qdutilsint/autocomplete/dictionary.h"

namespace QDS::GatewayUI::Autocomplete {

namespace {
class UserDictionary : public Dictionary {
public:
    UserDictionary() : UserDictionary(USER_DICTIONARY) {}
    void LoadDictionary() override { SetInvalid(false); }

protected:
    explicit UserDictionary(DictionaryID id) : Dictionary(id) {}
};

class UnitUserDictionary final : public UserDictionary {
public:
    UnitUserDictionary() : UserDictionary(UNIT_USER_DICTIONARY) { SetTokenProcessing(true); }
};

class HQBitmapDictionary final : public Dictionary {  // filled by GatewayUI_loadConfiguredBitmaps
public:
    HQBitmapDictionary() : Dictionary(HQ_BITMAP) {}
    void LoadDictionary() override {
        if (!IsInvalid()) return;
        ClearDictionary();
        SetInvalid(false);
    }
};
}  // namespace

static const DictionaryRegistrant registrants[] = {
    {USER_DICTIONARY, []() -> Dictionary* { return new UserDictionary; }},
    {UNIT_USER_DICTIONARY, []() -> Dictionary* { return new UnitUserDictionary; }},
    {HQ_BITMAP, []() -> Dictionary* { return new HQBitmapDictionary; }},
};

}  // namespace QDS::GatewayUI::Autocomplete
