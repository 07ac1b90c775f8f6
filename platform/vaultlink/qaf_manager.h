// The session's cache of the pictures that the data management has of its parts.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

namespace QDS::PDM {

class QAFManager {
public:
    static QAFManager* GetInstance();
    void CachePartQAFFiles(const std::vector<std::string>& parts);    // fetches the previews of those that have any
    std::string GetCachedPartQAFFile(const std::string& part) const;  // empty when none was fetched

    // A picture file that the service keeps beside a part; empty for none.
    std::string GetThumbnailFileForPartSpec(const std::string& part) const;
    void SetThumbnailFile(const std::string& part, const std::string& file) { m_thumbnails[part] = file; }

private:
    std::set<std::string> m_cached;
    std::map<std::string, std::string> m_thumbnails;
};

}  // namespace QDS::PDM
