// Reusable blocks: a dialog definition uses another one as a block by naming its file as the block's class.
#pragma once
#include "corebase/text.h"
#include "corebase/xml.h"
#include "qdutilsint/export.h"

namespace QDS::Styler {

class QDUTILSINT_EXPORT ReusableBlockUtility {
public:
    explicit ReusableBlockUtility(XERCES_DOM_node* item);  // an "item" element, which stays its document's

    const char* GetAttribute(const char* name) const;  // the document's
    std::string GetClassName() const;
    UString GetBlockName() const;         // empty when it has none
    UString GetDisplayBlockName() const;  // that, or else the file's name
    std::string GetDlxFileNameWithoutExt() const;
    bool IsReusableBlock() const;
    bool IsFileExistInApplicationDirectories() const;

private:
    XERCES_DOM_node* m_node;
};

QDUTILSINT_EXPORT bool IsDlxfile(const UString& name);  // a dialog definition that the search finds
QDUTILSINT_EXPORT bool IsReusableBlock(const UString& name);
// By its simple name: in the default directory, then in the application's. Empty when it is in none.
QDUTILSINT_EXPORT UString SearchDlxFileInDirectories(const UString& name, bool& found);
QDUTILSINT_EXPORT std::string ConvertToNiceName(std::string name);  // an identifier made of it

}  // namespace QDS::Styler
