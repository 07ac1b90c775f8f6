/*
 * Makes the transform for a link from a part and a picked member of a part, and refuses other tags
 * before writing the result.
 */
#include "scriptrec/link_xform.h"

#include "shapeops/extract.h"

static int create(tag_t part, tag_t picked, tag_t* xform) {
    if (!TAG_ask<PART_part>(part) || !TAG_ask<PART_member>(picked)) return EXTRACT_cannot_link;
    *xform = IP_create_xform(part, picked)->tag();
    return 0;
}

const OrvaneOpen::LinkXformCollectionClass OrvaneOpen::LinkXformCollection{
    {"OrvaneOpen.XformCollection.CreateExtractTransform", create}};
