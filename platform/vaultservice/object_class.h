// Numbers that the data-management service has for its classes of objects, and for the types of their files.
#pragma once

namespace QDS::DataManagement {

namespace DatabaseObjectClass {
enum Type : int { Document = 116, DocumentRevision = 117, MathWorksheet = 182, MathWorksheetRevision = 183 };
}
namespace Model::Core::IFileType {
enum Type : int {};
}

}  // namespace QDS::DataManagement
