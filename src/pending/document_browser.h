// Choosing a document of the data management. The browser is not modal: its answer comes later, if at all.
#pragma once

struct DLG_cb_data_s;

enum DLOG_BROWSE_QDMGR_filetypes_t { DLOG_BROWSE_QDMGR_any_file = 0 };
using DLOG_BROWSE_QDMGR_cb_t = bool (*)(DLG_cb_data_s* caller, int item, const char* name, int response, void* data);
int DLOG_BROWSE_QDMGR__create_dialog(DLOG_BROWSE_QDMGR_filetypes_t kind, DLG_cb_data_s* caller, int item, void* data,
                                     DLOG_BROWSE_QDMGR_cb_t callback);
