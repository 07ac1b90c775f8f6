/*
 * Logs the request and returns 1; no browser opens and the callback isn't called.
 */
#include "src/pending/document_browser.h"

#include "src/pending/pending.h"

int DLOG_BROWSE_QDMGR__create_dialog(DLOG_BROWSE_QDMGR_filetypes_t, DLG_cb_data_s*, int, void*,
                                     DLOG_BROWSE_QDMGR_cb_t) {
    return pending(1);
}
