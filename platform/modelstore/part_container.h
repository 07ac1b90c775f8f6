// What opening, saving and the folders share. A part file is a ZIP archive of "objects", "shapes" and "folders/…".
#pragma once
#include "corebase/zip.h"
#include "modelstore/part_file.h"

constexpr char PART_objects_entry[] = "objects", PART_shapes_entry[] = "shapes";
constexpr std::string_view PART_folder_prefix = "folders/";

struct PART_file_state_s {  // of an open part
    ZIP_entries_t folders;  // by the names of their entries
    bool is_new = true, partly_loaded = false;
};
PART_file_state_s& PART_file_state(tag_t part);

// On disk or in the database. These raise their errors.
ZIP_reader PART_open_container(const std::string& file);
void PART_write_container(const std::string& file, const ZIP_entries_t& entries);
const PART_translator_s& PART_ask_translator(const std::string& file);

// 0, or the code of what the work raises, whose text goes to the session log.
int PART_try(const std::string& file, const std::function<void()>& work);
