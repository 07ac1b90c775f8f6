// For the applications that record design issues against parts. Answers are MT_OK, MT_BACK or MT_CANCEL.
#pragma once
#include <set>
#include <vector>

#include "corebase/om.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

// ---- The warning at the end of the session ----
enum REG_ISSUE_application_t : int {};  // each has a number of its own; the lowest is asked first

struct REG_ISSUE_data_t {
    QDS::UString name;                                          // of its data, in the warning; empty: "issues"
    void (*refresh_fn)();                                       // brings them up to date
    void (*ask_modified_fn)(std::vector<QDS::UString>* names);  // of the items that are modified
    int (*save_or_discard_fn)(bool save);                       // 0 for success
    int (*exit_fn)();                                           // its last step; 0 for success
};

// Keeps a copy in place of the application's former record; null takes that out.
QDUTILSINT_EXPORT void UI_ISSUE_register_issue_warning_func(REG_ISSUE_application_t application,
                                                            const REG_ISSUE_data_t* data);
QDUTILSINT_EXPORT int UI_ISSUE_issue_warning_on_exit();  // MT_CANCEL: the session is to go on
// MT_OK to save, MT_BACK to discard. Without a title or lines nobody is asked, and it is MT_CANCEL.
QDUTILSINT_EXPORT int UI_ISSUE_provide_discard_for_modified_issues(const QDS::UString& title,
                                                                   const std::vector<QDS::UString>& lines,
                                                                   const std::vector<QDS::UString>& extra_lines, bool);

// ---- Attaching a part. Each answers whether it has succeeded. ----
// Sets the name, and in managed mode the last two, else the file.
QDUTILSINT_EXPORT bool UI_ISSUE_can_attach_part(tag_t part, bool work_part, QDS::UString& name, QDS::UString& file_spec,
                                                QDS::UString& dataset_uid, QDS::UString& cli_name);
QDUTILSINT_EXPORT bool UI_ISSUE_can_attach_work_part(QDS::UString& name, QDS::UString& file_spec,
                                                     QDS::UString& dataset_uid, QDS::UString& cli_name);
QDUTILSINT_EXPORT bool UI_ISSUE_ask_user_to_save_part(tag_t part, const QDS::UString& title);  // false if unmodified
QDUTILSINT_EXPORT bool UI_ISSUE_save_part(tag_t part);
QDUTILSINT_EXPORT bool UI_ISSUE_save_design_element(std::set<tag_t>& occurrences);  // primary design occurrences only
