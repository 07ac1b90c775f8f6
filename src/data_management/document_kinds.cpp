// What the user is told about each kind of object, and what the data management is asked for.
#include "corebase/l10n.h"
#include "qdutilsint/data_management/document_browser.h"
#include "vaultlink/objects.h"

using namespace QDS;
using namespace QDS::DataManagement;

namespace {
struct Words {
    const char *cue_key, *cue, *title_key, *title;
};
}  // namespace

constexpr Words usual{"defaultCueString", "Choose file to open", "defaultTitleString", "Requirements Selection"};

static const Words& ask_words(int kind) {
    static constexpr const char *select_document = "Select Document", *document_key = "case2TitleString";
    static const std::map<int, Words> words{
        {DLOG_BROWSE_QDMGR_spreadsheet,
         {"case1CueString", "Choose excel file to open", "case1TitleString", "File Selection Dialog"}},
        {DLOG_BROWSE_QDMGR_math, {"case2CueString", "Choose math file to open", document_key, select_document}},
        {DLOG_BROWSE_QDMGR_image, {"case3CueString", "Choose image file to open", document_key, select_document}},
        {DLOG_BROWSE_QDMGR_guidance, {"case4CueString", "Choose guidance file to open", document_key, select_document}},
        {DLOG_BROWSE_QDMGR_document, {"case5CueString", "Choose document file to open", document_key, select_document}},
        {DLOG_BROWSE_QDMGR_automation,
         {"case6CueString", "Choose automation file to open", "case3TitleString", "Select item"}},
        {DLOG_BROWSE_QDMGR_configuration,
         {"case7CueString", "Choose configuration file to open", document_key, select_document}},
        {DLOG_BROWSE_QDMGR_text, {"case8CueString", "Choose text file to open", document_key, select_document}},
        {DLOG_BROWSE_QDMGR_other_text, {"case9CueString", "Choose file to open", "case3TitleString", "Select item"}}};
    const auto found = words.find(kind);
    return found == words.end() ? usual : found->second;
}

static UString localize(const char* key, const char* text) {
    return System::L10N::Localize("dlog_browse_qdmgr", key, text, "Modeling:Browse QDMGR");
}

UString DLOG_BROWSE_QDMGR_GetCueString(int kind) { return localize(ask_words(kind).cue_key, ask_words(kind).cue); }
UString DLOG_BROWSE_QDMGR_GetDialogTitle(int kind) {
    return localize(ask_words(kind).title_key, ask_words(kind).title);
}

void DLOG_BROWSE_QDMGR_GetObjectInformation(int kind, std::map<DatabaseObjectClass::Type, std::vector<UString>>& types,
                                            std::vector<Model::Core::IFileType::Type>& file_types,
                                            std::vector<UString>& reference_names) {
    static const std::map<int, std::vector<UString>> references{
        {DLOG_BROWSE_QDMGR_spreadsheet, {"excel"}},
        {DLOG_BROWSE_QDMGR_math, {QDMGR_math_reference}},
        {DLOG_BROWSE_QDMGR_image, {"TIF_Reference", "JPEG_Reference", "PNG_Reference", "GIF_Reference", "Image"}},
        {DLOG_BROWSE_QDMGR_guidance, {"HTML", "HTML", "PDF_Reference"}},
        {DLOG_BROWSE_QDMGR_document, {"word", "powerpoint", "excel"}},
        {DLOG_BROWSE_QDMGR_configuration, {"Text"}},
        {DLOG_BROWSE_QDMGR_text, {"Text"}},
        {DLOG_BROWSE_QDMGR_other_text, {"Text"}}};
    types.clear();
    file_types.clear();
    reference_names.clear();
    const auto found = references.find(kind);
    if (found == references.end()) return;
    reference_names = found->second;
    if (kind == DLOG_BROWSE_QDMGR_math)
        types = {{DatabaseObjectClass::MathWorksheet, {}}, {DatabaseObjectClass::MathWorksheetRevision, {}}};
    else
        types = {{DatabaseObjectClass::Document, {"Document"}},
                 {DatabaseObjectClass::DocumentRevision, {"DocumentRevision"}}};
}
