// The logic editor, where its library is installed: QDS::System::GetInterface finds it.
#pragma once

struct RuleUI_setup_data;

namespace QDS::Rule {

constexpr char logic_editor_library[] = "liblogiceditor", logic_editor_application[] = "QD_APP_LOGIC_EDITOR";

struct LogicEditorInterface {
    virtual ~LogicEditorInterface() = default;
    virtual void CreateRule(RuleUI_setup_data* setup) = 0;
};

}  // namespace QDS::Rule
