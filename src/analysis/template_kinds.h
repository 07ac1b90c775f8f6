// The kinds of analyses that a template can hold: how each is written, and made anew for other targets.
#pragma once
#include <vector>

#include "corebase/xml.h"
#include "shapeops/ao.h"

struct AO_TMPLT_kind_s {
    AO_kind_e kind;
    void (*write)(const QDS::AO& analysis, const AO_row_writer::Set& set);
    // Of the targets that suit it, which lie in the work part. Null: there is none, or one that was there has changed.
    QDS::AO* (*make)(const std::vector<tag_t>& targets, const AO_row_reader::Find& find);
    // The dialog that opens for one that was made alone; null: none.
    using Dialog = void (*)();
    Dialog (*ask_dialog)(const AO_row_reader::Find& find);
};
const std::vector<AO_TMPLT_kind_s>& AO_TMPLT_ask_kinds();  // in the order in which they are listed
const AO_TMPLT_kind_s* AO_TMPLT_find_kind(int subtype);    // null: templates can't hold it
const AO_TMPLT_kind_s* AO_TMPLT_find_kind(const XERCES_DOM_node* entry);

// Its plane lay on a face of the template's part, and now stands where it did there.
bool AO_TMPLT_lacks_ground(const AO_row_reader::Find& find);

bool AO_TMPLT_is_in_work_part(tag_t object);  // an occurrence by its prototype
bool AO_TMPLT_is_curve(tag_t object);         // no edge
