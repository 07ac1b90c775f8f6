// The bitmaps that conditional formatting offers, from a configuration file:
//   <BitmapList><Category name="Status"><Bitmap>green_light</Bitmap>...</Category>...</BitmapList>
#pragma once
#include "modelstore/configuration_bitmap.h"
#include "qdutilsint/autocomplete/dictionary.h"

// Tells the user of bitmaps that are not there. The others also become words of the Dictionary, which may be null.
QDUTILSINT_EXPORT void GatewayUI_loadConfiguredBitmaps(const QDS::UString& path,
                                                       QDS::Gateway::ConfigurationBitmap* configured, void* dictionary);
