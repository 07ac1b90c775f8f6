// Making a part as "File > New" does.
#pragma once
#include "scriptrec/builder.h"

enum JA_units_e { JA_millimetres = 1, JA_inches = 2 };

struct JA_file_new_builder_s final : JA_builder_s {
    int commit() override;  // the part is not displayed
    std::string file;
    int units = JA_millimetres;
};

namespace QDS::Gateway {

struct FileNewUiType {  // the object of the command "QDS::GatewayUI::FileNew"
    std::string title;
    std::vector<std::string> options;  // the kinds of part that it offers
    int units = JA_millimetres;
    std::string proposed_file{};
    JA_owned<JA_file_new_builder_s> builder{};  // what the user has chosen, after OK
};
inline std::vector<std::string> AskApplicationTypesOfModels() { return {"ModelTemplate"}; }

}  // namespace QDS::Gateway
