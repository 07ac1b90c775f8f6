// The automation classes for opening, saving and closing parts. What they answer through a pointer is the caller's
// value, and needs no release.
#pragma once
#include "modelstore/part_file.h"
#include "scriptrec/jam.h"

namespace OrvaneOpen {

// A part that can't be saved is no error of these: it stands in the outcome, and keeps a part from being closed.
extern const struct BasePartClass {
    JAM_operation<int(tag_t part, bool children, bool close, QDS::Part::SaveFailure* outcome)> Save;
    // Components that have no file yet get theirs, or the new assembly could not be opened. The outcome is of those.
    JAM_operation<int(tag_t part, const std::string& file, QDS::Part::SaveFailure* outcome)> SaveAs;
    JAM_operation<int(tag_t part)> Close;  // see JA_PART_ask_parts_to_close
    JAM_operation<int(tag_t part, KQ_PART_load_status_s* status)> LoadFully;
} BasePart;

extern const struct PartCollectionClass {
    JAM_operation<int(const std::string& file, tag_t* part, KQ_PART_load_status_s* status)> OpenBase, OpenDisplay;
    JAM_operation<int(bool* any_saved, QDS::Part::SaveFailure* outcome)> SaveAll;
    JAM_operation<int(tag_t part)> SetDisplay, SetWork;
    JAM_operation<int(tag_t component)> SetWorkComponent;  // of the displayed part; none: that part itself
} PartCollection;

extern const struct LoadOptionsClass {
    JAM_operation<int(bool)> SetLoadStructureOnly;
    JAM_operation<int(int)> SetLoadOption;  // an ASSY_load_option_e
} LoadOptions;

extern const struct CollaborativeContentManagerClass {
    // Saves the component's element of the displayed part, and the part that is its source, as far as they may be.
    JAM_operation<int(tag_t component, bool close, QDS::Part::SaveFailure* outcome)> SaveDesignElement;
} CollaborativeContentManager;

}  // namespace OrvaneOpen

// With the part goes what was opened for it (modelstore/part_close.h). None when an assembly that stays open has it:
// then it is only displayed and worked in no more.
std::vector<tag_t> JA_PART_ask_parts_to_close(tag_t part);
// Those that BasePart.Save saves if they need it.
std::vector<tag_t> JA_PART_ask_parts_to_save(tag_t part, bool children, bool close);

int JA_LOAD_OPTIONS_ask_load_option();
[[nodiscard]] inline int JA_LOAD_OPTIONS_set_load_option(int option) {
    return OrvaneOpen::LoadOptions.SetLoadOption.journalled(option);
}
inline void JA_PART_SAVE_STATUS_dispose(QDS::Part::SaveFailure* failure) { delete failure; }
