#include "vaultlink/qaf_manager.h"

#include <algorithm>

#include "modelstore/qaf.h"

namespace QDS::PDM {

QAFManager* QAFManager::GetInstance() {
    static QAFManager manager;
    return &manager;
}

void QAFManager::CachePartQAFFiles(const std::vector<std::string>& parts) {
    const auto is_picture = [](const std::string& folder) { return folder.starts_with("images/"); };
    for (const std::string& part : parts) {
        std::vector<std::string> folders;
        m_cached.erase(part);
        if (!QAF_meta_ask_folders(part, &folders) && std::ranges::any_of(folders, is_picture)) m_cached.insert(part);
    }
}

// Folders are read straight from the service, so a part is its own cached file.
std::string QAFManager::GetCachedPartQAFFile(const std::string& part) const {
    return m_cached.contains(part) ? part : "";
}

std::string QAFManager::GetThumbnailFileForPartSpec(const std::string& part) const {
    return m_thumbnails.contains(part) ? m_thumbnails.at(part) : "";
}

}  // namespace QDS::PDM
