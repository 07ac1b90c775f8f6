// A callback of the dialog that is asked before MT_OK_CB; 0 keeps the dialog open.
#pragma once

constexpr int MT_APPROVE_CB = 30;
