// Commands that find something for a formula to refer to (widgetry/menus/uifw.h), and the records that they work on.
#pragma once
#include <string>

#include "corebase/archive.h"

namespace QDS::Gateway {
struct AttributePropertiesDialogData {
    static constexpr const char* command = "QDS::GatewayUI::AttributeProperties";
    tag_t object = NULL_TAG;  // whose attributes are offered; none: the user picks one of the work part's
    std::string title{};      // of the one that was chosen
};
}  // namespace QDS::Gateway

namespace QDS::ModlUtilsJA {
struct RelationshipsData {
    static constexpr const char* command = "QDS::ModlUtilsUI::Relationships";
    tag_t part = NULL_TAG;        // whose expressions are offered
    tag_t expression = NULL_TAG;  // a new string there that writes out the chosen one; the caller deletes it
};
}  // namespace QDS::ModlUtilsJA
