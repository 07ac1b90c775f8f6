// While a link is closed, only a note in its source's part tells that it follows a piece of a divided face or edge. So
// the piece is still known when it has been away, or was divided otherwise.
#pragma once
#include "shapeops/extract.h"

void IP_note_linked_pieces(const EXTRACT_link& link);
