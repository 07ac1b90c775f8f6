// Objects that libraries offer each other without being linked: each is entered under the type name of its interface.
//
//   static const QDS::System::LibraryCallbackRegistrant registrant{typeid(ILibQdui).name(), &implementation};
//   if (auto* qdui = QDS::System::GetInterface<ILibQdui>()) ...   // a library may be missing
#pragma once
#include <string>
#include <typeinfo>

namespace QDS::System {

class LibraryCallbackRegistrant {
public:
    // Where several libraries offer the same interface, the name is "library#type". The latest entry of a name counts.
    LibraryCallbackRegistrant(std::string name, void* object);
    ~LibraryCallbackRegistrant();
    LibraryCallbackRegistrant(const LibraryCallbackRegistrant&) = delete;

    static void* GetInterfaceInternal(const std::string& library, const std::string& type);

private:
    const std::string m_name;
    void* const m_object;
};

template <class Interface> Interface* GetInterface(const std::string& library = "") {
    return static_cast<Interface*>(LibraryCallbackRegistrant::GetInterfaceInternal(library, typeid(Interface).name()));
}

}  // namespace QDS::System
