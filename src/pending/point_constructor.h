/*
 * Declares an exported point prompt that reports through its return value and pointers, so check
 * the response before reading them.
 */
#pragma once
#include "qdutilsint/legacy/points.h"
#include "qdutilsint/point/location.h"

QDUTILSINT_EXPORT response_e LOC__locate_point(const char* prompt, bool* reset, LOCATION_OPTIONS* options,
                                               LOCATION_DATA* location, tag_t* point, bool keep_journalling,
                                               GIT_rub_fn_t rubber_band);
