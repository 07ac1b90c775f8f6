// Shows features in the dependency browser: with the features built on them, and those they are built on.
#pragma once

void FEATURES_register_dbw_client();
