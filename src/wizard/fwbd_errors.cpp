/*
 * Supplies the texts of the Flowbench wizard's error codes to the error system. A decoder is
 * registered when the program's static objects are initialized, but the texts are localized only
 * when it is first called. From then on each lookup uses the same finished table.
 */
#include <array>

#include "corebase/error.h"
#include "corebase/l10n.h"

namespace {
// The key identifies the text for localization, and the text is also handed over with it.
struct Message {
    int code;
    const char *key, *text;
};
// The codes have gaps, so a row's position says nothing about its code. A new row needs no other
// change, as the sizes of the arrays follow from this table.
constexpr Message messages[] = {
    {3435001, "FWBD_UNDEFINED_ERROR", "Undefined error"},
    {3435004, "FWBD_XML_INVALID_FIELD", "The Flowbench wizard has a bad XML element: "},
    {3435005, "FWBD_XML_INVALID_FILE", "XML file:Invalid file"},
    {3435006, "FWBD_XML_INVALID_VERSION", "XML file:Invalid version"},
    {3435007, "FWBD_XML_PARSER_ERROR", "Flowbench XML parsing error"},
    {3435008, "FWBD_XML_END_ELEMENT_ERROR", "Flowbench XML missing end of element"},
    {3435009, "FWBD_XML_BAD_SCENARIO_ERROR", "Flowbench XML has bad Simulation file or environment name"},
    {3435010, "FWBD_XML_FILE_SWITCH_ERROR", "Flowbench File Switch Step not yet implemented"},
    {3435011, "FWBD_XML_FILE_TYPE_ERROR", "Flowbench XML cannot be launched"},
    {3435012, "FWBD_PAL_EMPTY_WIZARD", "The Flowbench wizard entry does not contain a valid filename"},
    {3435013, "FWBD_PAL_INVALID_ENVIRONMENT", "The selected Flowbench wizard does not match the current Application"},
    {3435014, "FWBD_PAL_DIR_NOT_SET", "Flowbench Environment variable 'QDII_FWBD_PATH' is not set"},
    {3435015, "FWBD_PAL_BAD_PALETTE", "Error setting up Flowbench Palette"},
    {3435016, "FWBD_PAL_INVALID_FIELD", "The Flowbench wizard has a bad XML element: "},
    {3435017, "FWBD_PAL_PARSER_ERROR", "Flowbench XML parsing error from palette drop"},
    {3435018, "FWBD_PAL_NO_MODEL_FIELD", "Flowbench wizard has no <Model> element"},
    {3435019, "FWBD_PAL_NO_ENV_FIELD", "Flowbench wizard has no <Environment> element"},
    {3435020, "FWBD_PAL_NO_SOLVER_FIELD", "Flowbench wizard has no <MasterModelSolver> element"},
    {3435021, "FWBD_PAL_INVALID_PLUGIN", "Flowbench wizard has an invalid Plugin Name"},
    {3435024, "FWBD_XML_BAD_SOLUTION_ERROR", "Flowbench could not create the required solution"},
    {3435025, "FWBD_XML_STUCK_IN_SCENARIO", "Flowbench environment is incomplete"},
};

using Table = std::array<ERROR_text_s, std::size(messages) + 1>;  // ends with a null text
Table localize_all() {
    // Static because the table keeps bare pointers into these strings. The array has its full size
    // from the start, so filling one string never moves another.
    static std::array<std::string, std::size(messages)> texts;
    // All rows start out as zero and the loop fills all but the last, which stays as the null text
    // that ends the table.
    Table table{};
    for (std::size_t i = 0; i < texts.size(); ++i) {
        const auto& [code, key, text] = messages[i];
        texts[i] = QDS::System::L10N::Localize("fwbd_errors", key, text, "Flowbench wizard error strings").to_locale();
        table[i] = {code, texts[i].c_str()};
    }
    return table;
}

const char* FWBD_ERRORS__message(int code, const ERROR_text_s*) {
    static const Table table = localize_all();  // in the language of the first error
    return ERROR_decode_in_table(code, table.data());
}

// The comma expression registers the decoder and then yields true; the variable exists only so
// that this runs during initialization.
[[maybe_unused]] const bool is_registered =
    (ERROR_register_decoder_fn(3435000, 100, FWBD_ERRORS__message, nullptr), true);
}  // namespace
