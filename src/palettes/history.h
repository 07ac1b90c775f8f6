// The history's document, which is an ordinary palette. Its entries are of the class "QDHistory":
//
//   <PaletteEntry id="h0" pathRoot=… transferable=…>
//     <ObjectData class="QDHistory">
//       <ObjectData class="Inferred">…</ObjectData>       what was used
//       <LastAccess day="26" month="12" year="2026" time="14:05:09"/>
//     </ObjectData>
//     <References/>
//     <Presentation name=… pinState=…/>
//   </PaletteEntry>
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "corebase/clock.h"
#include "qdutilsint/palettes/history.h"
#include "src/palettes/window.h"

// ---- Its file ----
std::string HIST_PAL__ask_file();  // empty: there is no folder for it
void HIST_PAL__prepare_file();     // at the start: a sound one, without what is too old. Raises its errors
void HIST_PAL__give_up();          // it can't be used in this session

// Lets the function change the document, with what other sessions have written since. Where it answers true, the file
// is written and the window shows what came of it. Raises its errors.
void HIST_PAL__change(const std::function<bool(XERCES_DOM_ctx* history)>& change);

class HIST_PAL__recording {  // whether what is used meanwhile comes into the history
public:
    explicit HIST_PAL__recording(bool on) : m_before(HIST_PAL_set_record_flag(on)) {}
    HIST_PAL__recording(const HIST_PAL__recording&) = delete;
    ~HIST_PAL__recording() { HIST_PAL_set_record_flag(m_before); }

private:
    const bool m_before;
};

// ---- Its entries ----
std::vector<XERCES_DOM_node*> HIST_PAL__ask_entries(const XERCES_DOM_ctx* history);
// What an entry does, for telling it from others of its name. The data are those of its class, not of the history.
std::string HIST_PAL__describe_use(const XERCES_DOM_node* data, const std::string& folder);
// The one of that name, in any letter case, that does the same.
XERCES_DOM_node* HIST_PAL__find_entry(const XERCES_DOM_ctx* history, const std::string& name, const std::string& use);
XERCES_DOM_node* HIST_PAL__find_original(const XERCES_DOM_ctx* history, const XERCES_DOM_node* copy);
std::optional<date_s> HIST_PAL__ask_last_access(const XERCES_DOM_node* entry);
void HIST_PAL__set_last_access(XERCES_DOM_ctx* history, XERCES_DOM_node* entry);  // to now

// An entry of any palette was used. Its relative file names start from the folder.
void HIST_PAL_record_entry(const XERCES_DOM_node* entry, const std::string& folder);
