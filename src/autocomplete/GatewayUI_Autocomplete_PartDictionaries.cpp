// The words that a part gives: its expressions, functions and units.
#include <algorithm>

#include "completion_tree.h"
#include "corebase/callback_registration.h"
#include "corebase/env.h"
#include "modelstore/exp_edit.h"
#include "modelstore/unit_table.h"
#include "modelstore/update.h"
#include "prefstore/pman.h"
#include "rulebase/kbl.h"

namespace QDS::GatewayUI::Autocomplete {

namespace {
class PartDictionary : public Dictionary {
public:
    void OnWorkPartChanged(const ActiveContextEvent*) override {
        if (!GetPartContext()) SetInvalid(true);
    }
    void LoadDictionary() final {
        if (!IsInvalid()) return;
        Load(GetPartContext() ? GetPartContext() : CONTEXT_ask_work_part());
        SetInvalid(false);
    }

protected:
    explicit PartDictionary(DictionaryID id) : Dictionary(id) { SetTokenProcessing(true); }
    virtual void Load(tag_t part) = 0;
    void LoadSample(const char* name) {  // for automated tests
        const char* root = ENV_translate_variable("CORVID_GROUP_ROOT");
        LoadDictionaryFromFile(UString::format("%s\\parts\\autocomplete\\%s_sample.txt", root, name));
    }

private:
    static void* OnUpdated(int, void*, void* self) {
        static_cast<PartDictionary*>(self)->SetInvalid(true);
        return nullptr;
    }
    static void* OnPartCloses(int, void* part, void* client) {
        auto* self = static_cast<PartDictionary*>(client);
        if (self->GetPartContext() != *static_cast<tag_t*>(part)) return nullptr;
        self->SetPartContext(NULL_TAG);
        self->SetInvalid(true);
        return nullptr;
    }
    const CALLBACK_registration m_on_update{UPDATE_add_apply_events_end_cb(OnUpdated, this)};
    const CALLBACK_registration m_on_close{
        CALLBACK_add_function(CALLBACK_add_reason("PART_start_close_part_reason"), OnPartCloses, this)};
};

// A part may have a hundred thousand expressions. Only names that came or went since the last load are looked at again.
class ExpressionDictionary final : public PartDictionary {
public:
    ExpressionDictionary() : PartDictionary(EXPRESSION) {}
    void ClearDictionary() override {
        Dictionary::ClearDictionary();
        m_part = NULL_TAG;
        m_changed_names.clear();
        m_hidden.clear();
    }

private:
    void Load(tag_t part) override {
        const bool show_interface = PMAN_ask_logical("QD_ShowProductInterfaceExpressions");
        if (part && part == m_part && show_interface == m_show_interface) return LoadChanges();
        ClearDictionary();
        m_part = part;
        m_show_interface = show_interface;
        for (const EXP_generic* expression : EXP_ask_sorted_exps(part, EXP_oldest_first)) Add(*expression);
    }
    void LoadChanges() {
        std::vector<tag_t> candidates = std::exchange(m_hidden, {});
        const std::vector<std::string> names = std::exchange(m_changed_names, {});
        for (const std::string& name : names) candidates.push_back(DLOG__remove_completion_name(&m_tree, name));
        for (const std::string& name : names)
            candidates.push_back(OM_ask_object_tag(EXP_generic_ask_exp_of_var(m_part, name)));
        std::ranges::sort(candidates);
        candidates.erase(std::unique(candidates.begin(), candidates.end()), candidates.end());
        for (const tag_t tag : candidates)
            if (const auto* expression = TAG_ask<EXP_generic>(tag)) Add(*expression);
    }
    void Add(const EXP_generic& expression) {
        if (expression.IsInProductInterface() && !m_show_interface) return;
        const std::string& name = expression.GetVarName();
        if (name == EXP_fake_name) return;  // it goes with the dialog that edits it
        DLOG__completion_tree* node = DLOG__insert_completion_word(
            &m_tree, DLOG__first_name_part(name), DLOG__other_name_parts(name), false, expression.tag());
        if (!node) return;  // a quoted name may have an empty part
        if (!node->tag) {   // it only led to longer names
            node->tag = expression.tag();
            node->tag_pending = true;
        }
        if (node->tag != expression.tag()) m_hidden.push_back(expression.tag());
    }
    static void* OnName(int, void* tag, void* client) {
        auto* self = static_cast<ExpressionDictionary*>(client);
        const auto* expression = TAG_ask<EXP_generic>(*static_cast<tag_t*>(tag));
        if (!expression || !self->m_part || OM_ask_object_tag(expression->GetPart()) != self->m_part) return nullptr;
        self->m_changed_names.push_back(expression->GetVarName());
        self->SetInvalid(true);
        return nullptr;
    }

    tag_t m_part = NULL_TAG;  // whose words are loaded
    bool m_show_interface = false;
    std::vector<std::string> m_changed_names;
    std::vector<tag_t> m_hidden;  // expressions whose names differ from listed ones only in letter case
    const CALLBACK_registration m_on_name{EXP_add_name_cb(OnName, this)};
};

class FunctionDictionary final : public PartDictionary {
public:
    FunctionDictionary() : PartDictionary(FUNCTION) {}

private:
    void Load(tag_t part) override {
        ClearDictionary();
        if (IsCorvidRunning()) return LoadSample("function");
        for (const std::string& name : KBL_ask_all_functions(part)) {
            KBL_function_info_s function;
            const bool is_callable = KBL_ask_function_info(name, &function) == 0 && function.design_logic;
            if (is_callable && !name.starts_with('%'))
                DLOG__insert_completion_word(&m_tree, name + "()", "", true, NULL_TAG);
        }
    }
};

class UnitDictionary final : public PartDictionary {
public:
    UnitDictionary() : PartDictionary(UNIT) {}

private:
    void Load(tag_t part) override {
        ClearDictionary();
        if (IsCorvidRunning()) return LoadSample("unit");
        for (const Part::Unit::TypeRef unit : Part::Unit::GetCustomTypes(part)) AddString(GetSymbol(unit));
        for (const Part::Unit::TypeRef unit : Part::Unit::GetTypes()) AddString(Part::Unit::GetLocalizedSymbol(unit));
    }
};
}  // namespace

static const DictionaryRegistrant registrants[] = {
    {EXPRESSION, []() -> Dictionary* { return new ExpressionDictionary; }},
    {FUNCTION, []() -> Dictionary* { return new FunctionDictionary; }},
    {UNIT, []() -> Dictionary* { return new UnitDictionary; }},
};

}  // namespace QDS::GatewayUI::Autocomplete
