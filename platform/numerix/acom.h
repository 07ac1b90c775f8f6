// Settings of the mathematics library that all others read.
#pragma once

struct acom_s {
    int decimal_places = 5;  // of the numbers that dialogs show
};
extern acom_s acom;
