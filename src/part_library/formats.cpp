// Texts and numbers as the dialogs show them.
#include <cmath>
#include <cstdlib>
#include <cstring>

#include "corebase/error.h"
#include "corebase/text.h"
#include "qdutilsint/part_library/table.h"
#include "src/part_library/internal.h"

// ---- Tables ----
void UI_LIB_alloc_table(CMEM_pool_s* pool, int column_count, int row_count, ui_lib_table_s** table) {
    // T comes from the pointer that is filled, so the size always fits the type of the elements.
    const auto take = [pool]<class T>(T*& place, int count) {
        place = static_cast<T*>(CMEM_alloc_private(pool, sizeof(T) * count, 1));
    };
    take(*table, 1);
    (*table)->row_count = row_count;
    (*table)->column_count = column_count;
    (*table)->pool = pool;
    take((*table)->rows, row_count);
    // Each row gets a cell array of its own; the label isn't part of it, which is why it is
    // written as column -1.
    for (int row = 0; row < row_count; ++row) take((*table)->rows[row].cells, column_count);
}

// The text is copied into the table's pool, so the caller may drop his own. A cell outside the
// table is reported and nothing is written.
void UI_LIB_write_string_to_table(ui_lib_table_s* table, int column, int row, const char* text) {
    if (!ERROR_check(row >= 0 && row < table->row_count && column >= -1 && column < table->column_count,
                     part_library::source, "the cell lies within the table"))
        return;
    const std::size_t size = std::strlen(text) + 1;
    auto* copy = static_cast<char*>(CMEM_alloc_private(table->pool, size, 1));
    std::memcpy(copy, text, size);
    ui_lib_row_s& at = table->rows[row];
    (column == -1 ? at.label : at.cells[column]) = copy;
}

// ---- Legends ----
int UI_LIB_extract_filename(const char* key, const char* specification, char* file_name) {
    // Takes the first occurrence of the key. From "qry=a.cgm;rset=b.cgm;" the key "rset" gives
    // "b.cgm".
    const char* found = key && specification && file_name ? std::strstr(specification, key) : nullptr;
    // A key at the very end has no separator, and stepping over one would leave the text.
    if (!found || !found[std::strlen(key)]) return 0;
    const char* name = found + std::strlen(key) + 1;  // whatever the separator is
    const char* end = std::strchr(name, ';');
    // A name has to end with a semicolon; without it file_name stays untouched.
    if (!end) return 0;
    *std::copy(name, end, file_name) = '\0';
    return 1;
}

std::string part_library::ask_legend(const QDS::DBC& library, const char* of, const char* key) {
    const std::string specification = library.AskClassPictures(of);
    // A name is a part of the specification, so a buffer of that length plus the terminator holds
    // it.
    std::string file(specification.size() + 1, '\0');
    // Going through c_str() cuts the result at the terminator, without the rest of the buffer.
    return UI_LIB_extract_filename(key, specification.c_str(), file.data()) ? file.c_str() : "";
}

// ---- Numbers ----
void UI_LIB_trim_blanks(std::string* text, int mode) {
    constexpr const char* blanks = " \t\n\v\f\r";
    if (mode == 1 || mode == 3) text->erase(0, text->find_first_not_of(blanks));
    // If there are only blanks, npos + 1 is 0 and the whole text goes.
    if (mode == 2 || mode == 3) text->erase(text->find_last_not_of(blanks) + 1);
}

std::string UI_LIB_format_real(double value, const char* format) {
    constexpr double most = 9.99e15;
    // NaN fails this comparison too, and so takes the general format.
    const bool is_fixed = std::abs(value) <= most;
    std::string text = QDS::UString::format(is_fixed ? format : "%-22.15g", value).to_locale();
    // Cuts the padding behind the number, so the format must align to the left. The minimum is
    // needed because erase(npos) would throw.
    text.erase(std::min(text.find(' '), text.size()));
    // 12.5000000000 becomes 12.5, and 3.0000000000 becomes 3. and then 3. Numbers with an exponent
    // are left out: 1.5e+20 would turn into 1.5e+2.
    if (is_fixed && text.find('.') != std::string::npos) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.ends_with('.')) text.pop_back();
    }
    return text;
}

std::string UI_LIB_format_real_value(const std::string& text) {
    std::string value = text;
    UI_LIB_trim_blanks(&value, 3);
    // A blank cell stays blank instead of turning into 0.
    return value.empty() ? "" : UI_LIB_format_real(std::strtod(value.c_str(), nullptr), "%-30.10f");
}
