// The automation classes for copying, cutting and pasting.
#pragma once
#include "clipkit/clipboard.h"
#include "scriptrec/builder.h"

struct JA_copy_cut_builder_s final : JA_builder_s, CLIP_export_s {
    enum State { all_exportable = 0, some_not_exportable = 1, refused = 2, cut_failed = 3 };
    int commit() override;

    bool interactive = false;  // the graphics window's own Copy or Cut
    State state = all_exportable;
    std::vector<tag_t> non_exportable;  // known once it has its objects
};

struct JA_paste_builder_s final : JA_builder_s {
    int commit() override { return CLIP_paste(part, &committed); }
    tag_t part = NULL_TAG;
};

namespace OrvaneOpen {

extern const struct ClipboardOperationsManagerClass {
    JAM_operation<int(tag_t part, JA_owned<JA_copy_cut_builder_s>*)> CreateCopyCutBuilder;
    JAM_operation<int(tag_t part, JA_owned<JA_paste_builder_s>*)> CreatePasteBuilder;
} ClipboardOperationsManager;

extern const struct CopyCutBuilderClass {
    JAM_operation<int(JA_copy_cut_builder_s*, bool)> SetInteractive, SetIsCut, SetToClipboard;
    JAM_operation<int(JA_copy_cut_builder_s*, std::string)> SetDestinationFilename;
    JAM_operation<int(JA_copy_cut_builder_s*, QDS::Math::Point3)> SetPoint;
    JAM_operation<int(JA_copy_cut_builder_s*, const std::vector<tag_t>&)> SetObjects;  // last: it checks them
} CopyCutBuilder;

}  // namespace OrvaneOpen
