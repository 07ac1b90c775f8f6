// Saved parts carry their previews.
#include "application/start.h"
#include "corebase/error.h"
#include "corebase/quote.h"
#include "modelstore/part_file.h"
#include "modelstore/part_names.h"
#include "qdutilsint/previews/ui_prev.h"
#include "userwords/user.h"

static const SessionStep step{{.name = "previews", .start = UI_PREV_init_module}};

static void tell_of_preview(const UI_dialogs&, const UI_words& words) {
    if (words.empty()) throw UI_refused("Name one part file.");
    const std::string file = PART_resolve_file_spec(words.all()), name = PART_get_leaf(file);
    if (!PART_file_exists_already(file)) throw UI_refused("There is no file " + STR_quote(words.all()) + ".");
    UI_PREV_image_t* image = nullptr;
    const int error = UI_PREV_read_preview_image(file.c_str(), &image);
    if (error == UI_PREV_err_no_preview) throw UI_refused(name + " has no preview. Display the part and save it.");
    if (error) throw UI_refused("The preview of " + name + " can't be read: " + ERROR_decode(error));
    UI_print(
        QDS::UString::format("%s has a preview of %d by %d pixels.", name, image->width, image->height).to_locale());
    UI_PREV_free_image(image);
}

static const UI_verb verb{{.name = "preview",
                           .usage = "FILE",
                           .help = "Tells whether a part file carries a preview, without opening it.",
                           .run = tell_of_preview}};
